import asyncio
import base64
import http.client
import json
import os
import socket
import sqlite3
import struct
import subprocess
import time
import unittest
import unittest.mock
import urllib.error
import urllib.parse
import urllib.request

import aiohttp
import socketio

from support import PATIENCE, Player, Server

KOREAN_MIDNIGHT = 1767193200  # 1 January 2026, 00:00 in UTC+9


def setUpModule():
    global server
    server = Server("--test")


def tearDownModule():
    server.close()


class Case(unittest.TestCase):
    def setUp(self):
        server.control("reset")


class Accounts(Case):
    def test_a_player_finds_everything_as_it_was_after_a_crash_of_the_server(self):
        ana = Player(server, "phone-1", "Ana")
        saves = {
            "SAVE_USER_DATA": dict(setplayer=True, level=7, gold=5_000_000_000, dia=12, itemcount=[1, 2, 3, 0, 0], vip=0),
            "SAVE_EQUIP_DATA": dict(setplayer=True, hair=[1, 2] + [0] * 34),
            "SAVE_TILE_DATA": dict(time=5, totaltime=9, move=True, speed=1500, map=2, lastedmap=2, pathx=[3, 4], pathy=[5, 5], mapinfo={
                "MapDate": 1, "Map1": {"map_clear": 150, "map_treasure": 0, "spot": 0, "map_boss": "3:1", "cloud": "0", "map_pos": {"x": 1, "y": 2}}}),
            "SAVE_PET_DATA": dict(Slime={"Lv": 1, "Cnt": 4}),
            "SAVE_ACHIEVE_DATA": dict(Normal_3={"Count": 8, "Reward": 0}),
            "SAVE_BUILD_DATA": dict(Pond={"Lv": 1, "Set": [2, 0], "IX": [9, 0], "IY": [13, 0], "Time": [77, 0]}),
            "SAVE_BOWL_DATA": dict(bowl2={"fish": ["Rare_1"], "time": [99], "savegold": 5, "level": 1}),
            "SAVE_WORLDBOSS": dict(level=2, hp=1_000),
            "SAVE_GUILD_DATA": dict(make=True, name="Gulls", emblem=1, level=1, score=1, date="2026-1-1", skill=[0, 0, 0, 0], members=[], recruits=[]),
            "SAVE_DAILYREWARD": dict(MCount=1, MDate=5, DCount=2, DLastTime=9, DPlayTime=300, BGold=0, BMove=60),
        }
        for kind, members in saves.items():
            self.assertEqual(ana.ask(kind, **members), {"code": 0}, kind)
        before = ana.stored()
        server.end()
        server.start("--test")
        reply = ana.login()
        self.assertEqual(ana.stored(), before)
        self.assertEqual({**before["player"], **saves["SAVE_TILE_DATA"], "gold": 5_000_000_000, "level": 7}, reply["player"])
        self.assertEqual(reply["pet"]["Slime"], {"Lv": 1, "Cnt": 4})
        self.assertEqual(reply["bowl"]["bowl1"]["level"], 0, "closed bowls keep their place")
        self.assertLess(reply["player"]["times"], reply["dailyreward"]["times"], "each section carries the stamp of its own save")
        self.assertNotIn("dmap", ana.login(reply["down"]), "tables that the device has are not sent again")

    def test_what_is_wrong_is_refused_and_changes_nothing(self):
        ana, eve = Player(server, "phone-1", "Ana"), Player(server, "phone-2", "Eve")
        before = ana.stored()
        body = {"request_type": "SAVE_USER_DATA", **ana.header(), "gold": 1}
        cases = {
            "a text for a number": (-1, {**body, "gold": "1"}),
            "true for a number": (-1, {**body, "gold": True}),
            "a fraction": (-1, {**body, "gold": 1.5}),
            "more than 64 bits": (-1, {**body, "gold": 2**63}),
            "a wrong type deep inside": (-1, {**body, "request_type": "SAVE_PET_DATA", "gold": None, "Slime": {"Lv": "1"}}),
            "a board beyond all numbers": (-1, {**ana.header(), "request_type": "GET_RANK", "type": 2**63 - 1}),
            "an unknown member": (-1, {**body, "golt": 1}),
            "half a character": (-1, {**ana.header(), "request_type": "SAVE_GUILD_DATA", "name": "\ud800"}),
            "half a character deep inside": (-1, {**body, "also": {"player": {"given": ["\udc00"]}}}),
            "half a character for a member": (-1, {**body, "\ud800": 1}),
            "an unknown record": (-1, {**ana.header(), "request_type": "SAVE_PET_DATA", "slime": {"Lv": 1, "Cnt": 0}}),
            "an unknown request": (-1, {**body, "request_type": "SAVE_GOLD"}),
            "a list for a request": (-1, {**body, "request_type": ["SAVE_USER_DATA"]}),
            "half a header": (-1, {"request_type": "SAVE_USER_DATA", "user_id": ana.user, "sso_key": ana.key, "gold": 1}),
            "no login key": (-777, {name: value for name, value in body.items() if name != "sso_key"}),
            "another player's key": (-777, {**body, "sso_key": eve.key}),
            "nobody's id and an empty key": (-333, {**body, "user_id": "nobody", "sso_key": ""}),
            "no object": (-1, [body]),
        }
        for name, (code, wrong) in cases.items():
            reply = json.loads(server.raw(server.settings["GAME_SERVER"], json.dumps(wrong)))
            self.assertEqual(reply["code"], code, name)
            self.assertTrue(reply["errmsg"].encode(), name)
        for text in ("", "{", "[" * 100_000, '{"user_id": "\\ud800"}'):
            self.assertEqual(json.loads(server.raw(server.settings["GAME_SERVER"], text))["code"], -1, text[:20])
        self.assertEqual(ana.stored(), before)

    def test_a_second_device_ends_the_first_ones_login(self):
        old = Player(server, "Gmina", "Mina")
        new = Player(server, "Gmina")
        self.assertEqual(old.ask("SAVE_USER_DATA", gold=1)["code"], -777)
        self.assertEqual(new.ask("SAVE_USER_DATA", gold=1)["code"], 0)

    def test_who_only_looks_in_on_another_phone_makes_nothing_older_on_the_last_one(self):
        mine, other = Player(server, "phone-1", "Ana"), Player(server, "phone-2")
        other.user = mine.user

        def stamps():
            return {name: body["times"] for name, body in mine.stored().items() if name in ("player", "pet", "achievement", "dailyreward")}

        def counts(**more):
            return {name: {"Count": count, "Reward": 0} for name, count in more.items()}

        def look(phone):
            phone.ask("SAVE_USER_DATA", gold=25, heart=9, heart_timer=70, ad_count=1, DPlayTime=30, vip=0)
            phone.ask("SAVE_ACHIEVE_DATA", **counts(Normal_1=2, Gold=25, FishCount=2, DAutoFish=2))
            phone.ask("SAVE_PET_DATA", Slime={"Lv": 0, "Cnt": 0})
            phone.ask("SAVE_EQUIP_DATA", hair=[2, 0, 0])

        mine.ask("SAVE_USER_DATA", dia=5)
        look(mine)
        self.assertEqual(stamps()["player"], mine.stamp, "nobody else is there")
        before = stamps()
        for phone, elsewhere in ((other, True), (mine, False), (other, True)):
            self.assertIs(phone.login()["elsewhere"], elsewhere)
            look(phone)
            self.assertEqual(stamps(), before)
        self.assertEqual(other.stored()["player"]["gold"], 25, "it is hers all the same")
        for kind, deed in (("SAVE_ACHIEVE_DATA", counts(GameCount=1)), ("SAVE_ACHIEVE_DATA", counts(FishCount=3)),
                           ("SAVE_ACHIEVE_DATA", counts(Lotto=1)), ("SAVE_PET_DATA", {"Slime": {"Lv": 0, "Cnt": 1}})):
            mine, other = other, mine
            mine.login()
            mine.ask(kind, **deed)
            self.assertIs(mine.login()["elsewhere"], False)
            self.assertIs(other.login()["elsewhere"], True)

    def test_a_save_carries_what_belongs_together_whole_or_not_at_all(self):
        pip = Player(server, "dev-gift", "Gift")
        also = {"player": {"given": ["letter 1"], "gold": 70}, "dailyreward": {"BGold": 3600}}
        before = pip.stored()
        self.assertEqual(pip.ask("SAVE_PET_DATA", Slime={"Lv": 1, "Cnt": 9}, also={**also, "pet": {"Unicorn": {}}})["code"], -1)
        self.assertEqual(pip.stored(), before)
        self.assertEqual(pip.ask("SAVE_PET_DATA", Slime={"Lv": 1, "Cnt": 9}, also=also)["code"], 0)
        stored = pip.stored()
        self.assertEqual((stored["pet"]["Slime"]["Cnt"], stored["player"]["given"], stored["player"]["gold"]), (9, ["letter 1"], 70))
        self.assertEqual((stored["dailyreward"]["BGold"], stored["player"]["times"]), (3600, stored["pet"]["times"]))

    def test_names_belong_to_one_player(self):
        ana, eve = Player(server, "phone-1", "Ana"), Player(server, "phone-2")
        for name, free in (("Ana", False), ("A\u200bna", False), ("\u202eAna ", False), ("𝓐𝓷𝓪", False), ("Marlin", False), ("Marlin\u3164", False),
                           ("  ", False), ("\u2060", False), ("Eve\nEve", False),
                           ("E" * 1000, False), ("Eve", True), ("이브", True)):
            self.assertIs(eve.ask("ENABLE_NICKNAME", nick_name=name)["data"], free, name)
            if not free:
                self.assertEqual(eve.ask("INIT_PLAYER", nick_name=name, gender=1)["code"], -1, name)
        self.assertIs(eve.login()["data"], False)
        again = ana.ask("INIT_PLAYER", nick_name="Bea", gender=1)
        self.assertEqual(again["player"]["nick_name"], "Ana", "creating twice keeps the first player")
        self.assertIs(ana.ask("ENABLE_NICKNAME", nick_name="Ana ")["data"], False, "nobody would see the change")
        for name in ("Ana", "Marlin"):  # the boards' own came after her
            server.control("player", user_id="phone-1", player={"nick_name": name})
            self.assertEqual(ana.ask("SAVE_NICK_GENDER", nick_name=name, gender=1)["code"], 0, name)

    def test_a_ticket_goes_with_the_name_that_it_pays_for(self):
        ana = Player(server, "phone-1", "Ana")
        Player(server, "phone-2", "Eve")
        ana.ask("SAVE_MAIL", event_id="T", index=7, type="c_nickname", count=1, limit=7)
        for name, code, left in (("Eve", -1, 1), ("Pip", 0, 0), ("Pip", 0, 0)):
            self.assertEqual(ana.ask("SAVE_NICK_GENDER", nick_name=name, gender=1, event_id="T")["code"], code)
            self.assertEqual(len(ana.stored()["mail"]), left, name)

    def test_a_guest_takes_her_player_to_a_social_account(self):
        ana = Player(server, "phone-1", "Ana")
        ana.ask("SAVE_USER_DATA", gold=77)
        ana.user = "Gana"
        for answer in ("first", "second, because the first was lost"):
            self.assertEqual(ana.ask("CHANGE_USERID", "ADMIN_SERVER"), {"code": 0, "moved": True}, answer)
        self.assertEqual(ana.login()["player"]["gold"], 77)
        guest = Player(server, "phone-1", "Bea")
        guest.user = "Gana"
        self.assertEqual(guest.ask("CHANGE_USERID", "ADMIN_SERVER"), {"code": 0, "moved": False})
        self.assertEqual(guest.login()["player"]["nick_name"], "Ana", "an account that has a player keeps it")
        guest.user = guest.device
        self.assertEqual(guest.login()["player"]["nick_name"], "Bea", "and the guest keeps hers")

    def test_a_stamp_never_goes_back(self):
        ana = Player(server, "phone-1", "Ana")
        ana.ask("SAVE_USER_DATA", gold=1)
        stamp = ana.stamp
        ana.stamp = 1000
        ana.ask("SAVE_USER_DATA", gold=2)
        player = ana.login()["player"]
        self.assertEqual((player["gold"], player["times"]), (2, stamp))


