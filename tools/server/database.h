// An SQLite database in a file, which several servers may share. Values are bound to their statements, never written
// into them.
#pragma once
#include <filesystem>
#include <string>
#include <vector>

struct sqlite3;

namespace Durazi {

class Database {
public:
    using Row = std::vector<std::string>;

    // Makes the tables that are missing; without a file they live in memory. Throws when the file holds anything else
    // or is damaged, and leaves it as it is.
    Database(const std::filesystem::path& file, const char* tables);
    Database(const Database&) = delete;
    ~Database();

    // Each value takes the place of a "?". Numbers are texts here. Throws std::runtime_error.
    std::vector<Row> Do(const char* statement, const std::vector<std::string>& values = {});

    // What happens in its life counts together, from Commit on, or not at all. No other server writes meanwhile.
    class Transaction {
    public:
        explicit Transaction(Database& database) : database_(database) { database_.Do("BEGIN IMMEDIATE"); }
        Transaction(const Transaction&) = delete;
        ~Transaction();
        void Commit() { database_.Do("COMMIT"); }

    private:
        Database& database_;
    };

private:
    void Open(const std::filesystem::path& file, const char* tables);
    sqlite3* handle_ = nullptr;
};

}  // namespace Durazi
