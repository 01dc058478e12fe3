#include "sdk/common/data/Data.h"

#include <charconv>
#include <sstream>

#include "engine/core/Encoding.h"
#include "engine/core/Log.h"
#include "sdk/common/logging/Logger.h"

namespace Vantor::CommonSdk::Data {
namespace {

const Logger& log = LoggerManager::GetLogger("mirex.data.Data");

std::string ToText(const Json& json) { return json.dump(-1, ' ', false, Json::error_handler_t::replace); }

// Returns a path as text, for example "a.b[2]". A subscript is a key of an object, or an index of a list.
std::string Describe(const std::vector<Path::Subscript>& subscripts) {
    std::string text;
    for (auto& subscript : subscripts) {
        if (const int* index = std::get_if<int>(&subscript)) {
            text += fmt::format("[{}]", *index);
        } else {
            text += (text.empty() ? "" : ".") + std::get<std::string>(subscript);
        }
    }
    return text;
}

// Reads the index in a path such as "a[2].b", after the "[". Removes it from `rest`, which is the part of `path` that wasn't read
// yet, and returns it.
int TakeIndex(std::string_view& rest, std::string_view path) {
    const auto fail = [path] { throw DataError("Invalid path", std::string(path)); };
    const auto digits = rest.substr(0, rest.find_first_not_of("0123456789"));
    if (digits.empty()) fail();
    int index = 0;
    if (std::from_chars(digits.data(), digits.data() + digits.size(), index).ec != std::errc()) {
        throw std::overflow_error("index too large: " + std::string(digits));
    }
    rest.remove_prefix(digits.size());
    if (rest.starts_with(']')) rest.remove_prefix(1);   // optional: "a[2.b" means the same as "a[2].b"
    if (!rest.empty() && !rest.starts_with('.') && !rest.starts_with('[')) fail();
    return index;
}

// Splits a path such as "a.b[2]" into its keys and indices, and appends them to `subscripts`. A backslash makes the next character
// part of a key.
void Split(std::string_view path, std::vector<Path::Subscript>& subscripts) {
    std::string_view rest = path;
    while (true) {
        std::string key;
        while (!rest.empty() && rest[0] != '.' && rest[0] != '[') {
            if (rest[0] == '\\') rest.remove_prefix(1);
            if (rest.empty()) throw DataError("Invalid path", std::string(path));
            key += rest[0];
            rest.remove_prefix(1);
        }
        subscripts.emplace_back(key);
        while (rest.starts_with('[')) {
            rest.remove_prefix(1);
            subscripts.emplace_back(TakeIndex(rest, path));
        }
        if (rest.empty()) return;
        rest.remove_prefix(1);   // a dot, because TakeIndex() throws if anything else follows an index
    }
}

// Returns an item of a list or a member of an object, or null if it doesn't exist.
template <class J>   // J is `Json` or `const Json`
J* FindWithin(J& container, const Path::Subscript& subscript) {
    if (const int* index = std::get_if<int>(&subscript)) {
        const bool isThere = container.is_array() && *index >= 0 && *index < std::ssize(container);
        return isThere ? &container[static_cast<std::size_t>(*index)] : nullptr;
    }
    if (!container.is_object()) return nullptr;
    const auto found = container.find(std::get<std::string>(subscript));
    return found == container.end() ? nullptr : &*found;
}

void CheckDocument(const Json& document, const Path& path, const char* access) {
    if (document.is_object()) return;
    throw DataError(fmt::format("Non-Dictionary {} access: {}", access, document.type_name()), path.ToText());
}

// JSON text can't contain such numbers, so deltas leave them out.
bool IsInfiniteOrNan(const Json& value) { return value.is_number_float() && !std::isfinite(value.get<double>()); }

bool IsPlainValue(const Json& value) { return !value.is_null() && !value.is_structured(); }

// A delta lists the changes between two documents. This function tells whether it can leave out a value, because the value is still
// the same. That is also true if only its type has changed, from 7 to "7" or to 7.0. But changes from a text or to a boolean are
// always listed, for example from "7" to 7, or from 1 to true.
bool IsSameValue(const Json& old, const Json& now) {
    if (old.type() == now.type()) return old == now;
    const bool canConvert = IsPlainValue(old) && IsPlainValue(now) && !old.is_string() && !now.is_boolean();
    if (!canConvert) return false;
    if (now.is_string()) return ToText(old) == now.get_ref<const std::string&>();
    try {
        if (now.is_number_integer()) return Convert<std::int64_t>(old) == Convert<std::int64_t>(now);
        return Convert<double>(old) == now.get<double>();
    } catch (const Engine::JsonError&) {   // the number is too large
        return false;
    }
}

// Finds the changes between two documents. They are listed as steps: ["path", value] sets a value, ["path"] deletes it.
class DeltaBuilder {
public:
    Json delta = Json::array();

