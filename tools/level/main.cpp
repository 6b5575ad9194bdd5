// Converts level files to JSON text for reading and editing, and converts such text back to level files.

#include <cstdio>
#include <exception>
#include <filesystem>
#include <iostream>

#include "engine/store/AtomicFile.h"
#include "game/editor/files/LevelFile.h"
#include "game/editor/files/LevelText.h"

using namespace brawl::LevelEditor;

namespace {

// Goes to standard error, so redirected JSON output never contains it.
constexpr const char* kUsage = R"(level FILE.bin              print the level as JSON text
level FILE.bin FILE.json    convert the level to JSON text
level FILE.json FILE.bin    convert the text back to a level file
)";

// Chooses the format by the extension alone: only ".json" is parsed as text, and a name with
// another extension or none is read as a level file.
CustomLevel Load(const std::filesystem::path& path) {
    if (path.extension() == ".json") return LevelFromText(ReadFile(path));
    std::vector<std::string> remarks;
    // Remarks don't stop the conversion. They go to standard error, so that standard output holds
    // nothing but the JSON text.
    auto level = ReadLevel(ReadFile(path), &remarks);
    for (const std::string& remark : remarks) std::cerr << path.string() << ": " << remark << "\n";
    if (!level) throw LevelFileError("the file contains no level");
    return *level;
}

}  // namespace

int main(int count, char** arguments) {
    // A first argument such as "--help" also shows the usage. Exit code 2 means a wrong call, and
    // 1 a failed conversion.
    if (count < 2 || count > 3 || arguments[1][0] == '-') {
        std::cerr << kUsage;
        return 2;
    }
    try {
        CustomLevel level = Load(arguments[1]);
        // An empty target stands for printing to the terminal.
        std::filesystem::path target = count == 3 ? arguments[2] : "";
        if (target.empty()) {
            std::cout << LevelToText(level);
        } else if (target.extension() == ".json") {
            brawl::engine::ReplaceFile(target, LevelToText(level));
        } else {
            SaveLevelFile(target, level);
        }
    } catch (const std::exception& error) {
        std::cerr << arguments[1] << ": " << error.what() << "\n";
        return 1;
    }
}
