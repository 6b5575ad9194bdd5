#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "servers/Tally.h"
#include "servers/match/MessageTable.h"

namespace brawl {

/// Whoever is connected, as far as a match must know.
class Player {
public:
    virtual ~Player() = default;
    virtual void Send(const Network::Bytes& frame) = 0;
};

/// One match: up to four fighters, of which a player drives one and the host the computer's, too: those of who left,
/// for example. It gives out places and ids, knows where everybody is, and hands messages on to whom they are for. Who
/// breaks the rules is told so by `false`, and has to go.
class Match {
public:
    static constexpr int kPlaces = 4;
    static constexpr size_t kLongestName = 48;  // bytes

    explicit Match(const MessageTable& messages) : messages(messages) {}

    /// False when there is no place left.
    bool Join(Player& player, const std::string& name);
    void Leave(Player& player);
    bool IsEmpty() const { return host == nullptr; }
    /// After how many seconds of silence somebody has gone, though their machine still answers; none for who waits.
    std::optional<int> LongestSilence(const Player& player);

    /// A message of one who has joined; `body` stands behind the number, and `frame` is all of it, as it came.
    bool Receive(Player& from, int number, Network::Reader body, const Network::Bytes& frame);

private:
    /// content/scripts/online/participants.lua explains the words.
    enum class Where { Home, Waiting, OnTheWay, Fight, Podium };
    /// Who is away has gone, and the computer goes on for them until they come back or the place is given away.
    enum class Driver { Person, ForWhoIsAway, Computer };

    struct Fighter {
        int id, place;
        Player* player;  ///< whose device drives it
        Driver driver;
        std::string name;
        Where where;
        int wins = 0;                              ///< rounds of this match
        std::map<const MessageRule*, Tally> said;  ///< of what may be said only so often
        bool IsPersons() const { return driver == Driver::Person; }
    };

    std::optional<int> FreePlace() const;
    std::optional<int> PlaceFor(const std::string& name) const;
    int Add(Player& player, int place, const std::string& name, Driver driver);
    void GivePlaces();
    Network::Bytes Introduce(const Fighter& fighter) const;
    Player* ChooseHost() const;
    Fighter* Find(int id);
    Fighter& OwnOf(const Player& player);

    bool IsAnybody(Where where) const;
    bool IsFight() const;
    void NextRound(std::vector<MessageValue> values, int fighter);
    void Arrive(Fighter& own);
    void ComeHome(Fighter& own);
    void GoOnWithout(Where left);

    bool MaySay(const Player& from, int fighter, const MessageRule& rule);
    bool SaysItTooOften(const Player& from, int fighter, const MessageRule& rule);
    void Answer(Player& from, const MessageRule& rule, const std::vector<MessageValue>& values);
    void TellAll(const Network::Bytes& frame, const Player* but = nullptr);

    const MessageTable& messages;
    std::vector<Fighter> fighters;  // in the order of their coming
    Player* host = nullptr;
    int round = 0;  // modulo 256, as the games count
    int lastId = 0;
};

}  // namespace brawl
