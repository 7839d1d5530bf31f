"""The people of the stories: half figures who breathe, blink, nod and talk, in four moods."""
import copy
import random
import re

from studio import puppet, sheet, skeleton, svg
from studio.puppet import swing

PEOPLE = {"Princess_main": "cat", "Prince_main": "dog", "Live2d_Beta": "ruza", "Live2d_Rado": "rado", "Live2d_Revu": "revu", "Live2d_Vovi": "vovi"}
MOODS = ("basic", "smile", "angry", "serious")
HREF = svg.XLINK + "href"
LENGTH = 24.0  # a figure speaks at the start; then it listens
TALK = 1.7


class Figure:
    """A drawing taken apart at its joints: runs of elements, from back to front, each on one bone."""

    def __init__(self, path, who, apart=r"mood-\w+$|blink$|shine$"):
        """`apart`: groups that are a picture of their own, as what is shown by turns."""
        self.who, self.apart = who, re.compile(apart)
        self.root = copy.deepcopy(svg.tree(path))
        self.box = svg.box_of(self.root)
        named = {e.get("id"): e for e in self.root.iter() if e.get("id")}
        self.joints = {n[6:]: (float(e.get("cx")), float(e.get("cy"))) for n, e in named.items() if n.startswith("pivot-")}
        defs = self.root.find(svg.SVG + "defs")
        inside = {id(e) for e in defs.iter()}
        for use in list(self.root.iter(svg.SVG + "use")):  # what is used twice must be there when a part is cut out
            target = named.get((use.get(HREF) or use.get("href") or "#")[1:])
            if target is not None and id(target) not in inside:
                defs.append(copy.deepcopy(target))
                inside |= {id(e) for e in defs[-1].iter()}
                target.set("id", target.get("id") + "-drawn")
        for shape in [e for e in self.root.iter() if e.tag in svg.SERVERS and id(e) not in inside and e is not defs]:
            if not any(shape in list(e) for e in defs.iter()):
                defs.append(copy.deepcopy(shape))
        self.count, self.runs, self.parent = 0, [], {}
        self._walk(next(g for g in self.root if g.get("id") == who), None)

    def name(self, element):
        self.count += 1
        element.set("id", f"part-{self.count}")
        return element.get("id")

    def _walk(self, group, bone):
        for child in list(group):
            name = (child.get("id") or "").removesuffix("-drawn")
            if child.tag in svg.SERVERS or name == "pivots":
                continue
            here = bone
            if name in self.joints:
                here, self.parent[name] = name, bone
            elif name == "head-back":
                here = "head"
            if self.apart.match(name):
                self.runs.append((name, here, [(self.name(e), e) for e in child]))
                continue
            plain = child.tag == svg.SVG + "g" and not {"filter", "clip-path", "mask", "opacity"} & set(child.attrib)
            if plain and (here != bone or any(n in self.joints or self.apart.match(n) for n in (e.get("id", "").removesuffix("-drawn") for e in child.iter()))):
                self._walk(child, here)
            elif self.runs and self.runs[-1][0] == "" and self.runs[-1][1] == here:
                self.runs[-1][2].append((self.name(child), child))
            else:
                self.runs.append(("", here, [(self.name(child), child)]))


def is_mouth(element):
    """Mouths are plain paths at the lower end of the face."""
    at = re.match(r"M\s*([\d.]+)[ ,]([\d.]+)", element.get("d", ""))
    return element.tag == svg.SVG + "path" and at and 262 <= float(at[1]) <= 332 and 296 <= float(at[2]) <= 362


def person(title, who):
    figure, of = Figure(f"cast/{who}.svg", who), sheet.Sheet("Ani/" + title, 1.25)
    p = puppet.Puppet(title, figure.box, 1, (270, 288), (400, 444))

    def cut(part, elements):
        of.add(puppet.part(f"{title}_{part}", svg.text_of(svg.keep(figure.root, [n for n, _ in elements])), figure.box))
        return f"{title}_{part}"

    def joint(name):
        if name in p.bones:
            return
        parent = figure.parent.get(name)
        if name in ("ear-near", "ear-far", "hair-back", "beard", "moustache", "cap", "hat", "crown", "lure", "goggles", "plume", "price-tag") or name.startswith("strand"):
            parent = parent or "head"
        if parent:
            joint(parent)
        p.bone(name, figure.joints[name], parent or "all")

    p.bone("all", figure.joints["body"])
    joint("head")
    p.bone("mouth", (299, 318 if who == "revu" else 303), "head")
    moods = {n: e for n, _, e in figure.runs if n.startswith("mood-")}
    faces = {m: cut(f"face_{m}", [(n, e) for n, e in moods["mood-" + m] if not is_mouth(e)]) for m in MOODS}
    mouths = {m: cut(f"mouth_{m}", [(n, e) for n, e in moods["mood-" + m] if is_mouth(e)]) for m in MOODS}
    number = 0
    for name, bone, elements in figure.runs:
        if name == "mood-basic":
            p.slot("face", "head", faces["basic"])
            p.slot("mouth", "mouth", [mouths["basic"], mouths["smile"]])
        elif name == "blink":
            p.slot("blink", "head", cut("blink", elements), show=-1)
        elif name == "shine":  # light: it stays light while a figure that listens is dark
            joint(bone)
            p.slot("shine", bone, cut("shine", elements), add=True)
        elif not name:
            number += 1
            joint(bone) if bone else None
            p.slot(f"{bone or who}-{number}", bone or "all", cut(f"{number}", elements))
    for m in MOODS:
        talking = mouths[m] if m in ("smile", "angry") else mouths["smile"]
        p.skin(m, face=faces[m], mouth=[mouths[m], talking])
    for m in MOODS:
        act(p, who, m)
    files = of.write(pages=1)
    p.sheets = p.pages(of)
    page = p.sheets[0]
    return [f for f in files if f != page] + skeleton.write(p, "Ani/" + title, own=[page])


