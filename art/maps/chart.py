#!/usr/bin/python3
"""Charts the lands that nobody has drawn by hand: art/maps/chart.py [LAND ...] writes art/maps/LAND.txt, by default 5 to 17.

The same land always comes out the same. A chart may be changed by hand afterwards; README.md tells its signs.
"""
import math
import os
import random
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, os.path.dirname(HERE))
sys.dont_write_bytecode = True

from maps.land import BARRIER, CHESTS, DEEP, SEA, Land, around  # noqa: E402

ISLET = (" . ", ".T.", " . ")
SIZES = ((5, 3.2), (3.6, 2.4), (2.6, 1.9), (1.7, 1.3))  # half width and height of islands, the large ones first

# What grows on a land: on meadows, on beaches, and what stands there only once or twice.
GROWS = {5: ("nntf", "fsn", "F"), 6: ("pmf", "mspp", "m"), 7: ("aGtf", "gla", "r"), 8: ("ptb", "glspp", "h"), 9: ("vfbn", "fsv", "V"),
         10: ("eyb", "ely", "y"), 11: ("nbf", "fsn", "FF"), 12: ("xx", "x", "d"), 13: ("tfb", "gspp", "ZZ"), 14: ("k", "kl", "d"), 15: ("kj", "kl", "dd"),
         16: ("qDk", "qk", "D"), 17: ("Lqf", "qL", "LK")}


def ground(half, draw):
    """The cells of an island: an ellipse with bays and capes, without single cells that stick out."""
    width, height = half
    waves = [(n, draw.uniform(.05, .3) / math.sqrt(n), draw.uniform(0, 7)) for n in (2, 3, 5)]
    reach = range(-math.ceil(width * 1.6), math.ceil(width * 1.6) + 1)
    cells = set()
    for x in reach:
        for y in reach:
            way = math.atan2(y, x)
            edge = 1 + sum(size * math.sin(n * way + start) for n, size, start in waves)
            if math.hypot(x / width, y / height) <= edge:
                cells.add((x, y))
    while True:
        thin = {(x, y) for x, y in cells if sum(s in cells for s in ((x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1))) < 2}
        if not thin:
            return cells
        cells -= thin


