/*
 * Turns the level in the editor into records, and records back into a level. Saving goes through
 * CreateCurrentLevelData, which gathers objects, weapons, NPCs, spawn points and settings;
 * CreateLevelToSave then adds the unknown records. Loading goes from PopulateLevel to
 * PopulateLoadedMap, which creates scene objects, passes them to the registered callbacks and adds
 * them to the level. Records that can't be matched to the catalogue or to an NPC marker are kept
 * in `unknownRecords`. Mirrored pairs depend on record order: CreateRecords writes the two
 * neighbours that ForEachPair reads together.
 */
#include <set>

#include "engine/canvas/Animator.h"
#include "engine/console/Log.h"
#include "engine/render/Texture.h"
#include "game/editor/creator/LevelCreator.h"
#include "game/editor/creator/MapSpace.h"
#include "game/editor/creator/ScreenshotHandler.h"
#include "game/editor/level/LevelLimits.h"
#include "game/editor/level/LevelManager.h"
#include "game/editor/level/WorkshopLevelManager.h"
#include "game/presentation/motion/CodeAnimation.h"

namespace brawl::LevelEditor {

// Saving the level in the editor, and loading it again.

using engine::Animator;
using engine::Log;

// Static like the functions that fill them, and kept between loads: a callback stays registered
// until a `Set…` function clears its list.
static CallbackList<Ref<SceneObject>, SaveableLevelObject> populateObjectActions;
static CallbackList<Ref<SceneObject>, SaveableWeaponObject> populateWeaponActions;

Ref<MapSizeHandler> LevelManager::get_MapSize() { return MapSizeHandler::get_Instance(); }

// --- Saving

/// Returns the records of all objects. If an object has a mirror image, the mirror image comes first and its original
/// directly after it, as the file format requires.
template <class Record, class T>
static std::vector<Record> CreateRecords(const std::vector<std::shared_ptr<T>>& placedObjects) {
    // `sources` holds the originals whose mirror image is also in the level. Example: for A, its
    // mirror image M and a single B, `sources` is {A}. The loop below skips A at its own place,
    // writes M with HasMirrorObject = true, then A with false, then B with false.
    std::set<const T*> listed, sources;
    for (const auto& placed : placedObjects) listed.insert(placed.get());
    for (const auto& placed : placedObjects)
        if (listed.contains(placed->MirrorObject.get())) sources.insert(placed->MirrorObject.get());
    std::vector<Record> records;
    for (const auto& placed : placedObjects) {
        if (sources.contains(placed.get())) continue;
        const auto& source = placed->MirrorObject;
        // A mirror image can still point to an original that is no longer in the level. It is then
        // saved as a single object, because ForEachPair would otherwise take the next, unrelated
        // record for its partner.
        bool isPair = source && listed.contains(source.get());
        records.push_back(placed->GetSaveableObject());
        records.back().HasMirrorObject = isPair;
        if (!isPair) continue;
        records.push_back(source->GetSaveableObject());
        records.back().HasMirrorObject = false;
    }
    return records;
}

std::vector<SaveableLevelObject> LevelManager::get_GetSaveableLevelObjects() {
    // The counter is static, so without the reset the value from an earlier call would still be
    // there when these records are made.
    LevelObject::NetworkIDSetter = 0;
    return CreateRecords<SaveableLevelObject>(m_PlacedLevelObjects);
}
std::vector<SaveableWeaponObject> LevelManager::get_GetSaveableLevelWeaponObjects() {
    return CreateRecords<SaveableWeaponObject>(m_PlacedWeaponObjects);
}

std::vector<SaveableNpcObject> LevelManager::get_GetSaveableNpcObjects() {
    std::vector<SaveableNpcObject> records;
    for (const NpcObject& npc : m_npcObjectPoints) {
        SaveableNpcObject& record = records.emplace_back();
        record.SetPosition(npc.m_object->get_position());
        record.name = npc.m_object->get_name();
    }
    return records;
}

std::vector<SerializableVector2> LevelManager::get_SpawnPoints() {
    // The result has four entries even if there are fewer markers; the rest keep their default
    // value. Markers after the fourth are left out.
    std::vector<SerializableVector2> points(4);
    for (size_t i = 0; i < points.size() && i < m_SpawnPoints.size(); ++i)
        points[i].SetPosition(m_SpawnPoints[i]->get_position());
    return points;
}

std::shared_ptr<CustomLevel> LevelManager::CreateCurrentLevelData() {
    auto level = std::make_shared<CustomLevel>();
    level->PlacedObjects = get_GetSaveableLevelObjects();
    level->PlacedWeapons = get_GetSaveableLevelWeaponObjects();
    level->NpcObjects = get_GetSaveableNpcObjects();
    level->SpawnPoints = get_SpawnPoints();
    level->Theme = m_MapSettings.Theme;
    if (Ref<MapSizeHandler> size = get_MapSize()) level->MapSize = size->mapSize;
    level->MapType = mapType;
    Log::Info("levelData.MapType ={}", mapType);
    return level;
}

std::shared_ptr<CustomLevel> LevelManager::CreateLevelToSave() {
    auto level = CreateCurrentLevelData();
    auto add = [](auto& list, const auto& more) { list.insert(list.end(), more.begin(), more.end()); };
    add(level->PlacedObjects, unknownRecords.PlacedObjects);
    add(level->PlacedWeapons, unknownRecords.PlacedWeapons);
    add(level->NpcObjects, unknownRecords.NpcObjects);
    return level;
}

int LevelManager::get_NumberOfUnknownObjects() {
    return static_cast<int>(unknownRecords.PlacedObjects.size() + unknownRecords.PlacedWeapons.size());
}

int LevelManager::get_NumberOfExcessObjects() {
    // Works on newly made records, so the objects in the editor stay as they are. Unknown objects
    // aren't counted.
    return static_cast<int>(LimitCrowdedObjects(*CreateCurrentLevelData()));
}

namespace {

/// Stops the animations of clouds and plants as long as this object exists, so that the picture of a map doesn't depend
/// on the time.
class PausedAnimations {
public:
    PausedAnimations() {
        for (const Ref<CodeAnimation>& cloud : Scene::FindAll<CodeAnimation>()) cloud->ShowWithoutAnimation();
        for (const Ref<Animator>& plant : Scene::FindAll<Animator>()) {
            if (plant->get_stateName().empty()) continue;
            // The time must be read before Play starts the state again, because the destructor
            // uses it to continue the plant where it was.
            moving.emplace_back(plant, plant->get_normalizedTime());
            plant->Play(plant->get_stateName());
        }
    }
    ~PausedAnimations() {
        for (const auto& [plant, time] : moving) plant->Play(plant->get_stateName(), 0, time);
    }

private:
    std::vector<std::pair<Ref<Animator>, float>> moving;
};

}  // namespace

std::string LevelManager::CreateLevelImage() {
    Ref<ScreenshotHandler> screenshotHandler = ScreenshotHandler::get_Instance();
    if (!screenshotHandler) return "";
    if (Ref<LevelCreator> creator = LevelCreator::get_Instance()) creator->ShowBrush(false);  // only in this frame
    // Needs a name: a temporary would be destroyed at once, and the plants would move again before
    // the screenshot. As a local variable, it lasts until the function returns.
    PausedAnimations pausedAnimations;
    Ref<engine::Texture> picture =
        screenshotHandler->CaptureScreenshot(ScreenshotHandler::kWidth, ScreenshotHandler::kHeight);
    std::string png = picture->get_picture().EncodePng();
    Scene::Destroy(picture);
    return png;
}

// --- Loading

void LevelManager::SetPopulateLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action) {
    populateObjectActions.Clear();
    populateObjectActions.Add(std::move(action));
}
void LevelManager::AddPopulateLevelObjectAction(Callback<Ref<SceneObject>, SaveableLevelObject> action) {
    populateObjectActions.Add(std::move(action));
}
void LevelManager::SetPopulateWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action) {
    populateWeaponActions.Clear();
    populateWeaponActions.Add(std::move(action));
}
void LevelManager::AddPopulateWeaponObjectAction(Callback<Ref<SceneObject>, SaveableWeaponObject> action) {
    populateWeaponActions.Add(std::move(action));
}

