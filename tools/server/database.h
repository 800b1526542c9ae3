// The accounts' SQLite database in a file, which several servers may share.
#pragma once
#include <SQLiteCpp/SQLiteCpp.h>

#include <filesystem>
#include <string>
#include <vector>

namespace Durazi {

struct Database : SQLite::Database {
    // Makes the tables that are missing; without a file they live in memory. Throws when the file holds anything else
    // or is damaged, and leaves it as it is.
    Database(const std::filesystem::path& file, const char* tables);

    // Each value takes the place of a "?", and is never written into the statement. Numbers are texts here.
    using Row = std::vector<std::string>;
    std::vector<Row> Do(const char* statement, const std::vector<std::string>& values = {});
};

// What happens in its life counts together, from commit() on, or not at all. No other server writes meanwhile.
struct Transaction : SQLite::Transaction {
    explicit Transaction(Database& database) : SQLite::Transaction(database, SQLite::TransactionBehavior::IMMEDIATE) {}
};

}  // namespace Durazi
