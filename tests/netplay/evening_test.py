"""Several games play a match through the relay, and must agree after every round on who lives, health, wins and weapons.

evening_test.py [PEOPLE] [ROUNDS]
"""
import os
import re
import subprocess
import sys
import tempfile

people = int(sys.argv[1]) if len(sys.argv) > 1 else 2
rounds = int(sys.argv[2]) if len(sys.argv) > 2 else 2
script = open("tests/netplay/evening.lua").read()
relay = subprocess.Popen([os.environ["MATCH_RELAY"], "content/scripts/online/messages.lua", "127.0.0.1:0"],
                         stdout=subprocess.PIPE, text=True)
port = int(relay.stdout.readline().split()[-1])
folder = tempfile.mkdtemp()
games, logs = [], []
for i in range(people):
    name = ["Ada", "Bo", "Cleo", "Dara"][i]
    file = f"{folder}/{name}.lua"
    with open(file, "w") as out:
        out.write(f'PEOPLE, ROUNDS, PORT, NAME = {people}, {rounds}, {port}, "{name}"\n{script}')
    logs.append(f"{folder}/{name}.log")
    environment = os.environ | {"XDG_DATA_HOME": f"{folder}/{name}", "XDG_CACHE_HOME": f"{folder}/{name}.cache"}
    games.append(subprocess.Popen([os.environ["BRAWLWEAVE"], "--headless", "--fps", "2", "--seed", str(i + 1), "--run", file],
                                  stdout=open(logs[-1], "w"), stderr=subprocess.STDOUT, env=environment))
codes = []
for game in games:
    try:
        codes.append(game.wait(timeout=60 + rounds * 100))
    except subprocess.TimeoutExpired:
        game.kill()
        codes.append("too slow")
relay.terminate()

texts = [open(log).read() for log in logs]
told = [re.findall(r"STATE (round \d+): (.*)", text) for text in texts]
agree = 0
for states in zip(*told):
    same = all(state == states[0] for state in states)
    agree += same
    for state in states[:1] if same else states:
        print("same " if same else "OTHER", *state)
problems = [line for text in texts for line in text.splitlines() if " error: " in line or "exception" in line]
print(f"{agree} of {rounds} rounds agreed; exit codes {codes}; {len(problems)} errors", *problems[:5], sep="\n")
sys.exit(codes != [0] * people or agree < rounds or len(problems) > 0)
