"""The addresses that the game calls: https for the game itself, http for chat and pages."""
import json
import logging
import pathlib

from aiohttp import web

import tables
from chat import CHANNEL, ODD

SECURE = {"CURRENT_SERVER": "Dravenel/Etc/CurrentServer.php", "GAME_SERVER": "Dravenel/Common/GameProcessor.php",
          "ADMIN_SERVER": "Dravenel/Common/AdminProcessor.php", "LOG_SERVER": "logncrash/v1/log"}
PAGES = {"FACEBOOK_ADDR": "community", "TERMS_ADDR": "terms", "POLICY_ADDR": "policy", "ANDROID_MARKET": "store",
         "ONESTORE_MARKET": "store", "APPLE_MARKET": "store"}
ABOUT = """Brontavel: {}

Your progress lies on your own machine, usually in ~/.local/share/brontavel.
The game's server runs there, too, and the game sends nothing out of the machine.
Nothing costs money, though the shop names prices.
{}
"""
ENDINGS = {"terms": "Play as you like.",
           "policy": "Delete that folder, and nothing is left that the game knows of you.",
           "community": "The other players are the server's own, and have no page.",
           "store": "There is no app store here."}
MORE = {"SUPPORT_MAIL": "support@localhost", "DEVELOPER_MAIL": "developer@localhost", "PRIVILEGED_ACCOUNTS": ""}
GAMES = pathlib.Path(__file__).parent.parent / "assets/res/UI/Games"  # their pictures
log = logging.getLogger("server")


async def plainly(request, name, body, answer):
    return web.Response(text=answer(), content_type="application/json")


@web.middleware
async def farewell(request, handler):
    """Who is gone before the answer is an everyday thing. What is hidden in a path stays out of the log."""
    try:
        return await handler(request)
    except ConnectionResetError:
        log.info("%s: gone before the answer", pathlib.PurePath(request.path).name)
        return web.Response()


@web.middleware
async def patiently(request, handler):
    """What is no packet of the chat ends its connection, and no more."""
    try:
        return await handler(request)
    except ODD as odd:
        if not request.path.startswith("/socket.io/"):
            raise
        log.info("chat: an odd packet (%s)", type(odd).__name__)
        return web.Response(status=400)


class Endpoints:
    """respond turns a request and the function that answers it into a response; tests put one with faults there."""

    def __init__(self, clock, game, chat, respond=plainly):
        self.clock, self.game, self.chat, self.respond = clock, game, chat, respond

    def secure(self, hidden):
        """Others on this machine see the port and the players' ids, so the paths begin with a part that they don't see.
        Pages have none: what a browser opens, others see, too."""
        app = web.Application(client_max_size=4 << 20, middlewares=[farewell])
        for path, handler in zip(SECURE.values(), (self.status, self.play, self.play, self.log_line)):
            app.router.add_post(f"/{hidden}/{path}", handler)
        app.add_routes([web.get(f"/{hidden}/quorvel/index.php", self.other_games),
                        web.static(f"/{hidden}/quorvel", GAMES), web.get("/page/{name}", self.page)])
        return app

    def plain(self, *more):
        app = web.Application(middlewares=[farewell, patiently])
        app.add_routes([web.get("/" + CHANNEL, self.history), web.get("/page/{name}", self.page), *more])
        self.chat.sockets.attach(app)
        return app

    async def status(self, request):
        def answer():
            return json.dumps({"code": 0, "time": self.clock.now(), "mode": "live", "chat": True, "vvip": False})
        return await self.respond(request, "STATUS", await text_of(request), answer)

    async def play(self, request):
        body = await text_of(request)
        kind = request_type(body)

        def answer():
            reply = self.game.answer(body)
            log.info("%s %s %s", kind, reply["code"], reply.get("errmsg", "").encode("unicode_escape").decode())
            return json.dumps(reply)
        return await self.respond(request, kind, body, answer)

    async def log_line(self, request):
        return await self.respond(request, "LOG", await text_of(request), lambda: '{"code": 0}')

    async def history(self, request):
        return await self.respond(request, "HISTORY", "", self.chat.history)

    async def other_games(self, request):
        def answer():
            links = [{"type": number == 0, "kor": korean, "eng": english,
                      "img": str(request.url.with_name(f"{picture}.png")),
                      "url": str(request.url.with_path(f"/page/{picture}"))}
                     for number, (picture, english, korean) in enumerate(tables.now.games)]
            return json.dumps({"code": 0, "link": links})
        return await self.respond(request, "GAMES", "", answer)

    async def page(self, request):
        name = request.match_info["name"]
        return web.Response(text=ABOUT.format(name, ENDINGS.get(name, "Only Brontavel is here to play.")))


async def text_of(request):
    return (await request.read()).decode(errors="replace")


def request_type(body):
    """A plain word, so that it can stand in the log."""
    try:
        kind = json.loads(body)["request_type"]
        return kind if isinstance(kind, str) and kind.isidentifier() else "?"
    except (ValueError, TypeError, KeyError, RecursionError):
        return "?"


def settings(secure, plain):
    """What the game has to know of these addresses."""
    known = {name: secure + path for name, path in SECURE.items()}
    known["CHAT_SERVER"] = plain
    for name in ("CURRENT_SERVER", "GAME_SERVER", "ADMIN_SERVER", "CHAT_SERVER"):
        known[name + "_TEST"] = known[name]
    known["OTHER_GAMES"] = secure + "quorvel/"
    return {**known, **{name: f"{plain}page/{page}" for name, page in PAGES.items()}, **MORE}
