#pragma once
#include <vector>

#include "game/Engine.h"

namespace brawl {

class MultiplayerManager;

/// The types of messages between games that are connected directly, without a relay.
class P2PPackageHandler : public Component {
public:
    enum class MsgType : uint8_t {
        Ping,
        PingResponse,
        ClientJoined,
        ClientRequestingAccepting,
        ClientAccepted,
        ClientInit,
        ClientRequestingIndex,
        ClientRequestingToSpawn,
        ClientSpawned,
        ClientReadyUp,
        PlayerUpdate,
        PlayerTookDamage,
        PlayerTalked,
        PlayerForceAdded,
        PlayerForceAddedAndBlock,
        PlayerLavaForceAdded,
        PlayerFallOut,
        PlayerWonWithRicochet,
        MapChange,
        WeaponSpawned,
        WeaponThrown,
        RequestingWeaponThrow,
        ClientRequestWeaponDrop,
        WeaponDropped,
        WeaponWasPickedUp,
        ClientRequestingWeaponPickUp,
        ObjectUpdate,
        ObjectSpawned,
        ObjectSimpleDestruction,
        ObjectInvokeDestructionEvent,
        ObjectDestructionCollision,
        GroundWeaponsInit,
        MapInfo,
        MapInfoSync,
        WorkshopMapsLoaded,
        StartMatch,
        ObjectHello,
        OptionsChanged,
        KickPlayer
    };
};

/// Counts the bytes that this device sends, and writes them to the log.
class SCRIPT P2PStatistics : public Component {
public:
    void Update() override;

    SCRIPT static void StartRecording();
    static void ResetBytes();
    static void BytesWasSent(uint32_t nrOfBytes, P2PPackageHandler::MsgType type);
    SCRIPT static void StopRecording();
    /// Logs how many kilobits were sent since the last call.
    SCRIPT void PrintSentBytes();
    static void PrintMessageTypes();

private:
    static bool mIsRecording;
    static uint32_t mBytesSentLastInterval, mbytesSentTotal, mbytesPeak, mTotalPackages;
    static float mTotalTime;
    uint8_t mInterval = 1;
    float mCurrentTimer = 0;
};

/// Counts packets of one type and their bytes. Only for external scripts and patches.
class PacketTypeStatisticsWrap {
public:
    PacketTypeStatisticsWrap();
    uint32_t get_NumberOfPackages() const;
    uint32_t get_AmountOfDataSent() const;
    void AddPackage(uint32_t size);
    void Clear();

private:
    uint32_t mCount = 0, mAmountOfBytes = 0;
};

/// Stores the match manager for patches. The game itself sends no pings between players, because it uses a relay.
class PingHandler {
public:
    struct PingMessage {
        uint64_t User = 0;
        float TimeStamp = 0;
        int32_t Identifier = 0;
    };
    static void Init(Ref<MultiplayerManager> manager);

private:
    static std::vector<PingMessage> mPingMessages;
    static Ref<MultiplayerManager> mNetworkManager;
};

}  // namespace brawl
