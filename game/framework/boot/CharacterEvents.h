#pragma once
#include "game/framework/boot/EventManager.h"

namespace brawl::GameRuntime {

/// Fired when a fighter turns around. The sender is the fighter's Controller.
class SCRIPT CharacterForwardChangeEventArgs : public GameEventArgs {
public:
    CharacterForwardChangeEventArgs();
    SCRIPT static int get_EventID();
    SCRIPT int get_ID() const override;
    SCRIPT void Clear() override;
    CharacterForwardChangeEventArgs* Fill(bool lookingRight);

    SCRIPT bool LookingRight = false;
};

/// Fired when the color of a fighter changes. The sender is the fighter's CharacterInformation.
class SCRIPT CharacterMaterialChangeEventArgs : public GameEventArgs {
public:
    SCRIPT static int get_EventID();
    SCRIPT int get_ID() const override;
    SCRIPT void Clear() override;
};

/// Fired when the template for all fighters is set.
class SCRIPT CharacterPrefabLoadedEventArgs : public GameEventArgs {
public:
    SCRIPT static int get_EventID();
    SCRIPT int get_ID() const override;
    SCRIPT void Clear() override;
};

}  // namespace brawl::GameRuntime
