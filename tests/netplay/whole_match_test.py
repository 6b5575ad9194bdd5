"""Several games play a match through the relay. One round uses a map that only the host has. After each round, all games must
agree about the health, wins, weapons and crown of all players, and about the position of all objects.

whole_match_test.py [PLAYERS] [ROUNDS] [--bad-connection] [--leave-and-return] [--pictures]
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

from bad_connection import BadConnection

parser = argparse.ArgumentParser()
parser.add_argument("players", type=int, nargs="?", default=2)
parser.add_argument("rounds", type=int, nargs="?", default=2)
parser.add_argument("--bad-connection", action="store_true", help="use networks that delay and lose packets")
parser.add_argument("--leave-and-return", action="store_true",
                    help="with four players: one joins late, one leaves and returns, one opens the level editor")
parser.add_argument("--pictures", action="store_true", help="save a picture of each game at the same moment of each round")
options = parser.parse_args()

NAMES = ["Ada", "Bo", "Cleo", "Dara"][:options.players]
TEST_FOLDER = os.path.dirname(__file__)
folder = tempfile.mkdtemp()


def get_program_path(name):
    """Returns the path of a program. ctest sets it in an environment variable. By default, the release build is used."""
    return os.environ.get(name, f"build/release/bin/{name.lower()}")


class LocalConnection:
    """Connects all games directly. Has the same interface as BadConnection."""
    listen_address = "127.0.0.1"
    get_command_prefix = staticmethod(lambda i="": [])
    get_relay_address = get_host_address = staticmethod(lambda i: "127.0.0.1")


def start_program(*command, **arguments):
    """Starts a program that is ended together with this test."""
    process = cleanup.enter_context(subprocess.Popen(command, **arguments))
    cleanup.callback(process.kill)
    return process


def start_server(*command):
    """Starts a server and returns its port, which the server prints in its first line."""
    server = start_program(*command, stdout=subprocess.PIPE, text=True)
    return re.search(r"(\d+)(/maps)?$", server.stdout.readline()).group(1)


def create_home_folder(game_number, connection, relay_port, map_store_port):
    """Creates the folder of a game with its settings and the script that it runs. Only the host gets a map of its own."""
    home = f"{folder}/{NAMES[game_number]}"
    os.makedirs(f"{home}/brawlweave")
    with open(f"{home}/brawlweave/settings.json", "w") as out:
        json.dump({"MapStore": f"http://{connection.get_host_address(game_number)}:{map_store_port}"}, out)
    if game_number == 0:
        map_folder = f"{home}/brawlweave/CustomLevels/shed"
        os.makedirs(map_folder)
        subprocess.run([get_program_path("LEVEL"), f"{TEST_FOLDER}/host_map.json", f"{map_folder}/Level.bin"], check=True)
        shutil.copy("docs/pictures/seesaw.png", f"{map_folder}/ScreenShot.png")
    with open(f"{home}/run.lua", "w") as out:
        out.write(f"PLAYER_COUNT, ROUND_COUNT = {options.players - options.leave_and_return}, {options.rounds}\n"
                  f"SAVE_PICTURES, LEAVE_AND_RETURN = {str(options.pictures).lower()}, {str(options.leave_and_return).lower()}\n"
                  f'NAME, RELAY = "{NAMES[game_number]}", "{connection.get_relay_address(game_number)}:{relay_port}"\n')
        out.write(open(f"{TEST_FOLDER}/whole_match.lua").read())
    return home


def start_game(game_number, connection, home):
    environment = os.environ | {"XDG_DATA_HOME": home, "XDG_CACHE_HOME": f"{home}/cache"}
    return start_program(*connection.get_command_prefix(game_number), get_program_path("BRAWLWEAVE"), "--headless", "--fps", "2",
                         "--seed", str(game_number + 1), "--run", f"{home}/run.lua",
                         stdout=open(f"{home}/log", "w"), stderr=subprocess.STDOUT, env=environment)


def start_all_games(connection, homes):
    """Starts all games. The others start after the first game has connected, so that the first player is the host."""
    games = []
    for i, home in enumerate(homes):
        is_late = options.leave_and_return and i == 3
        awaited_text = b"FIGHTS" if is_late else b"[Network] Connected" if i == 1 else b""
        while i > 0 and awaited_text not in open(f"{homes[0]}/log", "rb").read() and games[0].poll() is None:
            time.sleep(0.1)
        games.append(start_game(i, connection, home))
    return games


def wait_for_exit_code(game):
    try:
        return game.wait(timeout=options.rounds * 800)
    except subprocess.TimeoutExpired:
        game.kill()
        return "too slow"


def parse_object_positions(object_list):
    """Returns the position of each object by its number, or None if it is moving, appearing or disappearing."""
    found = re.findall(r"(\d+)(?::([-\d.]+)/([-\d.]+))?", object_list)
    return {number: (float(z), float(y)) if z else None for number, z, y in found}


def have_same_positions(objects, other_objects):
    """Returns whether the objects of two games have the same positions. Ignores objects without a position."""
    positions, other_positions = parse_object_positions(objects), parse_object_positions(other_objects)
    for number in positions.keys() | other_positions.keys():
        one, other = positions.get(number, "missing"), other_positions.get(number, "missing")
        if one and other and ("missing" in (one, other) or abs(one[0] - other[0]) + abs(one[1] - other[1]) > 1.5):
            return False
    return True


with contextlib.ExitStack() as cleanup:
    connection = cleanup.enter_context(BadConnection(options.players)) if options.bad_connection else LocalConnection
    relay_port = start_server(*connection.get_command_prefix(), get_program_path("MATCH_RELAY"), "content/scripts/online/messages.lua",
                              f"{connection.listen_address}:0")
    map_store_port = start_server(*connection.get_command_prefix(0), get_program_path("MAP_STORE"), f"{folder}/maps", "0",
                                  connection.listen_address)
    homes = [create_home_folder(i, connection, relay_port, map_store_port) for i in range(options.players)]
    exit_codes = [wait_for_exit_code(game) for game in start_all_games(connection, homes)]

logs = [open(f"{home}/log").read() for home in homes]
states = [{found[0]: found[1:] for found in re.findall(r"PLAYERS (round \d+): (.*)\n.*OBJECTS .*?: ?(.*)", log)} for log in logs]
equal_rounds, rounds_with_other_positions = 0, 0
min_rounds = options.rounds - options.rounds // 6  # a match has at least five fights, and then all players return home
for title in states[0]:
    games = [state.get(title, ("none", "")) for state in states if not options.leave_and_return or title in state]
    has_same_players = all(players == games[0][0] for players, _ in games)
    has_same_objects = all(have_same_positions(objects, games[0][1]) for _, objects in games)
    equal_rounds += has_same_players
    rounds_with_other_positions += not has_same_objects
    is_same = has_same_players and has_same_objects
    for players, objects in games[:1] if is_same else games:
        print("same     " if is_same else "DIFFERENT", title, players, "" if is_same else "| " + objects)
errors = [line for log in logs for line in log.splitlines() if " error: " in line or "exception" in line]
errors = [line for line in errors if "Failed To Get Weapon" not in line]  # allowed, see whole_match.lua
errors += [f"{map} was stored like a map of the player" for map in glob.glob(f"{folder}/*/brawlweave/WorkshopLevels/*")]
jumps = sum(log.count("JUMPED") for log in logs)
is_map_shared = all("Loaded custom map: shed" in log for log in logs[:options.players - options.leave_and_return])
print(f"{equal_rounds} of {len(states[0])} rounds had the same players in all games, {rounds_with_other_positions} had objects at other "
      f"positions; exit codes {exit_codes}; {len(errors)} errors; remote fighters jumped twice in a second {jumps} times; the host's map "
      f"was {'' if is_map_shared else 'not '}loaded by all games; {folder}", *errors[:5], sep="\n")
is_equal = equal_rounds >= max(min_rounds, len(states[0])) and rounds_with_other_positions == 0
has_failed = exit_codes != [0] * options.players or not is_equal or len(errors) > 0 or not is_map_shared
if not has_failed and not options.pictures:
    shutil.rmtree(folder)
sys.exit(has_failed)
