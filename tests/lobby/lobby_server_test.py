"""Tests the lobby server with an independent client."""
import contextlib
import pathlib
import re
import resource
import socket
import sqlite3
import struct
import subprocess
import time
import unittest

import grpc
from lobby_peer import (CLIENT, PROTO, Command, DeafPeer, ErrorCode, LobbyServer, Peer, Program, chat, common, example, math,
                        relation, team, user)


class ServerTest(unittest.TestCase):
    def setUp(self):
        self.server = LobbyServer()
        self.addCleanup(self.server.close)

    def connect_peer(self, aid, token, log_in=True):
        peer = Peer(self.server.address, aid, token)
        self.addCleanup(peer.close)
        if log_in:
            peer.log_in()
            peer.request(Command.pellobby_get_all_follows, relation.S_GET_ALL_FOLLOW(batchSize=10))
        return peer

    def test_profiles_and_relations_are_sent_to_other_users(self):
        ada = self.connect_peer("1", "one", log_in=False)
        info = ada.log_in()
        self.assertEqual((info.aid, info.name, info.is_online), ("1", "Ada", True))
        bo = self.connect_peer("2", "two")

        bo.request(Command.pellobby_update_relation, relation.S_RELATION_REQUEST(aid="3", target="1"))
        update = ada.wait_for_push(Command.pellobby_on_update_relation, relation.C_ON_RELATION_UPDATE)
        self.assertEqual((update.user.aid, update.changeInfo), ("2", relation.FOLLOW), "the sender is the account of the token")
        self.assertEqual(update.user.relation.relation, common.RELATION_FAN)
        ada.follow("2")
        fans = ada.request(Command.pellobby_get_paged_fans, relation.S_GET_FANS_REQUEST(limit=10)).data
        self.assertEqual(([fan.aid for fan in fans.users], fans.next_cursor, fans.count), (["2"], -1, 1))
        self.assertEqual(fans.users[0].relation.relation, common.RELATION_BIFOLLOW)

        job = ada.request(Command.pellobby_get_all_follows, relation.S_GET_ALL_FOLLOW(batchSize=10))
        batch = ada.wait_for_push(Command.pellobby_on_get_all_follows, relation.C_GET_ALL_FOLLOW_BATCH)
        self.assertEqual((batch.batchJobId, batch.users[0].aid), (job.batchJobId, "2"))

        profile = user.S_UPDATE_PROFILE_REQUEST(name="Bobo", intro="hi", config={"ReceiveOnlineNotify": True})
        bo.request(Command.pellobby_update_user, profile)
        self.assertEqual(ada.wait_for_profile().name, "Bobo", "followers are notified")
        self.assertNotEqual(bo.request_error_code(Command.pellobby_update_user, user.S_UPDATE_PROFILE_REQUEST(name="  ")), 0)
        bo.request(Command.pellobby_update_user, user.S_UPDATE_PROFILE_REQUEST(extra="{}"))
        info = ada.get_user("2")
        self.assertEqual((info.name, info.intro, info.extra, dict(info.config)),
                         ("Bobo", "hi", "{}", {"ReceiveOnlineNotify": True}))
        self.assertEqual(info.friends_count, 1)
        bo.request(Command.pellobby_update_user, user.S_UPDATE_PROFILE_REQUEST())
        info = ada.get_user("2")
        self.assertEqual((info.name, info.extra), ("Bobo", ""), "an empty update deletes only the extra data")
        found = ada.request(Command.pellobby_fuzzy_query_user, user.S_FUZZY_QUERY_USER(q="OBO", limit=20))
        self.assertEqual([found_user.aid for found_user in found.users], ["2"])
        strangers = ada.request(Command.pellobby_recommend_user, user.S_RECOMMEND_USER(limit=10))
        self.assertEqual([found_user.aid for found_user in strangers.users], ["3"])

        bo.request(Command.pellobby_logout, user.S_LOGOUT_REQUEST())
        # The first two notifications are about the extra data, and the third one is about the logout.
        status = [ada.wait_for_profile() for _ in range(3)][-1]
        self.assertEqual((status.aid, status.is_online), ("2", False))

    def test_search_and_recommendations_prefer_users_who_are_online(self):
        names = ["Иван", "Émilie", "Łukasz", "Νίκος", "Cleopatra", "Abo",
                 *(f"Player {number}" for number in range(30))]
        accounts = [*((f"d{index}", "t", name) for index, name in enumerate(names)),
                    ("1", "one", "Ada"), ("2", "two", "Bo"), ("3", "three", "Cleo"),
                    *((f"0{number}", "t", "Cleo") for number in range(25))]
        self.server = LobbyServer(accounts=[dict(zip(("aid", "token", "name"), account)) for account in accounts])
        self.addCleanup(self.server.close)
        ada, _ = self.connect_peer("1", "one"), self.connect_peer("2", "two")
        for typed, name in (("иван", "Иван"), ("ÉMI", "Émilie"), ("łuk", "Łukasz"), ("ΊΚΟΣ", "Νίκος")):
            found = ada.request(Command.pellobby_fuzzy_query_user, user.S_FUZZY_QUERY_USER(q=typed, limit=20))
            self.assertEqual([found_user.name for found_user in found.users], [name], typed)
        found = ada.request(Command.pellobby_fuzzy_query_user, user.S_FUZZY_QUERY_USER(q="bo", limit=20))
        self.assertEqual(found.users[0].aid, "2", "users who are online must come first")
        found = ada.request(Command.pellobby_fuzzy_query_user, user.S_FUZZY_QUERY_USER(q="cleo", limit=20))
        self.assertEqual(found.users[0].aid, "3", "exact matches come before longer names, and older accounts first")
        replies = [ada.request(Command.pellobby_recommend_user, user.S_RECOMMEND_USER(limit=10)) for _ in range(2)]
        batches = [[found_user.aid for found_user in reply.users] for reply in replies]
        self.assertEqual([batch[0] for batch in batches], ["2", "2"], "users who are online must come first")
        self.assertNotEqual(set(batches[0]), set(batches[1]))

    def test_messages_for_offline_users_arrive_at_their_next_login(self):
        ada = self.connect_peer("1", "one")
        channel = ada.open_channel("2")
        for text in ("first", "second"):
            request = chat.S_SEND_CHANNEL_MESSAGE(channelId=channel.channelId, aid="2", message=text)
            self.assertEqual(ada.request(Command.pellobby_chat_send_message, request).message.poster, "1")
        self.server.stop()
        self.server.start()
        bo = self.connect_peer("2", "two")
        received_texts = [bo.wait_for_message().message for _ in range(2)]
        self.assertEqual(received_texts, ["first", "second"])
        request = chat.S_CHANNEL_REQUEST(channelId=channel.channelId)
        self.assertEqual(bo.request(Command.pellobby_chat_get_channel_info, request).channelInfo.unread, 2)
        reading = chat.S_READ_MESSAGE(aid="1", channelId=channel.channelId)
        bo.request(Command.pellobby_chat_read_message, reading)
        self.assertEqual(bo.request(Command.pellobby_chat_get_channel_info, request).channelInfo.unread, 0)
        ada = self.connect_peer("1", "one")
        for text in ("good night", "good morning"):
            ada.send_message(channel.channelId, text)
            self.assertEqual(bo.wait_for_message().message, text, "no old message")
            bo.request(Command.pellobby_chat_read_message, reading)
            bo.close()
            bo = self.connect_peer("2", "two")

    def test_messages_of_followed_users_come_first(self):
        accounts = ["ada", "bo", *(f"stranger {number}" for number in range(3))]
        server = LobbyServer(accounts=[{"aid": aid, "token": aid, "name": aid} for aid in accounts])
        self.addCleanup(server.close)
        ada, bo, *strangers = [Peer(server.address, aid, aid) for aid in accounts]
        ada.follow("bo")
        ada.close()

        def send_message_to_ada(peer, text):
            peer.send_message(peer.open_channel("ada").channelId, text)
        for number in range(200):
            for peer in strangers:
                send_message_to_ada(peer, str(number))
        send_message_to_ada(bo, "Hello")
        for _ in range(2):
            ada = Peer(server.address, "ada", "ada")
            ada.log_in()
            ada.request(Command.pellobby_get_all_follows, relation.S_GET_ALL_FOLLOW(batchSize=10))
            self.assertEqual(ada.wait_for_message().message, "Hello")
            received_messages = [ada.wait_for_message() for _ in range(3 * (500 // 3))]
            for peer in strangers:
                lines = [line.message for line in received_messages if line.poster == peer.aid]
                self.assertEqual(lines, [str(number) for number in range(200 - 500 // 3, 200)], "the latest messages, in order")
            ada.close()
        for peer in (bo, *strangers):
            peer.close()

    def test_a_database_of_an_older_version_can_be_used(self):
        ada, bo = self.connect_peer("1", "one"), self.connect_peer("2", "two")
        channel_id = ada.open_channel("2").channelId

        def send_message_to_bo(text):
            ada.send_message(channel_id, text)
        send_message_to_bo("old")
        bo.wait_for_message()
        self.server.stop()
        with sqlite3.connect(f"{self.server.folder.name}/lobby.db") as database:
            database.execute("ALTER TABLE channel_members DROP COLUMN heard")
            database.execute("ALTER TABLE users ADD COLUMN delivered INTEGER DEFAULT 0")
            database.execute("UPDATE users SET delivered = (SELECT max(message) FROM messages)")
            database.execute("INSERT INTO users (aid, name) VALUES ('neighbour-1', 'Mira'), ('4', 'Dara')")
            database.execute("INSERT INTO follows VALUES ('neighbour-1', '1'), ('1', 'neighbour-1')")
        self.server.start()
        ada, bo = self.connect_peer("1", "one"), self.connect_peer("2", "two", log_in=False)
        bo.request(Command.pellobby_math_sum, math.S_SUM())
        send_message_to_bo("new")
        self.assertEqual(bo.wait_for_message().message, "new")
        found = ada.request(Command.pellobby_fuzzy_query_user, user.S_FUZZY_QUERY_USER(q="ra", limit=20))
        info = ada.get_user("1")
        self.assertEqual((len(found.users), info.fans_count, info.follow_count), (0, 0, 0), "invented users are removed")

    def test_a_new_database_uses_no_ids_that_games_still_know(self):
        def create_ids():
            ada = self.connect_peer("1", "one")
            channel_id = ada.open_channel("2").channelId
            return {channel_id, ada.send_message(channel_id, "hello").messageId}
        old_ids = create_ids()
        self.server.stop()
        for file in pathlib.Path(self.server.folder.name).glob("lobby.db*"):
            file.unlink()
        time.sleep(1.1)  # new ids begin at the time of the start, in seconds
        self.server.start()
        self.assertFalse(old_ids & create_ids())

    def test_an_account_stays_online_until_its_last_game_disconnects(self):
        ada, first, second = self.connect_peer("1", "one"), self.connect_peer("2", "two"), self.connect_peer("2", "two")
        ada.follow("2")
        second.close()
        time.sleep(1)  # until the lobby has noticed the closed connection
        seen = ada.get_user("2")
        self.assertTrue(seen.is_online, "the first game is still connected")
        first.close()
        self.assertFalse(ada.wait_for_profile().is_online)

    def test_unread_messages_and_invitations_are_limited(self):
        ada, bo = self.connect_peer("1", "one"), self.connect_peer("2", "two")
        for undo in (False, True, False):
            ada.request(Command.pellobby_update_relation, relation.S_RELATION_REQUEST(target="2", delete=undo))
        channel = ada.open_channel("2")
        history = ada.request(Command.pellobby_chat_get_channel_info, chat.S_CHANNEL_REQUEST(channelId=channel.channelId))
        self.assertEqual(len(history.messages), 1, "following again must not cause another notice")
        line = chat.S_SEND_CHANNEL_MESSAGE(channelId=channel.channelId, message="x")
        self.assertEqual([ada.request_error_code(Command.pellobby_chat_send_message, line) for _ in range(510)],
                         [0] * 499 + [ErrorCode.ERR_SEND_CHANNEL_MESSAGE] * 11)
        bo.request(Command.pellobby_chat_read_message, chat.S_READ_MESSAGE(aid="1", channelId=channel.channelId))
        self.assertEqual(ada.request_error_code(Command.pellobby_chat_send_message, line), 0, "after the messages were read")
        team_id = ada.request(Command.pellobby_team_create, team.S_CREATE_TEAM(maxUser=4)).team.teamId
        invitations = [ada.request(Command.pellobby_team_invite, team.S_INVITE(teamId=team_id, aid="2")).errorCode
                       for _ in range(7)]
        self.assertEqual(invitations, [0] * 5 + [ErrorCode.ERR_INVITE] * 2)

    def test_the_number_of_channels_is_limited(self):
        server = LobbyServer(accounts=[{"aid": aid, "token": "t"} for aid in ("ada", *(f"d{index}" for index in range(210)))])
        self.addCleanup(server.close)
        ada = Peer(server.address, "ada", "t")
        self.addCleanup(ada.close)

        def try_to_open_channel(*target_aids):
            return ada.request_error_code(Command.pellobby_chat_create_private_channel, chat.S_CREATE_CHANNEL(targets=target_aids))
        self.assertEqual(try_to_open_channel("d0", "d1"), ErrorCode.ERR_CREATE_CHANNEL,
                         "games can't show channels of three users")
        refusals = [try_to_open_channel(f"d{index}") for index in range(210)]
        self.assertEqual((refusals[:200], refusals[-1]), ([0] * 200, ErrorCode.ERR_CREATE_CHANNEL))
        self.assertEqual(try_to_open_channel("d0"), 0, "existing channels can still be opened")

    def test_the_number_of_streams_per_connection_is_limited(self):
        """The limit also applies to clients that haven't confirmed it."""
        def encode_http2_frame(frame_type, stream_id, body=b"", flags=0):
            return struct.pack(">IBI", len(body) << 8 | frame_type, flags, stream_id) + body
        call = b"".join(b"\0" + bytes([len(name)]) + name + bytes([len(value)]) + value for name, value in (
            (b":method", b"POST"), (b":scheme", b"http"), (b":path", b"/example.Example/BiStream"),
            (b":authority", b"lobby"), (b"te", b"trailers"), (b"content-type", b"application/grpc")))
        host, port = self.server.address.split(":")
        with socket.create_connection((host, int(port)), 60) as line, line.makefile("rb") as answers:
            line.sendall(b"PRI * HTTP/2.0\r\n\r\nSM\r\n\r\n" + encode_http2_frame(4, 0) +
                         b"".join(encode_http2_frame(1, 1 + 2 * i, call, 4) for i in range(20)))
            ended = set()
            while len(ended) < 18:
                head, _, stream = struct.unpack(">IBI", answers.read(9))
                answers.read(head >> 8)
                if head & 255 == 3:
                    ended.add(stream)

    def test_one_address_cannot_use_all_connections(self):
        resource.prlimit(self.server.program.process.pid, resource.RLIMIT_NOFILE, (128, 128))
        ada = self.connect_peer("1", "one")
        host, port = self.server.address.split(":")
        connections = [socket.create_connection((host, int(port)), 60, ("127.0.0.2", 0)) for _ in range(300)]
        for connection in connections:
            with contextlib.suppress(OSError):
                connection.send(b"P")
        bo = self.connect_peer("2", "two")
        for peer in (ada, bo):
            self.assertEqual(peer.request(Command.pellobby_math_sum, math.S_SUM(a=2, b=3)).r, 5)
        for connection in connections:
            connection.close()

    def test_requests_work_again_after_a_database_error(self):
        ada, bo = self.connect_peer("1", "one"), self.connect_peer("2", "two")
        database = sqlite3.connect(f"{self.server.folder.name}/lobby.db")
        self.addCleanup(database.close)
        database.execute("ALTER TABLE users RENAME TO lost")
        self.assertEqual(bo.request_error_code(Command.pellobby_get_user), ErrorCode.ERR_STORAGE)
        lines = len(self.server.program.lines)
        ada.close()
        self.server.program.wait_for_line("no such table", lines)
        database.execute("ALTER TABLE lost RENAME TO users")
        self.assertEqual(bo.get_user("1").name, "Ada")

    def test_players_can_log_in_while_the_disk_is_full(self):
        bo = self.connect_peer("2", "two")
        bo.follow("1")
        with contextlib.closing(sqlite3.connect(f"{self.server.folder.name}/lobby.db")) as database:
            database.execute("CREATE TRIGGER full_disk BEFORE UPDATE ON users BEGIN SELECT raise(FAIL, 'disk is full'); END")
        ada = self.connect_peer("1", "one")
        profile = bo.wait_for_profile()
        self.assertTrue(profile.is_online)
        self.assertLess(profile.games["brawlweave"].play_time, 3_600_000, "only the time since the login counts")
        ada.close()
        self.assertFalse(bo.wait_for_profile().is_online)

    def test_repeated_following_and_unfollowing_is_limited(self):
        bo = self.connect_peer("2", "two")
        codes = {bo.request(Command.pellobby_update_relation, relation.S_RELATION_REQUEST(target="1", delete=undo)).errorcode
                 for undo in (False, True) * 100}
        self.assertEqual(codes, {0, ErrorCode.ERR_RELATION_UPDATE})

    def test_a_client_that_never_reads_is_disconnected(self):
        ada = self.connect_peer("1", "one")
        channel_id = ada.open_channel("2").channelId
        for _ in range(50):
            ada.send_message(channel_id, "x" * 2000)
        ada.follow("2")
        bo = DeafPeer(self.server.address, "2", "two")
        self.addCleanup(bo.close)
        # The first answers fill the buffers of the connection, so that all later answers wait in the server.
        get_channel = chat.S_CHANNEL_REQUEST(channelId=channel_id)
        for command, payload, count in ((Command.pellobby_chat_get_channel_info, get_channel, 200),
                                        (Command.pellobby_math_sum, b"", 11_000)):
            for _ in range(count):
                bo.outgoing.put(bo.create_request(command, payload).SerializeToString())
        self.assertTrue(ada.wait_for_profile().is_online)
        self.assertFalse(ada.wait_for_profile().is_online)

    def test_unsent_answers_of_all_clients_are_limited_together(self):
        names = {"1": "Ada", **{f"deaf {i}": "Deaf" for i in range(15)}, **{f"long {i}": "n" * 60_000 for i in range(20)}}
        server = LobbyServer(accounts=[{"aid": aid, "token": aid, "name": name} for aid, name in names.items()])
        self.addCleanup(server.close)
        ada = Peer(server.address, "1", "1")
        self.addCleanup(ada.close)
        ada.log_in()
        request = user.S_FUZZY_QUERY_USER(q="nnn", limit=50)  # each answer has about a megabyte
        for aid in [aid for aid, name in names.items() if name == "Deaf"]:
            ada.follow(aid)
            client = DeafPeer(server.address, aid, aid)
            self.addCleanup(client.close)
            for _ in range(6):  # less than the limit for one client
                client.outgoing.put(client.create_request(Command.pellobby_fuzzy_query_user, request).SerializeToString())
        while ada.wait_for_profile().is_online:
            pass

    def test_users_can_invite_others_join_teams_and_leave_them(self):
        ada, bo = self.connect_peer("1", "one"), self.connect_peer("2", "two")
        ada.follow("2")
        own_team = ada.request(Command.pellobby_team_create, team.S_CREATE_TEAM(leaderAid="2", maxUser=2, gameId="g")).team
        self.assertEqual((own_team.leaderAid, list(own_team.members)), ("1", ["1"]))
        seen = bo.get_user("1").games
        asked = bo.request(Command.pellobby_team_ask_join, team.S_ASK_JOIN(teamId=seen["brawlweave"].team.team_id, toAid="1"))
        self.assertEqual(asked.errorCode, 0)
        for known in (seen["brawlweave"].team.team_id, asked.enquire.teamId, "t1"):
            self.assertNotIn(known, ("", own_team.teamId), "only members may know the id of a team")
        ada.request(Command.pellobby_team_invite, team.S_INVITE(teamId=own_team.teamId, aid="2"))
        invite = bo.wait_for_push(Command.pellobby_team_on_invite, team.C_ON_INVITE).invite
        self.assertEqual((invite.fromAid, invite.aid), ("1", "2"))
        self.assertGreater(invite.validUntil, time.time())
        joined = bo.request(Command.pellobby_team_join_team, team.S_JOIN_TEAM(teamId=own_team.teamId, inviteId="i999"))
        self.assertEqual(joined.errorCode, ErrorCode.ERR_INVITE)
        joined = bo.request(Command.pellobby_team_join_team, team.S_JOIN_TEAM(teamId=own_team.teamId, inviteId=invite.inviteId))
        self.assertEqual(list(joined.team.members), ["1", "2"])
        self.assertEqual(list(ada.wait_for_push(Command.pellobby_team_on_change, team.C_ON_TEAMCHANGE).team.members), ["1", "2"])
        refused = ada.request(Command.pellobby_team_invite, team.S_INVITE(teamId=own_team.teamId, aid="3"))
        self.assertEqual(refused.errorCode, ErrorCode.ERR_TEAM_FULL)

        ada.request(Command.pellobby_team_leave_team, team.S_LEAVE_TEAM(teamId=own_team.teamId))
        for members in (["1", "2"], ["2"]):  # followers are notified, whether they are in the team or not
            games = ada.wait_for_profile().games
            self.assertEqual(list(games["brawlweave"].team.members), members)
        enquire = ada.request(Command.pellobby_team_ask_join, team.S_ASK_JOIN(teamId=own_team.teamId, toAid="2")).enquire
        asked = bo.wait_for_push(Command.pellobby_team_on_enquire, team.C_ON_ENQUIRE).enquire
        self.assertEqual((asked.enquireId, asked.aid), (enquire.enquireId, "1"))
        answer = bo.request(Command.pellobby_team_accept_join,
                            team.S_ACCEPT_JOIN(enquireId=asked.enquireId, teamId=own_team.teamId, aid="1"))
        self.assertEqual(list(answer.team.members), ["2", "1"])
        self.assertEqual(ada.request(Command.pellobby_team_get_team, team.S_GET_TEAM(teamId=own_team.teamId)).team.leaderAid, "2")

    def test_accepting_a_request_to_join_keeps_the_other_requests(self):
        server = LobbyServer(accounts=[{"aid": aid, "token": aid, "name": aid} for aid in ("ada", "bo", "cleo")])
        self.addCleanup(server.close)
        ada, *others = peers = [Peer(server.address, aid, aid) for aid in ("ada", "bo", "cleo")]
        team_id = ada.request(Command.pellobby_team_create, team.S_CREATE_TEAM(maxUser=4)).team.teamId
        for peer in others:
            peer.request(Command.pellobby_team_ask_join, team.S_ASK_JOIN(teamId=team_id, toAid="ada"))
        first, second = [ada.wait_for_push(Command.pellobby_team_on_enquire, team.C_ON_ENQUIRE).enquire for _ in others]
        mixed = team.S_ACCEPT_JOIN(enquireId=first.enquireId, teamId=team_id, aid=second.aid)
        self.assertEqual(ada.request(Command.pellobby_team_accept_join, mixed).errorCode, ErrorCode.ERR_ENQUIRE,
                         "another user has sent this request")
        for _ in others:  # after each answer, the lobby sends all valid requests again
            ada.wait_for_push(Command.pellobby_team_on_enquire, team.C_ON_ENQUIRE)
        ada.request(Command.pellobby_team_accept_join,
                    team.S_ACCEPT_JOIN(enquireId=first.enquireId, teamId=team_id, aid=first.aid))
        again = ada.wait_for_push(Command.pellobby_team_on_enquire, team.C_ON_ENQUIRE).enquire
        self.assertEqual(again, second, "sent again, because the client deletes all requests when it accepts one")
        for peer in peers:
            peer.close()

    def test_friends_who_invite_each_other_can_join_one_team(self):
        ada, bo = self.connect_peer("1", "one"), self.connect_peer("2", "two")
        teams = [peer.request(Command.pellobby_team_create, team.S_CREATE_TEAM(maxUser=4)).team.teamId
                 for peer in (ada, bo)]
        ada.request(Command.pellobby_team_invite, team.S_INVITE(teamId=teams[0], aid="2"))
        answer = bo.request(Command.pellobby_team_invite, team.S_INVITE(teamId=teams[1], aid="1"))
        self.assertEqual(answer.errorCode, 0, "a user who is alone in a team can be invited to another")
        invite = ada.wait_for_push(Command.pellobby_team_on_invite, team.C_ON_INVITE).invite
        joined = ada.request(Command.pellobby_team_join_team, team.S_JOIN_TEAM(teamId=teams[1], inviteId=invite.inviteId))
        self.assertEqual(list(joined.team.members), ["2", "1"])
        late = ada.request(Command.pellobby_team_get_team, team.S_GET_TEAM(teamId=teams[0]))
        self.assertEqual(late.team.teamId, teams[1], "a request for the old team returns the new one")
        for peer in (ada, bo):
            peer.request(Command.pellobby_team_leave_team, team.S_LEAVE_TEAM(teamId=teams[1]))
        with contextlib.closing(sqlite3.connect(f"{self.server.folder.name}/lobby.db")) as database:
            self.assertEqual(database.execute("SELECT count(*) FROM teams").fetchone(), (0,), "empty teams must be deleted")

    def test_a_member_who_is_offline_for_long_can_be_replaced(self):
        server = LobbyServer(accounts=[{"aid": aid, "token": aid, "name": aid} for aid in ("ada", "bo", "cleo")])
        self.addCleanup(server.close)
        ada, bo, cleo = peers = [Peer(server.address, aid, aid) for aid in ("ada", "bo", "cleo")]
        for peer in peers:
            peer.log_in()
            peer.request(Command.pellobby_get_all_follows, relation.S_GET_ALL_FOLLOW(batchSize=10))
        cleo.follow("ada")
        old, new = [peer.request(Command.pellobby_team_create, team.S_CREATE_TEAM(maxUser=2)).team.teamId
                    for peer in (ada, cleo)]
        ada.request(Command.pellobby_team_invite, team.S_INVITE(teamId=old, aid="bo"))
        invite = bo.wait_for_push(Command.pellobby_team_on_invite, team.C_ON_INVITE).invite
        bo.request(Command.pellobby_team_join_team, team.S_JOIN_TEAM(teamId=old, inviteId=invite.inviteId))
        refused = cleo.request(Command.pellobby_team_invite, team.S_INVITE(teamId=new, aid="ada"))
        self.assertEqual(refused.errorCode, ErrorCode.ERR_ALREADY_IN_OTHER_TEAM)
        bo.close()
        for members in (["ada", "bo"], ["ada"]):  # Cleo is notified, because she follows Ada
            seen = cleo.wait_for_profile().games["brawlweave"].team.members
            self.assertEqual(list(seen), members)
        self.assertFalse(ada.wait_for_profile().is_online, "teammates are notified, too")
        self.assertEqual(cleo.request(Command.pellobby_team_invite, team.S_INVITE(teamId=new, aid="ada")).errorCode, 0)

        def ask_to_join_team():
            return cleo.request(Command.pellobby_team_ask_join, team.S_ASK_JOIN(teamId=old, toAid="ada"))
        self.assertEqual(ask_to_join_team().errorCode, ErrorCode.ERR_TEAM_FULL,
                         "a member who has just disconnected keeps the place")
        with sqlite3.connect(f"{server.folder.name}/lobby.db") as database:
            database.execute("UPDATE users SET seen = 1 WHERE aid = 'bo'")
        cleo.follow("bo")
        enquire = ask_to_join_team().enquire
        answer = ada.request(Command.pellobby_team_accept_join,
                             team.S_ACCEPT_JOIN(enquireId=enquire.enquireId, teamId=old, aid="cleo"))
        self.assertEqual(list(answer.team.members), ["ada", "cleo"], "a member who has been offline for long is replaced")
        for aid, members in (("ada", ["ada", "cleo"]), ("bo", [])):  # Cleo follows both
            info = cleo.wait_for_profile()
            self.assertEqual((info.aid, list(info.games["brawlweave"].team.members)), (aid, members))
        for peer in (ada, cleo):
            peer.close()

    def test_invalid_requests_do_not_affect_other_clients(self):
        bystander = self.connect_peer("2", "two")
        peer = self.connect_peer("1", "one")
        foreign = chat.S_SEND_CHANNEL_MESSAGE(channelId=bystander.open_channel("3").channelId, message="hi")
        own = peer.open_channel("2")
        settings = user.S_UPDATE_PROFILE_REQUEST(name="Ada", config={f"setting {i}": True for i in range(1000)})
        portrait = user.S_UPDATE_PROFILE_REQUEST(name="Ada", icon="i" * 20_000)
        forged = chat.S_SEND_CHANNEL_MESSAGE(channelId=own.channelId, message="hi", messageType=common.MESSAGE_INVITE)
        breaks = chat.S_SEND_CHANNEL_MESSAGE(channelId=own.channelId, message="\n" * 1990 + "hi")

        def encode(command, payload=b"", **header):
            """Returns the bytes of a request. It has no rpc id, like a request that the lobby can't read."""
            request = peer.create_request(command, payload)
            request.header.MergeFrom(example.LobbyRequestHeader(**header))
            request.header.rpcid = ""
            return request.SerializeToString()

        cases = {
            "unknown command": (ErrorCode.ERR_BAD_REQ, encode(9999)),
            "a push as a command": (ErrorCode.ERR_BAD_REQ, encode(Command.pellobby_online_status_change)),
            "damaged payload": (ErrorCode.ERR_BAD_REQ, encode(Command.pellobby_get_user, b"\x0a\x05a")),
            "invalid UTF-8": (ErrorCode.ERR_BAD_REQ, encode(Command.pellobby_get_user, b"\x0a\x02\xff\xfe")),
            "oversized payload": (
                ErrorCode.ERR_BAD_REQ, encode(Command.pellobby_get_user, b"\x0a" + b"\x80\x80\x08" + b"a" * 131072)),
            "damaged envelope": (ErrorCode.ERR_BAD_REQ, b"\xff\xff\xff"),
            "invalid UTF-8 in the envelope": (ErrorCode.ERR_BAD_REQ, b"\x0a\x04\x0a\x02\xff\xfe"),
            "somebody else's account": (ErrorCode.ERR_TOKEN, encode(Command.pellobby_login, aid="2")),
            "unknown account": (ErrorCode.ERR_TOKEN, encode(Command.pellobby_login, aid="\n9")),
            "expired token": (ErrorCode.ERR_TOKEN, encode(Command.pellobby_login, aid="3", token="three")),
            "somebody else's channel": (ErrorCode.ERR_NOT_AUTHORIZED, encode(Command.pellobby_chat_send_message, foreign)),
            "no such channel": (ErrorCode.ERR_CHANNEL_NOT_EXIST, encode(Command.pellobby_chat_send_message)),
            "too many settings": (ErrorCode.ERR_USER_UPDATE, encode(Command.pellobby_update_user, settings)),
            "too long name of a picture": (ErrorCode.ERR_USER_UPDATE, encode(Command.pellobby_update_user, portrait)),
            "notice that only the lobby may send": (
                ErrorCode.ERR_SEND_CHANNEL_MESSAGE, encode(Command.pellobby_chat_send_message, forged)),
            "many lines": (ErrorCode.ERR_SEND_CHANNEL_MESSAGE, encode(Command.pellobby_chat_send_message, breaks)),
            **{f"invisible name, {ascii(name)}": (
                ErrorCode.ERR_USER_UPDATE, encode(Command.pellobby_update_user, user.S_UPDATE_PROFILE_REQUEST(name=name)))
               for name in ("\u3164", "\u2800 \u200b", "\u200b\u200b", "\u00a0\u2003")},
        }
        for name, (code, request) in cases.items():
            with self.subTest(name):
                lines = len(self.server.program.lines)
                self.assertEqual(peer.send_raw_request(request, "").header.errorcode, code)
                for other in (peer, bystander):
                    self.assertEqual(other.request(Command.pellobby_math_sum, math.S_SUM(a=2, b=3)).r, 5)
                self.server.program.wait_for_line(f"error {code:d}", lines)
                self.assertEqual(len(self.server.program.lines), lines + 1, self.server.program.lines[lines:])

        with self.assertRaises(grpc.RpcError, msg="a much too large request ends its stream"):
            # With much more data, closing the channel may hang.
            peer.request_error_code(Command.pellobby_get_user, b"a" * 300_000)
        packed = bystander.channel.stream_stream("/example.Example/BiStream")
        refusal = next(packed(iter([bytes(20_000_000)]), compression=grpc.Compression.Gzip))
        self.assertEqual(example.LobbyResponse.FromString(refusal).header.errorcode, ErrorCode.ERR_BAD_REQ,
                         "compressed data isn't expanded")
        flood = self.connect_peer("1", "one")
        with self.assertRaises(grpc.RpcError, msg="a client that sends too much is disconnected"):
            for _ in range(5000):
                flood.request_error_code(Command.pellobby_get_user, b"a" * 100_000)
        self.assertEqual(bystander.request(Command.pellobby_math_sum, math.S_SUM(a=2, b=3)).r, 5)


class NumbersTest(unittest.TestCase):
    def test_the_numbers_of_commands_and_errors_never_change(self):
        """Otherwise, other versions of the game couldn't use the lobby."""
        header = (PROTO.parent / "transport/PelLobbyCommands.h").read_text()
        numbers = {name: int(number) for name, number in re.findall(r"(pellobby_\w+|ERR_\w+) = (\d+)", header)}
        self.assertEqual(numbers, {entry.name: entry.value for entry in (*Command, *ErrorCode)})


class TlsTest(unittest.TestCase):
    def test_tokens_are_encrypted(self):
        with self.assertRaisesRegex(AssertionError, "without a certificate"):
            LobbyServer(listen="0.0.0.0:0")

        plain = LobbyServer()
        self.addCleanup(plain.close)
        folder = plain.folder.name
        subprocess.run(["openssl", "req", "-x509", "-newkey", "rsa:2048", "-nodes", "-days", "1", "-subj",
                        "/CN=localhost", "-addext", "subjectAltName=DNS:localhost,IP:127.0.0.1", "-keyout",
                        f"{folder}/key.pem", "-out", f"{folder}/cert.pem"], check=True, capture_output=True)
        server = LobbyServer(certificate=f"{folder}/cert.pem", key=f"{folder}/key.pem")
        self.addCleanup(server.close)
        with open(f"{folder}/cert.pem", "rb") as certificate:
            credentials = grpc.ssl_channel_credentials(certificate.read())
        peer = Peer(server.address, "1", "one", credentials)
        self.addCleanup(peer.close)
        self.assertEqual(peer.request(Command.pellobby_math_sum, math.S_SUM(a=2, b=3)).r, 5)
        client = Program(CLIENT, server.address, "2", "--tls", LOBBY_TOKEN="two",
                         GRPC_DEFAULT_SSL_ROOTS_FILE_PATH=f"{folder}/cert.pem")
        self.addCleanup(client.kill)
        client.wait_for_line("logged in as Bo")


if __name__ == "__main__":
    unittest.main()
