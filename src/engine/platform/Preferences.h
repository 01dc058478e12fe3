#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// Texts and whole numbers that last from one start to the next, each under its key. What was set is safe from the next
// moment on if the program is killed, and after a Flush also if the power fails.
//
// Nothing here fails for want of a disk. What can't be written is kept in memory, and goes with the next Flush, if not before.
class Preferences {
public:
    static bool Has(const std::string& key);
    static std::string GetText(const std::string& key, const std::string& otherwise = {});
    static std::int64_t GetNumber(const std::string& key, std::int64_t otherwise = 0);   // also of a text that is one

    static void SetText(const std::string& key, const std::string& text);
    static void SetNumber(const std::string& key, std::int64_t number);
    static void Delete(const std::string& key);
    static void DeleteAll();
    static std::vector<std::string> GetKeys();

    // All or none of them. A key without a text is deleted.
    using Changes = std::map<std::string, std::optional<std::string>>;
    static void Change(const Changes& changes);
    static void Flush();
    static bool AreWritten();   // all of them

    // Whether this start found a store that can't be read, or not all of it. What was left is kept, and the damaged
    // store lies beside the new one.
    static bool WereDamaged();

    static void Close();   // the next call opens the store again
};

}  // namespace Engine
