#include "engine/platform/Preferences.h"

#include <sqlite3.h>

#include <charconv>
#include <memory>
#include <mutex>
#include <optional>
#include <stdexcept>
#include <unordered_map>

#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "engine/platform/Files.h"

namespace Engine {
namespace {

namespace fs = std::filesystem;

class DatabaseError : public std::runtime_error {
public:
    DatabaseError(int code, const char* text)
        : std::runtime_error(text), isDamage(code == SQLITE_CORRUPT || code == SQLITE_NOTADB || code == SQLITE_ERROR) {}
    const bool isDamage;   // false for other errors, such as a full disk or missing permissions
};

class Database {
public:
    // Opens the file, or creates it. If another program is using it at the moment, waits for a second. `path` can also be a URI,
    // which ReadWithoutWriting() needs.
    explicit Database(const fs::path& path) {
        sqlite3* opened = nullptr;
        const int result = sqlite3_open_v2(path.c_str(), &opened,
                                           SQLITE_OPEN_READWRITE | SQLITE_OPEN_CREATE | SQLITE_OPEN_URI, nullptr);
        handle.reset(opened);
        Check(result);
        sqlite3_busy_timeout(opened, 1000);
    }

    sqlite3* Get() const { return handle.get(); }
    void Check(int result) const {
        if (result != SQLITE_OK) throw DatabaseError(result, sqlite3_errmsg(Get()));
    }

private:
    std::unique_ptr<sqlite3, decltype(&sqlite3_close)> handle{nullptr, &sqlite3_close};
};

class Statement {
public:
    Statement(const Database& database, const char* sql) : database(database) {
        sqlite3_stmt* prepared = nullptr;
        database.Check(sqlite3_prepare_v2(database.Get(), sql, -1, &prepared, nullptr));
        handle.reset(prepared);
    }

    // Runs an SQL statement with these values in place of its question marks. Calls `visit` with the first two columns of each row.
    template <class Visit>
    void Run(std::initializer_list<std::string_view> values, const Visit& visit) {
        int place = 0;
        for (const auto value : values) {
            database.Check(
                sqlite3_bind_text(handle.get(), ++place, value.data(), static_cast<int>(value.size()), SQLITE_STATIC));
        }
        int result;
        while ((result = sqlite3_step(handle.get())) == SQLITE_ROW) visit(GetText(0), GetText(1));
        sqlite3_reset(handle.get());
        if (result != SQLITE_DONE) database.Check(result);
    }
    void Run(std::initializer_list<std::string_view> values = {}) {
        Run(values, [](auto&&...) {});
    }

private:
    std::string GetText(int column) const {
        const auto* text = reinterpret_cast<const char*>(sqlite3_column_text(handle.get(), column));
        return text ? std::string(text, sqlite3_column_bytes(handle.get(), column)) : std::string();
    }

    const Database& database;
    std::unique_ptr<sqlite3_stmt, decltype(&sqlite3_finalize)> handle{nullptr, &sqlite3_finalize};
};

// Keeps all preferences in memory. The database is only read at the start, and all changes are written to it.
class Store {
public:
    using Changes = Preferences::Changes;

    Store() : path(Files::GetDataFolder() / "preferences.db") { Start(); }

    const std::string* Find(const std::string& key) const {
        const auto found = values.find(key);
        return found != values.end() ? &found->second : nullptr;
    }

    // Changes entries in memory, and writes the changes to the database. Entries without a value are deleted.
    void Change(const Changes& changes) {
        for (auto& [key, value] : changes) {
            const std::string* oldValue = Find(key);
            const bool isUnchanged = oldValue ? value == *oldValue : !value;
            if (isUnchanged) continue;
            if (value) {
                values.insert_or_assign(key, *value);
            } else {
                values.erase(key);
            }
            unwritten.insert_or_assign(key, value);
        }
        if (!unwritten.empty()) Write();
    }

    std::vector<std::string> GetKeys() const {
        std::vector<std::string> keys;
        for (auto& [key, value] : values) keys.push_back(key);
        return keys;
    }

    void DeleteAll() {
        Changes changes;
        for (auto& [key, value] : values) changes.emplace(key, std::nullopt);
        Change(changes);
    }

    // Waits until all changes are on the disk, so that they survive a power failure.
    void Flush() {
        if (!isOpen) Start();   // tries to open the database again, because the disk may have free space by now
        if (!unwritten.empty()) Write();
        if (!isOpen) return;
        try {
            Run("PRAGMA wal_checkpoint(TRUNCATE)");
        } catch (const DatabaseError& error) {
            LogFailure("Preferences aren't on the disk yet", error);
        }
    }
    bool IsWritten() const { return unwritten.empty(); }

    std::vector<std::string> errors;   // logged after the mutex is released, because log listeners may use preferences

private:
    void LogFailure(std::string_view what, const std::exception& error) {   // logs only the first of several failures in a row
        if (!std::exchange(hasFailed, true)) errors.push_back(fmt::format("{}: {}", what, error.what()));
    }

    // Opens the database, and replaces it if it is damaged. If the disk is full, for example, the game still has its old
    // preferences, and keeps changes in memory.
    void Start() {
        try {
            isOpen = Open();
            if (!isOpen) ReplaceDamaged();   // also opens the new database
        } catch (const std::exception& error) {
            LogFailure("Preferences can't be written", error);
            database.reset();
            if (values.empty()) ReadWithoutWriting();
        }
    }

