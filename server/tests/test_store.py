import pathlib
import sys
import tempfile
import unittest

sys.path.insert(0, str(pathlib.Path(__file__).parent.parent))
from store import Store


class Stored(unittest.TestCase):
    def setUp(self):
        folder = tempfile.TemporaryDirectory(prefix="brontavel-store-")
        self.addCleanup(folder.cleanup)
        self.path = pathlib.Path(folder.name) / "players.sqlite"

    def play(self, *saves):
        """Keeps these texts of players, and gives what a crash would leave behind."""
        store = Store(self.path)
        for user, text in saves:
            store.merge(user, "player", {"text": text})
        left = {path: path.read_bytes() for path in self.path.parent.iterdir()}
        store.db.close()
        return left

    def test_a_file_mixed_from_two_moments_is_damaged(self):
        others = [("Ben", "b" * 3000), ("Eve", "e" * 3000), ("Pip", "p" * 3000)]
        for what, before, later, last in (
                ("an index leads to another row", [("Ana", "a" * 3000), *others], ("Ana", "A" * 3000), ("Ana", "A" * 3000)),
                ("a section ends in another", [("Ana", "a" * 5000), ("Ben", "b")], ("Ana", [1] * 2000), ("Ben", "B"))):
            self.play(*before)
            backup = self.path.read_bytes()
            self.play(later)
            crashed = self.play(last)
            for files, kept in ((crashed, {"text": later[1]}), ({**crashed, self.path: backup}, {})):
                for path, content in files.items():
                    path.write_bytes(content)
                store = Store(self.path)
                self.assertEqual(store.section("Ana", "player"), kept, what)
                store.db.close()

    def test_half_a_character_that_was_saved_harms_nobody(self):
        self.play(("Ana", "\ud800x"), ("Eve", ["\udc00", "\U0001f41f"]))
        store = Store(self.path)
        self.addCleanup(store.db.close)
        self.assertEqual(store.named("player", "text", "?x"), ["Ana"])
        self.assertEqual(store.section("Eve", "player"), {"text": ["?", "\U0001f41f"]})
