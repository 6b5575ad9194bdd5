#pragma once
#include "game/framework/boot/EventManager.h"

namespace brawl::GameRuntime {

/// A fighter turned round; the sender is its Controller.
class SCRIPT CharacterForwardChangeEventArgs : public GameEventArgs {
public:
    CharacterForwardChangeEventArgs();
    SCRIPT static int get_EventID();
    SCRIPT int get_ID() const override;
    SCRIPT void Clear() override;
    CharacterForwardChangeEventArgs* Fill(bool lookingRight);

    SCRIPT bool LookingRight = false;
};

/// A fighter got another colour; the sender is its CharacterInformation.
class SCRIPT CharacterMaterialChangeEventArgs : public GameEventArgs {
public:
    SCRIPT static int get_EventID();
    SCRIPT int get_ID() const override;
    SCRIPT void Clear() override;
};

/// The template of all fighters was set.
class SCRIPT CharacterPrefabLoadedEventArgs : public GameEventArgs {
public:
    SCRIPT static int get_EventID();
    SCRIPT int get_ID() const override;
    SCRIPT void Clear() override;
};

}  // namespace brawl::GameRuntime
