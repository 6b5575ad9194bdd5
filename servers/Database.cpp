/*
 * Wraps one SQLite connection. The constructor opens the file, restricts its permissions, checks
 * it for damage and applies the schema. After that all SQL goes through `Run`, which compiles each
 * distinct text once, keeps it in `statements` and copies the results out. A `Transaction` sends
 * its BEGIN and COMMIT through the same `Run`, so it covers whatever runs on this connection in
 * between. Failures of SQLite surface as std::runtime_error.
 */
#include "servers/Database.h"

#include <locale.h>
#include <sqlite3.h>
#include <wctype.h>

#include <filesystem>
#include <memory>
#include <stdexcept>

namespace brawl {

namespace {

/// Implements the SQL function fold(text), which converts letters of all alphabets to lower case. SQLite's lower()
/// converts only English letters. The text is converted to upper case first, because some letters have two lower-case
/// forms, such as σ and ς.
void FoldCase(sqlite3_context* context, int, sqlite3_value** arguments) {
    static const locale_t utf8Locale = newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr);
    const auto* text = static_cast<const char16_t*>(sqlite3_value_text16(arguments[0]));
    // The size is in bytes: "Ab" has 4 in UTF-16, which gives 2 elements.
    std::u16string folded(text, sqlite3_value_bytes16(arguments[0]) / sizeof *text);
    for (char16_t& letter : folded)
        letter = static_cast<char16_t>(towlower_l(towupper_l(letter, utf8Locale), utf8Locale));
    // SQLITE_TRANSIENT makes SQLite copy the text, because `folded` is destroyed on return.
    sqlite3_result_text16(context, folded.data(), static_cast<int>(folded.size() * sizeof *text), SQLITE_TRANSIENT);
}

/// Throws the last error of the database. The message also says what the administrator can do.
[[noreturn]] void ThrowError(sqlite3* database) {
    std::string message = sqlite3_errmsg(database);
    const int code = sqlite3_errcode(database);
    if (code == SQLITE_FULL || code == SQLITE_IOERR) message += "; check that the disk has free space";
    if (code == SQLITE_CORRUPT || code == SQLITE_NOTADB) message += "; restore the file from a backup";
    throw std::runtime_error(message);
}

}  // namespace

// Throws std::out_of_range if there is no such column, and std::bad_variant_access if it holds
// text. `Run` stores NULL as text too.
int64_t Database::Row::Number(size_t column) const { return std::get<int64_t>(values.at(column)); }

const std::string& Database::Row::Text(size_t column) const { return std::get<std::string>(values.at(column)); }

Database::Transaction::Transaction(Database& database) : database(database), open(true) {
    // IMMEDIATE takes the write lock now. A plain BEGIN would take it at the first write, which
    // can fail after earlier statements have already read.
    database.Run("BEGIN IMMEDIATE");
}

Database::Transaction::~Transaction() {
    // Doesn't use `Run`, because that can throw, and an exception leaving a destructor ends the
    // program.
    if (open) sqlite3_exec(database.database, "ROLLBACK", nullptr, nullptr, nullptr);
}

void Database::Transaction::Commit() {
    database.Run("COMMIT");
    // Reached only if COMMIT succeeded. Otherwise `open` stays true and the destructor rolls back.
    open = false;
}

Database::Database(const std::string& path, const char* schema) {
    if (sqlite3_open(path.c_str(), &database) != SQLITE_OK) {
        // Copied before closing, because the message belongs to the connection. SQLite usually
        // provides a connection even when opening fails, so it must be closed.
        const std::string problem = sqlite3_errmsg(database);
        sqlite3_close(database);
        throw std::runtime_error("can't open the database " + path + ": " + problem);
    }
    using std::filesystem::perms;
    std::error_code ignored;  // ":memory:" is a valid path, but not a file
    // Done before WAL mode is set, because SQLite gives the additional WAL files the permissions
    // of the database file.
    std::filesystem::permissions(path, perms::owner_read | perms::owner_write, ignored);
    sqlite3_busy_timeout(database, 5000);
    // Registered before the schema runs, so that the schema can use fold. SQLite accepts only
    // deterministic functions in indexes.
    sqlite3_create_function(database, "fold", 1, SQLITE_UTF8 | SQLITE_DETERMINISTIC, nullptr, FoldCase, nullptr,
                            nullptr);
    try {
        if (Run("PRAGMA quick_check(1)").at(0).Text(0) != "ok")
            throw std::runtime_error("the file is damaged; restore it from a backup");
        Run("PRAGMA journal_mode = WAL");
        // The schema may contain several statements. `Run` would compile only the first.
        if (sqlite3_exec(database, schema, nullptr, nullptr, nullptr) != SQLITE_OK) ThrowError(database);
    } catch (const std::runtime_error& problem) {
        // The destructor doesn't run if the constructor throws.
        Close();
        throw std::runtime_error("can't use the database " + path + ": " + problem.what());
    }
}

Database::~Database() { Close(); }

void Database::Close() {
    // Must come first: sqlite3_close refuses to close a connection that still has prepared
    // statements.
    for (const auto& [text, prepared] : statements) sqlite3_finalize(prepared);
    sqlite3_close(database);
}

std::vector<Database::Row> Database::Run(const std::string& statement, const std::vector<Value>& arguments) {
    // A reference into the map, so that preparing fills the entry. It is null for a new text and
    // after a failed attempt, which is then repeated.
    sqlite3_stmt*& prepared = statements[statement];
    if (!prepared && sqlite3_prepare_v2(database, statement.c_str(), -1, &prepared, nullptr) != SQLITE_OK)
        ThrowError(database);
    // Resets the statement on return and on exceptions. This ends its read lock and lets the next
    // call bind new arguments.
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> release(prepared, sqlite3_reset);

    int position = 0;
    for (const Value& argument : arguments) {
        ++position;
        if (auto* number = std::get_if<int64_t>(&argument)) {
            sqlite3_bind_int64(prepared, position, *number);
        } else {
            const std::string& text = std::get<std::string>(argument);
            // SQLITE_STATIC avoids a copy. `arguments` outlives all steps below.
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
                // NULL becomes an empty string, and 1.5 becomes "1.5". The text is fetched before
                // its size, because fetching can convert the value and change its length.
                const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(prepared, i));
                row.values.emplace_back(std::string(text ? text : "", sqlite3_column_bytes(prepared, i)));
            }
        }
        rows.push_back(std::move(row));
    }
    if (step != SQLITE_DONE) ThrowError(database);
    return rows;
}

int64_t Database::LastInsertId() const { return sqlite3_last_insert_rowid(database); }

}  // namespace brawl
