/*
 * Passes the path and one SQL script to the base class, which creates the tables and indexes that
 * the lobby's other classes query directly. Message ids also serve as the delivery order:
 * LobbyChat compares them with "read" and "heard", so an id must never be reused or go backwards,
 * even after messages are deleted.
 */
#include "servers/lobby/LobbyDatabase.h"

namespace brawl {

// The script can run again on an existing file, but IF NOT EXISTS leaves an existing table as it
// is, so a new column also needs an ALTER TABLE, as the LobbyChat constructor does for "heard".
// SQLite adds a table's sqlite_sequence row only at its first insert, hence the INSERT before the
// UPDATE. At time 1000, a seq of 40 becomes 1000 and the next id is 1001, while a seq of 1200
// stays.
LobbyDatabase::LobbyDatabase(const std::string& path)
    : Database(path, R"(
PRAGMA synchronous = NORMAL;
CREATE TABLE IF NOT EXISTS users (aid TEXT PRIMARY KEY, name TEXT, icon TEXT DEFAULT '', nation TEXT DEFAULT '',
    intro TEXT DEFAULT '', gender TEXT DEFAULT '', extra TEXT DEFAULT '', seen INTEGER DEFAULT 0,
    played INTEGER DEFAULT 0);
CREATE TABLE IF NOT EXISTS refusals (aid TEXT, setting TEXT, refused INTEGER, PRIMARY KEY (aid, setting));
CREATE TABLE IF NOT EXISTS follows (aid TEXT, target TEXT, PRIMARY KEY (aid, target));
CREATE INDEX IF NOT EXISTS followers ON follows (target);
CREATE TABLE IF NOT EXISTS channels (channel INTEGER PRIMARY KEY AUTOINCREMENT, members TEXT UNIQUE);
-- "read" and "heard" are the last messages that the member has read and received.
CREATE TABLE IF NOT EXISTS channel_members (channel INTEGER, aid TEXT, read INTEGER DEFAULT 0,
    heard INTEGER DEFAULT 0, PRIMARY KEY (channel, aid));
CREATE INDEX IF NOT EXISTS channels_of_user ON channel_members (aid);
CREATE TABLE IF NOT EXISTS messages (message INTEGER PRIMARY KEY AUTOINCREMENT, channel INTEGER, poster TEXT,
    text TEXT, type INTEGER, ts INTEGER);
CREATE INDEX IF NOT EXISTS messages_of_channel ON messages (channel, message);
CREATE INDEX IF NOT EXISTS messages_of_poster ON messages (poster, message);
CREATE TABLE IF NOT EXISTS teams (team INTEGER PRIMARY KEY AUTOINCREMENT, size INTEGER, game TEXT);
CREATE TABLE IF NOT EXISTS team_members (joined INTEGER PRIMARY KEY AUTOINCREMENT, team INTEGER, aid TEXT UNIQUE);
CREATE INDEX IF NOT EXISTS members_of_team ON team_members (team, joined);
-- Invitations to a team (kind 'invite') and requests to join one ('enquire').
CREATE TABLE IF NOT EXISTS offers (offer INTEGER PRIMARY KEY AUTOINCREMENT, kind TEXT, team INTEGER, sender TEXT,
    receiver TEXT, until INTEGER);
-- Begin new ids at the current time, in seconds since 1970. After an older database was restored, new messages and
-- channels would otherwise get ids that running games already know from other ones.
INSERT INTO sqlite_sequence SELECT name, 0 FROM sqlite_schema
    WHERE sql LIKE '%AUTOINCREMENT%' AND name NOT IN (SELECT name FROM sqlite_sequence);
UPDATE sqlite_sequence SET seq = max(seq, unixepoch());
)") {}

}  // namespace brawl
