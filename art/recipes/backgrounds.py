"""The fishing stage's seas: sky, what drifts by and the near shore of each land, and the water that all share."""
import random
import re

from studio import sheet, svg
from studio.draw import Picture

WIDE, HIGH, HORIZON = 1136, 334, 220  # the canvas above y 306; the sea begins at y 420
ENLARGED = 2.23  # so much the stage stretches them

# sky from above, sun or moon (x, y, radius, colour), clouds (light, shade), far hills, water from the horizon to the front
SKIES = {
    "morning": ("#7FD0F7 #BDEBFA #FFEFD2 #FFD3AE", (850, 150, 34, "#FFF3B8"), "#FFFFFF #FFD2C2", "#A9CFE6", "#6CCBEA #A6ECF4"),
    "day": ("#2F9BEF #7CCBF9 #C8EFFC #EAFBF6", (770, 62, 36, "#FFF6C9"), "#FFFFFF #BFE0F8", "#8FC4E2", "#2E9AD6 #7FDDF0"),
    "spring": ("#8CC8F8 #D3E2FC #FFDDE9 #FFC9D9", (320, 84, 32, "#FFFBE6"), "#FFFFFF #FFC6DA", "#C3B9E4", "#6FBCE8 #B4E8F4"),
    "autumn": ("#F7A55B #FFC983 #FFE6B8 #FFF2D8", (880, 128, 40, "#FFF3B0"), "#FFF8EA #F5BE8C", "#D9A67E", "#4FA7C8 #A9DCE0"),
    "sunset": ("#4C4C9E #B565A7 #FF9A76 #FFD58A", (568, 196, 46, "#FFF0B0"), "#FFC1A8 #B0689E", "#8B5E94", "#7A5FA8 #F2A48C"),
    "dusk": ("#54409E #9A6BD0 #DFA4E4 #FFD0DC", (250, 96, 30, "#FFF4D6"), "#F1D6FF #A986DC", "#8E74C2", "#6C63C0 #B8B4F0"),
    "marsh": ("#3FA39C #86D1B4 #CFEBC0 #F3F6D0", (820, 90, 30, "#FBFFD8"), "#F4FFF0 #A8D8BC", "#7FB9A2", "#3C9C9E #9BDCC8"),
    "storm": ("#46557E #6C7DA4 #98A9C2 #BFCBD6", None, "#8793B4 #5A6890", "#6B7A9C", "#4A6A90 #8FB4C6"),
    "frost": ("#5F9CDC #A3CFF2 #DCEFFC #FFFFFF", (840, 110, 30, "#FFFFFF"), "#FFFFFF #C7DDF4", "#A8C6E6", "#5E9ED0 #C4E8F6"),
    "ember": ("#33203F #7A2F48 #D8573E #FFB25E", None, "#8C4A58 #4A2A40", "#5A2E42", "#5A3A5E #E08A62"),
    "night": ("#141C4C #2C3A86 #5B5CB4 #9A86D2", (820, 74, 34, "#FFF6D0"), "#7F86CC #4A4F98", "#3A4488", "#2E4694 #7C9CDC"),
    "ghost": ("#16243E #2C4A62 #4F7F86 #93BDA8", (300, 78, 36, "#EAFFE4"), "#6C929C #3A5A70", "#2F4C62", "#28506A #86BCB8"),
    "stars": ("#1B1246 #4A2A8E #9C4FC4 #F49AC8", (568, 88, 30, "#FFF3FA"), "#C08AE8 #6A46B0", "#5A3A98", "#4A3AA0 #C89AE8"),
}
GROUNDS = {  # top and its light, rock below and its shade
    "green": ("#A9E264 #4FA954", "#F2D9A4 #C99A66"), "sand": ("#FFF3CF #F0CD8C", "#F2D9A4 #C99A66"), "rock": ("#A6DD6A #3E9A5C", "#D9B48C #8C6A58"),
    "amber": ("#FFD06A #E08A2E", "#E2B483 #A5673F"), "violet": ("#D9C0FF #8A68D4", "#CDB8EC #7A62A8"), "snow": ("#FFFFFF #CFE4F8", "#BCD4EC #7F9CC4"),
    "fire": ("#7E4A52 #4A2A38", "#8C5248 #3E2230"), "night": ("#5E74A8 #33436E", "#4A5784 #262F56"), "ghost": ("#5F8C88 #2C4A58", "#466474 #1E3244"),
    "magic": ("#A4F0E0 #3FA8C4", "#8E9CEC #4A4AA8"),
}


