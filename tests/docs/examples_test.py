"""Tests the examples of the documentation. Adds all of them to a copy of the game's content, in the way that the pages
describe, and runs examples.lua in a game with this content. The test fails if an example causes an error or doesn't work.

The test also passes if you have already added some of the examples to the content yourself."""
import json
import os
import re
import shutil
import subprocess
import sys
import tempfile
from pathlib import Path


def get_code_block(page_name, language, index=0):
    """Returns a code block of a page. `index` counts the blocks in this language. The first block is the complete example."""
    return re.findall(rf"```{language}\n(.*?)```", Path(f"docs/{page_name}.md").read_text(), re.S)[index]


with tempfile.TemporaryDirectory() as folder:
    content = Path(folder) / "content"
    shutil.copytree("content", content)

    def insert_line(file, following_text, line):
        """Inserts `line` into a file, before the text `following_text`. Does nothing if the file already contains the line."""
        text = (content / file).read_text()
        if line.strip() in text:
            return
        position = text.index(following_text)
        (content / file).write_text(text[:position] + line + text[position:])

    def replace_with_unused_id(example, file_pattern, id_pattern, highest_id):
        """Replaces the id in an example with an id that none of the files uses."""
        used_ids = {int(n) for file in content.glob(file_pattern) for n in re.findall(id_pattern, file.read_text())}
        own_id = re.search(id_pattern, example)
        return example[:own_id.start(1)] + str(max(set(range(highest_id + 1)) - used_ids)) + example[own_id.end(1):]

    def add_example_weapon(name, block_index):
        example = replace_with_unused_id(get_code_block("weapons", "json", block_index), "weapons/*.json", r'"id": (\d+)', 254)
        (content / f"weapons/{name}.json").write_text(example)
        insert_line("scripts/match/weapons.lua", '{"weapons/pistol"', get_code_block("weapons", "lua", block_index))

    def add_example_clothes(block_index, following_text):
        item = replace_with_unused_id(get_code_block("clothes", "lua", block_index), "scripts/match/wardrobe.lua",
                                      r"id = (\d+)", 9999)
        insert_line("scripts/match/wardrobe.lua", following_text, item)

    for file, page in {"scenes/arenas/brick": "arenas", "skins/cone": "clothes", "menus/tricks": "menus",
                       "hotfix/start": "replacing-methods", "props/cheese": "content", "props/balloon": "scripting",
                       "game/artist/level_editor/objects/CHAIR": "maps"}.items():
        (content / file).parent.mkdir(exist_ok=True)
        (content / f"{file}.json").write_text(get_code_block(page, "json"))
    (content / "skins/effects/bubbles.json").write_text(get_code_block("clothes", "json", 1))
    (content / "hotfix/gentle.lua").write_text(
        get_code_block("replacing-methods", "lua") + get_code_block("replacing-methods", "lua", 1))
    (content / "props/bell.json").write_text(get_code_block("content", "json", 1))
    (content / "props/blue_cheese.json").write_text(get_code_block("content", "json", 2))
    (content / "scripts/props/cheese.lua").write_text(get_code_block("content", "lua"))
    (content / "scripts/props/balloon.lua").write_text(get_code_block("scripting", "lua", 9))
    for name, block_index in {"jumps": 7, "duel": 8}.items():
        (content / f"scripts/match/{name}.lua").write_text(get_code_block("scripting", "lua", block_index))
        with open(content / "scripts/main.lua", "a") as main_script:
            main_script.write(f'require "match/{name}"\n')
    (content / "scripts/match/tricks.lua").write_text(get_code_block("menus", "lua"))
    insert_line("menus/menus.json", '{"template": "menus/options"', get_code_block("menus", "json", 1))
    insert_line("menus/pause.json", '{\n                  "template": "menus/button"', get_code_block("menus", "json", 2))
    insert_line("menus/tricks.json", '{"name": "title"', get_code_block("menus", "json", 4))
    insert_line("scripts/match/tricks.lua", '    OnClick(panel:Find("content/Jump")', get_code_block("menus", "lua", 2))
    insert_line("menus/options.json", '{\n                      "template": "menus/row"', get_code_block("menus", "json", 5))
    add_example_weapon("pea_shooter", 0)
    add_example_weapon("baguette", 1)
    insert_line("weapons/baguette.json", '{"type": "WeaponPickUp"', get_code_block("weapons", "json", 2))
    add_example_clothes(0, "{id = 101")
    add_example_clothes(2, "{id = 401")
    insert_line("scripts/editor/catalogue.lua", '{"GROUND"', get_code_block("maps", "lua"))
    insert_line("scripts/match/rules.lua", "    achievements.OnKill(attacker, target)", get_code_block("scripting", "lua", 1))
    insert_line("scripts/match/rules.lua", "    return damage\n", get_code_block("menus", "lua", 3))
    for index in 1, 3, 4, 5, 6:  # a melon, a lift, a crate, a spawner and a trapdoor
        insert_line("scenes/arenas/brick.json", '{"template": "scenery/sky"}', get_code_block("arenas", "json", index))
    # The game must also accept an arena in another format.
    brick = content / "scenes/arenas/brick.json"
    brick.write_text(json.dumps(json.loads(brick.read_text()), separators=(",", ":")))
    insert_line("scenes/index.json", '"match"', '"arenas/brick", ')
    insert_line("scripts/match/maps.lua", '"arenas/island"', '"arenas/brick", ')

    run = subprocess.run([os.environ["BRAWLWEAVE"], "--content", content, "--headless", "--fast", "--seed", "1", "--run",
                          "tests/docs/examples.lua"], stdout=subprocess.PIPE, stderr=subprocess.STDOUT, text=True)
problems = [line for line in run.stdout.splitlines() if re.search(r" error: |exception|FAILED", line)]
if "is hit by" not in run.stdout:
    problems.append('the example of docs/replacing-methods.md hasn\'t printed "is hit by"')
sys.exit("\n".join(problems) or run.returncode)
