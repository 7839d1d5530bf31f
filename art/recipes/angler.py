"""The player's figure: one armature for cat and dog, its wardrobe, the ships and the baits."""
from studio import draw, puppet, sheet, svg, wardrobe
from studio.draw import Picture
from studio.puppet import breathe, swing

UNIT = 2.5  # units of the grid on one point: the figure stands 120 points high
GRID = wardrobe.GRID
SIZE = (GRID[2] / UNIT, GRID[3] / UNIT)
EXTRA = "angler/extra.svg"
CLEAR = {"color": [[0, "#ffffff00"]]}


def wear(of, name, text):
    of.add(Picture(name, text, GRID, SIZE, fine=2))


def extra(of, name, group):
    wear(of, name, svg.text_of(svg.keep(svg.tree(EXTRA), [group])))


def wardrobe_sheets():
    dense = 1.7
    hair = {"cat": sheet.Sheet("Ani/Hair", dense), "dog": sheet.Sheet("Ani/Hair_Dog", dense)}
    costume = {"cat": sheet.Sheet("Ani/Costume", dense), "dog": sheet.Sheet("Ani/Costume_Dog", dense)}
    for form, title in (("cat", "Cat"), ("dog", "Dog")):
        for n in range(1, wardrobe.count("hair") + 1):
            wear(hair[form], f"{title}_Hair_{n}", wardrobe.worn("head", form, n))
        for n in range(1, wardrobe.count("costume") + 1):
            for layer, part in (("body", "Body"), ("hand-up", "HandUp"), ("hand-down", "HandDown")):
                wear(costume[form], f"{title}_{part}_{n}", wardrobe.worn(layer, form, n))
        bare = wardrobe.load(wardrobe.PUPPET)
        wear(hair[form], "head" if form == "cat" else "Dog_head",
             wardrobe.drawing([wardrobe.filled(bare[f"{form}-{part}"], form) for part in ("ear-far", "face", "ear-near")], [wardrobe.PUPPET], form))
    extra(hair["cat"], "Shock_head", "shock-head")
    extra(hair["cat"], "Player_Blink", "blink")
    extra(hair["cat"], "Player_Gloom", "gloom")
    extra(costume["cat"], "Shock_Body", "shock-body")
    extra(costume["cat"], "Shock_HandUp", "shock-hand")

    wing, pole, vehicle = sheet.Sheet("Ani/Wing", 1.5), sheet.Sheet("Ani/Pole", 1.6), sheet.Sheet("Ani/Vehicle_Basic", 1.6)
    for n in range(1, wardrobe.count("wing") + 1):
        wear(wing, f"Wing_{n - 1}", wardrobe.worn("wing", "cat", n))  # the game counts them from 0
    for n in range(1, wardrobe.count("pole") + 1):
        wear(pole, f"Pole_{n}", wardrobe.worn("pole", "cat", n))
    for n in range(1, wardrobe.count("vehicle") + 1):
        wear(vehicle, f"Vehicle_A_{n}", wardrobe.worn("vehicle", "cat", n))
    return [*hair.values(), *costume.values(), wing, pole, vehicle]


def whole(of, family, number, name, unit=2.0):
    """A ship or a bait: a picture of its own size. Ships get the foam at their bow and stern."""
    path = wardrobe.file_of(family, number)
    box = svg.box_of(svg.tree(path))
    text = svg.read(path)
    if family == "ship":
        bare = Picture(name, text, box, (box[2] / unit, box[3] / unit), fine=1)
        draw.draw([bare], 1)
        keel = (bare.trim[1] + bare.pixels.shape[0]) * unit
        left, wide = bare.trim[0] * unit, bare.pixels.shape[1] * unit
        waves = round(wide * .84 / 64)
        start, wave = left + wide * .08, wide * .84 / waves
        text = text.replace("</svg>", f'<path fill="none" stroke="#fff" stroke-width="7" stroke-linecap="round" d="M{start:.0f} {keel - 7:.0f}'
                            + f'q{wave / 4:.1f} -9 {wave / 2:.1f} 0t{wave / 2:.1f} 0' * waves + '"/></svg>')
    of.add(Picture(name, text, box, (box[2] / unit, box[3] / unit), fine=2))


# ------------------------------------------------------------------ the puppet

