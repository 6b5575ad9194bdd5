#pragma once
#include "servers/Database.h"

namespace brawl {

/// What the lobby remembers.
class LobbyDatabase : public Database {
public:
    explicit LobbyDatabase(const std::string& path);
};

}  // namespace brawl