    // Compares two versions of an object, and lists the changes in `delta`. For example, the step ["a.b", 1] sets the member "b" of
    // the object "a" to 1. `path` is the place of the object in its document, and is empty for the document itself.
    void CompareObjects(const Json& from, const Json& to, const std::string& path) {
        const auto oldSteps = delta.size();
        const std::string prefix = path.empty() ? "" : path + '.';
        bool hasNestedMembers = false;   // members that are objects or lists in both versions
        for (auto& [key, old] : from.items()) {
            const auto found = to.find(key);
            const Json* now = found == to.end() ? nullptr : &*found;
            Compare(&old, now, prefix + EscapeKey(key));
            if (now && now->is_structured() && now->type() == old.type()) hasNestedMembers = true;
        }
        for (auto& [key, now] : to.items()) {
            if (!from.contains(key)) Compare(nullptr, &now, prefix + EscapeKey(key));
        }

        // If there are at least as many new steps as the object had members, replace them by a single step that sets the whole
        // object. Only do this if the object had several members.
        const auto newSteps = delta.size() - oldSteps;
        const bool hasManySteps = newSteps >= from.size() && from.size() > 1;
        if (!hasManySteps || hasNestedMembers) return;   // nested members can be large, and may have changed only in part
        if (path.empty()) return;                        // a step can't set the whole document
        delta.erase(delta.begin() + static_cast<std::ptrdiff_t>(oldSteps), delta.end());
        delta.push_back({path, to});
    }

private:
    // Compares two versions of a value, and lists the changes in `delta`. `path` is the place of the value in its document. `old`
    // or `now` is null if that document doesn't contain the value.
    void Compare(const Json* old, const Json* now, const std::string& path) {
        static const Json jsonNull;
        if (old && IsInfiniteOrNan(*old)) {
            log.Error("Detected invalid number in delta: " + path);
            old = &jsonNull;   // so that a new number replaces the invalid one
        }
        const bool hadNoValue = !old || old->is_null(), hasNoValue = !now || now->is_null();
        if (hadNoValue && hasNoValue) return;   // it makes no difference whether a value is null or missing
        if (now && IsInfiniteOrNan(*now)) return;   // keeps the old value, because the delta can't contain the new one
        if (!now) {
            delta.push_back(Json::array({path}));   // deletes the value
        } else if (old && old->is_object() && now->is_object()) {
            CompareObjects(*old, *now, path);
        } else if (old && old->is_array() && now->is_array()) {
            CompareLists(*old, *now, path);
        } else if (!old || !IsSameValue(*old, *now)) {
            delta.push_back({path, *now});
        }
    }

