"""What a chart says: where one can sail, what lies there, and whether the land is worth the trip."""
from collections import deque

DEEP, SEA, BARRIER = "#", "~", "="
CHESTS = (0, 0, 1, 2, 2, 3, 3, 4, 4, 4, 4, 5, 5, 5, 5, 5, 5, 5)  # by land; the land chooser counts with the same
SIGHT = 3  # tiles around the boat that lose their fog, but for the square's corners

# The tutorial sails there before anybody has learnt about fog.
CLEAR_LANE = {0: [(x, 4) for x in range(3, 10)]}

# What stands in the water and blocks the way, one cell each.
OBSTACLES = {"o": "rock", "c": "reef", "i": "palm-island"}


def around(spot):
    x, y = spot
    return [(x + dx, y + dy) for dx in (-1, 0, 1) for dy in (-1, 0, 1) if dx or dy]


def in_sight(spot):
    x, y = spot
    reach = range(-SIGHT, SIGHT + 1)
    return [(x + dx, y + dy) for dx in reach for dy in reach if abs(dx) + abs(dy) <= SIGHT + 2]


class Land:
    def __init__(self, rows):
        self.rows, self.width, self.height = rows, len(rows[0]), len(rows)
        if any(len(row) != self.width for row in rows):
            raise SystemExit("a chart's rows have to be equally long")
        self.signs = {(x, y): sign for y, row in enumerate(rows) for x, sign in enumerate(row)}

    def where(self, sign):
        return [spot for spot, s in self.signs.items() if s == sign]

    def water(self, spot):
        """Where a boat floats, barriers included."""
        sign = self.signs.get(spot, DEEP)
        return sign in (SEA, BARRIER, "S", "B") or sign.isdigit()

    def deep(self, spot):
        return self.signs.get(spot, DEEP) == DEEP

    def ground(self, spot):
        return not self.deep(spot) and not self.water(spot) and self.signs[spot] not in OBSTACLES

    def meadow(self, spot):
        """Things stand on the ground that surrounds them."""
        sign = self.signs.get(spot, DEEP)
        if sign in ".T" or not self.ground(spot):
            return False
        x, y = spot
        sides = [(x + 1, y), (x - 1, y), (x, y + 1), (x, y - 1)]
        return sign == "*" or sum(self.ground(s) for s in sides) == 4

    def shallow(self, spot):
        return self.ground(spot) or not self.deep(spot) and any(self.ground(n) for n in around(spot))

    def distances(self, cleared=False):
        """Steps from the start to every cell that can be reached, portals included."""
        open_water = {s for s in self.signs if self.water(s) and (cleared or self.signs[s] != BARRIER)}
        portals = {self.signs[s]: s for s in self.signs if self.signs[s].isdigit()}
        found = {self.where("S")[0]: 0}
        queue = deque(found)
        while queue:
            x, y = spot = queue.popleft()
            ways = [n for n in around(spot) if n in open_water and ((n[0], y) in open_water or (x, n[1]) in open_water)]
            sign = self.signs[spot]
            if sign.isdigit():
                other = str(int(sign) + 1 if int(sign) % 2 else int(sign) - 1)
                ways += [portals[other]] if other in portals else []
            for way in ways:
                if way not in found:
                    found[way] = found[spot] + 1
                    queue.append(way)
        return found

    def covered(self, spot):
        """Corners that lie below the screen's buttons however far the map is scrolled: nothing to look for there."""
        x, y = spot
        return y >= self.height - 2 and (x >= self.width - 4 or x < 2)

    def fog(self, number):
        """All that can be seen from a boat in land `number`, but what is in sight at the start."""
        seen = {s for spot in self.distances(True) for s in in_sight(spot) if s in self.signs}
        lane = {n for spot in CLEAR_LANE.get(number, ()) for n in around(spot)}
        return seen - lane - set(in_sight(self.where("S")[0]))

    def faults(self, number):
        """Why nobody would like to sail in land `number`; empty if all is well."""
        if len(self.where("S")) != 1 or len(self.where("B")) != (number > 0):
            return ["one start (S) and one boss (B), please; land 0 has none"]
        found, reach, later = [], self.distances(), self.distances(cleared=True)
        found += ["the boss can't be reached" for spot in self.where("B") if spot not in reach]
        if len(self.where("T")) != CHESTS[number]:
            found.append(f"{len(self.where('T'))} chests instead of {CHESTS[number]}")
        found += [f"no way to the chest at {spot}" for spot in self.where("T") if not any(n in reach for n in around(spot))]
        found += [f"no way to portal {self.signs[spot]}" for spot in self.signs if self.signs[spot].isdigit() and spot not in reach]
        found += [f"{self.signs[spot]} lies behind the buttons" for spot in self.signs if self.covered(spot) and (self.signs[spot] in "SBT" or self.signs[spot].isdigit())]
        lost = [s for s in self.signs if self.water(s) and s not in later]
        if lost:
            found.append(f"water that nobody can reach: {lost[:5]}")
        edge = [s for s in self.signs if (s[0] in (0, self.width - 1) or s[1] in (0, self.height - 1)) and not self.deep(s)]
        if edge:
            found.append(f"the open sea (#) has to surround the land: {edge[:5]}")
        return found
