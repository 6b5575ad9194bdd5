"""Tests the account service with the real game: it signs in, connects to the lobby, and signs in automatically the next
time. From another computer, it needs only the address, and uses TLS."""
import contextlib
import hashlib
import json
import os
import pathlib
import re
import resource
import socket
import sqlite3
import ssl
import subprocess
import sys
import tempfile
import threading
import time
import urllib.error
import urllib.request

GAME, SDK, LOBBY = sys.argv[1:]


def start_server(*command):
    """Starts a server. Returns its process, its port for this computer, and the port for others, if any."""
    program = subprocess.Popen(command, stdout=subprocess.PIPE, text=True, restore_signals=False)
    return program, *map(int, re.findall(r"port (\d+)", program.stdout.readline()))


def compute_fingerprint(text):
    return hashlib.blake2b(text.encode(), digest_size=32).hexdigest()


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    programs = []

    def start_account_service():
        sdk, *ports = start_server(SDK, folder, "0", "open")
        programs.append(sdk)
        return ports

    def log_in_player(port, player_name):
        body = json.dumps({"device": player_name.ljust(16, "-"), "name": player_name}).encode()
        with urllib.request.urlopen(f"http://127.0.0.1:{port}/login", body) as answer:
            return json.load(answer)

    def get_status_code(path, body, token):
        http_request = urllib.request.Request(f"http://127.0.0.1:{sdk_port}/{path}", body, {"Authorization": token})
        try:
            return urllib.request.urlopen(http_request).status
        except urllib.error.HTTPError as refused:
            return refused.code

    def query_database(statement="SELECT aid FROM accounts"):
        """Returns the first column of a query in the service's database."""
        with contextlib.closing(sqlite3.connect(folder / "accounts.db")) as database:
            return [row[0] for row in database.execute(statement)]

    def run_administrator_command(*arguments):
        subprocess.run([SDK, folder, *arguments], check=True, stdout=subprocess.DEVNULL)

    def run_game(home_name, settings, run_description):
        player = folder / home_name / "brawlweave"
        player.mkdir(parents=True, exist_ok=True)
        if settings:
            (player / "settings.json").write_text(json.dumps(settings))
        game = subprocess.run([GAME, "--headless", "--run", "tests/sdk/sign_in.lua"], text=True,
                              env={**os.environ, "XDG_DATA_HOME": str(folder / home_name)},
                              stderr=subprocess.STDOUT, stdout=subprocess.PIPE, timeout=1000)
        assert game.returncode == 0, f"{run_description}:\n{game.stdout}"
        assert (player / "settings.json").stat().st_mode & 0o077 == 0, "other users can read the secrets"
        return game.stdout, json.loads((player / "settings.json").read_text())

    def check_simultaneous_service_starts():
        """Tests that services can start in the same new folder at the same moment, and use the same files."""
        for attempt in range(5):
            new = folder / f"new{attempt}"
            new.mkdir()
            (new / "sdk.json").write_text(json.dumps(settings))
            (new / "state.json").write_text('{"accounts": {}}')
            services = [subprocess.Popen([SDK, new, "0", "open"], stdout=subprocess.PIPE) for _ in range(12)]
            lines = [service.stdout.readline() for service in services]
            for service in services:
                service.terminate()
            for service in services:
                service.wait()
            assert all(b"listening" in line for line in lines), lines

    try:
        settings = json.loads(pathlib.Path("servers/sdk/sdk.json").read_text())
        (folder / "sdk.json").write_text(json.dumps(settings))
        check_simultaneous_service_starts()
        # Create a file with the accounts of Ada and Bo in the format of an older version. In that version, games used
        # the same secret for all servers.
        ada, bo = "g100000001", "g100000002"
        state, former_state = folder / "state.json", folder / "state.json.taken-over"
        state.write_text(json.dumps({"orders": {}, "accounts": {
            ada: {"name": "Ada", "device": compute_fingerprint("Ada".ljust(16, "-")), "staysIn": False},
            bo: {"name": "Bo", "device": compute_fingerprint("Bo".ljust(16, "-")), "staysIn": False}}}))
        start_account_service()  # also creates the certificate that the lobby uses
        programs.pop().kill()
        former_state.rename(state)  # as if the import had been interrupted
        lobby_settings = json.loads(pathlib.Path("servers/lobby/lobby.json").read_text())
        lobby_settings.update(listen="127.0.0.1:0", networkPort=0, issuer="token.pub")
        (folder / "lobby.json").write_text(json.dumps(lobby_settings))
        lobby, lobby_port, lobby_network_port = start_server(LOBBY, folder / "lobby.json", folder / "door.pem")
        programs.append(lobby)
        settings["lobby"].update(url=f"127.0.0.1:{lobby_port}", networkPort=lobby_network_port)
        (folder / "sdk.json").write_text(json.dumps(settings))
        sdk_port, sdk_network_port = start_account_service()

        assert former_state.exists() and not state.exists(), "the old file must be imported only once"
        for file in former_state, *folder.glob("accounts.db*"):
            assert file.stat().st_mode & 0o077 == 0, "other users can read the accounts"
        former = {"SdkDevice": "Ada".ljust(16, "-"), "SdkService": f"http://127.0.0.1:{sdk_port}", "MapToken": "Ada's"}
        for run in ("signs in", "is signed in automatically"):
            log, player = run_game("home", former if run == "signs in" else None, run)
            assert set(query_database()) == {ada, bo}, "each player must have one account"
            assert not re.search(r"[\w-]{86}", log), "the log contains a receipt or a token"
            for secret in player["SdkSecret"], player["SdkDevice"]:
                assert secret not in log, f"the log contains {secret}"
            for file in folder.glob("accounts.db*"):
                assert player["SdkSecret"].encode() not in file.read_bytes(), "the service keeps no secret of a device"
            assert player.get("MapToken http://127.0.0.1:8090") == "Ada's", "another map server would get it"

        # Mallory has a copy of the database, and tries to get Bo's account before Bo signs in with the newer game.
        def send_tls_request(path, body=None):
            with urllib.request.urlopen(f"https://127.0.0.1:{sdk_network_port}/{path}", body,
                                        timeout=100, context=ssl._create_unverified_context()) as answer:
                return json.load(answer)

        device, = query_database(f"SELECT device FROM accounts WHERE aid = '{bo}'")
        for proof in (device, compute_fingerprint(device), compute_fingerprint(device + send_tls_request("certificate")["certificate"])):
            thief = json.dumps({"device": "Mallory".ljust(16, "-"), "before": proof}).encode()
            thief = send_tls_request("login", thief)["aid"]
            assert thief != bo, "a copy of the database is enough to sign in"

        _, player = run_game("elsewhere", {"Friends Address": f"127.0.0.1:{sdk_network_port}", "SdkDevice": "Bo".ljust(16, "-")},
                             "comes from another computer")
        assert set(query_database()) == {ada, bo, thief}, "Bo must keep his account"
        assert log_in_player(sdk_port, "Bo")["aid"] != bo, "the secret that other servers know must no longer be accepted"
        assert "BEGIN CERTIFICATE" in player["Friends Certificate"] and "KEY" not in player["Friends Certificate"]
        subprocess.run(["openssl", "req", "-x509", "-newkey", "rsa:2048", "-nodes", "-subj", "/CN=brawlweave", "-keyout",
                        "/dev/null", "-out", folder / "other.pem"], check=True, capture_output=True)
        other = (folder / "other.pem").read_text()
        old_keys = ["MapToken https://127.0.0.1:8093" + "".join(certificate.split())
                    for certificate in ("", player["Friends Certificate"], other)]
        _, player = run_game("elsewhere", {**player, **dict(zip(old_keys, ("Bo's oldest token", "Bo's", "Bo's other token"))),
                                           "Friends Certificate": other, "SharedMap hill": "7"}, "finds another computer there")
        assert player["Friends Certificate"] == other, "the game must not accept the other certificate"
        token = player["MapToken " + "".join(other.split())]
        assert token == "Bo's other token", "each map server must get its own token, also after its address has changed"
        for name, shown in (("\u706b" * 30, 21), ("Z" + "\u0301" * 40, 3), ("\u0e01" + "\u0e38" * 9, 5),
                            ("Bo", 2)):
            assert log_in_player(sdk_port, name)["name"] == name[:shown], "long names and surplus accents must be cut"
        assert log_in_player(sdk_port, "\u3164")["name"].startswith("Guest "), "invisible names must be replaced"

        # A player keeps the name that they have chosen on another server, unless they already have an account here.
        for suggested_name in "Finn", "Gus":
            body = json.dumps({"device": "Finn".ljust(16, "-"), "name": "", "nameForNewAccount": suggested_name}).encode()
            assert send_tls_request("login", body)["name"] == "Finn", "only new accounts get the suggested name"

        # Test the administrator's commands for transferring and blocking an account.
        cleo, dara = log_in_player(sdk_port, "Cleo"), log_in_player(sdk_port, "Dara")
        run_administrator_command("give", "cleo", dara["aid"])
        again = subprocess.run([SDK, folder, "give", "cleo", dara["aid"]], stderr=subprocess.DEVNULL)
        assert again.returncode == 1, "an account can't be transferred twice"
        assert log_in_player(sdk_port, "Dara")["aid"] == cleo["aid"] != log_in_player(sdk_port, "Cleo")["aid"], "Dara must have it now"
        run_administrator_command("block", cleo["aid"])
        dara = json.dumps({"device": "Dara".ljust(16, "-")}).encode()
        assert (get_status_code("profile", b"{}", cleo["token"]), get_status_code("login", dara, "")) == (401, 403), "it must be refused"
        run_administrator_command("unblock", cleo["aid"])
        assert get_status_code("login", dara, "") == 200

        programs.pop().kill()
        for file in folder.glob("accounts.db*"):
            file.unlink()
        sdk_port, sdk_network_port = start_account_service()
        zoe, yan = log_in_player(sdk_port, "Zoe"), log_in_player(sdk_port, "Yan")
        assert zoe["aid"] != cleo["aid"], "a new account must not get the id of an old one, which the lobby still knows"
        for path, token, body, code in (("reports", "", b"{}", 401), ("profile", zoe["token"], b'{"a": 1}', 200),
                                        ("profile", zoe["token"], json.dumps({"b": "x" * 5000}).encode(), 413),
                                        *[("orders", zoe["token"], b'{"product": "hat"}', 200)] * 30,
                                        ("orders", yan["token"], b'{"product": "hat"}', 429)):
            assert get_status_code(path, body, token) == code, "wrong status for a limit or a missing token"

        def limit_file_size(max_bytes):
            resource.prlimit(programs[-1].pid, resource.RLIMIT_FSIZE, (max_bytes, resource.RLIM_INFINITY))

        limit_file_size(0)  # like on a full disk
        assert get_status_code("profile", b'{"a": 2}', zoe["token"]) == 507, "errors while saving must be reported"
        assert get_status_code("start", json.dumps({"device": "Zoe".ljust(16, "-")}).encode(), "") == 200
        limit_file_size(resource.RLIM_INFINITY)
        assert query_database("SELECT profile FROM accounts WHERE name = 'Zoe'") == ['{"a":1}']
        assert get_status_code("profile", b'{"a": 2}', zoe["token"]) == 200, "saving must work again"

        with contextlib.closing(sqlite3.connect(folder / "accounts.db")) as database, database:
            database.execute("WITH RECURSIVE many(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM many WHERE n < 5000)"
                             "INSERT INTO accounts (aid, name, seen) SELECT 'many' || n, 'Somebody', 1 << 50 FROM many")
        with urllib.request.urlopen(urllib.request.Request(f"http://127.0.0.1:{sdk_port}/accounts",
                                                           headers={"Authorization": zoe["token"]})) as answer:
            listed = json.load(answer)
        assert len(listed) <= 1001 and zoe["aid"] in [one["accountId"] for one in listed], "limited, with the own account"

        for header in ("Transfer-Encoding: chunked", "Content-Encoding: br\r\nContent-Length: 99", "Accept: */*",
                       "Content-Type: multipart/form-data; boundary=b\r\nContent-Length: 99"):
            with socket.create_connection(("127.0.0.1", sdk_port), 60) as stranger:
                stranger.sendall(f"POST /start HTTP/1.1\r\n{header}\r\n\r\n".encode())
                assert stranger.recv(12) in (b"HTTP/1.1 411", b"HTTP/1.1 415"), f"{header}: the request must be refused"
        for endless in (b"a", b"a: b\r\n"):
            plain = socket.create_connection(("127.0.0.1", sdk_network_port), 60)
            with ssl._create_unverified_context().wrap_socket(plain) as client:
                try:
                    client.sendall(b"GET /start HTTP/1.1\r\n" + endless * 50_000_000)
                except OSError:
                    continue
                raise AssertionError("endless headers must be refused")

        # Open more connections than the service accepts, from eight addresses. All of them send their data slowly, byte
        # by byte.
        connections = [socket.create_connection(("127.0.0.1", sdk_network_port), 60, (f"127.0.0.{2 + i % 8}", 0))
                       for i in range(320)]

        def send_bytes_slowly():
            for letter in b"\x16\x03\x01\x02\x00\x01" + bytes(500):
                for one in connections:
                    with contextlib.suppress(OSError):
                        one.send(bytes([letter]))
                time.sleep(1)

        threading.Thread(target=send_bytes_slowly, daemon=True).start()
        assert send_tls_request("certificate"), "another client must be able to connect"
    finally:
        for program in programs:
            program.terminate()
            program.wait()
