"""Armatures of captions, emoticons, coins, fingers and signs, and the particles of the boss gauge."""
import os
import plistlib
import random

from studio import caption, family, letters, puppet, sheet, svg
from studio.draw import Picture
from studio.puppet import breathe, swing

BITS = "effect/bits.svg"
HIDE, SHOW = [[0, -1]], [[0, 0]]


class Effect(puppet.Puppet):
    """A puppet whose pictures all come from small drawings; what an animation does not name, it does not show."""

    def __init__(self, name, size, of):
        super().__init__(name, (0, 0, *size), 1, (size[0] / 2, size[1] / 2), size)
        self.of = of

    def cut(self, name, text, box, size):
        if not any(p.name == name for p in self.of.pictures):
            self.of.add(Picture(name, text, box, size))
        return name

    def named(self, group):
        """Each sheet has bits of its own size, and so of its own name."""
        return f"{os.path.basename(self.of.name)}_{group}"

    def bit(self, slot, group, x, y, size=None, parent=None, **more):
        """A thing of effect/bits.svg with its middle at (x, y), on a bone of its own."""
        own = svg.named(BITS, group)
        place = own.get("transform")[10:-1].split()
        w, h = (float(v) for v in own.get("data-size").split())
        name = self.cut(self.named(group), svg.text_of(svg.keep(svg.tree(BITS), [group])), (float(place[0]), float(place[1]), w, h), (w, h))
        self.bone(slot, (x, y), parent)
        scale = {"scaleX": size / w, "scaleY": size / w} if size else {}
        self.slot(slot, slot, name, box=(0, 0, w, h), at=(w / 2, h / 2), show=-1, **scale, **more)
        return slot

    def thing(self, slot, name, text, x, y, size, box=(0, 0, 128, 128), parent=None, **more):
        """A whole drawing with its middle at (x, y)."""
        height = size * box[3] / box[2]
        self.cut(name, text, box, (size, height))
        self.bone(slot, (x, y), parent)
        self.slot(slot, slot, name, box=(0, 0, size, height), at=(size / 2, height / 2), show=-1, **more)
        return slot

    def word(self, text, x, y, size, tone="gold", key=None):
        """A caption, its foot on y; the bones of its letters."""
        key, room = key or text.lower().strip("!' "), size * .18
        glyphs, width = letters.glyphs(text, size, size * .03)
        out = []
        for i, (path, at, w) in enumerate(glyphs):
            if not path:
                continue
            box = (-room, size * .06 - room, w + 2 * room, size * 1.16 + 2 * room)
            for part, drawing in zip(("back", "face"), caption.letter(path, size, tone, 0)):
                self.cut(f"Word_{key}_{i}_{part}", svg.sheet_of(10, 10, drawing), box, box[2:])
            bone = self.bone(f"{key}{i}", (x - width / 2 + at + w / 2, y))
            out.append((bone, f"Word_{key}_{i}", box, (w / 2, size)))
        for part in ("back", "face"):
            for bone, picture, box, at in out:
                self.slot(f"{bone}-{part}", bone, f"{picture}_{part}", box=box, at=at, show=-1)
        return [bone for bone, *_ in out]

    def stage(self, name, length, loop, bones, shown, colours={}):
        """An animation that shows only these slots (a word's bones stand for their letters)."""
        slots = {}
        for s in shown:
            for one in ([s] if s in self.slots else [f"{s}-back", f"{s}-face"]):
                slots[one] = {"show": SHOW} | ({"color": colours[s]} if s in colours else {})
        self.play(name, length, loop, bones, slots)

    def finish(self):
        self.sheets = self.pages(self.of)
        return self.write(f"Ani/{self.name}.ExportJson")


