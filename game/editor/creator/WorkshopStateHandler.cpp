#include "game/editor/creator/WorkshopStateHandler.h"

#include "engine/console/Log.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/creator/LevelEditorInputManager.h"
#include "game/editor/files/WorkshopMapsLoader.h"
#include "game/editor/level/LevelManager.h"
#include "game/editor/level/WorkshopLevelManager.h"
#include "game/framework/lua/CSCallback.h"

namespace brawl::LevelEditor {

using engine::Log;

static bool mIsPlaytestMode = false;
static std::shared_ptr<CustomLevel> testedLevel;       // the level that is being tested
static std::shared_ptr<RemovedObjects> editedObjects;  // objects to restore after the test

bool WorkshopStateHandler::get_IsPlayTestingMode() { return mIsPlaytestMode; }

void WorkshopStateHandler::StartPlayMode() {
    if (mIsPlaytestMode || !LevelManager::get_Instance()) return;
    Log::Info("Entering Playmode!");
    mIsPlaytestMode = true;
    CSCallback::CallIfDefined("OnEditorEnter");
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) creator->OnPlayTestStarted();
    LevelEditorInputManager::SetNewInputState(false, false);
    testedLevel = LevelManager::get_Instance()->CreateCurrentLevelData();
    editedObjects = LevelManager::get_Instance()->TakeLevelSnapshot();
    WorkshopMapsLoader::get_Instance()->SaveTempLevel("temp");  // a backup, in case the game crashes
    RePlay(1);
}

void WorkshopStateHandler::RePlay(int spawnPointNumber) {
    if (!testedLevel) return;
    LevelManager::get_Instance()->ClearLevel(false, true);
    // Setting the level also creates the landscape of the editor again. Its moving clouds are then exactly behind those
    // of the map, and not beside them.
    WorkshopLevelManager::SetNewLoadedLevel(testedLevel);
    WorkshopLevelManager::InitCurrentLoadedLevel(true, spawnPointNumber);
}

void WorkshopStateHandler::ExitPlayMode() {
    if (!mIsPlaytestMode) return;
    Log::Info("Exiting Playmode!");
    LevelManager& level = *LevelManager::get_Instance();
    WorkshopMapsLoader::get_Instance()->DeleteTempLevel("temp");
    if (editedObjects) {  // null if the test failed before it changed the level
        level.ClearLevel(false, true);
        level.Restore(*editedObjects);
    }
    LevelEditorInputManager::SetNewInputState(true, true);
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) creator->OnPlayTestEnded();
    CSCallback::CallIfDefined("OnEditorExit");
    Reset();
}

void WorkshopStateHandler::Reset() {
    mIsPlaytestMode = false;
    testedLevel = nullptr;
    editedObjects = nullptr;
}

}  // namespace brawl::LevelEditor
