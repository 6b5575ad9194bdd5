#pragma once
#include <initializer_list>

#include "game/Engine.h"

namespace brawl {

/// The layers of scene objects. They decide which objects collide. By default, all layers collide with each other;
/// `Layer.cpp` lists the exceptions. Templates set the layer with `"layer": "Debris"`, scripts with `object.layer =
/// game.Layer.Debris`.
enum class Layer {
    Default = 0,  ///< ground, crates, and everything else without a special layer
    Player1 = 8,  ///< the fighter of the first player, with everything that belongs to it
    Player2 = 9,
    Player3 = 10,
    Player4 = 11,
    Horde = 12,             ///< enemies of the horde mode; they don't collide with each other
    Untouchable = 18,       ///< fighters on their way to the next arena, and stuck held weapons; collides with nothing
    Attachment = 20,        ///< objects attached to a fighter; weapons hover above the ground, but not above them
    HeldWeapons = 21,       ///< held weapons; punches knock them away, and shots don't hit them
    StuckBlades = 22,       ///< thrown blades that are stuck in a wall
    OffScreen = 24,         ///< objects below the visible area; fighters don't collide with them
    Debris = 26,            ///< solid, but fighters can't jump off, grab, hit or pierce it
    Scraps = 27,            ///< same rules as Debris
    LooseWeapons = 29,      ///< weapons on the ground; they collide with all fighters
    dontShowInEditor = 30,  ///< selected objects in the level editor, which are drawn with an outline
};

/// Returns the number of a layer in the engine.
constexpr int GetLayerNumber(Layer layer) { return static_cast<int>(layer); }
constexpr Layer GetPlayerLayer(int playerID) { return static_cast<Layer>(GetLayerNumber(Layer::Player1) + playerID); }
/// Returns a bit mask with these layers, for the queries in `Physics`.
constexpr int GetLayerMask(std::initializer_list<Layer> layers) {
    unsigned mask = 0;
    for (Layer layer : layers) mask |= 1u << GetLayerNumber(layer);
    return static_cast<int>(mask);
}
constexpr int AllLayersExcept(std::initializer_list<Layer> layers) { return ~GetLayerMask(layers); }

inline bool IsOnLayer(const SceneObject& object, Layer layer) { return object.get_layer() == GetLayerNumber(layer); }
inline bool IsDebris(const SceneObject& object) {
    return IsOnLayer(object, Layer::Debris) || IsOnLayer(object, Layer::Scraps);
}

}  // namespace brawl
