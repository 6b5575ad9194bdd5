/*
 * Writes the level held by a component into its map folder, which is created if necessary.
 */
#include "game/editor/files/MapEditData.h"

#include "engine/console/Log.h"
#include "engine/store/AtomicFile.h"
#include "game/editor/files/LevelText.h"
#include "game/editor/files/Utility.h"

namespace brawl {

void MapEditData::SaveFiles(const std::string& levelName, const std::string& mapPath) {
    std::filesystem::path folder = LevelEditor::Utility::GetValidatedMapFolder(mapPath + levelName);
    std::filesystem::create_directories(folder);
    std::filesystem::path file = folder / LevelEditor::Utility::binFileName;
    engine::Log::Info("{}", file.string());
    // The conversion runs first, so if it throws for a faulty text, ReplaceFile isn't called and
    // an existing file stays as it was.
    engine::ReplaceFile(file, LevelEditor::ConvertToLevelFile(bin->get_text()));
}

}  // namespace brawl
