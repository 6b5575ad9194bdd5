"""One game among friends whom this script plays: what the panels show is compared with what the game knows of them."""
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


def come(aid):
    peer = Peer(server.address, aid, "t")
    peer.ask(LOGIN, user.S_LOGIN_REQUEST(), user.C_LOGIN_RESPONSE)
    return peer


def follow(peer, *targets):
    for target in targets:
        peer.ask(RELATION, relation.S_RELATION_REQUEST(target=target), relation.C_RELATION_RESPONSE)


def say(peer, text):
    talk = peer.ask(CREATE_CHANNEL, chat.S_CREATE_CHANNEL(targets=["1"]), chat.C_CREATE_CHANNEL).channelInfo
    peer.ask(SEND, chat.S_SEND_CHANNEL_MESSAGE(channelId=talk.channelId, message=text), chat.C_SEND_CHANNEL_MESSAGE)


def invite(peer):
    own = peer.ask(CREATE_TEAM, team.S_CREATE_TEAM(maxUser=4, gameId="brawlweave"), team.C_CREATE_TEAM).team
    peer.ask(INVITE, team.S_INVITE(teamId=own.teamId, aid="1"), team.C_INVITE)


with tempfile.TemporaryDirectory() as home:
    own = pathlib.Path(home) / "brawlweave"
    own.mkdir()
    (own / "settings.json").write_text(json.dumps({"SocialServer": server.address}))
    ada, bo, di = come("1"), come("2"), come("4")
    follow(ada, "2", "3")
    follow(bo, "1")
    follow(di, "1")
    ada.close()
    game = Program(GAME, "--headless", "--fps", "2", "--run", "tests/social/panels.lua", XDG_DATA_HOME=home)
    wishes = {"hello": lambda: say(bo, "hello"), "more": lambda: [say(bo, f"line {number}") for number in range(30)],
              "last": lambda: say(bo, "the last one"), "fan": lambda: say(di, "I like your hat"), "invitation": lambda: invite(bo)}
    try:
        seen = 0
        for wish, grant in wishes.items():
            seen = game.wait_for(f"WANTED {wish}", seen, seconds=500)
            grant()
        assert game.process.wait(timeout=500) == 0
    except BaseException:
        print(*game.lines[-60:], sep="\n")
        raise
    finally:
        game.kill()
        server.close()
