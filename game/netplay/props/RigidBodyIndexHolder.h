#pragma once
#include "game/Engine.h"

namespace brawl {

/// The number by which messages name a body of a fighter or prop.
class RigidBodyIndexHolder : public Component {
public:
    uint8_t get_Index() const;
    void InitIndex(uint8_t index);

    /// Numbers all bodies below an object in child order, and returns them.
    static std::vector<Ref<Rigidbody>> NumberAll(const SceneObject& owner);

private:
    uint8_t mIndex = 0;
    bool mInited = false;
};

/// Spreads what is sent five times a second over five frames. One stands in the match's scene.
class UpdateIndexHandler : public Component {
public:
    /// Hands out the next frame slot.
    static int get_UPDATE_INDEX();
    /// The current frame's slot, 0 to 4.
    static int get_FRAME_UPDATE_INDEX();
    static int get_FRAME_UPDATE_INDEX_FIXED();

    void Created() override;
    void Update() override;
    void FixedStep() override;
};

}  // namespace brawl
