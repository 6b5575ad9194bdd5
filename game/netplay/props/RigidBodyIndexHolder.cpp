/*
 * Numbers the bodies of an object by their place in the list of its children, and advances two
 * separate slot counters, one per frame and one per fixed step, which wrap around after five
 * steps.
 */
#include "game/netplay/props/RigidBodyIndexHolder.h"

#include "engine/physics/Rigidbody.h"
#include "game/framework/boot/Log.h"

namespace brawl {

uint8_t RigidBodyIndexHolder::get_Index() const { return mIndex; }

void RigidBodyIndexHolder::InitIndex(uint8_t index) {
    if (mInited) return Log::Error("Rigidbody on object, {0} Has already been inited!", get_name());
    mIndex = index;
    mInited = true;
}

std::vector<Ref<Rigidbody>> RigidBodyIndexHolder::AssignBodyIndices(const SceneObject& owner) {
    std::vector<Ref<Rigidbody>> bodies = owner.GetComponentsInChildren<Rigidbody>(true);
    // Bodies that already have a holder keep their number, so a second call changes nothing and
    // still returns the full list.
    for (size_t i = 0; i < bodies.size(); ++i)
        if (!bodies[i]->GetComponent<RigidBodyIndexHolder>())
            bodies[i]->get_object()->AddComponent<RigidBodyIndexHolder>()->InitIndex(static_cast<uint8_t>(i));
    return bodies;
}

constexpr int MAX_UPDATE_INDEX = 5;
// Starting at -1 gives the first object slot 0; the fifth gets 4 and the sixth 0 again.
static int m_updateIndex = -1, frameSlot = 0, fixedStepSlot = 0;

static int GetNextSlot(int index) { return (index + 1) % MAX_UPDATE_INDEX; }

int UpdateIndexHandler::get_UPDATE_INDEX() { return m_updateIndex = GetNextSlot(m_updateIndex); }
int UpdateIndexHandler::get_FRAME_UPDATE_INDEX() { return frameSlot; }
int UpdateIndexHandler::get_FRAME_UPDATE_INDEX_FIXED() { return fixedStepSlot; }
void UpdateIndexHandler::Created() {
    // The counter is static and outlives the component, so a new instance must restart it.
    m_updateIndex = -1;
    fixedStepSlot = 0;
}
void UpdateIndexHandler::Update() { frameSlot = GetNextSlot(frameSlot); }
void UpdateIndexHandler::FixedStep() { fixedStepSlot = GetNextSlot(fixedStepSlot); }

}  // namespace brawl