class Days(Case):
    def test_a_day_is_new_until_it_was_begun(self):
        server.control("clock", now=KOREAN_MIDNIGHT - 60, stopped=True)
        ana = Player(server, "phone-1", "Ana")
        ana.ask("BUY_DAILYGIFT", type="dia")
        self.assertIs(ana.ask("RESET_DAYS")["flag"], True)
        self.assertIs(ana.ask("RESET_DAYS")["flag"], True, "a game killed before NEXT_DAY begins again")
        self.assertEqual(ana.ask("NEXT_DAY"), {"code": 0, "gold": 0, "dia": 29})
        self.assertEqual(ana.ask("NEXT_DAY")["dia"], 29, "one gift a day")
        self.assertIs(ana.ask("RESET_DAYS")["flag"], False)
        server.control("clock", advance=60)
        self.assertIs(ana.ask("RESET_DAYS")["flag"], True)
        server.control("clock", advance=300 * 86400)
        self.assertEqual([mail["type"] for mail in ana.ask("LOAD_MAIL")["mail_data"]], ["dia"], "it was paid for")

    def test_a_clock_that_was_ahead_costs_neither_days_nor_letters(self):
        server.control("clock", now=KOREAN_MIDNIGHT, stopped=True)
        ana = Player(server, "phone-1", "Ana")
        ana.ask("NEXT_DAY")
        letter, = ana.ask("LOAD_MAIL")["mail_data"]
        server.control("clock", advance=40 * 86400)
        ana.ask("NEXT_DAY")
        self.assertNotIn(letter, ana.ask("LOAD_MAIL")["mail_data"])
        server.control("clock", now=KOREAN_MIDNIGHT + 86400)
        self.assertIn(letter, ana.ask("LOAD_MAIL")["mail_data"])
        for new in (True, False):
            self.assertIs(ana.ask("RESET_DAYS")["flag"], new)
            ana.ask("NEXT_DAY")

    def test_a_receipt_brings_its_thirty_days_once(self):
        ana = Player(server, "phone-1", "Ana")
        days = [ana.ask("BUY_DAILYGIFT", type="gold", receipt=receipt)["gold"] for receipt in ("A", "A", "B", "A")]
        self.assertEqual(days, [30, 30, 60, 60])

    def test_fishing_spots_change_with_the_hour(self):
        server.control("clock", now=KOREAN_MIDNIGHT, stopped=True)
        ana, eve = Player(server, "phone-1", "Ana"), Player(server, "phone-2", "Eve")
        spots = ana.ask("GET_SPOT15")["nansu"]
        self.assertEqual(len(spots), 85)
        server.control("clock", advance=3599)
        self.assertEqual(eve.ask("GET_SPOT15")["nansu"], spots)
        server.control("clock", advance=1)
        self.assertNotEqual(ana.ask("GET_SPOT15")["nansu"], spots)


