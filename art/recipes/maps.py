"""The sea maps: each chart in maps/ (README.md there tells its signs) becomes a map file, with the tile sets that they share."""
import os
import re
from xml.sax.saxutils import quoteattr

import numpy

from maps.land import BARRIER, CHESTS, OBSTACLES, Land
from studio import sheet, svg
from studio.draw import Picture, draw

TILE = 80          # points
FOLDER = "TileMap"
EDGE = 4           # pixels that repeat a picture's border, so that no neighbour shows through when it is drawn smaller

# The grounds from below, each of 16 pieces that cover the corner where four cells meet: which corners are filled is
# the piece's number (1 north-west, 2 north-east, 4 south-east, 8 south-west).
GROUNDS = ("sea", "shallow", "sand", "meadow")
FULL = 15
# The sea that can be sailed, out of the pieces of the shallow water.
SEA_COLOURS = {"#7FE3EC": "#35A6DB", "#6FD3EA": "#2E9BCB", "#C6F7F6": "#4DB7E4"}
PLAIN = {"sea": "#35A6DB", "sand": "#FBE7B8", "meadow": "#8FD654"}

# sand: light, face, dots, rim; meadow: light, face, blades, rim
SAND, MEADOW = "#FFF6DC #FBE7B8 #EBCB90 #D6A062", "#B9EC7C #8FD654 #6CC04A #4FA645"
CLIMATES = {
    "Green": (SAND, MEADOW),
    "Blossom": ("#FFF9F2 #FBE6DC #EFC4BC #D4948C", "#CFF0A0 #A9DC74 #F7A8C4 #62AE5C"),
    "Autumn": (SAND, "#FFD98A #F2B04C #D9822E #B8682A"),
    "Violet": ("#FFF8FF #EFE2F6 #CDB4DE #A384BE", "#D3C4FA #B49CEB #8A6CCB #7252B4"),
    "Marsh": ("#F4F2D0 #DDD9A6 #B9B478 #8F8A58", "#A8DDA0 #72BE86 #3F9468 #37805C"),
    "Snow": ("#FFFFFF #E3EEF8 #C2D6EA #94AFCE", "#FFFFFF #F7FBFF #CFE0F2 #A9C2DE"),
    "Ember": ("#B89084 #8E6660 #6E4A4C #4E3038", "#A2584E #7E3F40 #FF9A4C #4A2430"),
    "Ghost": ("#D2E2DA #A9C2BC #85A29E #5E7C80", "#A8CFC0 #76A89E #52847E #3C6468"),
    "Star": ("#E8D8FF #C4ACF0 #9A7CD8 #7050B4", "#8A74E0 #6450C4 #F7A8E4 #40309A"),
}
LANDS = ("Green", "Green", "Green", "Green", "Green", "Blossom", "Green", "Autumn", "Green", "Violet", "Marsh", "Blossom", "Snow", "Green",
         "Ember", "Ghost", "Violet", "Star")

# What stands on the ground: its sign, the drawing and its height in points.
STANDS = {
    "p": ("castle/building/PalmTree.svg", 112), "t": ("castle/building/JustTree.svg", 84), "n": ("castle/building/CherryTree.svg", 100),
    "a": ("castle/building/MapleTree.svg", 100), "v": ("castle/building/P_Hydrangea.svg", 52), "F": ("castle/building/F_Temple.svg", 118),
    "h": ("castle/building/S_House.svg", 92), "w": ("castle/building/M_Windmill.svg", 138), "K": ("castle/building/Castle.svg", 150),
    "L": ("castle/building/LegendTree.svg", 132), "u": ("castle/decor/parasol.svg", 62), "s": ("castle/decor/shells.svg", 30),
    "f": ("castle/decor/flowers-1.svg", 28), "g": ("castle/decor/signpost.svg", 48), "l": ("castle/decor/log.svg", 28),
    "k": ("castle/decor/stones.svg", 40), "m": ("icons/moai.svg", 82), "e": ("icons/brown-mushroom.svg", 52), "y": ("icons/mushroom.svg", 74),
    "G": ("castle/building/Ginkgo.svg", 96), "V": ("castle/building/LavenderPool.svg", 84), "Z": ("castle/building/Balloon.svg", 134),
    "r": ("castle/building/W_Restaurant.svg", 104), "b": ("castle/decor/bush.svg", 34), "d": ("icons/derelict-house.svg", 88),
    "D": ("item/DarkStone.svg", 62), "N": ("castle/decor/rowing-boat.svg", 34), "x": ("icons/evergreen-tree.svg", 92), "j": ("icons/ghost.svg", 52), "q": ("item/TovelStone.svg", 58),
}
TALL = 160         # the box that they stand in, its middle over that of the cell
FOOT = 22          # points from the cell's lower edge to where they stand

