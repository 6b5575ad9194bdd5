"""Tests two clients that chat and form a team while the server is killed and restarted."""
import time
import unittest

from lobby_peer import CLIENT, LobbyServer, Peer, Program


class RestartTest(unittest.TestCase):
    def setUp(self):
        accounts = [("1", "one", "Ada"), ("2", "two", "Bo"), ("3", "three", "Cleo"),
                    *((f"f{number}", "t", f"Fan {number}") for number in range(12))]
        self.server = LobbyServer(accounts=[dict(zip(("aid", "token", "name"), account)) for account in accounts])
        self.addCleanup(self.server.close)
        self.ada, self.bo = self.start_client("1", "one"), self.start_client("2", "two")

    def start_client(self, aid, token):
        client = Program(CLIENT, self.server.address, aid, "--brisk", LOBBY_TOKEN=token)
        self.addCleanup(client.kill)
        client.wait_for_line("logged in as")
        return client

    def load_conversation(self, client, other_name):
        """Returns the conversation as the client shows it: the messages of both users, and the unsent messages."""
        start = len(client.lines)
        client.send_line(f"talk {other_name}")
        first = client.wait_for_line(f"talk with {other_name}:", start)
        last = client.wait_for_line("end of talk", first)
        lines = [line.strip() for line in client.lines[first:last - 1] if line.startswith("  ")]
        return ([line for line in lines if not line.startswith("(unsent)")],
                [line.removeprefix("(unsent) ") for line in lines if line.startswith("(unsent)")])

    @staticmethod
    def select_messages(shown_messages, sender, sent_texts):
        """Returns the messages of one user, without the lobby's notices."""
        texts = [line.removeprefix(f"{sender}: ") for line in shown_messages if line.startswith(f"{sender}: ")]
        return [text for text in texts if text in sent_texts]

    def get_shown_messages(self, client, line_prefix, sent_texts):
        """Returns the messages that the client has shown, without repetitions. Only a new login may repeat messages."""
        texts = [line.removeprefix(line_prefix) for line in client.lines if line.startswith(line_prefix)]
        texts = [text for text in texts if text in sent_texts]
        logins = sum(line.startswith("logged in as") for line in client.lines)
        self.assertLessEqual(max(map(texts.count, texts)), logins, "a message may be repeated only after a new login")
        return list(dict.fromkeys(texts))

    def test_no_message_is_lost_if_the_server_is_killed(self):
        ada, bo = self.ada, self.bo
        ada.send_line("follow 2")
        bo.wait_for_line("Ada: I am now following you.")
        bo.send_line("follow Ada")
        ada.wait_for_line("Bo: I am now following you.")
        ada.send_line("say Bo hello")
        bo.wait_for_line("Ada: hello")
        bo.send_line("say Ada good evening")
        ada.wait_for_line("Bo: good evening")
        ada.send_line("invite Bo")
        bo.wait_for_line("Ada: invites you to join")
        bo.send_line("join Ada")
        for client in (ada, bo):
            client.wait_for_line("your team: Ada Bo")

        sent_texts = ["hello"]

        def send_message_to_bo(text):
            sent_texts.append(text)
            # Uses the account id, because the client doesn't know the names during a new login.
            ada.send_line(f"say 2 {text}")

        # Kill the server during the conversation, so that some messages get no answer.
        for number in range(4):
            send_message_to_bo(f"before {number}")
        ada.wait_for_line("sent to Bo: before 0")
        self.server.stop()
        cpu_seconds_at_start = [client.get_cpu_seconds() for client in (ada, bo)]
        send_message_to_bo("while it is away")
        time.sleep(1.5)
        for client, cpu in zip((ada, bo), cpu_seconds_at_start):
            self.assertLess(client.get_cpu_seconds() - cpu, 0.75, "waiting for a server must not keep a processor busy")
        self.server.start()

        # Ada sends another message. Bo does nothing, but his client must also reconnect, with its next keep-alive.
        send_message_to_bo("after it came back")
        ada.wait_for_line("sent to Bo: after it came back")
        bo.wait_for_line("Ada: after it came back")
        bo.send_line("say 1 here again")
        ada.wait_for_line("Bo: here again")

        answered = self.get_shown_messages(ada, "sent to Bo: ", sent_texts)
        arrived, unsent = self.load_conversation(ada, "Bo")
        adas_messages = self.select_messages(arrived, "Ada", sent_texts)
        self.assertEqual([line for line in adas_messages if line in answered], answered,
                         "all confirmed messages must be in the conversation, in order")
        self.assertEqual([line for line in sent_texts if line in adas_messages], adas_messages)
        self.assertCountEqual(adas_messages + unsent, sent_texts, "each message must be in the conversation or be shown as unsent")
        self.assertEqual(self.get_shown_messages(bo, "Ada: ", sent_texts), adas_messages, "Bo must get each message once and in order")
        arrived, none = self.load_conversation(bo, "Ada")
        arrived = self.select_messages(arrived, "Ada", sent_texts)
        self.assertEqual((arrived[:len(adas_messages)], none), (adas_messages, []))
        self.assertLessEqual(set(arrived[len(adas_messages):]), set(unsent), "only messages that were unsent before may be new")

        # The team must still exist after the restart of the server.
        bo.send_line("leave")
        ada.wait_for_line("your team: Ada", ada.wait_for_line("Bo: here again"))

    def test_a_name_changed_during_an_outage_is_sent_later(self):
        self.ada.send_line("follow 2")
        self.ada.wait_for_line("Followed")
        self.server.stop()
        self.bo.send_line("name Bobo")
        self.bo.wait_for_line("has been disconnected")  # the client has given up sending the name
        self.server.start()
        for _ in range(200):
            self.ada.send_line("who")
            time.sleep(0.5)
            if any("you follow Bobo" in line for line in self.ada.lines):
                break
        else:
            self.fail("Ada doesn't see Bo's new name")

    def test_messages_of_all_fans_are_shown_but_none_of_strangers(self):
        for number in range(12):
            fan = Peer(self.server.address, f"f{number}", "t")
            self.addCleanup(fan.close)
            fan.log_in()
            fan.follow("1")
        self.ada.kill()
        ada = self.start_client("1", "one")
        stranger = Peer(self.server.address, "3", "three")
        self.addCleanup(stranger.close)
        for peer, text in ((stranger, "I'm nobody"), (fan, "first"), (fan, "second")):
            peer.send_message(peer.open_channel("1").channelId, text)
        ada.wait_for_line("Fan 11: second", ada.wait_for_line("Fan 11: first"))
        self.assertNotIn("nobody", "\n".join(ada.lines))


if __name__ == "__main__":
    unittest.main()
