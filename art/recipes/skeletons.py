"""Effects that the game plays as skeletons: catches, level-ups, summons, the chest, thunder and net."""
import math
import os
import random

from recipes.effects import SHOW, Effect
from studio import sheet, skeleton, svg
from studio.puppet import breathe, swing

SKILL = "effect/skill.svg"
CLEAR, FULL = "#ffffff00", "#ffffffff"


class Glow(Effect):
    """An effect with shorthand for what most of them do."""

    def __init__(self, name, size, of):
        super().__init__(name, size, of)
        self.x, self.y = size[0] / 2, size[1] / 2
        self.tracks, self.colours = {}, {}

    def start(self):
        """The next animation begins from nothing."""
        self.tracks, self.colours = {}, {}
        return self

    def own(self, slot, group, x, y, size, path=SKILL, **more):
        """A thing of effect/skill.svg."""
        e = svg.named(path, group)
        place = [float(v) for v in e.get("transform")[10:-1].split()]
        w, h = (float(v) for v in e.get("data-size").split())
        name = self.cut(self.named(group), svg.text_of(svg.keep(svg.tree(path), [group])), (*place, w, h), (w, h))
        self.bone(slot, (self.x + x, self.y + y))
        self.slot(slot, slot, name, box=(0, 0, w, h), at=(w / 2, h / 2), show=-1, scaleX=size / w, scaleY=size / w, **more)
        return slot

    def add(self, slot, group, x=0, y=0, size=None, **more):
        """A bit with its middle at (x, y) from the effect's own."""
        return self.bit(slot, group, self.x + x, self.y + y, size, **more)

    def act(self, slot, colour=None, **tracks):
        self.tracks.setdefault(slot, {}).update(tracks)
        if colour:
            self.colours[slot] = colour
        elif slot not in self.colours:
            self.colours[slot] = [[0, FULL]]

    def burst(self, slots, begin, last, radius, lift=0, spin=200, shrink=.3):
        """Flies apart from the middle and fades."""
        n = len(slots)
        for i, s in enumerate(slots):
            a, r = 2 * math.pi * (i + .3) / n, radius * (1, .72, .88)[i % 3]
            x, y = r * math.cos(a), r * math.sin(a)
            self.act(s, [[0, CLEAR, "step"], [begin, FULL], [begin + last * .55, FULL], [begin + last, CLEAR]],
                     move=[[0, 0, 0], [begin, 0, 0, "out"], [begin + last, round(x, 1), round(y + lift, 1)]],
                     scale=[[0, .3, .3], [begin, .3, .3, "out"], [begin + last * .35, 1, 1, "in"], [begin + last, shrink, shrink]],
                     rotate=[[0, 0], [begin, 0, "out"], [begin + last, spin * (1, -1)[i % 2]]])

    def flash(self, slot, begin, last, small=.2, large=1.0):
        self.act(slot, [[0, CLEAR, "step"], [begin, FULL], [begin + last * .3, FULL], [begin + last, CLEAR]],
                 scale=[[0, small, small], [begin, small, small, "out"], [begin + last, large, large]])

    def rays(self, slot, length, turn=36, begin=0.0):
        self.act(slot, [[0, CLEAR], [begin, CLEAR], [begin + .25, FULL]] if begin else None, rotate=[[0, 0], [length, turn]])

    def twinkle(self, slots, length, times=3):
        for i, s in enumerate(slots):
            self.act(s, scale=swing(length, .5, .5, phase=(i % 4) / 4, times=times, middle=(.5, .5)), rotate=[[0, 0], [length, 90]])

    def done(self, name, length, loop=False, events=(), order=None):
        slots = {s: {"show": SHOW} | ({"color": self.colours[s]} if self.colours[s] != [[0, FULL]] else {}) for s in self.tracks if s in self.slots}
        self.play(name, length, loop, {b: t for b, t in self.tracks.items() if t}, slots, events)
        self.start()


