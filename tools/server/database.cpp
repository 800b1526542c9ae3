#include "tools/server/database.h"

#include <stdexcept>

#include "engine/base/format.h"

namespace Durazi {

namespace fs = std::filesystem;

// Marks the files of this server, in a place that SQLite has for it: "Caly".
static constexpr const char* application = "1130458233";

static std::string ReadyToOpen(const fs::path& file) {
    if (file.empty()) return ":memory:";
    if (file.has_parent_path()) fs::create_directories(file.parent_path());
    if (fs::exists(file) && fs::is_empty(file)) throw std::runtime_error("it is empty");
    return file;
}

Database::Database(const fs::path& file, const char* tables) try : SQLite
    ::Database(ReadyToOpen(file), SQLite::OPEN_READWRITE | SQLite::OPEN_CREATE, 5000) {  // ms, for other servers
        exec("PRAGMA foreign_keys = ON");
        if (const std::string problem = execAndGet("PRAGMA quick_check(1)"); problem != "ok")
            throw std::runtime_error(problem);

        Transaction creation(*this);
        if (!Do("SELECT 1 FROM sqlite_schema").empty() && Do("PRAGMA application_id")[0][0] != application)
            throw std::runtime_error("it belongs to another program");
        exec(tables);
        exec(engine::Format("PRAGMA application_id = {0}", application));
        creation.commit();
        exec("PRAGMA journal_mode = WAL");  // a change costs one write to the disk
    }
catch (const std::exception& error) {
    throw std::runtime_error(engine::Format(
        "{0} holds no accounts that this version can read: {1}. It stays as it is; move it away to begin anew.",
        file.string(), error.what()));
}

std::vector<Database::Row> Database::Do(const char* text, const std::vector<std::string>& values) {
    SQLite::Statement statement(*this, text);
    for (int i = 0; auto& value : values) statement.bindNoCopy(++i, value);
    std::vector<Row> rows;
    while (statement.executeStep()) {
        Row& row = rows.emplace_back();
        for (int i = 0; i < statement.getColumnCount(); ++i) row.push_back(statement.getColumn(i).getString());
    }
    return rows;
}

}  // namespace Durazi