def building(name, height):
    return f"castle/building/{name}.svg", height


def decor(name, height):
    return f"castle/decor/{name}.svg", height


def icon(name, height):
    return f"icons/{name}.svg", height


PALM, TREE = building("PalmTree", 112), building("JustTree", 84)

# name, sky, ground, left shore: [(what, x)], right shore, far things that drift by: [(what, x)]
LANDS = [
    ("Tovel's spot", "dusk", "magic", [(("item/TovelStone.svg", 96), 92), (("item/TovelStone.svg", 58), 168)], [(("item/TovelStone.svg", 74), 980), (("item/TovelStone.svg", 112), 1064)], [(("item/TovelStone.svg", 34), 560)]),
    ("Home Harbour", "day", "green", [(PALM, 58), (building("S_House", 92), 132), (decor("bush", 30), 208)], [(building("PalmTree", 92), 1010), (PALM, 1076)], [(building("PalmTree", 44), 560), (building("PalmTree", 34), 590)]),
    ("Shell Beach", "morning", "sand", [(PALM, 60), (decor("parasol", 66), 150)], [(icon("spiral-shell", 44), 980), (PALM, 1066)], [(building("PalmTree", 40), 420)]),
    ("Coral Bay", "day", "rock", [(PALM, 84), (building("PalmTree", 80), 150)], [(building("PalmTree", 86), 1000), (decor("shells", 30), 1058)], [(building("PalmTree", 42), 700)]),
    ("Windmill Cape", "morning", "green", [(building("M_Windmill", 138), 112), (decor("flowers-1", 28), 204)], [(TREE, 1000), (decor("bush", 34), 1066)], [(building("M_Windmill", 46), 560)]),
    ("Cherry Isle", "spring", "green", [(building("CherryTree", 116), 80), (building("CherryTree", 84), 172)], [(building("CherryTree", 92), 984), (building("CherryTree", 122), 1068)], [(building("CherryTree", 40), 620)]),
    ("Turtle Rocks", "sunset", "sand", [(icon("moai", 104), 76), (icon("moai", 70), 160)], [(icon("turtle", 46), 984), (icon("moai", 92), 1066)], [(icon("moai", 40), 460)]),
    ("Amber Woods", "autumn", "amber", [(building("MapleTree", 118), 76), (building("Ginkgo", 92), 168)], [(building("Ginkgo", 94), 988), (building("MapleTree", 116), 1070)], [(building("MapleTree", 40), 600)]),
    ("Corsair Cove", "storm", "rock", [(PALM, 60), (building("PalmTree", 84), 118), (decor("signpost", 46), 190)], [(building("PalmTree", 104), 1062)], [(("angler/pieces/ship-14-black-corsair.svg", 74), 560)]),
    ("Lavender Pool", "dusk", "violet", [(building("Slight_A", 78), 64), (building("B_Hydrangea", 46), 132), (building("P_Hydrangea", 38), 190)], [(building("P_Hydrangea", 46), 1000), (building("Slight_A", 92), 1074)], [(building("Slight_A", 34), 600)]),
    ("Mushroom Marsh", "marsh", "green", [(icon("mushroom", 106), 84), (icon("brown-mushroom", 62), 172)], [(icon("brown-mushroom", 96), 1064), (icon("mushroom", 56), 980)], [(icon("mushroom", 36), 520)]),
    ("Temple Tide", "spring", "green", [(building("F_Temple", 124), 118)], [(building("Slight_B", 52), 978), (building("CherryTree", 104), 1062)], [(building("F_Temple", 46), 640)]),
    ("Frost Fjord", "frost", "snow", [(icon("evergreen-tree", 104), 70), (icon("evergreen-tree", 74), 142), (icon("snowman", 50), 206)], [(icon("evergreen-tree", 82), 996), (icon("evergreen-tree", 112), 1070)], [(icon("evergreen-tree", 34), 560)]),
    ("Kite Cliffs", "day", "rock", [(TREE, 70), (icon("kite", 60), 168)], [(building("Balloon", 132), 1040)], [(building("Balloon", 62), 520)]),
    ("Ember Peak", "ember", "fire", [(decor("stones", 46), 84)], [(decor("stones", 54), 1054)], []),
    ("Ghost Reef", "ghost", "ghost", [(icon("derelict-house", 112), 98), (icon("ghost", 40), 196)], [(icon("ghost", 56), 1064), (decor("stones", 36), 980)], [(icon("ghost", 26), 600)]),
    ("Crystal Caves", "night", "violet", [(("item/TovelStone.svg", 108), 84), (("item/DarkStone.svg", 66), 168)], [(("item/DarkStone.svg", 74), 988), (("item/TovelStone.svg", 92), 1066)], [(("item/DarkStone.svg", 34), 540)]),
    ("Star Gate", "stars", "night", [(building("LegendTree", 150), 104)], [(building("LegendTree", 128), 1054)], [(building("LegendTree", 44), 600)]),
]


