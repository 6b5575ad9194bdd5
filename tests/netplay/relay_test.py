"""The relay of online matches as an independent peer sees it: who hears what, and what noise does."""
import contextlib
import os
import re
import select
import signal
import socket
import struct
import subprocess
import sys
import threading
import time

MESSAGES = "content/scripts/online/messages.lua"
PATIENCE = 100  # seconds, for what has to come however busy the machine is
FORMATS = {"b": "B", "C": "B", "h": "h", "H": "H", "i": "i", "I": "I", "d": "d"}


def read_table():
    rows = re.findall(r'^ *\{"(\w+)", "(\w*)"(.*)\}', open(MESSAGES).read(), re.M)
    return [(name, letters, dict(re.findall(r'(\w+) = "?(\w+)"?', rest))) for name, letters, rest in rows]


TABLE = read_table()
NUMBERS = {name: number for number, (name, _, _) in enumerate(TABLE)}


def encode(name, fighter, values):
    body = struct.pack("<HH", NUMBERS[name], fighter)
    for letter, value in zip(TABLE[NUMBERS[name]][1], values):
        if letter in "sS":
            body += struct.pack("<B" if letter == "s" else "<H", len(value)) + value
        else:
            body += struct.pack("<" + FORMATS[letter], value)
    return (b"\x00\xff" + bytes([len(body)]) if len(body) < 256 else b"\x01\xfe" + struct.pack("<H", len(body))) + body


def decode(body):
    number, fighter = struct.unpack_from("<HH", body)
    name, letters, _ = TABLE[number]
    at, values = 4, []
    for letter in letters:
        if letter in "sS":
            size = body[at] if letter == "s" else struct.unpack_from("<H", body, at)[0]
            at += 1 if letter == "s" else 2
            values.append(body[at:at + size])
            at += size
        else:
            values.append(struct.unpack_from("<" + FORMATS[letter], body, at)[0])
            at += struct.calcsize("<" + FORMATS[letter])
    assert at == len(body), name
    return name, fighter, values


class Player:
    round = 0

    def __init__(self, port, match=b"test", name=b"Ada", room=None):
        self.socket = socket.socket()
        if room:  # for what it hasn't read
            self.socket.setsockopt(socket.SOL_SOCKET, socket.SO_RCVBUF, room)
        self.socket.settimeout(PATIENCE)
        self.socket.connect(("127.0.0.1", port))
        self.socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self.rest = b""
        if match:
            self.say("Join", 0, [match, name])
            heard = []
            while not heard or heard[-1][0] != "HostIs":
                heard += self.hear_one()
            self.id = next(fighter for name, fighter, _ in heard if name == "Welcome")
            self.first = heard

    def say(self, name, fighter, values):
        self.socket.sendall(encode(name, fighter, values))

    def hear_one(self):
        """The next message, or none when there is no whole one yet."""
        wide = self.rest[:1] == b"\x01"
        at = 4 if wide else 3
        if len(self.rest) >= at:
            size = struct.unpack_from("<H", self.rest, 2)[0] if wide else self.rest[2]
            if len(self.rest) >= at + size:
                message, self.rest = decode(self.rest[at:at + size]), self.rest[at + size:]
                return [message]
        data = self.socket.recv(65536)
        assert data, "the relay has hung up"
        self.rest += data
        return []

    def hear(self):
        """What the relay has told by now, and what it answers to all that was said so far."""
        wait_for_relay(self.socket.getpeername()[1])
        heard = []
        while select.select([self.socket], [], [], 0)[0]:
            data = self.socket.recv(65536)
            if not data:
                break
            self.rest += data
        while self.rest:
            heard += self.hear_one()
        return heard

    def finish(self):
        """Everybody hears this at once, and everything that was said before it."""
        self.say("ObjectDestructionCollision", self.id, [99] + [0] * 6 + [Player.round])

    def hear_all(self):
        """Everything up to the next `finish`."""
        heard = []
        while not heard or heard[-1][0] != "ObjectDestructionCollision" or heard[-1][2][0] != 99:
            heard += self.hear_one()
        return heard[:-1]

    def is_closed(self):
        try:
            while self.socket.recv(65536):
                pass
            return True
        except ConnectionResetError:
            return True
        except TimeoutError:
            return False


