#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace brawl {

/// Who may use the lobby. The token is what the client shows with every request.
struct LobbyAccount {
    std::string aid;
    std::string token;
    std::string name;
    int64_t validUntil = 0;  // seconds since 1970; 0 = for ever
};

/// Somebody who lives in the lobby so that it isn't empty, but never logs in.
struct LobbyNeighbour {
    std::string aid, name, icon, nation, gender, intro;
    std::vector<std::string> follows;
    bool greets = false;  // follows whoever is new
};

/// The server's settings file: see servers/lobby/lobby.json for one that works.
struct LobbySettings {
    std::string listen = "127.0.0.1:5011";
    std::string database = "lobby.db";  // beside the settings file, unless absolute
    std::string certificate;            // PEM files; both together switch TLS on
    std::string key;
    bool plainText = false;  // lets other machines connect without TLS
    std::string door;        // a certificate with its key: other machines come in by the port below, by TLS
    int doorPort = 5013;
    int64_t longestSilence = 90;  // seconds; a client sends something every 30
    std::string gameId = "brawlweave";
    std::string gameName = "Brawlweave";
    std::vector<LobbyAccount> accounts;
    std::vector<LobbyNeighbour> neighbours;
    std::string issuer;  // the public key of a service whose tokens are taken as well

    /// Throws std::runtime_error that names the file and what is wrong with it.
    static LobbySettings Read(const std::string& path);
};

}  // namespace brawl
