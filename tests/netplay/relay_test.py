"""Tests the relay of online matches with an independent client: who receives which message, and what happens to clients
that send invalid data or too much, or never read."""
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
TIMEOUT = 100  # seconds; long, because the computer may be busy
KILLING_BLOW, NOBODY, FIRST_OPPONENT_ID = 666.666015625, 255, 0x4000  # as in game/netplay/wire/Protocol.h
FORMATS = {"b": "B", "C": "B", "h": "h", "H": "H", "i": "i", "I": "I", "d": "d"}


def read_message_table():
    rows = re.findall(r'^ *\{"(\w+)", "(\w*)"(.*)\}', open(MESSAGES).read(), re.M)
    return [(name, letters, dict(re.findall(r'(\w+) = "?(\w+)"?', properties))) for name, letters, properties in rows]


TABLE = read_message_table()
NUMBERS = {name: number for number, (name, _, _) in enumerate(TABLE)}


def encode_message(name, fighter_id, values):
    body = struct.pack("<HH", NUMBERS[name], fighter_id)
    for letter, value in zip(TABLE[NUMBERS[name]][1], values):
        if letter in "sS":
            body += struct.pack("<B" if letter == "s" else "<H", len(value)) + value
        else:
            body += struct.pack("<" + FORMATS[letter], value)
    return (b"\x00\xff" + bytes([len(body)]) if len(body) < 256 else b"\x01\xfe" + struct.pack("<H", len(body))) + body


def decode_message(body):
    number, fighter_id = struct.unpack_from("<HH", body)
    name, letters, _ = TABLE[number]
    position, values = 4, []
    for letter in letters:
        if letter in "sS":
            size = body[position] if letter == "s" else struct.unpack_from("<H", body, position)[0]
            position += 1 if letter == "s" else 2
            values.append(body[position:position + size])
            position += size
        else:
            values.append(struct.unpack_from("<" + FORMATS[letter], body, position)[0])
            position += struct.calcsize("<" + FORMATS[letter])
    assert position == len(body), name
    return name, fighter_id, values


class Player:
    round = 0

    def __init__(self, port, match=b"test", name=b"Ada", receive_buffer=None, return_key=0):
        self.socket = socket.socket()
        if receive_buffer:
            self.socket.setsockopt(socket.SOL_SOCKET, socket.SO_RCVBUF, receive_buffer)
        self.socket.settimeout(TIMEOUT)
        self.socket.connect(("127.0.0.1", port))
        self.socket.setsockopt(socket.IPPROTO_TCP, socket.TCP_NODELAY, 1)
        self.unread_data = b""
        if match:
            self.request_to_join(match, name, return_key)
            received = []
            while not received or received[-1][0] != "HostIs":
                received += self.receive_next_message()
            self.id, (self.slot, _, self.return_key) = next(message[1:] for message in received if message[0] == "Welcome")
            self.first_messages = received

    def request_to_join(self, match, name, return_key=0):
        self.send_message("Join", 0, [match, name])
        self.send_message("VersionMatches", 0, [return_key])

    def send_message(self, name, fighter_id, values):
        self.socket.sendall(encode_message(name, fighter_id, values))

    def receive_next_message(self):
        """Returns a list with the next message. It is empty if the message hasn't arrived completely."""
        has_long_header = self.unread_data[:1] == b"\x01"
        header_size = 4 if has_long_header else 3
        if len(self.unread_data) >= header_size:
            size = struct.unpack_from("<H", self.unread_data, 2)[0] if has_long_header else self.unread_data[2]
            if len(self.unread_data) >= header_size + size:
                body = self.unread_data[header_size:header_size + size]
                self.unread_data = self.unread_data[header_size + size:]
                return [decode_message(body)]
        data = self.socket.recv(65536)
        assert data, "the relay has closed the connection"
        self.unread_data += data
        return []

    def receive_messages(self):
        """Waits until the relay has processed all earlier messages. Returns all messages that this player has received."""
        wait_for_relay(self.socket.getpeername()[1])
        received = []
        while select.select([self.socket], [], [], 0)[0]:
            data = self.socket.recv(65536)
            if not data:
                break
            self.unread_data += data
        while self.unread_data:
            received += self.receive_next_message()
        return received

    def send_end_marker(self):
        """Sends a message that marks the end of the earlier messages. All players receive it in `receive_until_end_marker`."""
        self.send_message("ObjectDestructionCollision", self.id, [99] + [0] * 6 + [Player.round])

    def receive_until_end_marker(self):
        """Returns all messages before the next message that `send_end_marker` has sent."""
        received = []
        while not received or received[-1][0] != "ObjectDestructionCollision" or received[-1][2][0] != 99:
            received += self.receive_next_message()
        return received[:-1]

    def is_connection_closed(self):
        try:
            while self.socket.recv(65536):
                pass
            return True
        except ConnectionResetError:
            return True
        except TimeoutError:
            return False