def many(p, group, n, size, prefix=None):
    return [p.add(f"{prefix or group}{i}", group, 0, 0, size * (1, .75, .88)[i % 3]) for i in range(n)]


def catches(of):
    p = Glow("Effect_fishing", (200, 200), of)
    p.add("glow", "glow", size=190), p.add("ring", "ring", size=150), p.add("rays", "rays", size=260), p.add("splash", "splash", 0, -18, 150)
    stars, sparks, drops = many(p, "star", 7, 42), many(p, "spark", 8, 26), many(p, "drop", 8, 18)
    p.flash("ring", 0, .45), p.flash("splash", 0, .4, .4, 1.05), p.burst(drops, 0, .55, 78, 20, 40), p.burst(sparks, .04, .5, 64)
    p.done("fishing_normal", .65)
    p.flash("glow", 0, .4, .3, 1.1), p.flash("rays", 0, .5, .2, 1), p.flash("ring", 0, .45), p.burst(stars, 0, .7, 92, 16), p.burst(sparks, .05, .6, 70)
    p.done("fishing_combo", .8)
    broken_heart(p)
    p.done("fishing_bad", .65)
    return p


def broken_heart(p):
    """Jumps out of dark smoke, so high that the angler doesn't hide it, and falls apart."""
    p.burst(many(p, "puff-dark", 7, 92), 0, .65, 90, 80, 30, .6)
    p.bone("heart", (p.x, p.y))
    p.act("heart", move=[[0, 0, 10, "out"], [.1, 0, 90, "sine"], [.16, 0, 84]],
          scale=[[0, .3, .3, "out"], [.1, 1.13, 1.13, "sine"], [.16, .96, .96, "sine"], [.22, 1.04, 1.04, "sine"], [.3, 1, 1]])
    for side, way in (("left", -1), ("right", 1)):
        half = p.add(f"heart-{side}", f"heart-{side}", size=116, parent="heart")
        p.act(half, [[0, FULL], [.58, FULL], [.65, CLEAR]], rotate=[[0, 0], [.15, 0, "back"], [.25, way * 17], [.44, way * 14, "in"], [.65, way * 70]],
              move=[[0, 0, 0], [.15, 0, 0, "back"], [.25, way * 19, -2], [.44, way * 17, -2, "in"], [.65, way * 56, -90]],
              scale=[[0, 1, 1], [.44, 1, 1, "in"], [.65, .4, .4]])


