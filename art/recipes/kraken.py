"""The world boss: the kraken with its moods and blows, its sea, its tentacles, its targets and the bombs."""
import re

from recipes.effects import Effect
from recipes.people import Figure
from recipes.skeletons import CLEAR, FULL, Glow, many
from studio import puppet, sheet, skeleton, svg
from studio.draw import Picture
from studio.puppet import blink, breathe, swing

MOODS = ("idle", "angry", "groggy", "beaten")
SLAM = 1.8  # seconds from the dome's coming to the blow
ARMS = [f"arm-{side}-{n}" for side in ("left", "right") for n in (1, 2, 3)]
# degrees of the six segments and the skull, and how deep the whole boss has sunk
POSES = {
    "idle": ((0, 0, 0), (0, 0, 0), 0, 0),
    "angry": ((4, -14, 26), (-4, 14, -26), -2, 0),
    "groggy": ((-6, -24, -34), (8, 36, 56), 5, 14),
    "beaten": ((-14, -34, -80), (14, 34, 96), -4, 24),
    "roar": ((12, 16, 6), (-12, -16, -6), -3, -14),
    "grin": ((-16, -20, 20), (16, 20, -20), 2, 16),
    "left up": ((-2, -10, 24), (4, 12, -8), 5, 4), "left high": ((12, 14, -8), (8, 20, 0), -7, -12), "left down": ((-20, -62, -40), (2, 6, 6), 7, 6),
    "right up": ((-4, -12, 8), (2, 10, -24), -5, 4), "right high": ((-8, -20, 0), (-12, -14, 8), 7, -12), "right down": ((-2, -6, -6), (20, 62, 40), -7, 6),
    "both high": ((10, 14, 10), (-10, -14, -10), 0, -20), "both down": ((-18, -56, -36), (18, 56, 36), 0, 24),
    "hurt": ((6, 8, -14), (-6, -8, 14), 5, 12),
}


