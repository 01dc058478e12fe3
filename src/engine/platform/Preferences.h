#pragma once

#include <cstdint>
#include <map>
#include <optional>
#include <string>
#include <vector>

namespace Engine {

// Texts and whole numbers that are saved permanently. Changes are saved at once, so they aren't lost if the program is
// killed. After a Flush(), they also survive a power failure.
//
// Problems with the disk don't cause exceptions. Changes that can't be written stay in memory, and are written later,
// for example by the next Flush().
class Preferences {
public:
    static bool Has(const std::string& key);
    static std::string GetText(const std::string& key, const std::string& otherwise = {});
    static std::int64_t GetNumber(const std::string& key, std::int64_t otherwise = 0);   // also reads texts such as "12"

    static void SetText(const std::string& key, const std::string& text);
    static void SetNumber(const std::string& key, std::int64_t number);
    static void Delete(const std::string& key);
    static void DeleteAll();
    static std::vector<std::string> GetKeys();

    // Writes all changes or none of them. A change without a text deletes the key.
    using Changes = std::map<std::string, std::optional<std::string>>;
    static void Change(const Changes& changes);
    static void Flush();
    static bool AreWritten();   // false if there are changes that couldn't be written yet

    static void Close();   // the next call opens the database again
};

}  // namespace Engine