class Chart:
    def __init__(self, number, attempt):
        self.draw = random.Random(number * 1000 + attempt)
        self.number = number
        self.width, self.height = 28 + number, 16 + number // 2
        self.cells = {(x, y): SEA for x in range(self.width) for y in range(self.height)}
        for x, y in self.cells:
            if x in (0, self.width - 1) or y in (0, self.height - 1):
                self.cells[x, y] = DEEP
        # The open sea bites into the coast.
        for _ in range(6 + number // 2):
            cx, cy = self.draw.choice(((self.draw.randrange(self.width), self.draw.choice((0, self.height - 1))), (self.draw.choice((0, self.width - 1)), self.draw.randrange(self.height))))
            wide, high = self.draw.uniform(1.5, 4.5), self.draw.uniform(1, 2.4)
            for x, y in self.cells:
                if math.hypot((x - cx) / wide, (y - cy) / high) <= 1:
                    self.cells[x, y] = DEEP

    def free(self, spots, margin=1):
        """Whether nothing but sea lies there and so far around."""
        return all(self.cells.get((x + dx, y + dy)) == SEA for x, y in spots for dx in range(-margin, margin + 1) for dy in range(-margin, margin + 1))

    def put(self, signs, margin=1, left=1, right=0):
        """Puts {cell: sign} somewhere with sea around it; where, or None."""
        for _ in range(120):
            ox, oy = self.draw.randrange(left, self.width - right), self.draw.randrange(1, self.height)
            placed = {(x + ox, y + oy): sign for (x, y), sign in signs.items()}
            if self.free(placed, margin):
                self.cells |= placed
                return list(placed)
        return None

    def fill(self):
        draw, area = self.draw, self.width * self.height
        self.cells[next(spot for spot in sorted(self.cells, key=lambda s: (abs(s[1] - self.height // 2) + 3 * s[0], s)) if self.free([spot], 0) and spot[0] > 1)] = "S"
        islands = []
        for _ in range(CHESTS[self.number] // 2):
            self.put({(x, y): sign for y, row in enumerate(ISLET) for x, sign in enumerate(row) if sign != " "}, 1, self.width // 3)
        for half, count in zip(SIZES, (area // 260, area // 170, area // 130, area // 130)):
            for _ in range(count):
                island = self.put(dict.fromkeys(ground(half, draw), "."), draw.choice((1, 1, 2)), 3)
                islands += [island] if island else []
        for island in islands[:2 + self.number // 6]:
            self.pass_through(island)
        if not self.hide_chests():
            return None
        self.grow()
        for pair in range(1 + self.number // 7):
            for end in (0, 1):
                half = self.width // 2
                if not self.put({(0, 0): str(pair * 2 + end + 1)}, 1, half if end else 3, 0 if end else half):
                    return None
        for sign in draw.choices("oocci", k=area // 45):
            self.put({(0, 0): sign})
        far = Land(self.rows()).distances()
        ends = [spot for spot in far if self.free([spot]) and spot[0] > self.width * .6]
        if not ends:
            return None
        self.cells[max(ends, key=lambda spot: (far[spot], spot))] = "B"
        return self.rows()

    def pass_through(self, island):
        """A strait through an island, with a bridge over it: a short cut once the land is cleared."""
        columns = sorted({x for x, _ in island})
        for x in sorted(columns[2:-2], key=lambda x: abs(x - columns[len(columns) // 2])):
            strait = sorted(y for cx, y in island if cx == x)
            bridges = [y for y in strait if all((x + side, y) in island for side in (-2, -1, 1, 2))]
            if bridges and strait == list(range(strait[0], strait[-1] + 1)):
                for y in strait:
                    self.cells[x, y] = SEA
                self.cells[x, bridges[len(bridges) // 2]] = BARRIER
                return

    def hide_chests(self):
        """The rest of the chests stand at coasts, far from each other."""
        while True:
            chests = [spot for spot, sign in self.cells.items() if sign == "T"]
            if len(chests) == CHESTS[self.number]:
                return True
            coasts = [spot for spot, sign in sorted(self.cells.items()) if sign == "." and spot[0] > 8 and all(math.dist(spot, c) > 7 for c in chests)
                      and 2 <= sum(self.cells[n] == SEA for n in around(spot)) <= 5]
            if not coasts:
                return False
            self.cells[self.draw.choice(coasts)] = "T"

    def grow(self):
        land = {spot for spot, sign in self.cells.items() if sign == "."}
        inner = {spot for spot in land if all(n in land for n in around(spot))}
        meadows, beaches, marks = GROWS[self.number]
        for spot in sorted(land):
            if spot in inner:
                self.cells[spot] = self.draw.choice(meadows) if self.draw.random() < .45 else "*"
            elif self.draw.random() < .16 and not any(self.cells[n] in (BARRIER, "T") for n in around(spot)):
                self.cells[spot] = self.draw.choice(beaches)
        for mark in marks:
            if inner:
                self.cells[self.draw.choice(sorted(inner))] = mark

    def rows(self):
        return ["".join(self.cells[x, y] for x in range(self.width)) for y in range(self.height)]


def main(words):
    for number in map(int, words or range(5, 18)):
        for attempt in range(1000):
            rows = Chart(number, attempt).fill()
            if rows and not Land(rows).faults(number):
                break
        else:
            sys.exit(f"land {number}: no chart comes out right")
        with open(os.path.join(HERE, f"{number}.txt"), "w") as file:
            file.write("\n".join(rows) + "\n")


if __name__ == "__main__":
    main(sys.argv[1:])
