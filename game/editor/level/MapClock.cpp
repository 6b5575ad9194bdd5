#include "game/editor/level/MapClock.h"

#include <cstring>

#include "game/match/flow/GameManager.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl::LevelEditor {

static float correctionInFrame = 0;  // seconds that are added in this frame

float MapClock::get_deltaTime() { return Time::get_deltaTime() + correctionInFrame; }

float MapClock::GetFightSeconds() const { return GameManager::get_Instance()->matchTime + mCorrection; }

void MapClock::Update() {
    MapInfoSyncableBase::Update();
    if (MultiplayerManager::IsHostOrOffline() || !GameManager::inFight) mDelay = 0;
    // Small delays hardly change the speed, so that platforms still move evenly. The clock runs at most twice as fast,
    // so that fighters don't fall off the platforms.
    correctionInFrame = Time::get_deltaTime() * Clamp(mDelay, -0.5f, 1);
    mDelay -= correctionInFrame;
    mCorrection += correctionInFrame;
}

void MapClock::Destroyed() { correctionInFrame = 0; }

// --- Synchronization in online matches

std::vector<uint8_t> MapClock::GetData() {
    float seconds = GetFightSeconds();
    std::vector<uint8_t> data(sizeof(seconds));
    std::memcpy(data.data(), &seconds, sizeof(seconds));
    return data;
}

void MapClock::SetData(const std::vector<uint8_t>& data) {
    constexpr float kLatency = 0.05f, kMaxDelay = 60;  // seconds
    float hostSeconds = 0;
    if (data.size() != sizeof(hostSeconds) || get_m_NetworkControl()) return;
    std::memcpy(&hostSeconds, data.data(), sizeof(hostSeconds));
    float delay = hostSeconds + kLatency - GetFightSeconds();
    mDelay = std::abs(delay) < kMaxDelay ? delay : 0;
}

}  // namespace brawl::LevelEditor
