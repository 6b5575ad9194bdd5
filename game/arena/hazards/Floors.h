#pragma once
#include "game/Engine.h"

namespace brawl {

class Controller;
class GameManager;

/// Kills whoever falls below it.
class KillingFloor : public Component {
public:
    void Start() override;
    void Update() override;

private:
    Ref<GameManager> manager;
};

/// A volume that nobody sees: things that fall into it carry nobody any more, or somebody would live on down there.
class BelowPicture : public Component {
public:
    void TriggerEnter(Ref<Collider> other) override;
};

/// The end of a boss's arena: everybody who isn't near dies, and the boss gets the credit.
class KIllAllOutOfRange : public Component {
public:
    void GO();
};

}  // namespace brawl
