"""Everything that swims: fish, pickups and trash as armatures that swim (Move) and wriggle on the hook (Catch)."""
import copy
import math
import re

from studio import family, letters, puppet, sheet, svg
from studio.puppet import blink, breathe, swing

DARK = "#33233F"  # of every pupil

# points on the canvas for the square field of a drawing, and pixels a point
SIZES = {"Normal": (98, 1.6), "Rare": (116, 1.6), "Special": (128, 1.6), "Boss": (290, 1.25)}
OWN_SIZE = {"Normal_17": 116, "Normal_10": 108, "Normal_6": 100, "Rare_1": 132, "Special_Blowfish": 136, "Boss_4": 320, "Boss_15": 310, "Boss_10": 320, "Boss_3": 320}

# bodies that bend in a wave, drawn in steps: along, size, waves, start
BENDS = {"Normal_7": ("y", .05, .8, .45), "Normal_9": ("x", .07, 1.1, .2), "Rare_7": ("y", .05, .8, .45),
         "Boss_5": ("y", .045, .9, .35), "Boss_13": ("x", .05, 1.0, .25), "Boss_15": ("x", .05, 1.0, .3)}
STEPS = 8

# seconds for one beat of the tail, where it is not the family's
BEAT = {"Normal": .55, "Rare": .7, "Special": .7, "Boss": 1.0}
OWN_BEAT = {"Normal_4": .4, "Normal_6": .8, "Normal_8": .45, "Normal_17": 1.0, "Normal_12": .42, "Boss_4": 1.4, "Boss_1": .8, "Boss_3": .75, "Boss_6": .7}

# where a boss hangs on the hook, in his drawing; and the hook's bend, in points from where he is put
MOUTHS = {"Boss_1": (17, 70), "Boss_4": (4, 88), "Boss_5": (8, 40), "Boss_9": (18, 71), "Boss_13": (11, 64), "Boss_14": (14, 85), "Boss_16": (8, 71), "Boss_17": (12, 85)}
MOUTH, BEND = (14, 78), (-2, -38)

ARMS = {"Special_Octopus": [("behind", [(70, 48), (74, 58), (70, 68)]), ("tail", [(60, 76), (48, 80), (34, 80)])],
        "Special_Squid": [("behind", [(80, 54), (82, 62), (82, 70), (78, 78)])]}


class Fish:
    """A drawing taken apart: every child of its groups gets a name, so that parts can be cut out by names."""

    def __init__(self, name):
        self.name, self.kind = name, name.split("_")[0]
        self.root = copy.deepcopy(svg.tree(f"fish/{name}.svg"))
        self.box = svg.box_of(self.root)
        self.groups = {}
        for group in self.root:
            if group.tag == svg.SVG + "g":
                names = []
                for i, child in enumerate(group):
                    if group.get("id") != "body" and child.tag not in svg.SERVERS:
                        child.set("id", f"{group.get('id')}-{i}")
                        names.append((child.get("id"), child))
                self.groups[group.get("id")] = names
        self.points, self.density = OWN_SIZE.get(name, SIZES[self.kind][0]), SIZES[self.kind][1]
        if name in BENDS:  # room for the wave
            x, y, w, h = self.box
            self.box, self.points = (x - w * .05, y - h * .05, w * 1.1, h * 1.1), self.points * 1.1
        self.unit = self.box[2] / self.points
        self.pictures = []

    def names(self, group, test=lambda e: True):
        return [n for n, e in self.groups.get(group, ()) if test(e)]

    def cut(self, part, names, bend=()):
        """A picture that holds the named elements."""
        name = f"{self.name}_{part}"
        picture = puppet.part(name, svg.text_of(svg.keep(self.root, names)), self.box, self.unit)
        picture.bend = bend
        self.pictures.append(picture)
        return name

    def eyes(self):
        """[(names, middle)]: a pupil with what shines in it and the white around it."""
        face, found = self.groups.get("face", []), []
        number = lambda e, key: float(e.get(key, 0))
        for i, (name, e) in enumerate(face):
            glowing = e.get("fill") == "#FFF08A"
            if e.tag != svg.SVG + "ellipse" or not (glowing or e.get("fill") == DARK and number(e, "rx") >= 3):
                continue
            x, y, r = number(e, "cx"), number(e, "cy"), number(e, "rx")
            near = [n for n, o in face[max(0, i - 1):i + 2] if n != name and o.tag in (svg.SVG + "circle", svg.SVG + "ellipse")
                    and o.get("fill") in ("#fff", DARK) and abs(number(o, "cx") - x) < r * 1.2 and abs(number(o, "cy") - y) < r * 1.2]
            found.append(([name] + near, (x, y)))
        return found