def pop(bones, start, stop, length, step=.045, drop=0, out=1.25):
    """Letters bounce in one after the other, breathe, and leave together: tracks and colours."""
    tracks, colours = {}, {}
    for i, bone in enumerate(bones):
        t = round(start + i * step, 3)
        tracks[bone] = {"scale": [[0, .01, .01], [t, .01, .01, "out"], [t + .13, .86, 1.28, "sine"], [t + .22, 1.14, .88, "sine"], [t + .32, .97, 1.04, "sine"], [t + .4, 1, 1],
                                  [stop, 1, 1, "in"], [stop + .2, out, out]],
                        "move": [[0, 0, drop], [t, 0, drop, "out"], [t + .16, 0, 16, "in"], [t + .27, 0, 0]],
                        "rotate": [[0, 0], [t, -12, "out"], [t + .2, 5, "sine"], [t + .34, 0]]}
        colours[bone] = [[0, "#ffffff00", "step"], [t, "#ffffffff"], [stop, "#ffffffff"], [stop + .18, "#ffffff00"]]
    return tracks, colours


def captions(of):
    p = Effect("Ani_TextEffect", (1136, 640), of)
    p.bone("edge", (568, 320))
    p.cut(p.named("edge"), svg.text_of(svg.keep(svg.tree(BITS), ["edge"])), (540, 320, 284, 160), (284, 160))
    p.slot("edge", "edge", p.named("edge"), box=(0, 0, 284, 160), at=(142, 80), show=-1, scaleX=4.04, scaleY=4.04)
    p.bit("rays", "rays", 568, 290, 900)
    p.bit("glow", "glow", 568, 300, 620)
    for i, y in ((1, 236), (2, 404)):
        p.bone(f"stripes{i}", (568, y))
        p.cut(p.named("stripes"), svg.text_of(svg.keep(svg.tree(BITS), ["stripes"])), (0, 600, 1280, 30), (1280, 30))
        p.slot(f"stripes{i}", f"stripes{i}", p.named("stripes"), box=(0, 0, 1280, 30), at=(640, 15), show=-1)
    colours = [f"confetti{i}" for i in range(28)]
    for i, c in enumerate(colours):
        p.bit(c, f"confetti-{i % 4 + 1}", 568 + ((i * 97) % 560) - 280, 300)
    stars = [p.bit(f"star{i}", "star", 568 + x, y, size) for i, (x, y, size) in enumerate(((-150, 180, 84), (0, 148, 108), (150, 180, 84)))]
    ready, go = p.word("Ready", 568, 340, 150, "sea"), p.word("Go!", 568, 350, 190, "gold")
    clear = p.word("Clear!", 568, 360, 170, "gold")
    over, up = p.word("Game  over", 568, 350, 130, "coral", "over"), p.word("Time's  up!", 568, 380, 130, "sea", "up")
    fever = p.word("Fever!", 568, 360, 160, "coral")
    p.thing("clock", "Caption_Clock", svg.sheet_of(128, 128, svg.place("icons/alarm-clock.svg", 0, 0, 128)), 568, 190, 130)
    p.thing("flame", "Caption_Flame", svg.sheet_of(128, 128, svg.place("icons/fire.svg", 0, 0, 128)), 568, 196, 150)
    p.bit("alarm", "alarm", 568, 320)

    # Ready? Go! the game lets the rod move 1.2 s after the start
    t1, c1 = pop(ready, 0, .95, 2)
    t2, c2 = pop(go, 1.12, 1.7, 2, .03)
    burst = {"rays": {"scale": [[0, .01, .01], [1.12, .2, .2, "out"], [1.5, 1, 1], [1.9, 1.2, 1.2]], "rotate": [[0, 0], [2, 30]]}}
    p.stage("Animation_ReadyGo", 2, False, t1 | t2 | burst, [*ready, "rays", *go], c1 | c2 | {"rays": [[0, "#ffffff00", "step"], [1.12, "#ffffffff"], [1.6, "#ffffffb0"], [1.9, "#ffffff00"]]})

    # the drops that still lie on the deck need 1.5 s
    length = 2.8
    t, c = pop(clear, .1, length - .25, length, .05, 40)
    for i, s in enumerate(stars):
        at = .5 + i * .14
        t[s] = {"scale": [[0, .01, .01], [at, 2.2, 2.2, "in"], [at + .16, .85, .85, "sine"], [at + .28, 1.08, 1.08, "sine"], [at + .4, 1, 1]], "rotate": [[0, 0], [at, -60, "out"], [at + .25, (i - 1) * 10]]}
        c[s] = [[0, "#ffffff00", "step"], [at, "#ffffffff"], [length - .25, "#ffffffff"], [length - .05, "#ffffff00"]]
    for i, q in enumerate(colours):
        side, high, at = ((i * 97) % 560) - 280, 120 + (i * 53) % 170, .35 + (i % 5) * .04
        t[q] = {"move": [[0, -side, 0], [at, -side, 0, "out"], [at + .55, side * .35, high, "in"], [at + 1.9, side * .6, -330]], "rotate": [[0, 0], [length, 900 if i % 2 else -1100]],
                "scale": swing(length, .1, .85, phase=(i % 4) / 4, times=6, middle=(1, .1))}
        c[q] = [[0, "#ffffff00", "step"], [at, "#ffffffff"], [at + 1.5, "#ffffffff"], [at + 1.9, "#ffffff00"]]
    t["rays"] = {"scale": [[0, .01, .01, "out"], [.5, 1, 1]], "rotate": [[0, 0], [length, 60]]}
    c["rays"] = [[0, "#ffffffff"], [length - .5, "#ffffffff"], [length - .1, "#ffffff00"]]
    p.stage("Animation_Clear", length, False, t, ["rays", *colours, *stars, *clear], c)

    t, c = {}, {}
    for i, b in enumerate(over):  # falls down, letter by letter, and hangs a little crooked
        at, tilt = round(i * .06, 3), (-7, 4, -3, 8, -5, 6, -4, 9)[i % 8]
        t[b] = {"move": [[0, 0, 420], [at, 0, 420, "in"], [at + .3, 0, -10, "out"], [at + .4, 0, 22, "in"], [at + .52, 0, 0]],
                "rotate": [[0, 0], [at + .3, tilt * 2, "sine"], [at + .6, tilt]], "scale": [[0, 1, 1], [at + .29, .9, 1.15, "out"], [at + .34, 1.2, .78, "sine"], [at + .5, 1, 1]]}
        c[b] = [[0, "#ffffffff"], [2.35, "#ffffffff"], [2.6, "#ffffff00"]]
    p.stage("Animation_GameOver", 2.6, False, t, over, c)

    t, c = pop(up, .25, 2.35, 2.6, .04)
    ring = [[0, 0]] + [[round(.3 + i * .05, 2), (-16, 16)[i % 2]] for i in range(18)] + [[1.25, 0]]
    t["clock"] = {"scale": [[0, .01, .01, "back"], [.25, 1, 1], [2.35, 1, 1, "in"], [2.55, 1.25, 1.25]], "rotate": ring, "move": [[0, 0, 0], [.3, 0, 0, "out"], [.5, 0, 14, "in"], [.7, 0, 0, "out"], [.9, 0, 14, "in"], [1.1, 0, 0]]}
    c["clock"] = [[0, "#ffffffff"], [2.35, "#ffffffff"], [2.55, "#ffffff00"]]
    p.stage("Animation_TimeOver", 2.6, False, t, ["clock", *up], c)

    t, c = pop(fever, .1, 1.35, 1.6, .035)
    t["flame"] = {"scale": [[0, .01, .01, "back"], [.25, 1.1, 1.1, "sine"], [.4, .94, 1.1, "sine"], [.55, 1.06, .95, "sine"], [.7, .95, 1.1, "sine"], [.85, 1.05, .96, "sine"], [1, .95, 1.1, "sine"], [1.15, 1, 1], [1.35, 1, 1, "in"], [1.55, 1.4, 1.4]]}
    t["rays"] = {"scale": [[0, .01, .01, "out"], [.35, 1, 1]], "rotate": [[0, 0], [1.6, 50]]}
    for b in ("flame", "rays"):
        c[b] = [[0, "#ffffffff"], [1.3, "#ffffffff"], [1.55, "#ffffff00"]]
    p.stage("Animation_Fever", 1.6, False, t, ["rays", "flame", *fever], c)

    flash = [[round(i * .22, 2), ("#ffffffff", "#ffffff30")[i % 2], "sine"] for i in range(11)] + [[2.4, "#ffffff00"]]
    still = [[0, "#ffffff00"], [.15, "#ffffffff"], [2.1, "#ffffffff"], [2.35, "#ffffff00"]]
    p.stage("Animation_BossWarning", 2.4, False, {
        "stripes1": {"move": [[0, -64, 0], [2.4, 64, 0]]}, "stripes2": {"move": [[0, 64, 0], [2.4, -64, 0]]},
        "alarm": {"scale": [[0, 3, 3, "in"], [.2, .85, .85, "sine"], [.34, 1.1, 1.1, "sine"], [.5, 1, 1], [.8, 1, 1, "sine"], [.95, 1.14, 1.14, "sine"], [1.1, 1, 1], [1.4, 1, 1, "sine"], [1.55, 1.14, 1.14, "sine"], [1.7, 1, 1]],
                  "rotate": [[0, 0], [.2, 8, "sine"], [.3, -7, "sine"], [.4, 4, "sine"], [.5, 0]]}},
        ["edge", "stripes1", "stripes2", "alarm"], {"edge": flash, "stripes1": still, "stripes2": still, "alarm": still})
    p.stage("Animation_Warning", 1, True, {}, ["edge"], {"edge": [[0, "#ffffff20", "sine"], [.5, "#ffffffa8", "sine"], [1, "#ffffff20"]]})
    return p


