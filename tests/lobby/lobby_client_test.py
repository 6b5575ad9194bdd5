"""Tests the lobby client with an independent server."""
import queue
import socket
import unittest
from concurrent import futures

import grpc
from lobby_peer import CLIENT, Command, ErrorCode, Program, chat, common, example, relation, user


class ScriptedLobby:
    """A test server on which all users are called Grace. It answers common requests itself. The test receives all
    requests, and answers the remaining ones."""

    def __init__(self):
        self.requests, self.answers = queue.Queue(), None
        handler = grpc.stream_stream_rpc_method_handler(self.answer_requests, example.LobbyRequest.FromString,
                                                        example.LobbyResponse.SerializeToString)
        self.server = grpc.server(futures.ThreadPoolExecutor(8))
        self.server.add_generic_rpc_handlers(
            (grpc.method_handlers_generic_handler("example.Example", {"BiStream": handler}),))
        self.port = self.server.add_insecure_port("127.0.0.1:0")
        self.server.start()

    def answer_requests(self, requests, _):
        answers = self.answers = queue.Queue()  # the next answers are for this stream, not for an older one
        for request in requests:
            self.requests.put(request)
            if request.body.cmd == Command.pellobby_login:
                info = common.ClientInfo(aid=request.header.aid, name="Grace")
                yield self.create_response(request, user.C_LOGIN_RESPONSE(client_info=info))
            elif request.body.cmd == Command.pellobby_get_user:
                aid = user.S_GET_USER_REQUEST.FromString(request.body.payload).aid
                info = common.ClientInfo(aid=aid, name="Grace " + aid)
                yield self.create_response(request, user.C_GET_USER_RESPONSE(client_info=info))
            elif request.body.cmd == Command.pellobby_get_paged_fans:
                yield self.create_response(request, relation.C_GET_FANS_RESPONSE())
            elif request.body.cmd == Command.pellobby_logout:
                yield self.create_response(request, user.C_LOGOUT_RESPONSE())
            elif request.body.cmd != Command.pellobby_keepalive:
                while (answer := answers.get(timeout=120)) is not None:
                    yield answer

    @staticmethod
    def create_response(request, message):
        return example.LobbyResponse(
            header=example.LobbyResponseHeader(rpcid=request.header.rpcid),
            body=example.LobbyResponseBody(cmd=request.body.cmd + 1, payload=message.SerializeToString()))

    @staticmethod
    def create_push(command, message):
        return example.LobbyResponse(
            body=example.LobbyResponseBody(cmd=command + 1, payload=message.SerializeToString()))

    def wait_for_request(self, command):
        while (request := self.requests.get(timeout=120)).body.cmd != command:
            pass
        return request

    def send_responses(self, *responses):
        for response in (*responses, None):
            self.answers.put(response)