def wait_for_relay(port):
    """Whoever comes now is heard after everybody who has spoken before."""
    Player(port, match=b"elsewhere").socket.close()


def values_for(letters, round):
    values = [b"text" if letter in "sS" else 1 for letter in letters]
    if values and letters[-1] == "i":
        values[-1] = round
    return values


def check_routes(port):
    host, guest, other = (Player(port, name=name) for name in (b"Ada", b"Bo", b"Cleo"))
    everybody = {"host": host, "guest": guest, "other": other}
    stranger = Player(port, match=b"another")
    for player in everybody.values():
        player.hear()
    round = 0
    for name, letters, rule in TABLE:
        if name in ("Join", "AddFighter", "SendReadyUp") or "to" not in rule:
            continue
        for speaker, who in (("host", host), ("guest", guest)):
            values = values_for(letters, round)
            if name == "UnitWasDamaged":
                values[0] = who.id  # nobody reports what others did to others
            who.say(name, who.id, values)
            expected = {"all": set(everybody), "others": set(everybody) - {speaker}, "host": {"host"}, "relay": set()}[rule["to"]]
            if rule.get("by") == "host" and speaker == "guest":
                expected = set()
            if rule.get("round") == "next" and speaker == "host":
                Player.round = round = round + 1
            who.finish()
            heard = {key for key, player in everybody.items() if name in [message[0] for message in player.hear_all()]}
            assert heard == expected, (name, speaker, heard)
    assert not stranger.hear()

    # Another's name, and an old round
    guest.say("SendPlayerFightingState", host.id, values_for("hhhhhCCC", 0))
    guest.say("FallOut", guest.id, values_for("dddddddi", round - 1))
    assert not other.hear() and not host.hear()
    # Bosses and the horde are in no place; the host speaks for them
    boss = 0x4001
    guest.say("SendPlayerFightingState", boss, values_for("hhhhhCCC", 0))
    assert not other.hear()
    host.say("SendPlayerFightingState", boss, values_for("hhhhhCCC", 0))
    assert other.hear()[-1][1] == boss and guest.hear()
    # A guest can't fill the arena, but the host may have to
    for who, most in ((guest, 3), (host, 20)):
        who.socket.sendall(encode("WeaponDropped", who.id, values_for("HhhhhHHi", round)) * 20)  # in the same moment
        who.finish()
        dropped = [message for message in other.hear_all() if message[0] == "WeaponDropped"]
        assert 0 < len(dropped) <= most, len(dropped)
        host.hear(), guest.hear()
    # The blow that kills counts for everybody
    guest.say("UnitWasDamaged", guest.id, [guest.id, other.id, 666.666015625, 1, 0.0, 0.0, 0, round])
    assert ("Die", other.id, [guest.id]) in guest.hear() and ("Die", other.id, [guest.id]) in other.hear()
    # All ready
    host.say("MapChange", host.id, [255, 0, 1, b"", b"", 0, 0, round])
    round += 1
    for player in everybody.values():
        assert "MatchStarts" not in [message[0] for message in host.hear()]
        player.say("SendReadyUp", player.id, [round])
    assert ("MatchStarts", host.id, [round]) in guest.hear()
    # Computer opponents stay with the next host and give way to people
    host.say("AddFighter", host.id, [b"Wobbles"])
    computer = next(message for message in guest.hear() if message[0] == "FighterCame")
    assert computer[2][1:3] == [1, b"Wobbles"]
    host.socket.close()
    heard = guest.hear()
    assert ("FighterCame", host.id, [0, 1, b"Ada", 0, b"fight"]) in heard and ("HostIs", guest.id, []) in heard, heard
    guest.say("SendPlayerFightingState", computer[1], values_for("hhhhhCCC", 0))
    assert other.hear()[-1][1] == computer[1]
    newcomers = [Player(port, name=b"Dara") for _ in range(2)]
    assert "FighterLeft" not in [message[0] for message in other.hear()], "they fight on until the round is over"
    guest.say("MapChange", guest.id, [255, 0, 1, b"", b"", 0, 0, round])
    heard = other.hear()
    assert ("FighterLeft", computer[1], []) in heard and ("FighterLeft", host.id, []) in heard, heard
    full = Player(port, match=None)
    full.say("Join", 0, [b"test", b"Eve"])
    assert full.hear()[-1][0] == "Refused"
    for player in [guest, other, stranger, full, *newcomers]:
        player.socket.close()


