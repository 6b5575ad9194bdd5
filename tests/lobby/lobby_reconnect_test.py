"""Tests clients that were suspended, lost their network, or were silent while the server restarted."""
import contextlib
import os
import signal
import socket
import threading
import time
import unittest

from lobby_peer import CLIENT, Command, DeafPeer, ErrorCode, LobbyServer, Peer, Program, team, user

ACCOUNTS = [{"aid": "1", "token": "one", "name": "Ada"}, {"aid": "2", "token": "two", "name": "Bo"},
            {"aid": "3", "token": "three", "name": "Cleo"}]


class SimulatedNetwork:
    """A network between a client and the server. While `alive` is false, all data is lost, but the connections stay open."""

    def __init__(self, server):
        self.server = server
        self.alive = True
        self.sockets = []
        self.listener = socket.create_server(("127.0.0.1", 0))
        self.address = f"127.0.0.1:{self.listener.getsockname()[1]}"
        threading.Thread(target=self._accept_connections, daemon=True).start()

    def _accept_connections(self):
        while True:
            try:
                client, _ = self.listener.accept()
            except OSError:
                return
            host, port = self.server.address.split(":")
            server = socket.create_connection((host, int(port)))
            self.sockets += [client, server]
            for sender, receiver in ((client, server), (server, client)):
                threading.Thread(target=self._forward_data, args=(sender, receiver), daemon=True).start()

    def _forward_data(self, sender, receiver):
        try:
            while data := sender.recv(65536):
                if self.alive:
                    receiver.sendall(data)
        except OSError:
            pass
        sender.close()

    def close_connections(self):
        """Closes all connections. New connections work normally."""
        for connected_socket in self.sockets:
            with contextlib.suppress(OSError):  # if the connection is closed already
                connected_socket.shutdown(socket.SHUT_RDWR)
        self.sockets = []
        self.alive = True


