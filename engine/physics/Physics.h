#pragma once
#include <functional>
#include <vector>

#include "engine/physics/Collider.h"
#include "engine/physics/Rigidbody.h"

namespace brawl::engine {

/// What a ray, a flying disc or an overlap found.
struct SCRIPT Hit {
    SCRIPT Ref<Collider> collider;
    SCRIPT Ref<Rigidbody> rigidbody;  ///< empty for fixed ground
    /// On the collider's surface. Overlaps give the point nearest to their middle.
    SCRIPT Vector3 point;
    SCRIPT Vector3 normal;  ///< out of the surface; zero when the middle of an overlap lies inside
    SCRIPT float distance = 0;
};

/// The laws of the plane of the fight: gravity, which layers meet, and questions about what is where.
///
/// Questions see the scene as it is now, objects moved or made in this frame included. They take a mask of layers (bit
/// n = layer n), and see neither triggers nor colliders that aren't solid. Where x matters, things meet that overlap
/// along it. A direction along x, as the camera looks, finds what lies under that point, the nearest first.
class SCRIPT Physics {
public:
    static constexpr int kAllLayers = -1;
    static constexpr float kFar = 10000;

    /// One fixed step. Afterwards all contacts are told to the components, which may then make and destroy anything.
    static void Step();

    SCRIPT static Vector3 get_gravity();
    SCRIPT static void set_gravity(Vector3 to);

    /// All layers meet each other, and themselves, until told otherwise.
    SCRIPT static void SetLayersMeet(int a, int b, bool meet);
    SCRIPT static bool LayersMeet(int a, int b);

    /// The nearest thing in the way. What the ray or disc starts in doesn't count.
    SCRIPT static bool Raycast(Vector3 origin, Vector3 direction, out<Hit> hit, float length = kFar,
                               int layers = kAllLayers);
    SCRIPT static bool CircleCast(Vector3 origin, float radius, Vector3 direction, out<Hit> hit, float length = kFar,
                                  int layers = kAllLayers);
    /// All things in the way, the nearest first.
    SCRIPT static std::vector<Hit> RaycastAll(Vector3 origin, Vector3 direction, float length = kFar,
                                              int layers = kAllLayers);

    /// Each collider once, in the order of their distance.
    SCRIPT static std::vector<Hit> OverlapCircle(Vector3 center, float radius, int layers = kAllLayers);
    /// `angle` turns the box about x.
    SCRIPT static std::vector<Hit> OverlapBox(Vector3 center, Vector3 halfSize, float angle = 0,
                                              int layers = kAllLayers);
    /// What the collider takes the room of, whether it is switched on or not.
    SCRIPT static std::vector<Hit> OverlapCollider(Ref<Collider> collider, int layers = kAllLayers);

    /// Shows for one game frame what the solver has: outlines of moving (yellow), sleeping (blue) and fixed things
    /// (green), pale where one can pass through, and the joints between their bodies.
    SCRIPT static void Draw();

private:
    using Found = std::function<void(const Hit&)>;
    /// Each collider whose surroundings meet a box, with its outline in the world.
    static void Search(b2Vec2 low, b2Vec2 high, float x, float reach, int layers,
                       const std::function<void(Collider&, const Outline&)>& found);
    static void Fly(Vector3 origin, float radius, Vector3 direction, float length, int layers, const Found& found);
    static void LookAlongX(Vector3 origin, float radius, bool forward, float length, int layers, const Found& found);
    static std::vector<Hit> Overlap(const Outline& area, Vector3 center, float reach, int layers);
};

}  // namespace brawl::engine
