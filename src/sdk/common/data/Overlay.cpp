#include "sdk/common/data/Overlay.h"

#include "engine/core/Encoding.h"
#include "sdk/common/data/Data.h"

namespace Vantor::CommonSdk::Data {
namespace {

// In overlays, keys that begin with "=" or "-" have a special meaning. So a "\" marks ordinary keys that begin with one of them.
std::string Escape(const std::string& key) {
    const bool needsMark = key.starts_with('\\') || key.starts_with('=') || key.starts_with('-');
    return needsMark ? '\\' + key : key;
}
std::string Unescape(const std::string& key) { return key.starts_with('\\') ? key.substr(1) : key; }

bool AreSame(const Json& a, const Json& b) { return a.is_number_float() == b.is_number_float() && a == b; }

// The changes from one value to another.
struct Difference {
    Json overlay = Json::object();
    bool hasChanges = false;
    int savedCharacters = 0;   // how much shorter the overlay is than the whole new value, approximately; can be negative

    void SetWhole(const std::string& key, const Json& value) {
        overlay[value.is_object() ? '=' + key : Escape(key)] = value;
        hasChanges = true;
    }
    void SetPart(const std::string& key, const Difference& changes) {
        overlay[Escape(key)] = changes.overlay;
        savedCharacters += changes.savedCharacters;
        hasChanges = true;
    }
};

// Numbers of characters in JSON text.
constexpr int entryCharacters = 4;   // the quotes, colon and comma of `"key":value,`
constexpr int listCharacters = 6;    // `"-":[]`, without its items
constexpr int indexCharacters = 3;   // the quotes and colon of `"2":value`

Difference Compare(const Json& from, const Json& to);

// Compares one member of an object, or one item of a list. If it has changed, adds the change to `difference` and returns true.
bool AddChange(Difference& difference, const std::string& key, const Json& old, const Json& now) {
    const bool isNested = now.is_structured() && old.type() == now.type();
    if (!isNested) {
        if (AreSame(old, now)) return false;
        difference.SetWhole(key, now);
        return true;
    }
    // An object or a list can have changed only in part. Then the changes within it are usually shorter than its whole new value.
    const Difference changesWithin = Compare(old, now);
    if (!changesWithin.hasChanges) return false;
    if (changesWithin.savedCharacters > 0) {
        difference.SetPart(key, changesWithin);
    } else {
        difference.SetWhole(key, now);
    }
    return true;
}

// Returns the changes from one object to another. The changes from {"a": 1, "b": 2} to {"a": 3} are {"a": 3, "-": ["b"]}.
//
// Callers can use the whole new object instead, if that is shorter. So `savedCharacters` estimates how much shorter the changes
// are: they leave out all unchanged members, but also list the deleted ones.
Difference CompareObjects(const Json& from, const Json& to) {
    Difference difference;
    for (auto& [key, value] : to.items()) {
        if (!from.contains(key)) difference.SetWhole(key, value);   // saves nothing: the new object also contains this member
    }
    Json deletedKeys = Json::array();
    for (auto& [key, old] : from.items()) {
        const auto now = to.find(key);
        const int keyLength = Engine::CountUtf16Units(key);
        if (now == to.end()) {
            deletedKeys.push_back(Escape(key));
            difference.savedCharacters -= keyLength + 1;   // with a comma
        } else if (!AddChange(difference, key, old, *now)) {
            difference.savedCharacters += keyLength + entryCharacters + GetCost(*now);   // the member hasn't changed
        } else if (now->is_object() && !old.is_object()) {
            --difference.savedCharacters;   // for the "=" before its key, which marks new objects
        }
    }
    if (deletedKeys.empty()) return difference;
    difference.overlay["-"] = deletedKeys;
    difference.savedCharacters -= listCharacters;
    difference.hasChanges = true;
    return difference;
}

// Returns the changes from one list to another. The changes from [1, 2] to [1, 3, 4] are {"1": 3, "+": [4]}: the item at index 1 is
// now 3, and 4 was added. The change from [1, 2] to [1] is {"-": 1}, which is the new length.
//
// Callers can use the whole new list instead, if that is shorter. So `savedCharacters` estimates how much shorter the changes
// are: they leave out all unchanged items, but need an index for each changed one.
Difference CompareLists(const Json& from, const Json& to) {
    Difference difference;
    const auto commonLength = std::min(from.size(), to.size());
    for (std::size_t i = 0; i < commonLength; ++i) {
        const bool hasChanged = AddChange(difference, std::to_string(i), from[i], to[i]);
        if (hasChanged) {
            difference.savedCharacters -= indexCharacters;   // the changes contain the index, for example `"2":`
        } else {
            difference.savedCharacters += GetCost(to[i]) + 1;   // an unchanged item and its comma
        }
    }
    if (from.size() == to.size()) return difference;
    difference.savedCharacters -= listCharacters;   // the key "+" or "-"
    difference.hasChanges = true;
    if (from.size() < to.size()) {
        difference.overlay["+"] = Json(to.begin() + static_cast<std::ptrdiff_t>(commonLength), to.end());
    } else {
        difference.overlay["-"] = to.size();
    }
    return difference;
}

Difference Compare(const Json& from, const Json& to) {
    return to.is_object() ? CompareObjects(from, to) : CompareLists(from, to);
}

// Applies one change to a list. `key` and `value` can have these forms:
//
//     "-": 3            keeps only the first 3 items
//     "+": [1, 2]       appends items
//     "0": 1            sets the first item
//     "0": {"a": 1}     sets "a" within the first item, and keeps the rest of this item
//     "=0": {"a": 1}    replaces the first item by a new object
void ApplyToList(Json& list, const std::string& key, const Json& value) {
    if (key == "-") {
        const auto length = value.get<std::ptrdiff_t>();
        if (length < 0) throw DataError(fmt::format("A list can't be cut to {} items", length));
        list.erase(list.begin() + std::min(length, std::ssize(list)), list.end());
    } else if (key == "+") {
        list.insert(list.end(), value.begin(), value.end());
    } else if (key.starts_with('=')) {
        list.at(std::stoul(key.substr(1))) = value;
    } else {
        Json& item = list.at(std::stoul(key));
        if (value.is_object()) {
            ApplyOverlay(item, value);
        } else {
            item = value;
        }
    }
}

// Applies one change to an object. `key` and `value` can have these forms:
//
//     "-": ["a", "b"]   deletes members
//     "a": 1            sets the member "a"
//     "a": {"b": 1}     sets "b" within the member "a", and keeps the rest of "a"
//     "=a": {"b": 1}    replaces the member "a" by a new object
void ApplyToObject(Json& object, const std::string& key, const Json& value) {
    if (key == "-") {
        for (const Json& deletedKey : value) object.erase(Unescape(deletedKey.get<std::string>()));
        return;
    }
    if (key.starts_with('=')) {
        object[key.substr(1)] = value;
        return;
    }
    const std::string member = Unescape(key);   // if a member's own name begins with "-" or "=", there is a "\" before it
    const bool changesPart = value.is_object() && object.contains(member);
    if (changesPart) {
        ApplyOverlay(object[member], value);
    } else {
        object[member] = value;
    }
}

}  // namespace

Json ConstructOverlay(const Json& from, const Json& to) {
    if (!from.is_object()) throw DataError("from");
    if (!to.is_object()) throw DataError("to");
    return CompareObjects(from, to).overlay;
}

// Changes a document as the overlay says. An overlay is an object with the new values of some members, and special keys such as
// "-", which deletes members.
void ApplyOverlay(Json& document, const Json& overlay) {
    if (!document.is_structured()) return;
    for (auto& [key, value] : overlay.items()) {
        if (document.is_object()) {
            ApplyToObject(document, key, value);
        } else {
            ApplyToList(document, key, value);
        }
    }
}

}  // namespace Vantor::CommonSdk::Data