def check_evening(port):
    """Who comes, goes and comes back finds the others where they are, and the rounds that everybody has won."""
    def come(name, match=b"evening"):
        player = Player(port, match=match, name=name)
        return player, {values[2]: [values[0], *values[3:]] for name, _, values in player.first if name == "FighterCame"}

    def go_on(winner, is_last=0):
        host.say("MapChange", host.id, [winner, 0, 1, b"", b"", 0, is_last, Player.round])
        Player.round += 1
        host.hear()

    def starts(player):
        """Whether the fight does, now that the player has arrived."""
        player.say("SendReadyUp", player.id, [Player.round])
        return "MatchStarts" in [message[0] for message in host.hear()]

    Player.round = 0
    host, _ = come(b"Ada")
    guest, seen = come(b"Bo", b" Evening ")  # friends write it as they like
    assert seen == {b"Ada": [0, 0, b"home"], b"Bo": [1, 0, b"home"]}, seen
    go_on(255)
    late, seen = come(b"Cleo")
    assert seen[b"Ada"] == [0, 0, b"fight"] and seen[b"Cleo"] == [2, 0, b"waiting"], seen
    assert not starts(host) and starts(guest), "nobody waits for who comes late"
    go_on(1)
    guest.socket.close()
    assert ("FighterCame", guest.id, [1, 1, b"Bo", 1, b"fight"]) in host.hear(), "the computer goes on for who leaves"
    assert not starts(host) and starts(late)
    guest, seen = come(b"Bo")
    go_on(1)
    assert ("FighterCame", guest.id, [1, 0, b"Bo", 2, b"waiting"]) in guest.hear(), "what the computer won is his, too"
    # Whoever lacks the map goes home, and is at home with all once the others have gone
    late.say("CameHome", late.id, [Player.round])
    assert not starts(host) and starts(guest)
    go_on(255, is_last=1)
    host.say("CameHome", host.id, [Player.round - 1])  # too late: that round is over
    guest.say("CameHome", guest.id, [Player.round])
    host.hear()
    dara, seen = come(b"Dara")
    assert seen == {b"Ada": [0, 0, b"podium"], b"Bo": [1, 0, b"home"], b"Cleo": [2, 0, b"home"], b"Dara": [3, 0, b"home"]}, seen
    go_on(255)
    dara.say("CameHome", dara.id, [Player.round])
    dara.hear()
    for player in (host, guest, late):
        player.socket.close()
    heard = dara.hear()
    assert ("HostIs", dara.id, []) in heard and ("FighterCame", dara.id, [3, 0, b"Dara", 0, b"home"]) in heard, heard
    assert "MatchStarts" not in [message[0] for message in heard], "nobody fights at home"
    # A computer opponent is nobody who was away, whatever it is called
    host, _ = come(b"Ada", match=b"small")
    host.say("AddFighter", host.id, [b"Noodle"])
    host.hear()
    guest, seen = come(b"Noodle", match=b"small")
    assert seen[b"Noodle"][0] == 2, seen
    # Who leaves and comes in one moment is there once
    relay.send_signal(signal.SIGSTOP)
    guest.say("LineSaid", guest.id, [b"back in a moment"])
    guest.socket.close()
    again = Player(port, match=None)
    again.say("Join", 0, [b"small", b"Noodle"])
    relay.send_signal(signal.SIGCONT)
    heard = host.hear()
    assert ("FighterLeft", guest.id, []) in heard, heard
    # Of who only looks in during a fight, nobody is left
    Player.round = 0
    go_on(255)
    guest, _ = come(b"Eve", match=b"small")
    guest.socket.close()
    assert ("FighterLeft", guest.id, []) in host.hear()


