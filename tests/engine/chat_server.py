"""A Socket.IO server for SocketTest: prints its port, then does what the client's events ask for.

Given a certificate and its key, it speaks over TLS.
"""
import asyncio
import ssl
import sys

import socketio
from aiohttp import web

io = socketio.AsyncServer(async_mode="aiohttp")


@io.event
async def connect(sid, environ):
    return "/refuse/" not in environ["PATH_INFO"]


@io.event
async def say(sid, text):
    await io.emit("said", text, to=sid)


@io.event
async def structure(sid, text):
    await io.emit("structure", {"text": text, "list": [1, None]}, to=sid)


@io.event
async def call(sid, text):
    async def answered(*_):
        await io.emit("said", "acknowledged", to=sid)

    await io.emit("question", text, to=sid, callback=answered)


@io.event
async def leave(sid, text):
    await io.disconnect(sid)


async def ping(request):
    """Tells the client what it answered, which the protocol's implementation keeps to itself."""
    line = web.WebSocketResponse()
    await line.prepare(request)
    await line.send_str("0{}")
    await line.receive_str()
    await line.send_str("40{}")
    await line.send_str("2")
    await line.send_str(f'42["said", "{await line.receive_str()}"]')
    return line


async def main():
    app = web.Application()
    io.attach(app)
    io.attach(app, "refuse/socket.io")
    app.router.add_get("/ping/socket.io/", ping)
    runner = web.AppRunner(app)
    await runner.setup()
    context = None
    if len(sys.argv) > 2:
        context = ssl.SSLContext(ssl.PROTOCOL_TLS_SERVER)
        context.load_cert_chain(*sys.argv[1:])
    site = web.TCPSite(runner, "127.0.0.1", 0, ssl_context=context)
    await site.start()
    print(runner.addresses[0][1], flush=True)
    await asyncio.get_running_loop().run_in_executor(None, sys.stdin.read)  # until the test closes it


asyncio.run(main())
