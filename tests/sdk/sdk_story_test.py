"""The real game signs in at the account service and meets the lobby, and is let in at once the next time."""
import json
import os
import pathlib
import re
import subprocess
import sys
import tempfile
import urllib.request

GAME, SDK, LOBBY = sys.argv[1:]


def serve(*command):
    program = subprocess.Popen(command, stdout=subprocess.PIPE, text=True)
    return program, int(re.search(r"port (\d+)", program.stdout.readline())[1])


with tempfile.TemporaryDirectory() as name:
    folder = pathlib.Path(name)
    programs = []
    try:
        settings = json.loads(pathlib.Path("servers/lobby/lobby.json").read_text())
        settings.update(listen="127.0.0.1:0", issuer="token.pub")
        (folder / "lobby.json").write_text(json.dumps(settings))
        lobby, lobby_port = serve(LOBBY, folder / "lobby.json")
        programs.append(lobby)
        settings = json.loads(pathlib.Path("servers/sdk/sdk.json").read_text())
        settings["lobby"]["url"] = f"127.0.0.1:{lobby_port}"
        (folder / "sdk.json").write_text(json.dumps(settings))
        sdk, sdk_port = serve(SDK, folder, "0")
        programs.append(sdk)

        player = folder / "home/brawlweave"
        player.mkdir(parents=True)
        (player / "settings.json").write_text(json.dumps({"SdkService": f"http://127.0.0.1:{sdk_port}"}))
        environment = {**os.environ, "XDG_DATA_HOME": str(folder / "home")}
        for run in ("signs in", "is let in"):
            game = subprocess.run([GAME, "--headless", "--run", "tests/sdk/sign_in.lua"], env=environment, text=True,
                                  stderr=subprocess.STDOUT, stdout=subprocess.PIPE, timeout=120)
            assert game.returncode == 0, f"{run}:\n{game.stdout}"
            device = json.loads((player / "settings.json").read_text())["SdkDevice"]
            told = json.loads((folder / "state.json").read_text())
            assert len(told["accounts"]) == 1, "one player has one account"
            receipts = [order["signature"] for order in told["orders"].values() if "signature" in order]
            assert receipts
            for secret in (device, "eyJ", *receipts):  # every token begins like that
                assert secret not in game.stdout, f"{secret} is in the log"
            assert device not in json.dumps(told), "the service keeps no secret of a device"
        for name in ("\u706b" * 30, "Bo"):  # one that is cut must not keep others out
            login = urllib.request.Request(f"http://127.0.0.1:{sdk_port}/login",
                                           json.dumps({"device": name.ljust(16, "-"), "name": name}).encode())
            assert json.load(urllib.request.urlopen(login))["name"] == name[:21]
    finally:
        for program in programs:
            program.terminate()
            program.wait()