class Mail(Case):
    def test_no_mail_is_lost_or_paid_twice(self):
        server.control("clock", stopped=True)
        ana = Player(server, "phone-1", "Ana")
        self.assertEqual(ana.ask("LOAD_MAIL")["code"], -555)
        for reward in ("rbox", "p_ifuwant"):  # one purchase, one second, one id
            ana.ask("SAVE_MAIL", event_id="CL1700000000", index=7, type=reward, count=1, limit=3650)
        server.control("mail", user_id="phone-1", type="dia", count=100, days=1)
        self.assertIs(ana.ask("CHECK_MAIL")["mail_data"], True)
        mails = ana.ask("LOAD_MAIL")["mail_data"]
        self.assertEqual([mail["type"] for mail in mails], ["rbox", "p_ifuwant", "dia"])
        first = mails[0]["event_id"]
        # Whose answer was lost asks again; another device comes too late.
        self.assertEqual([ana.ask("DEL_MAIL", event_id=first)["remove"]["n"] for _ in range(2)], [1, 1])
        tablet = Player(server, "phone-1")
        tablet.device = "tablet"
        self.assertEqual(tablet.ask("DEL_MAIL", event_id=first)["remove"]["n"], 0)
        ana.key = tablet.key
        server.control("clock", advance=2 * 86400)
        self.assertEqual([mail["type"] for mail in ana.ask("LOAD_MAIL")["mail_data"]], ["p_ifuwant"])
        self.assertEqual([ana.ask("DEL_MAIL", event_id=mails[2]["event_id"])["remove"]["n"] for _ in range(2)], [1, 1],
                         "she had the box open")
        self.assertEqual(tablet.ask("DEL_MAIL", event_id=mails[2]["event_id"])["remove"]["n"], 0)

    def test_what_was_bought_in_1970_waits_until_the_clock_is_right(self):
        server.control("clock", now=2 * 86400, stopped=True)
        ana = Player(server, "phone-1", "Ana")
        ana.ask("BUY_DAILYGIFT", type="dia")
        ana.ask("NEXT_DAY")
        ana.ask("SAVE_MAIL", event_id="CL172800", index=7, type="p_ifuwant", count=1, limit=3650)
        server.control("clock", now=time.time())
        self.assertEqual([mail["type"] for mail in ana.ask("LOAD_MAIL")["mail_data"]], ["dia", "p_ifuwant"])

    def test_four_weeks_bring_letters_of_every_kind(self):
        ana, kinds = Player(server, "phone-1", "Ana"), set()
        for board in (1, 6):
            ana.ask("CHANGE_RANK_SCORE", type=board, score=10)
        for _ in range(28):
            ana.ask("NEXT_DAY")
            kinds.update(mail["index"] for mail in ana.ask("LOAD_MAIL")["mail_data"])
            server.control("clock", advance=86400)
        self.assertLessEqual({*range(1, 7), *range(11, 16)}, kinds)
        self.assertTrue(kinds & {8, 9, 10, 16}, "the season's greetings")


