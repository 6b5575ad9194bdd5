/*
 * Keeps a stack of changes to the level and undoes the latest one. A command stores old and new
 * values and identifies its object by hash code, not by pointer, so it still works after the
 * object was removed and created again. Undo takes the last command off the stack, turns it into
 * its inverse and passes it to Execute, which applies it through LevelManager. `no_record` is set
 * for this, so that undoing doesn't add to the history.
 */
#include "game/editor/level/LevelOperationHandler.h"

#include "game/editor/creator/LevelCreator.h"
#include "game/editor/level/EditObjects.h"
#include "game/editor/level/LevelManager.h"

namespace brawl {

using namespace LevelEditor;
using Command = LevelOperationHandler::OperationCommand;
using Type = LevelOperationHandler::OperationCommandType;

using Settings = std::shared_ptr<SaveableLevelObjectEx>;

// Missing settings become an empty object, so both pointers are non-null, also after Undo has
// swapped them.
Command::OperationCommand(Type operation_command_type, ObjectType object_type, int hash_code,
                          const std::string& objectName, Vector3 scale, Vector3 position, Quaternion rotation,
                          Settings extendInfo, Vector3 next_scale, Vector3 next_position, Quaternion next_rotation,
                          Settings next_extendInfo)
    : operation_command_type(operation_command_type),
      objectName(objectName),
      scale(scale),
      position(position),
      rotation(rotation),
      extendInfo(extendInfo ? extendInfo : std::make_shared<SaveableLevelObjectEx>()),
      hash_code(hash_code),
      object_type(object_type),
      next_scale(next_scale),
      next_position(next_position),
      next_rotation(next_rotation),
      next_extendInfo(next_extendInfo ? next_extendInfo : std::make_shared<SaveableLevelObjectEx>()) {}

Ref<LevelOperationHandler> LevelOperationHandler::instance;

Ref<LevelOperationHandler> LevelOperationHandler::get_Instance() { return instance; }
void LevelOperationHandler::Created() { instance = this; }
bool LevelOperationHandler::get_Delete_flag() { return delete_flag; }
void LevelOperationHandler::set_Delete_flag(bool to) { delete_flag = to; }

void LevelOperationHandler::AddCommand(Command command) { command_stack.push_back(std::move(command)); }
void LevelOperationHandler::ClearCommand() { command_stack.clear(); }
int LevelOperationHandler::get_CommandCount() { return static_cast<int>(command_stack.size()); }

void LevelOperationHandler::SetUndoAction(Callback<> action) {
    // Applies to the latest command, so this must be called directly after adding it. If the stack
    // is empty, the action is dropped.
    if (!command_stack.empty()) command_stack.back().undoAction = std::move(action);
}

bool LevelOperationHandler::get_IsLastCommandMirrorImage() {
    if (command_stack.empty() || command_stack.back().operation_command_type != Type::kAddObject) return false;
    int hashCode = command_stack.back().hash_code;
    auto object = LevelManager::get_Instance()->GetLevelObjectByHashCode(hashCode);
    auto weapon = LevelManager::get_Instance()->GetWeaponObjectByHashCode(hashCode);
    return (object && object->HasMirrorObject()) || (weapon && weapon->HasMirrorObject());
}

// --- Executing commands

void LevelOperationHandler::Add(const Command& command, bool no_record) {
    LevelManager& level = *LevelManager::get_Instance();
    // A command with a snapshot is left to Restore. Otherwise, a new object is built from the
    // values in the command, without a mirror partner.
    if (command.removed) return level.Restore(*command.removed);
    if (command.object_type == ObjectType::kWeapon) {
        SaveableWeaponObject record;
        record.SetPosition(command.position);
        record.weapon_name = command.objectName;
        auto weapon = level.MakeWeapon(record, nullptr);
        if (!weapon) return;
        // The new weapon must take over the old hash code, because earlier commands on the stack
        // look for it by that number.
        weapon->HashCode = command.hash_code;
        level.AddNewPlacedLevelWeaponObject(weapon, no_record);
    } else if (command.object_type == ObjectType::kObject) {
        SaveableLevelObject record;
        record.SetPosition(command.position);
        record.SetEulerAngles(command.rotation.get_eulerAngles());
        record.SetLocalScale(command.scale);
        record.ObjectID = command.objectName;
        if (LevelObject::IsGround(command.objectName)) record.PropsSeed = LevelCreator::GenerateNewSeed();
        auto object = level.MakeObject(record, nullptr);
        if (!object) return;
        object->HashCode = command.hash_code;
        level.AddNewPlacedLevelObject(object, true, no_record);
    }
}

void LevelOperationHandler::Remove(const Command& command, bool no_record) {
    LevelManager& level = *LevelManager::get_Instance();
    auto remove = [&](int hashCode) {
        auto object = level.GetLevelObjectByHashCode(hashCode);
        auto weapon = object ? nullptr : level.GetWeaponObjectByHashCode(hashCode);
        if (object || weapon)
            level.RemovePlacedLevelObject(object ? object->VisibleObject : weapon->VisibleObject, no_record);
    };
    // Without a snapshot, there is one object to remove. With one, an entry must hold an object or
    // a weapon. Hash codes that aren't in the level are skipped.
    if (!command.removed) return remove(command.hash_code);
    for (const RemovedObjects::Entry& entry : command.removed->entries)
        remove(entry.object ? entry.object->HashCode : entry.weapon->HashCode);
}

void LevelOperationHandler::Move(const Command& command) {
    LevelManager& level = *LevelManager::get_Instance();
    Ref<SceneObject> moved;
    if (command.object_type == ObjectType::kPlayer) moved = level.GetLevelPlayerByHashCode(command.hash_code);
    if (command.object_type == ObjectType::kNpc) moved = level.GetLevelNpcByHashCode(command.hash_code);
    if (command.object_type == ObjectType::kObject)
        if (auto object = level.GetLevelObjectByHashCode(command.hash_code)) {
            // Objects and weapons store a position of their own besides that of the scene object.
            // Both must change, or they would disagree. Markers only have the scene object.
            object->SetPosition(command.next_position);
            moved = object->VisibleObject;
        }
    if (command.object_type == ObjectType::kWeapon)
        if (auto weapon = level.GetWeaponObjectByHashCode(command.hash_code)) {
            weapon->SetPosition(command.next_position);
            moved = weapon->VisibleObject;
        }
    if (moved) moved->set_position(command.next_position);
}

void LevelOperationHandler::Execute(Command command, bool no_record) {
    LevelManager& level = *LevelManager::get_Instance();
    // Finds objects but not weapons, so rotating, scaling and changing settings have no effect on
    // a weapon.
    auto object = level.GetLevelObjectByHashCode(command.hash_code);
    switch (command.operation_command_type) {
        case Type::kAddObject: Add(command, no_record); break;
        case Type::kRemoveObject: Remove(command, no_record); break;
        case Type::kMoveObject: Move(command); break;
        case Type::kRotateObject:
            if (!object) break;
            // Different Euler angles can describe the same rotation, such as -90° and 270°. Stored
            // angles are preferred, because converting the quaternion may return another form than
            // the one that was set.
            object->SetRotation(command.next_angles.value_or(command.next_rotation.get_eulerAngles()));
            object->VisibleObject->set_rotation(command.next_rotation);
            break;
        case Type::kScaleObject:
            if (!object) break;
            object->SetScale(command.next_scale);
            object->VisibleObject->set_localScale(object->GetRecord().GetPositiveScale());
            break;
        case Type::kClear: level.ClearLevel(true, no_record); break;
        case Type::kChangeEditExtendInfo:
            if (!object) break;
            if (Ref<EditObjectManager> behaviours = object->VisibleObject->GetComponent<EditObjectManager>()) {
                object->ExtendInfo = command.next_extendInfo;
                behaviours->SetInfo(command.next_extendInfo);
            }
            break;
        case Type::kExecuteAll: ExecuteAll(); break;
        // Changes nothing in the level itself; undoing such a command still runs its `undoAction`.
        case Type::kOther: break;
    }
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) creator->GenerateSnapCornersFaces();
}