def simple(of):
    out = []

    def new(name, w=200, h=200):
        out.append(Glow(name, (w, h), of))
        return out[-1]

    p = new("Effect_TouchChar", 120, 120)
    p.add("ring", "ring", size=80)
    p.flash("ring", 0, .4), p.burst(many(p, "spark", 6, 24), 0, .55, 46), p.burst(many(p, "star", 3, 26), .03, .6, 38, 10)
    p.done("animation", .7)

    p = new("Effect_teleport", 180, 220)
    p.add("column", "column", 0, -20, 120), p.add("oval", "oval", 0, 70, 150), p.add("glow", "glow-cool", 0, 10, 200)
    sparks = many(p, "spark", 8, 26)
    p.act("column", [[0, CLEAR], [.2, FULL], [.5, FULL], [.8, CLEAR]], scale=[[0, 1, .1, "out"], [.45, .9, 1.1, "in"], [.8, .05, 1.4]])
    p.act("oval", [[0, CLEAR], [.12, FULL], [.6, FULL], [.8, CLEAR]], scale=[[0, .2, .2, "back"], [.25, 1, 1, "sine"], [.8, .3, .3]])
    p.flash("glow", .4, .4, .3, 1.1), p.burst(sparks, .42, .4, 80, 30)
    p.done("teleport1", .85, events=[[.5, "teleport"]])
    p.act("column", [[0, FULL], [.3, FULL], [.6, CLEAR]], scale=[[0, .05, 1.4, "out"], [.22, .9, 1.1, "sine"], [.6, 1.1, .2]])
    p.act("oval", [[0, FULL], [.4, FULL], [.7, CLEAR]], scale=[[0, .3, .3, "out"], [.3, 1.1, 1.1]])
    p.flash("glow", .1, .5, .4, 1.1), p.burst(sparks, .15, .5, 74, 20)
    p.done("teleport2", .75, events=[[.2, "teleport"]])

    p = new("Effect_Boss", 90, 110)
    p.add("ring", "ring", 0, 26, 84)
    p.thing("boss", "Mark_Boss", svg.read("effect/boss.svg"), 45, 46, 76, svg.box_of(svg.tree("effect/boss.svg")))
    p.act("boss", move=swing(1.8, 0, 4), rotate=swing(1.8, 5, phase=.25), scale=breathe(1.8, .03, -.03, times=2))
    p.act("ring", [[0, FULL], [1.2, CLEAR]], scale=[[0, .3, .12, "out"], [1.2, 1.1, .44]])
    p.done("animation", 1.8, True)

    p = new("Effect_Warp", 100, 100)
    p.add("glow", "glow-violet", size=120)
    p.thing("portal", "Mark_Portal", svg.read("effect/portal.svg"), 50, 50, 80, svg.box_of(svg.tree("effect/portal.svg")))
    p.act("glow", scale=breathe(4, .12, .12, times=2)), p.act("portal", rotate=[[0, 0], [4, -360]], scale=breathe(4, .04, .04, times=4))
    p.twinkle([p.add(f"spark{i}", "spark", x, y, 18) for i, (x, y) in enumerate(((-34, -20), (32, -30), (24, 34)))], 4, 4)
    p.done("animation", 4, True)

    for name, colour in (("Effect_Levelup", "glow"), ("Effect_TreasureLevelup_2", "glow-cool"), ("Effect_PetLevelup", "glow"), ("Effect_PetStar", "glow-violet")):
        p = new(name, 260, 260)
        p.add("rays", "rays", size=320), p.add("glow", colour, size=240), p.add("ring", "ring", size=200), p.add("oval", "oval", 0, 74, 190), p.add("column", "column", 0, -26, 150)
        p.flash("rays", 0, 1, .2, 1), p.flash("glow", 0, .7, .2, 1.1), p.flash("ring", .05, .5)
        p.act("oval", [[0, CLEAR], [.1, FULL], [.7, FULL], [1, CLEAR]], scale=[[0, .2, .2, "back"], [.35, 1, 1]])
        p.act("column", [[0, CLEAR], [.12, "#ffffffc0"], [.9, CLEAR]], scale=[[0, 1, .2, "out"], [.5, .9, 1.15], [.9, .6, 1.3]])
        p.burst(many(p, "star", 8, 46), .08, .95, 120, 40), p.burst(many(p, "spark", 8, 28), .15, .9, 100, 50)
        p.done("animation", 1.2)

    for name, group in (("Effect_TreasureLevelup", "glow"), ("Auto_Vuzo", "glow-cool")):
        p = new(name)
        p.add("rays", "rays", size=230), p.add("glow", group, size=180)
        p.rays("rays", 6, 72), p.act("glow", scale=breathe(6, .08, .08, times=4))
        p.twinkle([p.add(f"spark{i}", "spark", x, y, 26) for i, (x, y) in enumerate(((-66, -52), (64, -60), (72, 44), (-60, 58), (0, -84)))], 6, 5)
        p.done("animation", 6, True)

    # a tin of fish food is shaken over the place that was touched
    p = new("Ani_Feed", 220, 260)
    draw = random.Random(5)
    for i in range(20):
        tone = ("#FFB347", "#FF7A59", "#FFE27C", "#B6E36B")[i % 4]
        flake = f'<ellipse cx="8" cy="8" rx="6.4" ry="4.4" fill="{tone}"/>'
        slot = p.thing(f"flake{i}", f"Feed_Flake_{i % 4}", svg.sheet_of(16, 16, flake), 104 + draw.randrange(-16, 16), 84, 12, (0, 0, 16, 16))
        begin, fall = round(.2 + i * .05, 2), round(draw.uniform(.8, 1.2), 2)
        p.act(slot, [[0, CLEAR, "step"], [begin, FULL], [begin + fall * .7, FULL], [begin + fall, CLEAR]], rotate=[[0, 0], [2.4, draw.choice((-1, 1)) * 400]],
              move=[[0, 0, 0], [begin, 0, 0, "out"], [begin + fall, draw.randrange(-60, 60), -draw.randrange(90, 130)]])
    p.thing("tin", "Feed_Tin", svg.read("effect/tin.svg"), 116, 40, 84, svg.box_of(svg.tree("effect/tin.svg")))
    shake = [[.2 + n * .16, 0, -9 * (n % 2), "sine"] for n in range(8)]
    p.act("tin", [[0, CLEAR], [.12, FULL]], rotate=[[0, -10, "back"], [.2, 24]], scale=[[0, .4, .4, "back"], [.2, 1, 1]], move=[[0, 0, 10, "out"], *shake])
    p.done("animation", 2.4)

    # over the ribbon of a finished land
    p = new("Effect_LandClear", 700, 260)
    p.add("rays", "rays", size=560)
    stars = [p.add(f"star{i}", "star", x, y, size) for i, (x, y, size) in enumerate(((-92, 8, 84), (0, -22, 112), (92, 8, 84)))]
    p.rays("rays", 5, 36 * 2)
    for i, s in enumerate(stars):
        p.act(s, scale=breathe(5, .05, .05, phase=(i % 4) / 4, times=4), rotate=swing(5, 4, phase=i / 4, times=2, middle=((i - 1) * 10,)), move=swing(5, 0, 4, phase=i / 4, times=3))
    draw = random.Random(4)
    for i in range(26):
        c = p.add(f"paper{i}", f"confetti-{i % 4 + 1}", draw.randrange(-320, 320), -190, 20)
        begin, fall = round(draw.uniform(0, 2.2), 2), round(draw.uniform(2, 2.7), 2)
        p.act(c, [[0, CLEAR, "step"], [begin, FULL], [begin + fall - .3, FULL], [begin + fall, CLEAR]], move=[[0, 0, 0], [begin, 0, 0], [begin + fall, draw.randrange(-60, 60), -400]],
              rotate=[[0, 0], [5, draw.choice((-1, 1)) * 900]], scale=swing(5, .1, .9, phase=(i % 4) / 4, times=9, middle=(1, .1)))
    p.done("animation", 5, True)

    p = new("Effect_Medal")
    p.add("glow", "glow", size=180), p.add("ring", "ring", size=150)
    p.act("glow", scale=breathe(3, .1, .1, times=2)), p.act("ring", [[0, FULL], [2, CLEAR]], scale=[[0, .5, .5, "out"], [2, 1.2, 1.2]])
    p.twinkle([p.add(f"spark{i}", "spark", 70 * math.cos(i * 1.26), 70 * math.sin(i * 1.26), 24) for i in range(5)], 3, 3)
    p.done("Animation_1", 3, True)
    p = new("Effect_Medal2")
    p.add("rays", "rays", size=280), p.add("glow", "glow", size=220), p.add("ring", "ring", size=180)
    stars, puffs = many(p, "star", 8, 44), many(p, "puff", 6, 66)
    p.flash("rays", 0, 1.1, .2, 1.1), p.flash("glow", 0, .6, .3, 1.1), p.flash("ring", 0, .5), p.burst(stars, .05, 1, 110, 20)
    p.done("Animation_Success", 1.3)
    p.burst(puffs, 0, .8, 62, 6, 40, .6)
    p.done("Animation_Fail", 1)

    # a hit on the boss's gauge; the game turns it
    p = new("Effect_Boss_Atack", 120, 120)
    p.thing("blast", "Hit_Blast", svg.read("effect/blast.svg"), 60, 60, 110, (0, 0, 200, 200))
    p.act("blast", [[0, FULL], [.2, FULL], [.4, CLEAR]], scale=[[0, .2, .2, "back"], [.16, 1, 1], [.4, 1.2, 1.2]], rotate=[[0, -16], [.4, 10]])
    p.burst(many(p, "spark", 6, 22), .03, .4, 56)
    p.done("animation", .45)

    # the boss is landed
    p = new("Effect_BossClear", 500, 500)
    p.add("rays", "rays", size=620), p.add("glow", "glow", size=420), p.add("ring", "ring", size=360), p.add("ring2", "ring", size=420)
    p.thing("blast", "Hit_Blast_Large", svg.read("effect/blast.svg"), 250, 250, 300, (0, 0, 200, 200))
    p.act("rays", [[0, CLEAR, "step"], [.12, FULL], [1.3, FULL], [1.8, CLEAR]], scale=[[0, .2, .2, "out"], [.5, 1, 1]], rotate=[[0, 0], [1.8, 60]])
    p.act("blast", [[0, FULL], [.3, FULL], [.6, CLEAR]], scale=[[0, .1, .1, "back"], [.24, 1, 1], [.6, 1.3, 1.3]], rotate=[[0, -20], [.6, 12]])
    p.flash("glow", 0, .8, .2, 1.2), p.flash("ring", .05, .6, .2, 1.1), p.flash("ring2", .25, .7, .2, 1.1), p.burst(many(p, "star", 12, 64), .1, 1.5, 230, 30), p.burst(many(p, "spark", 10, 36), .2, 1.4, 190, 40)
    p.done("animation", 1.9)

    # poison: sickly bubbles round the angler
    p = new("Effect_Poison", 130, 150)
    for i, (x, size) in enumerate(((-38, 30), (30, 38), (-8, 26), (44, 22), (-50, 20), (10, 34))):
        s = p.add(f"bubble{i}", "glow-violet", x, 46, size * 1.5)
        begin = round(i * .28, 2)
        p.act(s, [[0, CLEAR, "step"], [begin, FULL], [begin + .7, FULL], [min(begin + 1, 2.4), CLEAR]], move=[[0, 0, 0], [begin, 0, 0, "out"], [min(begin + 1, 2.4), (-8, 8)[i % 2], 96]], scale=[[0, .2, .2], [begin, .2, .2, "back"], [begin + .4, 1, 1]])
    p.done("animation", 2.4, True)
    return out


