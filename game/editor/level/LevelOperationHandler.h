#pragma once
#include <map>
#include <optional>

#include "game/editor/level/PlacedObjects.h"

namespace brawl {

namespace LevelEditor {

/// What a removal took away, in its old place, so that undoing it brings the same records back.
struct RemovedThings {
    struct Thing {
        std::shared_ptr<LevelObject> object;
        std::shared_ptr<WeaponObject> weapon;  // or this
        size_t place;                          ///< in its list
    };
    std::vector<Thing> things;  ///< in the order in which they went
    // Of a clear:
    bool isAll = false;
    std::vector<Vector3> spawns, npcs;  ///< where the markers stood
    std::map<std::string, int> limits;
    CustomLevel unknown;
};

}  // namespace LevelEditor

/// The editor's history. Each command holds the values before and after; undoing one takes it off.
class SCRIPT LevelOperationHandler : public Component {
public:
    enum class OperationCommandType {
        kAddObject,
        kRemoveObject,
        kMoveObject,
        kRotateObject,
        kScaleObject,
        kClear,
        kChangeEditExtendInfo,
        kExecuteAll  ///< the whole history, from the beginning
    };
    enum class ObjectType { kPlayer, kObject, kWeapon, kNpc };

    struct SCRIPT OperationCommand {
        SCRIPT OperationCommandType operation_command_type = OperationCommandType::kAddObject;
        SCRIPT std::string objectName;
        SCRIPT Vector3 scale, position;
        SCRIPT Quaternion rotation{0, 0, 0, 0};
        SCRIPT std::shared_ptr<LevelEditor::SaveableLevelObjectEx> extendInfo;
        SCRIPT int hash_code = 0;
        SCRIPT ObjectType object_type = ObjectType::kPlayer;
        SCRIPT Vector3 next_scale, next_position;
        SCRIPT Quaternion next_rotation{0, 0, 0, 0};
        SCRIPT std::shared_ptr<LevelEditor::SaveableLevelObjectEx> next_extendInfo;

        std::shared_ptr<LevelEditor::RemovedThings> removed;
        std::optional<Vector3> angles, next_angles;  ///< of a rotation, as they are saved
    };

    SCRIPT static Ref<LevelOperationHandler> get_Instance();
    SCRIPT bool get_Delete_flag();
    SCRIPT void set_Delete_flag(bool to);  ///< clicks delete

    void Created() override;
    SCRIPT void AddCommand(OperationCommand command);
    SCRIPT void ClearCommand();
    SCRIPT void Execute(OperationCommand operation_command, bool no_record);
    SCRIPT void ExecuteAll();
    SCRIPT void Undo();
    SCRIPT int get_CommandCount();
    /// The newest command is a click on something, which a player doesn't think of undoing.
    SCRIPT bool get_ChangesNothing();
    /// The newest command places a mirror image, and the one before it its source: a player did both at once.
    SCRIPT bool get_PlacesMirrorImage();

private:
    void Add(const OperationCommand& command, bool no_record);
    void Remove(const OperationCommand& command, bool no_record);
    void Move(const OperationCommand& command);

    std::vector<OperationCommand> command_stack;
    bool delete_flag = false;
};

}  // namespace brawl
