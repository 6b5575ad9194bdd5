"""Does what docs/ tells newcomers to do: copies each complete example into the content, adds the lines it needs, and plays
with all of it. The game must take them without an error, and examples.lua sees each of them at work. Things that a
newcomer has made meanwhile disturb nothing."""
import os
import re
import shutil
import subprocess
import sys
import tempfile
from pathlib import Path


def example(page, language, number=0):
    """One of the page's blocks in that language. The first is the complete one."""
    return re.findall(rf"```{language}\n(.*?)```", Path(f"docs/{page}.md").read_text(), re.S)[number]


with tempfile.TemporaryDirectory() as folder:
    content = Path(folder) / "content"
    shutil.copytree("content", content)

    def add(file, before, line):
        text = (content / file).read_text()
        if line.strip() in text:
            return
        place = text.index(before)
        (content / file).write_text(text[:place] + line + text[place:])

    def free(text, files, number, highest):
        """The text with a number that nobody took."""
        taken = {int(n) for file in content.glob(files) for n in re.findall(number, file.read_text())}
        own = re.search(number, text)
        return text[:own.start(1)] + str(max(set(range(highest + 1)) - taken)) + text[own.end(1):]

    for file, page in {"scenes/arenas/brick": "arenas", "skins/cone": "clothes", "menus/tricks": "menus",
                       "hotfix/start": "replacing-methods", "props/bell": "content"}.items():
        (content / file).parent.mkdir(exist_ok=True)
        (content / f"{file}.json").write_text(example(page, "json"))
    (content / "weapons/pea_shooter.json").write_text(free(example("weapons", "json"), "weapons/*.json", r'"id": (\d+)', 254))
    (content / "hotfix/gentle.lua").write_text(example("replacing-methods", "lua"))
    (content / "scripts/props/bell.lua").write_text(example("content", "lua"))
    (content / "scripts/match/tricks.lua").write_text(example("menus", "lua"))
    add("menus/menus.json", '{"template": "menus/options"', example("menus", "json", 1))
    add("menus/pause.json", '{\n                  "template": "menus/button"', example("menus", "json", 2))
    add("scripts/match/weapons.lua", '{"weapons/pistol"', example("weapons", "lua"))
    add("scripts/match/wardrobe.lua", "{id = 101", free(example("clothes", "lua"), "scripts/match/wardrobe.lua", r"id = (\d+)", 9999))
    add("scripts/match/rules.lua", "    achievements.OnKill(attacker, target)", example("scripting", "lua", 1))
    add("scenes/index.json", '"match"', '"arenas/brick", ')
    add("scripts/match/maps.lua", '"arenas/island"', '"arenas/brick", ')

    run = subprocess.run([os.environ["BRAWLWEAVE"], "--content", content, "--headless", "--fast", "--seed", "1", "--run",
                          "tests/docs/examples.lua"], stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
problems = [line for line in run.stdout.splitlines() if re.search(r" error: |exception|FAILED", line)]
if "is hit by" not in run.stdout:
    problems.append("nobody was hit by the patch's rule")
sys.exit("\n".join(problems) or run.returncode)
