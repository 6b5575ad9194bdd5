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
    'weapons/stub needs a component Weapon, whose "weaponDrop" is the object with the WeaponPickUp',
    "weapons/new/pistol.json must be in the folder weapons, and not in a subfolder",
    "there is no content/weapons/letter.json",
    'weapons/sword: uses must be a number, not "many"',
    "The scene 'arenas/nowhere' is missing in scenes/index.json",
    "Plunger: there is no content/skins/plunger.json",
    "Can't load 'scenes/arenas/glacier.json': parse error at line 3, column 6: is a comma missing before this?",
]
# This script starts a match on an arena whose file is damaged. The game must start a fight on the island instead, even if
# a mod has removed the island from the list of arenas.
FIGHT_SCRIPT = """
local manager, broken = game.GameManager.Instance, require("match/maps").FindArena("glacier")
waitFrame()
pcall(manager.StartMatch, manager, broken, true, false, 0)
startRoutine(function() wait(20) quit(1) end)
while require("match/rounds").phase ~= "fight" do waitFrame() end
print("The fight has started on " .. engine.Scene.activeScene)
quit()
"""
# This script waits until the test has corrected a weapon and changed a script. It then restarts the game, like the menu
# item "Return home", and checks that the weapon exists.
CORRECTION_SCRIPT = """
engine.Settings.SetString("language_index", "7")
if Language.Translate("Loading") ~= "Wird geladen" or Language.Translate("Player %s", 2) ~= "Player 2" then quit(1) end
if Language.Translate("%s has %.1f%%", "Ada", 2.5) ~= "Ada hat 2.5%" then quit(1) end
if Language.Translate("%s leaves", "Ada") ~= "Ada leaves" then quit(1) end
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


class GameWithChangedFiles:
    """A game that uses the files in its own folder instead of the original files with the same names."""

    def __init__(self, folder, name):
        self.folder, self.log = Path(folder, name), Path(folder, f"{name}.log")
        self.folder.mkdir()

    def write_file(self, file, content):
        (self.folder / file).parent.mkdir(parents=True, exist_ok=True)
        (self.folder / file).write_text(content)

    def write_with_inserted_line(self, file, following_text, line):
        """Copies an original file to the folder, and inserts `line` before the text `following_text`."""
        original = Path("content", file).read_text()
        assert following_text in original, following_text
        self.write_file(file, original.replace(following_text, line + following_text, 1))

    def start_game(self, *options):
        with open(self.log, "w") as log:
            self.process = subprocess.Popen([*GAME, "--content", self.folder, *options], stdout=log, stderr=log)

    def wait_for_log_text(self, text, min_count=1):
        """Waits up to ten minutes until the log contains a text, and reports a problem if it doesn't."""
        for _ in range(6000):
            if self.log.read_text().count(text) >= min_count:
                return
            time.sleep(0.1)
        problems.append(f"the log doesn't contain '{text}' {min_count} times:\n" + self.log.read_text()[-2000:])

    def kill_game(self):
        self.process.kill()
        self.process.wait()