def summons(of):
    """What a pet, a ship or a treasure appears in: light gathers, bursts, and stays."""
    out = []
    for name, start, end, colour in (("Effect_Summon", "Summon_Start", "Summon_End", "glow-violet"), ("Effect_Awake", "Summon_Start2", "Summon_End", "glow"),
                                     ("Effect_Ship", "animation_Start", "animation_End", "glow-cool"), ("Effect_Treasure", "animation_Start", "animation_End", "glow")):
        p = Glow(name, (700, 500), of)
        p.add("rays", "rays", size=820), p.add("glow", colour, size=420), p.add("column", "column", 0, -60, 200), p.add("oval", "oval", 0, 130, 330), p.add("ring", "ring", size=420)
        sparks, stars = many(p, "spark", 12, 36), many(p, "star", 8, 54)
        for i, s in enumerate(sparks):  # drawn in from all sides
            a, begin = i * .52, round(i % 6 * .16, 2)
            x, y = round(330 * math.cos(a)), round(230 * math.sin(a))
            p.act(s, [[0, CLEAR, "step"], [begin, FULL], [begin + .75, FULL], [begin + .8, CLEAR]], move=[[0, x, y], [begin, x, y, "in"], [begin + .78, 0, 0]], rotate=[[0, 0], [2, 360]])
        p.act("oval", [[0, CLEAR], [.3, FULL], [1.9, FULL], [2.2, CLEAR]], scale=[[0, .2, .2, "back"], [.6, 1, 1, "sine"], [1.5, 1.1, 1.1]])
        p.act("glow", [[0, CLEAR], [.4, "#ffffff90"], [1.5, FULL], [1.75, FULL], [2.2, "#ffffffc0"]], scale=[[0, .1, .1], [1.5, .5, .5, "out"], [1.7, 1.7, 1.7, "sine"], [2.2, 1, 1]])
        p.act("column", [[0, CLEAR], [.8, "#ffffffa0"], [1.6, FULL], [2.1, CLEAR]], scale=[[0, .3, .2], [1.5, .5, 1, "out"], [1.7, 1.5, 1.2], [2.1, 1.8, 1.3]])
        p.flash("ring", 1.5, .6), p.burst(stars, 1.5, .7, 260)
        p.act("rays", [[0, CLEAR, "step"], [1.5, FULL], [1.8, FULL], [2.2, CLEAR]], scale=[[0, .1, .1], [1.5, .1, .1, "back"], [1.9, 1, 1]], rotate=[[0, 0], [2.2, 30]])
        p.done(start, 2.2)
        for suffix in ("", "_World"):
            # The place behind has rays of its own.
            p.act("rays", [[0, CLEAR]]), p.act("glow", scale=breathe(8, .06, .06, times=4), colour=[[0, "#ffffffc0"]])
            for i, s in enumerate(sparks[:8]):
                a = i * .785
                p.act(s, move=[[0, round(230 * math.cos(a)), round(170 * math.sin(a))]], scale=swing(8, .5, .5, phase=i % 4 / 4, times=6, middle=(.5, .5)))
            p.done(end + suffix, 8, True)
        out.append(p)
    return out