def wait_for_relay(port):
    """Waits until the relay has processed all earlier messages. Then it has also answered this new client."""
    Player(port, match=b"elsewhere").socket.close()


def create_message_values(format_letters, round_number):
    values = [b"text" if letter in "sS" else 1 for letter in format_letters]
    if values and format_letters[-1] == "i":
        values[-1] = round_number
    return values


def check_message_receivers(port):
    host, client, other = (Player(port, name=name) for name in (b"Ada", b"Bo", b"Cleo"))
    everybody = {"host": host, "client": client, "other": other}
    stranger = Player(port, match=b"another")
    for player in everybody.values():
        player.receive_messages()
    round = 0
    for name, letters, rule in TABLE:
        if name in ("Join", "AddFighter", "SendReadyUp") or "to" not in rule:
            continue
        for role, sender in (("host", host), ("client", client)):
            values = create_message_values(letters, round)
            if name == "UnitWasDamaged":
                values[0] = sender.id  # players may only report damage in which they are involved
            sender.send_message(name, sender.id, values)
            expected = {"all": set(everybody), "others": set(everybody) - {role}, "host": {"host"}, "relay": set()}[rule["to"]]
            if rule.get("by") == "host" and role == "client":
                expected = set()
            if rule.get("round") == "next" and role == "host":
                Player.round = round = round + 1
            sender.send_end_marker()
            received = {key for key, player in everybody.items()
                        if name in [message[0] for message in player.receive_until_end_marker()]}
            assert received == expected, (name, role, received)
    assert not stranger.receive_messages()

    # The relay ignores messages about another player's fighter, and messages about an old round.
    client.send_message("SendPlayerFightingState", host.id, create_message_values("hhhhhCCC", 0))
    client.send_message("FallOut", client.id, create_message_values("dddddddi", round - 1))
    assert not other.receive_messages() and not host.receive_messages()
    # Only the host may send messages about bosses and the horde.
    boss = FIRST_OPPONENT_ID + 1
    client.send_message("SendPlayerFightingState", boss, create_message_values("hhhhhCCC", 0))
    assert not other.receive_messages()
    host.send_message("SendPlayerFightingState", boss, create_message_values("hhhhhCCC", 0))
    assert other.receive_messages()[-1][1] == boss and client.receive_messages()
    # Only the host may create many weapons within a short time.
    for sender, min_count, max_count in ((client, 1, 3), (host, 20, 20)):
        sender.socket.sendall(encode_message("WeaponDropped", sender.id, create_message_values("HhhhhHHi", round)) * 20)  # at once
        sender.send_end_marker()
        dropped = [message for message in other.receive_until_end_marker() if message[0] == "WeaponDropped"]
        assert min_count <= len(dropped) <= max_count, len(dropped)
        host.receive_messages(), client.receive_messages()
    # If a player's damage kills another fighter, the relay notifies all players.
    client.send_message("UnitWasDamaged", client.id, [client.id, other.id, KILLING_BLOW, 1, 0.0, 0.0, 0, round])
    assert ("Die", other.id, [client.id]) in client.receive_messages() and ("Die", other.id, [client.id]) in other.receive_messages()
    # The round starts when all players are ready.
    host.send_message("MapChange", host.id, [NOBODY, 0, 1, b"", b"", 0, 0, round])
    round += 1
    for player in everybody.values():
        assert "MatchStarts" not in [message[0] for message in host.receive_messages()]
        player.send_message("SendReadyUp", player.id, [round])
    assert ("MatchStarts", host.id, [round]) in client.receive_messages()
    # If the host leaves, the next host controls the bots. When the round is over, new players replace the bots.
    host.send_message("AddFighter", host.id, [b"Wobbles"])
    computer = next(message for message in client.receive_messages() if message[0] == "FighterCame")
    assert computer[2][1:3] == [1, b"Wobbles"]
    host.socket.close()
    received = client.receive_messages()
    assert ("FighterCame", host.id, [0, 1, b"Ada", 0, b"fight"]) in received and ("HostIs", client.id, []) in received, received
    client.send_message("SendPlayerFightingState", computer[1], create_message_values("hhhhhCCC", 0))
    assert other.receive_messages()[-1][1] == computer[1]
    newcomers = [Player(port, name=b"Dara") for _ in range(2)]
    assert "FighterLeft" not in [message[0] for message in other.receive_messages()], "opponents must fight until the round is over"
    client.send_message("MapChange", client.id, [NOBODY, 0, 1, b"", b"", 0, 0, round])
    received = other.receive_messages()
    assert ("FighterLeft", computer[1], []) in received and ("FighterLeft", host.id, []) in received, received
    rejected_player = Player(port, match=None)
    rejected_player.request_to_join(b"test", b"Eve")
    assert rejected_player.receive_messages()[-1][0] == "Refused"
    for player in [client, other, stranger, rejected_player, *newcomers]:
        player.socket.close()