    // Compares two versions of a list, and adds a step to `delta` for each change: ["a[2]", 1] sets an item of the list "a", and
    // ["a[2]"] deletes this item and all items after it.
    void CompareLists(const Json& from, const Json& to, const std::string& path) {
        for (std::size_t i = 0; i < to.size(); ++i) {
            const std::string itemPath = fmt::format("{}[{}]", path, i);
            const bool isNewItem = i >= from.size();
            if (!isNewItem) {
                Compare(&from[i], &to[i], itemPath);
            } else if (!IsInfiniteOrNan(to[i])) {   // JSON text can't contain such numbers, so they get no step
                delta.push_back({itemPath, to[i]});
            }
        }
        if (to.size() < from.size()) delta.push_back(Json::array({fmt::format("{}[{}]", path, to.size())}));
    }
};

bool IsDelta(const Json& list) {
    return list.is_array() && std::ranges::all_of(list, [](const Json& entry) {
        return entry.is_array() && (entry.empty() || (entry.size() <= 2 && entry[0].is_string()));
    });
}

}  // namespace

// Joins paths and list indices to one path, for example {"a.b", 2, "c"} to "a.b[2].c".
Path::Path(std::initializer_list<Subscript> elements) {
    if (elements.size() == 0) throw DataError("At least one element must be used as key or path");
    const bool beginsWithText = std::holds_alternative<std::string>(*elements.begin());
    if (!beginsWithText) throw DataError("The initial key or path must be a string");
    for (auto& element : elements) {
        if (const auto* path = std::get_if<std::string>(&element)) {
            Split(*path, subscripts);
        } else {
            subscripts.push_back(element);
        }
    }
}

std::string Path::ToText() const { return Describe(subscripts); }

// Adds a backslash before each character that has a special meaning in paths, such as the dot.
std::string EscapeKey(std::string_view key) {
    std::string escaped;
    for (char letter : key) {
        if (letter == '.' || letter == '[' || letter == '\\') escaped += '\\';
        escaped += letter;
    }
    return escaped;
}

// Returns the value at a path such as "a.b[2]", or null if the document doesn't contain it.
const Json* Find(const Json& document, const Path& path) {
    CheckDocument(document, path, "Get");
    const Json* value = &document;
    for (auto& subscript : path.GetSubscripts()) {
        value = FindWithin(*value, subscript);
        if (!value) break;
    }
    return value;
}

const Json* FindValue(const Json& document, const Path& path) {
    const Json* value = Find(document, path);
    const bool isMissing = !value || (value->is_null() && !path.IsKey());
    return isMissing ? nullptr : value;
}

bool Has(const Json& document, const Path& path) { return document.is_object() && Find(document, path); }

// Sets the value at a path such as "a.b[2]". Objects and lists on the way are created if they are missing, or if there is a value
// of another type in their place.
void Set(Json& document, const Path& path, const Json& value) {
    CheckDocument(document, path, "Set");
    Json* target = &document;
    for (auto& subscript : path.GetSubscripts()) {
        if (const int* index = std::get_if<int>(&subscript)) {
            if (*index < 0) throw std::out_of_range(fmt::format("negative list index {}", *index));
            if (!target->is_array()) *target = Json::array();
            while (std::ssize(*target) <= *index) target->push_back(nullptr);
            target = &(*target)[static_cast<std::size_t>(*index)];
        } else {
            if (!target->is_object()) *target = Json::object();
            target = &(*target)[std::get<std::string>(subscript)];
        }
    }
    *target = value;
}

// Deletes the value at a path such as "a.b". If it is an item of a list, such as "a[2]", all items after it are deleted, too.
// ApplyDelta() needs that to make lists shorter.
void Delete(Json& document, const Path& path) {
    CheckDocument(document, path, "Del");
    Json* parent = &document;
    auto& subscripts = path.GetSubscripts();
    for (std::size_t i = 0; parent && i + 1 < subscripts.size(); ++i) parent = FindWithin(*parent, subscripts[i]);
    if (!parent || !FindWithin(*parent, subscripts.back())) return;
    if (const int* index = std::get_if<int>(&subscripts.back())) {
        parent->erase(parent->begin() + *index, parent->end());
    } else {
        parent->erase(std::get<std::string>(subscripts.back()));
    }
}

std::int64_t Round(double value) {
    const double rounded = std::nearbyint(value);
    if (!(rounded >= -0x1p63 && rounded < 0x1p63)) throw Engine::JsonError(fmt::format("out of range: {}", value));
    return static_cast<std::int64_t>(rounded);
}

void FailMissing(const Json& document, const Path& path) {
    throw DataError("Missing property: j=" + ToText(document), path.ToText());
}
void FailConversion(const Json& document, const Path& path, const Json& value, const std::type_info& expected) {
    throw DataError(fmt::format("Property type mismatch. Expected={} Found={} Data={}", Engine::DemangleTypeName(expected),
                                value.type_name(), ToText(document)),
                    path.ToText());
}

// Returns a copy of `into` with all members of `value`. If both have the same key, the new value usually replaces the old one. But
// two objects are merged, and an old list stays and gets the new items at its end.
Json Merge(const Json& value, const Json& into) {
    Json merged = into;
    for (auto& [key, newMember] : value.items()) {
        Json& member = merged[key];
        if (member.is_array()) {
            const Json items = newMember.is_array() ? newMember : Json::array({newMember});   // a single value counts as one item
            member.insert(member.end(), items.begin(), items.end());
        } else if (member.is_object() && newMember.is_object()) {
            member = Merge(newMember, member);
        } else {
            member = newMember;
        }
    }
    return merged;
}

Json GetDelta(const Json& from, const Json& to) {
    DeltaBuilder builder;
    builder.CompareObjects(from, to, "");
    return builder.delta;
}

// Changes the document in steps: ["path", value] sets a value, ["path"] deletes it, and ["path<<", item] appends an item to a list.
void ApplyDelta(Json& document, const Json& delta) {
    for (const Json& step : delta) {
        std::string path = Engine::CheckType(step.at(0), Json::value_t::string).get<std::string>();
        if (path.ends_with("<<")) {
            path.resize(path.size() - 2);
            const Json* list = Find(document, path);
            Json items = list && list->is_array() ? *list : Json::array();
            items.push_back(step.at(1));
            Set(document, path, items);
        } else if (step.size() == 1) {
            Delete(document, path);
        } else {
            Set(document, path, step[1]);
        }
    }
}

// Returns the paths of all values that the delta changes. Each step of a delta begins with its path.
std::vector<std::string> GetKeysFromDelta(const Json& delta) {
    std::vector<std::string> keys;
    if (!IsDelta(delta)) return keys;
    for (const Json& step : delta) {
        if (!step.empty()) keys.push_back(step[0].get<std::string>());
    }
    return keys;
}

// Returns the approximate number of characters that the value needs as JSON text.
int GetCost(const Json& value) {
    constexpr int quotes = 2, colon = 1, comma = 1;
    if (value.is_string()) return Engine::CountUtf16Units(value.get_ref<const std::string&>()) + quotes;
    if (!value.is_structured()) return static_cast<int>(ToText(value).size());
    int cost = 1;   // two brackets, but one comma less than there are items
    for (auto& [key, item] : value.items()) {
        cost += GetCost(item) + comma;
        if (value.is_object()) cost += Engine::CountUtf16Units(key) + quotes + colon;
    }
    return cost;
}

// Converts relaxed JSON such as {a: 'x::y'} to strict JSON: {"a": "x:y"}. A colon ends a key, unless it is doubled.
std::string ToStrict(std::string_view lax) {
    const auto isWordPart = [](char letter) { return std::isalnum(static_cast<unsigned char>(letter)) || letter == '_'; };
    std::string strict;
    for (std::size_t at = 0; at < lax.size(); ++at) {
        if (lax.substr(at).starts_with("::")) {
            strict += ':';
            ++at;
        } else if (lax[at] == ':') {   // the word before the colon is a key
            auto start = strict.size();
            while (start > 0 && isWordPart(strict[start - 1])) --start;
            if (start < strict.size()) strict = strict.substr(0, start) + '"' + strict.substr(start) + '"';
            strict += ':';
        } else {
            strict += lax[at] == '\'' ? '"' : lax[at];
        }
    }
    return strict;
}

// Parses the first JSON value in a text.
Json Parse(const std::string& text) {
    try {
        Json json;
        std::istringstream(text) >> json;   // unlike Json::parse(), accepts other text after the JSON
        return json;
    } catch (const Json::exception& error) {
        throw std::invalid_argument(fmt::format("Invalid JSON: {}, json: '{}'", error.what(), text));
    }
}

}  // namespace Vantor::CommonSdk::Data
