"""The pictures of families.tsv: an icon or a drawing of our own, with what is added to it."""
import csv
import io

from . import svg


def star(x, y, r):
    k = r * .18
    return f'<path fill="#fff" d="M{x} {y - r}Q{x + k} {y - k} {x + r} {y}Q{x + k} {y + k} {x} {y + r}Q{x - k} {y + k} {x - r} {y}Q{x - k} {y - k} {x} {y - r}Z"/>'


def glow(name, colour, core="#fff"):
    return f'<radialGradient id="{name}"><stop stop-color="{core}"/><stop offset=".45" stop-color="{colour}" stop-opacity=".8"/><stop offset="1" stop-color="{colour}" stop-opacity="0"/></radialGradient>'


METALS = {"bronze": ("#FFD0A0", "#D98748", "#8F4A2C"), "silver": ("#FFFFFF", "#C3D0E0", "#7587AC"), "gold": ("#FFF0A0", "#FFC83D", "#E07A1A"),
          "ruby": ("#FF9CB0", "#F0385F", "#9A1552"), "abyss": ("#B9A5FF", "#6C4BE0", "#33208C")}


def medal(metal="gold", ribbon="#2F74DC"):
    a, b, c = METALS[metal]
    scallops = "".join(f'<circle cx="64" cy="43" r="8" transform="rotate({i * 30} 64 80)"/>' for i in range(12))
    return (f'<linearGradient id="metal" x2=".6" y2="1"><stop stop-color="{a}"/><stop offset=".5" stop-color="{b}"/><stop offset="1" stop-color="{c}"/></linearGradient>'
            f'<path fill="{ribbon}" d="M30 4H56L72 48L50 58Z"/><path fill="{ribbon}" d="M98 4H72L56 48L78 58Z"/><path fill="#12324F" opacity=".25" d="M72 4L58 43L64 56L72 48L80 54L98 4Z"/>'
            f'<path stroke="#fff" stroke-width="5" opacity=".75" d="M43 4L61 50M85 4L67 50"/>'
            f'<g fill="{c}">{scallops}</g><circle cx="64" cy="80" r="39" fill="url(#metal)"/><circle cx="64" cy="80" r="31" fill="{c}" opacity=".45"/><circle cx="65" cy="81.5" r="30" fill="#FFF9EC"/>',
            '<path fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity=".9" d="M31 70Q36 55 49 49"/>')


PARTS = {
    "halo": lambda colour: (glow("halo", colour) + '<circle cx="64" cy="64" r="64" fill="url(#halo)"/>', ""),
    "rays": lambda colour: (glow("rays", colour, "#FFFBE0") + '<g fill="url(#rays)"><circle cx="64" cy="64" r="58"/>' + "".join(
        f'<path d="M64 64L55 0H73Z" transform="rotate({i * 36} 64 64)"/>' for i in range(10)) + "</g>", ""),
    "sparkle": lambda n: ("", "".join(star(*p) for p in ((108, 22, 13), (18, 102, 11), (22, 24, 9))[:int(n)])),
    "bubble": lambda: ('<radialGradient id="air" cx=".38" cy=".3" r=".75"><stop stop-color="#fff" stop-opacity=".75"/><stop offset=".6" stop-color="#D8F6FF" stop-opacity=".45"/><stop offset="1" stop-color="#8FDFFF" stop-opacity=".75"/></radialGradient>'
                       '<circle cx="64" cy="64" r="61" fill="url(#air)" stroke="#fff" stroke-width="4"/>',
                       '<path fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round" d="M16 50Q22 30 38 20"/><circle cx="50" cy="14.5" r="4" fill="#fff"/>'),
    "weed": lambda: ("", '<linearGradient id="weed" x2="0" y2="1"><stop stop-color="#9ADB5A"/><stop offset="1" stop-color="#1F7A55"/></linearGradient>'
                         '<path fill="url(#weed)" d="M4 82C18 74 26 92 42 86C60 79 68 96 88 88C104 82 112 92 124 84C122 98 110 100 100 99C104 108 102 118 94 124C92 114 90 106 82 101C72 103 66 100 60 97C58 106 50 114 40 115C46 108 46 102 44 97C30 100 22 92 4 82Z"/>'
                         '<path fill="none" stroke="#D6F59A" stroke-width="2.5" stroke-linecap="round" opacity=".7" d="M20 85Q32 93 46 91M66 92Q80 98 94 94"/>'),
    "plus": lambda: ("", '<circle cx="98" cy="98" r="24" fill="#fff"/><circle cx="98" cy="98" r="20" fill="#6CC04A"/><path stroke="#fff" stroke-width="8" stroke-linecap="round" d="M98 88V108M88 98H108"/>'),
    "nimbus": lambda: ("", '<ellipse cx="70" cy="15" rx="34" ry="10" fill="none" stroke="#E5A22B" stroke-width="8"/><ellipse cx="70" cy="13.5" rx="34" ry="10" fill="none" stroke="#FFE27A" stroke-width="6"/>'),
    "fast": lambda: ("", '<circle cx="94" cy="92" r="30" fill="#fff"/><circle cx="94" cy="92" r="26" fill="#FF7A59"/><path fill="#fff" stroke="#fff" stroke-width="3" stroke-linejoin="round" d="M80 80L94 92L80 104ZM96 80L110 92L96 104Z"/>'),
    "sound": lambda: ("", '<path fill="none" stroke="#fff" stroke-width="8" stroke-linecap="round" d="M72 22L78 8M91 41L102 30M109 60L123 54"/>'),
    "medal": medal,
}


def rows():
    """{"fish/Normal_0": its line of families.tsv}"""
    lines = csv.DictReader(io.StringIO(svg.read("families.tsv")), delimiter="\t")
    return {f"{r['family']}/{r['name']}": r for r in lines}


def species(kind):
    """The fish of "Normal", "Rare", "Special" or "Boss", in their order."""
    return [key.split("/")[1] for key in rows() if key.startswith(f"fish/{kind}_")]


def picture(key, without=()):
    """One line as a drawing of 128 x 128; `without` names added parts to leave out."""
    row = rows()[key]
    path = f"{row['family']}/{row['name']}.svg" if row["icon"] == "own" else f"icons/{row['icon']}.svg"
    scale, _, place = row["scale"].partition("@")
    x, y = (float(v) for v in place.split(",")) if place else (64, 64)
    size = 128 * float(scale)
    behind = front = turn = ""
    for part in row["parts"].split() if row["parts"] != "-" else ():
        name, _, more = part.partition(":")
        if name in without:
            continue
        if name == "turn":
            turn = f' transform="rotate({more} {x:g} {y:g})"'
            continue
        b, f = PARTS[name](*(more.split(",") if more else ()))
        behind, front = behind + b, front + f
    inner = f"<g{turn}>{svg.place(path, x - size / 2, y - size / 2, size)}</g>"
    if row["hue"] != "0" or row["tint"] != "-":
        inner = svg.tone(inner, row["hue"], row["tint"] if row["tint"] != "-" else "")
    return svg.sheet_of(128, 128, behind + inner + front)
