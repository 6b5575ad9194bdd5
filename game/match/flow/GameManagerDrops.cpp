/*
 * Drops weapons during a fight and looks up weapon templates. UpdateWeaponDropTimer counts
 * randomWeaponCounter down and calls SpawnRandomWeapon, which sets the next interval before
 * DropMultipleWeapon draws a weapon and DropOneWeapon places each piece. Online, the piece is
 * requested from MultiplayerManager; offline, it is copied here and kept in mSpawnedWeapons. The
 * lookups at the end use different numbers that must not be mixed: FindWeaponByIndex uses the
 * number in a template's name, the other two a position counted through the tier lists.
 */
#include <algorithm>
#include <charconv>
#include <set>

#include "engine/console/Log.h"
#include "engine/physics/Physics.h"
#include "engine/physics/Rigidbody.h"
#include "engine/scene/Original.h"
#include "engine/scene/Template.h"
#include "game/arena/weapons/WeaponSelectionHandler.h"
#include "game/match/flow/GameManager.h"
#include "game/match/menus/OptionsHolder.h"
#include "game/netplay/MatchmakingHandler.h"
#include "game/netplay/MultiplayerManager.h"

// Contains the functions of GameManager that drop weapons from the sky.

namespace brawl {

using engine::Template;

void GameManager::UpdateWeaponDropTimer() {
    // Clients don't count, because otherwise every device of an online match would drop weapons of
    // its own.
    if (!inFight || !MultiplayerManager::IsHostOrOffline()) return;
    randomWeaponCounter -= Time::get_deltaTime();
    if (randomWeaponCounter < 0) SpawnRandomWeapon();
}

void GameManager::SpawnRandomWeapon() {
    constexpr int kNoWeapons = 2;
    // Returns without resetting the counter. It stays below zero, so this is tried again every
    // frame, and a weapon falls at once when drops become allowed during the fight.
    if (dontSpawnItems || OptionsHolder::weaponsSpawn == kNoWeapons) return;
    if (secondRandomWeaponMaxSec < secondRandomWeaponMinSec)
        std::swap(secondRandomWeaponMaxSec, secondRandomWeaponMinSec);
    // The upper limit is exclusive: 5 and 7 give 5 or 6 seconds. With an extraSpawnWeaponTime of
    // 2.5, that becomes 7.5 or 8.5.
    randomWeaponCounter =
        static_cast<float>(Random::RangeInt(secondRandomWeaponMinSec, secondRandomWeaponMaxSec)) + extraSpawnWeaponTime;
    // Online, one weapon falls for each registered player, all of the same kind.
    bool online = MatchmakingHandler::get_IsNetworkMatch();
    DropMultipleWeapon(online ? static_cast<int>(MultiplayerManager::get_Instance()->gid_2_player_index_.size()) : 1,
                       true);
}

/// Returns a random point in the sky on one side of the arena. Tries up to five points to find one with ground below
/// it.
static Vector3 ChooseDropPoint(bool isRightSide) {
    constexpr int kTries = 5;
    constexpr float kRayLength = 20;
    Vector3 point;
    engine::Hit ground;
    for (int i = 0; i < kTries; ++i) {
        point = {0, 11, Random::Range(0, 8) * (isRightSide ? -1 : 1)};
        // The ray starts at height 11 and ends at -9. If all five points miss, the last one is
        // used anyway.
        if (engine::Physics::Raycast(point, Vector3::down, ground, kRayLength)) break;
    }
    return point;
}

/// Returns whether an online match already contains the maximum number of weapons. Without this limit, unused weapons
/// would pile up.
static bool HasTooManyWeapons(int maxWeapons) {
    return MatchmakingHandler::get_IsNetworkMatch() &&
           MultiplayerManager::get_Instance()->SpawnedWeaponCount() >= maxWeapons;
}

/// Drops several weapons. If "is_repeat" is true, all of them are of the same kind. Otherwise, all are different.
void GameManager::DropMultipleWeapon(int random_weapon_count, bool is_repeat) {
    // Ends the loop when there are fewer kinds than requested. If 10 different weapons are wanted
    // but only 6 exist, at most 6 fall, and the repeated draws use up the failures.
    constexpr int kMaxFailures = 100;  // number of failed attempts to choose another weapon
    Ref<WeaponSelectionHandler> registry = Scene::FindFirst<WeaponSelectionHandler>();
    std::set<int> drawn;
    int dropped = 0, failures = 0;
    while (registry && dropped < random_weapon_count && failures < kMaxFailures) {
        Ref<SceneObject> drop;
        int id = registry->GetRandomWeaponId(drop);
        if (id < 0 || (!is_repeat && drawn.contains(id))) {
            ++failures;
            continue;
        }
        drawn.insert(id);
        // For three weapons of one kind, this inner loop runs three times after a single draw. For
        // different kinds it runs once, and the outer loop draws again.
        do {
            if (HasTooManyWeapons(spawnedWeaponMaxCount)) return;
            // Uses the old value and flips the field, so the sides alternate even between separate
            // calls.
            bool isRightSide = std::exchange(spawnedLastWeaponOnLeftSide, !spawnedLastWeaponOnLeftSide);
            DropOneWeapon(ChooseDropPoint(isRightSide), id, drop);
        } while (++dropped < random_weapon_count && is_repeat);
    }
}

int GameManager::DropOneWeapon(Vector3 spawnPoint, int weaponId, Ref<SceneObject> actualWeapon) {
    if (Ref<WeaponSelectionHandler> registry = Scene::FindFirst<WeaponSelectionHandler>()) {
        // A negative number replaces even a given actualWeapon by a random one. If both number and
        // weapon are given, they are used as they are, which works without a registry too.
        if (weaponId < 0)
            weaponId = registry->GetRandomWeaponId(actualWeapon);
        else if (!actualWeapon)
            actualWeapon = registry->GetWeaponById(weaponId);
    }
    if (weaponId < 0 || !actualWeapon) return -1;
    if (MatchmakingHandler::get_IsNetworkMatch()) {
        // Only the number and the position are passed on. Here, actualWeapon merely had to exist.
        MultiplayerManager::get_Instance()->SpawnWeapon(weaponId, spawnPoint);
        return weaponId;
    }
    Ref<SceneObject> dropped = engine::Original{actualWeapon, nullptr}.CopyAt(spawnPoint);
    mSpawnedWeapons.push_back(dropped->GetComponent<Rigidbody>());
    return weaponId;
}

// --- Finding weapons by number or name

/// Reads the number of a weapon from its name. For example, the number of "Gun12 (Clone)" is 12. Returns false if the
/// name contains no valid number.
bool GameManager::ParseWeaponNumber(const std::string& name, int& number) {
    // "Gun12 (Clone)" becomes "Gun12 ", then "12 " and finally "12".
    std::string digits = name.substr(0, name.find('('));
    for (const char* word : {"Gun", "gun"})
        for (size_t at; (at = digits.find(word)) != std::string::npos;) digits.erase(at, 3);
    digits.erase(0, digits.find_first_not_of(" \t"));
    digits.erase(digits.find_last_not_of(" \t") + 1);
    // from_chars accepts a minus sign but no plus sign.
    if (digits.starts_with('+')) digits.erase(0, 1);
    auto [end, error] = std::from_chars(digits.data(), digits.data() + digits.size(), number);
    // Text after the digits makes the name invalid, as in "12b", although "number" has already
    // been changed to 12 by then. An empty text or a number too large for int fails as well.
    return error == std::errc() && end == digits.data() + digits.size();
}

// Templates whose names have no valid number are logged and skipped. If several match, the first
// one in tier order wins.
Ref<Template> GameManager::FindWeaponByIndex(int weaponIndex) {
    for (const auto* tier : {&weapons, &weaponsT2, &weaponsT3, &weaponSpeciaTier})
        for (const Ref<Template>& weapon : *tier) {
            std::string name = weapon->get_root()->get_name();
            int number = 0;
            if (!ParseWeaponNumber(name, number))
                engine::Log::Error("Could not parse weaponNumber: {} Index: {}", name, weaponIndex);
            else if (number == weaponIndex)
                return weapon;
        }
    throw std::invalid_argument("Could not fins weapon with index: " + std::to_string(weaponIndex));
}

static std::string ToLower(std::string text) {
    // Takes unsigned char because std::tolower is undefined for negative values other than EOF.
    std::transform(text.begin(), text.end(), text.begin(), [](unsigned char c) { return std::tolower(c); });
    return text;
}

// Only the given name is cut at the parenthesis; the template names are compared whole, ignoring
// case. With 10 weapons in the first list, the first one of weaponsT2 has position 10. The lists
// may hold at most 255 weapons together, because 255 means "not found".
uint8_t GameManager::FindWeaponIdByName(const std::string& weaponName) {
    std::string lowerCaseName = ToLower(weaponName.substr(0, weaponName.find('(')));
    lowerCaseName.erase(lowerCaseName.find_last_not_of(' ') + 1);
    size_t before = 0;
    for (const auto* tier : {&weapons, &weaponsT2, &weaponsT3}) {
        for (size_t i = 0; i < tier->size(); ++i)
            if (ToLower((*tier)[i]->get_root()->get_name()) == lowerCaseName) return static_cast<uint8_t>(before + i);
        before += tier->size();
    }
    engine::Log::Error("Could not find weapon named: {}", weaponName);
    return 255;
}

Ref<Template> GameManager::GetWeaponWithIndexAndOverFlow(uint8_t weaponID) {
    engine::Log::Info("Trying to find weapon with overflow: {}", weaponID);
    size_t index = weaponID;
    struct Tier {
        const std::vector<Ref<Template>>& weapons;
        const char* name;
    };
    for (const Tier& tier : {Tier{weapons, "Tier 1"}, Tier{weaponsT2, "Tier 2"}, Tier{weaponsT3, "Tier 3"},
                             Tier{weaponSpeciaTier, "Special Tier"}}) {
        // With 10 and 5 weapons in the first two lists, ID 12 skips the first one and becomes
        // index 2 in weaponsT2. The subtraction below can't wrap around, because it is reached
        // only if the index is at least the size of the list.
        if (index < tier.weapons.size()) {
            engine::Log::Info("Found Weapon In {}! Real ID{}", tier.name, index);
            return tier.weapons[index];
        }
        index -= tier.weapons.size();
    }
    return nullptr;
}

}  // namespace brawl