def angler():
    p = puppet.Puppet("Ani_Player_Cat", GRID, UNIT, origin=(274, 419.5), size=(136, 126))
    p.bone("turn", scaleX=-1)  # drawn facing right; the game wants it to face left
    p.bone("float", (280, 492), "turn")
    p.bone("vehicle", parent="float")
    p.bone("stand", (270, 464), "float")
    p.bone("body", (270, 410), "stand")
    p.bone("wing", (234, 362), "body")
    p.bone("far", (294, 355), "body")
    p.bone("pole", (346, 351), "far")
    p.bone("Layer_Point2", (587, 196), "pole")
    p.bone("head", (270, 332), "body")
    p.bone("near", (238, 352), "body")
    p.slot("Layer_Wing", "wing", "Wing_0", show=-1)
    p.slot("Layer_Line", "pole", "Pole_1")
    p.slot("Layer_Hand2", "far", "Cat_HandUp_1")
    p.slot("Layer_Body", "body", "Cat_Body_1")
    p.slot("Layer_Hair", "head", "Cat_Hair_1")
    p.slot("Layer_Blink", "head", ["Player_Blink", "Player_Gloom"], show=-1)
    p.slot("Layer_Hand1", "near", "Cat_HandDown_1")
    p.slot("Layer_Vehicle_A", "vehicle", "Vehicle_A_8")
    p.slot("Layer_Boat", "vehicle", "Vehicle_A_1")
    p.collider("tip", "Layer_Point2", 587, 196, 12, 12)

    for kind in ("", "_A", "_Auto"):
        hidden = {"": ["Layer_Vehicle_A"], "_A": ["Layer_Boat"], "_Auto": ["Layer_Vehicle_A", "Layer_Boat"]}[kind]
        slots = {s: CLEAR for s in hidden}
        idle(p, kind, slots)
        if kind != "_Auto":
            move(p, kind, slots)
            mope(p, kind, slots)
        fish(p, kind, slots)
    wait(p)
    return p


ROD = -31  # the rod at rest, from how it is drawn
FOOT = -27.8  # on the dock the feet stand where the hull would float


def lidded(length, *moments):
    return {"Layer_Blink": {"show": [[0, -1]] + [k for t in moments for k in ([t, 0], [round(t + .11, 3), -1])]}}


def idle(p, kind, slots):
    t = 3.6
    water = {"float": {"rotate": swing(t, 1.3), "move": swing(t, 0, 1.5, phase=.25)}}
    if kind == "_A":  # an animal breathes and paddles under the rider
        water = {"float": {"rotate": swing(t, 1.8, times=2), "move": swing(t, 0, 2.2, phase=.25, times=2)}, "vehicle": {"scale": breathe(t, -.008, .02, times=2)}}
    if kind == "_Auto":
        water = {"float": {"move": [[0, 0, FOOT]]}}
    p.play("Animation_Idle" + kind, t, True, water | {
        "stand": {"rotate": swing(t, .8, phase=.5)},
        "body": {"scale": breathe(t, -.006, .016, times=2)},
        "head": {"rotate": swing(t, 1.8, phase=.25), "move": swing(t, 0, .7, phase=.75, times=2)},
        "near": {"rotate": swing(t, 3.5, phase=.5, times=2, middle=(1,))},
        "far": {"rotate": swing(t, 2, phase=.75, times=2)},
        "pole": {"rotate": swing(t, 1.6, phase=.5, times=2, middle=(ROD,))},
        "wing": {"rotate": swing(t, 4, phase=.25, times=2), "scale": breathe(t, .05, .02, times=2)},
    }, slots | lidded(t, 1.5, 3.1, 3.3))


def mope(p, kind, slots):
    """Head and rod hang, and he sighs."""
    t = 3.6
    p.play("Animation_Sad" + kind, t, True, {
        "float": {"rotate": swing(t, 1.3), "move": swing(t, 0, 1.5, phase=.25)},
        "body": {"scale": breathe(t, -.004, .02), "rotate": swing(t, .6, middle=(3,))},
        "head": {"rotate": swing(t, 1.2, phase=.25, middle=(8,)), "move": swing(t, 0, .8, middle=(1, -2))},
        "near": {"rotate": swing(t, 1.5, phase=.25, middle=(-4,))},
        "far": {"rotate": swing(t, 1, phase=.25, middle=(6,))},
        "pole": {"rotate": swing(t, 1, phase=.5, middle=(ROD + 6,))},
        "wing": {"rotate": swing(t, 1.5, middle=(-8,))},
    }, slots | {"Layer_Blink": {"show": [[0, 1]]}})


def move(p, kind, slots):
    t = .9
    if kind == "_A":  # leaps
        water = {"float": {"rotate": swing(t, 6, phase=.25), "move": swing(t, 0, 6, phase=0, middle=(0, 3))}, "vehicle": {"scale": breathe(t, .025, -.03, phase=.25)}}
        balance = swing(t, -4, phase=.25, middle=(5,))
    else:  # the bow lifts and slaps
        water = {"float": {"rotate": swing(t, 2.2, phase=.25, times=1, middle=(-3.5,)), "move": swing(t, 0, 2.6, times=1, middle=(0, 1))}}
        balance = swing(t, 2, phase=.75, middle=(8,))
    p.play("Animation_Move" + kind, t, True, water | {
        "stand": {"rotate": balance},
        "body": {"scale": breathe(t, .02, -.03, phase=.5)},
        "head": {"rotate": swing(t, 3, phase=.5, middle=(-3,)), "move": swing(t, 0, 1.4, phase=.75)},
        "near": {"rotate": swing(t, 16, phase=.25, middle=(14,))},
        "far": {"rotate": swing(t, 4, phase=.5, middle=(-4,))},
        "pole": {"rotate": swing(t, 4, phase=.75, middle=(ROD - 12,))},
        "wing": {"rotate": swing(t, 10, times=2), "scale": breathe(t, .1, .04, times=2)},
    }, slots)