PORTALS = 8
FOG = 116          # a cloud covers more than its cell, so that their edges melt together


class TileSet:
    """Pictures of one size in a grid, with the list that map editors and the game read."""

    def __init__(self, name, size, scale=1.5, columns=12, offset=(0, 0), on_grid=True):
        self.name, self.size, self.scale, self.columns, self.offset, self.on_grid = name, size, scale, columns, offset, on_grid
        self.pictures, self.ids, self.properties = [], {}, {}

    def add(self, key, body, box=None, properties=None):
        self.ids[key] = len(self.pictures)
        box = box or (0, 0, self.size, self.size)
        self.pictures.append(Picture(str(key), svg.sheet_of(box[2], box[3], body, *box[:2]), box, (self.size, self.size)))
        if properties:
            self.properties[self.ids[key]] = properties

    def write(self):
        draw(self.pictures, self.scale)
        side, rows = round(self.size * self.scale), -(-len(self.pictures) // self.columns)
        step = side + 2 * EDGE
        pixels = numpy.zeros((rows * step, self.columns * step, 4), numpy.uint8)
        for n, p in enumerate(self.pictures):
            whole = numpy.zeros((side, side, 4), numpy.uint8)
            x, y = p.trim
            whole[y:y + p.pixels.shape[0], x:x + p.pixels.shape[1]] = p.pixels
            top, left = n // self.columns * step, n % self.columns * step
            pixels[top:top + step, left:left + step] = numpy.pad(whole, ((EDGE, EDGE), (EDGE, EDGE), (0, 0)), "edge")
        picture = f"{FOLDER}/TileResources/{self.name}.png"
        sheet.save(os.path.join(sheet.RES, picture), pixels)
        sheet.scaled(picture, self.scale)
        return [picture, self._list(side, pixels.shape)]

    def _list(self, side, shape):
        render = ' tilerendersize="grid"' if self.on_grid else ""
        out = [f'<?xml version="1.0" encoding="UTF-8"?>\n<tileset version="1.10" name={quoteattr(self.name)} tilewidth="{side}" tileheight="{side}" '
               f'spacing="{2 * EDGE}" margin="{EDGE}" tilecount="{len(self.pictures)}" columns="{self.columns}"{render}>']
        if any(self.offset):
            out.append(f' <tileoffset x="{self.offset[0]}" y="{self.offset[1]}"/>')
        out.append(f' <image source="{self.name}.png" width="{shape[1]}" height="{shape[0]}"/>')
        for tile, properties in sorted(self.properties.items()):
            values = "".join(f'<property name="{name}" type="int" value="{value}"/>' for name, value in properties.items())
            out.append(f' <tile id="{tile}"><properties>{values}</properties></tile>')
        path = f"{FOLDER}/TileResources/{self.name}.tsx"
        with open(os.path.join(sheet.RES, path), "w") as file:
            file.write("\n".join(out) + "\n</tileset>\n")
        return path


# --- the tile sets

def piece(name, number, colours):
    """One of the 16 pieces of a ground, on a field of 64 x 64."""
    text = svg.text_of(svg.named(f"maps/pieces/{name}.svg", f"{name}-{number}")).replace("svg:", "")
    body = re.search(r"<svg[^>]*>(.*)</svg>", text, re.S)[1]
    for old, new in colours.items():
        body = body.replace(old, new)
    return body


def ground(climate):
    tiles = TileSet("Ground_" + climate, TILE)
    sand, meadow = CLIMATES[climate]
    colours = dict(zip(SAND.split(), sand.split())) | dict(zip(MEADOW.split(), meadow.split()))
    for name in GROUNDS:
        for number in range(1, 16):
            if name == "sea":
                body = f'<path fill="{PLAIN[name]}" d="M0 0H64V64H0Z"/>' if number == FULL else piece("shallow", number, SEA_COLOURS)
            else:
                body = piece(name, number, colours)
            tiles.add((name, number), body, (0, 0, 64, 64))
        if name in ("sand", "meadow"):  # without dots and blades, and with others
            face = colours[PLAIN[name]]
            tiles.add((name, "plain"), f'<path fill="{face}" d="M0 0H64V64H0Z"/>', (0, 0, 64, 64))
            tiles.add((name, "turned"), f'<g transform="matrix(-1 0 0 1 64 0)">{piece(name, FULL, colours)}</g>', (0, 0, 64, 64))
    tiles.add(("shallow", "plain"), '<path fill="#7FE3EC" d="M0 0H64V64H0Z"/>', (0, 0, 64, 64))
    return tiles


def waves():
    """Calm ones for the sea that can be sailed, and the swell of the open sea."""
    tiles = TileSet("Waves", TILE, columns=8)
    calm = ("", "M14 24Q21 18 28 24T42 24M36 48Q42 43 48 48", "M22 44Q29 38 36 44T50 44", "M12 18Q18 13 24 18M22 46Q29 40 36 46T50 46")
    swell = ("M4 20Q16 8 28 20T52 20M28 50Q38 40 48 50", "M10 40Q22 28 34 40T58 40", "M6 14Q14 7 22 14M20 54Q32 42 44 54", "M24 28Q36 16 48 28M4 52Q12 45 20 52")
    for n, way in enumerate(calm):
        tiles.add(("calm", n), f'<path fill="none" stroke="#5CC0EA" stroke-width="3.6" stroke-linecap="round" d="{way or "M0 0"}"/>', (0, 0, 64, 64))
    for n, way in enumerate(swell):
        tiles.add(("swell", n), f'<path fill="none" stroke="#1D7CA3" stroke-width="4.4" stroke-linecap="round" d="{way}"/>'
                                f'<path fill="none" stroke="#58B5D6" stroke-width="1.8" stroke-linecap="round" transform="translate(0 -4)" d="{way}"/>', (0, 0, 64, 64))
    return tiles


def things():
    tiles = TileSet("Things", TILE, columns=4)
    for name in OBSTACLES.values():
        tiles.add(name, svg.place(f"maps/pieces/{name}.svg", 0, 0, TILE))
    bridge = svg.place("maps/pieces/bridge.svg", 0, 0, TILE)
    tiles.add("bridge", bridge)
    tiles.add("chest", svg.place("kit/sign/Sign_Chest.svg", 8, 4, 64))
    tiles.add("nothing", "")
    return tiles


def stands():
    tiles = TileSet("Stands", TALL, columns=6, offset=(-(TALL - TILE) // 2, 0), on_grid=False)
    for sign, (path, height) in STANDS.items():
        x0, y0, w, h = svg.box_of(svg.tree(path))
        width = height * w / h
        if width > TALL:
            height, width = height * TALL / width, TALL
        foot, middle = TALL - FOOT, TALL / 2
        tiles.add(sign, f'<ellipse cx="{middle + 3}" cy="{foot - 3}" rx="{min(width * .4, 60):.0f}" ry="{min(width * .1, 14):.0f}" fill="#12324F" opacity=".2"/>'
                        f'<svg x="{middle - width / 2:.1f}" y="{foot - height:.1f}" width="{width:.1f}" height="{height:.1f}" viewBox="{x0:g} {y0:g} {w:g} {h:g}" overflow="visible">'
                        f'{svg.prefixed(path, "stand")}</svg>')
    return tiles


def fog():
    """Clouds that are drawn row by row: each covers the shade of the one above it."""
    tiles = TileSet("Fog", FOG, columns=4, offset=(-(FOG - TILE) // 2, (FOG - TILE) // 2), on_grid=False)
    puffs = [(12, 6, 20), (40, 3, 18), (67, 6, 20), (2, 28, 18), (79, 26, 17), (1, 56, 19), (80, 55, 18), (13, 73, 21), (41, 77, 19), (68, 74, 21)]
    white = "".join(f'<circle cx="{x}" cy="{y}" r="{r}"/>' for x, y, r in puffs) + f'<rect x="-4" y="-4" width="{TILE + 8}" height="{TILE + 8}"/>'
    shade = "".join(f'<circle cx="{x}" cy="{y + 6}" r="{r}"/>' for x, y, r in puffs if y > 70)
    shade = f'<clipPath id="own"><rect width="{TILE}" height="{FOG}"/></clipPath><g clip-path="url(#own)">{shade}</g>'
    curls = ((), ((26, 34, 14), (46, 28, 18), (60, 40, 12)), (), ((30, 50, 12), (48, 45, 15)))
    for n, curl in enumerate(curls):
        marks = "".join(f'<circle cx="{x}" cy="{y}" r="{r}" fill="#E3EAF8"/>' for x, y, r in curl) + "".join(
            f'<circle cx="{x + 1}" cy="{y + 7}" r="{r}" fill="#F4F7FF"/>' for x, y, r in curl)
        tiles.add(n, f'<g fill="#C9D6EE">{shade}</g><g fill="#F4F7FF">{white}</g>{marks}', (-18, -18, FOG, FOG))
    return tiles


def marks():
    """What only the rules see. The game draws none of it; editors show it when the layer's opacity is raised."""
    tiles = TileSet("Marks", TILE, scale=1, columns=4)

    def mark(key, colour, inside="", properties=None):
        tiles.add(key, f'<rect x="4" y="4" width="72" height="72" rx="10" fill="{colour}" opacity=".6"/><g fill="#fff">{inside}</g>', None, properties)

    mark("land", "#8A5138")
    mark("start", "#2E9A5C", '<path d="M28 20L60 40L28 60Z"/>')
    mark("boss", "#C02A4A", '<path d="M24 24L56 56M56 24L24 56" stroke="#fff" stroke-width="10"/>', {"Boss": 1})
    for n in range(1, PORTALS + 1):
        dots = "".join(f'<circle cx="{19 + 14 * (i % 4)}" cy="{30 + 20 * (i // 4)}" r="5"/>' for i in range(n))
        mark(("portal", n), "#6C4BE0", dots, {"Portal": n})
    return tiles


# --- the maps

def scattered(spot, choices):
    """A choice for a cell that looks drawn at random and never changes."""
    x, y = spot
    return (x * 7919 + y * 104729 + x * y * 31) // 7 % choices


class Map:
    def __init__(self, land, sets):
        self.land, self.out = land, []
        self.first, number = {}, 1
        for tiles in sets:
            self.first[tiles.name.split("_")[0]] = (number, tiles)
            number += len(tiles.pictures)

    def tile(self, tiles, key):
        first, of = self.first[tiles]
        return first + of.ids[key]

    def layer(self, name, cells, attributes=""):
        """`cells`: {spot: tile}. An empty layer is left out."""
        if not cells:
            return
        width, height = self.land.width, self.land.height
        rows = ",\n".join(",".join(str(cells.get((x, y), 0)) for x in range(width)) for y in range(height))
        self.out.append(f' <layer id="{len(self.out) + 1}" name="{name}" width="{width}" height="{height}"{attributes}>\n  <data encoding="csv">\n{rows}\n</data>\n </layer>')

    def ground(self, name, filled):
        """Smooth coasts around the cells that are `filled`; the layer lies half a tile to the upper left."""
        cells = {}
        for x, y in self.land.signs:
            corners = ((x - 1, y - 1), (x, y - 1), (x, y), (x - 1, y))
            number = sum(1 << i for i, spot in enumerate(corners) if spot in self.land.signs and filled(spot))
            if number == FULL and name != "sea":
                number = (FULL, "plain", "turned" if name != "shallow" else "plain", "plain")[scattered((x, y), 4)]
            if number:
                cells[x, y] = self.tile("Ground", (name, number))
        self.layer("Coast_" + name, cells, f' offsetx="{-TILE // 2}" offsety="{-TILE // 2}"')

    def write(self, number):
        land, signs = self.land, self.land.signs
        reach = land.distances()

        def some(tiles, key, wanted):
            return {spot: self.tile(tiles, key) for spot in signs if wanted(spot)}

        def calm(spot):
            near = any(land.shallow(n) for n in ((spot[0] + dx, spot[1] + dy) for dx in (-1, 0, 1) for dy in (-1, 0, 1)) if n in signs)
            return self.tile("Waves", ("calm", 0 if near else scattered(spot, 4)))

        self.layer("BG_Water", {s: self.tile("Waves", ("swell", scattered(s, 4))) for s in signs if land.deep(s)})
        self.ground("sea", lambda s: not land.deep(s))
        self.layer("Water", {s: calm(s) for s in signs if s in reach and not land.covered(s) or signs[s] == BARRIER})
        self.ground("shallow", land.shallow)
        self.layer("Land", some("Marks", "land", lambda s: not land.deep(s) and not land.water(s)), ' opacity="0"')
        self.ground("sand", land.ground)
        self.ground("meadow", land.meadow)
        self.layer("Deco1", {s: self.tile("Things", OBSTACLES[sign]) for s, sign in signs.items() if sign in OBSTACLES})
        self.layer("Deco2", {s: self.tile("Stands", sign) for s, sign in signs.items() if sign in STANDS})
        for n, (x, y) in enumerate(sorted(land.where("T"), key=lambda spot: (reach_of(spot, reach), spot)), 1):
            block = {(x + dx, y + dy): self.tile("Things", "nothing") for dx in (-1, 0, 1) for dy in (-1, 0, 1)}
            self.layer(f"Treasure{n}", block | {(x, y): self.tile("Things", "chest")})
        self.layer("Bridge", some("Things", "bridge", lambda s: signs[s] == BARRIER))
        self.layer("Point", some("Marks", "boss", lambda s: signs[s] == "B"), ' opacity="0"')
        self.layer("Start", some("Marks", "start", lambda s: signs[s] == "S"), ' opacity="0"')
        self.layer("Portal", {s: self.tile("Marks", ("portal", int(sign))) for s, sign in signs.items() if sign.isdigit()}, ' opacity="0"')
        self.layer("Cloud", {s: self.tile("Fog", scattered(s, 4)) for s in land.fog(number)})
        sets = "".join(f' <tileset firstgid="{first}" source="TileResources/{tiles.name}.tsx"/>\n' for first, tiles in self.first.values())
        path = f"{FOLDER}/Map_{number}.tmx"
        with open(os.path.join(sheet.RES, path), "w") as file:
            file.write(f'<?xml version="1.0" encoding="UTF-8"?>\n<map version="1.10" orientation="orthogonal" renderorder="right-down" width="{land.width}" height="{land.height}" '
                       f'tilewidth="{TILE}" tileheight="{TILE}" infinite="0" backgroundcolor="#268fb5">\n{sets}' + "\n".join(self.out) + "\n</map>\n")
        return path


def reach_of(chest, reach):
    return min(reach[n] for n in ((chest[0] + dx, chest[1] + dy) for dx in (-1, 0, 1) for dy in (-1, 0, 1)) if n in reach)


def build():
    os.makedirs(os.path.join(sheet.RES, FOLDER, "TileResources"), exist_ok=True)
    svg.used.add("maps/land.py")
    shared = [waves(), things(), stands(), fog(), marks()]
    grounds = {climate: ground(climate) for climate in CLIMATES}
    files = [file for tiles in [*grounds.values(), *shared] for file in tiles.write()]
    for name, sign in (("TreasureBox", "Sign_Chest"), ("TreasureBox_on", "Sign_ChestOpen")):
        text = svg.sheet_of(TILE, TILE, svg.place(f"kit/sign/{sign}.svg", 8, 4, 64))
        files += sheet.single(f"{FOLDER}/TileResources/{name}.png", Picture(name, text, (0, 0, TILE, TILE), (TILE, TILE)), 2)
    cloud = shared[3].pictures[0]  # one that blows away
    files += sheet.single(f"{FOLDER}/TileResources/Puff.png", Picture("Puff", cloud.svg, cloud.box, cloud.size), 1.5)
    for number in range(len(CHESTS)):
        land = Land(svg.read(f"maps/{number}.txt").split())
        if faults := land.faults(number):
            raise SystemExit(f"art/maps/{number}.txt: " + "; ".join(faults))
        files.append(Map(land, [grounds[LANDS[number]], *shared]).write(number))
    return files