class Boards(Case):
    def test_scores_and_places(self):
        ana = Player(server, "phone-1", "Ana")
        self.assertEqual(ana.ask("GET_RANK", type=8)["code"], -555)
        self.assertEqual(ana.ask("GET_MY_RANK", type=10)["data"]["my_rank"]["rank"], 0)
        for kind, score, expected in (("CHANGE", 50000, 50000), ("CHANGE", 40000, 50000), ("ADD", 250, 50250), ("ADD", 3 * 10**9, 3000050250), ("ABS_CHANGE", 30000, 30000)):
            self.assertEqual(ana.ask(kind + "_RANK_SCORE", type=1, score=score)["code"], 0)
            self.assertEqual(ana.ask("GET_RANK", type=1)["data"]["my_rank"]["score"], expected, kind)
        board = ana.ask("GET_RANK", type=1)["data"]
        self.assertEqual([row["rank"] for row in board["rank"]], list(range(1, 101)))
        self.assertEqual(board["rank"][board["my_rank"]["rank"] - 1]["nick_name"], "Ana")
        seen = Player(server, "phone-2", "Ben").ask("GET_RANK", type=1)["data"]["rank"]
        self.assertNotIn("phone-1", [row["user_id"] for row in seen], "an id signs in; others don't get it")

    def test_the_world_boss_keeps_its_wounds_and_pays_for_the_day_before(self):
        server.control("clock", now=KOREAN_MIDNIGHT + 43200, stopped=True)
        ana = Player(server, "phone-1", "Ana")
        ana.ask("SAVE_WORLDBOSS", level=3, hp=1234)
        self.assertEqual(ana.ask("CHECK_WB_ENABLE"), {"code": 0, "flag": True, "index": 1, "level": 3, "hp": 1234})
        ana.ask("SAVE_EQUIP_DATA", hair=[1, 0, 1, 0, 0, 2], vehicle=[1, 2])
        ana.ask("ADD_RANK_SCORE", type=101, score=99_000_000)
        self.assertEqual(ana.ask("GET_MY_RANK", type=101)["data"]["my_rank"]["score"], 99_000_000)
        reply = ana.ask("GET_RANK_AVATAR", type=101)
        self.assertEqual(reply["avatar"][0], {"user_id": "phone-1", "avatar": dict(g=2, h=5, b=0, w=0, p=0, v=1)})
        self.assertEqual(ana.ask("GET_WB_REWARD"), {"code": 0, "rank": 0}, "the day isn't over")
        self.assertEqual(ana.ask("GET_RANK", type=101)["data"]["my_rank"]["rank"], 1)
        server.control("clock", advance=86400)
        ben = Player(server, "phone-2", "Ben")
        ben.ask("ADD_RANK_SCORE", type=101, score=99_500_000)
        first = ana.ask("GET_WB_REWARD")
        self.assertEqual(first["rank"], 1, "Ben came a day later")
        self.assertEqual(ana.ask("GET_WB_REWARD"), first, "whose answer was lost asks again")
        # Who stays away for long finds all her days, one after the other.
        ana.ask("ADD_RANK_SCORE", type=101, score=99_000_000)
        server.control("clock", advance=400 * 86400)
        ben.ask("ADD_RANK_SCORE", type=101, score=1)
        self.assertEqual(ana.ask("GET_WB_REWARD"), first)
        ana.ask("SAVE_WORLDBOSS", paid=first["day"])
        self.assertEqual(ana.ask("GET_WB_REWARD"), {"code": 0, "rank": 2, "day": first["day"] + 86400})
        ana.ask("SAVE_WORLDBOSS", paid=first["day"] + 86400)
        self.assertEqual(ana.ask("GET_WB_REWARD"), {"code": 0, "rank": 0})
        self.assertEqual(ana.ask("GET_RANK", type=101)["data"]["my_rank"]["rank"], 0, "a new round")


