"""The game's requests: each one checked against its shape, carried out whole or not at all, and answered."""
import hashlib
import json
import random
import secrets
import time
import types

import tables
from store import merged, visible, whole

DAY = 86400
GREETING, BOUGHT, AGES = 7, 3650, 36500  # days that letters wait
LONGEST_NAME = 20  # letters; the game lets nobody type as many, and all others have to read them
FIRST_DAY = 1767225600  # of 2026: the game is no older
NOTHING = -555  # the client shows an empty list
UNREADABLE = -1
OTHER_LOGIN = -777  # the client says that the player is signed in elsewhere, and ends
UNKNOWN = -333  # the client ends and keeps what it knows of her: it may be all that is left

KINDS = ("hair", "costume", "pole", "vehicle", "ship", "bait", "wing")
WORN = 2  # among what she has of a kind
LOGIN_SECTIONS = ("player", "dailygift", "bowl", "achievement", "pet", "treasure", "medal", "build", "worldboss",
                  "dailyreward", "guild")

# Shapes: a type, a list of one shape, or an object with the shapes of its members.
HEADER = {"user_id": str, "times": int, "device_id": str, "os_type": str, "new_os_type": str, "locale": str,
          "app_version": int}
PLAY_TIME = {"DPlayTime": int, "DLastTime": int, "BGold": int, "BMove": int}
FRAME = {"request_type": str, "setplayer": bool, **HEADER, "sso_key": str, **PLAY_TIME}

PATH = {"time": int, "totaltime": int, "move": bool, "pathx": [int], "pathy": [int]}
SEA = {"map_clear": int, "map_treasure": int, "spot": int, "map_boss": str, "cloud": str, "map_pos": {"x": int, "y": int},
       "celebrate": bool}
LOOK = dict.fromkeys("ghbwpv", int)
CREW = [{"grade": int, "level": int, "name": str, "score": int, "hired": bool, "gender": int, "hair": int, "body": int,
         "wing": int, "pole": int, "vehicle": int}]


def per_record(table, shape, **more):
    """One object for each record of a balance table, as the tables are when a save comes."""
    return lambda: {**dict.fromkeys(tables.now.download[table], shape), **more}


COUNTED = {"Lv": int, "Cnt": int}

# Saves: the section that takes the members, and their shapes. A save may carry any of them.
SAVES = {
    "SAVE_USER_DATA": ("player", {**dict.fromkeys((
        "level", "gold", "mileage", "tovel", "dark", "gmedal", "dia", "heart", "heart_timer", "ad_timer", "ad_count",
        "spend", "vip"), int), "itemcount": [int], "given": [str]}),
    "SAVE_EQUIP_DATA": ("player", {kind: [int] for kind in KINDS}),
    "SAVE_TILE_DATA": ("player", {**PATH, "speed": int, "map": int, "lastedmap": int,
                                  "mapinfo": per_record("dmap", SEA, MapDate=int)}),
    "SAVE_SHOP_DATA": ("player", {"shopinfo": per_record("dnshop", {"c": int, "d": int})}),
    "SAVE_VIP_DATA": ("player", {"vip": int}),
    "SAVE_ACHIEVE_DATA": ("achievement", per_record("dachievement", {"Count": int, "Reward": int})),
    "SAVE_PET_DATA": ("pet", per_record("dpet", COUNTED)),
    "SAVE_TREASURE_DATA": ("treasure", per_record("dtreasure", COUNTED)),
    "SAVE_MEDAL_DATA": ("medal", per_record("dmedal", COUNTED)),
    "SAVE_BUILD_DATA": ("build", per_record(
        "dbuild", {"Lv": int, "Set": [int], "IX": [int], "IY": [int], "Time": [int]}, Tiled={**PATH, "cloud": int})),
    "SAVE_BOWL_DATA": ("bowl", dict.fromkeys(
        ("bowl1", "bowl2", "bowl3", "bowl4"), {"fish": [str], "time": [int], "savegold": int, "level": int})),
    "SAVE_GUILD_DATA": ("guild", {"make": bool, "name": str, "emblem": int, "level": int, "score": int, "date": str,
                                  "skill": [int], "members": CREW, "recruits": CREW}),
    "SAVE_WORLDBOSS": ("worldboss", {"level": int, "hp": int, "paid": int}),
    "SAVE_DAILYREWARD": ("dailyreward", {"MCount": int, "MDate": int, "DCount": int}),
}


