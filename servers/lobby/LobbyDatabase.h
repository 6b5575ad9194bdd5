#pragma once
#include "servers/Database.h"

namespace brawl {

/// The lobby's database file: users, chats and teams.
class LobbyDatabase : public Database {
public:
    explicit LobbyDatabase(const std::string& path);
};

}  // namespace brawl
