#include "sdk/common/data/Overlay.h"

#include "engine/core/Encoding.h"
#include "sdk/common/data/Data.h"

namespace Vantor::CommonSdk::Data {
namespace {

std::string Escape(const std::string& key) {
    const bool isMarked = key.starts_with('\\') || key.starts_with('=') || key.starts_with('-');
    return isMarked ? '\\' + key : key;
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
};

// Numbers of characters in JSON text.
constexpr int entryCharacters = 4;   // the quotes, colon and comma of `"key":value,`
constexpr int listCharacters = 6;    // `"-":[]`, without its items
constexpr int indexCharacters = 3;   // the quotes and colon of `"2":value`

Difference Compare(const Json& from, const Json& to);

// Compares one entry of an object or list. If it has changed, adds the change to `difference` and returns true. If the entry is an
// object or list itself, stores its changes or its whole new value, whichever is shorter.
bool AddChange(Difference& difference, const std::string& key, const Json& old, const Json& now) {
    const bool isNested = now.is_structured() && old.type() == now.type();
    if (!isNested) {
        if (AreSame(old, now)) return false;
        difference.SetWhole(key, now);   // also escapes the key
        return true;
    }
    const Difference inner = Compare(old, now);
    if (!inner.hasChanges) return false;
    const bool isShorterThanValue = inner.savedCharacters > 0;   // compared with the JSON text of the whole new value
    if (isShorterThanValue) {
        difference.savedCharacters += inner.savedCharacters;
        difference.overlay[Escape(key)] = inner.overlay;
        difference.hasChanges = true;
    } else {
        difference.SetWhole(key, now);
    }
    return true;
}

// Returns the changes from one object to another. The change from {"a": 1, "b": 2} to {"a": 3} is {"a": 3, "-": ["b"]}.
// `savedCharacters` compares its length with the whole new object. The changes save the characters of unchanged members, but need
// some for deleted members. New members are in both texts, so they don't count.
Difference CompareObjects(const Json& from, const Json& to) {
    Difference difference;
    for (auto& [key, value] : to.items()) {
        if (!from.contains(key)) difference.SetWhole(key, value);
    }
    Json deleted = Json::array();
    for (auto& [key, old] : from.items()) {
        const auto now = to.find(key);
        const int length = Engine::CountUtf16Units(key);
        if (now == to.end()) {
            difference.savedCharacters -= length + 1;   // the key and a comma
            if (deleted.empty()) difference.savedCharacters -= listCharacters;
            deleted.push_back(Escape(key));
        } else if (!AddChange(difference, key, old, *now)) {
            difference.savedCharacters += length + entryCharacters + GetCost(*now);   // the member hasn't changed
        } else if (now->is_object() && !old.is_object()) {
            --difference.savedCharacters;   // SetWhole() has added a "=" before the key
        }
    }
    if (deleted.empty()) return difference;
    difference.overlay["-"] = deleted;
    difference.hasChanges = true;
    return difference;
}

// Returns the changes from one list to another. The change from [1, 2] to [1, 3, 4] is {"1": 3, "+": [4]}, and from [1, 2] to [1]
// it is {"-": 1}, the new length. This saves the characters of unchanged items, but costs some for the indices of changed ones.
Difference CompareLists(const Json& from, const Json& to) {
    Difference difference;
    const auto common = std::min(from.size(), to.size());
    for (std::size_t i = 0; i < common; ++i) {
        if (AddChange(difference, std::to_string(i), from[i], to[i])) {
            difference.savedCharacters -= indexCharacters;
        } else {
            difference.savedCharacters += GetCost(to[i]) + 1;   // an unchanged item and its comma
        }
    }
    if (from.size() == to.size()) return difference;
    difference.savedCharacters -= listCharacters;   // the key "+" or "-"
    difference.hasChanges = true;
    if (from.size() < to.size()) {
        difference.overlay["+"] = Json(to.begin() + static_cast<std::ptrdiff_t>(common), to.end());
    } else {
        difference.overlay["-"] = to.size();
    }
    return difference;
}

Difference Compare(const Json& from, const Json& to) {
    return to.is_object() ? CompareObjects(from, to) : CompareLists(from, to);
}

// Applies one change to a list. The key "-" cuts the list to a length, "+" appends items, and all other keys are the index of an
// item. With the prefix "=", an item is replaced by an object. Without it, the object contains changes to the item.
void ApplyToList(Json& list, const std::string& key, const Json& value) {
    if (key == "-") {
        const auto length = value.get<std::ptrdiff_t>();
        if (length < 0) throw DataError(fmt::format("A list can't be cut to {} items", length));
        list.erase(list.begin() + std::min(length, std::ssize(list)), list.end());
    } else if (key == "+") {
        list.insert(list.end(), value.begin(), value.end());
    } else {
        const bool isWhole = key.starts_with('=');
        Json& item = list.at(std::stoul(key.substr(isWhole ? 1 : 0)));
        if (value.is_object() && !isWhole) {
            ApplyOverlay(item, value);
        } else {
            item = value;
        }
    }
}

// Applies one change to an object: {"-": ["a"]} deletes the member "a", {"a": 1} sets it, {"a": {"b": 1}} only changes "b" within
// it, and {"=a": {"b": 1}} replaces it by a new object. A member whose own name begins with "-", "=" or "\" has another "\" before
// it.
void ApplyToObject(Json& object, const std::string& key, const Json& value) {
    if (key == "-") {
        for (const Json& deleted : value) object.erase(Unescape(deleted.get<std::string>()));
    } else if (key.starts_with('=')) {
        object[key.substr(1)] = value;   // after "=", there is no additional "\"
    } else if (value.is_object() && object.contains(Unescape(key))) {
        ApplyOverlay(object[Unescape(key)], value);
    } else {
        object[Unescape(key)] = value;   // also for objects if there is no such member that they could change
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