class Faults(Case):
    def test_answers_go_wrong_as_asked(self):
        ana = Player(server, "phone-1", "Ana")
        address = server.settings["GAME_SERVER"]

        def send(gold):
            return server.raw(address, json.dumps({"request_type": "SAVE_USER_DATA", **ana.header(), "gold": gold}))

        for how, received in (("silent", 0), ("cut", 5)):
            server.control("fault", request="SAVE_USER_DATA", how=how)
            with self.assertRaises(http.client.IncompleteRead, msg=how) as failure:
                send(10)
            self.assertEqual(len(failure.exception.partial), received)
        self.assertEqual(ana.stored()["player"]["gold"], 10, "the request itself was carried out")
        server.control("fault", request="SAVE_USER_DATA", how="stray", handled=False)
        self.assertRegex(send(20), r"^Warning.*\n\{")
        server.control("fault", request="*", answer={"code": -444})
        self.assertEqual(json.loads(send(30)), {"code": -444})
        self.assertEqual(ana.stored()["player"]["gold"], 10, "and here it was not")
        server.control("fault", request="GET_FIRST_CONNECT", set={"player.gold": "text"}, remove=["player.level", "dmap"])
        reply = ana.login()
        self.assertEqual(reply["player"]["gold"], "text")
        self.assertNotIn("level", reply["player"])
        self.assertNotIn("dmap", reply)
        self.assertEqual(ana.login()["player"]["gold"], 10, "one fault, one answer")


