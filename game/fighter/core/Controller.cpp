/*
 * Turns commands from players, the AI, Lua scripts and the network into calls of the fighter's
 * components. Created looks these components up, and most commands then use them without a check,
 * so it has to run first. Running left or right and jumping also leave a value in m_MovementState;
 * get_MovementState hands it out, and SetNewMovementType replays such a value on a remote fighter.
 * Jumps and blocks depend on the timers in CharacterInformation.
 */
#include "game/fighter/core/Controller.h"

#include "engine/console/Log.h"
#include "engine/input/Input.h"
#include "engine/physics/Rigidbody.h"
#include "engine/render/Camera.h"
#include "engine/render/ParticleSystem.h"
#include "game/arena/weapons/Weapon.h"
#include "game/fighter/body/Animations.h"
#include "game/fighter/body/BodyMarkers.h"
#include "game/fighter/body/HealthHandler.h"
#include "game/fighter/body/Movement.h"
#include "game/fighter/body/RigidbodySettings.h"
#include "game/fighter/body/Rotation.h"
#include "game/fighter/body/Standing.h"
#include "game/fighter/combat/BlockHandler.h"
#include "game/fighter/combat/Fighting.h"
#include "game/fighter/combat/GrabHandler.h"
#include "game/fighter/core/CharacterActions.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/opponents/AI.h"
#include "game/framework/boot/CharacterEvents.h"
#include "game/framework/boot/EventComponent.h"
#include "game/framework/boot/GameEntry.h"
#include "game/framework/util/Layer.h"
#include "game/framework/util/ObjectExtensions.h"
#include "game/match/flow/GameManager.h"
#include "game/match/menus/LoadingScreenManager.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"
#include "game/netplay/fighters/NetworkPlayer.h"
#include "game/netplay/wire/CCly2SvoConnMgr.h"

