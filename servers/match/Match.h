#pragma once
#include <map>
#include <optional>
#include <string>
#include <vector>

#include "servers/RateLimiter.h"
#include "servers/match/MessageTable.h"

namespace brawl {

/// A player who is connected to the relay.
class Player {
public:
    virtual ~Player() = default;
    virtual void Send(const Network::Bytes& frame) = 0;
};

/// One online match with up to four fighters. Each player controls one of them. The host also controls the computer's
/// fighters, including those of players who have left. This class assigns slots and ids, knows where each player is,
/// and forwards messages to their receivers.
class Match {
public:
    static constexpr int kMaxFighters = 4;
    static constexpr size_t kMaxNameBytes = 48;

    explicit Match(const MessageTable& messages) : messages(messages) {}

    /// Returns false if the match is full.
    bool Join(Player& player, const std::string& name);
    void Leave(Player& player);
    bool IsEmpty() const { return host == nullptr; }
    /// Returns after how many seconds without a message a player must be disconnected, even if the connection still
    /// works. Returns nothing for players who wait for the next round.
    std::optional<int> TimeoutSeconds(const Player& player);

    /// Handles a message of a player. `body` begins after the message's number; `frame` is the whole message, as it is
    /// forwarded. Returns false if the message is invalid and the player must be disconnected.
    bool Receive(Player& from, int number, Network::Reader body, const Network::Bytes& frame);

private:
    /// Where a player is. `Loading` means that the game loads the next map. The other states are explained in
    /// content/scripts/online/participants.lua.
    enum class Location { Home, Waiting, Loading, Fight, Podium };
    /// Who controls a fighter. `Substitute` means that the player has left, and the computer continues until they
    /// return or another player gets the slot.
    enum class Controller { Player, Substitute, Computer };

    struct Fighter {
        int id;
        int slot;        ///< 0 to 3; the position in the games' lists of players
        Player* player;  ///< whose device controls it
        Controller controller;
        std::string name;
        Location location;
        int wins = 0;                                          ///< rounds won in this match
        std::map<const MessageRule*, RateLimiter> rateLimits;  ///< for messages with `perSecond`
        bool IsPlayer() const { return controller == Controller::Player; }
    };

    std::optional<int> FindFreeSlot() const;
    std::optional<int> ChooseSlot(const std::string& name) const;
    int AddFighter(Player& player, int slot, const std::string& name, Controller controller);
    void RemoveReplacedFighters();
    Network::Bytes DescribeFighter(const Fighter& fighter) const;
    Player* ChooseHost() const;
    Fighter* FindFighter(int id);
    Fighter& FighterOf(const Player& player);

    bool IsAnyPlayerAt(Location location) const;
    bool IsFightRunning() const;
    void StartNextRound(std::vector<MessageValue> values, int fighterId);
    void EnterFight(Fighter& own);
    void ReturnHome(Fighter& own);
    void HandleDeparture(Location left);

    bool MaySend(const Player& from, int fighterId, const MessageRule& rule);
    bool ExceedsRateLimit(const Player& from, int fighterId, const MessageRule& rule);
    void HandleRelayMessage(Player& from, const MessageRule& rule, const std::vector<MessageValue>& values);
    void SendToAll(const Network::Bytes& frame, const Player* except = nullptr);

    const MessageTable& messages;
    std::vector<Fighter> fighters;  // in the order in which they joined
    Player* host = nullptr;
    int round = 0;  // modulo 256, as in the games
    int lastId = 0;
};

}  // namespace brawl
