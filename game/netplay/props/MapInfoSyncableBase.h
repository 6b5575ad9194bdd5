#pragma once
#include "game/Engine.h"

namespace brawl {

class MultiplayerManager;

/// Base class of arena objects with a small state, for example whether a platform is solid, or how far a pillar has
/// sunk. In an online match, the host sends this state and the other devices copy it. The start position identifies the
/// object, so it must be different for each object. Derived classes must call `Created` first and `Update` in every
/// frame.
class MapInfoSyncableBase : public Component {
public:
    /// Returns whether this device sends the states of the objects. This is true for the host of an online match.
    static bool get_m_NetworkControl();

    void Created() override;
    void Update() override;

    virtual std::vector<uint8_t> GetData() = 0;
    virtual void SetData(const std::vector<uint8_t>& data) = 0;

    /// Returns the height (as x) and the z coordinate (as y) where the object was created.
    Vector2 GetStartPos();
    void SendNewStatePackage();

    float m_SendRatePerSecond = 5;

protected:
    static Ref<MultiplayerManager> m_NetworkManager;
    float m_SendRate = 0.2f;
    float m_CurrentSendTickCount = 0;
    Vector2 m_StartPos;
};

/// Marks objects with the component EnableObjectsPerPlayer in online matches. Only patches use this mark.
class MapInfoOnlineTag : public Component {};

/// A crate with a text that scripts can use.
class SCRIPT NetSyncableCrate : public Component {
public:
    SCRIPT std::string param;
};

}  // namespace brawl