with tempfile.TemporaryDirectory() as folder:
    # Start a game, and replace one of its scripts by an endless loop. The game needs some seconds to notice the loop,
    # so the result is checked at the end of this file.
    endless = GameWithChangedFiles(folder, "endless")
    endless.write_file(RULES, rules)
    endless.start_game()
    endless.wait_for_log_text("Start game.")
    endless.write_file(RULES, "while true do end")

    # Run a game with several mistakes in its content. It must report all of them and still start a fight.
    many = GameWithChangedFiles(folder, "many")
    many.write_file("weapons/sling.json",
                    '{"objects": [{"template": "weapons/pistol", "components": [{"type": "Weapon", "recoill": 1}]}]}')
    many.write_file("weapons/loop.json", '{"objects": [{"name": "loop", "template": "weapons/loop"}]}')
    many.write_file("weapons/twin.json", '{"objects": [{"template": "weapons/pistol"}]}')
    many.write_file("weapons/stub.json", '{"objects": [{"name": "stub", "components": [{"type": "WeaponPickUp", "id": 200}]}]}')
    many.write_file("weapons/letter.txt", "")
    names = ("sling", "loop", "twin", "stub", "new/pistol", "letter")
    many.write_with_inserted_line("scripts/match/weapons.lua", '    {"weapons/shotgun"',
                                  "".join(f'{{"weapons/{name}", kind = "guns", uses = 1}},\n' for name in names) +
                                  '{"weapons/sword", kind = "blades", uses = "many"},\n')
    maps_script = Path("content/scripts/match/maps.lua").read_text()
    many.write_file("scripts/match/maps.lua", maps_script.replace('"arenas/island"', '"arenas/nowhere"', 1))
    many.write_with_inserted_line("scripts/match/wardrobe.lua", "{id = 101",
                                  '{id = 1000, name = "Plunger", pieces = {{"kHead", "kHead", "skins/plunger"}}},\n')
    many.write_file("scenes/arenas/glacier.json", '{\n"objects": []\n"more": 1}')
    many.write_file("fight.txt", FIGHT_SCRIPT)
    many.start_game("--fast", "--run", many.folder / "fight.txt")
    many.process.wait()
    if "The fight has started on arenas/island" not in many.log.read_text():
        problems.append("no fight has started in the game with several mistakes:\n" + many.log.read_text()[-2000:])
    problems += [f"the game hasn't reported: {text}" for text in EXPECTED_ERRORS if text not in many.log.read_text()]

    # Correct a weapon while the game is running. The game must also accept another format of menus.json, replace
    # translations with wrong or missing placeholders by the English text, and report a syntax error in a script as soon as
    # it is saved.
    corrected = GameWithChangedFiles(folder, "corrected")
    corrected.write_file("weapons/sling.json", '{"objects": [{"template": "weapons/pistl"}]}')
    corrected.write_with_inserted_line("scripts/match/weapons.lua", '    {"weapons/shotgun"',
                                       '{"weapons/sling", kind = "guns", uses = 1},\n')
    texts = json.loads(Path("content/texts/menus.json").read_text()) + [{"en": "%s has %.1f%%", "de": "%s hat %.1f%%"}]
    texts = json.dumps(texts, indent=4).replace('"Spieler %s"', '"Spieler %S"').replace('"%s geht"', '"Jemand geht"')
    corrected.write_file("texts/menus.json", texts)
    corrected.write_file("start_over.txt", CORRECTION_SCRIPT)
    corrected.start_game("--run", corrected.folder / "start_over.txt")
    corrected.wait_for_log_text("Ready for the correction")
    corrected.write_file("scripts/match/bots.lua", "return {\n{")
    corrected.wait_for_log_text("scripts/match_bots:2: unexpected symbol")
    corrected.write_file("scripts/match/bots.lua", Path("content/scripts/match/bots.lua").read_text())
    corrected.write_file("weapons/sling.json", Path("content/weapons/pistol.json").read_text().replace('"id": 0', '"id": 200'))
    corrected.write_with_inserted_line("scripts/match/panels.lua", "return panels", "panels.wasChanged = true\n")
    corrected.process.wait()
    if "The weapon exists" not in corrected.log.read_text():
        problems.append("the game hasn't loaded the corrected weapon, the changed script or the formatted texts:\n" +
                        corrected.log.read_text()[-2000:])

    # Run a game with a syntax error in a script that it needs for starting.
    broken = GameWithChangedFiles(folder, "broken")
    broken.write_file(RULES, re.sub(r"^function rules:CanHurt\(\).*end$", "function rules:CanHurt()", rules, flags=re.M))
    broken.start_game()
    broken.wait_for_log_text("starts again as soon as you save a corrected file")
    broken.write_file(RULES, rules)
    broken.wait_for_log_text("Start game.")
    broken.kill_game()

    # Check that the game has noticed the endless loop, and that it restarts when the script is corrected.
    endless.wait_for_log_text("doesn't respond any more")
    endless.write_file(RULES, rules)
    endless.wait_for_log_text("Start game.", 2)
    endless.kill_game()
sys.exit("\n".join(problems) or 0)
