"""An independent client for tests of the lobby. It uses Python's protobuf and gRPC, with code from the same schema files."""
import atexit
import enum
import json
import os
import pathlib
import queue
import socket
import subprocess
import sys
import tempfile
import threading
import time

import grpc

PROTO = pathlib.Path(__file__).parents[2] / "game/lobby/proto"
SERVER, CLIENT = os.environ["LOBBY_SERVER"], os.environ["LOBBY_CLIENT"]

folder = tempfile.TemporaryDirectory()
atexit.register(folder.cleanup)
sys.path.insert(0, folder.name)
subprocess.run(["protoc", "-I", PROTO, "--python_out", folder.name, *PROTO.glob("*/*.proto")], check=True)

from chat import chat_pb2 as chat  # noqa: E402
from common import common_pb2 as common  # noqa: E402
from example import example_pb2 as example  # noqa: E402
from relation import relation_pb2 as relation  # noqa: E402
from team import team_pb2 as team  # noqa: E402
from user import user_pb2 as user  # noqa: E402
from v2 import math_pb2 as math  # noqa: E402

__all__ = ["chat", "common", "example", "relation", "team", "user", "math"]


class Command(enum.IntEnum):
    """The numbers of the lobby's commands. Replies and notifications have the number of their command plus one."""
    pellobby_math_sum = 3
    pellobby_math_fibonacci = 5
    pellobby_keepalive = 27
    pellobby_login = 37
    pellobby_logout = 99
    pellobby_update_user = 39
    pellobby_get_user = 41
    pellobby_update_relation = 43
    pellobby_online_status_change = 63
    pellobby_get_paged_fans = 45
    pellobby_get_paged_follows = 47
    pellobby_query_user = 83
    pellobby_recommend_user = 89
    pellobby_on_update_relation = 91
    pellobby_fuzzy_query_user = 93
    pellobby_on_get_online_friend_count = 97
    pellobby_get_all_follows = 101
    pellobby_on_get_all_follows = 107
    pellobby_chat_get_channel_list = 53
    pellobby_chat_send_message = 55
    pellobby_chat_read_message = 57
    pellobby_chat_create_private_channel = 59
    pellobby_chat_get_channel_info = 61
    pellobby_team_create = 65
    pellobby_team_invite = 67
    pellobby_team_get_team = 69
    pellobby_team_join_team = 71
    pellobby_team_leave_team = 73
    pellobby_team_ask_join = 75
    pellobby_team_accept_join = 77
    pellobby_team_on_invite = 79
    pellobby_team_on_enquire = 81
    pellobby_team_on_change = 85
    pellobby_error = 1000


class ErrorCode(enum.IntEnum):
    ERR_AID_NOT_FOUND = 40001
    ERR_ROOM_NOT_EXIST = 40002
    ERR_NOT_AUTHORIZED = 40003
    ERR_RMS = 40004
    ERR_LOBBY_ROOM_EXISTS = 40005
    ERR_NOT_IN_ROOM = 40006
    ERR_STORAGE = 40007
    ERR_LOBBY_ROOM = 40008
    ERR_ALREADY_IN_ROOM = 40009
    ERR_RECONNECT_FAIL = 40010
    ERR_IDENTIFY = 40011
    ERR_REGISTER = 40012
    ERR_STREAM_REPLACED = 40013
    ERR_VC = 40014
    ERR_SAUTH = 40015
    ERR_RELATION_UPDATE = 40016
    ERR_CREATE_CHANNEL = 40017
    ERR_SEND_CHANNEL_MESSAGE = 40018
    ERR_READ_MESSAGE = 40019
    ERR_CHANNEL_NOT_EXIST = 40020
    ERR_TOKEN = 40021
    ERR_USER_UPDATE = 40022
    ERR_TEAM_JOIN = 40023
    ERR_TEAMID_NOT_FOUND = 40024
    ERR_TEAM_FULL = 40025
    ERR_INVITE = 40026
    ERR_ALREADY_IN_TEAM = 40027
    ERR_NOT_IN_TEAM = 40028
    ERR_ENQUIRE = 40029
    ERR_CREATE_TEAM = 40030
    ERR_ALREADY_IN_OTHER_TEAM = 40031
    ERR_BAD_REQ = 40032
    ERR_SERVER_MAINTAIN = 40033


