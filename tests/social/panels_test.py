"""Runs panels.lua, which compares the lobby's panels with the data of the lobby client. This script plays the other users."""
import json
import os
import pathlib
import sys
import tempfile

GAME, os.environ["LOBBY_SERVER"] = sys.argv[1:]
os.environ["LOBBY_CLIENT"] = ""
sys.path.insert(0, "tests/lobby")
from lobby_peer import LobbyServer, Peer, Program, chat, relation, team, user  # noqa: E402

LOGIN, RELATION, SEND, CREATE_CHANNEL, CREATE_TEAM, INVITE = 37, 43, 55, 59, 65, 67
NAMES = ["Ada", "Bo", "Cleo", "Di"]

server = LobbyServer(accounts=[{"aid": str(number), "token": "t", "name": name} for number, name in enumerate(NAMES, 1)])


def log_in_peer(aid):
    peer = Peer(server.address, aid, "t")
    peer.request(LOGIN, user.S_LOGIN_REQUEST(), user.C_LOGIN_RESPONSE)
    return peer


def follow_users(peer, *target_aids):
    for target in target_aids:
        peer.request(RELATION, relation.S_RELATION_REQUEST(target=target), relation.C_RELATION_RESPONSE)


def send_message_to_ada(peer, text):
    conversation = peer.request(CREATE_CHANNEL, chat.S_CREATE_CHANNEL(targets=["1"]), chat.C_CREATE_CHANNEL).channelInfo
    peer.request(SEND, chat.S_SEND_CHANNEL_MESSAGE(channelId=conversation.channelId, message=text), chat.C_SEND_CHANNEL_MESSAGE)


def invite_ada(peer):
    own_team = peer.request(CREATE_TEAM, team.S_CREATE_TEAM(maxUser=4, gameId="brawlweave"), team.C_CREATE_TEAM).team
    peer.request(INVITE, team.S_INVITE(teamId=own_team.teamId, aid="1"), team.C_INVITE)


with tempfile.TemporaryDirectory() as home:
    data_folder = pathlib.Path(home) / "brawlweave"
    data_folder.mkdir()
    (data_folder / "settings.json").write_text(json.dumps({"SocialServer": server.address}))
    ada, bo, di = log_in_peer("1"), log_in_peer("2"), log_in_peer("4")
    follow_users(ada, "2", "3")
    follow_users(bo, "1")
    follow_users(di, "1")
    ada.close()
    game = Program(GAME, "--headless", "--fps", "2", "--run", "tests/social/panels.lua", XDG_DATA_HOME=home)
    data_by_word = {"hello": lambda: send_message_to_ada(bo, "hello"),
                    "more": lambda: [send_message_to_ada(bo, f"line {number}") for number in range(30)],
                    "last": lambda: send_message_to_ada(bo, "the last one"),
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
