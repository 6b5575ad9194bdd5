// Strangers' maps with anything in them, built as for a fight.
#include <algorithm>
#include <filesystem>
#include <map>

#include "game/editor/level/WorkshopLevelManager.h"
#include "game/match/maps/MapWrapper.h"
#include "tests/fuzz/GameInput.h"

using namespace brawl;
using namespace brawl::LevelEditor;

namespace {

class Reader {
public:
    explicit Reader(const Thought& from) : from(from) {}
    bool IsAtEnd() const { return at >= from.size(); }
    uint8_t Byte() { return IsAtEnd() ? 0 : from[at++]; }
    /// Small ones are the most likely, and then those that nobody expects.
    float Number() {
        static constexpr float kOdd[] = {1e-30f, 1e-6f, 1e-3f, 0.03f, 90, 300, 999, -999, -1e-6f, -0.01f, 1e6f, 3e38f};
        const uint8_t byte = Byte();
        return byte < 200 ? float(byte - 100) / 4 : kOdd[byte % std::size(kOdd)];
    }

private:
    const Thought& from;
    size_t at = 0;
};

/// One of the files in that folder of the content.
std::string Name(const std::string& folder, uint8_t number) {
    static std::map<std::string, std::vector<std::string>> all;
    std::vector<std::string>& names = all[folder];
    if (names.empty()) {
        for (const auto& file : std::filesystem::directory_iterator("content/" + folder))
            if (file.is_regular_file()) names.push_back(file.path().stem());
        std::sort(names.begin(), names.end());
    }
    return names[number % names.size()];
}

std::string Thing(uint8_t number) { return Name("game/artist/level_editor/objects", number); }
std::string Arm(uint8_t number) { return "weapons/" + Name("weapons", number); }

std::shared_ptr<CustomLevel> Read(const Thought& thought) {
    Reader reader(thought);
    auto level = std::make_shared<CustomLevel>();
    level->Theme = reader.Byte() % 12 - 1;
    level->MapSize = reader.Number();
    level->MapType = reader.Byte() % 3;
    for (auto& point : level->SpawnPoints) point = {reader.Number(), reader.Number()};
    while (!reader.IsAtEnd()) {
        SaveableLevelObject thing;
        thing.ObjectID = Thing(reader.Byte());
        const uint8_t about = reader.Byte();
        thing.HasMirrorObject = about & 1;
        for (float* number : {&thing.PositionX, &thing.PositionY, &thing.ScaleY, &thing.ScaleZ})
            *number = reader.Number();
        thing.ScaleX = about & 2 ? reader.Number() : 1;
        if (about & 4) thing.RotationX = reader.Number(), thing.RotationY = reader.Number();
        if (about & 8) thing.PropsSeed = reader.Byte();
        if (about & 16) thing.NetworkID = reader.Byte();
        if (about & 32) {
            auto ways = std::make_shared<SaveableLevelObjectEx>();
            for (float* number :
                 {&ways->autoRotateSpeed, &ways->moveHDistance, &ways->moveHSpeed, &ways->moveHWaitStart,
                  &ways->moveVDistance, &ways->moveVSpeed, &ways->moveVWaitEnd, &ways->hideClampTime})
                *number = reader.Number();
            ways->moveHEndType = reader.Byte() % 5, ways->moveVEndType = reader.Byte() % 5;
            thing.extendInfo = ways;
        }
        level->PlacedObjects.push_back(thing);
        if (about & 64) level->NpcObjects.push_back({reader.Number(), reader.Number(), Thing(reader.Byte())});
        if (about & 128)
            level->PlacedWeapons.push_back({reader.Number(), reader.Number(), Arm(reader.Byte()), false, 1});
    }
    return level;
}

Routine Play(const Thought& thought) {
    WorkshopLevelManager::SetNewLoadedLevel(Read(thought), std::make_shared<MapWrapper>());
    WorkshopLevelManager::InitCurrentLoadedLevel(true, 1);
    for (int i = 0; i < 25; ++i) co_await NextFrame{};
    WorkshopLevelManager::DestoryMap();
    co_await NextFrame{};
}

}  // namespace

int main(int count, char** arguments) { return FuzzGame(count, arguments, "tests/fuzz/arenas.lua", 5, Play); }