class ReconnectTest(unittest.TestCase):
    def start_server(self, **settings):
        self.server = LobbyServer(**settings)
        self.addCleanup(self.server.close)

    def start_client_of_bo(self, address, *options):
        bo = Program(CLIENT, address, "2", *options, LOBBY_TOKEN="two")
        self.addCleanup(bo.kill)
        bo.wait_for_line("logged in as")
        return bo

    def log_in_peer(self, aid="1", token="one"):
        peer = Peer(self.server.address, aid, token)
        self.addCleanup(peer.close)
        peer.log_in()
        return peer

    @staticmethod
    def send_messages_to_bo(peer, lines):
        channel = peer.open_channel("2")
        for line in lines:
            peer.send_message(channel.channelId, line)

    def wait_until_client_is_ready(self, peer, client):
        """Waits until the client receives chat messages, which starts when it has loaded its lists."""
        self.send_messages_to_bo(peer, ["good evening"])
        client.wait_for_line("good evening")

    def assert_received_messages(self, client, lines):
        client.wait_for_line(lines[-1])
        received_lines = [line.removeprefix("Ada: ") for line in client.lines if line.startswith("Ada: line ")]
        self.assertEqual(received_lines, lines, "every message must arrive once and in order")

    def test_a_restarted_client_receives_the_messages_it_missed(self):
        self.start_server()
        ada = self.log_in_peer()
        ada.follow("2")
        bo = self.start_client_of_bo(self.server.address, "--brisk")
        self.wait_until_client_is_ready(ada, bo)
        os.kill(bo.process.pid, signal.SIGSTOP)
        lines = [f"line {number}" for number in range(120)]  # more than the server sends in one step
        self.send_messages_to_bo(ada, lines)
        bo.kill()
        self.assert_received_messages(self.start_client_of_bo(self.server.address, "--brisk"), lines)

    def test_a_client_receives_missed_messages_after_a_network_failure(self):
        self.start_server()
        network = SimulatedNetwork(self.server)
        self.addCleanup(network.listener.close)
        ada = self.log_in_peer()
        ada.follow("2")
        bo = self.start_client_of_bo(network.address, "--brisk")
        self.wait_until_client_is_ready(ada, bo)
        network.alive = False
        lines = [f"line {number}" for number in range(20)]
        self.send_messages_to_bo(ada, lines)
        time.sleep(2.5)  # so that a keep-alive is lost, too
        network.close_connections()
        self.assert_received_messages(bo, lines)

    def test_messages_lost_with_a_connection_arrive_before_later_ones(self):
        self.start_server()
        network = SimulatedNetwork(self.server)
        self.addCleanup(network.listener.close)
        ada = self.log_in_peer()
        ada.follow("2")
        bos_first_client = self.log_in_peer("2", "two")
        bos_first_client.follow("1")
        bos_first_client.close()
        bo = self.start_client_of_bo(network.address, "--brisk")
        self.wait_until_client_is_ready(ada, bo)
        receive_text = lambda: ada.wait_for_message().message
        receive_text()  # the notice that Bo follows her
        bo.send_line("say Ada hello")
        self.assertEqual(receive_text(), "hello")
        network.alive = False
        lines = [f"line {number}" for number in range(12)]
        for line in lines[:-1]:
            bo.send_line(f"say Ada {line}")
        time.sleep(1)  # until some messages have been sent
        network.close_connections()
        self.send_messages_to_bo(ada, ["are you back?"])
        bo.wait_for_line("are you back?")
        bo.send_line(f"say Ada {lines[-1]}")
        self.assertEqual([receive_text() for _ in lines], lines)

    def test_a_client_starts_a_new_session_after_a_long_outage(self):
        """The client must show the current state, and send the messages that its user has written during the outage."""
        self.start_server()
        ada = self.log_in_peer()
        ada.follow("2")
        bo = self.start_client_of_bo(self.server.address, "--brisk")
        self.wait_until_client_is_ready(ada, bo)
        bo.send_line("follow Ada")
        bo.wait_for_line("* Followed")
        bo.send_line("invite Ada")
        bo.wait_for_line("your team: Bo")
        self.server.stop()
        ada.close()
        bo.send_line("say Ada anybody there?")
        line_count = bo.wait_for_line("has been disconnected")
        self.server.start()
        bo.wait_for_line("logged in as Bo", line_count)
        bo.wait_for_line("your team: Bo", line_count)
        ada = self.log_in_peer()
        self.send_messages_to_bo(ada, ["line 0"])
        self.assert_received_messages(bo, ["line 0"])
        while ada.wait_for_message().message != "anybody there?":
            pass
        bo.wait_for_line("Ada is online", line_count)

    def test_a_silent_client_reconnects_soon_after_a_server_restart(self):
        """Bo sends nothing while the server restarts. His friend Ada reconnects before him. Cleo doesn't reconnect."""
        self.start_server(accounts=ACCOUNTS)
        for friend in ("1", "3"):
            self.log_in_peer("2", "two").follow(friend)
        bo, ada, cleo = self.start_client_of_bo(self.server.address), self.log_in_peer(), self.log_in_peer("3", "three")
        bo.wait_for_line("Cleo is online")
        self.server.stop()
        cleo.close()
        time.sleep(1.5)
        line_count = len(bo.lines)
        self.server.start()
        start = time.monotonic()
        ada = self.log_in_peer()
        own_team = ada.request(Command.pellobby_team_create, team.S_CREATE_TEAM(maxUser=4)).team
        ada.request(Command.pellobby_team_invite, team.S_INVITE(teamId=own_team.teamId, aid="2"))
        self.send_messages_to_bo(ada, ["welcome back"])
        for expected in ("Cleo is offline", "Ada: invites you to join", "Ada: welcome back"):
            bo.wait_for_line(expected, line_count)
        seconds = time.monotonic() - start
        print(f"a silent client was back after {seconds:.2f} s")
        self.assertLess(seconds, 15, "the client must reconnect before its next keep-alive")
        self.assertTrue(ada.get_user("2").is_online)
        bo.send_line("join Ada")
        bo.wait_for_line("your team: Ada Bo")

    def test_inactive_clients_are_offline(self):
        """Accounts go offline when their client doesn't respond or their token has expired."""
        self.start_server(longestSilence=15, accounts=[*ACCOUNTS[:2], {**ACCOUNTS[2], "validUntil": int(time.time()) + 10}])
        ada = self.log_in_peer()
        for aid in "23":
            ada.follow(aid)
        _, cleo = self.log_in_peer("2", "two"), self.log_in_peer("3", "three")

        def wait_for_online_state():
            # Ada must also send requests, so that she stays online.
            while not any(push.cmd == Command.pellobby_online_status_change + 1 for push in ada.pushes):
                ada.get_user("1").is_online
                time.sleep(0.2)
            state = ada.wait_for_profile()
            return state.aid, state.is_online

        self.assertCountEqual([wait_for_online_state() for _ in "four"], [(aid, state) for aid in "23" for state in (True, False)])
        while (response := cleo.responses.get(timeout=120)).header.errorcode == 0:
            pass
        self.assertEqual(response.header.errorcode, ErrorCode.ERR_TOKEN)
        self.assertEqual([ada.get_user(aid).is_online for aid in "123"], [True, False, False])

    @unittest.skipIf(os.environ.get("SANITIZED") == "1", "sanitizers don't release memory")
    def test_unread_answers_use_little_memory(self):
        """A client sends many requests and reads no answers."""
        self.start_server(accounts=[*ACCOUNTS, *({"aid": f"a{i}", "token": "t", "name": "n" * 60_000} for i in range(50))])
        initial_memory = self.server.program.get_memory_bytes()
        client = DeafPeer(self.server.address, "2", "two")
        self.addCleanup(client.close)
        request = user.S_FUZZY_QUERY_USER(q="n", limit=50)
        for _ in range(150):
            client.outgoing.put(client.create_request(Command.pellobby_fuzzy_query_user, request).SerializeToString())
        max_memory = 0
        for _ in range(20):
            time.sleep(0.1)
            max_memory = max(max_memory, self.server.program.get_memory_bytes())
        print(f"unread answers took {(max_memory - initial_memory) / 1e6:.0f} MB")
        self.assertLess(max_memory - initial_memory, 50e6)


if __name__ == "__main__":
    unittest.main()
