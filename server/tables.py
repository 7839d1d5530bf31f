"""The balance tables: reads the text files in tables/ and gives them the shape that the game downloads.

Tuning happens in those files alone. The version follows from their content, so devices fetch a changed table by themselves.
A line that can't be meant is refused with its file and number, at the start and whenever the files have changed.
"""
import inspect
import json
import logging
import pathlib
import re
import zlib

FOLDER = pathlib.Path(__file__).parent / "tables"

PURSES = {"gold", "dia", "tstone", "gmedal", "mileage"}
TIERS = 1, 2, 3, 5, 10, 15, 20, 50, 60  # of the phones' stores, in dollars, but 60 is $99.99
LIMITS = "-", "once", "day", "week", "month", "daily", "free_normal", "free_rare"
BADGES = {"-": 0, "hot": 1, "sale": 2, "open": 3}
PAID_WITH = {"gold", "dia", "TStone", "dstone", "gmedal", "gacha", "inapp", "mix"}
GIFTS = """gold dia heart tstone dstone mileage gmedal net chat ship spirit nbox tbox rbox mbox p_gold30d p_dia30d p_ifuwant
    p_tresure p_pet p_fish c_nickname c_gender p_navy c_buffgold c_buffmove""".split()

EFFECTS = set("""none kraken_d abshp absatk all hp atk score gold dia recovery luck speed range addtime combo regen net ct_net
    bs_limit aq_gold aq_limit af_rate af_cool af_limit af_regen dp_dia dp_tovel box_rate""".split())
PET_EFFECTS = {"petdrop", "petgen", "pethp", "petauto"}
PRODUCTION = {"gph", "dph", "tvph", "dsph"}

SPECIALS = ("Blowfish", "Octopus", "Robot", "Villain", "Goldbat", "Squid")
TRASH = ("Can", "Slipper", "Banana", "Apple", "Fishbone", "Beer", "Snackpack")
MOST_NORMAL = 3  # the game has odds for no more
RIDDEN = ("Vehicle_A_8", "Vehicle_A_10", "Vehicle_A_13")
# The best of the crowd behind the named players; each of it has a little less of everything than the one before.
CROWD_BEST = {1: 900_000, 2: 145, 3: 15, 4: 75_000, 5: 850}
# How high a ship floats, so that its water line meets the sea's: 371 and half its picture.
SHIP_HEIGHTS = (188, 193, 198, 204, 209, 215, 220, 225, 230, 235, 240, 245, 250, 254, 259, 264, 268, 272, 276, 280)

log = logging.getLogger("server")


class Mistake(Exception):
    """Says in which line what is wrong."""


def each(name, read):
    """What read makes of each line. It is given the columns, which stand two or more blanks apart; # begins a remark."""
    for number, line in enumerate((FOLDER / name).read_text("utf-8").splitlines(), 1):
        if not line.strip() or line.startswith("#"):
            continue
        columns = re.split(r"  +", line.strip())
        try:
            try:
                inspect.signature(read).bind(*columns)
            except TypeError:
                wanted = ", ".join(inspect.signature(read).parameters)
                raise ValueError(f"{len(columns)} columns in place of: {wanted}. Two blanks or more stand between columns")
            yield read(*columns)
        except ValueError as wrong:
            raise Mistake(f"tables/{name}, line {number}: {wrong}") from None


def known(what, name, names):
    if name not in names:
        raise ValueError(f"there is no {what} {name!r}")
    return name


def numbers(text):
    return [int(number) for number in text.split()]


def by_level(effects, levels, names):
    """'atk:3+2|luck:1+1' over two levels is ['atk:3|luck:1', 'atk:5|luck:2']."""
    parts = []
    for effect in effects.split("|"):
        part = re.fullmatch(r"(\w+):(\d+)\+(\d+)", effect)
        if not part:
            raise ValueError(f"{effect!r} is no effect like atk:3+2")
        parts.append((known("effect", part[1], names), int(part[2]), int(part[3])))
    return ["|".join(f"{key}:{first + level * step}" for key, first, step in parts) for level in range(levels)]


def goals():
    table = {}

    def read(names, thresholds):
        if numbers(thresholds) != sorted(set(numbers(thresholds))):
            raise ValueError("the goals don't rise")
        for name in names.split():
            span = re.fullmatch(r"(\w+_)(\d+)-(\d+)", name)
            members = [f"{span[1]}{n}" for n in range(int(span[2]), int(span[3]) + 1)] if span else [name]
            table.update((member, {"Max": numbers(thresholds)}) for member in members)

    list(each("goals.txt", read))
    return table


def companions():
    ranks, tables = {}, {"pet": {}, "treasure": {}, "medal": {}}

    def read(name, second, third):
        kind, _, name = name.partition(" ")
        if kind == "rank":
            pieces, prices = numbers(second), numbers(third)
            if len(pieces) != len(prices):
                raise ValueError(f"{len(pieces)} levels have pieces, {len(prices)} a price")
            ranks[name] = pieces, prices
        else:
            pieces, prices = ranks[known("rank", second, ranks)]
            effects = by_level(third, len(pieces), EFFECTS | PET_EFFECTS if kind == "pet" else EFFECTS)
            tables[known("kind", kind, tables)][name] = {"NCnt": pieces, "NMoney": prices, "Op": effects}

    list(each("companions.txt", read))
    return tables