class Kraken(puppet.Puppet):
    def __init__(self, of):
        figure = Figure("kraken/kraken.svg", "kraken", r"[\w-]+-(idle|angry|groggy|beaten)$")
        super().__init__("kraken_boss", figure.box, 1, (568, 320), (1136, 640))
        self.bone("all", (568, 420))
        parents = {"head": "all", "mantle": "skull", "crown": "skull", "eyes": "skull", "brows": "skull", "mouth": "skull"}

        def joint(name):
            own = "skull" if name == "head" else name
            if own in self.bones:
                return own
            up = parents.get(name) or figure.parent.get(name)
            up = "skull" if up == "head" else up
            if up and up not in self.bones:
                joint("head" if up == "skull" else up)
            return self.bone(own, figure.joints[name], up or "all")

        for number, (name, bone, elements) in enumerate(figure.runs):
            own, picture = joint(bone or "head"), f"Kraken_{name or number}"
            of.add(puppet.part(picture, svg.text_of(svg.keep(figure.root, [n for n, _ in elements])), figure.box))
            self.slot(name or f"{own}-{number}", own, picture, show=0 if not name or name.endswith("-idle") else -1)
        for n, at, up in (("head", (568, 236), "skull"), ("legA15", (300, 336), "arm-left-1"), ("legA16", (246, 262), "arm-left-2"), ("legA17", (232, 176), "arm-left-2"), ("legA18", (276, 84), "arm-left-3"),
                          ("legA4", (838, 338), "arm-right-1"), ("legA7", (884, 262), "arm-right-2"), ("legA8", (884, 176), "arm-right-2"), ("legA9", (852, 84), "arm-right-3")):
            self.bone(n, at, up)
        # Where a bomb blows up: his face and his raised arms, not what stands behind the angler.
        self.outline("skull", "skull", [(372, 220), (392, 120), (470, 62), (568, 44), (666, 62), (744, 120), (764, 220), (740, 312), (396, 312)])
        for side, (a, b) in {"left": (((206, 130), (282, 130), (312, 260), (222, 260)), ((206, 40), (350, 30), (350, 110), (206, 140))),
                             "right": (((830, 130), (930, 130), (920, 260), (818, 260)), ((800, 20), (920, 20), (926, 140), (820, 140)))}.items():
            for n, points in enumerate((a, b), 2):
                self.outline(f"arm-{side}-{n}", f"arm-{side}-{n}", points)

    def outline(self, name, bone, points):
        at = self.at[bone]
        self.boxes.append({"name": name, "bone": bone, "points": [v for x, y in points for v in (round(x - at[0], 1), round(at[1] - y, 1))]})

    def act(self, name, length, loop, stops, mood, moods=(), events=(), sway=1.0, shake=None):
        """stops: (time, pose, curve); mood shown from the start, moods: (time, mood)."""
        bones, keys = {}, {}
        for t, pose, *curve in stops:
            left, right, skull, sink = POSES[pose]
            for bone, turn in zip(ARMS, (*left, *right)):
                keys.setdefault(bone, []).append([t, turn, *curve])
            keys.setdefault("skull", []).append([t, skull, *curve])
            keys.setdefault("all", []).append([t, 0, -sink, *curve])
        if len(stops) == 1:  # one pose: breathe and sway in it, each segment a little after the one before
            for i, bone in enumerate(ARMS):
                bones[bone] = {"rotate": swing(length, 4 * sway * (1 if i < 3 else -1), phase=i % 3 * .25, middle=(keys[bone][0][1],), times=max(1, round(length / 4)))}
            bones["skull"] = {"rotate": swing(length, 1.2 * sway, phase=.25, middle=(keys["skull"][0][1],), times=max(1, round(length / 4))), "scale": breathe(length, .01, .02, times=max(1, round(length / 2)))}
            bones["all"] = {"move": swing(length, 0, 5 * sway, times=max(1, round(length / 2)), middle=(0, keys["all"][0][2]))}
        else:
            bones = {b: {"rotate": k} for b, k in keys.items() if b != "all"} | {"all": {"move": keys["all"]}}
        for i in range(1, 7):
            bones[f"tentacle-{i}"] = {"rotate": swing(length, 5 * sway, phase=i % 4 / 4, times=max(1, round(length / 2.5)))}
        bones["crown"] = {"rotate": swing(length, .8, phase=.5, times=max(1, round(length / 2)))}
        if shake:
            bones["skull"]["move"] = shake
        times = [(0, mood), *moods]
        if not loop:  # a new face pops in with a squash
            face = [key for t, _ in times for key in ([t, 1.08, .7, "out"], [t + .1, .97, 1.07, "sine"], [t + .2, 1, 1, "step"])]
            bones |= {part: {"scale": face} for part in ("eyes", "brows", "mouth")}
        slots = {}
        for m in MOODS:
            show = [[t, 0 if now == m else -1] for t, now in times]
            for s in self.slots:
                if s.endswith("-" + m):
                    slots[s] = {"show": show}
        self.play(name, length, loop, bones, slots, events)