def tones(name, colours, way='x1="0" y1="0" x2="0" y2="1"'):
    colours = colours.split()
    stops = "".join(f'<stop offset="{i / (len(colours) - 1):.2f}" stop-color="{c}"/>' for i, c in enumerate(colours))
    return f'<linearGradient id="{name}" {way}>{stops}</linearGradient>'


def stand(what, x, foot, prefix):
    """A drawing with its lower edge on the ground."""
    path, height = what
    x0, y0, w, h = svg.box_of(svg.tree(path))
    width = height * w / h
    inner = svg.prefixed(path, prefix)
    return (f'<svg x="{x - width / 2:.1f}" y="{foot - height:.1f}" width="{width:.1f}" height="{height:.1f}" '
            f'viewBox="{x0:g} {y0:g} {w:g} {h:g}" overflow="visible">{inner}</svg>')


def cloud(x, y, size, tone="url(#cloud)"):
    return (f'<g transform="translate({x} {y}) scale({size})" fill="{tone}"><circle cx="-52" cy="-16" r="22"/><circle cx="-20" cy="-34" r="32"/>'
            '<circle cx="22" cy="-28" r="28"/><circle cx="54" cy="-14" r="19"/><rect x="-76" y="-24" width="152" height="26" rx="13"/></g>')


def mound(x, width, height, top="url(#top)", rock="url(#rock)", cliff=.5):
    """An island: rock with a soft green cap, a highlight, and foam at its foot."""
    l, r, h = x - width / 2, x + width / 2, height
    base = f"M{l} {HORIZON + 4}C{l + width * .06:.0f} {HORIZON - h * .55:.0f} {l + width * .2:.0f} {HORIZON - h * .9:.0f} {x - width * .1:.0f} {HORIZON - h:.0f}C{x + width * .16:.0f} {HORIZON - h * 1.04:.0f} {r - width * .14:.0f} {HORIZON - h * .72:.0f} {r} {HORIZON + 4}Z"
    low = HORIZON - h * cliff
    cap = (f"M{l + width * .04:.0f} {low:.0f}C{l + width * .1:.0f} {HORIZON - h * .74:.0f} {l + width * .22:.0f} {HORIZON - h * .94:.0f} {x - width * .1:.0f} {HORIZON - h * 1.03:.0f}"
           f"C{x + width * .16:.0f} {HORIZON - h * 1.07:.0f} {r - width * .14:.0f} {HORIZON - h * .78:.0f} {r - width * .03:.0f} {low:.0f}"
           f"Q{r - width * .12:.0f} {low + h * .2:.0f} {r - width * .22:.0f} {low + h * .04:.0f}T{x + width * .06:.0f} {low + h * .06:.0f}T{l + width * .26:.0f} {low + h * .05:.0f}T{l + width * .04:.0f} {low:.0f}Z")
    return (f'<path fill="{rock}" d="{base}"/><path fill="{top}" d="{cap}"/>'
            f'<path fill="#fff" opacity=".2" d="M{x - width * .3:.0f} {HORIZON - h * .8:.0f}Q{x - width * .1:.0f} {HORIZON - h * 1.06:.0f} {x + width * .1:.0f} {HORIZON - h * .98:.0f}Q{x - width * .08:.0f} {HORIZON - h * .92:.0f} {x - width * .3:.0f} {HORIZON - h * .8:.0f}Z"/>'
            f'<ellipse cx="{x}" cy="{HORIZON + 5}" rx="{width * .53:.0f}" ry="6" fill="#fff" opacity=".55"/>')