def place(name):
    """1 for a vehicle that is ridden; the height of a ship."""
    kind, number = name.split("_")[0], int(name.split("_")[-1])
    return 371 + SHIP_HEIGHTS[number - 1] // 2 if kind == "Ship" else int(name in RIDDEN)


def equipment():
    table = {}

    def read(name, paid_in, price, needs, effect):
        for one in effect.split("|"):
            known("effect", one.partition(":")[0], EFFECTS)
        item = {"t": known("currency", paid_in, PAID_WITH), "m": int(price), "l": int(needs), "y": place(name), "Op": effect}
        table.setdefault("equip_" + name.split("_")[0].lower(), {})[name] = item

    list(each("equip.txt", read))
    return table


def seas(species):
    """species: all that have a page in the fish book."""
    def swimmers(kind, names):
        return [known("fish", f"{kind}_{name}", species) for name in names.split()]

    def read(number, worth, drain, boss, wait, normal, rare, special, trash):
        if len(normal.split()) > MOST_NORMAL:
            raise ValueError(f"no more than {MOST_NORMAL} normal fish swim in a sea")
        return "Map" + number, {
            "f": f"TileMap/Map_{number}.tmx", "l": float(worth), "d": float(drain), "bhp": int(boss), "bwf": int(wait),
            "bf": swimmers("Boss", number if number != "0" else "1"),
            "nf": swimmers("Normal", normal), "rf": swimmers("Rare", rare),
            "sf": [name if name == "No" else "Special_" + known("fish", name, SPECIALS) for name in special.split()],
            "tf": [name if name == "No" else "Trash_" + known("trash", name, TRASH) for name in trash.split()]}

    return dict(each("maps.txt", read))


def shop():
    def read(product, paid_in, price, limit, badge):
        amount = int(price)
        if paid_in == "money":
            known("price tier", amount, TIERS)
        kind, _, count = limit.partition(" ")
        return product, {"mt": known("currency", paid_in, PURSES | {"money"}), "ma": amount,
                         "lt": known("limit", kind, LIMITS).strip("-"), "lc": int(count or 0),
                         "f": BADGES[known("badge", badge, BADGES)]}

    return dict(each("shop.txt", read))


def castle():
    def read(name, picture, height, copies, needs, levels, price, hours, effects):
        frame = re.fullmatch(r"([1-5])x\1_([1-9]\d*)", picture)
        if not frame:
            raise ValueError(f"{picture!r} is no picture like 2x2_3")
        if not re.fullmatch(r"none|(lv|map|c):\d+", needs):
            raise ValueError(f"nothing can need {needs!r}")
        currency, first, growth = price.replace("x", "").split()
        known("currency", currency, PURSES | {"dstone"})
        return name, {
            "Mx": int(copies), "Sz": int(frame[1]), "l": needs, "t": float(hours), "ix": int(frame[2]), "h": int(height),
            "Up": [f"{currency}:{rounded(int(first) * float(growth) ** level)}" for level in range(int(levels))],
            "Op": by_level(effects, int(levels), EFFECTS | PRODUCTION)}

    return dict(each("castle.txt", read))


def rounded(price):
    """Two leading digits, so that prices read well: 7612 is 7600."""
    unit = 10 ** max(0, len(str(int(price))) - 2)
    return int(price / unit + 0.5) * unit


def letters():
    """The post of each day of a stay: what kind of letter, what is in it, and for whom."""
    def read(day, kind, gift, count, board="0"):
        if kind != "season" and not 1 <= int(kind) <= 16:
            raise ValueError(f"there is no letter of kind {kind}")
        return int(day), kind, known("gift", gift, GIFTS), int(count), int(board)

    return list(each("letters.txt", read))


def others():
    """The other players on the boards, by name: their score on each, and their look as six numbers."""
    def rival(name, fishing, level, sea, fish, bosses, kraken, fame, look):
        scores = fishing, level, sea, fish, bosses, kraken, fame
        return name, (dict(zip((1, 2, 3, 4, 5, 6, 10), map(int, scores))), numbers(look))

    def follower(name):
        place = len(crowd)
        crowd[name] = {board: max(1, int(best * 0.96 ** place)) for board, best in CROWD_BEST.items()}, [1 + place % 2] * 6

    crowd = {}
    list(each("crowd.txt", follower))
    return dict(each("others.txt", rival)) | crowd


class Tables:
    """All of them, as they were at one moment."""

    def __init__(self):
        self.stamps = stamps()
        kinds, pages = companions(), goals()
        self.download = {
            "dachievement": pages, "dpet": kinds["pet"], "dtreasure": kinds["treasure"], "dmedal": kinds["medal"],
            "dequip": equipment(), "dmap": seas(pages), "dnshop": shop(), "dbuild": castle()}
        self.version = zlib.crc32(json.dumps(self.download).encode()) % 0x7fffffff + 1
        self.letters, self.others = letters(), others()
        self.games = list(each("games.txt", lambda picture, english, korean: (picture, english, korean)))


def stamps():
    return {path: path.stat().st_mtime_ns for path in FOLDER.glob("*.txt")}


now = None


def renew():
    """Reads them again when a file has changed. While there is a mistake in one, all go on as they were."""
    global now
    if now and now.stamps == stamps():
        return
    try:
        now = Tables()
    except Mistake as mistake:
        if not now:
            raise
        log.error("%s. The tables stay as they were", mistake)
