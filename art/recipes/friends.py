"""Pets, and the people who fish on the dock."""
import copy

from recipes import angler
from recipes.fish import numbers
from studio import puppet, sheet, svg
from studio.puppet import blink, swing

DARK = "#33233F"
PETS = ("LoveDragon", "Slime", "Tovel", "Monkey")


def numbered(root, *groups):
    """Names every child of the groups GROUP-0, GROUP-1, ...; {group: [(name, element)]}"""
    out = {}
    for group in root.iter(svg.SVG + "g"):
        if group.get("id") in groups:
            out[group.get("id")] = []
            for i, child in enumerate(group):
                if child.tag not in svg.SERVERS:
                    child.set("id", f"{group.get('id')}-{i}")
                    out[group.get("id")].append((f"{group.get('id')}-{i}", child))
    return out


def pet(of, name, awake):
    """Flaps, hops and blinks; holds what it brings over its head."""
    title = f"Ani_Pet_{name}" + ("_Awake" if awake else "")
    root = copy.deepcopy(svg.tree(f"pet/{name}{'_Awake' if awake else ''}.svg"))
    box = svg.box_of(root)
    points = 112 if awake else 96
    unit = box[2] / (points * box[2] / 128)  # the same pet in both forms
    parts = numbered(root, "behind", "face")
    p = puppet.Puppet(title, box, unit, (60, 64), (100, 92))

    def cut(part, names):
        of.add(puppet.part(f"{title}_{part}", svg.text_of(svg.keep(root, names)), box, unit))
        return f"{title}_{part}"

    p.bone("all", (60, 112))
    p.bone("body", (60, 112), "all")
    wings, still = [], []
    for n, e in parts.get("behind", ()):
        v = numbers(e.get("d", "")) if e.tag == svg.SVG + "path" and e.get("d") else []
        near = sorted(zip(v[::2], v[1::2]), key=lambda q: (q[0] - 60) ** 2 + (q[1] - 70) ** 2)
        middle = sum(v[::2]) / len(v[::2]) if v else 60
        if near and abs(middle - 60) > 38:
            wings.append((n, (near[0][0] * .8 + 12, near[0][1]), -1 if middle < 60 else 1))
        else:
            still.append(n)
    if still:
        p.slot("behind", "body", cut("behind", still))
    for i, (n, at, _) in enumerate(wings):
        p.bone(f"wing{i}", at, "body")
        p.slot(f"wing{i}", f"wing{i}", cut(f"wing{i}", [n]))
    eyes = [n for n, e in parts["face"] if e.get("fill") in (DARK, "#fff") and float(e.get("cy", 99)) < 84]
    ys = [float(e.get("cy")) for n, e in parts["face"] if n in eyes]
    p.slot("body", "body", cut("body", ["body"] + [n for n, _ in parts["face"] if n not in eyes]))
    p.bone("eyes", (60, sum(ys) / len(ys)), "body")
    p.slot("eyes", "eyes", cut("eyes", eyes))
    p.bone("wears", (60, 40), "body")
    p.slot("wears", "wears", cut("wears", ["wears"]))
    p.bone("Layer_ItemPoint", (22, 66), "body")
    p.slot("Layer_ItemPoint", "Layer_ItemPoint", "Pet_Empty", box=(0, 0, 4, 4), at=(2, 2))

    flap = {f"wing{i}": {"rotate": swing(1.6, 13 * side, times=4), "scale": swing(1.6, .1, 0, phase=.25, times=4, middle=(.95, 1))} for i, (_, _, side) in enumerate(wings)}
    land = [[0, 1.09, .9, "out"], [.16, .95, 1.08, "sine"], [.4, 1, 1, "in"], [.66, .97, 1.05, "out"], [.8, 1.09, .9]]
    hop = [[0, 0, 0, "out"], [.4, 0, 15, "in"], [.8, 0, 0]]
    twice = lambda keys: keys[:-1] + [[round(k[0] + .8, 2), *k[1:]] for k in keys]
    common = {"eyes": {"scale": blink(1.6, 1.1)}}
    p.play("Animation_Move", 1.6, True, {"all": {"move": twice(hop)}, "body": {"scale": twice(land), "rotate": swing(1.6, 4)},
                                         "wears": {"move": swing(1.6, 0, 2.2, phase=.5, times=2)}} | flap | common)
    p.play("Animation_Skill", 1.2, False, {
        "all": {"move": [[0, 0, 0], [.2, 0, 0, "out"], [.5, 0, 42, "in"], [.8, 0, 0], [1.2, 0, 0]]},
        "body": {"scale": [[0, 1, 1, "out"], [.18, 1.16, .8, "out"], [.3, .88, 1.16, "sine"], [.5, 1, 1, "sine"], [.5, -1, 1], [.62, 1, 1], [.78, .95, 1.05, "out"], [.86, 1.16, .82, "sine"], [1.02, .97, 1.04, "sine"], [1.2, 1, 1]]},
        "eyes": {"scale": [[0, 1, 1], [.2, 1.1, .15], [.7, 1.1, .15, "out"], [.85, 1.15, 1.15], [1.2, 1, 1]]}})
    return p