def boss(of):
    k = Kraken(of)
    k.act("idle", 8, True, [(0, "idle")], "idle")
    k.animations["idle"]["bones"]["eyes"] = {"scale": blink(8, 1.9, 5.2, 5.5)}
    k.act("appear", 2.8, False, [(0, "grin", "out"), (1.1, "roar", "sine"), (1.9, "roar", "sine"), (2.8, "idle")], "angry", [(2.4, "idle")], shake=[[0, 0, 0], [1.1, 0, 0], *[[round(1.15 + i * .05, 2), (-5, 5)[i % 2], 3] for i in range(15)], [2, 0, 0]])
    k.animations["appear"]["bones"]["all"]["move"] = [[0, 0, -470, "out"], [.9, 0, 34, "sine"], [1.3, 0, 0], [2.8, 0, 0]]
    k.act("dead", 3.2, False, [(0, "hurt", "sine"), (.4, "roar", "sine"), (1, "beaten", "sine"), (3.2, "beaten")], "groggy", [(.9, "beaten")])
    k.animations["dead"]["bones"]["all"]["move"] = [[0, 0, 0, "out"], [.3, 0, 26, "in"], [1, 0, -20, "sine"], [1.5, 0, -12, "in"], [3.1, 0, -500]]
    for name, pose, mood in (("idle_damage", "idle", "groggy"), ("groggy_damage", "groggy", "beaten"), ("skill1_L_damage", "left up", "angry"), ("skill1_R_damage", "right up", "angry")):
        k.act(name, .4, False, [(0, pose, "out"), (.1, "hurt", "sine"), (.4, pose)], mood)
    k.act("groggy_start", .9, False, [(0, "roar", "out"), (.25, "hurt", "sine"), (.9, "groggy")], "angry", [(.25, "groggy")])
    k.act("groggy_ing", 4, True, [(0, "groggy")], "groggy", sway=1.5)
    k.act("groggy_end", .9, False, [(0, "groggy", "sine"), (.3, "grin", "back"), (.6, "angry", "sine"), (.9, "idle")], "groggy", [(.3, "angry")])
    k.act("skill34_cast", 1.4, False, [(0, "idle", "out"), (.35, "grin", "in"), (.7, "roar", "sine"), (1.1, "roar", "sine"), (1.4, "angry")], "angry", shake=[[0, 0, 0], [.7, 0, 0], *[[round(.75 + i * .05, 2), (-5, 5)[i % 2], 2] for i in range(9)], [1.3, 0, 0]])
    # both arms hit the water when the wave does (skill4 below)
    k.act("skill34_ing", 2.65, True, [(0, "angry", "sine"), (1.1, "both high", "sine"), (1.5, "both high", "in"), (SLAM, "both down", "sine"), (2.15, "both down", "sine"), (2.65, "angry")], "angry",
          shake=[[0, 0, 0], *[[round(.5 + i * .05, 2), (-4, 4)[i % 2], 0] for i in range(21)], [1.6, 0, 0], [SLAM, 0, -8], [2.2, 0, 0]])
    k.act("skill5_cast", 1.1, False, [(0, "idle", "sine"), (.35, "roar", "in"), (.75, "grin", "sine"), (1.1, "grin")], "angry")
    k.act("skill5_ing", 4, True, [(0, "grin")], "angry", sway=1.3)
    for side, word in (("L", "left"), ("R", "right")):
        up, high, down = (f"{word} {way}" for way in ("up", "high", "down"))
        k.act(f"skill1_{side}_cast", .9, False, [(0, "angry", "out"), (.25, "grin", "out"), (.7, up, "sine"), (.9, up)], "angry")
        k.act(f"skill1_{side}_ing", 4, True, [(0, up)], "angry", sway=.8)
        k.act(f"skill1_{side}_attack", 1.8, False, [(0, up, "out"), (.4, high, "sine"), (.6, high, "in"), (.8, down, "sine"), (1, down, "sine"), (1.8, "idle")], "angry", [(1.5, "idle")], [(.8, "hit")],
              shake=[[0, 0, 0], [.78, 0, 0], *[[round(.81 + i * .045, 3), (-7, 7)[i % 2], -3] for i in range(7)], [1.23, 0, 0]])
    return k


def back(of):
    """Clouds, rocks and the wreck behind the boss."""
    p = Effect("kraken_back", (1136, 640), of)
    root = svg.tree("kraken/sea.svg")
    for i, (group, y) in enumerate((("clouds", 20), ("middle", 191))):
        of.add(puppet.part(f"Kraken_{group}", svg.text_of(svg.keep(root, [group])), (-200, -60, 1536, 560)))
        p.bone(group, (568, 320 + y))
        p.slot(group, group, f"Kraken_{group}", box=(-200, -60, 1536, 560), at=(568, 320))
    # a blow shakes everything: there is some sky above the sky
    of.add(puppet.part("Kraken_rim", svg.sheet_of(80, 4, '<rect width="80" height="4" fill="#4B4A9E"/>'), (0, 0, 80, 4)))
    p.bone("rim", (568, 2))
    p.slot("rim", "rim", "Kraken_rim", box=(0, 0, 80, 4), at=(40, 4), scaleX=15, scaleY=10)
    p.play("idle_back", 24, True, {"clouds": {"move": swing(24, 26, 3)}, "middle": {"move": swing(24, 0, 1.5, times=6)}})
    return p


def bombs(of):
    p = Glow("kraken_bomb", (300, 300), of)
    for key, size in (("a", 150), ("b", 240)):
        p.thing("blast" + key, f"Kraken_Blast_{key}", svg.read("effect/blast.svg"), 150, 150, size, (0, 0, 200, 200))
    p.add("ring", "ring", size=260), p.add("glow", "glow", size=300)
    sparks, puffs = many(p, "spark", 8, 32), many(p, "puff", 5, 60)
    for name, key, radius in (("bombA", "a", 84), ("bombB", "b", 130)):
        p.flash("glow", 0, .4, .2, radius / 120)
        p.act("blast" + key, [[0, FULL], [.24, FULL], [.45, CLEAR]], scale=[[0, .1, .1, "back"], [.2, 1, 1], [.45, 1.25, 1.25]], rotate=[[0, -20], [.45, 10]])
        p.flash("ring", .04, .5, .2, radius / 110), p.burst(puffs, .2, .7, radius * .7, 14, 30, .7), p.burst(sparks, .04, .6, radius)
        p.done(name, .95)
    return p


