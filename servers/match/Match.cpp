#include "servers/match/Match.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace brawl {

using Network::Bytes;
using To = MessageRule::To;
using Round = MessageRule::Round;

static constexpr int kFirstOpponent = 0x4000;          // from here on, ids are those of bosses and the horde
static constexpr double kKillingBlow = 666.666015625;  // this damage means death, whatever health was left

/// A person takes the place of one whom the computer drives: their own, when they come back, or any when all are taken.
bool Match::MakeRoom(const std::string& name) {
    auto isOwn = [&](auto& fighter) { return fighter && fighter->byComputer && fighter->name == name; };
    auto place = std::find_if(fighters.rbegin(), fighters.rend(), isOwn);
    if (place == fighters.rend()) {
        if (std::count(fighters.begin(), fighters.end(), std::nullopt) > 0) return true;
        place = std::find_if(fighters.rbegin(), fighters.rend(), [](auto& fighter) { return fighter->byComputer; });
        if (place == fighters.rend()) return false;
    }
    Remove(static_cast<int>(fighters.rend() - place) - 1);
    return true;
}

bool Match::Join(Player& player, const std::string& name) {
    if (!MakeRoom(name)) return false;
    players.push_back(&player);
    if (!isHome) {  // has no part in this round, so nobody waits
        ready.push_back(&player);
        waiting.push_back(&player);
    }
    if (!host) host = &player;
    Add(player, name, false);
    return true;
}

void Match::Add(Player& player, const std::string& name, bool byComputer) {
    auto free = std::find(fighters.begin(), fighters.end(), std::nullopt);
    if (free == fighters.end()) return;
    int place = static_cast<int>(free - fighters.begin());
    do lastId = lastId % (kFirstOpponent - 1) + 1;  // who plays long keeps theirs
    while (PlaceOf(lastId));
    *free = Fighter{lastId, &player, byComputer, name, {}};
    if (byComputer) return TellAll(Introduce(place));

    player.Send(messages.Write("Welcome", (*free)->id, {{double(place)}, {double(round)}, {double(isHome)}}));
    for (int other = 0; other < kPlaces; ++other)
        if (fighters[other] && other != place) player.Send(Introduce(other));
    TellAll(Introduce(place));
    player.Send(messages.Write("HostIs", IdOf(*host)));
}

Bytes Match::Introduce(int place) const {
    const Fighter& fighter = *fighters[place];
    return messages.Write("FighterCame", fighter.id,
                          {{double(place)}, {double(fighter.byComputer)}, {0, fighter.name}});
}

void Match::Remove(int place) {
    int id = fighters[place]->id;
    fighters[place].reset();
    TellAll(messages.Write("FighterLeft", id));
}

void Match::Leave(Player& player) {
    std::erase(players, &player);
    std::erase(ready, &player);
    std::erase(waiting, &player);
    if (waiting.size() == players.size()) isHome = true;  // those who fought have all gone
    bool wasHost = host == &player;
    if (wasHost) host = players.empty() ? nullptr : players.front();
    for (int place = 0; place < kPlaces; ++place) {
        if (!fighters[place] || fighters[place]->player != &player) continue;
        if (!host) {
            Remove(place);
            continue;
        }
        bool isNews = !std::exchange(fighters[place]->byComputer, true);
        fighters[place]->player = host;
        if (isNews) TellAll(Introduce(place));
    }
    if (wasHost && host) TellAll(messages.Write("HostIs", IdOf(*host)));
    StartWhenReady();
}

std::optional<int> Match::PlaceOf(int id) const {
    for (int place = 0; place < kPlaces; ++place)
        if (fighters[place] && fighters[place]->id == id) return place;
    return {};
}

/// Of the fighter that the player drives in person.
int Match::IdOf(const Player& player) const {
    for (const auto& fighter : fighters)
        if (fighter && fighter->player == &player && !fighter->byComputer) return fighter->id;
    return 0;
}

/// Everybody speaks for their own fighters; the host also tells what the others' do, where only the host may say it.
bool Match::MaySay(const Player& from, int fighter, const MessageRule& rule) const {
    if (rule.hostOnly || fighter >= kFirstOpponent) return &from == host;
    std::optional<int> place = PlaceOf(fighter);
    return place && fighters[*place]->player == &from;
}

/// What makes things appear would soon fill everybody's arena. The host has the horde, the bosses and the weapons.
bool Match::SaysItTooOften(const Player& from, int fighter, const MessageRule& rule) {
    constexpr int kAtOnce = 3;  // seconds' worth
    if (rule.perSecond == 0 || &from == host) return false;
    return !fighters[*PlaceOf(fighter)]->said[&rule].Allows(1, rule.perSecond, kAtOnce * rule.perSecond);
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
        case To::Relay: Answer(from, fighter, *rule, *values); break;
        case To::Host: host->Send(frame); break;
        case To::Others: TellAll(frame, &from); break;
        case To::All: TellAll(frame); break;
        case To::Nobody: break;
    }
    if (isHarm && values->at(2).number == kKillingBlow)
        TellAll(messages.Write("Die", static_cast<int>(values->at(1).number), {{values->at(0).number}}));
    return true;
}

void Match::Answer(Player& from, int fighter, const MessageRule& rule, const std::vector<MessageValue>& values) {
    if (rule.name == "SendReadyUp" && (static_cast<int>(values[0].number) & 0xff) == round) SetReady(from);
    if (rule.name == "AddFighter") Add(from, values[0].text, true);
    if (rule.name == "RemoveFighter")
        if (auto place = PlaceOf(fighter); place && fighters[*place]->byComputer) Remove(*place);
}

void Match::SetReady(Player& player) {
    if (std::find(ready.begin(), ready.end(), &player) == ready.end()) ready.push_back(&player);
    StartWhenReady();
}

void Match::StartWhenReady() {
    if (players.empty() || ready.size() < players.size()) return;
    ready.clear();
    TellAll(messages.Write("MatchStarts", IdOf(*host), {{double(round)}}));
}

void Match::NextRound(std::vector<MessageValue> values, int fighter) {
    round = (round + 1) & 0xff;
    isHome = values.at(values.size() - 2).number != 0;  // the last change leads to the podium, and from there home
    ready.clear();
    waiting.clear();
    values.back().number = round;
    TellAll(messages.Write("MapChange", fighter, values));
}

void Match::TellAll(const Bytes& frame, const Player* but) {
    for (Player* player : players)
        if (player != but) player->Send(frame);
}

}  // namespace brawl