def emoticons(of):
    p = Effect("Ani_Effect_Emoticon", (60, 60), of)
    p.bone("tip", (30, 57))
    back = svg.tree("effect/bubble-heart.svg")
    p.cut("Emo_bubble", svg.text_of(svg.keep(back, ["bubble"])), (0, 0, 60, 60), (60, 60))
    p.slot("bubble", "tip", "Emo_bubble")
    length = 1.7
    signs = {"Heart": "heart", "Warning": "warning", "Cry": "cry", "Sweat": "sweat", "Sad": "sad", "Nice": "nice"}
    for title, name in signs.items():
        path = f"effect/bubble-{name}.svg"
        p.bone(title, (30, 27), "tip")
        p.cut(f"Emo_{name}", svg.text_of(svg.keep(svg.tree(path), [], ["bubble"])), (0, 0, 60, 60), (60, 60))
        p.slot(title, title, f"Emo_{name}", show=-1)
    come = [[0, .01, .01, "out"], [.12, .85, 1.25, "sine"], [.22, 1.12, .9, "sine"], [.34, 1, 1], [length - .16, 1, 1, "in"], [length, .01, .01]]
    moves = {"Heart": {"scale": [[0, 1, 1], [.4, 1, 1, "out"], [.52, 1.28, 1.28, "sine"], [.72, 1, 1, "out"], [.84, 1.28, 1.28, "sine"], [1.04, 1, 1], [length, 1, 1]]},
             "Warning": {"rotate": [[0, 0], [.36, 0]] + [[round(.4 + i * .06, 2), (-13, 13)[i % 2]] for i in range(12)] + [[1.2, 0]]},
             "Cry": {"move": swing(length, 1.6, 0, times=9)}, "Sweat": {"rotate": swing(length, 6, times=3)},
             "Sad": {"rotate": [[0, 0], [.4, 0, "sine"], [.9, -10, "sine"], [1.4, -6]], "move": [[0, 0, 0], [.4, 0, 0, "sine"], [1, 0, -2.5]]},
             "Nice": {"scale": [[0, 1, 1], [.4, 1, 1, "back"], [.7, 1.25, 1.25, "sine"], [1, 1, 1]], "rotate": [[0, 0], [.4, -14, "back"], [.7, 0]]}}
    for title in signs:
        p.play("Animation_" + title, length, False, {"tip": {"scale": come, "rotate": swing(length, 3, times=2)}, title: moves[title]}, {title: {"show": SHOW}})
    return p