WOOD = ("#B9652F", "#8A3F22", "#E08A48", "#B9602D", "#6E3223")  # of the chest as it is drawn
CHESTS = {"normal": WOOD, "premium": ("#1FA99B", "#11766E", "#5FDCC8", "#1F9C90", "#0D4F4C"), "rare": ("#2F84D6", "#1C5AA4", "#66B4F4", "#2F7CCB", "#173F78"), "Tovel": ("#8A4FD8", "#5A2AA0", "#B884F4", "#8A4FD0", "#43207A")}


def chest(of):
    """The summon box: it lands, cannot hold it any longer, and opens."""
    p = Glow("Effect_Treasure_Open", (1136, 640), of)
    low = 76
    p.add("rays", "rays", 0, low, 900)
    p.own("beam", "beam-up", 0, low - 150, 430)
    p.add("glow", "glow", 0, low - 20, 420)
    p.bone("chest", (p.x, p.y + low + 104))
    for skin, colours in CHESTS.items():
        pictures = []
        for group in ("chest", "chest-open"):
            text = svg.text_of(svg.keep(svg.tree(SKILL), [group]))
            for a, b in zip(WOOD, colours):
                text = text.replace(a, b)
            left = 0 if group == "chest" else 260
            pictures.append(p.cut(f"Box_{skin}_{group}", text, (left, 0, 248, 248), (248, 248)))
        if skin == "normal":
            p.slot("chest", "chest", pictures, box=(0, 0, 248, 248), at=(124, 218), show=-1)
        p.skin(skin, chest=pictures)
    stars, sparks = many(p, "star", 10, 58), many(p, "spark", 12, 36)
    for s in (*stars, *sparks):
        p.bones[s]["y"] -= low - 40
    opened = 1.95
    quake = [[0, 0], [.62, 0]] + [[round(.66 + i * .06, 2), (-5, 5)[i % 2]] for i in range(5)] + [[1, 0], [1.12, 0]] + [[round(1.16 + i * .055, 2), (-9, 9)[i % 2]] for i in range(12)] + [[1.86, 0]]
    p.tracks["chest"] = {"move": [[0, 0, 560, "in"], [.34, 0, 0, "out"], [.45, 0, 34, "in"], [.56, 0, 0], [1.72, 0, 0, "out"], [1.88, 0, 30, "in"], [opened, 0, 0]], "rotate": quake,
                         "scale": [[0, .92, 1.1], [.33, .92, 1.1, "out"], [.38, 1.22, .74, "sine"], [.47, .95, 1.08, "sine"], [.6, 1, 1], [1.6, 1.04, .94, "in"], [1.8, .9, 1.16, "in"], [opened, 1.28, .72, "out"], [2.08, .92, 1.14, "sine"], [2.24, 1.03, .97, "sine"], [2.4, 1, 1]]}
    p.colours["chest"] = [[0, FULL]]
    p.act("glow", [[0, CLEAR], [.7, CLEAR], [1.8, "#ffffffa0"], [opened, FULL], [2.4, "#ffffffb0"]], scale=[[0, .4, .4], [1.85, .7, .7, "out"], [2.05, 2, 2, "sine"], [2.4, 1, 1]])
    p.act("rays", [[0, CLEAR, "step"], [opened, FULL]], scale=[[0, .1, .1], [opened, .1, .1, "out"], [2.3, 1, 1]], rotate=[[0, 0], [2.4, 24]])
    p.act("beam", [[0, CLEAR, "step"], [opened, FULL]], scale=[[0, .4, .05], [opened, .4, .05, "out"], [2.2, 1, 1]])
    p.burst(stars, opened, .45, 300, 60), p.burst(sparks, opened, .44, 230, 80)
    p.done("animation_open", 2.4)
    p.animations["animation_open"]["slots"]["chest"] = {"show": [[0, 0], [opened, 1]]}
    p.rays("rays", 8, 72)
    p.act("beam", scale=breathe(8, .04, .03, times=6)), p.act("glow", [[0, "#ffffffb0"]], scale=breathe(8, .06, .06, times=5))
    p.tracks["chest"], p.colours["chest"] = {"scale": breathe(8, .008, -.012, times=8)}, [[0, FULL]]
    for i, s in enumerate(sparks):
        x, begin = (i * 67) % 300 - 150, round(i * .5, 2)
        p.act(s, [[0, CLEAR, "step"], [begin, FULL], [begin + 1.5, FULL], [begin + 2, CLEAR]], move=[[0, x * .3, 0], [begin, x * .3, 0, "out"], [begin + 2, x, 230]], rotate=[[0, 0], [8, 500]])
    p.done("animation_open2", 8, True)
    p.animations["animation_open2"]["slots"]["chest"] = {"show": [[0, 1]]}
    return p


