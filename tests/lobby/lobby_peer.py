"""An independent client for tests of the lobby. It uses Python's protobuf and gRPC, with code from the same schema files."""
import atexit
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
        # the server, as if the client ran on another machine.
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

    def create_request(self, command, payload):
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

    def request(self, command, message, response_type):
        response = self.send_raw_request(self.create_request(command, message.SerializeToString()).SerializeToString(),
                                         str(self.rpcid))
        assert response.header.errorcode == 0, response
        assert response.body.cmd == command + 1, response
        return response_type.FromString(response.body.payload)

    def request_error_code(self, command, payload=b""):
        request = self.create_request(command, payload)
        return self.send_raw_request(request.SerializeToString(), request.header.rpcid).header.errorcode

    def wait_for_push(self, command, message_type):
        """Waits for the next push with this command and returns its message."""
        while True:
            for index, body in enumerate(self.pushes):
                if body.cmd == command + 1:
                    return message_type.FromString(self.pushes.pop(index).payload)
            self.pushes.append(self.responses.get(timeout=120).body)

    def close(self):
        self.outgoing.put(None)
        self.reader.join()
        self.channel.close()


class DeafPeer(Peer):
    """A client that sends requests, but never reads an answer."""

    def _read_responses(self):
        pass
