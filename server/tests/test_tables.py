"""The tables against what the game's code expects of them, and against what players can reach."""
import json
import pathlib
import re
import shutil
import sys
import tempfile
import unittest
import unittest.mock

sys.path.insert(0, str(pathlib.Path(__file__).parent.parent))
import game
import store
import tables

tables.renew()
TABLES = tables.now.download
EFFECTS, PET_EFFECTS, PRODUCTION = tables.EFFECTS, tables.PET_EFFECTS, tables.PRODUCTION


def effects(texts):
    return [part.split(":") for text in texts for part in text.split("|")]


class Tables(unittest.TestCase):
    def test_no_record_is_lost(self):
        """Players own them: there may be more, never fewer."""
        counts = {"equip_hair": 36, "equip_costume": 36, "equip_pole": 22, "equip_vehicle": 18, "equip_bait": 20, "equip_wing": 15, "equip_ship": 20}
        counts |= {"dachievement": 108, "dpet": 4, "dtreasure": 53, "dmedal": 5, "dmap": 18, "dnshop": 44, "dbuild": 33}
        for name, count in counts.items():
            self.assertGreaterEqual(len((TABLES | TABLES["dequip"])[name]), count, name)
        for items in TABLES["dequip"].values():
            self.assertEqual([int(name.split("_")[-1]) for name in items], list(range(1, len(items) + 1)))

    def test_nothing_stands_twice(self):
        """The later line would count in place of the earlier one."""
        for file in ("castle.txt", "companions.txt", "equip.txt", "goals.txt", "maps.txt", "shop.txt"):
            names = list(tables.each(file, lambda name, *_: name))
            self.assertCountEqual(names, set(names), file)

    def test_numbers_fit_the_game(self):
        def look(value, path):
            if isinstance(value, dict):
                for name, inner in value.items():
                    look(inner, f"{path}.{name}")
            elif isinstance(value, list):
                for inner in value:
                    look(inner, path)
            elif isinstance(value, int):
                self.assertTrue(-7 <= value < 2**31, path)
        look(TABLES, "")
        self.assertTrue(0 < tables.now.version < 2**31)

    def test_goals_rise(self):
        for name, record in TABLES["dachievement"].items():
            goals = record["Max"]
            self.assertEqual(goals, sorted(set(goals)), name)
            if re.match("Normal|Rare|Boss|Special", name):
                self.assertEqual(len(goals), 10, name + ": the book counts ten levels")

    def test_effects_are_known_and_levels_complete(self):
        for table, known in (("dpet", EFFECTS | PET_EFFECTS), ("dtreasure", EFFECTS), ("dmedal", EFFECTS)):
            for name, record in TABLES[table].items():
                self.assertEqual(len(record["NCnt"]), len(record["Op"]), name)
                self.assertEqual(len(record["NMoney"]), len(record["Op"]), name)
                self.assertLessEqual({key for key, _ in effects(record["Op"])}, known, name)
        for name, building in TABLES["dbuild"].items():
            keys = {key for key, _ in effects(building["Op"])}
            self.assertLessEqual(keys, EFFECTS | PRODUCTION, name)
            self.assertEqual(len(building["Up"]), len(building["Op"]), name)
            self.assertEqual(building["t"] > 0, bool(keys & PRODUCTION), name + ": only production takes hours")
        for items in TABLES["dequip"].values():
            self.assertLessEqual({key for key, _ in effects(item["Op"] for item in items.values())}, EFFECTS)

    def test_bonuses_stay_in_bounds_when_everything_is_owned(self):
        total = {}
        owned = [item["Op"] for items in TABLES["dequip"].values() for item in items.values()]
        owned += [record["Op"][-1] for table in ("dpet", "dtreasure", "dmedal") for record in TABLES[table].values()]
        for key, value in effects(owned):
            total[key] = total.get(key, 0) + int(value)
        for key, most in {"af_rate": 25, "af_regen": 90, "af_cool": 2, "ct_net": 25, "net": 10, "regen": 100, "addtime": 120}.items():
            self.assertLessEqual(total.get(key, 0), most, key)
        self.assertFalse({"dia", "combo", "dp_dia"} & set(total), "the game only shows these")

    def test_everything_is_felt(self):
        """Without a guild's crew nobody at the dock runs out of bait, few stay away until a bowl is full of gold, time ends no
        trip on the way, and fixed health is nothing to a strong player: such effects never stand alone."""
        hardly_felt = {"af_limit", "af_regen", "aq_gold", "addtime", "abshp", "absatk"}
        for goods in (*TABLES["dequip"].values(), TABLES["dtreasure"], TABLES["dmedal"], TABLES["dbuild"]):
            for name, one in goods.items():
                keys = {key for key, _ in effects([one["Op"]] if isinstance(one["Op"], str) else one["Op"])}
                for_beginners = keys <= {"abshp", "absatk"} and re.fullmatch(r"none|lv:\d", str(one.get("l")))
                self.assertTrue(keys - hardly_felt or for_beginners, name)

    def test_each_level_of_what_produces_pays_for_itself(self):
        for name, building in TABLES["dbuild"].items():
            made = [int(value) for _, value in effects(building["Op"])] if building["t"] else []
            for price, before, after in zip(building["Up"], [0, *made], made):
                a_day = (after - before) * 24 / building["t"]
                self.assertLess(int(price.split(":")[1]) / a_day, 100, f"{name}: days until the level has paid")

    def test_what_can_be_bought_can_be_reached(self):
        for kind, items in TABLES["dequip"].items():
            by_map = kind in ("equip_vehicle", "equip_ship")
            money = {"gold", "dia", "TStone", "gmedal", "gacha"} | (
                {"mix"} if kind == "equip_ship" else set() if kind in ("equip_vehicle", "equip_wing") else {"dstone", "inapp"})
            for name, item in items.items():
                self.assertIn(item["t"], money, name)
                self.assertLessEqual(item["l"], 17 if by_map else 200, name)
                priced = item["t"] in ("gold", "dia", "TStone", "dstone", "gmedal") and not name.endswith("_1")
                self.assertEqual(item["m"] > 0, priced, name)
        self.assertNotIn("gacha", {ship["t"] for ship in TABLES["dequip"]["equip_ship"].values()}, "boxes hold no ships")

    def test_the_seas_grow_with_those_who_sail_them(self):
        seas = [TABLES["dmap"][f"Map{n}"] for n in range(1, 18)]
        for n, sea in enumerate(seas, 1):
            # What the level alone gives: from the second ten on, each ten levels add ten more to every level.
            tens, ones = divmod(10 * n - 6, 10)
            attack = 10 * (tens + 1) * (ones + 1) + 140 + 50 * tens * (tens + 1)
            self.assertTrue(12 < sea["bhp"] / attack < 40, f"the game calls sea {n} fit for level {10 * n - 5}: one good duel")
        for member in ("l", "d", "bhp", "bwf"):
            values = [sea[member] for sea in seas]
            self.assertEqual(values, sorted(values), member)
        for sea in seas:
            self.assertTrue(sea["nf"] and sea["rf"] and sea["bf"])
            fish = [name for name in sea["nf"] + sea["rf"] + sea["bf"] + sea["sf"] if name != "No"]
            self.assertLessEqual(set(fish), set(TABLES["dachievement"]), "every fish has its page in the book")
        self.assertLess(len(json.dumps(TABLES)), 100_000)


