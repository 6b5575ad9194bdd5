/*
 * Gives the code that reads, writes or checks level records one shared description of each record
 * type. The type of the record selects the overload of ForEachField, which passes the stored name
 * and a reference to each value to the visitor. It doesn't enter lists or `extendInfo`, so the
 * visitor must call it again for the records inside. The level reader first collects the index of
 * each field and later fills the fields by position, so every call must visit them in the same
 * order.
 */
#pragma once

// Lists the names and values of all fields in the level records, in the order in which they are stored. The binary
// format and the JSON text both use these lists.

#include <concepts>
#include <string_view>
#include <type_traits>

#include "game/editor/files/CustomLevel.h"

namespace brawl::LevelEditor {

/// Accepts constant and non-constant records, so that ForEachField can be used for reading and writing.
template <class T, class Record>
concept Is = std::same_as<std::remove_const_t<T>, Record>;

/// The name of the record's class in level files.
template <class Record>
constexpr std::string_view kRecordName = "";
// The level reader compares these names with the class names in a file, so files with the old name
// are rejected if one changes.
template <>
inline constexpr std::string_view kRecordName<CustomLevel> = "LevelEditor.CustomLevel";
template <>
inline constexpr std::string_view kRecordName<SerializableVector2> = "LevelEditor.SerializableVector2";
template <>
inline constexpr std::string_view kRecordName<SaveableLevelObject> = "LevelEditor.SaveableLevelObject";
// This name starts with the whole name of SaveableLevelObject, so names must be compared in full
// and not by prefix.
template <>
inline constexpr std::string_view kRecordName<SaveableLevelObjectEx> = "LevelEditor.SaveableLevelObjectEx";
template <>
inline constexpr std::string_view kRecordName<SaveableWeaponObject> = "LevelEditor.SaveableWeaponObject";
template <>
inline constexpr std::string_view kRecordName<SaveableNpcObject> = "LevelEditor.SaveableNpcObject";

// `level` may be constant, and the visitor then gets constant references. A visitor needs
// overloads or a template, because the fields have different types.
void ForEachField(Is<CustomLevel> auto& level, auto&& visit) {
    visit("SpawnPoints", level.SpawnPoints);
    visit("PlacedObjects", level.PlacedObjects);
    visit("PlacedWeapons", level.PlacedWeapons);
    visit("NpcObjects", level.NpcObjects);
    visit("MapSize", level.MapSize);
    visit("Theme", level.Theme);
    visit("Version", level.Version);
    visit("MapType", level.MapType);
}

void ForEachField(Is<SerializableVector2> auto& point, auto&& visit) {
    visit("X", point.X);
    visit("Y", point.Y);
}

// A new field must be added here and in the comparison operator of the record, which has its own
// list.
void ForEachField(Is<SaveableLevelObject> auto& object, auto&& visit) {
    visit("PositionX", object.PositionX);
    visit("PositionY", object.PositionY);
    visit("RotationX", object.RotationX);
    visit("RotationY", object.RotationY);
    visit("RotationZ", object.RotationZ);
    visit("ScaleX", object.ScaleX);
    visit("ScaleY", object.ScaleY);
    visit("ScaleZ", object.ScaleZ);
    visit("ObjectID", object.ObjectID);
    visit("HasMirrorObject", object.HasMirrorObject);
    visit("PropsSeed", object.PropsSeed);
    visit("NetworkID", object.NetworkID);
    // Can be null, which means that the object has no such settings. Visitors must check this
    // before they visit the fields inside.
    visit("extendInfo", object.extendInfo);
}

// The reader's check for finite numbers uses this list too, so a single infinite speed removes the
// whole object from the level.
void ForEachField(Is<SaveableLevelObjectEx> auto& settings, auto&& visit) {
    visit("autoRotateSpeed", settings.autoRotateSpeed);
    visit("moveHDistance", settings.moveHDistance);
    visit("moveHSpeed", settings.moveHSpeed);
    visit("moveHWaitStart", settings.moveHWaitStart);
    visit("moveHWaitEnd", settings.moveHWaitEnd);
    visit("moveHEndType", settings.moveHEndType);
    visit("moveVDistance", settings.moveVDistance);
    visit("moveVSpeed", settings.moveVSpeed);
    visit("moveVWaitStart", settings.moveVWaitStart);
    visit("moveVWaitEnd", settings.moveVWaitEnd);
    visit("moveVEndType", settings.moveVEndType);
    visit("hideClampTime", settings.hideClampTime);
}

void ForEachField(Is<SaveableWeaponObject> auto& weapon, auto&& visit) {
    visit("PositionX", weapon.PositionX);
    visit("PositionY", weapon.PositionY);
    visit("weapon_name", weapon.weapon_name);
    visit("HasMirrorObject", weapon.HasMirrorObject);
    visit("NetworkID", weapon.NetworkID);
}

// NPCs have no mirror flag, so the reader has nothing to clear if it leaves out the next NPC.
void ForEachField(Is<SaveableNpcObject> auto& npc, auto&& visit) {
    visit("PositionX", npc.PositionX);
    visit("PositionY", npc.PositionY);
    visit("name", npc.name);
}

}  // namespace brawl::LevelEditor
