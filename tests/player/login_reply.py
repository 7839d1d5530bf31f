#!/usr/bin/python3
"""Prints the login reply that the local server gives a player who has everything, by its own tables.

login_reply.py [COLUMNS]: how many columns of each sea lie under fog; most of a real reply's length is that.
"""
import json
import pathlib
import sys

sys.path.insert(0, str(pathlib.Path(__file__).parents[2] / "server"))
sys.dont_write_bytecode = True
import game  # noqa: E402
import store  # noqa: E402

USER = "dev-1"
HEADER = {"user_id": USER, "times": 1000, "device_id": USER, "os_type": "android", "new_os_type": "android",
          "locale": "en", "app_version": 10203}
CREW = {"level": 30, "hired": True, "gender": 1, "hair": 3, "body": 4, "wing": 0, "pole": 1, "vehicle": 2}


def everything(columns):
    tables = game.tables.now.download
    fog = ",".join(f"{x},{y}" for x in range(columns) for y in range(20))
    sea = {"map_clear": 200, "map_treasure": 1023, "spot": 1700000000, "map_boss": "3:1700000000", "cloud": fog,
           "map_pos": {"x": 12, "y": 7}}
    owned = {kind: [1] * (len(tables["dequip"]["equip_" + kind]) - 1) + [2] for kind in game.KINDS}
    return {
        "player": {"level": 200, "gold": 9 * 10**12, "dia": 123456, "tovel": 777, "dark": 55, "gmedal": 44, "spend": 3,
                   "mileage": 21, "heart": 9, "ad_count": 2, "ad_timer": 1700000000, "map": 5, "time": 1700000000000,
                   "totaltime": 4500, "speed": 1500, "move": True, "pathx": [5, 6, 7, 8], "pathy": [3, 3, 3, 4],
                   "itemcount": [1, 2, 3, 4, 5], "vip": 6,
                   "mapinfo": {"MapDate": 1700000000, **dict.fromkeys(tables["dmap"], sea)},
                   "shopinfo": {key: {"c": 1, "d": 0} for key in tables["dnshop"]}, **owned},
        "achievement": {name: {"Count": 7, "Reward": entry["Max"][0]} for name, entry in tables["dachievement"].items()},
        **{kind: {name: {"Lv": len(entry["NCnt"]), "Cnt": 5} for name, entry in tables["d" + kind].items()}
           for kind in ("pet", "treasure", "medal")},
        "build": {name: {"Lv": len(entry["Up"]), "Set": [2] * entry["Mx"], "IX": list(range(entry["Mx"])),
                         "IY": [9] * entry["Mx"], "Time": [1700000000] * entry["Mx"]}
                  for name, entry in tables["dbuild"].items()}
        | {"Tiled": {"cloud": 31, "time": 1, "totaltime": 2, "move": True, "pathx": [1, 2], "pathy": [3, 4]}},
        "bowl": {f"bowl{n}": {"fish": ["Normal_3", "Rare_1"], "time": [1700000000, 1700000300], "savegold": 10 * n,
                              "level": n} for n in range(1, 5)},
        "worldboss": {"level": 12, "hp": 5000, "index": 3},
        "dailyreward": {"MCount": 4, "MDate": 1700000000, "DCount": 2, "DPlayTime": 900, "BGold": 60, "BMove": 30},
        "guild": {"make": True, "name": "Anglers", "emblem": 3, "level": 31, "score": 400000, "date": "2023-11-14",
                  "skill": [15, 5, 10, 0], "members": [{"grade": 6, "score": 9, **CREW, "name": "Mina"}]
                  + [{"grade": 3, "score": 8, **CREW, "name": f"Crew {n}"} for n in range(19)],
                  "recruits": [{"grade": 1, "score": 0, **CREW, "name": ""}] * 3},
    }


def main():
    clock = store.Clock()
    clock.move(now=1700000000)
    server = game.Game(store.Store(":memory:"), clock)
    server.answer(json.dumps({**HEADER, "request_type": "INIT_PLAYER", "nick_name": "Mina", "gender": 2}))
    for name, members in everything(int(sys.argv[1]) if len(sys.argv) > 1 else 5).items():
        server.store.merge(USER, name, members)
    ask = {**HEADER, "request_type": "GET_FIRST_CONNECT", "setplayer": True, "down_version": 0}
    print(json.dumps(server.answer(json.dumps(ask)), separators=(",", ":")))


main()