def throw(of):
    """Targets, and the tentacles that the angler must flee. Boxes say where it hurts (in the slam: where it does not);
    they are on bones that shrink to nothing in the other animations."""
    figure = Figure("kraken/tentacle.svg", "tentacle", r"-$")
    p = Glow("kraken_throw", (400, 640), of)
    x, y = p.x, p.y  # the origin: the angler's height on the water
    p.thing("target", "Kraken_Target", svg.read("kraken/target-weak.svg"), x, y, 88, (0, 0, 96, 96))
    p.add("shade", "oval", 0, 6, 170), p.add("ring", "ring", 0, 0, 300), p.add("rays", "rays", 0, -60, 420)
    # one tentacle, its foot on the origin
    p.bone("arm", (x, y + 70))
    names = {}
    for number, (_, bone, elements) in enumerate(figure.runs):
        if bone not in names:
            up = figure.parent.get(bone)
            px, py = figure.joints[bone]
            names[bone] = p.bone(bone, (x + (px - 150) * .62, y + 70 + (py - 730) * .62), names.get(up, "arm"))
        of.add(puppet.part(f"Kraken_whip_{number}", svg.text_of(svg.keep(figure.root, [n for n, _ in elements])), figure.box))
        p.slot(f"whip{number}", bone, f"Kraken_whip_{number}", box=figure.box, at=figure.joints[bone], show=-1, scaleX=.62, scaleY=.62)
    whip = [s for s in p.slots if s.startswith("whip")]
    glass = 'd="M36 186V136A114 106 0 0 1 264 136V186"'
    shield = (f'<linearGradient id="g" x2="0" y2="1"><stop stop-color="#fff" stop-opacity=".4"/><stop offset=".5" stop-color="#BFE6FF" stop-opacity=".12"/><stop offset="1" stop-color="#8FE3FA" stop-opacity=".45"/></linearGradient><path fill="url(#g)" {glass}/>'
              f'<g fill="#D8F4FF" opacity=".6"><ellipse cx="36" cy="187" rx="34" ry="7"/><ellipse cx="264" cy="187" rx="34" ry="7"/></g><g fill="none" stroke-linecap="round"><path stroke="#7FA8E8" stroke-opacity=".75" stroke-width="13" {glass}/><path stroke="#fff" stroke-width="5" {glass}/>'
              '<path stroke="#fff" stroke-width="8" opacity=".9" d="M58 126Q66 92 96 68M56 150v1"/></g>')
    p.thing("dome", "Kraken_Dome", svg.sheet_of(300, 200, shield), x, y - 88, 342, (0, 0, 300, 200))
    p.thing("splash", "Kraken_Splash", svg.read("kraken/splash.svg"), x, y - 30, 220, (0, 0, 240, 100))
    waves = [(f"wave{side}{n}", side * (240 + 175 * n), n * .04) for n in range(5) for side in (-1, 1)]
    for name, way, _ in waves:  # they rise from their foot
        p.bone(name, (x + way, y + 12))
        p.slot(name, name, "Kraken_Splash", box=(0, 0, 220, 92), at=(110, 84), show=-1)

    boxes = {"skill3": (0, 40, 120, 240), "skill5": (0, 60, 104, 260), "skill4": (0, 40, 230, 260)}
    for name, (bx, by, w, h) in boxes.items():
        p.bone("hurts-" + name, (x, y))
        p.boxes.append({"name": name, "bone": "hurts-" + name, "points": [bx - w / 2, by - h / 2, bx + w / 2, by - h / 2, bx + w / 2, by + h / 2, bx - w / 2, by + h / 2]})

    def finish(name, length, loop, events=()):
        for other in boxes:
            p.tracks["hurts-" + other] = {"scale": [[0, 1, 1] if other == name else [0, .001, .001]]}
        p.done(name, length, loop, events)

    p.act("target", rotate=swing(1.6, 10), scale=breathe(1.6, .09, .09, times=2))
    finish("target", 1.6, True)

    # a shadow first, then the blow from above
    p.act("shade", [[0, CLEAR], [.2, FULL], [1.05, FULL], [1.4, CLEAR]], scale=[[0, .3, .3, "out"], [.25, .8, .8, "sine"], [.6, .95, .95, "sine"], [.95, 1.1, 1.1]])
    p.tracks["arm"] = {"move": [[0, 0, 1180], [.72, 0, 1180, "in"], [1, 0, 570, "sine"], [1.12, 0, 598], [1.4, 0, 598, "in"], [1.9, 0, 1190]], "rotate": [[0, 180]], "scale": [[0, 1.3, 1.3]]}
    for s in whip:
        p.colours[s], p.tracks[s] = [[0, FULL]], {}
    p.act("splash", [[0, CLEAR, "step"], [1, FULL], [1.25, FULL], [1.5, CLEAR]], scale=[[0, .3, .1], [1, .3, .1, "out"], [1.18, 1.1, 1.3, "sine"], [1.5, 1.2, .5]])
    finish("skill3", 1.95, False, [[1, "hit"]])

    # it comes in from the side, swaying
    for i, bone in enumerate(names.values()):
        p.tracks[bone] = {"rotate": swing(1.6, 5 + i * 1.5, phase=-i * .25 % 1)}
    p.tracks["arm"] = {"move": swing(1.6, 0, 5)}
    for s in whip:
        p.colours[s], p.tracks[s] = [[0, FULL]], {}
    p.act("splash", scale=breathe(1.6, .08, .2, times=2))
    finish("skill5", 1.6, True)

    # everything but the dome is struck
    p.act("dome", [[0, CLEAR], [.2, FULL], [2.3, FULL], [2.6, CLEAR]], scale=[[0, .1, .1, "back"], [.35, 1, 1, "sine"], [.9, 1.04, .97, "sine"], [1.4, 1, 1, "sine"], [1.85, .96, .9, "sine"], [2.05, 1, 1]])
    p.act("ring", [[0, FULL], [.8, CLEAR]], scale=[[0, .2, .1, "out"], [.8, 1.1, .5]])
    for name, _, late in waves:
        at = SLAM - .12 + late
        p.act(name, [[0, CLEAR, "step"], [at, FULL], [2.2, FULL], [2.5, CLEAR]], scale=[[0, .3, .1], [at, .3, .1, "out"], [at + .2, 1.3, 2, "sine"], [2.5, 1.4, .4]])
    finish("skill4", 2.65, False, [[SLAM, "hit"]])
    return p


