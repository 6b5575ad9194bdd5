"""Tests how the game reacts to typical mistakes in its content and scripts:

- It reports each mistake with the name of the file, and continues without the faulty parts.
- It applies corrected files while it is running.
- If it can't start or continue, it restarts as soon as the file is corrected.
"""
import json
import os
import re
import subprocess
import sys
import tempfile
import time
from pathlib import Path

GAME = [os.environ["BRAWLWEAVE"], "--headless", "--seed", "1", "--content", "content"]
EXPECTED_ERRORS = [
    """Can't load 'weapons/sling.json': weapons/pistol/Weapon.recoill: unknown field; did you mean "recoil"?""",
    "Can't load 'weapons/loop.json': loop: 'weapons/loop' contains itself",
    "weapons/twin and weapons/pistol have the same number, 0",
    "The scene 'arenas/nowhere' is missing in scenes/index.json",
    "Plunger: there is no content/skins/plunger.json",
    "Can't load 'scenes/arenas/glacier.json': parse error at line 3, column 6: is a comma missing before this?",
]
# Starts a match on an arena that can't be read. A fight must begin nevertheless.
FIGHT_SCRIPT = """
local manager, broken = game.GameManager.Instance, require("match/maps").FindArena("glacier")
waitFrame()
pcall(manager.StartMatch, manager, broken, true, false, 0)
startRoutine(function() wait(20) quit(1) end)
while require("match/rounds").phase ~= "fight" do waitFrame() end
print("The fight has started")
quit()
"""
# Waits until the test has corrected a weapon and changed a script, and then restarts the game as "Return home" does.
CORRECTION_SCRIPT = """
engine.Settings.SetString("language_index", "7")
if Language.Translate("Loading") ~= "Wird geladen" then quit(1) end
wait(1)
if require("match/weapons").FindNumber("sling") then print("The weapon exists") quit() end
local panels = require "match/panels"
engine.Assets.saved:Add(function()
    if panels.wasChanged then game.GameManager.Instance:RestartGame() end
end)
print("Ready for the correction")
wait(200)
quit(1)
"""
RULES = "scripts/match/rules.lua"
rules = Path("content", RULES).read_text()
problems = []


class ChangedGame:
    """A folder with changed files, and a game that uses them instead of its own ones."""

    def __init__(self, folder, name):
        self.folder, self.log = Path(folder, name), Path(folder, f"{name}.log")
        self.folder.mkdir()

    def write(self, file, text):
        (self.folder / file).parent.mkdir(parents=True, exist_ok=True)
        (self.folder / file).write_text(text)

    def insert_line(self, file, before, line):
        """Copies a file of the game and inserts a line before another text."""
        text = Path("content", file).read_text()
        assert before in text, before
        self.write(file, text.replace(before, line + before, 1))

    def start(self, *options):
        with open(self.log, "w") as log:
            self.process = subprocess.Popen([*GAME, "--content", self.folder, *options], stdout=log, stderr=log)

    def wait_for_log(self, text, times=1):
        """Waits up to ten minutes until the log contains a text, and reports a problem if it doesn't."""
        for _ in range(6000):
            if self.log.read_text().count(text) >= times:
                return
            time.sleep(0.1)
        problems.append(f"the log doesn't contain '{text}' {times} times:\n" + self.log.read_text()[-2000:])

    def stop(self):
        self.process.kill()
        self.process.wait()


with tempfile.TemporaryDirectory() as folder:
    # An endless loop in a script. The game notices it after some seconds, so the end of this test is at the bottom.
    endless = ChangedGame(folder, "endless")
    endless.write(RULES, rules)
    endless.start()
    endless.wait_for_log("Start game.")
    endless.write(RULES, "while true do end")

    # Several mistakes in one game
    many = ChangedGame(folder, "many")
    many.write("weapons/sling.json",
               '{"objects": [{"template": "weapons/pistol", "components": [{"type": "Weapon", "recoill": 1}]}]}')
    many.write("weapons/loop.json", '{"objects": [{"name": "loop", "template": "weapons/loop"}]}')
    many.write("weapons/twin.json", '{"objects": [{"template": "weapons/pistol"}]}')
    many.insert_line("scripts/match/weapons.lua", '    {"weapons/shotgun"',
                "".join(f'{{"weapons/{name}", kind = "guns", uses = 1}},\n' for name in ("sling", "loop", "twin")))
    many.insert_line("scripts/match/maps.lua", '"arenas/island"', '"arenas/nowhere", ')
    many.insert_line("scripts/match/wardrobe.lua", "{id = 101",
                '{id = 1000, name = "Plunger", pieces = {{"kHead", "kHead", "skins/plunger"}}},\n')
    many.write("scenes/arenas/glacier.json", '{\n"objects": []\n"more": 1}')
    many.write("fight.txt", FIGHT_SCRIPT)
    many.start("--fast", "--run", many.folder / "fight.txt")
    many.process.wait()
    if "The fight has started" not in many.log.read_text():
        problems.append("no fight has started in the game with several mistakes:\n" + many.log.read_text()[-2000:])
    problems += [f"the game hasn't reported: {text}" for text in EXPECTED_ERRORS if text not in many.log.read_text()]

    # A weapon that is corrected while the game is running. The file with the texts is formatted differently, but valid.
    corrected = ChangedGame(folder, "corrected")
    corrected.write("weapons/sling.json", '{"objects": [{"template": "weapons/pistl"}]}')
    corrected.insert_line("scripts/match/weapons.lua", '    {"weapons/shotgun"', '{"weapons/sling", kind = "guns", uses = 1},\n')
    corrected.write("texts/menus.json", json.dumps(json.loads(Path("content/texts/menus.json").read_text()), indent=4))
    corrected.write("start_over.txt", CORRECTION_SCRIPT)
    corrected.start("--run", corrected.folder / "start_over.txt")
    corrected.wait_for_log("Ready for the correction")
    corrected.write("weapons/sling.json", Path("content/weapons/pistol.json").read_text().replace('"id": 0', '"id": 200'))
    corrected.insert_line("scripts/match/panels.lua", "return panels", "panels.wasChanged = true\n")
    corrected.process.wait()
    if "The weapon exists" not in corrected.log.read_text():
        problems.append("the game hasn't loaded the corrected weapon, the changed script or the formatted texts:\n" +
                        corrected.log.read_text()[-2000:])

    # A syntax error in a script without which the game can't start
    broken = ChangedGame(folder, "broken")
    broken.write(RULES, re.sub(r"^function rules:CanHurt\(\).*end$", "function rules:CanHurt()", rules, flags=re.M))
    broken.start()
    broken.wait_for_log("starts again as soon as you save a corrected file")
    broken.write(RULES, rules)
    broken.wait_for_log("Start game.")
    broken.stop()

    # Continue the test of the endless loop.
    endless.wait_for_log("doesn't respond any more")
    endless.write(RULES, rules)
    endless.wait_for_log("Start game.", 2)
    endless.stop()
sys.exit("\n".join(problems) or 0)
