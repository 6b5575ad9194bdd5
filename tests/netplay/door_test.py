"""Somebody names an address where no relay is, or none that answers: they read so, and are at home."""
import os
import socket
import subprocess
import sys
import tempfile
import threading

GAME = """
local hud, players = require "match/hud", require "match/players"
local shout, read = hud.ShowBanner
function hud.ShowBanner(words, ...) read = words return shout(words, ...) end
engine.Log.Expect "[Network]"
wait(1)
require("online/match").Join("brawl", "Ada", "127.0.0.1:%d")
for _ = 1, 100000 do -- they go by faster than a busy machine answers
    local isOpen = not game.LoadingScreenManager.Instance.isShowingLoadingScreen
    if read == "Nobody opens" and isOpen and players.GetLocalPlayer().fighter then quit(0) end
    waitFrame()
end
print("The last that one read was " .. tostring(read))
quit(1)
"""


def visit(answer):
    """The game's result, where `answer` gets each connection."""
    listener = socket.create_server(("127.0.0.1", 0))
    threading.Thread(target=lambda: answer(listener.accept()[0]), daemon=True).start()
    with tempfile.NamedTemporaryFile("w", suffix=".lua") as script:
        script.write(GAME % listener.getsockname()[1])
        script.flush()
        return subprocess.run([os.environ["BRAWLWEAVE"], "--headless", "--fast", "--run", script.name]).returncode


kept = []
sys.exit(visit(lambda client: client.close()) or visit(kept.append))