def check_leaving_and_returning(port):
    """Tests players who join late, leave and return. The relay must send them the locations and wins of all players."""
    def join_match(player_name, match=b"evening"):
        player = Player(port, match=match, name=player_name)
        return player, {values[2]: [values[0], *values[3:]] for name, _, values in player.first_messages if name == "FighterCame"}

    def change_map(winner_slot, is_last=0):
        host.send_message("MapChange", host.id, [winner_slot, 0, 1, b"", b"", 0, is_last, Player.round])
        Player.round += 1
        host.receive_messages()

    def does_round_start_with(player):
        """Reports that the player is ready, and returns whether the round starts."""
        player.send_message("SendReadyUp", player.id, [Player.round])
        return "MatchStarts" in [message[0] for message in host.receive_messages()]

    Player.round = 0
    host, _ = join_match(b"Ada")
    client, seen = join_match(b"Bo", b" Evening ")  # capital letters and spaces don't matter
    assert seen == {b"Ada": [0, 0, b"home"], b"Bo": [1, 0, b"home"]}, seen
    change_map(NOBODY)
    late, seen = join_match(b"Cleo")
    assert seen[b"Ada"] == [0, 0, b"fight"] and seen[b"Cleo"] == [2, 0, b"waiting"], seen
    assert not does_round_start_with(host) and does_round_start_with(client), "the round doesn't wait for players who join late"
    change_map(1)
    client.socket.close()
    assert ("FighterCame", client.id, [1, 1, b"Bo", 1, b"fight"]) in host.receive_messages(), "a bot takes over the fighter"
    assert not does_round_start_with(host) and does_round_start_with(late)
    client, seen = join_match(b"Bo")
    change_map(1)
    assert ("FighterCame", client.id, [1, 0, b"Bo", 2, b"waiting"]) in client.receive_messages(), "these rounds count for the player"
    # A player who can't load the map goes home, and meets the other players there after the fight.
    late.send_message("CameHome", late.id, [Player.round])
    assert not does_round_start_with(host) and does_round_start_with(client)
    change_map(NOBODY, is_last=1)
    host.send_message("CameHome", host.id, [Player.round - 1])  # ignored, because that round is over
    client.send_message("CameHome", client.id, [Player.round])
    host.receive_messages()
    dara, seen = join_match(b"Dara")
    assert seen == {b"Ada": [0, 0, b"podium"], b"Bo": [1, 0, b"home"], b"Cleo": [2, 0, b"home"], b"Dara": [3, 0, b"home"]}, seen
    change_map(NOBODY)
    dara.send_message("CameHome", dara.id, [Player.round])
    dara.receive_messages()
    for player in (host, client, late):
        player.socket.close()
    received = dara.receive_messages()
    assert ("HostIs", dara.id, []) in received and ("FighterCame", dara.id, [3, 0, b"Dara", 0, b"home"]) in received, received
    assert "MatchStarts" not in [message[0] for message in received], "no round may start at home"
    # New players replace bots, so that bots only take part while there are fewer than three players.
    host, _ = join_match(b"Ada", match=b"small")
    for bot_name in (b"Noodle", b"Bonk"):
        host.send_message("AddFighter", host.id, [bot_name])
    host.receive_messages()
    second_player, seen = join_match(b"Bo", match=b"small")
    assert seen == {b"Ada": [0, 0, b"home"], b"Bo": [1, 0, b"home"], b"Bonk": [2, 0, b"home"]}, seen
    client, seen = join_match(b"Noodle", match=b"small")
    assert seen == {b"Ada": [0, 0, b"home"], b"Bo": [1, 0, b"home"], b"Noodle": [2, 0, b"home"]}, seen
    # If a player leaves and immediately returns, the old fighter of this player is removed.
    relay.send_signal(signal.SIGSTOP)
    client.send_message("LineSaid", client.id, [b"back in a moment"])
    client.socket.close()
    returning_player = Player(port, match=None)
    returning_player.request_to_join(b"small", b"Noodle")
    relay.send_signal(signal.SIGCONT)
    received = host.receive_messages()
    assert ("FighterLeft", client.id, []) in received, received
    # Players who leave while they wait for the next round are removed immediately.
    Player.round = 0
    change_map(NOBODY)
    client, _ = join_match(b"Eve", match=b"small")
    client.socket.close()
    assert ("FighterLeft", client.id, []) in host.receive_messages()
    # But a bot takes over if the slot would be empty, because the games ignore all players behind an empty slot.
    Player.round = 0
    (host, _), (client, _), _ = (join_match(name, match=b"trio") for name in (b"Ada", b"Bo", b"Cleo"))
    change_map(NOBODY)
    client.send_message("CameHome", client.id, [Player.round])
    client.receive_messages()
    client.socket.close()
    assert ("FighterCame", client.id, [1, 1, b"Bo", 0, b"waiting"]) in host.receive_messages()