namespace brawl {

Ref<Controller> Controller::instance;
bool Controller::allowMouse = true;

/// Converts a stick position into a direction in the game world, where y is up and -z is right.
static Vector3 StickToWorld(Vector2 stick) { return {0, stick.y, -stick.x}; }

void Controller::Created() {
    // Each new controller replaces the previous one here, even if it is inactive. An inactive
    // controller stops after this step, and its component references stay empty.
    instance = this;
    if (inactive) return;
    rotation = GetComponent<Rotation>();
    movement = GetComponent<Movement>();
    animation = GetComponent<Animations>();
    info = GetComponent<CharacterInformation>();
    fighting = GetComponent<Fighting>();
    blockHandler = GetComponent<BlockHandler>();
    grabHandler = GetComponent<GrabHandler>();

    const Ref<SceneObject>& self = get_object();
    // The aim markers are children of the objects that turn. Aiming therefore rotates the parent,
    // and the marker swings around it.
    auto parentOf = [](const Ref<SceneObject>& part) { return part ? part->get_parent() : nullptr; };
    aimer = parentOf(FindPart<AimTarget>(self));
    helpAimer = parentOf(FindPart<AimTargetHelper>(self));
    jumpPart = FindOn<ParticleSystem, JumpParticle>(self);
    torso = FindPart<brawl::Torso>(self);
    hip = FindPart<brawl::Hip>(self);

    if (isAI)
        HandOverToAI();
    else
        RegisterKillCounterCallbacks();
}

// --- Identity and parts

std::shared_ptr<CharacterActions> Controller::get_PlayerActions() { return mPlayerActions; }
Ref<SceneObject> Controller::get_Aimer() { return aimer; }
Ref<SceneObject> Controller::GetAimer() { return aimer; }
Ref<SceneObject> Controller::get_Torso() { return torso; }
Ref<SceneObject> Controller::get_Hip() { return hip; }
bool Controller::get_HasControl() { return mHasControl; }
void Controller::set_HasControl(bool to) { mHasControl = to; }
// Offline, every fighter counts as local, whether or not it has control.
bool Controller::IsLocalFighter() { return mHasControl || !MatchmakingHandler::get_IsNetworkMatch(); }

// Reading the state also clears it, so each command is reported at most once. The state holds only
// the latest command: if the fighter runs and then jumps before the next call, only the jump is
// reported.
uint8_t Controller::get_MovementState() {
    return static_cast<uint8_t>(std::exchange(m_MovementState, MovementStateEnum::None));
}

Vector2 Controller::get_LookRotation() { return mLookRotation; }

std::vector<Ref<Rigidbody>> Controller::get_Rigidbodies() {
    // The bodies are collected once and searched again only when the list is empty. A body that is
    // added later is missing until then.
    if (m_Rigibodys.empty()) m_Rigibodys = GetComponentsInChildren<Rigidbody>();
    std::erase_if(m_Rigibodys, [](const Ref<Rigidbody>& body) { return !body; });  // for example a destroyed weapon
    return m_Rigibodys;
}

Ref<NetworkPlayer> Controller::get_NetworkPlayer() {
    if (!m_NetworkPlayer) m_NetworkPlayer = GetComponent<NetworkPlayer>();
    return m_NetworkPlayer;
}
Ref<HealthHandler> Controller::get_HeaderHandler() {
    if (!m_healthHandler) m_healthHandler = get_object()->get_root()->GetComponent<HealthHandler>();
    return m_healthHandler;
}

bool Controller::GetLookDirection() { return rotation->lookingRight; }
// Without player actions, the result is 1 for x and 0 for y, and not a centered stick.
float Controller::GetPlayerActionsMovementX() { return mPlayerActions ? mPlayerActions->Movement->get_X() : 1; }
float Controller::GetPlayerActionsMovementY() { return mPlayerActions ? mPlayerActions->Movement->get_Y() : 0; }

// --- Control by a player or by the AI

void Controller::HandOverToAI() {
    // Only the host, or the device in an offline game, runs the AI. Elsewhere the AI component is
    // switched off, so that two devices don't steer the same fighter.
    mHasControl = MultiplayerManager::IsHostOrOffline();
    if (Ref<AI> ai = GetComponent<AI>()) ai->set_enabled(mHasControl);
    // From here on, this is the host of an online match, which also has to take over the fighter's
    // network component.
    if (!mHasControl || !MatchmakingHandler::get_IsNetworkMatch()) return;
    get_NetworkPlayer()->TakeLocalControl();
    get_NetworkPlayer()->SetActive(true);
}

// The fighter needs a Standing component. The actions may be null; the methods that read them
// check this.
void Controller::TakeLocalControl(std::shared_ptr<CharacterActions> actions) {
    mHasControl = true;
    GetComponent<Standing>()->TakeLocalControl();
    mPlayerActions = actions;
}

void Controller::AssignNewDevice(std::shared_ptr<engine::Gamepad> inputDevice, bool keyBoard) {
    // The whole set is replaced, so a stick position that was written into the old one is lost.
    mPlayerActions = keyBoard ? CharacterActions::CreateWithKeyBoardMouseBindings()
                              : CharacterActions::CreateWithControllerBindings();
    mPlayerActions->set_device(inputDevice);
}

void Controller::SetCollision(bool enabled) {
    if (inactive) return;
    Layer layer = !enabled ? Layer::Untouchable : isAI ? Layer::Horde : GetPlayerLayer(playerID);
    // A lambda can't refer to itself by name, so it receives itself as an argument to visit the
    // children.
    auto setLayer = [&](auto& recurse, SceneObject& object) -> void {
        // These objects keep their layer, but their children are still visited and can change
        // theirs.
        bool keepsLayer = object.GetComponent<Walkable>() || IsOnLayer(object, Layer::Attachment) ||
                          IsOnLayer(object, Layer::LooseWeapons) || IsOnLayer(object, Layer::HeldWeapons);
        if (!keepsLayer) object.set_layer(GetLayerNumber(layer));
        for (const Ref<SceneObject>& child : object.get_children()) recurse(recurse, *child);
    };
    setLayer(setLayer, *get_object()->get_root());
    // The weapon is handled last. When collision is switched on again, the weapon is still on the
    // untouchable layer, which setLayer doesn't spare, so a weapon below the root would otherwise
    // end up on the fighter's own layer.
    if (fighting->weapon)
        VentrelExtension::SetLayerRecursively(fighting->weapon->get_object(),
                                              GetLayerNumber(enabled ? Layer::HeldWeapons : Layer::Untouchable));
}

/// Disconnects a player from an online match after two minutes of fighting without input, so that the others don't have
/// to play with an idle fighter. Any key counts as input, for example while the player writes a chat message. The host
/// is never disconnected, because that would end the match for everybody.
void Controller::LateUpdate() {
    constexpr float m_KickTime = 120;
    // Fighters that are controlled elsewhere are skipped, since their lack of local input says
    // nothing about their players.
    if (MultiplayerManager::IsHostOrOffline() || !mHasControl || !mPlayerActions) return;
    // Unscaled time keeps slow motion from stretching the limit. Outside of a fight the counter
    // pauses but isn't reset: 100 idle seconds in one fight and 20 in the next one reach the
    // limit.
    if (mPlayerActions->get_isUsed() || engine::Input::get_anyHeld())
        m_KickCounter = 0;
    else if (GameManager::inFight)
        m_KickCounter += Time::get_unscaledDeltaTime();
    if (m_KickCounter < m_KickTime) return;
    // Without this reset, the disconnection would start again in the next frame.
    m_KickCounter = 0;
    if (Ref<LoadingScreenManager> screen = LoadingScreenManager::get_Instance())
        screen->LoadThenFail(ConnectionErrorType::Kicked, "");
    Network::CCly2SvoConnMgr::GetInstance().ShutDownSvo();
}

// --- Running and flying

void Controller::Run() {
    animation->Run();
    // In this class, only CancelActions sets this back to 0.
    info->paceState = 1;
}

void Controller::SetStickPosition(float x, float y) {
    // The position is written into the player's own action, so code that reads Movement, such as
    // UserAim, sees it like real stick input.
    if (mPlayerActions) mPlayerActions->Movement->set_Value({x, y});
}

// The direction is along the z axis, so negative values mean right. A direction of 0 counts as
// left.
void Controller::Move(float direction) {
    SetLookDirection(direction < 0);
    m_MovementState = direction < 0 ? MovementStateEnum::Right : MovementStateEnum::Left;
    movement->Move(direction);
    Run();
}

void Controller::Left() {
    SetLookDirection(false);
    m_MovementState = MovementStateEnum::Left;
    movement->MoveLeft();
    Run();
}

void Controller::Right() {
    SetLookDirection(true);
    m_MovementState = MovementStateEnum::Right;
    movement->MoveRight();
    Run();
}

void Controller::LeftForLua(float deltaX, float deltaY) {
    m_MovementState = MovementStateEnum::Left;
    // Even a small drag gives a clear push: a deltaX of minus half of deltaBound gives -0.5, but
    // minus a tenth of it gives -0.3 and not -0.1. The vertical position is set to 0.
    SetStickPosition(Clamp(deltaX / static_cast<float>(deltaBound), -1, -0.3f), 0);
    SetLookDirection(false);
    movement->MoveLeftForLua(deltaX, deltaY);
    Run();
}

void Controller::RightForLua(float deltaX, float deltaY) {
    m_MovementState = MovementStateEnum::Right;
    SetStickPosition(Clamp(deltaX / static_cast<float>(deltaBound), 0.3f, 1), 0);
    SetLookDirection(true);
    movement->MoveRightForLua(deltaX, deltaY);
    Run();
}

// Leaves m_MovementState as it is, so get_MovementState doesn't report this command.
void Controller::DownForLua(float deltaX, float deltaY) {
    SetLookDirection(true);
    movement->MoveDownForLua(deltaX, deltaY);
    Run();
}

void Controller::Down() {}

void Controller::Fly(Vector3 flyDirection, float speed) {
    SetLookDirection(flyDirection.z < 0);
    movement->Fly(flyDirection * speed);
    Run();
}

void Controller::FlyForLua(float x, float y, float speed) {
    SetLookDirection(x > 0);
    // The direction is normalized, so the length of (x, y) has no effect on the speed. A caller
    // passes NaN to get the default flySpeed.
    movement->Fly(StickToWorld({x, y}).get_normalized() * (std::isnan(speed) ? flySpeed : speed));
    Run();
}

// --- Jumping

/// Returns whether the fighter can jump now, and counts the jump. The first jump starts from the ground, from a wall,
/// or from a fixed object that the fighter holds. For further jumps in the air, "isAirJump" is set to true.
bool Controller::TryStartJump(bool& isAirJump) {
    // The limit of 0.2 seconds still allows a first jump shortly after the fighter has left the
    // ground or the wall.
    bool touchesSomething =
        info->sinceGrounded < 0.2f || info->sinceWall < 0.2f || grabHandler->isHoldingSomethingAnchored;
    isAirJump = !(touchesSomething && info->sinceFallen > 0 && info->sinceJumped > 0.3f);
    if (!isAirJump) {
        info->canMultiJump = true;
        info->jumpedTimes = 1;
        return true;
    }
    // CheckIfGrounded clears canMultiJump on the ground and only a first jump sets it. A fighter
    // that walks off an edge and waits too long therefore can't jump in the air.
    if (forbitMultiPhaseJump || info->sinceJumped < twoPhaseJumpSpanSec || !info->canMultiJump) return false;
    // With a maximum of 3, the second jump raises jumpedTimes to 2 and allows another one; the
    // third raises it to 3 and ends the series. The comparison comes after the count, so a second
    // jump is possible even with a maximum of 1.
    info->canMultiJump = ++info->jumpedTimes < info->maxMultiJumpTimes;
    return true;
}

void Controller::Jump() {
    bool isAirJump = false;
    if (!TryStartJump(isAirJump)) return;
    // This must be decided before the timers are overwritten below.
    bool fromGround = info->isGrounded ||
                      info->sinceWall > info->sinceGrounded;  // in a corner, the ground takes precedence over the wall
    if (fromGround) info->wallNormal = Vector3::zero;
    // The grab may end only now, because TryStartJump accepts a held anchored object as a place to
    // jump from.
    if (grabHandler->isHoldingSomething) grabHandler->EndGrab();
    // A value of 1 lies beyond the 0.2 seconds in TryStartJump, so the contact that was just used
    // can't start another first jump. Resetting sinceJumped makes CheckIfGrounded ignore the
    // ground for a moment.
    info->sinceGrounded = 1;
    info->sinceWall = 1;
    info->sinceJumped = 0;
    bool fromWall = movement->Jump(isAirJump);
    m_MovementState = fromWall ? MovementStateEnum::WallJump : MovementStateEnum::GroundJump;
    if (!jumpPart) return;
    jumpPart->Play();
    jumpPart->get_object()->set_position(torso->get_position());
}

// --- Fighting

void Controller::Attack() {
    if (fighting) fighting->Attack(false);
}

void Controller::StartBlock() {
    // Blocking needs empty hands and a fighter that has got up again after a fall.
    if (!fighting->weapon && info->sinceFallen > 0) blockHandler->StartBlock();
}

void Controller::EndBlock() { blockHandler->EndBlock(); }
void Controller::Throw() { fighting->ThrowWeapon(false); }
void Controller::ActivateEnergy(bool active) { fighting->ActivateWeapon(active); }

// Ends whatever the fighter is doing and puts grab strength, pace and the extra drag of its body
// parts back to their neutral values.
void Controller::CancelActions() {
    EndBlock();
    fighting->CancelAttacks();
    grabHandler->DetachFromEverything();
    grabHandler->grabStrength = 1;
    info->paceState = 0;
    for (const Ref<DragHandler>& part : GetComponentsInChildren<DragHandler>()) part->extraDrag = 0;
}

// --- Aiming

/// Returns whether the fighter holds a heavy weapon, which turns slowly.
bool Controller::HasSlowlyTurningWeapon() {
    // Empty hands and weapons above this speed follow the stick at once.
    return fighting->weapon && fighting->weapon->gradualRotationSpeed <= 10000;
}

void Controller::AimImmediately(Vector2 stickPosition) {
    aimer->set_rotation(Quaternion::LookRotation(StickToWorld(stickPosition)));
}

void Controller::AimGradually(Vector2 stickPosition) {
    // The helper turns to the target at once and serves as a reference for the slower aimer.
    // Callers must make sure that there is a weapon, because its speed is read below.
    helpAimer->set_rotation(Quaternion::LookRotation(StickToWorld(stickPosition)));
    // Seen from the aimer, the height of the helper's child tells on which side the target lies,
    // and so the sign of the turn.
    float targetHeight = aimer->InverseTransformPoint(helpAimer->GetChild(0)->get_position()).y;
    // The angle to the target direction. If the weapon turned by more than this, it would tremble around its target.
    float remainingAngle = Angle(aimer->get_forward(), helpAimer->get_forward());
    // At a speed of 600 and a frame of 0.02 seconds, the step is at most 12 degrees; with 5
    // degrees left, it is 5.
    float angle = std::min(fighting->weapon->gradualRotationSpeed * Time::get_deltaTime(), remainingAngle);
    aimer->Rotate({targetHeight > 0 ? -angle : angle, 0, 0});
}

void Controller::RestrictAimTo2D() {
    Vector3 forward = aimer->get_forward();
    // Dropping x keeps the aim in the plane of the game. The look rotation stores y and z in the
    // order that SetNewLookRotation expects.
    aimer->set_rotation(Quaternion::LookRotation({0, forward.y, forward.z}));
    mLookRotation = {forward.y, forward.z};
}

void Controller::UserAim() {
    if (!mPlayerActions) return;
    constexpr float kSmallestPush = 0.2f;  // worn sticks don't return to their center exactly
    Vector2 aim = mPlayerActions->Aiming->get_Value(), move = mPlayerActions->Movement->get_Value();
    // On a gamepad, the aim follows the movement stick while the aiming stick rests: with aiming
    // at 0.1 and movement at 0.5, movement decides. With keyboard and mouse, small aim values
    // count too, and movement never steers the aim.
    if (aim.get_magnitude() > kSmallestPush || mPlayerActions->get_InputType() == InputType::Keyboard) {
        if (HasSlowlyTurningWeapon())
            AimGradually(aim);
        else if (aim != Vector2())
            AimImmediately(aim);
    } else if (move.get_magnitude() > kSmallestPush) {
        if (HasSlowlyTurningWeapon())
            AimGradually(move);
        else
            AimImmediately(move);
    }
    RestrictAimTo2D();
}

void Controller::UserAimForLua(float deltaX, float deltaY, bool isMoving) {
    Vector3 targetDirection = StickToWorld({deltaX, deltaY}).get_normalized();
    if (fighting->weapon && targetDirection != Vector3::zero) {
        // The absolute value keeps the limits of the clamp in order even if the scale is negative.
        // With a limit of 10 degrees, a target at -35 degrees gives a turn of -10.
        float maxAngle = std::abs(fighting->weapon->GetGradualRotationSpeedScale() *
                                  fighting->weapon->gradualRotationSpeed * Time::get_deltaTime());
        Vector3 currentDirection = aimer->get_forward();
        float angle = Clamp(SignedAngle(currentDirection, targetDirection, Vector3::right), -maxAngle,
                            maxAngle);  // turn around the x axis only
        aimer->set_rotation(Quaternion::LookRotation(Quaternion::AngleAxis(angle, Vector3::right) * currentDirection));
    } else if (!fighting->weapon && (isMoving || targetDirection != Vector3::zero)) {
        aimer->set_rotation(Quaternion::LookRotation(targetDirection));
    }
    RestrictAimTo2D();
    // The helper takes over the final direction, so that both aimers agree after this call.
    helpAimer->set_rotation(aimer->get_rotation());
}

void Controller::SetLookDirection(bool looking_right) {
    // The event is fired only on a real change, although the movement commands call this again and
    // again while the fighter runs.
    if (rotation->lookingRight == looking_right) return;
    rotation->lookingRight = looking_right;
    if (!GameEntry::Event) return;
    auto event = ReferencePool::Acquire<GameRuntime::CharacterForwardChangeEventArgs>();
    event->Fill(looking_right);
    GameEntry::Event->Fire(this, event);
}

void Controller::RotateTowardsMouse(Ref<SceneObject> trans) {
    Ref<Camera> camera = Camera::get_main();
    // The switch is static, so it applies to all fighters at once.
    if (!allowMouse || !camera) return;
    Vector2 screenPosition = engine::Input::get_mousePosition();
    Vector3 worldPosition = camera->ScreenToWorldPoint({screenPosition.x, screenPosition.y, 0});
    trans->set_rotation(Quaternion::LookRotation(Vector3(0, worldPosition.y, worldPosition.z) - trans->get_position()));
}

void Controller::ShowHeadArrow(bool b) {
    // The arrow is found by its path, so renaming one of these objects in the scene would silently
    // disable this method.
    if (Ref<SceneObject> arrow = get_object()->Find("line_renderers/head/jiantou")) arrow->SetActive(b);
}

// --- Movement of a remote fighter, received from the device that controls it

bool Controller::HasFlag(MovementStateEnum state, MovementStateEnum flag) {
    // All bits of the flag must be set. A flag of None would match every state, so None has to be
    // tested separately, as ApplyMovementState does.
    return (static_cast<int>(state) & static_cast<int>(flag)) == static_cast<int>(flag);
}

void Controller::SetNewMovementType(uint8_t movementType) {
    m_MovementState = static_cast<MovementStateEnum>(movementType);
    ApplyMovementState();
}

void Controller::ApplyMovementState() {
    MovementStateEnum state = m_MovementState;  // a copy, because the commands below change m_MovementState
    if (state == MovementStateEnum::None) return;
    // Both kinds of jump lead to the same call. Jump decides from this fighter's own timers
    // whether it may jump at all, and movement determines whether it is a wall jump.
    if (HasFlag(state, MovementStateEnum::WallJump)) Jump();
    if (HasFlag(state, MovementStateEnum::GroundJump)) Jump();
    if (HasFlag(state, MovementStateEnum::Left)) LeftForLua(-1, 0);
    if (HasFlag(state, MovementStateEnum::Right)) RightForLua(1, 0);
}

// The two values are the y and z of the direction, as RestrictAimTo2D stores them, and not a stick
// position.
void Controller::SetNewLookRotation(Vector2 rot) { aimer->set_rotation(Quaternion::LookRotation({0, rot.x, rot.y})); }

void Controller::OnDisabled() {}

}  // namespace brawl