def sky(index):
    name, key, *_ = LANDS[index]
    colours, light, _, far, water = SKIES[key]
    draw = random.Random(index)
    out = tones("air", colours) + tones("sea", water) + f'<rect width="{WIDE}" height="{HORIZON + 2}" fill="url(#air)"/>'
    if key in ("night", "stars", "ghost", "dusk"):
        out += '<g fill="#fff">' + "".join(f'<circle cx="{draw.randrange(WIDE)}" cy="{draw.randrange(150)}" r="{draw.choice((.9, 1.3, 1.8))}" opacity="{draw.choice((.5, .8, 1))}"/>' for _ in range(90)) + "</g>"
    if light:
        x, y, r, colour = light
        out += (f'<radialGradient id="halo"><stop stop-color="{colour}" stop-opacity=".8"/><stop offset=".3" stop-color="{colour}" stop-opacity=".35"/><stop offset="1" stop-color="{colour}" stop-opacity="0"/></radialGradient>'
                f'<circle cx="{x}" cy="{y}" r="{r * 5}" fill="url(#halo)"/><circle cx="{x}" cy="{y}" r="{r}" fill="{colour}"/>')
        if key in ("night", "ghost"):
            out += "".join(f'<circle cx="{x + a}" cy="{y + b}" r="{c}" fill="#C9B98A" opacity=".35"/>' for a, b, c in ((-12, -8, 7), (10, 6, 9), (-6, 14, 5), (14, -14, 4)))
    if key == "stars":
        out += '<path fill="none" stroke="#FFC6F0" stroke-width="26" opacity=".16" d="M-20 150Q300 20 620 96T1160 20"/><path fill="none" stroke="#8FF0FF" stroke-width="14" opacity=".2" d="M-20 176Q320 60 640 126T1160 56"/>'
    if key == "frost":
        out += '<path fill="none" stroke="#7CF0C8" stroke-width="26" opacity=".25" d="M-20 120Q240 20 520 84T1160 40"/>'
    # the far coast, the same height at both ends
    out += (f'<path fill="{far}" opacity=".75" d="M0 {HORIZON - 12}C70 {HORIZON - 14} 100 {HORIZON - 40} 168 {HORIZON - 42}S300 {HORIZON - 10} 380 {HORIZON - 14}S470 {HORIZON - 58} 548 {HORIZON - 58}S690 {HORIZON - 14} 760 {HORIZON - 14}'
            f'S860 {HORIZON - 36} 930 {HORIZON - 36}S1060 {HORIZON - 14} {WIDE} {HORIZON - 12}V{HORIZON + 2}H0Z"/>')
    if key == "ember":  # the mountain that gave the land its name
        out += ('<radialGradient id="lava"><stop stop-color="#FFE27A"/><stop offset=".4" stop-color="#FF8A3C" stop-opacity=".7"/><stop offset="1" stop-color="#FF5A3C" stop-opacity="0"/></radialGradient><circle cx="700" cy="70" r="150" fill="url(#lava)"/>'
                + tones("peak", "#6E3A4A #34203A") + f'<path fill="url(#peak)" d="M500 {HORIZON}C590 {HORIZON - 40} 620 84 664 72Q700 84 738 72C780 84 820 {HORIZON - 40} 910 {HORIZON}Z"/>'
                '<path fill="#FF9A3C" d="M664 72Q700 88 738 72C734 96 742 112 732 128C724 112 720 140 712 160C704 132 700 112 692 118C686 132 682 108 672 100Z"/><path fill="#FFE27A" d="M676 77Q700 86 726 77C722 92 724 98 716 104C708 96 704 116 698 108C690 94 684 98 676 77Z"/>')
    out += f'<rect y="{HORIZON}" width="{WIDE}" height="{HIGH - HORIZON}" fill="url(#sea)"/>'
    glints = "".join(f"M{x} {y}h{w}" for x, y, w in ((draw.randrange(WIDE), HORIZON + 4 + int(100 * draw.random() ** 1.6), draw.randrange(14, 60)) for _ in range(46)))
    return out + f'<path stroke="#fff" stroke-width="2.4" stroke-linecap="round" opacity=".4" d="{glints}"/>'


def drifting(index):
    """Clouds and islets that pass by; nothing crosses the edge, where the picture meets itself."""
    _, key, ground, _, _, things = LANDS[index]
    draw = random.Random(index + 50)
    light, shade = SKIES[key][2].split()
    out = tones("cloud", f"{light} {light} {shade}", 'gradientUnits="userSpaceOnUse" x1="0" y1="-66" x2="0" y2="2"') + tones("top", GROUNDS[ground][0]) + tones("rock", GROUNDS[ground][1])
    for x, y, size in ((150, 96, .9), (420, 60, .55), (660, 112, .66), (930, 78, 1.0)):
        out += cloud(x + draw.randrange(-40, 40), y + draw.randrange(-16, 16), size * draw.uniform(.85, 1.15))
    for n, (what, x) in enumerate(things):
        if "ship" not in what[0] and "Balloon" not in what[0]:
            if n == 0:
                out += mound(x + 12, 150, 22, cliff=.35)
            out += stand(what, x, HORIZON - 16, f"far{n}-")
        else:
            out += stand(what, x, HORIZON + 4 if "ship" in what[0] else HORIZON - 50, f"far{n}-")
    return out