def numbers(path):
    return [float(v) for v in re.findall(r"-?\d*\.?\d+", path)]


def joint(elements):
    """Where a tail or a wing grows: the end next to the body, which is on the left."""
    points = []
    for e in elements:
        if e.get("d") and "q" not in e.get("d"):
            v = numbers(e.get("d"))
            points += list(zip(v[::2], v[1::2]))
    left = min(x for x, _ in points)
    near = [y for x, y in points if x < left + 5]
    return left + 3, sum(near) / len(near)


def is_lip(element):
    return element.tag == svg.SVG + "circle" and float(element.get("cx", 99)) < 40


def is_hand(element):
    return "-hand)" in svg.text_of(element) and element.get("transform")


def held(mouth, turn, wild):
    """What to move a figure by that turns about its middle, so that its mouth stays on the hook. `mouth`: from the middle, in points, y up."""
    (x, y), c, s, wild = mouth, math.cos(math.radians(turn)), math.sin(math.radians(turn)), math.radians(wild)
    return ((x * s - y * c) * wild, (x * c + y * s) * wild), (BEND[0] - x * c - y * s, BEND[1] + x * s - y * c)


def swimmer(name):
    fish = Fish(name)
    x, y, w, h = fish.box
    middle = (x + w / 2, y + h / 2)
    p = puppet.Puppet(name, fish.box, fish.unit, middle)
    bends = name in BENDS
    p.bone("all")
    p.bone("body", parent="all")
    beat = OWN_BEAT.get(name, BEAT[fish.kind])
    seconds = round(beat * 6, 3)
    move, catch = {}, {}  # bone tracks
    shows = {}
    limbs = []

    def add(part, group_names, at=None, parent="body"):
        p.bone(part, at, parent)
        p.slot(part, part, fish.cut(part, group_names))

    # from back to front
    arms = {group: joints for group, joints in ARMS.get(name, ())}
    if bends:
        eyes = fish.eyes()
        eye_names = {n for names, _ in eyes for n in names}
        rest = [n for g in fish.groups for n in fish.names(g) if n not in eye_names] + ["body"]
        along, size, waves, start = BENDS[name]
        p.slot("skin", "body", [fish.cut(f"skin{i}", rest, (along, size, waves, i / STEPS, start)) for i in range(STEPS)])
        turns = 4 if fish.kind == "Boss" else 5
        shows = {"skin": {"show": [[round(seconds * i / STEPS / turns, 3), i % STEPS] for i in range(STEPS * turns)]}}
    else:
        for group in ("behind", "tail"):
            if group in arms:
                for i, (n, at) in enumerate(zip(fish.names(group), arms[group])):
                    add(f"{group}{i}", [n], at)
                    limbs.append(f"{group}{i}")
            elif group == "behind" and fish.names("behind"):
                wing = name == "Special_Goldbat"
                add("behind", fish.names("behind"), (50, 44) if wing else None)
            elif group == "tail" and fish.names("tail"):
                own = [(n, e) for n, e in fish.groups["tail"] if not is_lip(e)]
                lips = fish.names("tail", is_lip)
                if lips:
                    p.slot("lips", "body", fish.cut("lips", lips))
                if own:
                    add("tail", [n for n, _ in own], joint([e for _, e in own]))
        if fish.names("fins"):
            add("fins", fish.names("fins"))
        eyes = fish.eyes()
        eye_names = {n for names, _ in eyes for n in names}
        hands = [(n, e) for n, e in fish.groups.get("face", ()) if is_hand(e)]
        face = [n for n in fish.names("face") if n not in eye_names and n not in [h for h, _ in hands]]
        p.slot("body", "body", fish.cut("body", ["body"] + face))
        for n, e in hands[:1]:
            place = numbers(re.search(r"translate\(([^)]*)\)", e.get("transform"))[1])
            add("hand", [n], tuple(place[:2]))
    for i, (names, at) in enumerate(eyes):
        add(f"eye{i}", names, at)
    if not bends and fish.names("wears"):
        if name == "Special_Goldbat":
            wing = fish.names("wears")[:4]
            add("wing", wing, (56, 72))
            add("wears", fish.names("wears")[4:])
        else:
            add("wears", fish.names("wears"))

    # swimming: the tail drives, the body answers, the fins steer
    beats = 6
    move["all"] = {"move": swing(seconds, 0, fish.points * .022, times=2), "rotate": swing(seconds, 2.2, phase=.25, times=2)}
    move["body"] = {"scale": breathe(seconds, .012, -.012, times=beats), "rotate": swing(seconds, 1.2, phase=.5, times=beats)}
    if "tail" in p.bones:
        move["tail"] = {"scale": swing(seconds, .17, .02, phase=.25, times=beats, middle=(.86, 1)), "rotate": swing(seconds, 6, phase=0, times=beats)}
    if "fins" in p.bones:
        move["fins"] = {"scale": breathe(seconds, .01, .035, phase=.25, times=beats // 2)}
    if "hand" in p.bones:
        move["hand"] = {"rotate": swing(seconds, 16, phase=.25, times=beats // 2, middle=(6,)), "scale": swing(seconds, .12, .05, times=beats // 2, middle=(.92, 1))}
    if "wears" in p.bones:
        move["wears"] = {"move": swing(seconds, 0, fish.points * .006, phase=.5, times=2), "rotate": swing(seconds, .9, phase=.5, times=2)}
    for i in range(len(eyes)):
        move[f"eye{i}"] = {"scale": blink(seconds, seconds * .62)}
    for i, limb in enumerate(limbs):
        move[limb] = {"rotate": swing(seconds, 9, phase=(i % 4) / 4, times=3), "scale": breathe(seconds, .06, 0, phase=((i + 1) % 4) / 4, times=3)}
    for i, wing in enumerate(w for w in ("behind", "wing") if w in p.bones and name == "Special_Goldbat"):
        move[wing] = {"rotate": swing(seconds, (-16, 16)[i], times=beats), "scale": swing(seconds, .06, .16, times=beats, middle=(1, .9))}
    if name in ("Rare_5", "Boss_7"):  # rays fly with their whole body
        move["body"] = {"scale": swing(seconds, .02, .15, times=3, middle=(1, .88)), "rotate": swing(seconds, 3, phase=.25, times=3)}
    p.play("Animation_Move", seconds, True, move, shows)

    # on the hook: head up, the whole body throws itself about
    jerk = .44 if fish.kind != "Boss" else .6
    heavy = 1 if fish.kind != "Boss" else .7
    up = 62 if fish.kind != "Boss" else 24
    if name in ARMS:
        up = 24
    catch["all"] = {"rotate": swing(jerk, 13 * heavy, times=1, middle=(up,)), "move": swing(jerk, fish.points * .02, fish.points * .025, phase=.25, times=1)}
    if fish.kind == "Boss":
        at = MOUTHS.get(name, MOUTH)
        sway, place = held(((at[0] - middle[0]) / fish.unit, (middle[1] - at[1]) / fish.unit), up, 13 * heavy)
        catch["all"]["move"] = swing(jerk, *sway, times=1, middle=place)
    catch["body"] = {"rotate": swing(jerk, 5, phase=.75, times=2), "scale": breathe(jerk, .04, -.04, times=2)}
    if "tail" in p.bones:
        catch["tail"] = {"rotate": swing(jerk, 24 * heavy, phase=.75, times=1), "scale": swing(jerk, .16, .04, times=2, middle=(.88, 1))}
    if "hand" in p.bones:
        catch["hand"] = {"rotate": swing(jerk, 32, times=2, middle=(10,))}
    if "fins" in p.bones:
        catch["fins"] = {"scale": breathe(jerk, .02, .07, times=2)}
    if "wears" in p.bones:
        catch["wears"] = {"move": swing(jerk, 0, fish.points * .015, phase=.5, times=2), "rotate": swing(jerk, 3, phase=.5, times=1)}
    for i in range(len(eyes)):
        catch[f"eye{i}"] = {"scale": swing(jerk, .06, .06, times=2, middle=(1.24, 1.24))}
    for i, limb in enumerate(limbs):
        catch[limb] = {"rotate": swing(jerk, 20, phase=(i % 4) / 4, times=1)}
    for i, wing in enumerate(w for w in ("behind", "wing") if w in p.bones and name == "Special_Goldbat"):
        catch[wing] = {"rotate": swing(jerk, (-30, 30)[i], times=2)}
    quick = {"skin": {"show": [[round(jerk * i / STEPS, 3), i] for i in range(STEPS)]}} if bends else {}
    p.play("Animation_Catch", jerk, True, catch, quick)
    return fish, p, move, seconds, eyes, limbs


def specials(fish, p, move, seconds, eyes, limbs):
    """What only the six special fish do."""
    name = p.name
    moving = p.animations["Animation_Move"]["bones"]

    def variant(animation, length, loop=True, slots=None, **bones):
        p.play(animation, length, loop, {**copy.deepcopy(moving), **bones}, slots)

    def effect(part, path, group, size, at=None):
        """A picture from effect/ over the fish, hidden unless an animation shows it."""
        root = svg.keep(svg.tree(path), [group] if group else [])
        picture = puppet.part(f"{name}_{part}", svg.text_of(root), svg.box_of(root), svg.box_of(root)[2] / size)
        fish.pictures.append(picture)
        return picture.name

    if name == "Special_Blowfish":  # breathes itself up, most of all on the hook
        puffed = p.animations["Animation_Catch"]["bones"]
        puffed["body"]["scale"] = swing(.88, .05, .05, times=2, middle=(1.16, 1.16))
        moving["body"]["scale"] = swing(seconds, .05, .05, times=2)
        moving["body"]["scale"] = breathe(seconds, .05, .05, times=2)
        variant("Animation_Move_Aquarium", seconds)
    elif name == "Special_Octopus":  # the game turns it by 45 degrees while it shoots up
        ease = {"all": {"rotate": [[0, 45]], "scale": breathe(.75, -.06, .09, phase=.25)}}
        squeezed = {limb: {"rotate": swing(.75, 6, phase=i % 4 / 4, middle=(-14 if i > 2 else 16,)), "scale": swing(.75, .1, 0, phase=.25, middle=(1.08, .86))} for i, limb in enumerate(limbs)}
        variant("Animation_Move", .75, **ease, **squeezed)
        moving = p.animations["Animation_Move"]["bones"]
        spread = {limb: {"rotate": swing(1.5, 10, phase=i % 4 / 4, times=1, middle=(10 if i > 2 else -10,))} for i, limb in enumerate(limbs)}
        still = {"all": {"rotate": swing(1.5, 3), "scale": breathe(1.5, .03, -.03)}}
        p.play("Animation_Basic", 1.5, True, still | spread | {f"eye{i}": {"scale": blink(1.5, 1)} for i in range(len(eyes))})
        p.play("Animation_Move_Aquarium", .75, True, {"all": {"scale": breathe(.75, -.05, .07, phase=.25)}} | squeezed)
        p.play("Animation_Basic_Aquarium", 1.5, True, p.animations["Animation_Basic"]["bones"])
    elif name == "Special_Squid":  # swims head first, tentacles behind
        shot = {limb: {"rotate": swing(.75, 5, phase=i % 4 / 4, middle=((i - 1.5) * -5,)), "scale": swing(.75, .1, 0, phase=.25, middle=(1.08, .85))} for i, limb in enumerate(limbs)}
        sink = {limb: {"rotate": swing(1.5, 9, phase=i % 4 / 4, middle=((i - 1.5) * 9,))} for i, limb in enumerate(limbs)}
        blinks = {f"eye{i}": {"scale": [[t, y, x] for t, x, y in blink(1.5, 1)]} for i in range(len(eyes))}  # it stands on its head
        thrust = breathe(.75, .08, -.05, phase=.25)
        fins = {"fins": {"scale": breathe(1.5, .02, .06, times=2)}}
        p.play("Animation_Move", .75, True, {"all": {"rotate": [[0, 90]], "scale": thrust}} | shot)
        p.play("Animation_Basic", 3, True, {"all": {"rotate": [[0, 45, "sine"], [.3, 90], [2.7, 90, "sine"], [3, 45]]}} | sink | blinks | fins)
        p.play("Animation_Move_Aquarium", .75, True, {"all": {"rotate": [[0, 70]], "scale": thrust}} | shot)
        p.play("Animation_Basic_Aquarium", 1.5, True, {"all": {"rotate": [[0, 90]]}} | sink | blinks | fins)
    elif name == "Special_Villain":
        flashes = [effect("spark1", "effect/spark.svg", "one", 150), effect("spark2", "effect/spark.svg", "two", 150)]
        p.slot("spark", "all", flashes, box=(0, 0, 128, 128), at=(64, 64), show=-1, add=False)
        variant("Animation_Move_Aquarium", seconds)
        p.play("Animation_Attack", .32, True,
               {"all": {"rotate": swing(.32, 5, times=2, middle=(40,)), "scale": swing(.32, .05, .05, times=2, middle=(1.05, 1.05))},
                "tail": {"rotate": swing(.32, 20, times=2)}, **{f"eye{i}": {"scale": [[0, 1.35, 1.35]]} for i in range(len(eyes))}},
               {"spark": {"show": [[0, 0], [.08, 1], [.16, 0], [.24, 1]]},
                "body": {"color": [[0, "#ffffffff", "step"], [.08, "#9fd8ffff", "step"], [.16, "#ffffffff", "step"], [.24, "#fff08aff", "step"], [.32, "#ffffffff"]]}})
    elif name == "Special_Robot":
        p.bone("blast", parent=None)
        p.slot("blast", "blast", effect("blast", "effect/blast.svg", "", 190), box=(0, 0, 200, 200), at=(100, 100), show=-1)
        variant("Animation_Attack", .3, all={"rotate": swing(.3, 3, times=2), "move": swing(.3, 2, 2, phase=.25, times=2), "scale": breathe(.3, .06, -.05, times=1)},
                tail={"rotate": swing(.3, 10, times=2), "scale": swing(.3, .25, 0, times=2, middle=(.8, 1))},
                slots={"body": {"color": [[0, "#ffffff", "sine"], [.15, "#ff8a7a", "sine"], [.3, "#ffffff"]]}})
        gone = {slot: {"show": [[0, 0], [.12, -1]]} for slot in p.slots if slot != "blast"}
        p.play("Animation_Bomb", 3, True, {"all": {"scale": [[0, 1, 1, "out"], [.12, 1.35, 1.35]]},
                                           "blast": {"scale": [[0, .2, .2], [.06, .3, .3, "back"], [.3, 1.1, 1.1, "line"], [.7, 1.25, 1.25]], "rotate": [[0, -20], [.7, 8]]}},
               gone | {"blast": {"show": [[0, -1], [.06, 0], [.72, -1]], "color": [[0, "#ffffffff"], [.35, "#ffffffff"], [.7, "#ffffff00"]]}})
    elif name == "Special_Goldbat":
        dive = {"behind": {"rotate": swing(.36, -14, times=1, middle=(26,))}, "wing": {"rotate": swing(.36, 14, times=1, middle=(-26,))}}
        p.play("Animation_AttackStart", .36, True, {"all": {"rotate": swing(.36, 4, times=1, middle=(-12,)), "scale": [[0, 1.04, .97]]}, **dive,
                                                    **{f"eye{i}": {"scale": [[0, 1.1, .8]]} for i in range(len(eyes))}})
        bite = [[0, 0, 0, "out"], [.3, 5, 9, "in"], [.42, -7, -9, "out"], [.6, 0, 0], [1, 0, 0]]
        p.play("Animation_Attack", 1, True, {
            "all": {"move": bite, "rotate": [[0, -18, "out"], [.3, -4, "in"], [.42, -30, "out"], [.6, -18], [1, -18]]},
            "behind": {"rotate": swing(1, -22, times=4)}, "wing": {"rotate": swing(1, 22, times=4)}})


SEVEN = ("Apple", "Banana", "Beer", "Can", "Fishbone", "Slipper", "Snackpack")
PICKUPS = ("Fever", "HPpotion", "AddTime", "Box")


def things(of):
    """Trash and pickups."""
    puppets = []

    def cut(p, part, drawing):
        of.add(puppet.part(f"{p.name}_{part}", drawing, p.box, p.unit))
        return f"{p.name}_{part}"

    weed = svg.sheet_of(128, 128, family.PARTS["weed"]()[1])
    for name in SEVEN:
        p = puppet.Puppet("Trash_" + name, (0, 0, 128, 128), 128 / 78, size=(66, 58))
        p.bone("all")
        p.bone("weed", (64, 88), "all")
        p.slot("thing", "all", cut(p, "thing", family.picture("trash/" + name, ["weed"])))
        p.slot("weed", "weed", cut(p, "weed", weed))
        p.play("Animation_Move", 3.2, True, {"all": {"rotate": swing(3.2, 12, times=1), "move": swing(3.2, 2, 5, phase=.25, times=2)},
                                             "weed": {"rotate": swing(3.2, -7, phase=.5, times=2), "scale": breathe(3.2, .05, .04, times=2)}})
        p.play("Animation_Catch", .7, True, {"all": {"rotate": swing(.7, 16, times=1), "move": swing(.7, 0, 1.5, times=2)},
                                             "weed": {"rotate": swing(.7, -12, phase=.75), "scale": breathe(.7, .04, .08, times=2)}})
        puppets.append(p)
    back, front = family.PARTS["bubble"]()
    for name in PICKUPS:
        p = puppet.Puppet("Item_" + name, (-4, -4, 136, 136), 136 / 74, size=(64, 64))
        p.bone("all")
        p.bone("thing", (64, 64), "all")
        p.bone("bubble", (64, 64), "all")
        p.slot("bubble", "bubble", cut(p, "bubble", svg.sheet_of(128, 128, back)))
        p.slot("thing", "thing", cut(p, "thing", family.picture("pickup/Item_" + name, ["bubble"])))
        p.slot("shine", "bubble", cut(p, "shine", svg.sheet_of(128, 128, front)))
        float_ = {"all": {"move": swing(2.4, 0, 4)}, "bubble": {"scale": breathe(2.4, .035, -.035, times=2), "rotate": swing(2.4, 5, phase=.25)},
                  "thing": {"rotate": swing(2.4, 9), "scale": breathe(2.4, .05, .05, times=2)}}
        p.play("Animation1", 2.4, True, float_)
        p.play("Animation_Move", 2.4, True, float_)
        p.play("Animation_Catch", .5, True, {"all": {"rotate": swing(.5, 10)}, "bubble": {"scale": breathe(.5, .07, -.07, times=2)}, "thing": {"rotate": swing(.5, -14, phase=.25)}})
        hop = [[0, 0, 0, "out"], [.22, 0, 12, "in"], [.44, 0, 0], [1, 0, 0]]
        land = [[0, 1.08, .92], [.1, .96, 1.05], [.36, .97, 1.04], [.44, 1.12, .88, "sine"], [.6, .97, 1.03, "sine"], [.74, 1, 1], [.9, 1, 1], [1, 1.08, .92]]
        p.play("Animation_Idle", 1, True, {"all": {"move": hop, "scale": land}, "thing": {"rotate": swing(1, 6)}})
        p.play("Animation_Get", .6, True, {"bubble": {"scale": [[0, 1, 1, "out"], [.14, 1.45, 1.45]]}, "thing": {"scale": [[0, 1, 1, "back"], [.2, 1.35, 1.35, "in"], [.5, .6, .6]], "move": [[0, 0, 0, "out"], [.25, 0, 14], [.5, 0, 18]]}},
               {"bubble": {"color": [[0, "#ffffffff"], [.14, "#ffffff00"]]}, "shine": {"color": [[0, "#ffffffff"], [.14, "#ffffff00"]]},
                "thing": {"color": [[0, "#ffffffff"], [.3, "#ffffffff"], [.5, "#ffffff00"]]}})
        puppets.append(p)

    # the five seconds before an attack
    p = puppet.Puppet("Special_Robot_Count", (0, 0, 64, 64), 64 / 44, size=(40, 40))
    p.bone("all")
    p.bone("number", parent="all")
    badge = ('<radialGradient id="red" cx=".35" cy=".25" r=".9"><stop stop-color="#FF9C8A"/><stop offset=".5" stop-color="#FF4F4F"/><stop offset="1" stop-color="#B51D45"/></radialGradient>'
             '<circle cx="32" cy="32" r="29" fill="#12324F"/><circle cx="32" cy="32" r="25" fill="url(#red)"/><path fill="none" stroke="#fff" stroke-width="4" stroke-linecap="round" opacity=".8" d="M14 26Q17 17 25 14"/>')
    p.slot("badge", "all", cut(p, "badge", svg.sheet_of(64, 64, badge)))
    digits = [cut(p, str(n), svg.sheet_of(64, 64, f'<g fill="#fff" stroke="#12324F" stroke-width="5" paint-order="stroke" stroke-linejoin="round">{letters.line(str(n), 32, 45, 38)}</g>')) for n in (5, 4, 3, 2, 1)]
    p.slot("number", "number", digits)
    beat = [k for s in range(5) for k in ([s, 1.5, 1.5, "out"], [s + .2, 1, 1], [s + .95, .95, .95])] + [[5, 1, 1]]
    throb = [k for s in range(5) for k in ([s, 1.12 + s * .03, 1.12 + s * .03, "out"], [s + .3, 1, 1], [s + .9, 1, 1])] + [[5, 1, 1]]
    p.play("Animation1", 5, True, {"number": {"scale": beat}, "all": {"scale": throb}}, {"number": {"show": [[s, s] for s in range(5)]}})
    puppets.append(p)
    return puppets


def build():
    files = []
    sheets = {kind: sheet.Sheet(f"AniFish/{kind}", density) for kind, (_, density) in SIZES.items()}
    sheets["Things"] = sheet.Sheet("AniFish/Things", 1.6)
    serpents = sheet.Sheet("AniFish/Serpent", .9)  # the steps of the large ones take much room
    puppets = []
    for name in (name for kind in ("Normal", "Rare", "Boss", "Special") for name in family.species(kind)):
        fish, p, *more = swimmer(name)
        if fish.kind == "Special":
            specials(fish, p, *more)
        for picture in fish.pictures:
            (serpents if picture.bend and fish.kind == "Boss" else sheets[fish.kind]).add(picture)
        puppets.append((fish.kind, p))
    puppets += [("Things", p) for p in things(sheets["Things"])]
    for s in (*sheets.values(), serpents):
        files += s.write()
    for kind, p in puppets:
        p.sheets = p.pages(sheets[kind], serpents)
        if kind != "Things":
            fit(p, sheets[kind], serpents)
        files += p.write(f"AniFish/{p.name}.ExportJson")
    return files


def fit(p, *sheets):
    """The size that the game hits: what is seen of the fish at rest, without the tips of its fins."""
    edges = []
    for of in sheets:
        for q in of.pictures:
            if q.name.startswith(p.name + "_") and q.name[len(p.name) + 1:] not in ("behind", "wears", "blast", "spark1", "spark2"):
                height, width = q.pixels.shape[:2]
                edges.append([v / of.scale for v in (q.trim[0], q.trim[1], q.trim[0] + width, q.trim[1] + height)])
    left, top, right, bottom = (f(v) for f, v in zip((min, min, max, max), zip(*edges)))
    p.size = (round((right - left) * .94), round((bottom - top) * .9))