class ClientTest(unittest.TestCase):
    def test_client_loads_its_data_and_recovers_a_lost_session(self):
        lobby = ScriptedLobby()
        self.addCleanup(lambda: lobby.server.stop(None).wait())
        client = Program(CLIENT, f"127.0.0.1:{lobby.port}", "a1", "--brisk", LOBBY_TOKEN="secret",
                         # The client must not use this proxy for connections to the same computer.
                         http_proxy="http://127.0.0.1:9")
        self.addCleanup(client.kill)

        login = lobby.wait_for_request(Command.pellobby_login)
        self.assertEqual(login.header, example.LobbyRequestHeader(aid="a1", token="secret", rpcid="1"))
        self.assertEqual(login.body.payload, b"")
        client.wait_for_line("logged in as Grace")
        follows = lobby.wait_for_request(Command.pellobby_get_all_follows)
        self.assertEqual(relation.S_GET_ALL_FOLLOW.FromString(follows.body.payload).batchSize, 10)
        damaged = example.LobbyResponse(
            body=example.LobbyResponseBody(cmd=Command.pellobby_on_update_relation + 1, payload=b"\x0a\x05a"))
        update = relation.C_ON_RELATION_UPDATE(user=common.ClientInfo(aid="b2", name="Hedy"))
        lobby.send_responses(lobby.create_response(follows, relation.C_GET_ALL_FOLLOW(batchJobId="j")), damaged,
                             *[lobby.create_push(Command.pellobby_on_update_relation, update)] * 50)
        client.wait_for_line("status=ServerError")
        lobby.wait_for_request(Command.pellobby_get_user)  # the client's own profile, which contains the number of fans
        client.send_line("who")
        client.wait_for_line("Hedy (b2) follows you")

        client.send_line("follow Hedy")
        request_count = 0
        while (request := lobby.requests.get(timeout=120)).body.cmd != Command.pellobby_update_relation:
            request_count += 1
        self.assertLess(request_count, 10, "a user who follows again and again must not cause many requests")
        self.assertEqual(relation.S_RELATION_REQUEST.FromString(request.body.payload),
                         relation.S_RELATION_REQUEST(aid="a1", target="b2"))
        lobby.send_responses(lobby.create_response(request, relation.C_RELATION_RESPONSE()))
        client.wait_for_line("* Followed")

        # The server reports that it has lost the session. The client must open a new stream and log in with the same
        # account. Then it must send the message that it couldn't send before.
        client.send_line("say b2 are you there?")
        request = lobby.wait_for_request(Command.pellobby_chat_create_private_channel)
        lobby.send_responses(example.LobbyResponse(
            header=example.LobbyResponseHeader(errorcode=ErrorCode.ERR_RECONNECT_FAIL, rpcid="4")))
        client.wait_for_line("has been disconnected")
        self.assertEqual(lobby.wait_for_request(Command.pellobby_login).header.token, "secret")
        follows = lobby.wait_for_request(Command.pellobby_get_all_follows)
        hedy = common.ClientInfo(aid="b2", name="Hedy")
        lobby.send_responses(
            lobby.create_response(follows, relation.C_GET_ALL_FOLLOW(batchJobId="k")),
            lobby.create_push(Command.pellobby_on_get_all_follows, relation.C_GET_ALL_FOLLOW_BATCH(batchJobId="k", users=[hedy])),
            *[lobby.create_push(Command.pellobby_chat_send_message, chat.C_SEND_CHANNEL_MESSAGE(
                message=chat.ChannelMessage(messageId="m", poster="b2", message="welcome\n\x1b[2Jback")))] * 2)
        first_new_line = client.wait_for_line("Hedy: welcome??[2Jback")
        request = lobby.wait_for_request(Command.pellobby_chat_create_private_channel)
        channel = chat.ChannelInfo(channelId="c", uids=["a1", "b2"])
        lobby.send_responses(lobby.create_response(request, chat.C_CREATE_CHANNEL(channelInfo=channel)))
        request = lobby.wait_for_request(Command.pellobby_chat_send_message)
        sent_text = chat.S_SEND_CHANNEL_MESSAGE.FromString(request.body.payload).message
        self.assertEqual(sent_text, "are you there?")
        lobby.send_responses(lobby.create_response(request, chat.C_SEND_CHANNEL_MESSAGE(
            message=chat.ChannelMessage(messageId="n", poster="a1", message=sent_text))))
        history = chat.C_CHANNEL_RESPONSE(channelInfo=channel, aid="b2")
        lobby.send_responses(lobby.create_response(lobby.wait_for_request(Command.pellobby_chat_get_channel_info), history))
        client.send_line("talk Hedy")
        lobby.send_responses(lobby.create_response(lobby.wait_for_request(Command.pellobby_chat_get_channel_info), history))
        request = lobby.wait_for_request(Command.pellobby_chat_read_message)
        self.assertEqual(chat.S_READ_MESSAGE.FromString(request.body.payload),
                         chat.S_READ_MESSAGE(aid="b2", channelId="c"))
        lobby.send_responses(lobby.create_response(request, chat.C_READ_MESSAGE()))
        self.assertEqual(sum("back" in line for line in client.lines[first_new_line:]), 1,
                         "a repeated message must be shown only once")

        client.send_line("quit")
        lobby.wait_for_request(Command.pellobby_logout)
        self.assertEqual(client.process.wait(120), 0)

    def test_tokens_leave_the_computer_only_encrypted(self):
        """Connections to other computers must use TLS, even without the option --tls."""
        with socket.create_server(("127.0.0.2", 0)) as listener:
            listener.settimeout(120)
            client = Program(CLIENT, f"127.0.0.2:{listener.getsockname()[1]}", "a1", LOBBY_TOKEN="secret")
            self.addCleanup(client.kill)
            connection, _ = listener.accept()
            with connection:
                connection.settimeout(120)
                self.assertEqual(connection.recv(2), b"\x16\x03", "the client must begin with a TLS handshake")


if __name__ == "__main__":
    unittest.main()