void LevelOperationHandler::ExecuteAll() {
    // Loops over a copy, because the commands call into LevelManager, and a change to the stack
    // would invalidate the iterators. Skipping kExecuteAll prevents endless recursion.
    for (const Command& command : std::vector<Command>(command_stack))
        if (command.operation_command_type != Type::kExecuteAll) Execute(command, true);
}

// --- Undo

static void SwapOldAndNewValues(Command& command) {
    // Execute applies the `next_…` values. After a move from y = 2 to y = 5, the swap makes
    // `next_position` 2, so executing the same command moves the object back.
    std::swap(command.position, command.next_position);
    std::swap(command.rotation, command.next_rotation);
    std::swap(command.angles, command.next_angles);
    std::swap(command.scale, command.next_scale);
    std::swap(command.extendInfo, command.next_extendInfo);
}

void LevelOperationHandler::Undo() {
    if (command_stack.empty()) return;
    Command command = std::move(command_stack.back());
    // Removed before anything is executed, so that replaying the stack to undo a kClear doesn't
    // clear the level again.
    command_stack.pop_back();
    Type& type = command.operation_command_type;
    // Must be set before the type changes: a kClear without a snapshot becomes kExecuteAll below
    // and has to run, while a command recorded as kExecuteAll is dropped without being run.
    bool hasInverse = type != Type::kExecuteAll;
    // Add reads `position`, not `next_position`, so adding and removing change places without a
    // swap of values. A clear with a snapshot becomes an add that restores it. Without one, the
    // remaining commands run again: after Add, Move and Clear, undoing replays Add and Move, and
    // the object ends where Move put it.
    if (type == Type::kAddObject)
        type = Type::kRemoveObject;
    else if (type == Type::kRemoveObject)
        type = Type::kAddObject;
    else if (type == Type::kClear)
        type = command.removed ? Type::kAddObject : Type::kExecuteAll;
    else
        SwapOldAndNewValues(command);
    if (hasInverse) Execute(command, true);
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) creator->DeleteSelectObject();
    command.undoAction();
}

}  // namespace brawl
