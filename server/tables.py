"""The balance tables: reads the text files in tables/ and gives them the shape that the game downloads.

Tuning happens in those files alone. VERSION follows from their content, so devices fetch a changed table by themselves.
"""
import json
import pathlib
import re
import zlib

FOLDER = pathlib.Path(__file__).parent / "tables"
SPECIALS = ("Blowfish", "Octopus", "Robot", "Villain", "Goldbat", "Squid")
RIDDEN = ("Vehicle_A_8", "Vehicle_A_10", "Vehicle_A_13")
# How high a ship floats, so that its water line meets the sea's: 371 and half its picture.
SHIP_HEIGHTS = (188, 193, 198, 204, 209, 215, 220, 225, 230, 235, 240, 245, 250, 254, 259, 264, 268, 272, 276, 280)
BADGES = {"hot": 1, "sale": 2, "open": 3}


def rows(name):
    """The columns of each line, which stand two or more blanks apart; # begins a remark."""
    for line in (FOLDER / name).read_text("utf-8").splitlines():
        if line.strip() and not line.startswith("#"):
            yield re.split(r"  +", line.strip())


def by_level(effects, levels):
    """'atk:3+2|luck:1+1' over two levels is ['atk:3|luck:1', 'atk:5|luck:2']."""
    parts = [re.fullmatch(r"(\w+):(\d+)\+(\d+)", part).groups() for part in effects.split("|")]
    return ["|".join(f"{key}:{int(first) + level * int(step)}" for key, first, step in parts) for level in range(levels)]


def goals():
    table = {}
    for names, thresholds in rows("goals.txt"):
        for name in names.split():
            span = re.fullmatch(r"(\w+_)(\d+)-(\d+)", name)
            members = [f"{span[1]}{n}" for n in range(int(span[2]), int(span[3]) + 1)] if span else [name]
            table.update((member, {"Max": numbers(thresholds)}) for member in members)
    return table


def numbers(text):
    return [int(number) for number in text.split()]


def companions():
    ranks, tables = {}, {"pet": {}, "treasure": {}, "medal": {}}
    for kind, *columns in (re.split(r" +", columns[0], 1) + columns[1:] for columns in rows("companions.txt")):
        if kind == "rank":
            name, pieces, prices = columns
            ranks[name] = numbers(pieces), numbers(prices)
        else:
            name, rank, effects = columns
            pieces, prices = ranks[rank]
            tables[kind][name] = {"NCnt": pieces, "NMoney": prices, "Op": by_level(effects, len(pieces))}
    return tables


def place(name):
    """1 for a vehicle that is ridden; the height of a ship."""
    kind, number = name.split("_")[0], int(name.split("_")[-1])
    return 371 + SHIP_HEIGHTS[number - 1] // 2 if kind == "Ship" else int(name in RIDDEN)


def equipment():
    table = {}
    for line in rows("equip.txt"):
        name, paid, price, needs, effect = " ".join(line).split()
        item = {"t": paid, "m": int(price), "l": int(needs), "y": place(name), "Op": effect}
        table.setdefault("equip_" + name.split("_")[0].lower(), {})[name] = item
    return table


def seas():
    table = {}
    for number, worth, drain, boss, wait, normal, rare, special, trash in rows("maps.txt"):
        table["Map" + number] = {
            "f": f"TileMap/Map_{number}.tmx", "l": float(worth), "d": float(drain), "bhp": int(boss), "bwf": int(wait),
            "bf": ["Boss_" + (number if number != "0" else "1")],
            "nf": ["Normal_" + species for species in normal.split()],
            "rf": ["Rare_" + rare],
            "sf": [name if name == "No" else "Special_" + name for name in special.split()],
            "tf": [name if name == "No" else "Trash_" + name for name in trash.split()]}
    return table


def shop():
    table = {}
    for key, paid, price, limit, badge in rows("shop.txt"):
        kind, _, count = limit.partition(" ")
        table[key] = {"mt": paid, "ma": int(price), "lt": kind.strip("-"), "lc": int(count or 0), "f": BADGES.get(badge, 0)}
    return table


def castle():
    table, pictures = {}, {}
    for name, size, height, copies, needs, levels, price, hours, effects in rows("castle.txt"):
        currency, first, growth = price.replace("x", "").split()
        pictures[size] = pictures.get(size, 0) + 1
        table[name] = {
            "Mx": int(copies), "Sz": int(size), "l": needs, "t": float(hours), "ix": pictures[size], "h": int(height),
            "Up": [f"{currency}:{rounded(int(first) * float(growth) ** level)}" for level in range(int(levels))],
            "Op": by_level(effects, int(levels))}
    return table


def rounded(price):
    """Two leading digits, so that prices read well: 7612 is 7600."""
    unit = 10 ** max(0, len(str(int(price))) - 2)
    return int(price / unit + 0.5) * unit


def load():
    kinds = companions()
    return {"dachievement": goals(), "dpet": kinds["pet"], "dtreasure": kinds["treasure"], "dmedal": kinds["medal"],
            "dequip": equipment(), "dmap": seas(), "dnshop": shop(), "dbuild": castle()}


TABLES = load()
VERSION = zlib.crc32(json.dumps(TABLES).encode()) % 0x7fffffff + 1