class Program:
    """Runs a program and waits for lines of its output."""

    def __init__(self, *command, **environment):
        self.process = subprocess.Popen(command, stdin=subprocess.PIPE, stdout=subprocess.PIPE,
                                        stderr=subprocess.STDOUT, text=True, env={**os.environ, **environment})
        self.lines = []
        self.ended = False
        self.output_changed = threading.Condition()
        self.reader = threading.Thread(target=self._read_output, daemon=True)
        self.reader.start()

    def _read_output(self):
        for line in self.process.stdout:
            with self.output_changed:
                self.lines.append(line.rstrip("\n"))
                self.output_changed.notify_all()
        with self.output_changed:
            self.ended = True
            self.output_changed.notify_all()

    def wait_for_line(self, text, first_index=0, timeout_seconds=120):
        """Waits for a line that contains the text, and returns the index after it. Ignores lines before `first_index`."""
        end = time.monotonic() + timeout_seconds
        with self.output_changed:
            while True:
                for index in range(first_index, len(self.lines)):
                    if text in self.lines[index]:
                        return index + 1
                if self.ended or not self.output_changed.wait(max(end - time.monotonic(), 0)):
                    raise AssertionError(f"no line with {text!r} in:\n" + "\n".join(self.lines[first_index:]))

    def send_line(self, line):
        self.process.stdin.write(line + "\n")
        self.process.stdin.flush()

    def get_cpu_seconds(self):
        fields = pathlib.Path(f"/proc/{self.process.pid}/stat").read_text().rsplit(")", 1)[1].split()
        return (int(fields[11]) + int(fields[12])) / os.sysconf("SC_CLK_TCK")

    def get_memory_bytes(self):
        status = pathlib.Path(f"/proc/{self.process.pid}/status").read_text()
        return int(status.split("VmRSS:")[1].split()[0]) * 1024

    def kill(self):
        self.process.kill()
        self.process.wait()
        self.reader.join()
        self.process.stdin.close()
        self.process.stdout.close()


def reserve_port():
    """Returns a socket that reserves a free port. The server can listen there again after each restart."""
    reserved_port = socket.socket()
    reserved_port.bind(("127.0.0.1", 0))
    reserved_port.setsockopt(socket.SOL_SOCKET, socket.SO_REUSEADDR, 1)  # lets the server use the port, too
    return reserved_port


class LobbyServer:
    """Runs the lobby server in a temporary folder. It can be killed and restarted on the same port."""

    def __init__(self, **settings):
        self.folder = tempfile.TemporaryDirectory()
        self.file = pathlib.Path(self.folder.name) / "lobby.json"
        self.reserved_port = reserve_port()
        self.settings = {
            "listen": f"127.0.0.1:{self.reserved_port.getsockname()[1]}",
            "accounts": [{"aid": "1", "token": "one", "name": "Ada"}, {"aid": "2", "token": "two", "name": "Bo"},
                         {"aid": "3", "token": "three", "name": "Cleo", "validUntil": 1}],
            "longestSilence": 3600,  # on a busy computer, a test may need minutes until a client sends something again
            **settings}
        self.start()
        self.settings["listen"] = self.address

    def start(self):
        self.file.write_text(json.dumps(self.settings), encoding="utf-8")
        self.program = Program(SERVER, str(self.file))
        try:
            self.program.wait_for_line("listening on port")
        except AssertionError:
            self.close()
            raise
        self.address = "127.0.0.1:" + self.program.lines[-1].rsplit(" ", 1)[1]

    def stop(self):
        self.program.kill()

    def close(self):
        self.stop()
        self.reserved_port.close()
        self.folder.cleanup()


