"""What honest games say, for a fuzzer to begin with: seeds.py SUBJECT FOLDER"""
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

subject, folder = sys.argv[1], pathlib.Path(sys.argv[2])
LEVELS = pathlib.Path("tests/editor/levels")


def keep(name, data):
    (folder / name).write_bytes(data)


# Messages of a match, as content/scripts/online/messages.lua has them.
MESSAGES = dict(re.findall(r'^    {"(\w+)", "(\w*)"', pathlib.Path("content/scripts/online/messages.lua").read_text(), re.M))


def arguments(name, *values):
    letters = MESSAGES[name]
    for letter, value in zip(letters, [*values, *[1] * len(letters)]):
        if letter in "sS":
            text = str(value).encode()
            yield struct.pack("<B" if letter == "s" else "<H", len(text)) + text
        else:
            yield struct.pack("<" + letter.replace("b", "B").replace("C", "B"), value)


def number(name):
    return list(MESSAGES).index(name)


def frame(game, name, fighter, *values):
    """As the relay's fuzzer reads it: who speaks, the length, and the frame."""
    body = struct.pack("<HH", number(name), fighter) + b"".join(arguments(name, *values))
    data = b"\0\xff" + bytes([len(body)]) + body
    return bytes([game * 2, len(data)]) + data


def relay():
    meet = b"".join(frame(i, "Join", 0, "brawl", f"P{i}") for i in range(3))
    fight = meet + frame(0, "MapChange", 1, 0, 0, 1, "", "", 0, 0, 0) + b"".join(
        frame(i, "SendReadyUp", i + 1, 1) for i in range(3))
    keep("full", meet + meet)
    for name in MESSAGES:
        keep(name, fight + frame(0, name, 1) + frame(1, name, 2))


def match():
    for name in MESSAGES:
        keep(name, bytes([number(name), 1, 0]) + b"".join(arguments(name)))


def request(method, path, body=b"", **headers):
    headers = {"Content-Length": len(body), **headers} if method == "POST" else headers
    lines = [f"{method} {path} HTTP/1.1", *(f"{name.replace('_', '-')}: {value}" for name, value in headers.items())]
    return "\r\n".join([*lines, "", ""]).encode() + body


def accounts():
    device = "x" * 16
    for path, body in {"start": {"device": device, "before": "a"}, "login": {"device": device, "name": "Ada"}, "logout": {},
                       "orders": {"product": "hat", "count": 2}, "orders/o1/consume": {}, "profile": {"a": [1, None]},
                       "scores": {"score": 1.5}, "events": {"e": "x"}, "reports": {"e": "x"}}.items():
        keep(path.replace("/", "_"), request("POST", "/" + path, json.dumps(body).encode(), Authorization="me"))
    for path in "certificate", "products", "accounts":
        keep(path, request("GET", "/" + path, Authorization="me", Range="bytes=1-5"))


def package():
    picture = b"\x89PNG\r\n\x1a\n\0\0\0\rIHDR\0\0\0\1\0\0\0\1\x08\x06\0\0\0" + bytes(20)
    packed = io.BytesIO()
    with zipfile.ZipFile(packed, "w", zipfile.ZIP_DEFLATED) as archive:
        archive.writestr("Level.bin", (LEVELS / "empty.bin").read_bytes())
        archive.writestr("ScreenShot.png", picture)
    return packed.getvalue()


def packages():
    keep("package", package())


def map_store():
    for path in "/maps", "/maps/1":
        keep(path.replace("/", "_"), request("POST", path, package(), Authorization="a"))
    keep("get", request("GET", "/maps/1"))
    keep("delete", request("DELETE", "/maps/1", Authorization="a"))


def levels():
    for file in LEVELS.glob("*.bin"):
        shutil.copy(file, folder)


def arenas():
    chance = random.Random(1)
    for i in range(50):
        keep(f"{i}", bytes(chance.choice([100, 104, 96, 110, chance.randrange(256)]) for _ in range(chance.randrange(20, 90))))