def coin(of):
    p = Effect("Ani_Gold", (52, 52), of)
    p.bone("all", (26, 26))
    p.thing("coin", "Coin_Gold", svg.read("item/Gold.svg"), 26, 26, 46, svg.box_of(svg.tree("item/Gold.svg")), "all")
    p.thing("edge", "Coin_Edge", svg.sheet_of(64, 64, '<linearGradient id="g" x2="1"><stop stop-color="#FFD75A"/><stop offset=".5" stop-color="#FFF3B0"/><stop offset="1" stop-color="#E0861A"/></linearGradient><rect x="27" y="3" width="10" height="58" rx="5" fill="url(#g)"/>'), 26, 26, 46, (0, 0, 64, 64), "all")
    for i, (x, y) in enumerate(((8, 10), (45, 16), (40, 44))):
        p.bit(f"spark{i}", "spark", x, y, 18)
    turn = [[0, 1, 1, "in"], [.2, .12, 1], [.21, .12, 1, "out"], [.4, 1, 1], [1, 1, 1]]
    hop = [[0, 0, 0], [.45, 0, 0, "out"], [.62, 0, 10, "in"], [.8, 0, 0], [1, 0, 0]]
    gleam = {f"spark{i}": {"scale": [[0, .01, .01], [.3 + i * .2, .01, .01, "out"], [.42 + i * .2, 1, 1, "in"], [.58 + i * .2, .01, .01]], "rotate": [[0, 0], [1, 90]]} for i in range(3)}
    p.play("Animation_Idle", 1, True, {"coin": {"scale": turn}, "all": {"move": hop, "scale": [[0, 1, 1], [.4, 1, 1, "sine"], [.47, 1.08, .9, "sine"], [.55, .96, 1.06], [.78, 1, 1], [.83, 1.08, .92, "sine"], [.95, 1, 1]]}} | gleam,
           {"coin": {"show": SHOW}, "edge": {"show": [[0, -1], [.19, 0], [.22, -1]]}} | {f"spark{i}": {"show": SHOW} for i in range(3)})
    p.play("Animation_Get", 1.5, True, {"all": {"move": [[0, 0, 0, "out"], [.35, 0, 46, "sine"], [.6, 0, 42]]}, "coin": {"scale": swing(.9, .94, 0, phase=.25, times=3, middle=(.06, 1))}} | gleam,
           {"coin": {"show": SHOW, "color": [[0, "#ffffffff"], [.55, "#ffffffff"], [.85, "#ffffff00"]]}} | {f"spark{i}": {"show": [[0, 0], [1, -1]]} for i in range(3)})
    return p


