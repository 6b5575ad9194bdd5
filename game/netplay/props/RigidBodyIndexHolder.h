#pragma once
#include "game/Engine.h"

namespace brawl {

/// Stores the number that identifies a body of a fighter or prop in network messages.
class RigidBodyIndexHolder : public Component {
public:
    uint8_t get_Index() const;
    void InitIndex(uint8_t index);

    /// Gives numbers to all bodies of an object in the order of its children. Returns these bodies.
    static std::vector<Ref<Rigidbody>> AssignBodyIndices(const SceneObject& owner);

private:
    uint8_t mIndex = 0;
    bool mInited = false;
};

/// Distributes the updates of objects over five frames, so that they aren't all sent in the same frame. The scene of
/// the match contains one instance.
class UpdateIndexHandler : public Component {
public:
    /// Returns the next of the five frame slots, for a new object.
    static int get_UPDATE_INDEX();
    /// Returns the slot of the current frame, 0 to 4. Objects with this slot may send now.
    static int get_FRAME_UPDATE_INDEX();
    static int get_FRAME_UPDATE_INDEX_FIXED();

    void Created() override;
    void Update() override;
    void FixedStep() override;
};

}  // namespace brawl