def check_new_host_while_map_loads(port):
    """Tests that the next host is a player who has already loaded the map."""
    host, _, client = (Player(port, match=b"slow", name=name) for name in (b"Ada", b"Bo", b"Cleo"))
    host.send_message("MapChange", host.id, [NOBODY, 0, 1, b"", b"", 0, 0, 0])
    for player in (host, client):
        player.send_message("SendReadyUp", player.id, [1])
        player.receive_messages()
    host.socket.close()
    assert ("HostIs", client.id, []) in client.receive_messages()


def check_returning_with_another_network(port):
    """Tests a player whose network has changed. The relay doesn't know yet that the earlier connection is lost."""
    players = [Player(port, match=b"moving", name=name) for name in (b"Ada", b"Noodle", b"Cleo", b"Dara")]
    namesake = Player(port, match=None)
    namesake.request_to_join(b"moving", b"Noodle")
    assert namesake.receive_messages()[-1][0] == "Refused", "nobody may take the place of a player with the same name"
    returning_player = Player(port, match=b"moving", name=b"Noodle", return_key=players[1].return_key)
    assert returning_player.slot == 1, "the player gets the fighter back"
    assert players[1].is_connection_closed()


def check_game_of_another_version(port):
    """Tests that the players in a match don't notice a game that leaves because the relay has other messages."""
    host = Player(port, match=b"updated")
    other_version = Player(port, match=None)
    other_version.send_message("Join", 0, [b"updated", b"Bo"])
    assert [name for name, _, _ in other_version.receive_messages()] == ["RelaySpeaks"]
    other_version.socket.close()
    assert not host.receive_messages()


def check_invalid_data(port):
    observer = Player(port, match=b"quiet")
    valid_message = encode_message("SendPlayerFightingState", observer.id, create_message_values("hhhhhCCC", 0))
    invalid = {
        "another protocol": b"GET / HTTP/1.1\r\n\r\n",
        "a large frame": b"\x02\xfd\xff\xff\xff\x7f",
        "a short body": b"\x00\xff\x05" + valid_message[3:8],
        "a long body": b"\x00\xff" + bytes([valid_message[2] + 1]) + valid_message[3:] + b"\x00",
        "an unknown message": b"\x00\xff\x04\xff\xff\x01\x00",
        "a message that only the relay may send": encode_message("Die", observer.id, [1]),
        "a value that isn't a number": encode_message("ObjectUpdate", observer.id, [1, float("nan"), 0.0, 0.0, 0.0]),
        "an invalid position": encode_message("ObjectUpdate", observer.id, [1, 1e30, 0.0, 0.0, 0.0]),
    }
    for description, data in invalid.items():
        sender = Player(port, match=b"quiet")
        sender.socket.sendall(data)
        assert sender.is_connection_closed(), description
    unjoined_client = Player(port, match=None)
    unjoined_client.socket.sendall(valid_message)
    wait_for_relay(port)  # this takes less than ten seconds, after which the relay would disconnect the client anyway
    assert select.select([unjoined_client.socket], [], [], 0)[0], "a message before joining"
    repeats_request = Player(port, match=None)
    repeats_request.socket.sendall(encode_message("Join", 0, [b"quiet", b"Eve"]) * 100)
    assert len(repeats_request.receive_messages()) <= 1, "the relay sends its list of messages only once"
    slow = Player(port, match=b"quiet")
    for byte in valid_message[:-1]:
        slow.socket.sendall(bytes([byte]))
    observer.receive_messages()
    slow.socket.sendall(valid_message[-1:])
    observer.send_message("SendReadyUp", observer.id, [0])
    never_reads = Player(port, match=b"quiet", receive_buffer=4096)
    large_message = encode_message("MapInfoSync", observer.id, [0.0, 0.0, b"x" * 50000, 0])
    for sent in range(16):  # within the rate limit
        observer.socket.sendall(large_message)
        wait_for_relay(port)
        time.sleep(0.4 if sent > 3 else 0)
    assert ("FighterCame", never_reads.id, [2, 1, b"Ada", 0, b"home"]) in observer.receive_messages(), "a bot takes over the fighter"
    assert never_reads.is_connection_closed(), "a client that never reads is disconnected"
    sends_too_much = Player(port, match=b"quiet")
    observer.receive_messages()
    try:
        for _ in range(1000):
            message = encode_message("SendPlayerFightingState", sends_too_much.id, create_message_values("hhhhhCCC", 0))
            sends_too_much.socket.sendall(message * 500)
    except ConnectionError:
        pass
    assert sends_too_much.is_connection_closed(), "a client that sends too much is disconnected"
    assert Player(port, match=b"quiet").first_messages[-1] == ("HostIs", observer.id, []), "the other clients stay connected"


