#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class GameManager;

/// Kills all fighters that are below this object.
class KillingFloor : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<GameManager> manager;
};

/// A trigger below the visible part of the arena. Fighters pass through objects that have fallen into it. Otherwise a
/// fighter could survive on such an object without being seen.
class OffScreenArea : public Component {
public:
    void TriggerEnter(Ref<Collider> other) override;
};

/// Ends a fight against a flying boss: kills all other fighters that are more than 2.2 units away from this object. The
/// boss counts as the killer.
class KIllAllOutOfRange : public Component {
public:
    void GO();
};

}  // namespace brawl
