"""The castle's buildings that move: flags wave, wheels turn, chimneys smoke. Each takes the place of its picture on UI/SNGBuildings."""
from studio import puppet, sheet, svg
from studio.puppet import breathe, swing


class Building(puppet.Puppet):
    def __init__(self, name, width, of):
        self.root, self.of = svg.tree(f"castle/building/{name}.svg"), of
        box = svg.box_of(self.root)
        super().__init__(f"Building_{name}", box, box[2] / width)
        self.tracks, self.looks, self.length = {}, {}, 4
        self.bone("ground")

    def part(self, name, groups=(), hide=(), at=None, parent="ground", look=None, **tracks):
        """These groups of the drawing (all, if none are named) on a joint of their own."""
        self.of.add(puppet.part(f"{self.name}_{name}", svg.text_of(svg.keep(self.root, groups, hide)), self.box, self.unit))
        self.bone(name, at, parent)
        self.slot(name, name, f"{self.name}_{name}")
        self.tracks[name] = tracks
        if look:
            self.looks[name] = {"color": look}

    def finish(self):
        self.play("Animation_Idle", self.length, True, self.tracks, self.looks)
        return self


def castle(of):
    p = Building("Castle", 400, of)
    p.part("walls", hide=[f"flag-{n}" for n in range(1, 6)])
    masts = ((86, 90), (234, 90), (160, 16), (44, 134), (276, 134))
    for n, mast in enumerate(masts):
        # Seen from the front, a flag that flutters gets shorter and longer, and dips.
        p.part(f"flag{n}", [f"flag-{n + 1}"], at=mast, scale=swing(p.length, .16, .1, phase=n % 4 / 4, times=3, middle=(.95, 1)),
               rotate=swing(p.length, 7, phase=(n + 1) % 4 / 4, times=3))
    return p.finish()


def ferris_wheel(of):
    p = Building("FerrisWheel", 320, of)
    p.length = 30
    hub, cabins = (128, 140), ((226.9, 172.1), (189.1, 224.1), (128, 244), (66.9, 224.1), (29.1, 172.1), (29.1, 107.9), (66.9, 55.9), (128, 36), (189.1, 55.9), (226.9, 107.9))
    p.part("behind", ["shadow", "platform", "legs-behind"])
    p.part("wheel", ["wheel"], at=hub, rotate=[[0, 0], [p.length, 360]])
    for n, at in enumerate(cabins):
        p.part(f"cabin{n}", [f"cabin-{n + 1}"], at=at, parent="wheel", rotate=[[0, 0], [p.length, -360]])
    p.part("before", ["legs", "hub", "booth", "bushes"])
    return p.finish()


def windmill(of):
    p = Building("M_Windmill", 240, of)
    p.length = 9
    p.part("tower", hide=["sails", "hub"])
    p.part("sails", ["sails"], at=(96, 98), rotate=[[0, 0], [p.length, 360]])
    p.part("hub", ["hub"])
    return p.finish()


def house(of):
    p = Building("S_House", 240, of)
    puff = svg.sheet_of(24, 24, '<circle cx="12" cy="12" r="11" fill="#fff"/><circle cx="10" cy="9" r="7" fill="#F1F6FF"/>')
    of.add(puppet.part("Building_Smoke", puff, (0, 0, 24, 24), p.unit))
    for n in range(4):
        # Each is somewhere on its way when the film begins, and comes back to that place.
        name, way = f"puff{n}", (n + .5) / 4
        gone = p.length * (1 - way)
        keys = [(0, way), (gone, 1), (gone + .001, 0), (p.length, way)]
        p.bone(name, (142, 22), "ground")
        p.slot(name, name, "Building_Smoke", box=(0, 0, 24, 24), at=(12, 12))
        p.tracks[name] = {"move": [[t, 26 * part, 74 * part] for t, part in keys], "scale": [[t, .45 + .9 * part, .45 + .9 * part] for t, part in keys]}
        p.looks[name] = {"color": [[t, f"#ffffff{round(220 * (1 - part)):02x}"] for t, part in keys]}
    p.part("walls", hide=["smoke"])
    return p.finish()


def fountain(of):
    p = Building("D_Fountain", 240, of)
    p.part("basin", hide=["jets", "diamond", "sparkles", "bushes"])
    p.part("jets", ["jets"], at=(96, 176), scale=breathe(p.length, .02, .06, times=8))
    p.part("diamond", ["diamond"], at=(96, 62), move=swing(p.length, 0, 5), scale=breathe(p.length, .03, 0, times=2))
    p.part("sparkles", ["sparkles"], at=(96, 50), rotate=swing(p.length, 5), look=[[0, "#ffffffff", "sine"], [1, "#ffffff30", "sine"], [2, "#ffffffff", "sine"], [3, "#ffffff30", "sine"], [4, "#ffffffff"]])
    p.part("bushes", ["bushes"])
    return p.finish()


def restaurant(of):
    p = Building("W_Restaurant", 240, of)
    p.part("shadow", ["shadow"])
    p.part("tail", ["tail"], at=(158, 176), rotate=swing(p.length, 5, times=2))
    p.part("whale", hide=["shadow", "tail", "spout"])
    p.part("spout", ["spout"], at=(134, 92), scale=breathe(p.length, .12, .22, times=5))
    return p.finish()


def balloon(of):
    p = Building("Balloon", 160, of)
    p.length = 6
    p.part("shadow", ["shadow"], scale=breathe(p.length, .05, .05))
    p.part("balloon", hide=["shadow"], at=(104, 222), rotate=swing(p.length, 2), scale=breathe(p.length, 0, .02, phase=.25))
    return p.finish()


def build():
    of = sheet.Sheet("Ani/Buildings", 1.5)
    puppets = [make(of) for make in (castle, ferris_wheel, windmill, house, fountain, restaurant, balloon)]
    files = of.write()
    for p in puppets:
        p.sheets = p.pages(of)
        files += p.write(f"Ani/{p.name}.ExportJson")
    return files
