#include "servers/lobby/LobbyDatabase.h"

#include <locale.h>
#include <sqlite3.h>
#include <wctype.h>

#include <memory>
#include <stdexcept>

namespace brawl {

namespace {

const char* const tables[] = {
    "PRAGMA journal_mode = WAL",
    "PRAGMA synchronous = NORMAL",
    "CREATE TABLE IF NOT EXISTS users (aid TEXT PRIMARY KEY, name TEXT, icon TEXT DEFAULT '', nation TEXT DEFAULT '',"
    " intro TEXT DEFAULT '', gender TEXT DEFAULT '', extra TEXT DEFAULT '', seen INTEGER DEFAULT 0,"
    " played INTEGER DEFAULT 0, delivered INTEGER DEFAULT 0)",
    "CREATE TABLE IF NOT EXISTS refusals (aid TEXT, setting TEXT, refused INTEGER, PRIMARY KEY (aid, setting))",
    "CREATE TABLE IF NOT EXISTS follows (aid TEXT, target TEXT, PRIMARY KEY (aid, target))",
    "CREATE INDEX IF NOT EXISTS followers ON follows (target)",
    "CREATE TABLE IF NOT EXISTS channels (channel INTEGER PRIMARY KEY AUTOINCREMENT, members TEXT UNIQUE)",
    "CREATE TABLE IF NOT EXISTS channel_members (channel INTEGER, aid TEXT, read INTEGER DEFAULT 0,"
    " PRIMARY KEY (channel, aid))",
    "CREATE INDEX IF NOT EXISTS channels_of_user ON channel_members (aid)",
    "CREATE TABLE IF NOT EXISTS messages (message INTEGER PRIMARY KEY AUTOINCREMENT, channel INTEGER, poster TEXT,"
    " text TEXT, type INTEGER, ts INTEGER)",
    "CREATE INDEX IF NOT EXISTS messages_of_channel ON messages (channel, message)",
    "CREATE INDEX IF NOT EXISTS messages_of_poster ON messages (poster, message)",
    "CREATE TABLE IF NOT EXISTS teams (team INTEGER PRIMARY KEY AUTOINCREMENT, size INTEGER, game TEXT)",
    "CREATE TABLE IF NOT EXISTS team_members (joined INTEGER PRIMARY KEY AUTOINCREMENT, team INTEGER,"
    " aid TEXT UNIQUE)",
    // Invitations into a team and requests to be let in, told apart by kind.
    "CREATE TABLE IF NOT EXISTS offers (offer INTEGER PRIMARY KEY AUTOINCREMENT, kind TEXT, team INTEGER,"
    " sender TEXT, receiver TEXT, until INTEGER)",
};

/// Makes letters of any script small. SQLite's own "lower" knows the English ones. By way of the large letter, as some
/// have two small ones.
void Fold(sqlite3_context* context, int, sqlite3_value** arguments) {
    static const locale_t letters = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const auto* text = static_cast<const char16_t*>(sqlite3_value_text16(arguments[0]));
    std::u16string folded(text, sqlite3_value_bytes16(arguments[0]) / sizeof *text);
    for (char16_t& letter : folded) letter = static_cast<char16_t>(towlower_l(towupper_l(letter, letters), letters));
    sqlite3_result_text16(context, folded.data(), static_cast<int>(folded.size() * sizeof *text), SQLITE_TRANSIENT);
}

}  // namespace

int64_t LobbyDatabase::Row::Number(size_t column) const { return std::get<int64_t>(values.at(column)); }

const std::string& LobbyDatabase::Row::Text(size_t column) const { return std::get<std::string>(values.at(column)); }

LobbyDatabase::Transaction::Transaction(LobbyDatabase& database) : database(database), open(true) {
    database.Ask("BEGIN IMMEDIATE");
}

LobbyDatabase::Transaction::~Transaction() {
    if (open) sqlite3_exec(database.database, "ROLLBACK", nullptr, nullptr, nullptr);
}

void LobbyDatabase::Transaction::Commit() {
    database.Ask("COMMIT");
    open = false;
}

LobbyDatabase::LobbyDatabase(const std::string& path) {
    if (sqlite3_open(path.c_str(), &database) != SQLITE_OK) {
        const std::string problem = sqlite3_errmsg(database);
        sqlite3_close(database);
        throw std::runtime_error(path + ": " + problem);
    }
    sqlite3_busy_timeout(database, 5000);
    sqlite3_create_function(database, "fold", 1, SQLITE_UTF8, nullptr, Fold, nullptr, nullptr);
    try {
        if (Ask("PRAGMA quick_check(1)").at(0).Text(0) != "ok") throw std::runtime_error("some of it is damaged");
        for (const char* table : tables) Ask(table);
    } catch (const std::runtime_error& problem) {
        sqlite3_close(database);
        throw std::runtime_error(path + " can't be used; a backup may take its place. " + problem.what());
    }
}

LobbyDatabase::~LobbyDatabase() { sqlite3_close(database); }

std::vector<LobbyDatabase::Row> LobbyDatabase::Ask(const std::string& statement, const std::vector<Value>& arguments) {
    sqlite3_stmt* prepared = nullptr;
    if (sqlite3_prepare_v2(database, statement.c_str(), -1, &prepared, nullptr) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(database));
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> release(prepared, sqlite3_finalize);

    int position = 0;
    for (const Value& argument : arguments) {
        ++position;
        if (auto* number = std::get_if<int64_t>(&argument)) {
            sqlite3_bind_int64(prepared, position, *number);
        } else {
            const std::string& text = std::get<std::string>(argument);
            sqlite3_bind_text(prepared, position, text.data(), static_cast<int>(text.size()), SQLITE_STATIC);
        }
    }

    std::vector<Row> rows;
    int step;
    while ((step = sqlite3_step(prepared)) == SQLITE_ROW) {
        Row row;
        for (int i = 0; i < sqlite3_column_count(prepared); ++i) {
            if (sqlite3_column_type(prepared, i) == SQLITE_INTEGER) {
                row.values.emplace_back(static_cast<int64_t>(sqlite3_column_int64(prepared, i)));
            } else {
                const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(prepared, i));
                row.values.emplace_back(std::string(text ? text : "", sqlite3_column_bytes(prepared, i)));
            }
        }
        rows.push_back(std::move(row));
    }
    if (step != SQLITE_DONE) throw std::runtime_error(sqlite3_errmsg(database));
    return rows;
}

int64_t LobbyDatabase::LastNumber() const { return sqlite3_last_insert_rowid(database); }

}  // namespace brawl
