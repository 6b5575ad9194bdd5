#include "servers/match/Match.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "servers/SanitizeText.h"

namespace brawl {

using Network::Bytes;
using Receiver = MessageRule::Receiver;
using Round = MessageRule::Round;

static constexpr int kFirstBossId = 0x4000;             // ids from here on belong to bosses and the horde
static constexpr double kDeadlyDamage = 666.666015625;  // this amount of damage always kills

// --- Players and their slots

std::optional<int> Match::FindFreeSlot() const {
    for (int slot = 0; slot < kMaxFighters; ++slot)
        if (std::none_of(fighters.begin(), fighters.end(), [&](auto& fighter) { return fighter.slot == slot; }))
            return slot;
    return {};
}

/// Returns the slot for a new player: the one that they had before, a free one, or that of a computer opponent.
/// Returns nothing if other players have all slots.
std::optional<int> Match::ChooseSlot(const std::string& name) const {
    std::array<const Fighter*, kMaxFighters> last{};
    for (const Fighter& fighter : fighters) last[fighter.slot] = &fighter;
    std::optional<int> own, free = FindFreeSlot(), others;
    for (const Fighter* fighter : last) {
        if (!fighter || fighter->IsPlayer()) continue;
        others = fighter->slot;
        if (fighter->controller == Controller::Substitute && fighter->name == name) own = others;
    }
    return own ? own : free ? free : others;
}

bool Match::Join(Player& player, const std::string& name) {
    std::optional<int> slot = ChooseSlot(name);
    if (!slot) return false;
    if (!host) host = &player;
    int id = AddFighter(player, *slot, name, Controller::Player);
    player.Send(messages.Encode("Welcome", id, {{double(*slot)}, {double(round)}}));
    if (!IsFightRunning()) RemoveReplacedFighters();
    for (const Fighter& other : fighters)
        if (other.id != id) player.Send(DescribeFighter(other));
    SendToAll(DescribeFighter(*FindFighter(id)));
    player.Send(messages.Encode("HostIs", FighterOf(*host).id));
    return true;
}

/// Adds a fighter and returns its id.
int Match::AddFighter(Player& player, int slot, const std::string& name, Controller controller) {
    do lastId = lastId % (kFirstBossId - 1) + 1;  // skips ids that are still in use
    while (FindFighter(lastId));
    fighters.push_back(
        {lastId, slot, &player, controller, name, IsFightRunning() ? Location::Waiting : Location::Home, 0, {}});
    return lastId;
}

/// Removes computer opponents whose slot was given to a new player. This happens between fights: until then, the
/// opponent keeps fighting, and the player waits.
void Match::RemoveReplacedFighters() {
    for (size_t i = fighters.size(); i-- > 0;) {
        Fighter& before = fighters[i];
        auto next = std::find_if(fighters.begin() + static_cast<int>(i) + 1, fighters.end(),
                                 [&](auto& fighter) { return fighter.slot == before.slot; });
        if (next == fighters.end()) continue;
        SendToAll(messages.Encode("FighterLeft", before.id));
        if (before.controller == Controller::Substitute && next->name == before.name) {  // the player has returned
            next->wins = before.wins;
            SendToAll(DescribeFighter(*next));
        }
        fighters.erase(fighters.begin() + static_cast<int>(i));
    }
}

Bytes Match::DescribeFighter(const Fighter& fighter) const {
    static constexpr const char* kWords[] = {"home", "waiting", "fight", "fight", "podium"};
    return messages.Encode("FighterCame", fighter.id,
                           {{double(fighter.slot)},
                            {double(!fighter.IsPlayer())},
                            {0, fighter.name},
                            {double(fighter.wins)},
                            {0, kWords[static_cast<int>(fighter.location)]}});
}

void Match::Leave(Player& player) {
    Fighter& own = FighterOf(player);
    Location left = own.location;
    own.controller = Controller::Substitute;  // the computer continues for the player
    bool wasHost = host == &player;
    if (wasHost) host = ChooseHost();
    if (!host) return fighters.clear();
    for (Fighter& fighter : fighters)
        if (fighter.player == &player) fighter.player = host;
    if (left == Location::Waiting) {  // the player has no fighter in the arena
        SendToAll(messages.Encode("FighterLeft", own.id));
        fighters.erase(fighters.begin() + (&own - fighters.data()));
    } else {
        SendToAll(DescribeFighter(own));
    }
    if (wasHost) SendToAll(messages.Encode("HostIs", FighterOf(*host).id));
    HandleDeparture(left);
}

/// Returns the player who joined first, but prefers those who aren't waiting, because only they see the computer's
/// fighters.
Player* Match::ChooseHost() const {
    const Fighter* best = nullptr;
    for (const Fighter& fighter : fighters) {
        if (!fighter.IsPlayer()) continue;
        if (!best || (best->location == Location::Waiting && fighter.location != Location::Waiting)) best = &fighter;
    }
    return best ? best->player : nullptr;
}

Match::Fighter* Match::FindFighter(int id) {
    auto found = std::find_if(fighters.begin(), fighters.end(), [&](auto& fighter) { return fighter.id == id; });
    return found == fighters.end() ? nullptr : &*found;
}

/// Returns the fighter that the player controls personally.
Match::Fighter& Match::FighterOf(const Player& player) {
    return *std::find_if(fighters.begin(), fighters.end(),
                         [&](auto& fighter) { return fighter.player == &player && fighter.IsPlayer(); });
}

// --- Where the players are

bool Match::IsAnyPlayerAt(Location location) const {
    return std::any_of(fighters.begin(), fighters.end(),
                       [&](auto& fighter) { return fighter.IsPlayer() && fighter.location == location; });
}
bool Match::IsFightRunning() const { return IsAnyPlayerAt(Location::Loading) || IsAnyPlayerAt(Location::Fight); }

std::optional<int> Match::TimeoutSeconds(const Player& player) {
    switch (FighterOf(player).location) {
        case Location::Waiting: return {};  // others don't see this player, so their game may be silent
        case Location::Loading: return 45;  // games stop loading a map after 30 seconds
        default: return 20;                 // games send the state of their fighter all the time
    }
}

void Match::StartNextRound(std::vector<MessageValue> values, int fighterId) {
    round = (round + 1) & 0xff;
    values.back().number = round;
    bool isLastRound = values.at(values.size() - 2).number != 0;  // the podium follows, and then everybody goes home
    for (Fighter& fighter : fighters)
        if (fighter.slot == values.at(0).number && fighter.location != Location::Waiting) ++fighter.wins;
    if (!isLastRound) RemoveReplacedFighters();
    SendToAll(messages.Encode("MapChange", fighterId, values));
    for (Fighter& fighter : fighters) {
        if (isLastRound) fighter.wins = 0;
        bool isHome = fighter.location == Location::Waiting || fighter.location == Location::Home;
        fighter.location = !isLastRound ? Location::Loading : isHome ? Location::Home : Location::Podium;
    }
    if (isLastRound) RemoveReplacedFighters();
}

void Match::EnterFight(Fighter& own) {
    if (own.location != Location::Loading) return;
    own.location = Location::Fight;
    HandleDeparture(Location::Loading);
}

/// Called when a player has come home, either from the podium or because their game couldn't load the map. In the
/// second case, the player waits for the next round.
void Match::ReturnHome(Fighter& own) {
    Location left = own.location;
    if (left == Location::Podium) own.location = Location::Home;
    if (left == Location::Loading || left == Location::Fight) own.location = Location::Waiting;
    HandleDeparture(left);
}

/// Called when a player has left a location. Starts the fight if no other player is still loading the map. If no
/// players remain in the fight, those who were waiting for its end join the others at home.
void Match::HandleDeparture(Location left) {
    if (left == Location::Loading && !IsAnyPlayerAt(left) && IsAnyPlayerAt(Location::Fight))
        SendToAll(messages.Encode("MatchStarts", FighterOf(*host).id, {{double(round)}}));
    if (IsFightRunning() || !IsAnyPlayerAt(Location::Waiting)) return;
    RemoveReplacedFighters();
    for (Fighter& fighter : fighters) fighter.location = Location::Home;
    for (const Fighter& fighter : fighters) SendToAll(DescribeFighter(fighter));
}

// --- Messages

/// Returns whether a player may send this message about this fighter. Players may only send messages about fighters
/// that they control. Some messages are reserved for the host, who may send them about any fighter.
bool Match::MaySend(const Player& from, int fighterId, const MessageRule& rule) {
    if (rule.hostOnly || fighterId >= kFirstBossId) return &from == host;
    const Fighter* fighter = FindFighter(fighterId);
    return fighter && fighter->player == &from;
}

/// Returns whether a player sends a message more often than allowed. The limit is for messages that create objects,
/// which would soon fill the arena. It doesn't apply to the host, who creates weapons, bosses and the horde.
bool Match::ExceedsRateLimit(const Player& from, int fighterId, const MessageRule& rule) {
    constexpr int kBurstSeconds = 3;  // the messages of three seconds may arrive at one moment
    if (rule.perSecond == 0 || &from == host) return false;
    return !FindFighter(fighterId)->rateLimits[&rule].Allow(1, rule.perSecond, kBurstSeconds * rule.perSecond);
}

bool Match::Receive(Player& from, int number, Network::Reader body, const Bytes& frame) {
    const MessageRule* rule = messages.Find(number);
    if (!rule || rule->receiver == Receiver::Nobody || !body.Has(2)) return false;
    int fighterId = body.Read<uint16_t>();
    auto values = MessageTable::Decode(*rule, body);
    if (!values) return false;
    // Ignore the message, but stay connected: the player may have lost the right to send it while it was on its way.
    if (!MaySend(from, fighterId, *rule)) return true;
    if (rule->round != Round::Any && (static_cast<int>(values->back().number) & 0xff) != round) return true;
    if (ExceedsRateLimit(from, fighterId, *rule)) return true;
    if (rule->round == Round::Next) {
        StartNextRound(*values, fighterId);
        return true;
    }
    bool isDamage = rule->name == "UnitWasDamaged";
    if (isDamage && values->at(0).number != fighterId && values->at(1).number != fighterId) return true;
    switch (rule->receiver) {
        case Receiver::Relay: HandleRelayMessage(from, *rule, *values); break;
        case Receiver::Host: host->Send(frame); break;
        case Receiver::Others: SendToAll(frame, &from); break;
        case Receiver::All: SendToAll(frame); break;
        case Receiver::Nobody: break;
    }
    if (rule->name == "CameHome") ReturnHome(FighterOf(from));
    if (isDamage && values->at(2).number == kDeadlyDamage)
        SendToAll(messages.Encode("Die", static_cast<int>(values->at(1).number), {{values->at(0).number}}));
    return true;
}

void Match::HandleRelayMessage(Player& from, const MessageRule& rule, const std::vector<MessageValue>& values) {
    if (rule.name == "SendReadyUp" && (static_cast<int>(values[0].number) & 0xff) == round) EnterFight(FighterOf(from));
    if (rule.name == "AddFighter")
        if (auto slot = FindFreeSlot()) {
            const std::string name = SanitizeText(values[0].text, kMaxNameBytes);
            SendToAll(DescribeFighter(*FindFighter(AddFighter(from, *slot, name, Controller::Computer))));
        }
}

void Match::SendToAll(const Bytes& frame, const Player* except) {
    for (const Fighter& fighter : fighters)
        if (fighter.IsPlayer() && fighter.player != except) fighter.player->Send(frame);
}

}  // namespace brawl
