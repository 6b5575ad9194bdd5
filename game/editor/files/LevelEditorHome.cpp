/*
 * Writes each built-in map as a picture and a level file into its own folder, with separate error
 * handling, so that a failure with "home" doesn't prevent "editor" from being written.
 */
#include "game/editor/files/LevelEditorHome.h"

#include "engine/console/Log.h"
#include "engine/store/AtomicFile.h"
#include "game/editor/files/LevelText.h"
#include "game/editor/files/Utility.h"

namespace brawl {

using LevelEditor::Utility;

void LevelEditorHome::SetDefaultHome() {
    // Only log errors such as a full disk, so that the game can continue without these maps.
    auto write = [](const char* name, const engine::TextAsset& picture, const engine::TextAsset& level) {
        try {
            // Must stay inside the try block, because a rejected folder should also be logged and
            // not stop the game.
            std::filesystem::path folder = Utility::GetValidatedMapFolder(Utility::get_LocalMapsPath() + name);
            Utility::CreateAndFillMapFolder(folder, [&] {
                engine::ReplaceFile(folder / Utility::pngFileName, picture.get_text());
                engine::ReplaceFile(folder / Utility::binFileName, LevelEditor::ConvertToLevelFile(level.get_text()));
            });
        } catch (const std::exception& problem) {
            engine::Log::Error("Can't write the map '{}': {}", name, problem.what());
        }
    };
    // All four assets must be set before this point, as they are dereferenced outside the try
    // block.
    write("home", *image, *bin);
    write("editor", *editImg, *editBin);
}

}  // namespace brawl