def confetti(of):
    """What falls all over the canvas while there is something to celebrate."""
    p = Effect("Ani_Confetti", (1136, 640), of)
    draw, bones, length, fall = random.Random(7), {}, 6, 700
    for i in range(36):
        # Each has a share of the way behind it when the film begins, and comes back to it.
        piece, share, turns = f"paper{i}", (i * .381) % 1, draw.choice((-3, -2, 2, 3))
        p.bit(piece, f"confetti-{i % 4 + 1}", 20 + i * 31.3, -30, draw.choice((15, 18, 22)))
        back = round(length * (1 - share), 3)
        drift = draw.randrange(-50, 50)
        bones[piece] = {"move": [[0, drift * share, -fall * share], [back, drift, -fall, "step"], [back + .001, 0, 0], [length, drift * share, -fall * share]],
                        "rotate": [[0, 0], [length, 360 * turns]], "scale": swing(length, .1, .8, phase=(i % 4) / 4, times=8, middle=(1, .2))}
    p.stage("Animation1", length, True, bones, bones)
    return p


def signs(of):
    """Everything small: what helps, heals, melts or marks a place."""
    out = []

    def new(name, w, h):
        out.append(Effect(name, (w, h), of))
        return out[-1]

    # pluses rise round the angler
    p = new("Ani_Effect_Heal", 120, 130)
    p.bit("glow", "glow-cool", 60, 80, 130)
    bones, colours = {"glow": {"scale": [[0, .3, .3, "out"], [.4, 1, 1], [1.2, 1.1, 1.1]]}}, {"glow": [[0, "#ffffff00"], [.2, "#ffffffb0"], [1.2, "#ffffff00"]]}
    for i, (x, size) in enumerate(((20, 24), (96, 30), (52, 34), (76, 22), (34, 28), (104, 20))):
        b, t = p.bit(f"plus{i}", "plus", x, 96, size), i * .1
        bones[b] = {"move": [[0, 0, 0], [t, 0, 0, "out"], [t + .7, (-6, 6)[i % 2], 62 + i * 5]], "scale": [[0, .01, .01], [t, .01, .01, "back"], [t + .22, 1, 1]]}
        colours[b] = [[0, "#ffffffff"], [t + .4, "#ffffffff"], [t + .7, "#ffffff00"]]
    p.stage("Animation1", 1.25, False, bones, list(bones), colours)

    # the ice breaks
    p = new("Ani_Effect_Frozen", 160, 160)
    bones, colours = {}, {}
    for i, (dx, dy) in enumerate(((-70, 40), (-40, 74), (6, 84), (48, 66), (74, 30), (-78, -6), (80, -14), (-30, 40), (30, 34))):
        b = p.bit(f"shard{i}", "shard", 80 + dx * .35, 80 - dy * .35, 40 - i % 3 * 8)
        bones[b] = {"move": [[0, 0, 0, "out"], [.3, dx, dy, "in"], [.85, dx * 1.5, dy - 130]], "rotate": [[0, 0], [.85, dx * 5]]}
        colours[b] = [[0, "#ffffffff"], [.55, "#ffffffff"], [.85, "#ffffff00"]]
    b = p.bit("puff", "glow-cool", 80, 80, 170)
    bones[b], colours[b] = {"scale": [[0, .3, .3, "out"], [.3, 1.1, 1.1]]}, [[0, "#ffffffff"], [.35, "#ffffff00"]]
    p.stage("Animation1", 1.1, False, bones, list(bones), colours)

    # a finger that taps; its tip is the place
    p = new("Ani_Effect_Tutorial", 100, 100)
    p.bit("ring", "ring", 50, 50, 80)
    p.bit("ring2", "ring", 50, 50, 80)
    p.thing("finger", "Finger_Up", svg.sheet_of(32, 32, svg.prefixed("icons/backhand-index-pointing-up.svg", "f")), 60, 90, 84, (0, 0, 32, 32))
    p.stage("Animation1", 1.1, True, {
        "finger": {"move": [[0, 8, -16, "in"], [.22, 0, 0], [.32, 0, 0, "sine"], [.7, 8, -16], [1.1, 8, -16]], "scale": [[0, 1, 1], [.2, 1, 1], [.26, .92, .92, "sine"], [.42, 1, 1], [1.1, 1, 1]], "rotate": [[0, -6, "in"], [.22, 0, "sine"], [.7, -6], [1.1, -6]]},
        "ring": {"scale": [[0, .1, .1], [.22, .1, .1, "out"], [.75, 1, 1]]}, "ring2": {"scale": [[0, .1, .1], [.36, .1, .1, "out"], [.9, 1, 1]]}},
        ["ring", "ring2", "finger"], {"ring": [[0, "#ffffff00", "step"], [.22, "#ffffffff"], [.75, "#ffffff00"]], "ring2": [[0, "#ffffff00", "step"], [.36, "#ffe27ac0"], [.9, "#ffe27a00"]]})

    p = new("Ani_Effect_Tutorial_Arrow", 80, 90)
    p.bit("arrow", "arrow", 40, 42)
    p.stage("Animation1", .9, True, {"arrow": {"move": [[0, 0, 12, "in"], [.4, 0, -6, "out"], [.9, 0, 12]], "scale": [[0, 1, 1], [.36, 1, 1, "sine"], [.44, 1.12, .88, "sine"], [.6, 1, 1], [.9, 1, 1]]}}, ["arrow"])

    # a bat has bitten: shake it off, to and fro
    p = new("Ani_Effect_Joystick", 130, 60)
    p.thing("bat", "Sign_Bat", svg.sheet_of(32, 32, svg.prefixed("icons/bat.svg", "b")), 65, 30, 46, (0, 0, 32, 32))
    p.bit("left", "side", 18, 30, 36)
    p.bone("right", (112, 30))
    p.slot("right", "right", p.named("side"), box=(0, 0, 44, 44), at=(22, 22), show=-1, scaleX=-.82, scaleY=.82)
    p.stage("Animation_1", .8, True, {"bat": {"move": swing(.8, 12, 0), "rotate": swing(.8, 14)}, "left": {"move": swing(.8, 5, 0, phase=.5), "scale": swing(.8, -.18, -.18, middle=(1, 1))},
                                      "right": {"move": swing(.8, 5, 0), "scale": swing(.8, .18, .18, middle=(1, 1))}}, ["left", "right", "bat"])

    # what a place on the map holds
    p = new("Ani_Effect_Spot", 96, 110)
    bubble = svg.keep(svg.tree("effect/bubble-heart.svg"), ["bubble"])
    p.bone("tip", (48, 104))
    p.cut("Spot_bubble", svg.text_of(bubble), (0, 0, 60, 60), (96, 96))
    p.slot("bubble", "tip", "Spot_bubble", box=(0, 0, 96, 96), at=(48, 92))
    double = '<g transform="translate(82 112)" fill="#FF5A5F" stroke="#fff" stroke-width="9" paint-order="stroke" stroke-linejoin="round">' + letters.line("x2", 0, 0, 52) + "</g>"
    for name, key, more in (("Brontavel", "item/TovelStone", ""), ("Rarex2", "fish/Rare_8", double), ("Goldx2", "item/Gold", double)):
        text = family.picture(key)
        text = text[:text.rindex("</svg>")] + more + "</svg>"
        p.thing(name, "Spot_" + name, text, 48, 54, 58, (0, 0, 128, 128), "tip")
        p.play("Animation_" + name, 1.6, True, {"tip": {"move": swing(1.6, 0, 4), "scale": breathe(1.6, .02, -.03, phase=.25)}, name: {"rotate": swing(1.6, 7, phase=.25), "scale": breathe(1.6, .05, .05)}}, {name: {"show": SHOW}})

    # light behind something that is complete
    p = new("Ani_Get_FinishedItem", 160, 160)
    p.bit("rays", "rays", 80, 80, 190)
    p.bit("glow", "glow", 80, 80, 150)
    sparks = [p.bit(f"spark{i}", "spark", x, y, 24) for i, (x, y) in enumerate(((26, 40), (134, 30), (140, 118), (22, 124)))]
    p.stage("Animation1", 4, True, {"rays": {"rotate": [[0, 0], [4, 72]]}, "glow": {"scale": breathe(4, .08, .08, times=3)}} | {
        s: {"scale": swing(4, .5, .5, phase=i / 4, times=3, middle=(.5, .5)), "rotate": [[0, 0], [4, 180]]} for i, s in enumerate(sparks)}, ["rays", "glow", *sparks])

    # gone in a puff
    p = new("Effect_MonsterDead", 140, 120)
    bones, colours = {}, {}
    for i, (dx, dy) in enumerate(((-34, 8), (34, 12), (0, 34), (-18, -16), (22, -14))):
        b = p.bit(f"puff{i}", "puff", 70, 60, 66 - i * 5)
        bones[b], colours[b] = {"move": [[0, 0, 0, "out"], [.5, dx, dy]], "scale": [[0, .2, .2, "out"], [.25, 1, 1, "in"], [.6, .5, .5]]}, [[0, "#ffffffff"], [.3, "#ffffffff"], [.6, "#ffffff00"]]
    p.stage("Animation1", .65, False, bones, list(bones), colours)

    p = new("Ani_Effect_AutoFishingTouch", 120, 120)
    p.bit("ring", "ring", 60, 60, 110)
    p.bit("glow", "glow", 60, 60, 80)
    p.stage("Animation1", 1, True, {"ring": {"scale": [[0, .3, .3, "out"], [.8, 1, 1]]}, "glow": {"scale": breathe(1, .15, .15)}}, ["glow", "ring"], {"ring": [[0, "#ffffffff"], [.8, "#ffffff00"]]})

    # the way's end, and where one tapped
    p = new("Ani_Effect_Goal", 80, 100)
    p.bit("ring", "ring", 40, 70, 60)
    p.bit("flag", "flag", 52, 40)
    p.stage("Animation_Goal", 1.2, True, {"flag": {"rotate": swing(1.2, 4), "scale": breathe(1.2, .03, -.03, times=2)}, "ring": {"scale": [[0, .3, .12, "out"], [1, 1, .4]]}}, ["ring", "flag"], {"ring": [[0, "#ffffffff"], [1, "#ffffff00"]]})
    p.play("Animation1", .6, False, {"ring": {"move": [[0, 0, 20]], "scale": [[0, .2, .2, "out"], [.5, 1.1, 1.1]]}}, {"ring": {"show": SHOW, "color": [[0, "#ffffffff"], [.5, "#ffffff00"]]}})

    # a pet or its fish appear
    p = new("Ani_Pet_Summon", 160, 120)
    p.bit("column", "column", 80, 20, 110)
    p.bit("oval", "oval", 80, 100, 150)
    sparks = [p.bit(f"spark{i}", "spark", 40 + i * 20, 96, 22) for i in range(5)]
    p.stage("Animation_Move", 1.4, True, {"oval": {"scale": [[0, .2, .2, "back"], [.3, 1, 1, "sine"], [1, 1.08, 1.08]]}, "column": {"scale": [[0, .2, .1, "out"], [.3, 1, 1], [.8, .7, 1.1]]}} | {
        s: {"move": [[0, 0, 0], [i * .12, 0, 0, "out"], [i * .12 + .7, 0, 110]], "rotate": [[0, 0], [1.4, 200]]} for i, s in enumerate(sparks)}, ["column", "oval", *sparks],
        {"oval": [[0, "#ffffffff"], [.8, "#ffffffff"], [1.1, "#ffffff00"]], "column": [[0, "#ffffffd0"], [.9, "#ffffff00"]]} | {s: [[0, "#ffffff00", "step"], [i * .12, "#ffffffff"], [i * .12 + .7, "#ffffff00"]] for i, s in enumerate(sparks)})
    return out


