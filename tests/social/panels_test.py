"""Runs panels.lua, which compares the lobby's panels with the data of the lobby client. This script plays the other users."""
import json
import os
import pathlib
import sys
import tempfile

GAME, os.environ["LOBBY_SERVER"] = sys.argv[1:]
os.environ["LOBBY_CLIENT"] = ""
sys.path.insert(0, "tests/lobby")
from lobby_peer import Command, LobbyServer, Peer, Program, team  # noqa: E402

NAMES = ["Ada", "Bo", "Cleo", "Di"]

server = LobbyServer(accounts=[{"aid": str(number), "token": "t", "name": name} for number, name in enumerate(NAMES, 1)])


def log_in_peer(aid):
    peer = Peer(server.address, aid, "t")
    peer.log_in()
    return peer


def send_message_to_ada(peer, text):
    peer.send_message(peer.open_channel("1").channelId, text)


def invite_ada(peer):
    own_team = peer.request(Command.pellobby_team_create, team.S_CREATE_TEAM(maxUser=4, gameId="brawlweave")).team
    peer.request(Command.pellobby_team_invite, team.S_INVITE(teamId=own_team.teamId, aid="1"))


with tempfile.TemporaryDirectory() as home:
    data_folder = pathlib.Path(home) / "brawlweave"
    data_folder.mkdir()
    (data_folder / "settings.json").write_text(json.dumps({"SocialServer": server.address}))
    ada, bo, di = log_in_peer("1"), log_in_peer("2"), log_in_peer("4")
    for peer, target in ((ada, "2"), (ada, "3"), (bo, "1"), (di, "1")):
        peer.follow(target)
    ada.close()
    game = Program(GAME, "--headless", "--fps", "2", "--run", "tests/social/panels.lua", XDG_DATA_HOME=home)
    data_by_word = {"hello": lambda: send_message_to_ada(bo, "hello"),
                    "more": lambda: [send_message_to_ada(bo, f"line {number}") for number in range(30)],
                    "last": lambda: send_message_to_ada(bo, "the last one"),
                    "another": lambda: send_message_to_ada(bo, "another one"),
                    "fan": lambda: send_message_to_ada(di, "I like your hat"),
                    "invitation": lambda: invite_ada(bo)}
    try:
        lines_read = 0
        for word, send_data in data_by_word.items():
            lines_read = game.wait_for_line(f"WANTED {word}", lines_read, timeout_seconds=500)
            send_data()
        assert game.process.wait(timeout=500) == 0
    except BaseException:
        print(*game.lines[-60:], sep="\n")
        raise
    finally:
        game.kill()
        server.close()
