"""What the server keeps: players by section, mail, scores, and what was said in the chat. One SQLite file."""
import contextlib
import json
import logging
import sqlite3
import time
import unicodedata

log = logging.getLogger("server")

SCHEMA = """
create table if not exists account (user text primary key, key text not null);
create table if not exists section (user text, name text, body text not null, primary key (user, name));
create table if not exists mail (user text, id text, kind int, type text, count int, expires int, primary key (user, id));
create table if not exists taken (user text, id text, device text, primary key (user, id));
create table if not exists score (board int, user text, score int not null, primary key (board, user));
create table if not exists line (number integer primary key, text text not null);
create table if not exists ban (name text primary key, until int not null);
"""


# Characters that nobody sees, though their Unicode category isn't Cf.
UNSEEN = {*"\u034f\u115f\u1160\u2800\u3164\uffa0", *map(chr, range(0xfe00, 0xfe10))}


def visible(name):
    """A name as people read it. Ornate letters make no other name of it, nor do marks that only steer the text."""
    name = unicodedata.normalize("NFKC", name)
    return " ".join("".join(c for c in name if c not in UNSEEN and unicodedata.category(c) != "Cf").split())


def whole(text):
    """The text with a question mark for each half of a character, which nobody could read."""
    return text.encode(errors="replace").decode()


def uptime():
    """Seconds that nobody can set, and that go on while the machine sleeps: the game counts them, too."""
    return time.clock_gettime(time.CLOCK_BOOTTIME)


class Clock:
    """The server's time. Tests move it, or stop it and move it step by step."""

    def __init__(self):
        self.reset()

    def reset(self):
        self.base, self.since = time.time(), uptime()

    def now(self):
        return int(self.exact())

    def exact(self):
        return self.base + (0 if self.since is None else uptime() - self.since)

    def move(self, now=None, advance=0, stopped=None):
        running = self.since is not None if stopped is None else not stopped
        self.base = (self.exact() if now is None else now) + advance
        self.since = uptime() if running else None


def is_sound(db):
    """A file mixed from two moments, such as a backup beside the -wal of what it replaced, may look whole until somebody
    signs in: an index leads to other rows, or a long section ends in another one."""
    if db.execute("pragma integrity_check(1)").fetchone() != ("ok",):
        return False
    try:
        for (body,) in db.execute("select cast(body as blob) from section"):
            json.loads(body)
    except ValueError:
        return False
    return True


def opened(path):
    db = sqlite3.connect(path, isolation_level=None)
    try:
        db.create_function("visible", 1, visible, deterministic=True)
        # After a power cut this file must not be older than the game's own store on the same disk, or a price is paid for
        # nothing: so each commit is synced. Nor may it be younger, or a letter is gone that nobody has read: so each commit
        # lengthens the log, since the disk writes out earlier changes before it keeps a new length.
        db.executescript("pragma journal_mode=wal; pragma synchronous=full; pragma journal_size_limit=0;" + SCHEMA)
        if not any(is_sound(db) for _ in range(2)):
            # A disk that fails looks like damage, too: for a moment, or so that the file can't be read now.
            path.read_bytes()
            raise sqlite3.DatabaseError("damaged")
    except sqlite3.Error:
        db.close()
        raise
    return db


class Store:
    def __init__(self, path):
        """A damaged file is set aside. What the players' phones know of them goes on; the rest is lost."""
        try:
            self.db = opened(path)
        except sqlite3.OperationalError:
            raise  # it can't be read now, which says nothing of what is in it
        except sqlite3.DatabaseError:
            aside = path.with_suffix(".damaged" + path.suffix)
            for end in ("", "-wal", "-shm"):
                file = path.with_name(path.name + end)
                if file.exists():
                    file.replace(aside.with_name(aside.name + end))
            log.warning("The file of players was damaged. It is set aside as %s, and a new one begins.", aside)
            self.db = opened(path)
        # Half a character makes an answer unreadable as a whole. Some were saved before they were refused.
        for user, name, body in self.rows("select user, name, body from section where body glob '*\\ud[89a-f]*'"):
            text = json.dumps(json.loads(body), ensure_ascii=False)
            if text != whole(text):
                self.merge(user, name, json.loads(whole(text)))

    def rows(self, query, *values):
        return self.db.execute(query, values).fetchall()

    def run(self, query, *values):
        """Carries a statement out and tells how many rows it touched."""
        return self.db.execute(query, values).rowcount

    @contextlib.contextmanager
    def transaction(self):
        """with store.transaction(): all of it or nothing."""
        self.db.execute("begin immediate")
        try:
            yield
            self.db.execute("commit")
        finally:
            # A disk that fails may have taken all of it back already, or leave it open.
            if self.db.in_transaction:
                self.db.execute("rollback")

    def clear(self):
        for (table,) in self.rows("select name from sqlite_master where type = 'table'"):
            self.run(f"delete from {table}")

    # Players

    def key(self, user):
        """The login key that a player's requests must carry, or None."""
        found = self.rows("select key from account where user = ?", user)
        return found[0][0] if found else None

    def sections(self, user):
        return {name: json.loads(body) for name, body in self.rows("select name, body from section where user = ?", user)}

    def section(self, user, name):
        found = self.rows("select body from section where user = ? and name = ?", user, name)
        return json.loads(found[0][0]) if found else {}

    def merge(self, user, name, changes):
        body = merged(self.section(user, name), changes)
        self.run("replace into section values (?, ?, ?)", user, name, json.dumps(body))

    def named(self, section, member, name):
        """The players whose section holds that name, or one that looks like it."""
        path = "$." + member
        return [user for (user,) in self.rows(
            "select user from section where name = ? and visible(ifnull(json_extract(body, ?), '')) = ?",
            section, path, visible(name))]


def merged(old, changes):
    """Objects member by member, everything else replaced."""
    if not (isinstance(old, dict) and isinstance(changes, dict)):
        return changes
    return {**old, **{name: merged(old.get(name), value) for name, value in changes.items()}}
