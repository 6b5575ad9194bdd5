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

/// The end of a boss's arena: everybody who isn't near dies, and the boss gets the credit.
class KIllAllOutOfRange : public Component {
public:
    void GO();
};

}  // namespace brawl
