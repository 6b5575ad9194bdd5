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
    virtual void Send(const Network::Bytes& message) = 0;

    /// A random number that no other player knows. If this player's game joins again, the relay recognizes it by this
    /// number.
    uint32_t returnKey = 0;
};

/// An online match with up to four fighters. Each player controls one of them. Fighters without a player are controlled
/// by the host's device. This class assigns slots and ids, stores where each player is, and forwards messages to their
/// receivers.
class Match {
public:
    static constexpr int kMaxFighters = 4;
    /// If fewer players take part, the games add bots. The first slots are therefore never empty, and the games rely on
    /// that: they ignore fighters behind an empty slot. This number must equal `minParticipants` in
    /// content/scripts/match/players.lua.
    static constexpr int kMinFighters = 3;
    static constexpr size_t kMaxNameBytes = 48;

    explicit Match(const MessageTable& messages) : messages(messages) {}

    /// Adds a player. Returns false if the match is full.
    bool AddPlayer(Player& player, const std::string& playerName);
    void RemovePlayer(Player& player);
    bool IsEmpty() const { return host == nullptr; }
    /// Returns after how many seconds without a message a player is disconnected. Returns nothing for players who wait
    /// for the next round, because they may stay silent.
    std::optional<int> InactivityTimeoutSeconds(const Player& player);

    /// Checks a message from a player and forwards it to its receivers. `messageBody` begins after the message's
    /// number. Returns false if the message is invalid, so that the player must be disconnected.
    bool ReceiveMessage(Player& sender, int messageNumber, Network::Reader messageBody,
                        const Network::Bytes& completeMessage);

private:
    /// Where a player is:
    ///
    /// - `Home`: in the home scene, while nobody fights
    /// - `Waiting`: in the home scene, while the others fight
    /// - `Loading`: the player's game is loading the next map
    /// - `Fight`: in a fight
    /// - `Podium`: on the podium after the last round
    enum class Location { Home, Waiting, Loading, Fight, Podium };
    /// Who controls a fighter. `Substitute` means that the player has left and the computer controls the fighter
    /// instead, until the player returns or another player gets the slot.
    enum class Controller { Player, Substitute, Computer };

    struct Fighter {
        int id;
        int slot;        ///< 0 to 3; the position in the games' lists of players
        Player* player;  ///< the player whose device controls the fighter
        Controller controller;
        std::string name;
        Location location;
        int wins = 0;                                          ///< rounds won in this match
        std::map<const MessageRule*, RateLimiter> rateLimits;  ///< for messages with `perSecond`
        bool IsPlayer() const { return controller == Controller::Player; }
    };

    std::optional<int> FindFreeSlot() const;
    std::optional<int> ChooseSlot(const std::string& playerName) const;
    int AddFighter(Player& player, int slot, const std::string& name, Controller controller);
    void RemoveReplacedFighters();
    Network::Bytes EncodeFighter(const Fighter& fighter) const;
    Player* ChooseHost() const;
    Fighter* FindFighter(int id);
    Fighter& GetOwnFighter(const Player& player);

    bool IsAnyPlayerAt(Location location) const;
    bool IsFightRunning() const;
    void StartNextRound(std::vector<MessageValue> mapChangeArguments, int senderFighterId);
    void OnPlayerLoadedMap(Fighter& fighter);
    void OnPlayerReturnedHome(Fighter& fighter);
    void OnPlayerLeftLocation(Location oldLocation);

    bool MaySend(const Player& sender, int fighterId, const MessageRule& rule);
    bool AllowMessage(const Player& sender, int fighterId, const MessageRule& rule);
    void ExecuteRelayCommand(Player& sender, const MessageRule& command, const std::vector<MessageValue>& arguments);
    void SendToAll(const Network::Bytes& message, const Player* exceptPlayer = nullptr);

    const MessageTable& messages;
    std::vector<Fighter> fighters;  // in the order in which they joined
    Player* host = nullptr;
    int round = 0;  // number of the round modulo 256, as in the games
    int lastId = 0;
};

}  // namespace brawl