class Peer:
    """A client of the lobby that shares no code with the game."""

    def __init__(self, address, aid, token, credentials=None):
        self.aid, self.token = aid, token
        # Give each client its own connection, whose buffers don't grow. Answers that a client doesn't read then wait in
        # the server, as if the client ran on another computer.
        options = [("grpc.use_local_subchannel_pool", 1), ("grpc.http2.bdp_probe", 0)]
        self.channel = (grpc.secure_channel(address, credentials, options) if credentials
                        else grpc.insecure_channel(address, options))
        self.outgoing = queue.Queue()
        call = self.channel.stream_stream("/example.Example/BiStream", lambda request: request,
                                          example.LobbyResponse.FromString)
        self.stream = call(iter(self.outgoing.get, None), wait_for_ready=True)  # the server may still be starting
        self.responses = queue.Queue()
        self.reader = threading.Thread(target=self._read_responses, daemon=True)
        self.reader.start()
        self.rpcid = 0
        self.pushes = []

    def _read_responses(self):
        try:
            for response in self.stream:
                self.responses.put(response)
        except grpc.RpcError as error:
            self.responses.put(error)

    def create_request(self, command, payload=b""):
        """Returns a request with a message or with any bytes."""
        payload = payload if isinstance(payload, bytes) else payload.SerializeToString()
        self.rpcid += 1
        header = example.LobbyRequestHeader(aid=self.aid, token=self.token, rpcid=str(self.rpcid))
        return example.LobbyRequest(header=header, body=example.LobbyRequestBody(cmd=command, payload=payload))

    def send_raw_request(self, request_data, rpc_id):
        """Sends bytes and returns the response with this rpc id. Stores the pushes that arrive before it."""
        self.outgoing.put(request_data)
        while True:
            response = self.responses.get(timeout=120)
            if isinstance(response, grpc.RpcError):
                raise response
            if response.header.rpcid == rpc_id and (response.header.errorcode or rpc_id):
                return response
            self.pushes.append(response.body)

    def request(self, command, message):
        """Returns the reply to a request. The type of the reply has a similar name as that of the request, for example
        C_LOGIN_RESPONSE for S_LOGIN_REQUEST."""
        request = self.create_request(command, message)
        response = self.send_raw_request(request.SerializeToString(), request.header.rpcid)
        assert response.header.errorcode == 0, response
        assert response.body.cmd == command + 1, response
        reply_name = type(message).__name__.replace("S_", "C_", 1).replace("_REQUEST", "_RESPONSE")
        return getattr(sys.modules[type(message).__module__], reply_name).FromString(response.body.payload)

    def request_error_code(self, command, payload=b""):
        request = self.create_request(command, payload)
        return self.send_raw_request(request.SerializeToString(), request.header.rpcid).header.errorcode

    def log_in(self):
        return self.request(Command.pellobby_login, user.S_LOGIN_REQUEST()).client_info

    def get_user(self, aid):
        return self.request(Command.pellobby_get_user, user.S_GET_USER_REQUEST(aid=aid)).client_info

    def follow(self, target_aid):
        self.request(Command.pellobby_update_relation, relation.S_RELATION_REQUEST(target=target_aid))

    def open_channel(self, target_aid):
        """Returns the chat channel with another user. The lobby creates the channel if it doesn't exist."""
        return self.request(Command.pellobby_chat_create_private_channel, chat.S_CREATE_CHANNEL(targets=[target_aid])).channelInfo

    def send_message(self, channel_id, text):
        request = chat.S_SEND_CHANNEL_MESSAGE(channelId=channel_id, message=text)
        return self.request(Command.pellobby_chat_send_message, request).message

    def wait_for_push(self, command, message_type):
        """Waits for the next push with this command and returns its message."""
        while True:
            for index, body in enumerate(self.pushes):
                if body.cmd == command + 1:
                    return message_type.FromString(self.pushes.pop(index).payload)
            self.pushes.append(self.responses.get(timeout=120).body)

    def wait_for_message(self):
        return self.wait_for_push(Command.pellobby_chat_send_message, chat.C_SEND_CHANNEL_MESSAGE).message

    def wait_for_profile(self):
        """Waits until the lobby sends the changed profile of another user, for example because the user is now online."""
        return self.wait_for_push(Command.pellobby_online_status_change, user.C_ONLINE_STATUS).client_info

    def close(self):
        self.outgoing.put(None)
        self.reader.join()
        self.channel.close()


class DeafPeer(Peer):
    """A client that sends requests, but never reads an answer."""

    def _read_responses(self):
        pass