def particles():
    """The sparks that the boss gauge throws, and food in the aquarium."""
    def put(path, **values):
        sheet._put(os.path.join(sheet.RES, path), plistlib.dumps(values))
        return path
    return [put("Ani/particle_BossGauge.plist", texture="Effect/spark.png", max=60, duration=0.5, life=0.7, lifeVar=0.25, rate=90, angle=90, angleVar=180, speed=170, speedVar=70,
                gravityX=0, gravityY=-160, startSize=26, endSize=4, startColor="#fff3b0ff", endColor="#ff8a3c00", posVarX=10, posVarY=10, spin=180, add=True),
            put("Effect/particle_feed.plist", texture="Effect/crumb.png", max=40, duration=1.5, life=2.8, lifeVar=0.8, rate=18, angle=-90, angleVar=50, speed=90, speedVar=50,
                gravityX=0, gravityY=-30, startSize=13, endSize=9, startColor="#ffffffff", endColor="#ffffff00", posVarX=60, posVarY=6, spin=120, add=False)]


def build():
    of, words = sheet.Sheet("Ani/Bits", 1.5), sheet.Sheet("Ani/Ani_TextEffect", 1)
    text = captions(words)
    small = [emoticons(of), coin(of), confetti(of), *signs(of)]
    place = sheet.Sheet("Ani/Ani_Effect_Location", 2)  # the sea map loads it by name
    place.add(Picture("Location_Flag", svg.text_of(svg.keep(svg.tree(BITS), ["flag"])), (1040, 320, 60, 84), (60, 84)))
    files = [f for s in (of, words, place) for f in s.write()]
    files += sheet.single("Effect/spark.png", Picture("spark", svg.text_of(svg.keep(svg.tree(BITS), ["spark"])), (770, 0, 40, 40), (40, 40)), 1)
    files += sheet.single("Effect/crumb.png", Picture("crumb", svg.sheet_of(16, 16, '<circle cx="8" cy="8" r="7" fill="#C98A4A"/><circle cx="6" cy="6" r="3" fill="#F2C98A"/>'), (0, 0, 16, 16), (16, 16)), 1)
    for p in (text, *small):
        files += p.finish()
    return files + particles()