def records(section):
    """The members of a section that any of the saves may carry."""
    return lambda: {name: shape for own, members in SAVES.values() if own == section for name, shape in settled(members).items()}


# The rest of what belongs together, by section.
FRAME["also"] = {section: records(section) for section in LOGIN_SECTIONS}
FRAME["also"]["dailyreward"] = lambda: {**SAVES["SAVE_DAILYREWARD"][1], **PLAY_TIME}

# Boards that nobody writes: they follow from what the players saved.
DERIVED = {2: ("player", "$.level"), 3: ("player", "$.lastedmap"), 4: ("achievement", "$.FishCount.Count"),
           5: ("achievement", "$.BossCount.Count")}
# The kraken's groups have the boards from here on, and a round of scores each day.
GROUPS, ROUND = 100, 1000
SEASONS = 16, 16, 8, 8, 8, 9, 9, 9, 10, 10, 10, 16  # the greetings from January on


class Refused(Exception):
    def __init__(self, code, reason):
        super().__init__(reason)
        self.code = code


def settled(shape):
    """One that follows a table is asked anew each time."""
    return shape() if isinstance(shape, types.FunctionType) else shape


def check(value, shape, name="request"):
    shape = settled(shape)
    if isinstance(shape, dict) and isinstance(value, dict):
        for member, inner in value.items():
            if member not in shape:
                raise Refused(UNREADABLE, f"{name} has no member {whole(member)}")
            check(inner, shape[member], member)
    elif isinstance(shape, list) and isinstance(value, list):
        for inner in value:
            check(inner, shape[0], name)
    elif type(value) is not shape or shape is int and not -2**63 <= value < 2**63:
        raise Refused(UNREADABLE, f"{name} has the wrong type")
    elif shape is str and value != whole(value):
        raise Refused(UNREADABLE, f"{name} holds half a character")


REQUESTS = {}


def request(name, /, login=True, may={}, **members):
    """Registers an operation under its request type. All its members must be there, but for those that it `may` have."""
    def register(operation):
        REQUESTS[name] = operation, login, members, may
        return operation
    return register


for name, (_, shape) in SAVES.items():
    request(name, may=shape)(lambda *_: None)  # no operation of its own: carry_out() stores what any request tells


def told(ask):
    """What a request tells of her, by section."""
    sections = {"dailyreward": {name: ask[name] for name in PLAY_TIME if name in ask}}
    if ask["request_type"] in SAVES:
        section, _ = SAVES[ask["request_type"]]
        sections = merged(sections, {section: {name: value for name, value in ask.items() if name not in FRAME}})
    return {section: members for section, members in merged(sections, ask.get("also", {})).items() if members}


# What comes by itself, also while she only looks in: hearts, gold of the aquarium's fish and of the crew, and counts.
BY_ITSELF = {*PLAY_TIME, "times", "heart", "heart_timer", "ad_count", "ad_timer", "gold", "savegold", "time", "map_boss", "Count"}


def lasting(value):
    """What is left of a value without BY_ITSELF, and without what is still empty: phones write that out, too."""
    if isinstance(value, dict):
        rest = {name: lasting(member) for name, member in value.items() if name not in BY_ITSELF}
        return {name: member for name, member in rest.items() if member}
    if isinstance(value, list):
        rest = [lasting(member) for member in value]
        while rest and not rest[-1]:
            rest.pop()
        return rest
    return value


def deeds(sections):
    """Where these differ, she has done something. Some counts tell it, too: of trips, videos, boxes, coins taken out of
    the aquarium, and fish of her own. So do the minutes that the crew has fished, or a night of them could be lost."""
    def count(name):
        return sections.get("achievement", {}).get(name, {}).get("Count", 0)
    own_fish = count("FishCount") - count("DAutoFish")
    return lasting(sections), own_fish, *map(count, ("GameCount", "ViewAd", "Lotto", "BowlGold", "AutoFishHour"))


