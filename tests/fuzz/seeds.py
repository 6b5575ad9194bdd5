"""Writes valid inputs for a fuzz test to a folder: seeds.py TEST FOLDER

The fuzzer starts with these inputs and changes them at random. Without them, nearly all of its inputs would be refused by
the first checks.
"""
import io
import json
import pathlib
import random
import re
import shutil
import struct
import subprocess
import sys
import tempfile
import zipfile

test, folder = sys.argv[1], pathlib.Path(sys.argv[2])
LEVELS = pathlib.Path("tests/editor/levels")
MESSAGES_FILE = pathlib.Path("content/scripts/online/messages.lua")


def save_input(file_name, data):
    (folder / file_name).write_bytes(data)


# Messages between games

# Contains the format of each message by its name. A format has one letter for each argument.
FORMATS = dict(re.findall(r'^    {"(\w+)", "(\w*)"', MESSAGES_FILE.read_text(), re.M))


def encode_arguments(message_name, *values):
    """Encodes the arguments of a message. Missing values are replaced with 1."""
    letters = FORMATS[message_name]
    for letter, value in zip(letters, [*values, *[1] * len(letters)]):
        if letter in "sS":
            text = str(value).encode()
            yield struct.pack("<B" if letter == "s" else "<H", len(text)) + text
        else:
            yield struct.pack("<" + letter.replace("b", "B").replace("C", "B"), value)


def get_message_number(message_name):
    return list(FORMATS).index(message_name)


def encode_relay_message(client_number, message_name, fighter_id, *values):
    """Returns a message to the relay, in the format that RelayInput.cpp reads."""
    body = struct.pack("<HH", get_message_number(message_name), fighter_id) + b"".join(encode_arguments(message_name, *values))
    data = b"\0\xff" + bytes([len(body)]) + body
    return bytes([client_number * 2, len(data)]) + data


def write_relay_inputs():
    join = b"".join(encode_relay_message(i, "Join", 0, "brawl", f"P{i}") + encode_relay_message(i, "VersionMatches", 0, 0)
                    for i in range(3))
    start_fight = join + encode_relay_message(0, "MapChange", 1, 0, 0, 1, "", "", 0, 0, 0) + b"".join(
        encode_relay_message(i, "SendReadyUp", i + 1, 1) for i in range(3))
    save_input("full", join + join)
    for name in FORMATS:
        save_input(name, start_fight + encode_relay_message(0, name, 1) + encode_relay_message(1, name, 2))


def write_match_inputs():
    for name in FORMATS:
        save_input(name, bytes([get_message_number(name), 1, 0]) + b"".join(encode_arguments(name)))


# HTTP requests

def create_http_request(method, path, body=b"", **headers):
    headers = {"Content-Length": len(body), **headers} if method == "POST" else headers
    lines = [f"{method} {path} HTTP/1.1", *(f"{name.replace('_', '-')}: {value}" for name, value in headers.items())]
    return "\r\n".join([*lines, "", ""]).encode() + body


def write_accounts_inputs():
    device = "x" * 16
    for path, body in {"start": {"device": device, "before": "a"}, "login": {"device": device, "name": "Ada"}, "logout": {},
                       "orders": {"product": "hat", "count": 2}, "orders/o1/consume": {}, "profile": {"a": [1, None]},
                       "scores": {"score": 1.5}, "events": {"e": "x"}, "reports": {"e": "x"}}.items():
        save_input(path.replace("/", "_"), create_http_request("POST", "/" + path, json.dumps(body).encode(), Authorization="me"))
    for path in "certificate", "products", "accounts":
        save_input(path, create_http_request("GET", "/" + path, Authorization="me", Range="bytes=1-5"))


# Maps

def create_map_package():
    picture = b"\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\x08\x06\0\0\0" + bytes(20)
    package = io.BytesIO()
    with zipfile.ZipFile(package, "w", zipfile.ZIP_DEFLATED) as archive:
        archive.writestr("Level.bin", (LEVELS / "empty.bin").read_bytes())
        archive.writestr("ScreenShot.png", picture)
    return package.getvalue()


def write_packages_inputs():
    save_input("package", create_map_package())


def write_map_store_inputs():
    for path in "/maps", "/maps/1":
        save_input(path.replace("/", "_"), create_http_request("POST", path, create_map_package(), Authorization="a"))
    save_input("get", create_http_request("GET", "/maps/1"))
    save_input("delete", create_http_request("DELETE", "/maps/1", Authorization="a"))


def write_levels_inputs():
    for file in LEVELS.glob("*.bin"):
        shutil.copy(file, folder)


def write_arenas_inputs():
    generator = random.Random(1)
    for i in range(50):
        length = generator.randrange(20, 90)
        save_input(f"{i}", bytes(generator.choice([100, 104, 96, 110, generator.randrange(256)]) for _ in range(length)))


