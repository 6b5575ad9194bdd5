"""Mistakes that everybody makes who changes the game: each is told with its file, and the game does without what it can't
read. Where it can't start or go on at all, it starts anew as soon as the file is mended."""
import json
import os
import re
import subprocess
import sys
import tempfile
import time
from pathlib import Path

GAME = [os.environ["BRAWLWEAVE"], "--headless", "--seed", "1", "--content", "content"]
TOLD = [
    """Can't load 'weapons/sling.json': weapons/pistol/Weapon.recoill: unknown field; did you mean "recoil"?""",
    "Can't load 'weapons/loop.json': loop: 'weapons/loop' contains itself",
    "weapons/twin and weapons/pistol have the same number, 0",
    "The scene 'arenas/nowhere' is missing in scenes/index.json",
    "Plunger: there is no content/skins/plunger.json",
    "Can't load 'scenes/arenas/glacier.json': parse error at line 3, column 6: is a comma missing before this?",
]
FIGHT = """
local manager, broken = game.GameManager.Instance, require("match/maps").FindArena("glacier")
waitFrame()
pcall(manager.StartMatch, manager, broken, true, false, 0)
startRoutine(function() wait(20) quit(1) end)
while require("match/rounds").phase ~= "fight" do waitFrame() end
print("They fight")
quit()
"""
MENDED = """
engine.Settings.SetString("language_index", "7")
if Language.Translate("Loading") ~= "Wird geladen" then quit(1) end
wait(1)
if require("match/weapons").FindNumber("sling") then print("It is mended") quit() end
local panels = require "match/panels"
engine.Assets.saved:Add(function()
    if panels.counts then game.GameManager.Instance:RestartGame() end -- as "Start over" does
end)
print("Mend it")
wait(200)
quit(1)
"""
RULES = "scripts/match/rules.lua"
rules = Path("content", RULES).read_text()
problems = []


class Changes:
    """A folder over the game's own content, and a game that plays with it."""

    def __init__(self, folder, name):
        self.mine, self.log = Path(folder, name), Path(folder, f"{name}.log")
        self.mine.mkdir()

    def write(self, file, text):
        (self.mine / file).parent.mkdir(parents=True, exist_ok=True)
        (self.mine / file).write_text(text)

    def change(self, file, before, line):
        text = Path("content", file).read_text()
        assert before in text, before
        self.write(file, text.replace(before, line + before, 1))

    def start(self, *options):
        with open(self.log, "w") as log:
            self.game = subprocess.Popen([*GAME, "--content", self.mine, *options], stdout=log, stderr=log)

    def waits_for(self, text, times=1):
        for _ in range(6000):
            if self.log.read_text().count(text) >= times:
                return
            time.sleep(0.1)
        problems.append(f"'{text}' isn't {times} times in the log:\n" + self.log.read_text()[-2000:])

    def end(self):
        self.game.kill()
        self.game.wait()


with tempfile.TemporaryDirectory() as folder:
    endless = Changes(folder, "endless")
    endless.write(RULES, rules)
    endless.start()
    endless.waits_for("Start game.")
    endless.write(RULES, "while true do end")  # noticed after some seconds: see below

    many = Changes(folder, "many")
    many.write("weapons/sling.json",
               '{"objects": [{"template": "weapons/pistol", "components": [{"type": "Weapon", "recoill": 1}]}]}')
    many.write("weapons/loop.json", '{"objects": [{"name": "loop", "template": "weapons/loop"}]}')
    many.write("weapons/twin.json", '{"objects": [{"template": "weapons/pistol"}]}')
    many.change("scripts/match/weapons.lua", '    {"weapons/shotgun"',
                "".join(f'{{"weapons/{name}", kind = "guns", uses = 1}},\n' for name in ("sling", "loop", "twin")))
    many.change("scripts/match/maps.lua", '"arenas/island"', '"arenas/nowhere", ')
    many.change("scripts/match/wardrobe.lua", "{id = 101",
                '{id = 1000, name = "Plunger", pieces = {{"kHead", "kHead", "skins/plunger"}}},\n')
    many.write("scenes/arenas/glacier.json", '{\n"objects": []\n"more": 1}')
    many.write("fight.txt", FIGHT)
    many.start("--fast", "--run", many.mine / "fight.txt")
    many.game.wait()
    if "They fight" not in many.log.read_text():
        problems.append("no fight begins beside the mistakes:\n" + many.log.read_text()[-2000:])
    problems += [f"not told: {text}" for text in TOLD if text not in many.log.read_text()]

    mended = Changes(folder, "mended")
    mended.write("weapons/sling.json", '{"objects": [{"template": "weapons/pistl"}]}')
    mended.change("scripts/match/weapons.lua", '    {"weapons/shotgun"', '{"weapons/sling", kind = "guns", uses = 1},\n')
    mended.write("texts/menus.json", json.dumps(json.loads(Path("content/texts/menus.json").read_text()), indent=4))
    mended.write("start_over.txt", MENDED)
    mended.start("--run", mended.mine / "start_over.txt")
    mended.waits_for("Mend it")
    mended.write("weapons/sling.json", Path("content/weapons/pistol.json").read_text().replace('"id": 0', '"id": 200'))
    mended.change("scripts/match/panels.lua", "return panels", "panels.counts = true\n")
    mended.game.wait()
    if "It is mended" not in mended.log.read_text():
        problems.append("a mended weapon, a saved script or a text that an editor laid out is missing:\n" + mended.log.read_text()[-2000:])

    broken = Changes(folder, "broken")
    broken.write(RULES, re.sub(r"^function rules:CanHurt\(\).*end$", "function rules:CanHurt()", rules, flags=re.M))
    broken.start()
    broken.waits_for("starts again as soon as you save a corrected file")
    broken.write(RULES, rules)
    broken.waits_for("Start game.")
    broken.end()

    endless.waits_for("doesn't respond any more")
    endless.write(RULES, rules)
    endless.waits_for("Start game.", 2)
    endless.end()
sys.exit("\n".join(problems) or 0)
