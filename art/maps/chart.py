#!/usr/bin/python3
"""Charts the lands that nobody has drawn by hand: art/maps/chart.py [LAND ...] writes art/maps/LAND.txt, by default 5 to 17.

The same land always comes out the same. A chart may be changed by hand afterwards; README.md tells its signs.
"""
import os
import random
import sys

HERE = os.path.dirname(os.path.abspath(__file__))
sys.path.insert(0, os.path.dirname(HERE))
sys.dont_write_bytecode = True

from maps.land import BARRIER, CHESTS, SEA, Land, around  # noqa: E402

# Coasts that look good; they are turned and mirrored.
ISLANDS = """
 ....    ..       ......   ....     .......    ...       ..     ....    ....
......   ....     ......   .....    .........  .....     ...    ....   .......
.....    ......    .....    ....     ........  .......   ....    ..   .........
 ...     .....      ...      ..        ......   ......    ..            .......
          ...                            ..       ...                     ....
"""
# An island in two halves with a bridge between them: a short cut once the land is cleared.
GATES = (" ...~... ", "....=....", "....~....", " ...~..  ")
CHEST = (" . ", ".T.", " . ")
# What grows on a land: the signs for meadows, and those for beaches.
GROWS = {5: ("nnt", "fs"), 6: ("mp", "ms"), 7: ("at", "g"), 8: ("pt", "gl"), 9: ("vf", "fs"), 10: ("ey", "e"), 11: ("nF", "f"), 12: ("xx", "x"),
         13: ("tg", "gs"), 14: ("k", "k"), 15: ("kj", "k"), 16: ("qk", "q"), 17: ("Lq", "q")}


def shapes():
    rows = ISLANDS.strip("\n").split("\n")
    width = max(map(len, rows))
    rows = [row.ljust(width) for row in rows]
    gaps = [x for x in range(width) if all(row[x] == " " for row in rows)] + [width]
    start, found = 0, []
    for gap in gaps:
        if gap > start:
            found.append([row[start:gap] for row in rows if row[start:gap].strip()])
        start = gap + 1
    return found


def turned(shape, draw):
    shape = [row.ljust(max(map(len, shape))) for row in shape]
    if draw.random() < .5:
        shape = shape[::-1]
    if draw.random() < .5:
        shape = [row[::-1] for row in shape]
    if draw.random() < .3 and len(shape[0]) < 7:
        shape = ["".join(column) for column in zip(*shape)]
    return shape


class Chart:
    def __init__(self, number, attempt):
        self.draw = random.Random(number * 1000 + attempt)
        self.number = number
        self.width, self.height = 28 + number, 16 + number // 2
        self.cells = {(x, y): SEA for x in range(self.width) for y in range(self.height)}
        for x, y in self.cells:
            if x in (0, self.width - 1) or y in (0, self.height - 1):
                self.cells[x, y] = "#"
        for cx in (0, self.width - 1):  # rounded corners
            for cy in (0, self.height - 1):
                reach = self.draw.randint(2, 5)
                for x, y in self.cells:
                    if abs(x - cx) + abs(y - cy) * 1.5 <= reach:
                        self.cells[x, y] = "#"

    def free(self, spots, margin=1):
        """Whether nothing but sea lies there and so far around."""
        return all(self.cells.get((x + dx, y + dy)) == SEA for x, y in spots for dx in range(-margin, margin + 1) for dy in range(-margin, margin + 1))

    def put(self, shape, margin=1, left=0, right=0):
        """The shape somewhere with sea around it; tries a while."""
        spots = [(x, y, sign) for y, row in enumerate(shape) for x, sign in enumerate(row) if sign != " "]
        for _ in range(300):
            ox = self.draw.randint(1 + left, self.width - 2 - len(shape[0]) - right)
            oy = self.draw.randint(1, self.height - 1 - len(shape))
            if self.free([(x + ox, y + oy) for x, y, _ in spots], margin):
                for x, y, sign in spots:
                    self.cells[x + ox, y + oy] = sign
                return True
        return False

    def fill(self):
        draw, area = self.draw, self.width * self.height
        home = (2, draw.randint(self.height // 3, self.height * 2 // 3))
        self.cells[home] = "S"
        for _ in range(2 + self.number // 6):
            self.put(GATES, 1, 5)
        for _ in range(CHESTS[self.number]):
            if not self.put(CHEST, 1, 6):
                return None
        for _ in range(area // 42):
            self.put(turned(draw.choice(shapes()), draw), draw.choice((1, 1, 2)), 3)
        self.grow()
        for pair in range(1 + self.number // 7):
            for end in (0, 1):
                half = self.width // 2
                if not self.put([str(pair * 2 + end + 1)], 1, half if end else 3, 0 if end else half):
                    return None
        for sign in draw.choices("oociiccw", k=area // 40):
            self.put(["~" if sign == "w" else sign], 1)
        far = Land(self.rows()).distances()
        ends = [spot for spot in far if self.free([spot]) and spot[0] > self.width * .6]
        if not ends:
            return None
        self.cells[max(ends, key=lambda spot: (far[spot], spot))] = "B"
        return self.rows()

    def grow(self):
        """Meadows inside the islands, and what stands there."""
        land = {spot for spot, sign in self.cells.items() if sign == "."}
        inner = {spot for spot in land if all(n in land for n in around(spot))}
        meadows, beaches = GROWS[self.number]
        for spot in sorted(land):
            if spot in inner:
                self.cells[spot] = self.draw.choice(meadows) if self.draw.random() < .5 else "*"
            elif self.draw.random() < .12 and not any(self.cells[n] == BARRIER for n in around(spot)):
                self.cells[spot] = self.draw.choice(beaches)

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
