"""Several games play a match through the relay, one round on a map that only the host had. After every round they must agree
on who lives, health, wins, weapons, and on what lies around or is broken.

evening_test.py [PEOPLE] [ROUNDS] [--bad-line] [--restless] [--pictures]
"""
import argparse
import contextlib
import glob
import json
import os
import re
import shutil
import subprocess
import sys
import tempfile
import time

from bad_line import BadLine

arguments = argparse.ArgumentParser()
arguments.add_argument("people", type=int, nargs="?", default=2)
arguments.add_argument("rounds", type=int, nargs="?", default=2)
arguments.add_argument("--bad-line", action="store_true", help="through networks that delay and lose packets")
arguments.add_argument("--restless", action="store_true", help="of four, one comes late, one is gone for a moment, one builds in between")
arguments.add_argument("--pictures", action="store_true", help="of all games at the same moment")
asked = arguments.parse_args()

NAMES = ["Ada", "Bo", "Cleo", "Dara"][:asked.people]
HERE = os.path.dirname(__file__)
folder = tempfile.mkdtemp()


def program(name):
    """As the build names it, or the one of the release."""
    return os.environ.get(name, f"build/release/bin/{name.lower()}")


class GoodLine:
    listens = "127.0.0.1"
    place = staticmethod(lambda i="": [])
    relay = host = staticmethod(lambda i: "127.0.0.1")


def start(*command, **options):
    """A program that ends with this one, however that ends."""
    program = running.enter_context(subprocess.Popen(command, **options))
    running.callback(program.kill)
    return program


def serve(*command):
    """Starts a server and returns its port, which it tells in its first line."""
    server = start(*command, stdout=subprocess.PIPE, text=True)
    return re.search(r"(\d+)(/maps)?$", server.stdout.readline()).group(1)


def prepare(i, line, relay, maps):
    """The game's own folder, with its settings and the script that it runs. Only the host has a map of its own."""
    home = f"{folder}/{NAMES[i]}"
    os.makedirs(f"{home}/brawlweave")
    with open(f"{home}/brawlweave/settings.json", "w") as out:
        json.dump({"MapStore": f"http://{line.host(i)}:{maps}"}, out)
    if i == 0:
        own = f"{home}/brawlweave/CustomLevels/shed"
        os.makedirs(own)
        subprocess.run([program("LEVEL"), f"{HERE}/shed.json", f"{own}/Level.bin"], check=True)
        shutil.copy("docs/pictures/seesaw.png", f"{own}/ScreenShot.png")
    with open(f"{home}/run.lua", "w") as out:
        out.write(f"PEOPLE, ROUNDS, PICTURES = {asked.people - asked.restless}, {asked.rounds}, {str(asked.pictures).lower()}\n"
                  f"RESTLESS = {str(asked.restless).lower()}\n"
                  f'NAME, RELAY = "{NAMES[i]}", "{line.relay(i)}:{relay}"\n')
        out.write(open(f"{HERE}/evening.lua").read())
    return home


def play(i, line, home):
    environment = os.environ | {"XDG_DATA_HOME": home, "XDG_CACHE_HOME": f"{home}/cache"}
    return start(*line.place(i), program("BRAWLWEAVE"), "--headless", "--fps", "2", "--seed", str(i + 1), "--run",
                 f"{home}/run.lua", stdout=open(f"{home}/log", "w"), stderr=subprocess.STDOUT, env=environment)


def play_all(line, homes):
    """Whoever comes first is the host, however busy the machine is."""
    games = []
    for i, home in enumerate(homes):
        isLate = asked.restless and i == 3
        wanted = b"FIGHTS" if isLate else b"[Network] Connected" if i == 1 else b""
        while i > 0 and wanted not in open(f"{homes[0]}/log", "rb").read() and games[0].poll() is None:
            time.sleep(0.1)
        games.append(play(i, line, home))
    return games


def result(game):
    try:
        return game.wait(timeout=asked.rounds * 800)
    except subprocess.TimeoutExpired:
        game.kill()
        return "too slow"


def places(things):
    """By number; nothing for those that were just moving, coming or going."""
    found = re.findall(r"(\d+)(?::([-\d.]+)/([-\d.]+))?", things)
    return {number: (float(z), float(y)) if z else None for number, z, y in found}


def lie_alike(one, other):
    one, other = places(one), places(other)
    for number in one.keys() | other.keys():
        here, there = one.get(number, "gone"), other.get(number, "gone")
        if here and there and ("gone" in (here, there) or abs(here[0] - there[0]) + abs(here[1] - there[1]) > 1.5):
            return False
    return True


with contextlib.ExitStack() as running:
    line = running.enter_context(BadLine(asked.people)) if asked.bad_line else GoodLine
    relay = serve(*line.place(), program("MATCH_RELAY"), "content/scripts/online/messages.lua", f"{line.listens}:0")
    maps = serve(*line.place(0), program("MAP_STORE"), f"{folder}/maps", "0", line.listens)
    homes = [prepare(i, line, relay, maps) for i in range(asked.people)]
    codes = [result(game) for game in play_all(line, homes)]

texts = [open(f"{home}/log").read() for home in homes]
told = [{found[0]: found[1:] for found in re.findall(r"STATE (round \d+): (.*)\n.*THINGS .*?: ?(.*)", text)} for text in texts]
# A match has at least five rounds, and then all players go home.
agree, apart, fights = 0, 0, asked.rounds - asked.rounds // 6
for title in told[0]:
    games = [game.get(title, ("none", "")) for game in told if not asked.restless or title in game]
    same = all(people == games[0][0] for people, _ in games)
    alike = all(lie_alike(things, games[0][1]) for _, things in games)
    agree += same
    apart += not alike
    same = same and alike
    for people, things in games[:1] if same else games:
        print("same " if same else "OTHER", title, people, "" if same else "| " + things)
problems = [line for text in texts for line in text.splitlines() if " error: " in line or "exception" in line]
problems = [line for line in problems if "Failed To Get Weapon" not in line]  # allowed, see evening.lua
problems += [f"{map} is one of the player's own now" for map in glob.glob(f"{folder}/*/brawlweave/WorkshopLevels/*")]
jumps = sum(text.count("JUMPED") for text in texts)
shared = all("Loaded custom map: shed" in text for text in texts[:asked.people - asked.restless])
print(f"{agree} of {len(told[0])} rounds agreed, in {apart} something lay elsewhere; exit codes {codes}; {len(problems)} errors; copies jumped twice in a second "
      f"{jumps} times; the host's map was {'' if shared else 'not '}played by all; {folder}", *problems[:5], sep="\n")
agrees = agree >= max(fights, len(told[0])) and apart == 0
failed = codes != [0] * asked.people or not agrees or len(problems) > 0 or not shared
if not failed and not asked.pictures:
    shutil.rmtree(folder)
sys.exit(failed)
