#pragma once
#include <map>
#include <optional>

#include "game/editor/level/PlacedObjects.h"

namespace brawl {

namespace LevelEditor {

/// Objects that were removed from the level, with everything that is needed to put them back.
struct RemovedObjects {
    struct Entry {
        std::shared_ptr<LevelObject> object;
        std::shared_ptr<WeaponObject> weapon;  // used instead of `object` for weapons
        size_t index;                          ///< index in the list of objects or weapons
    };
    std::vector<Entry> entries;  ///< in the order in which they were removed
    /// True if the entries contain all objects of the level. The other fields are only used in this case.
    bool isAll = false;
    std::vector<Vector3> spawns, npcs;  ///< positions of the markers
    std::map<std::string, int> limits;  ///< maximum number of objects with the same name
    CustomLevel unknown;                ///< objects of the loaded file that the catalogue doesn't contain
};

}  // namespace LevelEditor

/// The undo history of the level editor. Each command stores the old and new values of a change. `Undo` reverses the
/// last change and deletes its command, so there is no redo.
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
        kExecuteAll,  ///< executes all commands again
        kOther        ///< changes no object. The undo action restores the old state, for example the landscape
    };
    enum class ObjectType { kPlayer, kObject, kWeapon, kNpc };

    struct SCRIPT OperationCommand {
        /// If `extendInfo` or `next_extendInfo` is null, the command gets settings whose values are all 0.
        OperationCommand(OperationCommandType operation_command_type = {}, ObjectType object_type = {},
                         int hash_code = 0, const std::string& objectName = {}, Vector3 scale = {},
                         Vector3 position = {}, Quaternion rotation = {0, 0, 0, 0},
                         std::shared_ptr<LevelEditor::SaveableLevelObjectEx> extendInfo = {}, Vector3 next_scale = {},
                         Vector3 next_position = {}, Quaternion next_rotation = {0, 0, 0, 0},
                         std::shared_ptr<LevelEditor::SaveableLevelObjectEx> next_extendInfo = {});

        SCRIPT OperationCommandType operation_command_type;
        SCRIPT std::string objectName;
        SCRIPT Vector3 scale, position;
        SCRIPT Quaternion rotation;
        SCRIPT std::shared_ptr<LevelEditor::SaveableLevelObjectEx> extendInfo;
        SCRIPT int hash_code;
        SCRIPT ObjectType object_type;
        SCRIPT Vector3 next_scale, next_position;
        SCRIPT Quaternion next_rotation;
        SCRIPT std::shared_ptr<LevelEditor::SaveableLevelObjectEx> next_extendInfo;

        std::shared_ptr<LevelEditor::RemovedObjects> removed;  ///< the objects that this command has removed
        std::optional<Vector3> angles, next_angles;            ///< rotation in degrees, as in the level file
        Callback<> undoAction;                                 ///< is called after the command was undone
    };

    SCRIPT static Ref<LevelOperationHandler> get_Instance();
    SCRIPT bool get_Delete_flag();
    SCRIPT void set_Delete_flag(bool to);  ///< true: clicks delete objects

    void Created() override;
    /// Records a change that has already been made.
    SCRIPT void AddCommand(OperationCommand command);
    /// Sets a function that is called after the newest command was undone.
    SCRIPT void SetUndoAction(Callback<> action);
    SCRIPT void ClearCommand();  ///< deletes all commands
    /// Makes the change that a command describes. If `no_record` is false, and objects are added or removed, also
    /// records the change in the history.
    SCRIPT void Execute(OperationCommand operation_command, bool no_record);
    SCRIPT void ExecuteAll();
    SCRIPT void Undo();
    SCRIPT int get_CommandCount();
    /// Returns whether the last command placed a mirror image. The command before it has placed the original object,
    /// and players expect to undo both together.
    SCRIPT bool get_IsLastCommandMirrorImage();

private:
    void Add(const OperationCommand& command, bool no_record);
    void Remove(const OperationCommand& command, bool no_record);
    void Move(const OperationCommand& command);

    static Ref<LevelOperationHandler> instance;
    std::vector<OperationCommand> command_stack;
    bool delete_flag = false;
};

}  // namespace brawl
