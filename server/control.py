"""The control requests of tests: clock, players, mail, chat, and answers that go wrong. README.md describes them all."""
import asyncio
import collections
import json

from aiohttp import web

import game
from store import merged


class Control:
    def __init__(self, store, clock, play, chat):
        self.store, self.clock, self.play, self.chat = store, clock, play, chat
        self.faults, self.seen = {}, collections.deque(maxlen=1000)

    def routes(self):
        names = ("reset", "clock", "player", "mail", "rank", "chat", "ban", "fault")
        return [web.post(f"/test/{name}", self.safely(getattr(self, f"set_{name}"))) for name in names] + [
            web.get(f"/test/{name}", self.safely(getattr(self, f"get_{name}"))) for name in ("clock", "player", "requests")]

    def safely(self, operation):
        """Gives an operation the members of the body, or of the query, and tells what is wrong with them."""
        async def handle(request):
            try:
                members = json.loads(await request.text() or "{}") if request.method == "POST" else dict(request.query)
                reply = operation(**members)
                reply = await reply if asyncio.iscoroutine(reply) else reply
                return web.json_response({"code": 0, **(reply or {})})
            except (TypeError, ValueError, KeyError) as wrong:
                return web.json_response({"code": -1, "errmsg": repr(wrong)}, status=400)
        return handle

    def set_reset(self):
        self.store.clear()
        self.clock.reset()
        self.faults.clear()
        self.seen.clear()

    def get_clock(self):
        return {"now": self.clock.now()}

    def set_clock(self, now=None, advance=0, stopped=None):
        self.clock.move(now, advance, stopped)
        return self.get_clock()

    def set_player(self, user_id, **sections):
        unknown = set(sections) - set(game.LOGIN_SECTIONS)
        if unknown:
            raise ValueError(f"no section {unknown}")
        with self.store.transaction():
            if not self.store.section(user_id, "player"):
                self.play.make_player(user_id, "Tester", 2, times=self.clock.now())  # as if she had played
            for name, members in sections.items():
                self.store.merge(user_id, name, members)

    def get_player(self, user_id):
        sections = self.store.sections(user_id)
        if not sections:
            raise KeyError(user_id)
        return {"user_id": user_id, "sso_key": self.store.key(user_id), **sections, "mail": self.play.mails(user_id)}

    def set_mail(self, user_id, type, count, index=7, days=7):
        self.play.send_mail(user_id, f"test-{self.clock.now()}", index, type, count, days)

    def set_rank(self, user_id, type, score):
        self.play.set_score(user_id, {"type": type, "score": score})

    async def set_chat(self, name, text, kind=1):
        await self.chat.say(name, text, kind, dict.fromkeys(game.LOOK, 1) if kind == 1 else None)

    async def set_ban(self, name, until):
        await self.chat.ban(name, until)

    def get_requests(self):
        seen = list(self.seen)
        self.seen.clear()
        return {"requests": seen}

    # Faults

    def set_fault(self, request, times=1, **fault):
        how = fault.get("how")
        if how not in (None, "silent", "cut", "stray", "garbage", "slow"):
            raise ValueError(f"no fault {how}")
        self.faults.pop(request, None)
        if times:
            self.faults[request] = {"left": times, **fault}

    def take_fault(self, name):
        key = name if name in self.faults else "*"
        fault = self.faults.get(key, {})
        if fault:
            fault["left"] -= 1
            if not fault["left"]:
                del self.faults[key]
        return fault

    async def respond(self, request, name, body, answer):
        """Answers as the server would, or as the fault for this request says. answer carries the request out."""
        fault = self.take_fault(name)
        carried_out = "answer" not in fault and fault.get("handled", True)
        text = answer() if carried_out else json.dumps(fault.get("answer", {}))
        if "set" in fault or "remove" in fault:
            text = json.dumps(changed(json.loads(text), fault.get("set", {}), fault.get("remove", [])))
        reply = json.loads(text)
        self.seen.append({"request": name, "body": body, "code": reply.get("code", 0) if isinstance(reply, dict) else 0})

        how = fault.get("how")
        if how == "slow":
            await asyncio.sleep(fault.get("seconds", 1))
        elif how == "stray":
            text = "Warning: stray output\n" + text
        elif how == "garbage":
            text = "<html><body>Bad gateway</body></html>"
        elif how in ("silent", "cut"):
            return await break_off(request, text.encode(), 0 if how == "silent" else len(text) // 2)
        return web.Response(text=text, content_type="application/json")


async def break_off(request, text, sent):
    """Closes the connection after so many bytes. The header goes out before: where nothing came at all on a connection
    used before, HTTP clients send the request again by themselves."""
    half = web.StreamResponse()
    half.content_length = len(text)
    await half.prepare(request)
    await half.write(text[:sent])
    request.transport.close()
    return half


def changed(reply, replaced, removed):
    """The reply with members set and removed by their paths, such as player.gold."""
    for path, value in replaced.items():
        for member in reversed(path.split(".")):
            value = {member: value}
        reply = merged(reply, value)
    for path in removed:
        *parents, last = path.split(".")
        inner = reply
        for member in parents:
            inner = inner[member]
        inner.pop(last, None)
    return reply