def check_player_names(port):
    """Tests that the other games receive only names in valid UTF-8."""
    for name, shown in ((b"Z\xffo\xc3\xab\xe2\x82", b"Zo\xc3\xab"), (b"\xf5\x80\x80\x80", b"Somebody")):
        player = Player(port, match=b"names " + shown, name=name)
        names = [values[2] for message, _, values in player.first_messages if message == "FighterCame"]
        assert names == [shown], names
        player.socket.close()


def open_connections_from(port, client_addresses):
    """Opens a connection from each address and sends a byte through it."""
    connections = [socket.create_connection(("127.0.0.1", port), TIMEOUT, (address, 0)) for address in client_addresses]
    for connection in connections:
        with contextlib.suppress(OSError):
            connection.send(b"\0")
    return connections


def check_connection_limit_per_address(port):
    """Tests that one address can't use all connections."""
    connections = open_connections_from(port, ["127.0.0.2"] * 60)
    wait_for_relay(port)
    refused, _, _ = select.select(connections, [], [], 0)
    accepted = len(connections) - len(refused)
    assert 0 < accepted <= 40, accepted


def check_many_new_connections(port):
    """Tests that players receive messages while another address opens new connections all the time."""
    sender, receiver = (Player(port, match=b"rush") for _ in range(2))
    is_over = threading.Event()

    def open_connections():
        connections = []
        while not is_over.is_set():
            connections = connections[-500:] + [socket.socket()]
            connections[-1].setblocking(False)
            connections[-1].bind(("127.0.0.2", 0))
            connections[-1].connect_ex(("127.0.0.1", port))

    threading.Thread(target=open_connections, daemon=True).start()
    time.sleep(0.5)
    sender.send_message("ObjectHello", sender.id, [1, 2])
    while ("ObjectHello", sender.id, [1, 2]) not in receiver.receive_next_message():
        pass
    is_over.set()


def check_full_relay():
    """Tests that a new client can connect although active clients from several addresses use all connections."""
    small_relay = subprocess.Popen(["prlimit", "--nofile=128", os.environ["MATCH_RELAY"], MESSAGES, "127.0.0.1:0"],
                             stdout=subprocess.PIPE, text=True)
    try:
        port = int(small_relay.stdout.readline().split()[-1])
        # Open more than the 96 connections that the relay can accept. Leave some of its 128 files unused, because
        # sanitizers need them.
        connections = open_connections_from(port, [f"127.0.0.{2 + i % 8}" for i in range(110)])
        wait_for_relay(port)
    finally:
        small_relay.terminate()
        small_relay.wait()


relay = subprocess.Popen([os.environ["MATCH_RELAY"], MESSAGES, "127.0.0.1:0"], stdout=subprocess.PIPE, text=True)
try:
    port = int(relay.stdout.readline().split()[-1])
    check_message_receivers(port)
    check_leaving_and_returning(port)
    check_new_host_while_map_loads(port)
    check_returning_with_another_network(port)
    check_game_of_another_version(port)
    check_invalid_data(port)
    check_player_names(port)
    check_connection_limit_per_address(port)
    check_many_new_connections(port)
    check_full_relay()
    assert relay.poll() is None
finally:
    relay.terminate()
sys.exit(relay.wait())
