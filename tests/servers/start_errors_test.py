"""Tests that the servers don't start with invalid arguments or settings, and that they say what is wrong."""
import json
import pathlib
import shutil
import socket
import subprocess
import sys
import tempfile

LOBBY, RELAY, MAPS, ACCOUNTS = sys.argv[1:]
MESSAGES = "content/scripts/online/messages.lua"
problems = []


def check_start_error(expected_error, *command):
    """Runs a server, which must stop with an error that contains this text."""
    try:
        # With "restore_signals=False", a program isn't killed when it exceeds its limit for file sizes.
        server = subprocess.run(command, stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True, timeout=300,
                                restore_signals=False)
    except subprocess.TimeoutExpired:
        return problems.append(f"{command}: the server has started, instead of printing: {expected_error}")
    if server.returncode <= 0 or expected_error not in server.stdout:
        problems.append(f"{command}: expected the error: {expected_error}\nbut got exit code {server.returncode}:\n{server.stdout}")


with tempfile.TemporaryDirectory() as name, socket.create_server(("127.0.0.1", 0)) as other_program:
    folder = pathlib.Path(name)
    used_port = str(other_program.getsockname()[1])
    in_use = f"can't listen on 127.0.0.1:{used_port}: Address already in use. Stop the other program"

    def check_lobby_start_error(expected_error, settings, *arguments):
        (folder / "lobby.json").write_text(json.dumps(settings))
        check_start_error(expected_error, LOBBY, folder / "lobby.json", *arguments)

    for port in "abc", "99999", "80x", "":
        error = f'the port must be a number from 1 to 65535, not "{port}"'
        check_start_error(error, RELAY, MESSAGES, f"127.0.0.1:{port}")
        check_start_error(error, MAPS, folder / "maps", port)
        check_start_error(error, ACCOUNTS, "servers/sdk", port)
        check_lobby_start_error(error, {"listen": f"127.0.0.1:{port}"})

    check_start_error(in_use, RELAY, MESSAGES, f"127.0.0.1:{used_port}")
    check_start_error(in_use, MAPS, folder / "maps", used_port)
    check_lobby_start_error(in_use, {"listen": f"127.0.0.1:{used_port}"})
    check_start_error("can't listen on 300.1.1.1:0: invalid address", MAPS, folder / "maps", "0", "300.1.1.1")
    (folder / "other/.lock").mkdir(parents=True)
    check_start_error(".lock: Is a directory", MAPS, folder / "other", "0")

    for values, error in (('to = "hots"', 'unknown receiver "hots"'), ('to = "all", by = "hots"', 'unknown sender "hots"'),
                          ('to = "all", round = "nxt"', 'unknown round "nxt"')):
        (folder / "messages.lua").write_text(f'return {{{{"Wave", "C", {values}}}}}')
        check_start_error(f"message Wave has the {error}: use", RELAY, folder / "messages.lua", "127.0.0.1:0")

    check_lobby_start_error('unknown setting "listn"; did you mean "listen"?', {"listn": "127.0.0.1:0"})
    check_lobby_start_error('entry 2 of "accounts": "token" is missing', {"accounts": [{"aid": "1", "token": "one"}, {"aid": "2"}]})
    check_lobby_start_error('"doorPort" is the old name of "networkPort"; delete one of them', {"doorPort": 1, "networkPort": 1})

    # Start the account service with damaged files, and with a limit for file sizes, which has the same effect as a full
    # disk.
    for case, (damaged_files, max_file_bytes, expected_error) in enumerate((
            ({}, 20_000, "accounts.db: disk I/O error; check that the disk has free space"),
            ({"accounts.db": "no database " * 100}, 10**6, "file is not a database; restore the file from a backup"),
            ({"state.json": '{"accounts": {'}, 10**6, "state.json is damaged; restore it from a backup"))):
        accounts = folder / f"accounts{case}"
        accounts.mkdir()
        shutil.copy("servers/sdk/sdk.json", accounts)
        for file, content in damaged_files.items():
            (accounts / file).write_text(content)
        check_start_error(expected_error, "prlimit", f"--fsize={max_file_bytes}", ACCOUNTS, accounts, "0")

    # Create two valid certificates, each with its own key.
    for name in "first", "second":
        subprocess.run(["openssl", "req", "-x509", "-newkey", "ec", "-pkeyopt", "ec_paramgen_curve:P-256", "-nodes", "-subj",
                        "/CN=localhost", "-keyout", folder / f"{name}.key", "-out", folder / f"{name}.pem"],
                       check=True, capture_output=True)
    local = {"listen": "127.0.0.1:0", "networkPort": 0}
    check_lobby_start_error("must contain a certificate and its private key", local, folder / "first.pem")
    check_lobby_start_error("second.key its private key", {**local, "certificate": "first.pem", "key": "second.key"})

    # Settings files of older versions must still be accepted.
    (folder / "both.pem").write_text((folder / "first.key").read_text() + (folder / "first.pem").read_text())
    check_lobby_start_error(f"can't listen on 0.0.0.0:{used_port}", {"listen": "127.0.0.1:0", "doorPort": int(used_port), "demoUsers": [], "neighbours": []},
                            folder / "both.pem")

sys.exit("\n".join(problems) or 0)