def skills(of, faces):
    out = []
    # the angler calls the net: a band sweeps in for the one who stands on it
    for name in ("Effect_skill_m", "Effect_skill_w"):
        p = Glow(name, (1136, 640), faces)
        p.own("band", "cut-band", 0, 0, 1240)
        p.slots["band"]["scaleY"] = 3.4
        p.add("rays", "rays", -190, 0, 900)
        p.bone("hero", (368, 300))  # where the game puts the angler, as dressed
        p.act("band", [[0, FULL], [1.25, FULL], [1.5, CLEAR]], scale=[[0, 1, .01, "out"], [.16, 1, 1.1, "sine"], [.28, 1, 1], [1.25, 1, 1, "in"], [1.5, 1, .02]])
        p.act("rays", [[0, CLEAR], [.2, FULL], [.95, FULL], [1.2, CLEAR]], rotate=[[0, 0], [1.5, 16]])
        p.tracks["hero"] = {"move": [[0, -760, 0, "out"], [.3, 24, 0, "sine"], [.44, 0, 0], [1.15, 46, 0, "in"], [1.5, 1100, 0]]}
        stars = [p.add(f"star{i}", "star", 60 + i * 110, (-70, 40, -30, 60)[i], 70) for i in range(4)]
        for i, s in enumerate(stars):
            p.act(s, [[0, CLEAR, "step"], [.2 + i * .07, FULL], [1.15, FULL], [1.35, CLEAR]], scale=[[0, .1, .1], [.2 + i * .07, .1, .1, "back"], [.5 + i * .07, 1, 1]], rotate=[[0, -90], [.6, 0, "line"], [1.5, 30]])
        p.done("animation", 1.55)
        out.append(p)

    # clouds gather, thunder stuns the fish, and the net can come
    p = Glow("Effect_skill_thunder", (1136, 640), of)
    p.add("flash", "glow-cool", 0, -40, 1300)
    clouds = [p.own(f"cloud{i}", "storm-cloud", x, -225 + i % 2 * 26, 430) for i, x in enumerate((-400, -130, 140, 410))]
    bolts = [p.own(f"bolt{i}", "bolt", x, 40 + i % 2 * 30, 170) for i, x in enumerate((-330, -110, 110, 330))]
    for i, s in enumerate(clouds):
        p.act(s, [[0, CLEAR], [.2, FULL], [1.25, FULL], [1.55, CLEAR]], move=[[0, (i - 1.5) * 160, 90, "out"], [.35, 0, 0, "sine"], [1.5, 0, 10]], scale=breathe(1.6, .03, .05, phase=i / 4, times=3))
    for i, s in enumerate(bolts):
        t = round(.52 + i * .11, 2)
        p.act(s, [[0, CLEAR, "step"], [t, FULL], [t + .11, FULL], [t + .35, CLEAR]], scale=[[0, 1, .1], [t, 1, .3, "out"], [t + .08, 1, 1.1]], rotate=[[0, (i - 2) * -6]])
    # one flash for all bolts: more than three a second can bring on a seizure
    p.act("flash", [[0, CLEAR], [.51, CLEAR, "step"], [.52, "#ffffffb0"], [1.1, CLEAR]])
    p.done("animation", 1.6, events=[[1.2, "net_start"]])
    out.append(p)

    # the net closes over the fish in the middle, then rides to the ship
    p = Glow("Effect_skill_net", (1136, 640), of)
    p.own("net", "net", 0, 120, 420)
    p.bone("movepoint", (p.x, p.y + 120))
    p.add("ring", "ring", 0, 120, 420)
    p.act("net", [[0, CLEAR], [.1, FULL], [1.95, FULL], [2.2, CLEAR]], move=[[0, 0, 330, "in"], [.4, 0, 0, "out"], [.5, 0, 12, "in"], [.62, 0, 0]],
          scale=[[0, 1.9, 1.9, "in"], [.42, .96, .96, "sine"], [.58, .7, .78, "sine"], [.72, .78, .72], [1.2, .78, .72, "sine"], [1.3, .66, .84, "sine"], [1.5, .78, .72], [2, .78, .72, "in"], [2.2, .2, .2]],
          rotate=[[0, -24, "in"], [.42, 0]] + [[round(.7 + i * .09, 2), (-5, 5)[i % 2]] for i in range(14)] + [[2.1, 0]])
    p.flash("ring", .4, .5, .3, 1.2)
    p.burst([p.add(f"drop{i}", "drop", 0, 120, 24) for i in range(8)], .4, .6, 170, 30, 60)
    p.tracks["movepoint"] = {"move": [[0, 0, 0]]}
    p.done("animation", 2.25, events=[[.95, "move_start"]])
    out.append(p)
    return out


def build():
    of, faces = sheet.Sheet("Ani/Glow", 1), sheet.Sheet("Ani/Effect_skill", 1)
    effects = [catches(of), *simple(of), *summons(of), chest(of), *skills(of, faces)]
    files = [f for s in (of, faces) for f in s.write(pages=1)]
    pages = [s.name + "0.plist" for s in (of, faces)]
    for p in effects:
        p.sheets = p.pages(p.of)
        files += skeleton.write(p, "Ani/" + p.name)
    for page in pages:  # the atlases list all there is
        os.remove(os.path.join(sheet.RES, page))
    return [f for f in files if f not in pages]
