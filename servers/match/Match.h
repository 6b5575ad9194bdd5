#pragma once
#include <array>
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "servers/match/MessageTable.h"
#include "servers/match/Tally.h"

namespace brawl {

/// Whoever is connected, as far as a match must know.
class Player {
public:
    virtual ~Player() = default;
    virtual void Send(const Network::Bytes& frame) = 0;
};

/// One match: up to four fighters, of which a player drives one and the host the computer's, too: those of who left,
/// for example. It gives out places and ids, and hands messages on to whom they are for. Who breaks the rules is told
/// so by `false`, and has to go.
class Match {
public:
    static constexpr int kPlaces = 4;

    explicit Match(const MessageTable& messages) : messages(messages) {}

    /// False when there is no place left.
    bool Join(Player& player, const std::string& name);
    void Leave(Player& player);
    bool IsEmpty() const { return host == nullptr; }

    /// A message of one who has joined; `body` stands behind the number, and `frame` is all of it, as it came.
    bool Receive(Player& from, int number, Network::Reader body, const Network::Bytes& frame);

private:
    struct Fighter {
        int id;
        Player* player;
        bool byComputer;
        std::string name;
        std::map<const MessageRule*, Tally> said;  // of what may be said only so often
    };

    bool MakeRoom(const std::string& name);
    void Add(Player& player, const std::string& name, bool byComputer);
    void Remove(int place);
    std::optional<int> PlaceOf(int id) const;
    int IdOf(const Player& player) const;
    bool MaySay(const Player& from, int fighter, const MessageRule& rule) const;
    bool SaysItTooOften(const Player& from, int fighter, const MessageRule& rule);
    void Answer(Player& from, int fighter, const MessageRule& rule, const std::vector<MessageValue>& values);
    void SetReady(Player& player);
    void StartWhenReady();
    void NextRound(std::vector<MessageValue> values, int fighter);
    void TellAll(const Network::Bytes& frame, const Player* but = nullptr);
    Network::Bytes Introduce(int place) const;

    const MessageTable& messages;
    std::array<std::optional<Fighter>, kPlaces> fighters;
    std::vector<Player*> players;  // in the order of their coming; the first is the host
    std::vector<Player*> ready;
    std::vector<Player*> waiting;  // for the next round, at home
    Player* host = nullptr;
    bool isHome = true;  // everybody, before the first round and after the podium
    int round = 0;       // modulo 256, as the games count
    int lastId = 0;
};

}  // namespace brawl
