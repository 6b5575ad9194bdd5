"""Tests joining a match at an address without a relay. The player sees a message and returns to the home scene."""
import os
import socket
import subprocess
import sys
import tempfile
import threading

GAME = """
local hud, players = require "match/hud", require "match/players"
local showBanner, shownText = hud.ShowBanner
function hud.ShowBanner(text, ...) shownText = text return showBanner(text, ...) end
engine.Log.ExpectError "[Network]"
wait(1)
require("online/match").Join("brawl", "Ada", "127.0.0.1:%d")
for _ = 1, 100000 do -- many frames, because they are faster than a connection on a busy computer
    local isOpen = not game.LoadingScreenManager.Instance.isShowingLoadingScreen
    if shownText == "Couldn't join the match" and isOpen and players.GetLocalPlayer().fighter then quit(0) end
    waitFrame()
end
print("The last shown text is " .. tostring(shownText))
quit(1)
"""


def run_joining_game(handle_connection):
    """Runs a game that joins a match, and returns its exit code. `handle_connection` is called with the connection."""
    listener = socket.create_server(("127.0.0.1", 0))
    threading.Thread(target=lambda: handle_connection(listener.accept()[0]), daemon=True).start()
    with tempfile.NamedTemporaryFile("w", suffix=".lua") as script:
        script.write(GAME % listener.getsockname()[1])
        script.flush()
        return subprocess.run([os.environ["BRAWLWEAVE"], "--headless", "--fast", "--run", script.name]).returncode


open_connections = []
# The first server closes the connection immediately. The second one never answers.
sys.exit(run_joining_game(lambda client: client.close()) or run_joining_game(open_connections.append))
