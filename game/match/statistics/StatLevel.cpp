/*
 * Turns the counters of the human fighters into ten messages and types them out in turn.
 * StartStatLevel collects the text and the statistics and launches PlayStats, which calls the
 * Check functions in a fixed order and hands each result to PlayText. Nine of them pass a counter
 * and their wordings to FormatMessageAboutLeader, while CheckForWorstKiller searches for the
 * lowest value itself. Both ways end in FormatRandomMessage, which picks a wording, translates it
 * and fills in color and number.
 */
#include "game/match/statistics/StatLevel.h"

#include <algorithm>
#include <cctype>

#include "engine/canvas/Text.h"
#include "engine/render/Material.h"
#include "engine/types/Unicode.h"
#include "game/fighter/core/CharacterInformation.h"
#include "game/fighter/core/CharacterStats.h"
#include "game/fighter/core/Controller.h"
#include "game/framework/util/LanguageTextComponent.h"

namespace brawl {

// Counted from the start of one message to the start of the next, because PlayStats doesn't wait
// for PlayText. Typing, the pause and the removal must fit in: 40 characters take at least 40 *
// 0.05 + 2 + 40 * 0.025 = 5 seconds.
constexpr float kMessageSeconds = 8;  // time between two messages

void StatLevel::Start() { StartStatLevel(); }

void StatLevel::StartStatLevel() {
    text = GetComponentInChildren<engine::Text>();
    // Without this, a second call would list the same fighters twice.
    playerStats.clear();
    for (const Ref<Controller>& fighter : Scene::FindAll<Controller>())
        if (!fighter->isAI) playerStats.push_back(fighter->GetComponent<CharacterStats>());
    StartRoutine(PlayStats());
}

Routine StatLevel::PlayStats() {
    using MessageFunction = std::string (StatLevel::*)();
    // Holds functions instead of finished strings, so that each message reads the counters just
    // before it appears.
    static constexpr MessageFunction kMessageFunctions[] = {
        &StatLevel::CheckForBestKiller, &StatLevel::CheckForWorstKiller, &StatLevel::CheckForFallOut,
        &StatLevel::CheckForBulletHits, &StatLevel::CheckForPickups,     &StatLevel::CheckForBulletFired,
        &StatLevel::CheckForPunches,    &StatLevel::CheckForBlocks,      &StatLevel::CheckForBulletMissed,
        &StatLevel::CheckForCrownSteals};
    co_await Seconds{1};
    for (MessageFunction messageFunction : kMessageFunctions) {
        StartRoutine(PlayText((this->*messageFunction)()));
        // No wait follows the last message. The test compares functions, not positions, so the
        // function listed last must not appear earlier as well.
        if (messageFunction != std::end(kMessageFunctions)[-1]) co_await Seconds{kMessageSeconds};
    }
}

// The text is taken by value because the routine goes on over many frames, after the caller's
// temporary string is gone.
Routine StatLevel::PlayText(std::string textToDisplay) {
    constexpr float kSecondsPerLetter = 0.05f, kSecondsPerRemovedLetter = 0.025f;
    // Cutting at these positions never splits a character: "AÉ" gives 0, 1, 3, since É takes two
    // bytes in UTF-8. An empty text leaves only the 0, and both loops are skipped.
    std::vector<size_t> characterEnds{0};  // position in bytes after each character
    for (size_t i = 0; i < textToDisplay.size(); characterEnds.push_back(i))
        engine::ReadUtf8Character(textToDisplay, i);
    size_t shown = 0;
    float secondsSinceLetter = 0;
    while (shown + 1 < characterEnds.size()) {
        secondsSinceLetter += Time::get_deltaTime();
        if (secondsSinceLetter > kSecondsPerLetter) {
            // Starting again from 0 drops the surplus time, so a long frame adds one letter, not
            // several.
            secondsSinceLetter = 0;
            text->set_text(textToDisplay.substr(0, characterEnds[++shown]));
        }
        co_await NextFrame{};
    }
    co_await Seconds{2};
    while (shown > 0) {
        secondsSinceLetter += Time::get_deltaTime();
        if (secondsSinceLetter > kSecondsPerRemovedLetter) {
            secondsSinceLetter = 0;
            // The last step cuts at 0 and leaves the text empty for the next message.
            text->set_text(textToDisplay.substr(0, characterEnds[--shown]));
        }
        co_await NextFrame{};
    }
}

// --- Messages, in which "{C}" stands for the fighter's color, and "{N}" for a number

/// Returns the name of the fighter's color. This can be another color than that of the player's slot.
static std::string GetColorName(const CharacterStats* stats) {
    Ref<Controller> fighter = stats ? stats->GetComponent<Controller>() : nullptr;
    if (!fighter) return StatLevel::PlayerIDToColor(0);
    Ref<Material> material = fighter->info ? fighter->info->GetCharMaterial() : nullptr;
    std::string name = material ? material->get_name() : "";
    // "Chars/Red" becomes "Red". Without a slash, rfind returns npos, and npos + 1 wraps to 0, so
    // nothing is erased.
    name.erase(0, name.rfind('/') + 1);
    std::transform(name.begin(), name.end(), name.begin(), [](unsigned char letter) { return std::toupper(letter); });
    constexpr std::string_view kNamed[] = {"YELLOW", "BLUE", "RED", "GREEN"};
    // A material with another name, or none, falls back to the color of the slot.
    return std::ranges::count(kNamed, name) ? name : StatLevel::PlayerIDToColor(fighter->playerID);
}

static std::string FormatRandomMessage(const std::vector<std::string>& variants, const CharacterStats* about,
                                       int number) {
    // Translation comes before the placeholders are filled, so one entry per wording serves all
    // colors and numbers.
    std::string message =
        LanguageTextComponent::Translate(variants[Random::RangeInt(0, static_cast<int>(variants.size()))]);
    auto replace = [&](std::string_view placeholder, const std::string& value) {
        // Searches from the beginning until nothing is found, so {C} may occur twice in a wording.
        // A value that contained its own placeholder would keep this loop running forever.
        for (size_t position; (position = message.find(placeholder)) != std::string::npos;)
            message.replace(position, placeholder.size(), value);
    };
    replace("{C}", LanguageTextComponent::Translate(GetColorName(about)));
    replace("{N}", std::to_string(number));
    return message;
}

std::string StatLevel::PlayerIDToColor(int id) {
    constexpr const char* kColors[] = {"YELLOW", "BLUE", "RED"};
    return id >= 0 && id < 3 ? kColors[id] : "GREEN";
}

/// Returns the player in the first slot. If all counters are 0, the messages are about this player.
const CharacterStats* StatLevel::GetPlayerOneStats() {
    for (const Ref<CharacterStats>& stats : playerStats)
        if (stats && stats->GetComponent<Controller>()->playerID == 0) return stats.get();
    // Reached if slot 0 is empty or held by an AI fighter, since playerStats holds only people.
    // GetColorName then answers with YELLOW.
    return nullptr;
}

/// Returns a message about the fighter with the highest counter. If several fighters have the same value, this chooses
/// the first one.
std::string StatLevel::FormatMessageAboutLeader(int CharacterStats::*counter,
                                                const std::vector<std::string>& messageVariants) {
    int best = 0;
    const CharacterStats* leader = GetPlayerOneStats();
    for (const Ref<CharacterStats>& stats : playerStats) {
        // With the counters 3, 5, 5, the second fighter is chosen and stays, because 5 <= 5 skips
        // the third.
        if (!stats || (*stats).*counter <= best) continue;
        best = (*stats).*counter;
        leader = stats.get();
    }
    return FormatRandomMessage(messageVariants, leader, best);
}

std::string StatLevel::CheckForBestKiller() {
    return FormatMessageAboutLeader(
        &CharacterStats::kills,
        {"{C} IS IN THE LEAD WITH {N} KILLS\nWELL DONE DONE {C}",
         "{C} IS DEFINITELY THE BEST PLAYER\n{N} STICK LIVES ENDED SO FAR", "{C} IS DOING GREAT WITH THEIR {N} KILLS",
         "WATCH OUT FOR {C}\nTHEY ARE AT A WHOOPING {N} KILLS",
         "PEOPLE SHOULD GANG UP ON {C}\nTHEY HAVE KILLED THE REST OF YOU {N} TIMES"});
}

std::string StatLevel::CheckForWorstKiller() {
    int fewest = 99;
    const CharacterStats* loser = GetPlayerOneStats();
    for (const Ref<CharacterStats>& stats : playerStats) {
        // Of several fighters with equally few kills the first is named: with 2, 0, 0 it is the
        // second fighter.
        if (!stats || stats->kills >= fewest) continue;
        fewest = stats->kills;
        loser = stats.get();
    }
    return FormatRandomMessage(
        {"{C} IS FAILING MISERABLY\n{N} KILLS\nSAD", "{C} IS NOT DOING GREAT\nONLY {N} KILLS",
         " GO EASY ON {C}\nTHEY ONLY HAVE {N} KILLS", "COME ON {C}\nYOU CAN DO BETTER THAN {N} KILLS",
         "{C} HAS {N} KILLS\nNO ONE ELSE HAS THAT FEW"},
        loser, fewest);
}

std::string StatLevel::CheckForFallOut() {
    return FormatMessageAboutLeader(
        &CharacterStats::falls,
        {"{C} KEEPS FALLING OUT OF THE LEVEL\n{N} TIMES SO FAR", "{C} HAS FALLEN OUT OF THE LEVEL {N} TIMES",
         "SOMEONE NEEDS TO TEACH {C} HOW TO WALK\nTHEY HAVE FALLEN OUT {N} TIMES",
         "WTF {C}\nHOW HAVE YOU FALLEN OUT\n{N} TIMES", "{C} HAS LITERALLY FALLEN OUT {N} TIMES"});
}

std::string StatLevel::CheckForBulletHits() {
    return FormatMessageAboutLeader(
        &CharacterStats::bulletsHit,
        {"{C} IS THE BEST MARKSMAN IN TOWN\n{N} BULLETS HIT SO FAR", "{C} HAS SUCCESFULLY HIT {N} SHOTS SO FAR",
         "DONT GET INTO A FIRE FIGHT WITH {C}\nTHEY HAVE HIT {N} SHOTS"});
}

std::string StatLevel::CheckForPickups() {
    return FormatMessageAboutLeader(&CharacterStats::weaponsPickedUp,
                                    {"{C} HAS PICKED UP {N} WEAPONS\nYOU ARE SUCH A HOARDER {C}",
                                     "{C} IS TAKING ALL THE GUNS\nTHEY HAVE STOLEN {N} SO FAR"});
}

std::string StatLevel::CheckForBulletFired() {
    return FormatMessageAboutLeader(
        &CharacterStats::bulletsShot,
        {"{C} IS A GUN TOTING MANIAC\nTHEY HAVE FIRED {N} BULLETS", "{C} IS SHOOTING LIKE CRAZY {N} SHOTS FIRED"});
}

std::string StatLevel::CheckForPunches() {
    return FormatMessageAboutLeader(
        &CharacterStats::punchesLanded,
        {"{C} HAS ALREADY LANDED {N} PUNCHES\nYOU ARE GREAT {C}", "{C} IS LANDING SO MANY SWINGS\n{N} TO BE EXACT"});
}

std::string StatLevel::CheckForBlocks() {
    return FormatMessageAboutLeader(&CharacterStats::blocks, {"{C} HAS BLOCKED {N} PUNCHES\nWOW",
                                                              "{C} IS A BRICK WALL\n{N} SWINGS BLOCKED ALREADY"});
}

// The leader here is the fighter who missed most often, so the search for the highest counter also
// serves messages that mock.
std::string StatLevel::CheckForBulletMissed() {
    return FormatMessageAboutLeader(
        &CharacterStats::bulletsMissed,
        {"{C} KEEPS MISSING\nTHEY HAVE MISSED {N} SHOTS ALREADY", "{C} CANT HIT ANYTHING\n{N} SHOTS MISSED"});
}

std::string StatLevel::CheckForCrownSteals() {
    return FormatMessageAboutLeader(
        &CharacterStats::crownSteals,
        {"{C} HAS HAD THE CROWN {N} TIMES\nWELL DONE", "{C} HAS TAKEN THE CROWN {N} TIMES\nTHATS PRETTY COOL",
         "BOW DOWN TO {C}\nTHEY HAVE HAD THE CROWN {N} TIMES"});
}

}  // namespace brawl