# ------------------------------------------------------------------ the dock

FRIENDS = {  # file, units a point, the drawing's place at the figure's origin, skin
    "Ani_NPC_Lavi": ("lavi", 2.5, (280, 350), "#FFE0C8"), "Ani_NPC_Beta": ("ruza", 2.5, (301, 342.5), "#FFDCC0"), "Ani_NPC_Revu": ("revu", 2.2, (303, 324), "#F2BC96")}
LEGS = ("socks", "shoes", "legs", "boots")


def friend(of, title):
    who, unit, origin, skin = FRIENDS[title]
    root = copy.deepcopy(svg.tree(f"cast/dock-{who}.svg"))
    body = next(g for g in root.iter(svg.SVG + "g") if g.get("id") == "body")
    if who == "lavi":
        body[0].set("id", "legs")
    parts = numbered(root, *LEGS)
    far, near = ([f"{g}-{i}" for g in parts if len(parts[g]) > i] for i in (0, 1))
    rest = [n for g in parts for n, _ in parts[g] if n not in far + near]
    box = svg.box_of(root)
    p = puppet.Puppet(title, box, unit, origin, (110, 130))

    def cut(part, names, hide=()):
        of.add(puppet.part(f"{title}_{part}", svg.text_of(svg.keep(root, names, hide)), box, unit))
        return f"{title}_{part}"

    p.bone("turn", scaleX=-1)
    p.bone("float", (270, 464), "turn")
    p.bone("stand", (270, 464), "float")
    p.bone("leg-far", (287, 404), "stand")
    p.bone("leg-near", (252, 404), "stand")
    p.bone("body", (270, 410), "stand")
    for name, at, parent in (("wing", (234, 362), "body"), ("far", (294, 355), "body"), ("pole", (346, 351), "far"), ("Layer_Point2", (587, 196), "pole"),
                             ("head", (270, 332), "body"), ("near", (238, 352), "body")):
        p.bone(name, at, parent)
    p.slot("pole", "pole", cut("pole", ["pole"]))
    p.slot("far", "far", cut("far", ["hand-up"]))
    tail = [e.get("id") for e in body if e.get("id") == "tail"]
    if tail:
        p.bone("tail", (246, 420), "body")
        p.slot("tail", "tail", cut("tail", tail))
    p.slot("leg-far", "leg-far", cut("leg_far", far))
    p.slot("leg-near", "leg-near", cut("leg_near", near + rest))
    p.slot("body", "body", cut("body", ["body"], [*LEGS, "tail"]))
    p.slot("head", "head", cut("head", ["head"]))
    lid = svg.text_of(svg.keep(svg.tree(angler.EXTRA), ["blink"])).replace("#FBD4B4", skin)
    of.add(puppet.part(f"{title}_lid", lid, box, unit))
    p.slot("Layer_Blink", "head", f"{title}_lid", show=-1)
    p.slot("near", "near", cut("near", ["hand-down"]))
    p.collider("tip", "Layer_Point2", 587, 196, 12, 12)

    still = angler.FOOT
    angler.FOOT = 0
    angler.idle(p, "_Auto", {})
    angler.fish(p, "_Auto", {})
    angler.wait(p)
    angler.FOOT = still
    p.animations["Animation_Idle"] = p.animations.pop("Animation_Idle_Auto")
    p.animations["Animation_Fishing"] = p.animations.pop("Animation_Fishing_Auto")
    t = .64
    p.play("Animation_Move", t, False, {
        "stand": {"rotate": [[0, 4]]}, "body": {"move": swing(t, 0, 2.4, phase=.25, times=2), "rotate": swing(t, 2, times=1)},
        "leg-far": {"rotate": swing(t, 24)}, "leg-near": {"rotate": swing(t, -24)},
        "head": {"rotate": swing(t, 2.5, phase=.25, times=2)}, "near": {"rotate": swing(t, 26)}, "far": {"rotate": swing(t, -8)},
        "pole": {"rotate": swing(t, 4, phase=.25, times=2, middle=(angler.ROD - 10,))}} | ({"tail": {"rotate": swing(t, 8)}} if tail else {}))
    if tail:
        p.animations["Animation_Idle"]["bones"]["tail"] = {"rotate": swing(3.6, 6, times=2)}
    return p


def build():
    pets, people = sheet.Sheet("Ani/Pets", 1.5), sheet.Sheet("Ani/Dock", 1.6)
    pets.add(puppet.part("Pet_Empty", svg.sheet_of(4, 4, ""), (0, 0, 4, 4)))
    puppets = [(pets, pet(pets, name, awake)) for name in PETS for awake in (False, True)] + [(people, friend(people, title)) for title in FRIENDS]
    files = pets.write() + people.write()
    for of, p in puppets:
        p.sheets = p.pages(of)
        files += p.write(f"Ani/{p.name}.ExportJson")
    return files
