#include "servers/match/Match.h"

#include <algorithm>
#include <array>
#include <cmath>

#include "servers/Name.h"

namespace brawl {

using Network::Bytes;
using To = MessageRule::To;
using Round = MessageRule::Round;

static constexpr int kFirstOpponent = 0x4000;          // from here on, ids are those of bosses and the horde
static constexpr double kKillingBlow = 666.666015625;  // this damage means death, whatever health was left

// --- Who takes part

std::optional<int> Match::FreePlace() const {
    for (int place = 0; place < kPlaces; ++place)
        if (std::none_of(fighters.begin(), fighters.end(), [&](auto& one) { return one.place == place; })) return place;
    return {};
}

/// People get their own place back, a free one, or that of an opponent whom nobody else is about to replace.
std::optional<int> Match::PlaceFor(const std::string& name) const {
    std::array<const Fighter*, kPlaces> last{};
    for (const Fighter& one : fighters) last[one.place] = &one;
    std::optional<int> own, free = FreePlace(), others;
    for (const Fighter* one : last) {
        if (!one || one->IsPersons()) continue;
        others = one->place;
        if (one->driver == Driver::ForWhoIsAway && one->name == name) own = others;
    }
    return own ? own : free ? free : others;
}

bool Match::Join(Player& player, const std::string& name) {
    std::optional<int> place = PlaceFor(name);
    if (!place) return false;
    if (!host) host = &player;
    int id = Add(player, *place, name, Driver::Person);
    player.Send(messages.Write("Welcome", id, {{double(*place)}, {double(round)}}));
    if (!IsFight()) GivePlaces();
    for (const Fighter& other : fighters)
        if (other.id != id) player.Send(Introduce(other));
    TellAll(Introduce(*Find(id)));
    player.Send(messages.Write("HostIs", OwnOf(*host).id));
    return true;
}

/// Returns the fighter's id.
int Match::Add(Player& player, int place, const std::string& name, Driver driver) {
    do lastId = lastId % (kFirstOpponent - 1) + 1;  // who plays long keeps theirs
    while (Find(lastId));
    fighters.push_back({lastId, place, &player, driver, name, IsFight() ? Where::Waiting : Where::Home, 0, {}});
    return lastId;
}

/// An opponent whose place was given away in the middle of a fight has fought on until now.
void Match::GivePlaces() {
    for (size_t i = fighters.size(); i-- > 0;) {
        Fighter& before = fighters[i];
        auto next = std::find_if(fighters.begin() + static_cast<int>(i) + 1, fighters.end(),
                                 [&](auto& one) { return one.place == before.place; });
        if (next == fighters.end()) continue;
        TellAll(messages.Write("FighterLeft", before.id));
        if (before.driver == Driver::ForWhoIsAway && next->name == before.name) {  // who is back
            next->wins = before.wins;
            TellAll(Introduce(*next));
        }
        fighters.erase(fighters.begin() + static_cast<int>(i));
    }
}

Bytes Match::Introduce(const Fighter& fighter) const {
    static constexpr const char* kWords[] = {"home", "waiting", "fight", "fight", "podium"};
    return messages.Write("FighterCame", fighter.id,
                          {{double(fighter.place)},
                           {double(!fighter.IsPersons())},
                           {0, fighter.name},
                           {double(fighter.wins)},
                           {0, kWords[static_cast<int>(fighter.where)]}});
}

void Match::Leave(Player& player) {
    Fighter& own = OwnOf(player);
    Where left = own.where;
    own.driver = Driver::ForWhoIsAway;  // who fights on
    bool wasHost = host == &player;
    if (wasHost) host = ChooseHost();
    if (!host) return fighters.clear();
    for (Fighter& fighter : fighters)
        if (fighter.player == &player) fighter.player = host;
    if (left == Where::Waiting) {  // and never fought
        TellAll(messages.Write("FighterLeft", own.id));
        fighters.erase(fighters.begin() + (&own - fighters.data()));
    } else {
        TellAll(Introduce(own));
    }
    if (wasHost) TellAll(messages.Write("HostIs", OwnOf(*host).id));
    GoOnWithout(left);
}

/// Whoever came first, but rather one who sees the computer's fighters.
Player* Match::ChooseHost() const {
    const Fighter* best = nullptr;
    for (const Fighter& one : fighters) {
        if (!one.IsPersons()) continue;
        if (!best || (best->where == Where::Waiting && one.where != Where::Waiting)) best = &one;
    }
    return best ? best->player : nullptr;
}

Match::Fighter* Match::Find(int id) {
    auto found = std::find_if(fighters.begin(), fighters.end(), [&](auto& one) { return one.id == id; });
    return found == fighters.end() ? nullptr : &*found;
}

/// The fighter that the player drives in person.
Match::Fighter& Match::OwnOf(const Player& player) {
    return *std::find_if(fighters.begin(), fighters.end(),
                         [&](auto& one) { return one.player == &player && one.IsPersons(); });
}

// --- Where they are

bool Match::IsAnybody(Where where) const {
    return std::any_of(fighters.begin(), fighters.end(),
                       [&](auto& one) { return one.IsPersons() && one.where == where; });
}
bool Match::IsFight() const { return IsAnybody(Where::OnTheWay) || IsAnybody(Where::Fight); }

std::optional<int> Match::LongestSilence(const Player& player) {
    switch (OwnOf(player).where) {
        case Where::Waiting: return {};   // nobody there would hear it
        case Where::OnTheWay: return 45;  // a map that doesn't come is given up after 30
        default: return 20;               // among others, a game speaks all the time
    }
}

void Match::NextRound(std::vector<MessageValue> values, int fighter) {
    round = (round + 1) & 0xff;
    values.back().number = round;
    bool isLast = values.at(values.size() - 2).number != 0;  // leads to the podium, and from there home
    for (Fighter& one : fighters)
        if (one.place == values.at(0).number && one.where != Where::Waiting) ++one.wins;
    if (!isLast) GivePlaces();
    TellAll(messages.Write("MapChange", fighter, values));
    for (Fighter& one : fighters) {
        if (isLast) one.wins = 0;
        bool isAtHome = one.where == Where::Waiting || one.where == Where::Home;
        one.where = !isLast ? Where::OnTheWay : isAtHome ? Where::Home : Where::Podium;
    }
    if (isLast) GivePlaces();
}

void Match::Arrive(Fighter& own) {
    if (own.where != Where::OnTheWay) return;
    own.where = Where::Fight;
    GoOnWithout(Where::OnTheWay);
}

/// From the podium, or from a fight whose map can't be had: who does that waits for the next one.
void Match::ComeHome(Fighter& own) {
    Where left = own.where;
    if (left == Where::Podium) own.where = Where::Home;
    if (left == Where::OnTheWay || left == Where::Fight) own.where = Where::Waiting;
    GoOnWithout(left);
}

/// Somebody is there no more. The fight begins once nobody is on the way; when all have left it, those who wait for its
/// end are at home with everybody.
void Match::GoOnWithout(Where left) {
    if (left == Where::OnTheWay && !IsAnybody(left) && IsAnybody(Where::Fight))
        TellAll(messages.Write("MatchStarts", OwnOf(*host).id, {{double(round)}}));
    if (IsFight() || !IsAnybody(Where::Waiting)) return;
    GivePlaces();
    for (Fighter& one : fighters) one.where = Where::Home;
    for (const Fighter& one : fighters) TellAll(Introduce(one));
}

// --- What they say

/// Everybody speaks for their own fighters; the host also tells what the others' do, where only the host may say it.
bool Match::MaySay(const Player& from, int fighter, const MessageRule& rule) {
    if (rule.hostOnly || fighter >= kFirstOpponent) return &from == host;
    const Fighter* one = Find(fighter);
    return one && one->player == &from;
}

/// What makes things appear would soon fill everybody's arena. The host has the horde, the bosses and the weapons.
bool Match::SaysItTooOften(const Player& from, int fighter, const MessageRule& rule) {
    constexpr int kAtOnce = 3;  // seconds' worth
    if (rule.perSecond == 0 || &from == host) return false;
    return !Find(fighter)->said[&rule].Allows(1, rule.perSecond, kAtOnce * rule.perSecond);
}

bool Match::Receive(Player& from, int number, Network::Reader body, const Bytes& frame) {
    const MessageRule* rule = messages.Find(number);
    if (!rule || rule->to == To::Nobody || !body.Has(2)) return false;
    int fighter = body.Read<uint16_t>();
    auto values = MessageTable::Read(*rule, body);
    if (!values) return false;
    // Not a reason to go: its right may have ended while the message was under way.
    if (!MaySay(from, fighter, *rule)) return true;
    if (rule->round != Round::Any && (static_cast<int>(values->back().number) & 0xff) != round) return true;
    if (SaysItTooOften(from, fighter, *rule)) return true;
    if (rule->round == Round::Next) {
        NextRound(*values, fighter);
        return true;
    }
    bool isHarm = rule->name == "UnitWasDamaged";
    if (isHarm && values->at(0).number != fighter && values->at(1).number != fighter) return true;
    switch (rule->to) {
        case To::Relay: Answer(from, *rule, *values); break;
        case To::Host: host->Send(frame); break;
        case To::Others: TellAll(frame, &from); break;
        case To::All: TellAll(frame); break;
        case To::Nobody: break;
    }
    if (rule->name == "CameHome") ComeHome(OwnOf(from));
    if (isHarm && values->at(2).number == kKillingBlow)
        TellAll(messages.Write("Die", static_cast<int>(values->at(1).number), {{values->at(0).number}}));
    return true;
}

void Match::Answer(Player& from, const MessageRule& rule, const std::vector<MessageValue>& values) {
    if (rule.name == "SendReadyUp" && (static_cast<int>(values[0].number) & 0xff) == round) Arrive(OwnOf(from));
    if (rule.name == "AddFighter")
        if (auto place = FreePlace()) {
            const std::string name = TidyName(values[0].text, kLongestName);
            TellAll(Introduce(*Find(Add(from, *place, name, Driver::Computer))));
        }
}

void Match::TellAll(const Bytes& frame, const Player* but) {
    for (const Fighter& one : fighters)
        if (one.IsPersons() && one.player != but) one.player->Send(frame);
}

}  // namespace brawl