    // Opens the database, or creates it if there is none, and reads all preferences. Returns false if the database is damaged.
    bool Open() {
        try {
            database.emplace(path);
            Run("PRAGMA journal_mode = WAL");
            Run("PRAGMA synchronous = NORMAL");
            Run("CREATE TABLE IF NOT EXISTS preferences (key TEXT PRIMARY KEY, value TEXT) WITHOUT ROWID");
            // Some damage isn't noticed while reading, but then nothing could be written any more.
            bool isSound = false;
            Run("PRAGMA quick_check(1)", [&](const std::string& verdict, auto&&) { isSound = verdict == "ok"; });
            if (isSound) Read();
            return isSound;
        } catch (const DatabaseError& error) {
            if (!error.isDamage) throw;
            return false;
        }
    }

    // Called if the database can't be opened in the usual way, for example because the disk is full. Even to read a database,
    // SQLite usually creates further files beside it, which fails then. With `immutable`, it only reads.
    void ReadWithoutWriting() {
        try {
            database.emplace("file:" + EscapeUrl(path.string()) + "?immutable=1");
            Read();
        } catch (const DatabaseError&) {   // there is no database yet
        }
        database.reset();
    }

    // Sets the damaged database aside, and begins a new one. What matters to the player is also saved elsewhere.
    void ReplaceDamaged() {
        database.reset();
        const fs::path aside = Files::SetAside(path);
        for (const char* companion : {"-wal", "-shm"}) {   // endings of two files in which SQLite keeps the latest changes
            std::error_code ignored;                       // they don't always exist
            fs::rename(path.string() + companion, aside.string() + companion, ignored);
        }
        errors.push_back(fmt::format("The preference store was damaged, and was set aside as {}", aside.string()));
        isOpen = Open();
        Write();
    }

    // Reads all preferences, or none if any of them is damaged. The game then uses its backup.
    void Read() {
        std::unordered_map<std::string, std::string> saved;
        Run("SELECT key, value FROM preferences", [&](std::string key, std::string value) {
            if (!unwritten.contains(key)) saved.emplace(std::move(key), std::move(value));
        });
        values.merge(saved);
    }
    template <class... Visit>
    void Run(const char* sql, const Visit&... visit) {
        Statement(*database, sql).Run({}, visit...);
    }

    // Writes all preferences that have changed to the database. If this fails, they stay in `unwritten`, and are written together
    // with the next change.
    void Write() {
        if (!isOpen) return;
        try {
            Run("BEGIN IMMEDIATE");   // from here to "COMMIT", the database makes either all changes or none
            Statement set(*database, "INSERT OR REPLACE INTO preferences VALUES (?, ?)");
            Statement erase(*database, "DELETE FROM preferences WHERE key = ?");
            for (auto& [key, value] : unwritten) {
                if (value) {
                    set.Run({key, *value});
                } else {   // the entry was deleted
                    erase.Run({key});
                }
            }
            Run("COMMIT");
            unwritten.clear();
            hasFailed = false;   // so that LogFailure() logs the next failure
        } catch (const DatabaseError& error) {
            LogFailure("Preferences can't be written", error);
            sqlite3_exec(database->Get(), "ROLLBACK", nullptr, nullptr, nullptr);
        }
    }

    fs::path path;
    std::optional<Database> database;
    bool isOpen = false, hasFailed = false;
    std::unordered_map<std::string, std::string> values;
    Changes unwritten;
};

std::mutex mutex;
std::unique_ptr<Store> store;

// Prevents other threads from using the preferences. Opens the database when this is used for the first time. Errors are logged at
// the end, when the mutex is released, because listeners of the log may use preferences.
class StoreLock {
public:
    StoreLock() {
        if (!store) store = std::make_unique<Store>();
    }
    ~StoreLock() {
        const std::vector<std::string> errors = std::exchange(store->errors, {});
        lock.unlock();
        for (const std::string& error : errors) Log::Write(LogType::Error, error);
    }

private:
    std::unique_lock<std::mutex> lock{mutex};
};

// Calls a function with the preferences, which other threads can't use meanwhile.
template <class Call>
auto WithStore(const Call& call) {
    const StoreLock lock;
    return call(*store);
}

}  // namespace

bool Preferences::Has(const std::string& key) {
    return WithStore([&](Store& store) { return store.Find(key) != nullptr; });
}

std::string Preferences::GetText(const std::string& key, const std::string& otherwise) {
    return WithStore([&](Store& store) {
        const std::string* text = store.Find(key);
        return text ? *text : otherwise;
    });
}

// Returns `otherwise` if there is no such entry, or if it isn't a whole number.
std::int64_t Preferences::GetNumber(const std::string& key, std::int64_t otherwise) {
    const std::string text = GetText(key);
    std::int64_t number = 0;
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc() && end == text.data() + text.size() ? number : otherwise;
}

void Preferences::SetText(const std::string& key, const std::string& text) { Change({{key, text}}); }

void Preferences::SetNumber(const std::string& key, std::int64_t number) { SetText(key, std::to_string(number)); }

void Preferences::Change(const Changes& changes) {
    WithStore([&](Store& store) { store.Change(changes); });
}

std::vector<std::string> Preferences::GetKeys() {
    return WithStore([](Store& store) { return store.GetKeys(); });
}

void Preferences::Delete(const std::string& key) { Change({{key, std::nullopt}}); }

void Preferences::DeleteAll() { WithStore([](Store& store) { store.DeleteAll(); }); }
void Preferences::Flush() { WithStore([](Store& store) { store.Flush(); }); }
bool Preferences::AreWritten() { return WithStore([](Store& store) { return store.IsWritten(); }); }

void Preferences::Close() {
    std::scoped_lock lock(mutex);
    store.reset();
}

}  // namespace Engine
