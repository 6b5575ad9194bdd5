#pragma once
#include "engine/script/LuaValue.h"
#include "game/fighter/skins/SkinPart.h"

namespace brawl {

namespace engine {
class Visual;
}
class SetLinePositions;

/// Shortens the lines of a fighter's body where clothes hide them. Scripts create this object when a fighter changes
/// clothes.
class SCRIPT LineSkins {
public:
    /// Finds the lines of a fighter. "line_body" must be the fighter's child object "line_renderers", and
    /// "physics_bones" must come from the fighter's SkinManager.
    SCRIPT LineSkins(Ref<SceneObject> line_body, const SkinBones& physics_bones);

    Ref<engine::Visual> head_sprite_renderer_;
    Ref<SetLinePositions> spine_line_position_, hand_left_line_position_, hand_right_line_position_,
        leg_left_line_position_, leg_right_line_position_;
    SkinBones skin_pos_dict_;  ///< for each bone, the point through which the line is drawn

    /// Shortens the lines. The table "worn" has an entry for each bone that is covered by clothes. If the torso is
    /// covered, the line ends at the neck. If a hand or knee is covered, the last part of its line is hidden.
    SCRIPT void UpdateLines(const engine::LuaTable& worn);
    /// Changes the color of this body without notifying other components, for the preview of a color.
    SCRIPT void ChangeColor(Ref<Material> material);
};

}  // namespace brawl
