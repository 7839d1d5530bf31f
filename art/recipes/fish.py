"""Everything that swims: fish, pickups and trash as armatures that swim (Move) and wriggle on the hook (Catch)."""
import copy
import re

from studio import family, puppet, sheet, svg
from studio.puppet import blink, breathe, swing

DARK = "#33233F"  # of every pupil

# points on the canvas for the square field of a drawing, and pixels a point
SIZES = {"Normal": (98, 2), "Rare": (116, 2), "Special": (128, 2), "Boss": (290, 1.25)}
OWN_SIZE = {"Normal_17": 116, "Normal_10": 108, "Normal_6": 100, "Rare_1": 132, "Special_Blowfish": 136, "Boss_4": 320, "Boss_15": 310, "Boss_10": 320, "Boss_3": 320}

# bodies that bend in a wave, drawn in steps: along, size, waves, start
BENDS = {"Normal_7": ("y", .05, .8, .45), "Normal_9": ("x", .07, 1.1, .2), "Rare_7": ("y", .05, .8, .45),
         "Boss_5": ("y", .045, .9, .35), "Boss_13": ("x", .05, 1.0, .25), "Boss_15": ("x", .05, 1.0, .3)}
STEPS = 10

# seconds for one beat of the tail, where it is not the family's
BEAT = {"Normal": .55, "Rare": .7, "Special": .7, "Boss": 1.0}
OWN_BEAT = {"Normal_4": .4, "Normal_6": .8, "Normal_8": .45, "Normal_17": 1.0, "Normal_12": .42, "Boss_4": 1.4, "Boss_1": .8, "Boss_3": .75, "Boss_6": .7}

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


def build():
    files = []
    sheets = {kind: sheet.Sheet(f"AniFish/{kind}", density) for kind, (_, density) in SIZES.items()}
    puppets = []
    names = [f"Normal_{i}" for i in range(18)] + [f"Rare_{i}" for i in range(10)] + [f"Boss_{i}" for i in range(18)]
    names += ["Special_" + n for n in ("Blowfish", "Octopus", "Robot", "Villain", "Goldbat", "Squid")]
    for name in names:
        fish, p, *more = swimmer(name)
        for picture in fish.pictures:
            sheets[fish.kind].add(picture)
        puppets.append((fish.kind, p, [q.name for q in fish.pictures]))
    for s in sheets.values():
        files += s.write()
    for kind, p, pictures in puppets:
        p.sheets = sorted({sheets[kind].page_of[q] for q in pictures})
        fit(p, sheets[kind])
        files += p.write(f"AniFish/{p.name}.ExportJson")
    return files


def fit(p, of):
    """The size that the game hits: what is seen of the fish at rest, without the tips of its fins."""
    scale, found = of.scale, [q for q in of.pictures if q.name.startswith(p.name + "_") and q.name[len(p.name) + 1:] not in ("behind", "wears")]
    left, top = min(q.trim[0] for q in found), min(q.trim[1] for q in found)
    right = max(q.trim[0] + q.pixels.shape[1] for q in found)
    bottom = max(q.trim[1] + q.pixels.shape[0] for q in found)
    p.size = (round((right - left) / scale * .94), round((bottom - top) / scale * .9))