class Chat(Case):
    def test_the_welcome_follows_the_connection(self):
        async def connect():
            address = server.settings["CHAT_SERVER"] + "socket.io/?EIO=4&transport=websocket"
            async with aiohttp.ClientSession() as session, session.ws_connect(address) as chat:
                await chat.send_str("40")
                return [(await chat.receive_str(timeout=PATIENCE))[:14] for _ in range(3)]
        opened, confirmed, welcome = asyncio.run(connect())
        self.assertEqual((opened[:2], confirmed[:3], welcome), ("0{", "40{", '42["io:welcome'))

    def test_who_leaves_during_the_handshake_is_worth_no_traceback(self):
        chat = urllib.parse.urlsplit(server.settings["CHAT_SERVER"])
        for _ in range(20):
            with socket.create_connection((chat.hostname, chat.port)) as client:
                client.sendall(b"GET /socket.io/?EIO=4&transport=websocket HTTP/1.1\r\nHost: chat\r\nUpgrade: websocket\r\n"
                               b"Connection: Upgrade\r\nSec-WebSocket-Version: 13\r\n"
                               b"Sec-WebSocket-Key: MDEyMzQ1Njc4OWFiY2RlZg==\r\n\r\n")
                client.setsockopt(socket.SOL_SOCKET, socket.SO_LINGER, struct.pack("ii", 1, 0))
        self.test_the_welcome_follows_the_connection()  # once the server has dealt with them
        self.assertNotIn("Traceback", (server.path / "log").read_text())

    def test_odd_packets_are_worth_a_line_each(self):
        odd = ("", "{", "x", "42", "42null", "42[]", "42{}", '42[{}]', '42["connect"]', "43", "44", '451-["a"]', "46", "\u20ac",
               "42" + "[" * 3000, '42["io:send",{}]', b"odd")

        async def send(packet):
            address = server.settings["CHAT_SERVER"] + "socket.io/?EIO=4&transport=websocket"
            async with aiohttp.ClientSession() as session, session.ws_connect(address) as chat:
                await chat.send_str("40")
                await (chat.send_bytes if isinstance(packet, bytes) else chat.send_str)(packet)
                await chat.send_str("x")  # ends the connection: all before it has been read
                while (await chat.receive(timeout=PATIENCE)).type == aiohttp.WSMsgType.TEXT:
                    pass
        for packet in odd:
            asyncio.run(send(packet))
        lines = (server.path / "log").read_text()
        self.assertIn("an odd packet", lines)
        self.assertNotIn("Traceback", lines)

    def test_lines_history_and_bans(self):
        asyncio.run(self.talk())

    async def talk(self):
        self.assertEqual(server.control("ban", name="Vovi", until=0)["code"], 0, "also while nobody chats")
        heard, banned = asyncio.Queue(), asyncio.Queue()
        mina, noa = socketio.AsyncClient(reconnection=False), socketio.AsyncClient(reconnection=False)
        noa.on("TOVEL_WORLD", heard.put)
        mina.on("io:ban", banned.put)
        for client, name in ((mina, "Mina"), (noa, "Noa")):
            await client.connect(server.settings["CHAT_SERVER"])
            await client.emit("io:join", "TOVEL_WORLD")
            await client.emit("io:checkban", name)
        line = {"n": coded("Mina"), "k": "phone-1", "c": "TOVEL_WORLD", "m": coded("안녕"), "t": 5, "i": 2, "avatar": dict.fromkeys("ghbwpv", 1)}
        for odd in ("no JSON", None, {"n": 1}, [], json.dumps({**line, "avatar": dict.fromkeys("ghbwpv", 1e999)})):
            await mina.emit("io:send", odd)
        await mina.emit("io:join", ("TOVEL_WORLD", "and more"))
        await noa.emit("io:checkban", "\ud800")
        await mina.emit("io:send", json.dumps(line))
        said = json.loads(await asyncio.wait_for(heard.get(), PATIENCE))
        self.assertEqual((said["m"], said["i"]), (line["m"], 1), "a player can't speak as the game's master")
        self.assertNotIn("k", said)

        server.control("ban", name="Mina", until=int(time.time()) + 600)
        self.assertGreater(int(await asyncio.wait_for(banned.get(), PATIENCE)), time.time())
        await mina.emit("io:send", json.dumps(line))
        await asyncio.wait_for(banned.get(), PATIENCE)
        server.control("chat", name="Rado", text="Be kind!", kind=2)
        self.assertEqual(json.loads(await asyncio.wait_for(heard.get(), PATIENCE))["i"], 2, "nothing of the banned in between")
        history = server.raw(server.settings["CHAT_SERVER"] + "TOVEL_WORLD?chattinglist")
        self.assertEqual([json.loads(old)["m"] for old in json.loads(history)], [line["m"], coded("Be kind!")])

        away, back = (json.dumps({**line, "n": coded("Noa"), "m": coded(words)}) for words in ("Away", "Back"))
        for event, what in (("checkban", "Noa"), ("disconnect", "TOVEL_WORLD"), ("send", away), ("join", "TOVEL_WORLD"), ("send", back)):
            await noa.emit("io:" + event, what)
        self.assertEqual(json.loads(await asyncio.wait_for(heard.get(), PATIENCE))["m"], coded("Back"), "who has left hears nothing")
        await asyncio.gather(mina.disconnect(), noa.disconnect())
        self.assertNotIn("Traceback", (server.path / "log").read_text())

    def test_pages_of_others_stay_outside(self):
        address = server.settings["CHAT_SERVER"] + "socket.io/?EIO=4&transport=polling"
        with self.assertRaises(urllib.error.HTTPError) as refused:
            urllib.request.urlopen(urllib.request.Request(address, headers={"Origin": "http://elsewhere.example"}))
        self.assertEqual(refused.exception.code, 400)


