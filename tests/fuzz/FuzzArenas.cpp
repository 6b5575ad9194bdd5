// Fuzz test for custom maps: builds maps from random objects and settings, and runs each for half a second.
#include <algorithm>
#include <filesystem>
#include <map>

#include "game/editor/level/WorkshopLevelManager.h"
#include "game/match/maps/MapWrapper.h"
#include "tests/fuzz/GameInput.h"

using namespace brawl;
using namespace brawl::LevelEditor;

namespace {

/// Reads numbers from the bytes of an input. After the last byte of the input, it reads zeros.
class InputReader {
public:
    explicit InputReader(const FuzzInput& input) : input(input) {}
    bool IsAtEnd() const { return position >= input.size(); }
    uint8_t ReadByte() { return IsAtEnd() ? 0 : input[position++]; }
    /// Returns a number between -25 and 25 for most bytes, and an extremely small or large number for some bytes.
    float ReadNumber() {
        static constexpr float kUnusual[] = {1e-30f, 1e-6f, 1e-3f,  0.03f,  90,   300,
                                             999,    -999,  -1e-6f, -0.01f, 1e6f, 3e38f};
        const uint8_t byte = ReadByte();
        return byte < 200 ? float(byte - 100) / 4 : kUnusual[byte % std::size(kUnusual)];
    }

private:
    const FuzzInput& input;
    size_t position = 0;
};

/// Returns the name of a file in this content folder, without its extension. `number` selects the file, and may be
/// larger than the number of files.
std::string ChooseFileName(const std::string& folder, uint8_t number) {
    static std::map<std::string, std::vector<std::string>> namesByFolder;
    std::vector<std::string>& names = namesByFolder[folder];
    if (names.empty()) {
        for (const auto& file : std::filesystem::directory_iterator("content/" + folder))
            if (file.is_regular_file()) names.push_back(file.path().stem());
        std::sort(names.begin(), names.end());
    }
    return names[number % names.size()];
}

std::string ChooseObjectName(uint8_t number) { return ChooseFileName("game/artist/level_editor/objects", number); }
std::string ChooseWeaponName(uint8_t number) { return "weapons/" + ChooseFileName("weapons", number); }

std::shared_ptr<CustomLevel> CreateLevelFromInput(const FuzzInput& input) {
    InputReader reader(input);
    auto level = std::make_shared<CustomLevel>();
    level->Theme = reader.ReadByte() % 12 - 1;
    level->MapSize = reader.ReadNumber();
    level->MapType = reader.ReadByte() % 3;
    for (auto& point : level->SpawnPoints) point = {reader.ReadNumber(), reader.ReadNumber()};
    while (!reader.IsAtEnd()) {
        SaveableLevelObject object;
        object.ObjectID = ChooseObjectName(reader.ReadByte());
        const uint8_t options = reader.ReadByte();
        object.HasMirrorObject = options & 1;
        for (float* number : {&object.PositionX, &object.PositionY, &object.ScaleY, &object.ScaleZ})
            *number = reader.ReadNumber();
        object.ScaleX = options & 2 ? reader.ReadNumber() : 1;
        if (options & 4) object.RotationX = reader.ReadNumber(), object.RotationY = reader.ReadNumber();
        if (options & 8) object.PropsSeed = reader.ReadByte();
        if (options & 16) object.NetworkID = reader.ReadByte();
        if (options & 32) {
            auto movement = std::make_shared<SaveableLevelObjectEx>();
            for (float* number : {&movement->autoRotateSpeed, &movement->moveHDistance, &movement->moveHSpeed,
                                  &movement->moveHWaitStart, &movement->moveVDistance, &movement->moveVSpeed,
                                  &movement->moveVWaitEnd, &movement->hideClampTime})
                *number = reader.ReadNumber();
            movement->moveHEndType = reader.ReadByte() % 5, movement->moveVEndType = reader.ReadByte() % 5;
            object.extendInfo = movement;
        }
        level->PlacedObjects.push_back(object);
        if (options & 64)
            level->NpcObjects.push_back(
                {reader.ReadNumber(), reader.ReadNumber(), ChooseObjectName(reader.ReadByte())});
        if (options & 128)
            level->PlacedWeapons.push_back(
                {reader.ReadNumber(), reader.ReadNumber(), ChooseWeaponName(reader.ReadByte()), false, 1});
    }
    return level;
}

Routine PlayLevel(const FuzzInput& input) {
    WorkshopLevelManager::SetNewLoadedLevel(CreateLevelFromInput(input), std::make_shared<MapWrapper>());
    WorkshopLevelManager::InitCurrentLoadedLevel(true, 1);
    for (int i = 0; i < 25; ++i) co_await NextFrame{};
    WorkshopLevelManager::DestoryMap();
    co_await NextFrame{};
}

}  // namespace

int main(int count, char** arguments) { return RunGameFuzzer(count, arguments, "tests/fuzz/arenas.lua", 5, PlayLevel); }
