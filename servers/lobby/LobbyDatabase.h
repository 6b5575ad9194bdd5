#pragma once

#include <cstdint>
#include <initializer_list>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;

namespace brawl {

/// The lobby's memory: one SQLite file. What a committed transaction wrote survives a killed server.
class LobbyDatabase {
public:
    using Value = std::variant<int64_t, std::string>;

    struct Row {
        std::vector<Value> values;
        int64_t Number(size_t column) const;
        const std::string& Text(size_t column) const;
    };

    /// Everything asked during its life is kept as a whole by Commit, or forgotten.
    class Transaction {
    public:
        explicit Transaction(LobbyDatabase& database);
        ~Transaction();
        void Commit();

    private:
        LobbyDatabase& database;
        bool open;
    };

    explicit LobbyDatabase(const std::string& path);
    ~LobbyDatabase();
    LobbyDatabase(const LobbyDatabase&) = delete;
    LobbyDatabase& operator=(const LobbyDatabase&) = delete;

    /// Runs one statement; each ? takes the next argument. Throws std::runtime_error.
    std::vector<Row> Ask(const std::string& statement, const std::vector<Value>& arguments = {});

    /// The number that the last inserted row was given.
    int64_t LastNumber() const;

private:
    sqlite3* database = nullptr;
};

}  // namespace brawl