class Game:
    def __init__(self, store, clock):
        tables.renew()
        self.store, self.clock = store, clock
        self.veil = secrets.token_bytes(16)
        # Scores from before the groups had a round for each day count for today's.
        self.store.run("update score set board = board + ? where board between ? and 999", self.today() // DAY * ROUND, GROUPS)
        # Letters from before their ids told the time may be called like those that were lost.
        self.store.run("update mail set id = 'post-' || expires || substr(id, 5) where id glob 'post-[0-9]*' and length(id) < 15")
        # What was bought under a clock in 1970 ended after ten years.
        self.store.run("update mail set expires = expires + ? where expires < ? and id not glob 'post-*'", AGES * DAY, FIRST_DAY)

    def answer(self, body):
        """The reply to a request's text."""
        try:
            ask = json.loads(body)
            if not isinstance(ask, dict):
                raise Refused(UNREADABLE, "not an object")
            with self.store.transaction():
                return {"code": 0, **self.carry_out(ask)}
        except Refused as refusal:
            return {"code": refusal.code, "errmsg": str(refusal)}
        except (ValueError, RecursionError):
            return {"code": UNREADABLE, "errmsg": "not JSON"}
        except OverflowError:
            return {"code": UNREADABLE, "errmsg": "a number is too large"}

    def carry_out(self, ask):
        kind = ask.get("request_type")
        if not isinstance(kind, str):
            raise Refused(UNREADABLE, "request_type is no text")
        if kind == "SALES_LOG":
            return {}
        if kind not in REQUESTS:
            raise Refused(UNREADABLE, "unknown request_type")
        operation, login, members, may = REQUESTS[kind]
        check(ask, {**FRAME, **members, **settled(may)})
        for name in (*HEADER, *members):
            if name not in ask:
                raise Refused(UNREADABLE, f"{name} is missing")
        user = ask["user_id"]
        if login:
            key = self.store.key(user)
            if not key:
                raise Refused(UNKNOWN, "nobody knows this player")
            if not secrets.compare_digest(ask.get("sso_key", "").encode(), key.encode()):
                raise Refused(OTHER_LOGIN, "not signed in")
            self.save(ask, told(ask))
        return operation(self, user, ask) or {}

    def save(self, ask, sections):
        """Stores what a request tells of her with its stamp, by which phones find out whose copy is newer. It never goes
        back, whatever a device's clock did.

        "phone" is the one on which she did something last, and whether it is `alone` since then. If not, either may hold a
        deed that never got here, and what comes by itself on the other must not make that older: it gets no stamp."""
        user, here = ask["user_id"], {"device": ask["device_id"], "alone": True}
        last = {"alone": True, **self.store.section(user, "phone")}
        stored = {section: self.store.section(user, section) for section in sections}
        if last != here and ("device" not in last or deeds(merged(stored, sections)) != deeds(stored)):
            self.store.merge(user, "phone", last := here)
        for section, members in sections.items():
            if last == here:
                members = {**members, "times": max(stored[section].get("times", 0), ask["times"])}
            self.store.merge(user, section, members)

    # Signing in

    @request("GET_FIRST_CONNECT", login=False, down_version=int)
    def sign_in(self, user, ask):
        tables.renew()
        key = secrets.token_hex(16)
        self.store.run("replace into account values (?, ?)", user, key)
        known = bool(self.store.section(user, "player"))
        if not known:
            return {"sso_key": key, "data": False}
        elsewhere = self.store.section(user, "phone").get("device", ask["device_id"]) != ask["device_id"]
        if elsewhere:
            self.store.merge(user, "phone", {"alone": False})
        return {"sso_key": key, "data": True, "elsewhere": elsewhere, **self.tables(ask["down_version"]), **self.sections(user)}

    @request("ENABLE_NICKNAME", login=False, nick_name=str)
    def nickname_free(self, user, ask):
        """Nor is one free that looks like her own: it would cost her a ticket that nobody sees."""
        name = ask["nick_name"]
        readable = visible(name) and len(name) <= LONGEST_NAME and min(name) >= " "
        taken = visible(name) in tables.now.others or self.store.named("player", "nick_name", name)
        return {"data": bool(readable) and not taken}

    @request("INIT_PLAYER", login=False, nick_name=str, gender=int)
    def create(self, user, ask):
        """Makes the player. Asked again, because the first answer was lost, it changes nothing."""
        if not self.store.section(user, "player"):
            if not self.nickname_free(user, ask)["data"]:
                raise Refused(UNREADABLE, "nick_name is taken")
            self.make_player(user, ask["nick_name"], ask["gender"])
        return {**self.tables(0), **self.sections(user)}

    def make_player(self, user, name, gender, times=1):
        """She begins with what is older than any copy on her phone: whom only this server has forgotten goes on with that."""
        now = self.clock.now()
        sections = dict.fromkeys(LOGIN_SECTIONS, {})
        sections["player"] = {
            "nick_name": name, "gender": gender, "level": 1, "gold": 1000, "dia": 300, "tovel": 0, "dark": 0, "gmedal": 0,
            "spend": 0, "mileage": 0, "heart": 10, "heart_timer": now, "af_count": 300, "af_timer": now, "ad_count": 0,
            "ad_timer": 0, "map": 1, "mapinfo": {}, "shopinfo": {}, "time": 0, "totaltime": 0, "speed": 0, "move": False,
            "pathx": [], "pathy": [], "itemcount": [10, 10, 30, 0, 0], "vip": 0, **{kind: [WORN] for kind in KINDS}}
        sections["dailygift"] = {"gold": 0, "dia": 0}
        sections["bowl"] = {f"bowl{n}": {"fish": [], "time": [], "savegold": 0, "level": 0} for n in range(1, 5)}
        sections["worldboss"] = {"level": 1, "hp": -1, "index": 1}
        sections["dailyreward"] = {"MCount": 0, "MDate": 0, "DCount": 0, "DLastTime": 0, "DPlayTime": 0, "BGold": 0, "BMove": 0}
        sections["guild"] = {"make": False}
        for section, body in sections.items():
            self.store.merge(user, section, {**body, "times": times})

    def tables(self, version):
        return {} if version == tables.now.version else {"down": tables.now.version, **tables.now.download}

    def sections(self, user):
        """The game sells only the buildings that it finds here, and some may be newer than the player."""
        stored = self.store.sections(user)
        unbuilt = {name: {"Lv": 0, "Set": [], "IX": [], "IY": [], "Time": []} for name in tables.now.download["dbuild"]}
        stored["build"] = merged(unbuilt, stored.get("build", {}))
        return {name: stored[name] for name in LOGIN_SECTIONS if name in stored}

    @request("CHANGE_USERID", login=False)
    def change_id(self, user, ask):
        """Moves a guest's player to her new social account. An account that has a player already keeps it, and the
        guest stays who she was. Asked again, because the first answer was lost, it says the same."""
        guest = ask["device_id"]
        if not self.store.section(user, "player"):
            for table in ("account", "section", "mail", "taken", "score"):
                self.store.run(f"delete from {table} where user = ?", user)
                self.store.run(f"update {table} set user = ? where user = ?", user, guest)
        return {"moved": not self.store.section(guest, "player")}

    @request("REMOVE_USERID")
    def remove(self, user, ask):
        for table in ("account", "section", "mail", "taken", "score"):
            self.store.run(f"delete from {table} where user = ?", user)

    @request("SAVE_NICK_GENDER", may={"event_id": str}, nick_name=str, gender=int)
    def rename(self, user, ask):
        """The letter that pays for it goes in the same step: a game that ends afterwards keeps no ticket. The name that she
        has stays hers, also when another one on the boards is called like her by now."""
        hers = self.store.section(user, "player").get("nick_name")
        if ask["nick_name"] != hers and not self.nickname_free(user, ask)["data"]:
            raise Refused(UNREADABLE, "nick_name is taken")
        self.save(ask, {"player": {name: ask[name] for name in ("nick_name", "gender")}})
        if "event_id" in ask:
            self.delete_mail(user, ask)

    @request("ENABLE_GUILDNAME", name=str)
    def guild_name_free(self, user, ask):
        taken = set(self.store.named("guild", "name", ask["name"])) - {user}
        return {"data": bool(visible(ask["name"])) and not taken}

    # The day

    def today(self):
        """00:00 in Korea, when the game's day begins."""
        return (self.clock.now() + 9 * 3600) // DAY * DAY - 9 * 3600

    def has_begun(self, gifts):
        """Whether her last day is today. One that lies ahead was begun by a clock that was wrong."""
        return self.today() <= gifts.get("day", 0) < self.today() + DAY

    @request("RESET_DAYS")
    def is_new_day(self, user, ask):
        """True until NEXT_DAY came, so that a game killed in between begins its day again."""
        return {"flag": not self.has_begun(self.store.section(user, "dailygift"))}

    @request("NEXT_DAY")
    def next_day(self, user, ask):
        gifts = self.store.section(user, "dailygift")
        if not self.has_begun(gifts):
            gifts["day"], gifts["stay"] = self.clock.now(), gifts.get("stay", 0) + 1
            self.bring_post(user, gifts)
            for kind, amount in (("gold", 20000), ("dia", 60)):
                if gifts.get(kind, 0) > 0:
                    gifts[kind] -= 1
                    self.send_mail(user, f"gift-{kind}-{gifts['day']}", 7, kind, amount, BOUGHT)
            self.store.merge(user, "dailygift", gifts)
        return {kind: gifts.get(kind, 0) for kind in ("gold", "dia")}

    def bring_post(self, user, gifts):
        """A letter's id never comes back: phones remember what was collected, also when this server has lost it."""
        month = time.gmtime(self.clock.now() + 9 * 3600).tm_mon
        for day, kind, gift, count, board in tables.now.letters:
            if day == (gifts["stay"] - 1) % tables.now.letters[-1][0] + 1 and (not board or self.board(board, user)[1]["rank"]):
                kind = SEASONS[month - 1] if kind == "season" else int(kind)
                self.send_mail(user, f"post-{gifts['day']}", kind, gift, count, GREETING)

    @request("BUY_DAILYGIFT", may={"receipt": str}, type=str)
    def buy_gift(self, user, ask):
        """Thirty days for each receipt, however often it is asked for. Older games send none."""
        kind, receipt = ask["type"], ask.get("receipt")
        if kind not in ("gold", "dia"):
            raise Refused(UNREADABLE, "type is neither gold nor dia")
        days = self.store.section(user, "dailygift").get(kind, 0)
        if not receipt or self.store.run("insert or ignore into taken values (?, ?, ?)",
                                         user, f"days-{receipt}", ask["device_id"]):
            days += 30
            self.store.merge(user, "dailygift", {kind: days})
        return {kind: days}

    @request("CHECK_GIFT_PUSH")
    def gift_push(self, user, ask):
        """Gifts come with NEXT_DAY; there is nothing to catch up with."""

    @request("GET_SPOT15")
    def fishing_spots(self, user, ask):
        """The same numbers for everybody, new every hour: five for each of the 17 maps."""
        draw = random.Random(self.clock.now() // 3600)
        return {"nansu": [draw.randrange(1, 2**31) for _ in range(17 * 5)]}

    # Mail

    def send_mail(self, user, event, kind, reward, count, days):
        """Two mails of the same second come with the same id; the later one gets a number, so that neither is lost.
        What was bought outlasts a clock in 1970: ten years would be over once it is right."""
        ids = self.known_mail(user)
        unique, number = event, 2
        while unique in ids:
            unique, number = f"{event}-{number}", number + 1
        self.store.run("insert into mail values (?, ?, ?, ?, ?, ?)",
                       user, unique, kind, reward, count, self.clock.now() + (max(days, 0) if days < BOUGHT else AGES) * DAY)

    def known_mail(self, user):
        return {event for (event,) in self.store.rows(
            "select id from mail where user = ? union select id from taken where user = ?", user, user)}

    def mails(self, user):
        """Those that ran out are only hidden: the clock may have been wrong."""
        names = ("event_id", "index", "type", "count", "limit")
        return [dict(zip(names, row)) for row in self.store.rows(
            "select id, kind, type, count, expires from mail where user = ? and expires >= ? order by rowid",
            user, self.clock.now())]

    @request("SAVE_MAIL", event_id=str, index=int, type=str, count=int, limit=int)
    def save_mail(self, user, ask):
        """A letter with a tag of its own, not one made of the second, is the same one when it comes again."""
        if not ask["event_id"].startswith("CL") and ask["event_id"] in self.known_mail(user):
            return
        self.send_mail(user, *(ask[name] for name in ("event_id", "index", "type", "count", "limit")))

    @request("CHECK_MAIL")
    def has_mail(self, user, ask):
        return {"mail_data": bool(self.mails(user))}

    @request("LOAD_MAIL")
    def load_mail(self, user, ask):
        mails = self.mails(user)
        if not mails:
            raise Refused(NOTHING, "no mail")
        return {"mail_data": mails}

    @request("DEL_MAIL", event_id=str)
    def delete_mail(self, user, ask):
        """A device whose answer was lost asks again and is told the same. What has run out since she was shown it is
        hers, too."""
        letter, device = (user, ask["event_id"]), ask["device_id"]
        if self.store.run("delete from mail where user = ? and id = ?", *letter):
            self.store.run("insert into taken values (?, ?, ?)", *letter, device)
        return {"remove": {"n": len(self.store.rows(
            "select 1 from taken where user = ? and id = ? and device = ?", *letter, device))}}

    # Boards

    def round(self, board, day):
        """The number under which a board's scores are kept: the kraken's groups begin anew with each day. The rounds
        stay, since who comes back after months is still to be rewarded for her place in one."""
        return board if board < GROUPS else board + day // DAY * ROUND

    def score(self, user, ask, rule):
        self.store.run(f"insert into score values (?, ?, ?) on conflict do update set score = {rule}",
                       self.round(ask["type"], self.today()), user, ask["score"])

    @request("CHANGE_RANK_SCORE", type=int, score=int)
    def best_score(self, user, ask):
        self.score(user, ask, "max(score, excluded.score)")

    @request("ADD_RANK_SCORE", type=int, score=int)
    def add_score(self, user, ask):
        self.score(user, ask, "score + excluded.score")

    @request("ABS_CHANGE_RANK_SCORE", type=int, score=int)
    def set_score(self, user, ask):
        self.score(user, ask, "excluded.score")

    def board(self, number, user, day=None):
        """All rows of a board, best first, and the player's own."""
        if number in DERIVED:
            section, member = DERIVED[number]
            scores = self.store.rows("select user, json_extract(body, ?) from section where name = ?", member, section)
        else:
            scores = self.store.rows("select user, score from score where board = ?", self.round(number, day or self.today()))
        players = [(who, self.store.section(who, "player").get("nick_name", ""), score) for who, score in scores if score]
        column = 6 if number >= GROUPS else number
        others = [(name, name, scores[column]) for name, (scores, _) in tables.now.others.items() if column in scores]
        ranked = sorted(players + others, key=lambda row: -row[2])
        rows = [{"user_id": who, "nick_name": name, "rank": rank, "score": score}
                for rank, (who, name, score) in enumerate(ranked, 1)]
        own = next((row for row in rows if row["user_id"] == user), {"user_id": user, "nick_name": "", "rank": 0, "score": 0})
        return rows, {**own, "all": len(rows)}

    def veiled(self, who, user):
        """An account id signs its player in: each sees her own, and others under a name that lasts a session."""
        return who if who == user else hashlib.blake2s(who.encode(), key=self.veil, digest_size=8).hexdigest()

    @request("GET_RANK", type=int)
    def ranking(self, user, ask):
        rows, own = self.board(ask["type"], user)
        if not rows:
            raise Refused(NOTHING, "an empty board")
        shown = [{**row, "user_id": self.veiled(row["user_id"], user)} for row in rows[:100]]
        return {"data": {"my_rank": own, "rank": shown, "all": shown}}

    @request("GET_MY_RANK", type=int)
    def my_rank(self, user, ask):
        return {"data": {"my_rank": self.board(ask["type"], user)[1]}}

    @request("SAVE_AVATAR", avatar=LOOK)
    def save_look(self, user, ask):
        """Nothing to keep: it follows from what the player saves."""

    def look(self, who):
        if who in tables.now.others:
            return dict(zip(LOOK, tables.now.others[who][1]))
        player = self.store.section(who, "player")
        worn = {kind: player[kind].index(WORN) if WORN in player.get(kind, []) else 0 for kind in KINDS}
        return dict(g=player.get("gender", 0), h=worn["hair"], b=worn["costume"], w=worn["wing"], p=worn["pole"], v=worn["vehicle"])

    @request("GET_RANK_AVATAR", type=int)
    def ranking_with_looks(self, user, ask):
        reply = self.ranking(user, ask)
        players = [row["user_id"] for row in self.board(ask["type"], user)[0][:100]]
        return {**reply, "avatar": [{"user_id": row["user_id"], "avatar": self.look(who)}
                                    for row, who in zip(reply["data"]["rank"], players)]}

    # World boss

    @request("CHECK_WB_ENABLE")
    def world_boss(self, user, ask):
        boss = self.store.section(user, "worldboss")
        closed = self.clock.now() - self.today() < 16 * 60
        return {"flag": not closed, **{name: boss.get(name, 1) for name in ("index", "level", "hp")}}

    @request("GET_WB_REWARD")
    def world_boss_reward(self, user, ask):
        """The place on the first day on which she fought and wasn't rewarded yet. It is told as often as it is asked for:
        her record says up to which day she was paid."""
        boss = self.store.section(user, "worldboss")
        group = GROUPS + boss.get("index", 1)
        fought, = self.store.rows(
            "select min(board) from score where user = ? and score > 0 and board % ? = ? and board > ? and board < ?",
            user, ROUND, group, self.round(group, boss.get("paid", 0)), self.round(group, self.today()))[0]
        if not fought:
            return {"rank": 0}
        day = fought // ROUND * DAY
        return {"rank": self.board(group, user, day)[1]["rank"], "day": day}