def fish(p, kind, slots):
    """Down with the rod, then up with the whole body, against the weight on the line."""
    t = 1.7 if kind == "_Auto" else 1.15
    k = t / 1.15

    def keys(*entries):
        return [[round(e[0] * k, 3), *e[1:]] for e in entries]

    heave = {"float": {"rotate": keys((0, 0, "out"), (.17, 3.5, "out"), (.36, -5, "sine"), (.62, -4, "sine"), (.88, 1.5, "sine"), (1.15, 0)),
                       "move": keys((0, 0, 0, "out"), (.17, 0, -3, "out"), (.36, 0, 3.5, "sine"), (.66, 0, -1, "sine"), (.9, 0, .8, "sine"), (1.15, 0, 0))}}
    if kind == "_Auto":
        heave = {"float": {"move": [[0, 0, FOOT]]}}
    p.play("Animation_Fishing" + kind, t, False, heave | {
        "stand": {"rotate": keys((0, 0, "out"), (.17, 9, "out"), (.34, -12, "sine"), (.46, -9.5, "sine"), (.58, -13, "sine"), (.86, 3, "sine"), (1.15, 0)),
                  "scale": keys((0, 1, 1, "out"), (.17, 1.05, .92, "out"), (.34, .97, 1.06, "sine"), (.6, 1, 1.02, "sine"), (.86, 1.01, .985, "sine"), (1.15, 1, 1))},
        "head": {"rotate": keys((0, 0, "out"), (.19, 6, "out"), (.38, -7, "sine"), (.62, -9, "sine"), (.9, 3, "sine"), (1.15, 0))},
        "far": {"rotate": keys((0, 0, "out"), (.17, 17, "out"), (.34, -36, "sine"), (.46, -31, "sine"), (.58, -37, "sine"), (.88, 4, "sine"), (1.15, 0))},
        "pole": {"rotate": keys((0, ROD, "out"), (.18, ROD + 34, "out"), (.38, ROD - 42, "sine"), (.48, ROD - 33, "sine"), (.6, ROD - 44, "sine"), (.9, ROD + 7, "sine"), (1.15, ROD))},
        "near": {"rotate": keys((0, 1, "out"), (.17, -14, "out"), (.36, 46, "sine"), (.6, 40, "sine"), (.88, -4, "sine"), (1.15, 1))},
        "wing": {"rotate": keys((0, 0, "out"), (.17, 9, "out"), (.34, -15, "sine"), (.6, 8, "sine"), (.86, -5, "sine"), (1.15, 0))},
    }, slots)


NIBBLE = [[0, ROD, "out"], [.12, ROD + 9, "sine"], [.3, ROD - 2, "out"], [.44, ROD + 6, "sine"], [.8, ROD], [3.6, ROD]]


WAITS = 3


def wait(p):
    """On the dock he holds the rod until the next fish has had time to come; once one only nibbles. The dock earns by the cast, so this
    is also what keeps it from earning more than who fishes herself."""
    still, cast = (p.animations[name] for name in ("Animation_Idle_Auto", "Animation_Fishing_Auto"))
    begin, cycle = cast["length"] + .3, still["length"]
    cast["length"] = round(begin + WAITS * cycle, 3)
    for group in ("bones", "slots"):
        for part, tracks in still.get(group, {}).items():
            for kind, keys in tracks.items():
                if len(keys) == 1:
                    continue
                track = cast.setdefault(group, {}).setdefault(part, {}).setdefault(kind, [[0, *keys[0][1:]]])
                for n in range(WAITS):
                    again = NIBBLE if part == "pole" and n == 1 else keys
                    track += [[round(begin + n * cycle + key[0], 3), *key[1:]] for key in again if key[0] < cycle or n == WAITS - 1]


def ship():
    p = puppet.Puppet("Ani_Player_Ship", (0, 0, 484, 376), 2, size=(242, 188))
    p.bone("all")
    p.bone("Layer1", parent="all")
    p.slot("Layer1", "Layer1", "ship1")
    p.play("Animation_Idle", 5, True, {"all": {"rotate": swing(5, 1.1), "move": swing(5, 0, 2.5, phase=.25)}})
    return p


def build():
    files = []
    sheets = wardrobe_sheets()
    ships = [sheet.Sheet("Ani/Ship", 1), sheet.Sheet("Ani/Ship", 1, first=1)]  # the game loads both
    for n in range(1, wardrobe.count("ship") + 1):
        whole(ships[n > 12], "ship", n, f"ship{n}")
    baits = sheet.Sheet("Ani/Bait", 1.25)
    for n in range(1, wardrobe.count("bait") + 1):
        whole(baits, "bait", n, f"Bait_{n}")
    for s in (*sheets, *ships, baits):
        files += s.write(pages=1)
    figure, boat = angler(), ship()
    figure.sheets, boat.sheets = figure.pages(*sheets), boat.pages(*ships)
    return files + figure.write("Ani/Ani_Player_Cat.ExportJson") + boat.write("Ani/Ani_Player_Ship.ExportJson")