// Does nothing if there is no loaded level. Objects already in the editor aren't removed here, so
// the loaded ones are added to them.
void LevelManager::PopulateLevel() {
    if (auto level = WorkshopLevelManager::get_LastLoadedLevel()) PopulateLoadedMap(*level);
}

/// Calls `place` for each record. For the second record of a mirrored pair, also passes the object that was created for
/// the first one.
template <class T, class Record, class Place>
static void ForEachPair(const std::vector<Record>& records, const Place& place) {
    // Example: for the records M (with HasMirrorObject), A and B, the first round places M and
    // then A with M as its partner, and the second round places B. If M can't be created, A is
    // placed in a round of its own, without a partner. The check of `i + 1` covers a list that
    // ends after the first half of a pair.
    for (size_t i = 0; i < records.size(); ++i) {
        std::shared_ptr<T> first = place(records[i], nullptr);
        if (first && records[i].HasMirrorObject && i + 1 < records.size()) place(records[++i], first);
    }
}

void LevelManager::PopulateLoadedMap(const CustomLevel& level) {
    Log::Info("Loading Level..");
    // Cleared before objects are added, so that counts and limits of the previous level don't
    // affect the new one.
    m_objectCountMap.clear();
    m_objectMaxCountList.clear();
    mapType = level.MapType;
    // A size of 0 or less keeps the current map size.
    if (Ref<MapSizeHandler> size = get_MapSize(); size && level.MapSize > 0) size->mapSize = level.MapSize;
    ForEachPair<LevelObject>(level.PlacedObjects, [&](const SaveableLevelObject& record, const auto& partner) {
        Ref<SceneObject> visible = CreateSceneObject(record);
        if (!visible) {
            unknownRecords.PlacedObjects.push_back(record);
            return std::shared_ptr<LevelObject>();
        }
        // Must run before MakeObjectFromScene, so that the level object is made from the scene
        // object as the callbacks left it.
        populateObjectActions(visible, record);
        auto object = MakeObjectFromScene(visible, record, partner);
        AddNewPlacedLevelObject(object, true, false);
        return object;
    });
    // Markers are in front of other objects, at x = -5.
    for (size_t i = 0; i < level.SpawnPoints.size() && i < m_SpawnPoints.size(); ++i) {
        Vector3 at = level.SpawnPoints[i].GetPosition();
        m_SpawnPoints[i]->set_position({-5, at.y, at.z});
    }
    for (const SaveableNpcObject& record : level.NpcObjects) {
        // Loading moves existing NPC markers instead of creating new ones. They are found by name,
        // which is what get_GetSaveableNpcObjects writes into the record.
        auto npc =
            std::ranges::find(m_npcObjectPoints, record.name, [](auto& npc) { return npc.m_object->get_name(); });
        if (npc != m_npcObjectPoints.end())
            npc->SetPosition(record);
        else
            unknownRecords.NpcObjects.push_back(record);
    }
    ForEachPair<WeaponObject>(level.PlacedWeapons, [&](const SaveableWeaponObject& record, const auto& partner) {
        Ref<SceneObject> visible = CreateSceneObject(record);
        if (!visible) {
            unknownRecords.PlacedWeapons.push_back(record);
            return std::shared_ptr<WeaponObject>();
        }
        populateWeaponActions(visible, record);
        auto weapon = std::make_shared<WeaponObject>(visible, record.weapon_name, partner);
        AddNewPlacedLevelWeaponObject(weapon, false);
        Log::Info("Spawning gun at: {} {}", weapon->Position.x, weapon->Position.y);
        return weapon;
    });
    Log::Info("Successfully loaded level!");
}

}  // namespace brawl::LevelEditor
