"""Does what docs/ tells newcomers to do: copies each complete example into the content, adds the line it needs, and plays
with all of it. The game must take them without an error, and examples.lua sees each of them at work."""
import os
import re
import shutil
import subprocess
import sys
import tempfile
from pathlib import Path


def example(page, language):
    """The page's first block in that language, which is the complete one."""
    return re.search(rf"```{language}\n(.*?)```", Path(f"docs/{page}.md").read_text(), re.S)[1]


with tempfile.TemporaryDirectory() as folder:
    content = Path(folder) / "content"
    shutil.copytree("content", content)

    def add(file, before, line):
        text = (content / file).read_text()
        place = text.index(before)
        (content / file).write_text(text[:place] + line + text[place:])

    for file, page in {"weapons/pea_shooter": "weapons", "scenes/arenas/brick": "arenas", "skins/cone": "clothes",
                       "menus/tricks": "menus", "hotfix/start": "replacing-methods"}.items():
        (content / file).parent.mkdir(exist_ok=True)
        (content / f"{file}.json").write_text(example(page, "json"))
    (content / "hotfix/gentle.lua").write_text(example("replacing-methods", "lua"))
    add("scripts/match/weapons.lua", '{"weapons/pistol"', example("weapons", "lua"))
    add("scripts/match/wardrobe.lua", "{id = 101", example("clothes", "lua"))
    add("scenes/index.json", '"match"', '"arenas/brick", ')
    add("scripts/match/maps.lua", '"arenas/island"', '"arenas/brick", ')

    script = Path(folder) / "examples.lua"
    script.write_text(example("menus", "lua") + Path("tests/docs/examples.lua").read_text())
    run = subprocess.run([os.environ["BRAWLWEAVE"], "--content", content, "--headless", "--fast", "--seed", "1", "--run", script],
                         stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
problems = [line for line in run.stdout.splitlines() if re.search(r" error: |exception|FAILED", line)]
if "is hit by" not in run.stdout:
    problems.append("nobody was hit by the patch's rule")
sys.exit("\n".join(problems) or run.returncode)
