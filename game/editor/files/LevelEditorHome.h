#pragma once

#include "engine/assets/TextAsset.h"
#include "engine/scene/Component.h"

namespace brawl {

/// The two built-in maps, "home" and "editor", as files of the content.
class SCRIPT LevelEditorHome : public engine::Component {
public:
    /// Puts them among the player's maps, over what was there.
    SCRIPT void SetDefaultHome();

    engine::Ref<engine::TextAsset> image, editImg;  // PNG pictures
    engine::Ref<engine::TextAsset> bin, editBin;    // levels, as text or as level files
};

}  // namespace brawl
