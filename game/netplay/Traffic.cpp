/*
 * Adds up sent bytes in static counters, in two stages: BytesWasSent fills an interval counter,
 * and PrintSentBytes moves it into the total and the peak. StartRecording has to come first,
 * because sent bytes and time are ignored until then. StopRecording ends the counting and logs a
 * summary. The other two classes are independent of this: one is a plain packet counter, the other
 * keeps a reference to the match manager.
 */
#include "game/netplay/Traffic.h"

#include "engine/console/Log.h"
#include "game/netplay/MultiplayerManager.h"

namespace brawl {

bool P2PStatistics::mIsRecording = false;
uint32_t P2PStatistics::mBytesSentLastInterval = 0;
uint32_t P2PStatistics::mbytesSentTotal = 0;
uint32_t P2PStatistics::mbytesPeak = 0;
uint32_t P2PStatistics::mTotalPackages = 0;
float P2PStatistics::mTotalTime = 0;

// Integer division drops the remainder: 1500 bytes give 12, but 100 bytes give 0.
static uint32_t ToKilobits(uint32_t bytes) { return bytes * 8 / 1000; }

void P2PStatistics::ResetBytes() {
    mbytesPeak = mBytesSentLastInterval = mbytesSentTotal = mTotalPackages = 0;
    mTotalTime = 0;
}

void P2PStatistics::StartRecording() {
    ResetBytes();
    mIsRecording = true;
}

void P2PStatistics::BytesWasSent(uint32_t nrOfBytes, P2PPackageHandler::MsgType) {
    if (!mIsRecording) return;
    mBytesSentLastInterval += nrOfBytes;
    ++mTotalPackages;
}

void P2PStatistics::Update() {
    if (!mIsRecording) return;
    mCurrentTimer += Time::get_deltaTime();
    mTotalTime += Time::get_deltaTime();
}

void P2PStatistics::PrintSentBytes() {
    mCurrentTimer = 0;
    engine::Log::Info("kB sent last {} Second/s  : {}", mInterval, ToKilobits(mBytesSentLastInterval));
    mbytesSentTotal += mBytesSentLastInterval;
    // The peak is the largest amount between two calls of this method. It has to be compared
    // before the interval counter is cleared.
    mbytesPeak = std::max(mbytesPeak, mBytesSentLastInterval);
    mBytesSentLastInterval = 0;
}

void P2PStatistics::StopRecording() {
    mIsRecording = false;
    // For example, 50000 bytes in 10 seconds give 5000 * 8 / 1000 = 40. The check avoids a
    // division by zero if recording stops before the first Update.
    float average = mTotalTime > 0 ? static_cast<float>(mbytesSentTotal) / mTotalTime * 8 / 1000 : 0;
    engine::Log::Info(
        "MATCH FINISHED! Total kB data sent this match {}  With a peak of: {}kb/s Lasted: {} Seconds AND {} Total "
        "packages was sent!   AVG kbps: {}",
        ToKilobits(mbytesSentTotal), ToKilobits(mbytesPeak), mTotalTime, mTotalPackages, average);
    PrintMessageTypes();
}

void P2PStatistics::PrintMessageTypes() {}

PacketTypeStatisticsWrap::PacketTypeStatisticsWrap() = default;

uint32_t PacketTypeStatisticsWrap::get_NumberOfPackages() const { return mCount; }
uint32_t PacketTypeStatisticsWrap::get_AmountOfDataSent() const { return mAmountOfBytes; }

void PacketTypeStatisticsWrap::AddPackage(uint32_t size) {
    ++mCount;
    mAmountOfBytes += size;
}
void PacketTypeStatisticsWrap::Clear() { mCount = mAmountOfBytes = 0; }

std::vector<PingHandler::PingMessage> PingHandler::mPingMessages;
Ref<MultiplayerManager> PingHandler::mNetworkManager;
void PingHandler::Init(Ref<MultiplayerManager> manager) { mNetworkManager = manager; }

}  // namespace brawl