def check_noise(port):
    honest = Player(port, match=b"quiet")
    fine = encode("SendPlayerFightingState", honest.id, values_for("hhhhhCCC", 0))
    noises = {
        "no frame": b"GET / HTTP/1.1\r\n\r\n",
        "a large frame": b"\x02\xfd\xff\xff\xff\x7f",
        "a short body": b"\x00\xff\x05" + fine[3:8],
        "a long body": b"\x00\xff" + bytes([fine[2] + 1]) + fine[3:] + b"\x00",
        "no such message": b"\x00\xff\x04\xff\xff\x01\x00",
        "what only the relay says": encode("Die", honest.id, [1]),
        "no number": encode("ObjectUpdate", honest.id, [1, float("nan"), 0.0, 0.0, 0.0]),
        "a place beyond the world": encode("ObjectUpdate", honest.id, [1, 1e30, 0.0, 0.0, 0.0]),
    }
    for what, noise in noises.items():
        noisy = Player(port, match=b"quiet")
        noisy.socket.sendall(noise)
        assert noisy.is_closed(), what
    unknown = Player(port, match=None)
    unknown.socket.sendall(fine)
    wait_for_relay(port)  # in ten seconds it goes anyway
    assert select.select([unknown.socket], [], [], 0)[0], "a message before joining"
    slow = Player(port, match=b"quiet")
    for byte in fine[:-1]:
        slow.socket.sendall(bytes([byte]))
    honest.hear()
    slow.socket.sendall(fine[-1:])
    honest.say("SendReadyUp", honest.id, [0])
    deaf = Player(port, match=b"quiet", room=4096)
    text = encode("MapInfoSync", honest.id, [0.0, 0.0, b"x" * 50000, 0])
    for sent in range(16):  # no faster than one may
        honest.socket.sendall(text)
        wait_for_relay(port)
        time.sleep(0.4 if sent > 3 else 0)
    assert ("FighterCame", deaf.id, [2, 1, b"Ada", 0, b"home"]) in honest.hear(), "the computer goes on"
    assert deaf.is_closed(), "one who never reads"
    loud = Player(port, match=b"quiet")
    honest.hear()
    try:
        for _ in range(1000):
            loud.socket.sendall(encode("SendPlayerFightingState", loud.id, values_for("hhhhhCCC", 0)) * 500)
    except ConnectionError:
        pass
    assert loud.is_closed(), "one who never stops"
    assert Player(port, match=b"quiet").first[-1] == ("HostIs", honest.id, []), "who listens meanwhile, stays"


def talk(port, addresses):
    """Strangers who each have said something."""
    crowd = [socket.create_connection(("127.0.0.1", port), PATIENCE, (address, 0)) for address in addresses]
    for one in crowd:
        with contextlib.suppress(OSError):
            one.send(b"\0")
    return crowd


def check_crowd(port):
    """One address can't take all places."""
    crowd = talk(port, ["127.0.0.2"] * 60)
    wait_for_relay(port)
    sent_away, _, _ = select.select(crowd, [], [], 0)
    let_in = len(crowd) - len(sent_away)
    assert 0 < let_in <= 40, let_in


def check_rush(port):
    """However many knock at the door, those who play hear each other."""
    one, other = (Player(port, match=b"rush") for _ in range(2))
    is_over = threading.Event()

    def knock():
        guests = []
        while not is_over.is_set():
            guests = guests[-500:] + [socket.socket()]
            guests[-1].setblocking(False)
            guests[-1].bind(("127.0.0.2", 0))
            guests[-1].connect_ex(("127.0.0.1", port))

    threading.Thread(target=knock, daemon=True).start()
    time.sleep(0.5)
    one.say("ObjectHello", one.id, [1, 2])
    while ("ObjectHello", one.id, [1, 2]) not in other.hear_one():
        pass
    is_over.set()


def check_talkers():
    """Those who take all places leave one for somebody else, wherever they come from, and though each has just spoken."""
    small = subprocess.Popen(["prlimit", "--nofile=128", os.environ["MATCH_RELAY"], MESSAGES, "127.0.0.1:0"],
                             stdout=subprocess.PIPE, text=True)
    try:
        port = int(small.stdout.readline().split()[-1])
        # More than the 96 places, but fewer than all files: a sanitizer needs some to look at memory.
        crowd = talk(port, [f"127.0.0.{2 + i % 8}" for i in range(110)])
        wait_for_relay(port)
    finally:
        small.terminate()
        small.wait()


relay = subprocess.Popen([os.environ["MATCH_RELAY"], MESSAGES, "127.0.0.1:0"], stdout=subprocess.PIPE, text=True)
try:
    port = int(relay.stdout.readline().split()[-1])
    check_routes(port)
    check_evening(port)
    check_noise(port)
    check_crowd(port)
    check_rush(port)
    check_talkers()
    assert relay.poll() is None
finally:
    relay.terminate()
sys.exit(relay.wait())
