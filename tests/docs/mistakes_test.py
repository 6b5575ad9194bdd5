"""Mistakes that everybody makes who changes the game: each is told with its file, and the game does without what it can't
read. Where it can't start at all, it starts again as soon as the file is mended."""
import os
import re
import subprocess
import sys
import tempfile
import time
from pathlib import Path

GAME = [os.environ["BRAWLWEAVE"], "--headless", "--fast", "--seed", "1", "--content", "content"]
TOLD = [
    """Can't load 'weapons/sling.json': weapons/pistol/Weapon.recoill: unknown field; did you mean "recoil"?""",
    "Can't load 'weapons/loop.json': loop: 'weapons/loop' contains itself",
    "weapons/twin and weapons/pistol have the same number, 0",
    "scenes/index.json doesn't name 'arenas/nowhere'",
    "Plunger: there is no content/skins/plunger.json",
    "Can't load 'scenes/arenas/glacier.json': parse error at line 3, column 6: is a comma missing before this?",
]
FIGHT = """
local manager, broken = game.GameManager.Instance, require("match/maps").Find("glacier")
waitFrame()
pcall(manager.StartMatch, manager, broken, true, false, 0)
startRoutine(function() wait(20) quit(1) end)
while require("match/rounds").phase ~= "fight" do waitFrame() end
quit(0)
"""


def told(problems, log):
    return [f"not told: {text}" for text in problems if text not in log]


with tempfile.TemporaryDirectory() as folder:
    mine = Path(folder) / "mine"  # over the game's own content

    def write(file, text):
        (mine / file).parent.mkdir(parents=True, exist_ok=True)
        (mine / file).write_text(text)

    def change(file, before, line):
        text = Path("content", file).read_text()
        assert before in text, before
        write(file, text.replace(before, line + before, 1))

    write("weapons/sling.json", '{"objects": [{"template": "weapons/pistol", "components": [{"type": "Weapon", "recoill": 1}]}]}')
    write("weapons/loop.json", '{"objects": [{"name": "loop", "template": "weapons/loop"}]}')
    write("weapons/twin.json", '{"objects": [{"template": "weapons/pistol"}]}')
    change("scripts/match/weapons.lua", '    {"weapons/shotgun"',
           "".join(f'{{"weapons/{name}", kind = "guns", uses = 1}},\n' for name in ("sling", "loop", "twin")))
    change("scripts/match/maps.lua", '"arenas/island"', '"arenas/nowhere", ')
    change("scripts/match/wardrobe.lua", "{id = 101", '{id = 1000, name = "Plunger", pieces = {{"kHead", "kHead", "skins/plunger"}}},\n')
    write("scenes/arenas/glacier.json", '{\n"objects": []\n"more": 1}')
    write("fight.txt", FIGHT)
    run = subprocess.run([*GAME, "--content", mine, "--run", mine / "fight.txt"],
                         stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
    problems = told(TOLD, run.stdout)
    if run.returncode:
        problems.append("no fight begins beside the mistakes:\n" + run.stdout[-2000:])

    rules = Path("content/scripts/match/rules.lua").read_text()
    write("scripts/match/rules.lua", re.sub(r"^function rules:CanHurt\(\).*end$", "function rules:CanHurt()", rules, flags=re.M))
    with open(Path(folder) / "log", "w+") as log:
        game = subprocess.Popen([*GAME[:2], *GAME[3:], "--content", mine, "--seconds", "1"], stdout=log, stderr=log)

        def waits_for(text):
            for _ in range(200):
                if text in Path(log.name).read_text():
                    return True
                time.sleep(0.1)
            problems.append(f"'{text}' isn't in the log:\n" + Path(log.name).read_text()[-2000:])

        if waits_for("starts again as soon as a mended file is saved"):
            write("scripts/match/rules.lua", rules)
            waits_for("Start game.")
        game.terminate()
        game.wait()
sys.exit("\n".join(problems) or 0)
