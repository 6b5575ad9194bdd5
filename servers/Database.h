#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace brawl {

/// A server's memory: one SQLite file, for its owner's eyes only. Several programs may use it at once. What a committed
/// transaction wrote survives a killed server.
class Database {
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
        explicit Transaction(Database& database);
        ~Transaction();
        void Commit();

    private:
        Database& database;
        bool open;
    };

    /// The tables are statements that make what is missing.
    Database(const std::string& path, const char* tables);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    /// Runs one statement; each ? takes the next argument. Throws std::runtime_error.
    std::vector<Row> Ask(const std::string& statement, const std::vector<Value>& arguments = {});

    /// The number that the last inserted row was given.
    int64_t LastNumber() const;

private:
    void Close();

    sqlite3* database = nullptr;
    std::map<std::string, sqlite3_stmt*> statements;  // made ready once
};

}  // namespace brawl
