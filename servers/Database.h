#pragma once

#include <cstdint>
#include <map>
#include <string>
#include <variant>
#include <vector>

struct sqlite3;
struct sqlite3_stmt;

namespace brawl {

/// A SQLite database file that only its owner can read. Several programs may use it at the same time. Committed
/// transactions are kept even if the server is killed.
class Database {
public:
    using Value = std::variant<int64_t, std::string>;

    struct Row {
        std::vector<Value> values;
        int64_t Number(size_t column) const;
        const std::string& Text(size_t column) const;
    };

    /// Combines all statements that run while this object exists into one transaction. The destructor undoes their
    /// changes unless `Commit` was called.
    class Transaction {
    public:
        explicit Transaction(Database& database);
        ~Transaction();
        void Commit();

    private:
        Database& database;
        bool open;
    };

    /// Opens or creates the file. `schema` is SQL that creates missing tables. Throws std::runtime_error if the file is
    /// damaged or can't be used.
    Database(const std::string& path, const char* schema);
    ~Database();
    Database(const Database&) = delete;
    Database& operator=(const Database&) = delete;

    /// Runs one SQL statement and returns the resulting rows. Each ? in the statement stands for the next argument.
    /// Throws std::runtime_error if the statement fails.
    std::vector<Row> Run(const std::string& statement, const std::vector<Value>& arguments = {});

    int64_t LastInsertId() const;

private:
    void Close();

    sqlite3* database = nullptr;
    std::map<std::string, sqlite3_stmt*> statements;  // prepared statements, by their SQL text
};

}  // namespace brawl
