"""A server in a scratch folder, and a player who speaks to it as the game does."""
import json
import pathlib
import ssl
import subprocess
import tempfile
import time
import urllib.request

RUN = pathlib.Path(__file__).parent.parent / "run"
PATIENCE = 60  # seconds until what doesn't come is a fault, for the machine may have much else to do


class Server:
    def __init__(self, *options):
        self.folder = tempfile.TemporaryDirectory(prefix="brontavel-server-")
        self.path = pathlib.Path(self.folder.name)
        self.start(*options)

    def start(self, *options):
        """Waits as the launcher does: for the settings file."""
        begun = time.monotonic()
        command = [RUN, "--data", self.path / "data", "--settings", self.path / "settings.json", *options]
        with (self.path / "log").open("a") as log:
            self.process = subprocess.Popen(command, stderr=log)
        while not (self.path / "settings.json").exists():
            if self.process.poll() is not None or time.monotonic() - begun > PATIENCE:
                raise RuntimeError((self.path / "log").read_text())
            time.sleep(0.01)
        self.settings = json.loads((self.path / "settings.json").read_text())
        self.trust = ssl.create_default_context(cafile=self.settings["CERTIFICATE"])

    def end(self):
        self.process.kill()
        self.process.wait()
        (self.path / "settings.json").unlink()

    def close(self):
        self.end()
        self.folder.cleanup()

    def raw(self, address, body=None):
        data = None if body is None else body.encode()
        trust = self.trust if address.startswith("https") else None
        with urllib.request.urlopen(address, data, timeout=PATIENCE, context=trust) as reply:
            return reply.read().decode()

    def control(self, name, /, **members):
        return json.loads(self.raw(self.settings["TEST"] + name, json.dumps(members)))

    def look(self, name):
        return json.loads(self.raw(self.settings["TEST"] + name))


class Player:
    """A device with a guest on it, whose clock is far ahead. Member order is the game's."""

    def __init__(self, server, user, name=None):
        self.server, self.user, self.device, self.key, self.stamp = server, user, user, "", 4_000_000_000
        self.login()
        if name:
            self.ask("INIT_PLAYER", nick_name=name, gender=2)
            self.login()

    def header(self):
        self.stamp += 1
        return {"user_id": self.user, "times": self.stamp, "device_id": self.device, "os_type": "android",
                "new_os_type": "android", "locale": "en", "app_version": 10203, "sso_key": self.key}

    def ask(self, kind, endpoint="GAME_SERVER", **members):
        body = {"request_type": kind, **self.header(), **members}
        return json.loads(self.server.raw(self.server.settings[endpoint], json.dumps(body)))

    def login(self, version=0):
        reply = self.ask("GET_FIRST_CONNECT", setplayer=True, down_version=version)
        self.key = reply["sso_key"]
        return reply

    def stored(self):
        stored = self.server.look("player?user_id=" + self.user)
        stored.pop("sso_key")
        return stored
