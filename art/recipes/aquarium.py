"""The bowls of the aquarium, cut so that they live: grass sways, light wanders, bubbles rise. Each is two
armatures, with the fish between them."""
import copy
import re

from studio import puppet, sheet, svg
from studio.draw import Picture
from studio.puppet import breathe, swing

CANVAS, MIDDLE = (0, 0, 1136, 640), (568, 320)
SIDES = {"-left": (0, 0, 568, 640), "-right": (568, 0, 568, 640)}
LOOP = 24  # seconds
# Pixels a point: things, what lies far behind the water, and light, which has no edges. Each has its own sheet; they are
# read side by side.
SHARP, HAZY, SOFT = 1.5, 1.2, .4

# What stands in front of the plants, and what fish swim behind: groups, or the places of grass.
BOWLS = {
    1: ("pebbles snail", "glass 938,562 996,566"),
    2: ("reef ground on-the-ground", "318,580 818,580 470,596"),
    3: ("grotto lights ground on-the-ground", "390,598"),
    4: ("floor pillars treasures", "pillars-0 pillars-1 treasures-0 treasures-1 treasures-3 treasures-4"),
}
BUBBLE = ('<circle cx="12" cy="12" r="10" fill="#fff" fill-opacity=".26" stroke="#fff" stroke-opacity=".6" stroke-width="1.8"/>'
          '<circle cx="8.6" cy="8.6" r="2.8" fill="#fff"/>')


def shimmer(low, high, phase=0.0, times=3):
    """Colour keys of what comes and goes."""
    keys = swing(LOOP, (high - low) / 2, phase=phase, times=times, middle=((high + low) / 2,))
    return [[key[0], f"#ffffff{round(key[1]):02x}", *key[2:]] for key in keys]


def rising(start, height, drift, period=8):
    """Way and colour of a bubble that sets out every `period` seconds; at both ends of the loop it is on its way."""
    keys = [(begin + start + part * period, part) for begin in range(-period, LOOP, period) for part in (0, .08, .85, .999)]
    under_way = -start % period / period
    keys = [(0, under_way), *(key for key in keys if 0 < key[0] < LOOP), (LOOP, under_way)]
    return ([[round(at, 3), round(drift * part, 1), round(height * part, 1)] for at, part in keys],
            [[round(at, 3), f"#ffffff{round(255 * max(0, min(part / .08, 1, (1 - part) / .15))):02x}"] for at, part in keys])


def place(group):
    return tuple(float(v) for v in re.search(r"translate\(([-\d.]+) ([-\d.]+)\)", group.get("transform")).groups())