def shore(index):
    _, _, ground, left, right, _ = LANDS[index]
    out = tones("top", GROUNDS[ground][0]) + tones("rock", GROUNDS[ground][1])
    tall = 58 if ground in ("rock", "fire", "snow", "ghost") else 40
    out += mound(64, 360, tall, cliff=.42) + mound(214, 130, tall * .5, cliff=.3) + mound(1078, 330, tall, cliff=.42) + mound(944, 110, tall * .45, cliff=.3)
    for n, (what, x) in enumerate(sorted(left + right, key=lambda t: -t[0][1])):
        edge = min(abs(x - 64) / 180, 1) if x < 568 else min(abs(x - 1078) / 165, 1)
        out += stand(what, x, HORIZON - tall * (1 - edge ** 2) * .82 + 2, f"near{n}-")
    return out


def under_water():
    """From the surface (y 420) to the ground, from the reef; above y 345 one looks down on the water."""
    reef = svg.keep(svg.tree("sea/sea-2.svg"), ["far-ground", "far-plants", "plants", "ground", "on-the-ground", "bubbles", "rays"])
    text = svg.text_of(reef)
    defs, body = re.search(r"(<defs>.*</defs>)(.*)</svg>", text, re.S).groups()
    deep = ('<linearGradient id="deep" x1="0" y1="0" x2="0" y2="1"><stop offset=".165" stop-color="#7FE6F4" stop-opacity="0"/><stop offset=".215" stop-color="#6ADDF2" stop-opacity=".85"/>'
            '<stop offset=".25" stop-color="#4CCBEE"/><stop offset=".62" stop-color="#2487D4"/><stop offset="1" stop-color="#1C62B4"/></linearGradient>')
    return defs + deep + '<rect y="220" width="1136" height="422" fill="url(#deep)"/>' + f'<clipPath id="below"><path d="M0 296H1136V640H0Z"/></clipPath><g clip-path="url(#below)"><g transform="translate(0 6)">{body}</g></g>'


def front_wave():
    """The wave in front of the boats: it hides where their hulls end."""
    crest = "M-71 {0}q35.5 -9 71 0" + "t71 0" * 17
    return ('<linearGradient id="veil" x1="0" y1="0" x2="0" y2="1"><stop stop-color="#A8F2FA"/><stop offset=".5" stop-color="#74E0F4" stop-opacity=".96"/><stop offset="1" stop-color="#52CDEE" stop-opacity="0"/></linearGradient>'
            f'<path fill="url(#veil)" d="{crest.format(53)}V80H-71Z"/>'
            f'<path fill="none" stroke="#fff" stroke-width="4.5" opacity=".95" d="{crest.format(53)}"/>'
            '<path stroke="#fff" stroke-width="3" stroke-linecap="round" opacity=".6" d="M96 67H128M300 70H322M452 66H496M640 71H664M790 67H826M960 70H980M1040 66H1076"/>')


def build():
    files, wide = [], WIDE / ENLARGED
    size = (wide, HIGH / ENLARGED)
    for n in range(len(LANDS)):
        s = sheet.Sheet(f"UI/BG{n}", 2.8)
        for layer, paint in ((1, sky), (2, drifting), (3, shore)):
            s.add(Picture(f"BG{n}_{layer}", svg.sheet_of(WIDE, HIGH, paint(n)), (0, 0, WIDE, HIGH), size, fine=1 if layer == 1 else 2))
        if n == 1:
            s.add(Picture("BG1_4", svg.sheet_of(WIDE, 640, under_water()), (0, 220, WIDE, 420), (WIDE / 2.2, 420 / 2.2), fine=1))
            s.add(Picture("BG1_5", svg.sheet_of(WIDE, 80, front_wave()), (0, 0, WIDE, 80), (WIDE / 3, 80 / ENLARGED), fine=1))
        files += s.write(pages=1)
    return files
