"""Tests two games that meet in the lobby: search, follow, chat, invite, leave and refuse. The server is restarted once."""
import json
import os
import pathlib
import sys
import tempfile

GAME, os.environ["LOBBY_SERVER"] = sys.argv[1:]
os.environ["LOBBY_CLIENT"] = ""
sys.path.insert(0, "tests/lobby")
from lobby_peer import Command, LobbyServer, Peer, Program, team  # noqa: E402

TIMEOUT = 500  # seconds; a busy computer can be ten times slower than an idle one

server = LobbyServer(accounts=[{"aid": aid, "token": token, "name": name}
                               for aid, token, name in (("1", "one", "Ada"), ("2", "two", "Bo"), ("3", "three", "Cleo"))])
with tempfile.TemporaryDirectory() as home:
    players = {}

    def notify_game(player_name, notification):
        """Notifies a game of something that its player can't see, by creating a file in a folder that the game watches."""
        (pathlib.Path(home) / player_name / "notifications" / notification).touch()

    try:
        for name in ("Ada", "Bo"):
            home_folder = pathlib.Path(home) / name / "brawlweave"
            home_folder.mkdir(parents=True)
            (home_folder.parent / "notifications").mkdir()
            (home_folder / "settings.json").write_text(json.dumps({"SocialPlayer": name, "SocialServer": server.address}))
            players[name] = Program(GAME, "--headless", "--fps", "2", "--content", str(home_folder.parent / "notifications"), "--run",
                                    "tests/social/two_friends.lua", XDG_DATA_HOME=str(home_folder.parent))
        players["Bo"].wait_for_line("PANELS CLOSED", timeout_seconds=TIMEOUT)
        notify_game("Ada", "Bo has closed the panels")
        for player in players.values():
            player.wait_for_line("IN A TEAM", timeout_seconds=TIMEOUT)
        cleo = Peer(server.address, "3", "three")
        cleo.follow("2")
        bo = cleo.get_user("2")
        for game in bo.games.values():
            cleo.request(Command.pellobby_team_ask_join, team.S_ASK_JOIN(teamId=game.team.team_id, toAid="2"))
        cleo.close()
        players["Bo"].wait_for_line("REQUEST RECEIVED", timeout_seconds=TIMEOUT)
        server.stop()
        server.start()
        notify_game("Bo", "the server has restarted")
        players["Bo"].wait_for_line("INVITATIONS REFUSED", timeout_seconds=TIMEOUT)
        notify_game("Ada", "Bo refuses invitations")
        for name, player in players.items():
            assert player.process.wait(timeout=TIMEOUT) == 0, name + ":\n" + "\n".join(player.lines[-60:])
        ada = Peer(server.address, "1", "one")
        ada.log_in()
        conversation = ada.open_channel("2")
        ada.close()
        assert conversation.unread == 0, "the messages are read, because Ada had the conversation open all the time"
    except BaseException:
        for name, player in players.items():
            print(name + ":", *player.lines[-40:], sep="\n")
        raise
    finally:
        for player in players.values():
            player.kill()
        server.close()
