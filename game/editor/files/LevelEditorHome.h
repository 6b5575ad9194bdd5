#pragma once

#include "engine/assets/TextAsset.h"
#include "engine/scene/Component.h"

namespace brawl {

/// Contains the two built-in maps, "home" and "editor".
class SCRIPT LevelEditorHome : public engine::Component {
public:
    /// Copies the two maps to the player's folder of maps, and replaces older copies there.
    SCRIPT void SetDefaultHome();

    engine::Ref<engine::TextAsset> image, editImg;  // PNG pictures
    engine::Ref<engine::TextAsset> bin, editBin;    // levels as JSON text or level files
};

}  // namespace brawl
