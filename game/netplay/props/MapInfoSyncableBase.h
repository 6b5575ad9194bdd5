#pragma once
#include "game/Engine.h"

namespace brawl {

class MultiplayerManager;

/// A thing of an arena with a small state of its own, which the host of an online match decides and the others copy:
/// is the platform solid, how far has the pillar sunk. Devices know it by the place where it started, so no two may
/// start at the same one. Derived classes call `Created` first and `Update` in every frame.
class MapInfoSyncableBase : public Component {
public:
    /// Whether this device decides for all: the host of an online match does.
    static bool get_m_NetworkControl();

    void Created() override;
    void Update() override;

    virtual std::vector<uint8_t> GetData() = 0;
    virtual void SetData(const std::vector<uint8_t>& data) = 0;

    /// Height and z where it was created.
    Vector2 GetStartPos();
    void SendNewStatePackage();

    float m_SendRatePerSecond = 5;

protected:
    static Ref<MultiplayerManager> m_NetworkManager;
    float m_SendRate = 0.2f;
    float m_CurrentSendTickCount = 0;
    Vector2 m_StartPos;
};

/// Marks what online matches keep in step by other means.
class MapInfoOnlineTag : public Component {};

/// A crate that the scripts know something about.
class SCRIPT NetSyncableCrate : public Component {
public:
    SCRIPT std::string param;
};

}  // namespace brawl