def coded(text):
    return base64.b64encode(text.encode()).decode()


class Process(unittest.TestCase):
    def test_its_start_is_little_work(self):
        def worked():
            return sum(os.times()[2:4])  # seconds, by processes that have ended
        before = worked()
        Server().close()
        self.assertLess(worked() - before, 3)  # about 0.4

    def test_it_comes_back_where_the_game_knows_it_and_ends_with_its_owner(self):
        own = Server()
        self.addCleanup(own.close)
        own.end()
        address = own.settings["GAME_SERVER"]
        owner = subprocess.Popen(["sleep", "60"])
        own.start("--port", address.split(":")[2].split("/")[0], "--until", str(owner.pid))
        self.assertEqual(own.settings["GAME_SERVER"], address)
        owner.kill()
        owner.wait()
        own.process.wait(PATIENCE)

    def test_it_begins_whatever_is_damaged(self):
        own = Server("--chat-port", "0")
        self.addCleanup(own.close)
        data = own.path / "data"
        for name in ("certificate.pem", "key.pem", "players.sqlite"):
            Player(own, "phone-1", "Ana")
            own.process.terminate()
            own.process.wait()
            own.end()
            whole = (data / name).read_bytes()
            (data / name).write_bytes(whole[:len(whole) // 2])
            own.start("--chat-port", "0")
            self.assertIs(Player(own, "phone-1").login()["data"], name != "players.sqlite", name)
        self.assertEqual((data / "players.damaged.sqlite").read_bytes(), whole[:len(whole) // 2])
        self.assertIn("damaged. It is set aside", (own.path / "log").read_text())
        # A letter that was numbered by the day of her stay, as one of the lost ones was, and one bought in 1970.
        with sqlite3.connect(data / "players.sqlite") as players:
            players.execute("insert into mail values ('phone-1', 'post-3', 12, 'net', 5, ?)", (int(time.time()) + 86400,))
            players.execute("insert into mail values ('phone-1', 'CL0', 7, 'rbox', 1, ?)", (3650 * 86400,))
        own.end()
        own.start("--chat-port", "0")
        post, bought = Player(own, "phone-1").ask("LOAD_MAIL")["mail_data"]
        self.assertEqual((post["type"], bought["type"]), ("net", "rbox"))
        self.assertNotEqual(post["event_id"], "post-3")

    def test_its_certificate_holds_on_any_day(self):
        own = Server("--chat-port", "0")
        self.addCleanup(own.close)
        path, key = own.path / "data" / "certificate.pem", own.path / "data" / "key.pem"

        def openssl(*words):
            subprocess.run(["openssl", *words], check=True, capture_output=True)

        openssl("req", "-x509", "-key", key, "-days", "3650", "-subj", "/CN=localhost", "-addext",
                "subjectAltName=IP:127.0.0.1", "-out", path)
        before = path.read_bytes()
        own.end()
        with unittest.mock.patch.dict(os.environ, PATH="/nowhere"):
            own.start("--chat-port", "0")
        Player(own, "phone-1")
        self.assertEqual(path.read_bytes(), before, "where there is no openssl it serves on")
        used = []
        for _ in range(2):
            own.end()
            with unittest.mock.patch.dict(os.environ, OPENSSL_CONF="/nowhere"):  # some set it for another program
                own.start("--chat-port", "0")
            Player(own, "phone-1")
            used.append(path.read_bytes())
        self.assertEqual(*used, "one from before is made anew, once")
        for second in (0, 253402214400):  # the first and the last day
            openssl("verify", "-attime", str(second), "-CAfile", path, path)

    def test_only_who_reads_the_settings_finds_it(self):
        own = Server("--chat-port", "0")
        self.addCleanup(own.close)
        secure = [address for address in own.settings.values() if address.startswith("https:")]
        hidden = secure[0].split("/")[3]
        for address in secure:
            for guess in ("", "x/"):
                with self.assertRaises(urllib.error.HTTPError, msg=address) as refused:
                    own.raw(address.replace(hidden + "/", guess), "{}")
                self.assertEqual(refused.exception.code, 404)
        for game in json.loads(own.raw(own.settings["OTHER_GAMES"] + "index.php"))["link"]:
            self.assertNotIn(hidden, game["url"], "the arguments of a browser are no secret")
            self.assertIn("Brontavel", own.raw(game["url"]))

    def test_what_it_keeps_is_its_owners_alone(self):
        own = Server("--chat-port", "0")
        self.addCleanup(own.close)
        for file in (own.path / "settings.json", *(own.path / "data").iterdir()):
            self.assertEqual(file.stat().st_mode & 0o077, 0, file.name)

    def test_without_the_switch_nobody_controls_it(self):
        own = Server("--chat-port", "0")
        self.addCleanup(own.close)
        self.assertNotIn("TEST", own.settings)
        with self.assertRaises(urllib.error.HTTPError):
            own.raw(own.settings["CHAT_SERVER"] + "test/clock")
        self.assertEqual((own.path / "data" / "key.pem").stat().st_mode & 0o077, 0, "the key is its owner's alone")