def act(p, who, mood):
    """Breathing and swaying all the while; words and nods at the start, then a glance and blinks."""
    draw = random.Random(who + mood)
    breath = 6 if mood != "angry" else 10  # in LENGTH
    lift = 1.5
    tracks = {"all": {"scale": swing(LENGTH, .002, .008, times=breath, middle=(1, 1))}}

    # nods that go with the words, and a few later on
    nod = {"basic": 2.2, "smile": 3.2, "angry": 4, "serious": 1.6}[mood]
    rest = {"basic": 0, "smile": -1.5, "angry": 1.5, "serious": 1}[mood]
    keys = [[0, rest, "sine"]]
    for i in range(4):
        keys.append([round(.2 + i * .38, 2), rest + nod * (1, -.5)[i % 2] * (1 - i * .15), "sine"])
    keys.append([2, rest, "sine"])
    t = 3.6
    while t < LENGTH - 3:
        turn = round(draw.uniform(-2.2, 2.2), 1)
        keys += [[round(t, 2), rest, "sine"], [round(t + .7, 2), rest + turn, "sine"], [round(t + 1.9, 2), rest + turn, "sine"], [round(t + 2.6, 2), rest, "sine"]]
        t += draw.uniform(3.4, 5)
    keys.append([LENGTH, rest])
    tracks["head"] = {"rotate": keys, "move": swing(LENGTH, 0, lift, times=breath)}

    loose = {"ear": 3.2, "strand": 3, "hair-back": 1, "tail": 1.8, "hand": 2.2, "arm": 1.2, "cape": .8, "lure": 4, "plume": 3.5, "price-tag": 6, "bottle": 3, "wares": 3,
             "gadget": 3, "bucket": 3, "basket": 2, "mirror": 3, "octopus": 4, "beard": .8, "moustache": 1, "crown": 1, "hat": .6, "cap": .5, "goggles": .6}
    for i, bone in enumerate(b for b in p.bones if b not in ("all", "head", "mouth", "body")):
        much = next((v for k, v in loose.items() if bone.startswith(k)), 1)
        if mood == "angry" and bone.startswith(("arm", "hand")):
            much *= 1.4
        tracks[bone] = {"rotate": swing(LENGTH, much, phase=(i * 3 % 4) / 4, times=breath if i % 2 else breath + 2)}
    for bone in [b for b in p.bones if b.startswith("ear")]:  # ears twitch
        at = draw.uniform(3, LENGTH - 3)
        tracks[bone] = {"rotate": [[0, 0, "sine"], [at, 0, "out"], [round(at + .08, 2), 7, "sine"], [round(at + .2, 2), -3, "sine"], [round(at + .34, 2), 4, "sine"], [round(at + .55, 2), 0], [LENGTH, 0]]}

    # the mouth: open and shut, never twice the same
    speak, show, t, open_ = [[0, 1, 1, "step"]], [[0, 0]], .06, False
    wide = mood in ("smile", "angry")
    while t < TALK:
        open_ = not open_
        show.append([round(t, 2), 1 if open_ else 0])
        size = (round(draw.uniform(.62, .8), 2), round(draw.uniform(.45, .8), 2)) if not wide else (round(draw.uniform(.85, 1), 2), round(draw.uniform(.8, 1.08), 2))
        speak.append([round(t, 2), *(size if open_ else (1, .5) if wide else (1, 1)), "step"])
        t += draw.uniform(.08, .15)
    show.append([round(t, 2), 0])
    speak.append([round(t, 2), 1, 1])
    tracks["mouth"] = {"scale": speak}

    slots = {"mouth": {"show": show}}
    if mood != "smile" and (who, mood) != ("revu", "angry"):
        blinks, t = [[0, -1]], 2.1
        while t < LENGTH - .5:
            for at in ((t, t + .26) if draw.random() < .25 else (t,)):
                blinks += [[round(at, 2), 0], [round(at + .12, 2), -1]]
            t += draw.uniform(2.2, 4.6)
        slots["blink"] = {"show": blinks}
    p.play("ani_" + mood, LENGTH, True, tracks, slots)


def build():
    return [f for title, who in PEOPLE.items() for f in person(title, who)]
