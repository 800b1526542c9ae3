#include "tools/server/database.h"

#include <sqlite3.h>

#include <memory>
#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

namespace fs = std::filesystem;

// Marks the files of this server, in a place that SQLite has for it: "Caly".
static constexpr const char* application = "1130458233";

Database::Database(const fs::path& file, const char* tables) {
    try {
        Open(file, tables);
    } catch (const std::exception& error) {
        sqlite3_close(handle_);
        throw std::runtime_error(engine::Format(
            "{0} holds no accounts that this version can read: {1}. It stays as it is; move it away to begin anew.",
            file.string(), error.what()));
    }
}
Database::~Database() {
    sqlite3_close(handle_);
}

void Database::Open(const fs::path& file, const char* tables) {
    if (file.has_parent_path()) fs::create_directories(file.parent_path());
    if (!file.empty() && fs::exists(file) && fs::is_empty(file)) throw std::runtime_error("it is empty");
    if (sqlite3_open(file.empty() ? ":memory:" : file.c_str(), &handle_) != SQLITE_OK)
        throw std::runtime_error(sqlite3_errmsg(handle_));
    sqlite3_busy_timeout(handle_, 5000);  // ms, for another server on this file
    Do("PRAGMA foreign_keys = ON");
    Do("PRAGMA journal_mode = WAL");  // a change costs one write to the disk
    if (const std::string problem = Do("PRAGMA quick_check(1)")[0][0]; problem != "ok")
        throw std::runtime_error(problem);

    Transaction creation(*this);
    if (!Do("SELECT 1 FROM sqlite_schema").empty() && Do("PRAGMA application_id")[0][0] != application)
        throw std::runtime_error("it belongs to another program");
    if (sqlite3_exec(handle_, tables, nullptr, nullptr, nullptr) != SQLITE_OK)
        throw std::logic_error(sqlite3_errmsg(handle_));
    Do(engine::Format("PRAGMA application_id = {0}", application).c_str());
    creation.Commit();
}

std::vector<Database::Row> Database::Do(const char* text, const std::vector<std::string>& values) {
    const auto check = [this](int result) {
        if (result != SQLITE_OK) throw std::runtime_error(sqlite3_errmsg(handle_));
    };
    sqlite3_stmt* prepared = nullptr;
    check(sqlite3_prepare_v2(handle_, text, -1, &prepared, nullptr));
    const std::unique_ptr<sqlite3_stmt, int (*)(sqlite3_stmt*)> statement(prepared, sqlite3_finalize);
    for (int i = 0; auto& value : values)
        check(sqlite3_bind_text64(prepared, ++i, value.data(), value.size(), SQLITE_STATIC, SQLITE_UTF8));

    std::vector<Row> rows;
    int result;
    while ((result = sqlite3_step(prepared)) == SQLITE_ROW) {
        Row& row = rows.emplace_back();
        for (int i = 0; i < sqlite3_column_count(prepared); ++i) {
            const auto* content = reinterpret_cast<const char*>(sqlite3_column_text(prepared, i));
            row.emplace_back(content ? content : "", size_t(sqlite3_column_bytes(prepared, i)));
        }
    }
    if (result != SQLITE_DONE) check(result);
    return rows;
}

Database::Transaction::~Transaction() {
    if (!sqlite3_get_autocommit(database_.handle_))
        sqlite3_exec(database_.handle_, "ROLLBACK", nullptr, nullptr, nullptr);
}

}  // namespace Durazi
