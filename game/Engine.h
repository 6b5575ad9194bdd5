/*
 * Brings common engine names into the game's namespace, so that game code can write `Vector3`
 * instead of `engine::Vector3`. Types from the included headers can be used directly. The classes
 * that are only declared here need their own header, such as engine/physics/Rigidbody.h, wherever
 * their members are used.
 */
#pragma once
#include "engine/physics/Contact.h"
#include "engine/scene/Component.h"
#include "engine/scene/Scene.h"
#include "engine/scene/Time.h"
#include "engine/types/Callback.h"
#include "engine/types/Curve.h"
#include "engine/types/EventList.h"
#include "engine/types/Random.h"

// Names from the engine that the whole game uses. `Log` isn't imported, because the game has its own class with this
// name.

namespace brawl::engine {
// These declarations must stand before the using-declarations below, which can only import names
// that are already known.
class AudioClip;
class AudioSource;
class BoxCollider;
class Camera;
class Collider;
class ConstantForce;
class FixedJoint;
class HingeJoint;
// Not imported below, and neither are MeshRenderer, Sprite and SpriteRenderer. Game code has to
// write `engine::Image`.
class Image;
class LineRenderer;
class Material;
class MeshRenderer;
class ParticleSystem;
class Rigidbody;
class Sprite;
class SpriteRenderer;
}  // namespace brawl::engine

namespace brawl {

using engine::Asset;
using engine::AudioClip;
using engine::AudioSource;
using engine::BoxCollider;
using engine::Callback;
using engine::CallbackList;
using engine::Camera;
using engine::Collider;
using engine::Color;
using engine::Component;
using engine::ConstantForce;
using engine::Contact;
using engine::Curve;
using engine::EndOfFrame;
using engine::FixedJoint;
using engine::HingeJoint;
using engine::LineRenderer;
using engine::Material;
using engine::NextFixedStep;
using engine::NextFrame;
using engine::Object;
using engine::ParticleSystem;
using engine::Quaternion;
using engine::Random;
using engine::RealSeconds;
using engine::Ref;
using engine::Rigidbody;
using engine::Routine;
using engine::Scene;
using engine::SceneObject;
using engine::Seconds;
using engine::Time;
using engine::Until;
using engine::Vector2;
using engine::Vector3;
using engine::Vector4;

using engine::Clamp;
using engine::Clamp01;
using engine::Lerp;

}  // namespace brawl