class Bowl:
    def __init__(self, number):
        self.number = number
        self.root = copy.deepcopy(svg.tree(f"kit/bg_aquarium/Aquarium{number}.svg"))
        self.sheets = {scale: sheet.Sheet(f"Ani/Aquarium{number}_{name}", scale)
                       for scale, name in ((SHARP, ""), (HAZY, "Water"), (SOFT, "Light"))}
        self.halves = [puppet.Puppet(f"Aquarium_{number}{half}", CANVAS) for half in ("", "_Front")]
        self.bones, self.slots = ({}, {}), ({}, {})
        for parent in list(self.root.iter(svg.SVG + "g")):
            if parent.get("id") in ("light", "jellies", "plankton", "sparkles", "pillars", "treasures"):
                for i, child in enumerate(parent):
                    child.set("id", f"{parent.get('id')}-{i}")

    def named(self, start):
        return [e for e in self.root.iter() if re.fullmatch(start + r"-\d+", e.get("id") or "")]

    def move(self, name, at, front=False, color=None, **tracks):
        self.halves[front].bone(name, at)
        self.bones[front][name] = tracks
        if color:
            self.slots[front][name] = {"color": color}

    def add(self, name, groups, at=MIDDLE, front=False, density=SHARP, parts={"": CANVAS}, hide=(), **tracks):
        """Groups of the drawing as one picture in its place, turning around `at`. What has nothing in its middle is cut into
        parts."""
        text = svg.text_of(svg.keep(self.root, groups, hide))
        self.move(name, at, front, **tracks)
        for part, box in parts.items():
            frame = f"Aquarium{self.number}_{name}{part}"
            self.sheets[density].add(Picture(frame, text, box, box[2:], fine=1 if density == SOFT else 2))
            self.halves[front].slot(name + part, name, frame, box)

    # --- what moves

    def grasses(self):
        """{place: [(blade, its foot)]}; each blade gets a group of its own."""
        found = {}
        for tuft in list(self.root.iter(svg.SVG + "g")):
            paths = list(tuft)
            if not paths or not tuft.get("transform") or not re.match(r"M[-\d.]+,6 C", paths[0].get("d", "")):
                continue
            x, y = place(tuft)
            blades = found[f"{x:g},{y:g}"] = []
            for i in range(0, len(paths), 2):  # the blade and its light
                blade = tuft.makeelement(svg.SVG + "g", {"id": f"blade-{x:g}-{i // 2}"})
                foot = [float(re.search(end, paths[i].get("d"))[1]) for end in (r"^M([-\d.]+),", r" ([-\d.]+),6 Z")]
                for path in paths[i:i + 2]:
                    tuft.remove(path)
                    blade.append(path)
                tuft.append(blade)
                blades.append((blade.get("id"), (x + sum(foot) / 2, y + 4)))
        return found

    def anemones(self):
        """Their arms end in dots."""
        found = [g for g in self.root.iter(svg.SVG + "g") if len(g.findall(svg.SVG + "circle")) > 9 and g[0].tag == svg.SVG + "ellipse"]
        for i, group in enumerate(found):
            group.set("id", f"anemone-{i}")
        return found

    def clouds(self):
        """Plankton, by where it drifts: small pictures, because the empty water between would be drawn too."""
        found = {}
        for mote in self.named("plankton"):
            found.setdefault((float(mote.get("cx")) // 190, float(mote.get("cy")) // 160), []).append(mote.get("id"))
        return found.values()

    def sway(self, blades, front):
        for name, foot in blades:
            own = int(foot[0]) % 7
            self.add(name, [name], foot, front, rotate=swing(LOOP, 2.4 + own * .3, phase=foot[0] / 160 % 1, times=4 + own % 3))

    def bubbles(self):
        for n, column in enumerate(self.named("bubbles")):
            x, y = place(column)
            for i, size in enumerate((.4, .75, .55, 1, .45, .8, .6)):
                name = f"bubble{n}-{i}"
                way, color = rising((i * 8 / 7 + i % 3 * .35 + n * 2.9) % 8, 300 + 20 * (i % 3), (-14, 10, 4)[i % 3])
                self.move(name, (x + (i % 3 - 1) * 5, y), color=color, move=way)
                self.halves[0].slot(name, name, "Aquarium_Bubble", box=(0, 0, 24, 24), at=(12, 12), scaleX=size, scaleY=size)

    def build(self):
        before, front = (words.split() for words in BOWLS[self.number])
        grasses, anemones, columns = self.grasses(), self.anemones(), self.named("bubbles")
        blades = [name for tuft in grasses.values() for name, _ in tuft]
        loose = [*blades, *front, *(e.get("id") for e in anemones + columns)]
        self.add("water", (), density=HAZY, hide=[*loose, *before, "light", "jellies", "plankton", "sparkles", "surface"])
        for i, shaft in enumerate(self.named("light")):
            self.add(f"light{i}", [shaft.get("id")], (568, -200), density=SOFT, color=shimmer(90, 255, i / 4, 2 + i % 3),
                     rotate=swing(LOOP, 1.6, phase=i / 2, times=1 + i % 2), move=swing(LOOP, 16, 0, phase=i / 4, times=2))
        for i, jelly in enumerate(self.named("jellies")):
            self.add(f"jelly{i}", [jelly.get("id")], place(jelly), move=swing(LOOP, 12, 26, phase=i / 4, times=2 + i), scale=breathe(LOOP, .04, -.05, i / 4, 8 + i))
        for i, motes in enumerate(self.clouds()):
            self.add(f"plankton{i}", motes, move=swing(LOOP, 24, 14, phase=i / 4, times=1 + i % 2), color=shimmer(70, 255, i / 4, 3 + i % 3))
        for where, tuft in grasses.items():
            if where not in front:
                self.sway(tuft, False)
        self.add("ground", before, hide=loose)
        for i, anemone in enumerate(anemones):
            self.add(f"anemone{i}", [anemone.get("id")], place(anemone), rotate=swing(LOOP, 2.5, phase=i / 4, times=4 + i % 3), scale=breathe(LOOP, .04, .05, i / 4, 5 + i % 2))
        for i, sparkle in enumerate(self.named("sparkles")):
            self.add(f"sparkle{i}", [sparkle.get("id")], color=shimmer(0, 255, i / 4, 4 + i % 3))
        self.bubbles()
        if self.number > 1:  # the glass bowl shows its own
            self.add("surface", ["surface"], scale=[[0, 1.04, 1]], move=swing(LOOP, 18, 0, times=2))
        for where in front:
            self.sway(grasses[where], True) if where in grasses else self.add(where, [where], front=True, parts=SIDES if where == "glass" else {"": CANVAS})

    def write(self):
        self.sheets[SHARP].add(Picture("Aquarium_Bubble", svg.sheet_of(24, 24, BUBBLE), (0, 0, 24, 24), (24, 24)))
        files = [file for one in self.sheets.values() for file in one.write()]
        for half, bones, slots in zip(self.halves, self.bones, self.slots):
            half.play("animation", LOOP, True, bones, slots)
            half.sheets = half.pages(*self.sheets.values())
            files += half.write(f"Ani/{half.name}.ExportJson")
        return files


def build():
    files = []
    for number in BOWLS:
        bowl = Bowl(number)
        bowl.build()
        files += bowl.write()
    return files
