#pragma once
#include <initializer_list>

#include "game/Engine.h"

namespace brawl {

/// The layers of scene objects. Templates name them, `"layer": "Debris"`, and scripts, `object.layer =
/// game.Layer.Debris`. Which of them touch each other stands beside them, in `Layer.cpp`: all do that aren't named
/// there.
enum class Layer {
    Default = 0,  ///< ground, crates, melons: whatever has no reason to be elsewhere
    Player1 = 8,  ///< a fighter in a player's slot, with all that belongs to it
    Player2 = 9,
    Player3 = 10,
    Player4 = 11,
    Horde = 12,             ///< opponents without a slot; they pass through each other
    Untouchable = 18,       ///< fighters on their way to the next arena; touches nothing
    Attachment = 20,        ///< hangs on a fighter and stays on this layer; loose weapons don't float above it
    HeldWeapons = 21,       ///< in hand: punches strike them away, shots fly past
    StuckBlades = 22,       ///< thrown, and now part of the wall
    OffScreen = 24,         ///< below the picture; fighters pass through
    Debris = 26,            ///< solid, but no ground to jump from, and nothing to grab, strike or pierce
    Scraps = 27,            ///< the same
    LooseWeapons = 29,      ///< lie about and touch everybody
    dontShowInEditor = 30,  ///< what is selected in the level editor, drawn with a line around it
};

/// The number that the engine knows a layer by.
constexpr int NumberOf(Layer layer) { return static_cast<int>(layer); }
constexpr Layer LayerOfPlayer(int playerID) { return static_cast<Layer>(NumberOf(Layer::Player1) + playerID); }
/// For questions to `Physics`, which take one bit for each layer.
constexpr int MaskOf(std::initializer_list<Layer> layers) {
    unsigned mask = 0;
    for (Layer layer : layers) mask |= 1u << NumberOf(layer);
    return static_cast<int>(mask);
}
constexpr int AllLayersBut(std::initializer_list<Layer> layers) { return ~MaskOf(layers); }

inline bool IsOn(const SceneObject& object, Layer layer) { return object.get_layer() == NumberOf(layer); }
inline bool IsDebris(const SceneObject& object) { return IsOn(object, Layer::Debris) || IsOn(object, Layer::Scraps); }

}  // namespace brawl
