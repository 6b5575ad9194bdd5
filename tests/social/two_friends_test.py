"""Two games and the lobby between them: search, follow, chat, invite, leave, refuse; and the server dies once."""
import json
import os
import pathlib
import sys
import tempfile

GAME, os.environ["LOBBY_SERVER"] = sys.argv[1:]
os.environ["LOBBY_CLIENT"] = ""
sys.path.insert(0, "tests/lobby")
from lobby_peer import LobbyServer, Program  # noqa: E402

server = LobbyServer()
with tempfile.TemporaryDirectory() as home:
    players = {}
    try:
        for name in ("Ada", "Bo"):
            own = pathlib.Path(home) / name / "brawlweave"
            own.mkdir(parents=True)
            (own / "settings.json").write_text(json.dumps({"SocialPlayer": name, "SocialServer": server.address}))
            players[name] = Program(GAME, "--headless", "--run", "tests/social/two_friends.lua",
                                    XDG_DATA_HOME=str(own.parent))
        for player in players.values():
            player.wait_for("IN A TEAM", seconds=120)
        server.stop()
        server.start()
        for name, player in players.items():
            assert player.process.wait(timeout=150) == 0, name + ":\n" + "\n".join(player.lines[-60:])
    except BaseException:
        for name, player in players.items():
            print(name + ":", *player.lines[-40:], sep="\n")
        raise
    finally:
        for player in players.values():
            player.kill()
        server.close()
