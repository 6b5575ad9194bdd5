#include "servers/match/Match.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "engine/types/SanitizeText.h"
#include "game/netplay/wire/Protocol.h"

namespace brawl {

using Network::Bytes;
using Network::Protocol;
using Receiver = MessageRule::Receiver;
using Round = MessageRule::Round;

// --- Players and their slots

std::optional<int> Match::FindFreeSlot() const {
    for (int slot = 0; slot < kMaxFighters; ++slot)
        if (std::none_of(fighters.begin(), fighters.end(), [&](auto& fighter) { return fighter.slot == slot; }))
            return slot;
    return {};
}

/// Returns the slot for a new player: the slot that they had before, the slot of a bot, a free slot, or the slot of a
/// player who has left. Returns nothing if all slots belong to other players.
std::optional<int> Match::ChooseSlot(const std::string& playerName) const {
    std::array<const Fighter*, kMaxFighters> lastFighters{};
    for (const Fighter& fighter : fighters) lastFighters[fighter.slot] = &fighter;
    std::optional<int> previousSlot, botSlot, freeSlot = FindFreeSlot(), substituteSlot;
    for (const Fighter* fighter : lastFighters) {
        if (!fighter || fighter->IsPlayer()) continue;
        if (fighter->controller == Controller::Computer) {
            if (!botSlot) botSlot = fighter->slot;
            continue;
        }
        substituteSlot = fighter->slot;
        if (fighter->name == playerName) previousSlot = substituteSlot;
    }
    for (const std::optional<int>& slot : {previousSlot, botSlot, freeSlot})
        if (slot) return slot;
    return substituteSlot;
}

bool Match::AddPlayer(Player& player, const std::string& playerName) {
    std::optional<int> slot = ChooseSlot(playerName);
    if (!slot) return false;
    if (!host) host = &player;
    int id = AddFighter(player, *slot, playerName, Controller::Player);
    player.Send(messages.Encode("Welcome", id, {{double(*slot)}, {double(round)}, {double(player.returnKey)}}));
    if (!IsFightRunning()) RemoveReplacedFighters();
    for (const Fighter& other : fighters)
        if (other.id != id) player.Send(EncodeFighter(other));
    SendToAll(EncodeFighter(*FindFighter(id)));
    player.Send(messages.Encode("HostIs", GetOwnFighter(*host).id));
    return true;
}

/// Adds a fighter and returns its id.
int Match::AddFighter(Player& player, int slot, const std::string& name, Controller controller) {
    do lastId = lastId % (Protocol::kFirstOpponentId - 1) + 1;  // skips ids that are still in use
    while (FindFighter(lastId));
    fighters.push_back(
        {lastId, slot, &player, controller, name, IsFightRunning() ? Location::Waiting : Location::Home, 0, {}});
    return lastId;
}

/// Removes computer-controlled fighters whose slot was given to a new player. Called between two fights, because such a
/// fighter stays until the fight ends, while the new player waits.
void Match::RemoveReplacedFighters() {
    for (size_t i = fighters.size(); i-- > 0;) {
        Fighter& oldFighter = fighters[i];
        auto newFighter = std::find_if(fighters.begin() + static_cast<int>(i) + 1, fighters.end(),
                                       [&](auto& fighter) { return fighter.slot == oldFighter.slot; });
        if (newFighter == fighters.end()) continue;
        SendToAll(messages.Encode("FighterLeft", oldFighter.id));
        if (oldFighter.controller == Controller::Substitute &&
            newFighter->name == oldFighter.name) {  // the player has returned
            newFighter->wins = oldFighter.wins;
            SendToAll(EncodeFighter(*newFighter));
        }
        fighters.erase(fighters.begin() + static_cast<int>(i));
    }
}

Bytes Match::EncodeFighter(const Fighter& fighter) const {
    static constexpr const char* kWords[] = {"home", "waiting", "fight", "fight", "podium"};
    return messages.Encode("FighterCame", fighter.id,
                           {{double(fighter.slot)},
                            {double(!fighter.IsPlayer())},
                            {0, fighter.name},
                            {double(fighter.wins)},
                            {0, kWords[static_cast<int>(fighter.location)]}});
}

void Match::RemovePlayer(Player& player) {
    Fighter& own = GetOwnFighter(player);
    Location oldLocation = own.location;
    own.controller = Controller::Substitute;  // the computer now controls the fighter
    bool wasHost = host == &player;
    if (wasHost) host = ChooseHost();
    if (!host) return fighters.clear();
    for (Fighter& fighter : fighters)
        if (fighter.player == &player) fighter.player = host;
    // A waiting player needs no bot as a replacement if a bot already fights in this slot, or if the slot may be empty.
    const bool isSlotShared = std::any_of(fighters.begin(), fighters.end(), [&](auto& fighter) {
        return fighter.slot == own.slot && fighter.id != own.id;
    });
    if (oldLocation == Location::Waiting && (isSlotShared || own.slot >= kMinFighters)) {
        SendToAll(messages.Encode("FighterLeft", own.id));
        fighters.erase(fighters.begin() + (&own - fighters.data()));
    } else {
        SendToAll(EncodeFighter(own));
    }
    if (wasHost) SendToAll(messages.Encode("HostIs", GetOwnFighter(*host).id));
    OnPlayerLeftLocation(oldLocation);
}

/// Returns the new host: the player who joined first. The host's game must control the computer-controlled fighters.
/// Players who are still loading the map are therefore only chosen if nobody has loaded it. Waiting players don't see
/// these fighters, so they are only chosen if there are no others.
Player* Match::ChooseHost() const {
    auto getPriority = [](const Fighter& fighter) {
        return fighter.location == Location::Waiting ? 0 : fighter.location == Location::Loading ? 1 : 2;
    };
    const Fighter* best = nullptr;
    for (const Fighter& fighter : fighters) {
        if (!fighter.IsPlayer()) continue;
        if (!best || getPriority(fighter) > getPriority(*best)) best = &fighter;
    }
    return best ? best->player : nullptr;
}

Match::Fighter* Match::FindFighter(int id) {
    auto found = std::find_if(fighters.begin(), fighters.end(), [&](auto& fighter) { return fighter.id == id; });
    return found == fighters.end() ? nullptr : &*found;
}

/// Returns the player's own fighter, not one that the computer controls on the player's device.
Match::Fighter& Match::GetOwnFighter(const Player& player) {
    return *std::find_if(fighters.begin(), fighters.end(),
                         [&](auto& fighter) { return fighter.player == &player && fighter.IsPlayer(); });
}

// --- Locations of the players

bool Match::IsAnyPlayerAt(Location location) const {
    return std::any_of(fighters.begin(), fighters.end(),
                       [&](auto& fighter) { return fighter.IsPlayer() && fighter.location == location; });
}
bool Match::IsFightRunning() const { return IsAnyPlayerAt(Location::Loading) || IsAnyPlayerAt(Location::Fight); }

std::optional<int> Match::InactivityTimeoutSeconds(const Player& player) {
    // The others don't see players who wait, so their games may send nothing. All other games send at least one message
    // per second.
    if (GetOwnFighter(player).location == Location::Waiting) return {};
    return 20;
}

void Match::StartNextRound(std::vector<MessageValue> mapChangeArguments, int senderFighterId) {
    round = (round + 1) & 0xff;
    mapChangeArguments.back().number = round;
    bool isLastRound = mapChangeArguments.at(mapChangeArguments.size() - 2).number != 0;  // followed by the podium
    // The first argument is the slot of the winner.
    for (Fighter& fighter : fighters)
        if (fighter.slot == mapChangeArguments.at(0).number && fighter.location != Location::Waiting) ++fighter.wins;
    if (!isLastRound) RemoveReplacedFighters();
    SendToAll(messages.Encode("MapChange", senderFighterId, mapChangeArguments));
    for (Fighter& fighter : fighters) {
        if (isLastRound) fighter.wins = 0;
        bool isHome = fighter.location == Location::Waiting || fighter.location == Location::Home;
        fighter.location = !isLastRound ? Location::Loading : isHome ? Location::Home : Location::Podium;
    }
    if (isLastRound) RemoveReplacedFighters();
}

void Match::OnPlayerLoadedMap(Fighter& fighter) {
    if (fighter.location != Location::Loading) return;
    fighter.location = Location::Fight;
    OnPlayerLeftLocation(Location::Loading);
}

/// Updates the location of a player who has returned to the home scene: `Home` if they come from the podium, or
/// `Waiting` if their game couldn't load the map.
void Match::OnPlayerReturnedHome(Fighter& fighter) {
    Location oldLocation = fighter.location;
    if (oldLocation == Location::Podium) fighter.location = Location::Home;
    if (oldLocation == Location::Loading || oldLocation == Location::Fight) fighter.location = Location::Waiting;
    OnPlayerLeftLocation(oldLocation);
}

/// Called when a player has left a location. Starts the fight if no other player is still loading the map. If nobody is
/// left in the fight, the waiting players join the others in the home scene.
void Match::OnPlayerLeftLocation(Location oldLocation) {
    if (oldLocation == Location::Loading && !IsAnyPlayerAt(oldLocation) && IsAnyPlayerAt(Location::Fight))
        SendToAll(messages.Encode("MatchStarts", GetOwnFighter(*host).id, {{double(round)}}));
    if (IsFightRunning() || !IsAnyPlayerAt(Location::Waiting)) return;
    RemoveReplacedFighters();
    for (Fighter& fighter : fighters) fighter.location = Location::Home;
    for (const Fighter& fighter : fighters) SendToAll(EncodeFighter(fighter));
}

// --- Messages

/// Returns whether a player may send this message about this fighter. Players may only send messages about fighters
/// that they control. Some messages are reserved for the host, who may send them about any fighter.
bool Match::MaySend(const Player& sender, int fighterId, const MessageRule& rule) {
    if (rule.hostOnly || fighterId >= Protocol::kFirstOpponentId) return &sender == host;
    const Fighter* fighter = FindFighter(fighterId);
    return fighter && fighter->player == &sender;
}

/// Counts a message, and returns whether the player may send it so often. The limits mainly prevent players from
/// filling the arena with objects. They don't apply to the host, who creates weapons, bosses and the horde.
bool Match::AllowMessage(const Player& sender, int fighterId, const MessageRule& rule) {
    constexpr int kBurstSeconds = 3;  // the messages of three seconds may arrive at one moment
    if (rule.perSecond == 0 || &sender == host) return true;
    return FindFighter(fighterId)->rateLimits[&rule].Allow(1, rule.perSecond, kBurstSeconds * rule.perSecond);
}

bool Match::ReceiveMessage(Player& sender, int messageNumber, Network::Reader messageBody,
                           const Bytes& completeMessage) {
    const MessageRule* rule = messages.FindRule(messageNumber);
    if (!rule || rule->receiver == Receiver::Nobody || !messageBody.Has(2)) return false;
    int fighterId = messageBody.Read<uint16_t>();
    auto values = MessageTable::Decode(*rule, messageBody);
    if (!values) return false;
    // Ignore messages that the player may not send. Don't disconnect the player, who may have lost the right to send
    // this message while it was on its way.
    if (!MaySend(sender, fighterId, *rule)) return true;
    if (rule->round != Round::Any && (static_cast<int>(values->back().number) & 0xff) != round) return true;
    if (!AllowMessage(sender, fighterId, *rule)) return true;
    if (rule->round == Round::Next) {
        StartNextRound(*values, fighterId);
        return true;
    }
    // The first arguments of this message are the attacker's id, the victim's id and the damage. Ignore it if it is
    // sent in the name of a third fighter.
    bool isDamage = rule->name == "UnitWasDamaged";
    if (isDamage && values->at(0).number != fighterId && values->at(1).number != fighterId) return true;
    switch (rule->receiver) {
        case Receiver::Relay: ExecuteRelayCommand(sender, *rule, *values); break;
        case Receiver::Host: host->Send(completeMessage); break;
        case Receiver::Others: SendToAll(completeMessage, &sender); break;
        case Receiver::All: SendToAll(completeMessage); break;
        case Receiver::Nobody: break;
    }
    if (rule->name == "CameHome") OnPlayerReturnedHome(GetOwnFighter(sender));
    if (isDamage && values->at(2).number == Protocol::kKillingBlow)
        SendToAll(messages.Encode("Die", static_cast<int>(values->at(1).number), {{values->at(0).number}}));
    return true;
}

void Match::ExecuteRelayCommand(Player& sender, const MessageRule& command,
                                const std::vector<MessageValue>& arguments) {
    if (command.name == "SendReadyUp" && (static_cast<int>(arguments[0].number) & 0xff) == round)
        OnPlayerLoadedMap(GetOwnFighter(sender));
    if (command.name == "AddFighter")
        if (auto slot = FindFreeSlot()) {
            const std::string name = SanitizeText(arguments[0].text, kMaxNameBytes);
            SendToAll(EncodeFighter(*FindFighter(AddFighter(sender, *slot, name, Controller::Computer))));
        }
}

void Match::SendToAll(const Bytes& message, const Player* exceptPlayer) {
    for (const Fighter& fighter : fighters)
        if (fighter.IsPlayer() && fighter.player != exceptPlayer) fighter.player->Send(message);
}

}  // namespace brawl
