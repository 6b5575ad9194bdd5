"""Tests the examples of the documentation. Adds all of them to a copy of the game's content, in the way that the pages
describe, and runs examples.lua in a game with this content. The test fails if an example causes an error or doesn't work.

The test also passes if you have already added some of the examples to the content yourself."""
import os
import re
import shutil
import subprocess
import sys
import tempfile
from pathlib import Path


def get_example(page, language, index=0):
    """Returns a code block of a page. `index` counts the blocks in this language. The first block is the complete example."""
    return re.findall(rf"```{language}\n(.*?)```", Path(f"docs/{page}.md").read_text(), re.S)[index]


with tempfile.TemporaryDirectory() as folder:
    content = Path(folder) / "content"
    shutil.copytree("content", content)

    def insert_line(file, before, line):
        """Inserts `line` into a file, before the text `before`. Does nothing if the file already contains the line."""
        text = (content / file).read_text()
        if line.strip() in text:
            return
        position = text.index(before)
        (content / file).write_text(text[:position] + line + text[position:])

    def use_free_id(text, files, id_pattern, highest_id):
        """Replaces the id in an example with an id that none of the files uses."""
        used_ids = {int(n) for file in content.glob(files) for n in re.findall(id_pattern, file.read_text())}
        own_id = re.search(id_pattern, text)
        return text[:own_id.start(1)] + str(max(set(range(highest_id + 1)) - used_ids)) + text[own_id.end(1):]

    def add_weapon(name, index):
        example = use_free_id(get_example("weapons", "json", index), "weapons/*.json", r'"id": (\d+)', 254)
        (content / f"weapons/{name}.json").write_text(example)
        insert_line("scripts/match/weapons.lua", '{"weapons/pistol"', get_example("weapons", "lua", index))

    def add_clothes(index, next_item):
        item = use_free_id(get_example("clothes", "lua", index), "scripts/match/wardrobe.lua", r"id = (\d+)", 9999)
        insert_line("scripts/match/wardrobe.lua", next_item, item)

    for file, page in {"scenes/arenas/brick": "arenas", "skins/cone": "clothes", "menus/tricks": "menus",
                       "hotfix/start": "replacing-methods", "props/cheese": "content", "props/balloon": "scripting",
                       "game/artist/level_editor/objects/CHAIR": "maps"}.items():
        (content / file).parent.mkdir(exist_ok=True)
        (content / f"{file}.json").write_text(get_example(page, "json"))
    (content / "skins/effects/bubbles.json").write_text(get_example("clothes", "json", 1))
    (content / "hotfix/gentle.lua").write_text(get_example("replacing-methods", "lua"))
    (content / "props/bell.json").write_text(get_example("content", "json", 1))
    (content / "props/blue_cheese.json").write_text(get_example("content", "json", 2))
    (content / "scripts/props/cheese.lua").write_text(get_example("content", "lua"))
    (content / "scripts/props/balloon.lua").write_text(get_example("scripting", "lua", 8))
    (content / "scripts/match/jumps.lua").write_text(get_example("scripting", "lua", 7))
    with open(content / "scripts/main.lua", "a") as main_script:
        main_script.write('require "match/jumps"\n')
    (content / "scripts/match/tricks.lua").write_text(get_example("menus", "lua"))
    insert_line("menus/menus.json", '{"template": "menus/options"', get_example("menus", "json", 1))
    insert_line("menus/pause.json", '{\n                  "template": "menus/button"', get_example("menus", "json", 2))
    insert_line("menus/tricks.json", '{"name": "title"', get_example("menus", "json", 3))
    insert_line("scripts/match/tricks.lua", '    OnClick(panel:Find("content/Jump")', get_example("menus", "lua", 2))
    insert_line("menus/options.json", '{\n                      "template": "menus/row"', get_example("menus", "json", 4))
    add_weapon("pea_shooter", 0)
    add_weapon("baguette", 1)
    add_clothes(0, "{id = 101")
    add_clothes(2, "{id = 401")
    insert_line("scripts/editor/catalogue.lua", '{"GROUND"', get_example("maps", "lua"))
    insert_line("scripts/match/rules.lua", "    achievements.OnKill(attacker, target)", get_example("scripting", "lua", 1))
    for index in 1, 3, 4, 5:  # a melon, a crate, a spawner and a trapdoor
        insert_line("scenes/arenas/brick.json", '{"template": "scenery/sky"}', get_example("arenas", "json", index).strip() + ",\n")
    insert_line("scenes/index.json", '"match"', '"arenas/brick", ')
    insert_line("scripts/match/maps.lua", '"arenas/island"', '"arenas/brick", ')

    run = subprocess.run([os.environ["BRAWLWEAVE"], "--content", content, "--headless", "--fast", "--seed", "1", "--run",
                          "tests/docs/examples.lua"], stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
problems = [line for line in run.stdout.splitlines() if re.search(r" error: |exception|FAILED", line)]
if "is hit by" not in run.stdout:
    problems.append('the example of docs/replacing-methods.md hasn\'t printed "is hit by"')
sys.exit("\n".join(problems) or run.returncode)
