#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace brawl {

/// An account that may use the lobby. Its client sends the token with each request.
struct LobbyAccount {
    std::string aid;  // account id
    std::string token;
    std::string name;
    int64_t validUntil = 0;  // seconds since 1970; 0 = never expires
};

/// The content of the settings file. servers/lobby/lobby.json is an example.
struct LobbySettings {
    std::string listen = "127.0.0.1:5011";
    std::string database = "lobby.db";
    std::string certificate;  // PEM file; together with `key`, it turns on TLS
    std::string key;
    bool plainText = false;          // lets other computers connect without TLS
    std::string networkCertificate;  // PEM file with certificate and key; other computers can then connect by TLS
    int networkPort = 5013;
    int64_t longestSilence = 90;  // seconds after which a silent client is disconnected
    std::string gameId = "brawlweave";
    std::string gameName = "Brawlweave";
    std::vector<LobbyAccount> accounts;
    std::string issuer;  // file with the public key of the account service, whose tokens are accepted, too

    /// Reads a settings file. Paths in this file are relative to its folder. If reading fails, throws
    /// std::runtime_error with the file's name and the reason.
    static LobbySettings Read(const std::string& path);
};

}  // namespace brawl