# Messages of the lobby

def generate_lobby_modules():
    """Generates Python modules for the lobby's messages, such as chat.chat_pb2, and makes it possible to import them."""
    definitions = pathlib.Path("game/lobby/proto")
    modules = tempfile.mkdtemp()
    subprocess.run(["protoc", "-I", definitions, "--python_out", modules, *definitions.glob("*/*.proto")], check=True)
    sys.path.insert(0, modules)


def encode_answer(command, message):
    """Returns a message from the lobby, in the format that LobbyAnswersInput.cpp reads."""
    data = message.SerializeToString() if message else b""
    return bytes([command]) + struct.pack(">H", len(data)) + data


def encode_request(player_number, command, message=None):
    """Returns a request of a player to the lobby, in the format that LobbyInput.cpp reads."""
    return bytes([player_number]) + encode_answer(command, message)


def write_lobby_inputs():
    generate_lobby_modules()
    from chat import chat_pb2 as chat
    from relation import relation_pb2 as relation
    from team import team_pb2 as team
    from user import user_pb2 as user
    login = encode_request(0, 37) + encode_request(1, 37) + encode_request(0, 43, relation.S_RELATION_REQUEST(target="g2"))
    save_input("users", login + encode_request(0, 45, relation.S_GET_FANS_REQUEST()) +
               encode_request(0, 101, relation.S_GET_ALL_FOLLOW(batchSize=1)) +
               encode_request(0, 83, user.S_QUERY_USER(aids=["g2"])) +
               encode_request(0, 89, user.S_RECOMMEND_USER(limit=3)) +
               encode_request(0, 39, user.S_UPDATE_PROFILE_REQUEST(name="Ada", config={"a": True})) +
               encode_request(0, 39, user.S_UPDATE_PROFILE_REQUEST(extra='{"nickName":"x"}')) + encode_request(0, 0))
    save_input("chat", login + encode_request(0, 59, chat.S_CREATE_CHANNEL(targets=["g2"])) +
               encode_request(0, 55, chat.S_SEND_CHANNEL_MESSAGE(channelId="c1", message="hello")) +
               encode_request(1, 61, chat.S_CHANNEL_REQUEST(channelId="c1")) +
               encode_request(1, 57, chat.S_READ_MESSAGE(channelId="c1")))
    save_input("team", login + encode_request(0, 65, team.S_CREATE_TEAM(maxUser=3)) +
               encode_request(0, 67, team.S_INVITE(teamId="t1", aid="g2")) +
               encode_request(1, 71, team.S_JOIN_TEAM(teamId="t1", inviteId="i1")) +
               encode_request(2, 75, team.S_ASK_JOIN(teamId="t1", toAid="g1")) +
               encode_request(0, 77, team.S_ACCEPT_JOIN(enquireId="e2", teamId="t1", aid="g3")) +
               encode_request(1, 73, team.S_LEAVE_TEAM(teamId="t1")))


def write_lobby_answers_inputs():
    generate_lobby_modules()
    from chat import chat_pb2 as chat
    from common import common_pb2 as common
    from relation import relation_pb2 as relation
    from team import team_pb2 as team
    from user import user_pb2 as user
    profile = common.ClientInfo(aid="g2", name="Bo", is_online=True, extra='{"nickName":"b"}',
                                relation=common.Relation(is_confirmed=True, relation=common.RELATION_BIFOLLOW))
    own_team = common.Team(teamId="t1", maxUser=4, members=["g1", "g2"], leaderAid="g1")
    chat_message = chat.ChannelMessage(messageId="1", poster="g2", message="hi", channelId="c1", ts=1700000000000)
    messages = {108: relation.C_GET_ALL_FOLLOW_BATCH(batchJobId="job", users=[profile]),
                64: user.C_ONLINE_STATUS(client_info=profile),
                42: user.C_GET_USER_RESPONSE(client_info=profile), 56: chat.C_SEND_CHANNEL_MESSAGE(message=chat_message),
                92: relation.C_ON_RELATION_UPDATE(user=profile), 86: team.C_ON_TEAMCHANGE(team=own_team),
                80: team.C_ON_INVITE(invite=team.Invite(inviteId="i1", teamId="t1", aid="g1", fromAid="g2")),
                82: team.C_ON_ENQUIRE(enquire=team.Enquire(enquireId="e1", teamId="t1", aid="g2", toAid="g1"))}
    save_input("all", b"".join(encode_answer(command, message) for command, message in messages.items()))
    for command, message in messages.items():
        save_input(str(command), encode_answer(108, messages[108]) + encode_answer(command, message))


globals()[f"write_{test}_inputs"]()