class Changed(unittest.TestCase):
    """A copy of the tables that somebody edits."""

    def setUp(self):
        folder = tempfile.TemporaryDirectory()
        self.addCleanup(folder.cleanup)
        self.folder = pathlib.Path(folder.name) / "tables"
        shutil.copytree(tables.FOLDER, self.folder)
        for name, value in (("FOLDER", self.folder), ("now", None)):
            patch = unittest.mock.patch.object(tables, name, value)
            patch.start()
            self.addCleanup(patch.stop)

    def add(self, name, line):
        """It counts in place of an earlier one about the same. Returns its number."""
        path = self.folder / name
        lines = [*path.read_text("utf-8").splitlines(), line]
        path.write_text("\n".join(lines) + "\n", "utf-8")
        return len(lines)

    def test_a_mistake_is_told_with_its_place(self):
        for name, line, said in (
                ("shop.txt", "g_rare  dai  250  -  hot", "no currency 'dai'"),
                ("shop.txt", "p_navy  money  7  once 1  hot", "no price tier 7"),
                ("shop.txt", "g_rare dia  250  -  hot", "4 columns in place of: product, paid_in, price, limit, badge"),
                ("maps.txt", "2  1  1  500  9  99 1  1  No  No", "no fish 'Normal_99'"),
                ("maps.txt", "2  1  1  500  9  4 3 2 1  1  No  No", "no more than 3 normal fish"),
                ("maps.txt", "2  1  1  500  9  2 1  1  No  Can Sliper", "no trash 'Sliper'"),
                ("companions.txt", "treasure Normal_1  Normal  abshq:3+3", "no effect 'abshq'"),
                ("castle.txt", "Castle  5x5_1  300  1  mop:5  20  gold 5000 x1.45  0  all:1+1", "nothing can need 'mop:5'"),
                ("castle.txt", "Pond  2x3_1  160  2  c:2  5  gold 10000 x1.8  0  gold:3+3", "'2x3_1' is no picture like 2x2_3"),
                ("equip.txt", "Hair_8  dias  160  19  score:2", "no currency 'dias'"),
                ("letters.txt", "1  1  nets  5", "no gift 'nets'"),
                ("goals.txt", "Attend  1 7 3 14", "the goals don't rise")):
            with self.subTest(said):
                right = (self.folder / name).read_bytes()
                number = self.add(name, line)
                with self.assertRaises(tables.Mistake) as told:
                    tables.renew()
                self.assertTrue(str(told.exception).startswith(f"tables/{name}, line {number}: "), told.exception)
                self.assertIn(said, str(told.exception))
                (self.folder / name).write_bytes(right)

    def test_a_changed_price_counts_at_once_and_a_mistake_changes_nothing(self):
        tables.renew()
        before = tables.now.version
        self.add("shop.txt", "g_rare  dia  12345  -  hot")
        tables.renew()
        self.assertEqual(tables.now.download["dnshop"]["g_rare"]["ma"], 12345)
        self.assertNotEqual(tables.now.version, before)
        self.add("shop.txt", "g_rare  dai  250  -  hot")
        with self.assertLogs("server", "ERROR"):
            tables.renew()
        self.assertEqual(tables.now.download["dnshop"]["g_rare"]["ma"], 12345)

    def test_a_new_building_is_there_for_who_played_before(self):
        play = game.Game(store.Store(":memory:"), store.Clock())
        play.make_player("phone-1", "Ana", 2)
        self.add("castle.txt", "Lighthouse  2x2_10  235  2  none  3  gold 9000 x2  0  hp:1+1")
        tables.renew()
        self.assertEqual(play.sections("phone-1")["build"]["Lighthouse"], play.sections("phone-1")["build"]["Pond"])