def messages_of_the_lobby():
    proto = pathlib.Path("game/lobby/proto")
    made = tempfile.mkdtemp()
    subprocess.run(["protoc", "-I", proto, "--python_out", made, *proto.glob("*/*.proto")], check=True)
    sys.path.insert(0, made)


def said(who, command, message=None):
    data = message.SerializeToString() if message else b""
    return bytes([*who, command]) + struct.pack(">H", len(data)) + data


def lobby():
    messages_of_the_lobby()
    from chat import chat_pb2 as chat
    from relation import relation_pb2 as relation
    from team import team_pb2 as team
    from user import user_pb2 as user
    meet = said([0], 37) + said([1], 37) + said([0], 43, relation.S_RELATION_REQUEST(target="g2"))
    keep("people", meet + said([0], 45, relation.S_GET_FANS_REQUEST()) + said([0], 101, relation.S_GET_ALL_FOLLOW(batchSize=1)) +
         said([0], 83, user.S_QUERY_USER(aids=["g2"])) + said([0], 89, user.S_RECOMMEND_USER(limit=3)) +
         said([0], 39, user.S_UPDATE_PROFILE_REQUEST(name="Ada", config={"a": True})) +
         said([0], 39, user.S_UPDATE_PROFILE_REQUEST(extra='{"nickName":"x"}')) + said([0], 0))
    keep("talk", meet + said([0], 59, chat.S_CREATE_CHANNEL(targets=["g2"])) +
         said([0], 55, chat.S_SEND_CHANNEL_MESSAGE(channelId="c1", message="hello")) +
         said([1], 61, chat.S_CHANNEL_REQUEST(channelId="c1")) + said([1], 57, chat.S_READ_MESSAGE(channelId="c1")))
    keep("team", meet + said([0], 65, team.S_CREATE_TEAM(maxUser=3)) + said([0], 67, team.S_INVITE(teamId="t1", aid="g2")) +
         said([1], 71, team.S_JOIN_TEAM(teamId="t1", inviteId="i1")) + said([2], 75, team.S_ASK_JOIN(teamId="t1", toAid="g1")) +
         said([0], 77, team.S_ACCEPT_JOIN(enquireId="e2", teamId="t1", aid="g3")) + said([1], 73, team.S_LEAVE_TEAM(teamId="t1")))


def lobby_answers():
    messages_of_the_lobby()
    from chat import chat_pb2 as chat
    from common import common_pb2 as common
    from relation import relation_pb2 as relation
    from team import team_pb2 as team
    from user import user_pb2 as user
    bo = common.ClientInfo(aid="g2", name="Bo", is_online=True, extra='{"nickName":"b"}',
                           relation=common.Relation(is_confirmed=True, relation=common.RELATION_BIFOLLOW))
    group = common.Team(teamId="t1", maxUser=4, members=["g1", "g2"], leaderAid="g1")
    line = chat.ChannelMessage(messageId="1", poster="g2", message="hi", channelId="c1", ts=1700000000000)
    answers = {108: relation.C_GET_ALL_FOLLOW_BATCH(batchJobId="job", users=[bo]), 64: user.C_ONLINE_STATUS(client_info=bo),
               42: user.C_GET_USER_RESPONSE(client_info=bo), 56: chat.C_SEND_CHANNEL_MESSAGE(message=line),
               92: relation.C_ON_RELATION_UPDATE(user=bo), 86: team.C_ON_TEAMCHANGE(team=group),
               80: team.C_ON_INVITE(invite=team.Invite(inviteId="i1", teamId="t1", aid="g1", fromAid="g2")),
               82: team.C_ON_ENQUIRE(enquire=team.Enquire(enquireId="e1", teamId="t1", aid="g2", toAid="g1"))}
    keep("all", b"".join(said([], command, answer) for command, answer in answers.items()))
    for command, answer in answers.items():
        keep(str(command), said([], 108, answers[108]) + said([], command, answer))


globals()[subject]()