def build():
    of = sheet.Sheet("Ani/Kraken", 1)
    effects = [boss(of), back(of), bombs(of), throw(of)]
    files = of.write()
    for p in effects:
        p.sheets = p.pages(of)
        files += skeleton.write(p, "Ani/" + p.name)
    for name, path, size in (("bombA", "bomb-small", 76), ("bombB", "bomb-big", 100)):
        files += sheet.single(f"AniFish/{name}.png", Picture(name, svg.read(f"kraken/{path}.svg"), (0, 0, 128, 128), (size, size)), 1.5)
    sky = re.search(r"<svg[^>]*>(.*)</svg>", svg.text_of(svg.keep(svg.tree("kraken/sea.svg"), ["far"], ["clouds"])), re.S)[1]
    water = ('<linearGradient id="shallows" x2="0" y2="1"><stop stop-color="#F2A08C"/><stop offset=".25" stop-color="#A878B4"/><stop offset="1" stop-color="#4F8FC8"/></linearGradient>'
             '<rect y="399" width="1136" height="110" fill="url(#shallows)"/><path stroke="#FFE9C0" stroke-width="3" stroke-linecap="round" opacity=".6" d="M470 410H640M500 424H690M440 440H560M600 452H760M120 414H180M250 436H330M860 418H930M980 444H1060"/>')
    text = svg.sheet_of(1136, 509, f'<g transform="scale(1 1.9)">{sky}</g>{water}')
    files += sheet.single("UI/BG_kraken.png", Picture("BG_kraken", text, (0, 0, 1136, 509), (1136 / 2.23, 509 / 2.23), fine=1), 2.5)
    return files
