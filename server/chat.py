"""The world chat: one channel, its last lines, and bans."""
import base64
import inspect
import json
import logging

import socketio

from store import visible

CHANNEL = "TOVEL_WORLD"
KEPT = 50
PLAYER, NOTICE = 1, 2
LONGEST = 2000
ODD = (ValueError, TypeError, LookupError, AttributeError, ArithmeticError, RecursionError)
log = logging.getLogger("server")


def one_line(record):
    """The libraries below tell of every packet that they can't read with a traceback."""
    if record.exc_info:
        record.msg, record.args = "chat: an odd packet (%s)", (record.exc_info[0].__name__,)
        record.exc_info = None
    return True


wire = logging.getLogger("server.chat")
wire.setLevel(logging.ERROR)
wire.addFilter(one_line)


def patiently(event, handler):
    """Whatever somebody sends, it ends with a line in the log at worst."""
    async def handle(who, *said):
        try:
            await handler(who, *said)
        except ODD as odd:
            log.info("chat: an odd %s (%s)", event, type(odd).__name__)
    return handle


async def done(step):
    """Some versions of python3-socketio have taken the step by now, others take it when it is awaited."""
    if inspect.isawaitable(step):
        await step


class Chat:
    def __init__(self, store, clock):
        self.store, self.clock = store, clock
        # always_connect: the connection is confirmed before the welcome goes out.
        self.sockets = socketio.AsyncServer(async_mode="aiohttp", always_connect=True, async_handlers=False,
                                            logger=wire, engineio_logger=wire)
        self.sockets.on("connect", self.welcome)
        for event, handler in (("join", self.join), ("checkban", self.check_ban), ("send", self.send), ("disconnect", self.leave)):
            self.sockets.on("io:" + event, patiently(event, handler))

    async def welcome(self, who, _environment, _auth=None):
        await self.sockets.emit("io:welcome", "", to=who)

    async def join(self, who, channel=None, *_):
        if channel == CHANNEL:
            await done(self.sockets.enter_room(who, CHANNEL))

    async def leave(self, who, *_):
        await done(self.sockets.leave_room(who, CHANNEL))

    async def check_ban(self, who, name="", *_):
        """Remembers whom the connection belongs to, and tells her when she is banned."""
        await self.sockets.save_session(who, {"name": name})
        await self.is_banned(who, name)

    async def is_banned(self, who, name):
        """Tells a banned player until when."""
        found = self.store.rows("select until from ban where visible(name) = ? and until > ?", visible(str(name)), self.clock.now())
        if found:
            await self.sockets.emit("io:ban", str(found[0][0]), to=who)
        return bool(found)

    async def send(self, who, text="", *_):
        """Passes a player's line on, with its known members only and always as a player's."""
        line = json.loads(text[:LONGEST])
        name, words = (base64.b64decode(line[member], validate=True).decode() for member in "nm")
        look = {part: int(line["avatar"][part]) for part in "ghbwpv"}
        if line["c"] != CHANNEL:
            return
        owner = (await self.sockets.get_session(who)).get("name", name)
        if not (await self.is_banned(who, owner) or await self.is_banned(who, name)):
            await self.say(name, words, PLAYER, look)

    async def say(self, name, words, kind, look=None):
        name, words = (base64.b64encode(part.encode()).decode() for part in (name, words))
        line = {"n": name, "c": CHANNEL, "m": words, "t": self.clock.now(), "i": kind, **({"avatar": look} if look else {})}
        text = json.dumps(line, separators=(",", ":"))
        self.store.run("insert into line (text) values (?)", text)
        self.store.run("delete from line where number <= (select max(number) from line) - ?", KEPT)
        await self.sockets.emit(CHANNEL, text, room=CHANNEL)

    async def ban(self, name, until):
        self.store.run("replace into ban values (?, ?)", name, until)
        manager = self.sockets.manager
        if "/" not in manager.get_namespaces():  # nobody chats
            return
        for who, _ in list(manager.get_participants("/", None)):
            if visible(str((await self.sockets.get_session(who)).get("name"))) == visible(name):
                await self.is_banned(who, name)

    def history(self):
        """Oldest first, each line as the text of its object."""
        lines = [text for (text,) in self.store.rows("select text from line order by number")]
        return json.dumps(lines, separators=(",", ":"))
