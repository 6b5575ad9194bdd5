"""Checks that files in `game/` only include files of their own layer and of the layers below. The second table in
docs/architecture.md lists the layers from top to bottom. Below them are `game/Engine.h` and `engine/`.
"""
import pathlib
import re
import sys

# These files may include higher layers.
EXCEPTIONS = """
arena/weapons/WeaponSelectionHandler.cpp
fighter/body/HealthHandler.cpp
fighter/combat/FightingWeapons.cpp
framework/boot/GameComponent.cpp
framework/boot/GameEntry.cpp
framework/lua/GameRoot.cpp
framework/lua/ISceneManager.cpp
framework/lua/LuaComponent.cpp
match/flow/ControllerHandler.cpp
match/maps/LevelSelection.cpp
netplay/MultiplayerManagerObjects.cpp
netplay/MultiplayerManagerWeapons.cpp
presentation/camera/ScreenshakeHandler.cpp
presentation/sound/AudioManager.cpp
presentation/sound/MusicHandler.cpp
sdk/SdkV3dCallbackMessage.cpp
sdk/manager/SDKManagerServices.cpp
""".split()

table = pathlib.Path("docs/architecture.md").read_text().split("| Folder | Content |")[2]
rows = re.findall(r"^\| (`\w+/`.*?) \|", table, re.M) + ["Engine", "engine"]
depth = {folder: i for i, row in enumerate(rows) for folder in re.findall(r"\w+", row)}
if missing := [path.name for path in pathlib.Path("game").iterdir() if path.is_dir() and path.name not in depth]:
    sys.exit(f"Add these folders of game/ to the table of layers in docs/architecture.md: {', '.join(missing)}")
failed = False
for path in sorted([*pathlib.Path("game").glob("*/**/*.*"), *pathlib.Path("engine").rglob("*.*")]):
    name = path.as_posix().removeprefix("game/")
    if path.suffix not in (".h", ".cpp") or name in EXCEPTIONS:
        continue
    layer = name.split("/")[0]
    for folder, file in re.findall(r'^#include "game/(\w+)(.+)"', path.read_text(), re.M):
        if depth[folder] < depth[layer]:
            print(f"{path} includes game/{folder}{file}, which belongs to a higher layer. docs/architecture.md explains the layers.")
            failed = True
sys.exit(failed)
