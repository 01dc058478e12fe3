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

// Removes an index such as "2]" from the beginning of `rest`, and returns it. The closing bracket is optional.
int TakeIndex(std::string_view& rest, std::string_view whole) {
    const auto refuse = [whole] { throw DataError("Invalid path", std::string(whole)); };
    const auto digits = rest.substr(0, rest.find_first_not_of("0123456789"));
    if (digits.empty()) refuse();
    int index = 0;
    if (std::from_chars(digits.data(), digits.data() + digits.size(), index).ec != std::errc()) {
        throw std::overflow_error("index too large: " + std::string(digits));
    }
    rest.remove_prefix(digits.size());
    if (rest.starts_with(']')) rest.remove_prefix(1);
    if (!rest.empty() && !rest.starts_with('.') && !rest.starts_with('[')) refuse();
    return index;
}

void Split(std::string_view text, std::vector<Path::Subscript>& into) {
    std::string_view rest = text;
    while (true) {
        std::string key;
        while (!rest.empty() && rest[0] != '.' && rest[0] != '[') {
            if (rest[0] == '\\') rest.remove_prefix(1);
            if (rest.empty()) throw DataError("Invalid path", std::string(text));
            key += rest[0];
            rest.remove_prefix(1);
        }
        into.emplace_back(key);
        while (rest.starts_with('[')) {
            rest.remove_prefix(1);
            into.emplace_back(TakeIndex(rest, text));
        }
        if (rest.empty()) return;
        rest.remove_prefix(1);
    }
}

template <class J>   // J is `Json` or `const Json`
J* FindWithin(J& container, const Path::Subscript& subscript) {
    if (const int* index = std::get_if<int>(&subscript)) {
        const bool isThere = container.is_array() && *index >= 0 && *index < std::ssize(container);
        return isThere ? &container[static_cast<std::size_t>(*index)] : nullptr;
    }
    const auto found = container.is_object() ? container.find(std::get<std::string>(subscript)) : container.end();
    return container.is_object() && found != container.end() ? &*found : nullptr;
}

void CheckDocument(const Json& document, const Path& path, const char* access) {
    if (document.is_object()) return;
    throw DataError(fmt::format("Non-Dictionary {} access: {}", access, document.type_name()), path.ToText());
}

bool IsInvalidNumber(const Json& value) { return value.is_number_float() && !std::isfinite(value.get<double>()); }

// Returns true if the value hasn't changed. If the types differ, `old` is converted to the type of `now` first. So the
// result for 7 and "7" is true. But strings are never converted, so the result for "7" and 7 is false.
bool AreEqual(const Json& old, const Json& now) {
    if (old.type() == now.type()) return old == now;
    const bool isPlain = !old.is_null() && !now.is_null() && !old.is_structured() && !now.is_structured();
    if (!isPlain || old.is_string() || now.is_boolean()) return false;
    if (now.is_string()) return ToText(old) == now.get_ref<const std::string&>();
    try {
        return now.is_number_integer() ? Convert<std::int64_t>(old) == Convert<std::int64_t>(now)
                                       : Convert<double>(old) == now.get<double>();
    } catch (const Engine::JsonError&) {
        return false;
    }
}

class DeltaBuilder {
public:
    Json delta = Json::array();

    // Adds one step to the delta for each changed member. If that takes as many steps as a flat object has members, adds a
    // single step that replaces the whole object instead.
    void CompareObjects(const Json& from, const Json& to, const std::string& path) {
        const auto first = delta.size();
        const std::string beginning = path.empty() ? "" : path + '.';
        bool wentDeeper = false;
        for (auto& [key, old] : from.items()) {
            const auto found = to.find(key);
            wentDeeper |= Compare(&old, found == to.end() ? nullptr : &*found, beginning + EscapeKey(key));
        }
        for (auto& [key, now] : to.items()) {
            if (!from.contains(key)) Compare(nullptr, &now, beginning + EscapeKey(key));
        }
        if (wentDeeper || path.empty() || from.size() <= 1 || delta.size() - first < from.size()) return;
        delta.erase(delta.begin() + static_cast<std::ptrdiff_t>(first), delta.end());
        delta.push_back({path, to});
    }

private:
    // Adds the steps from `old` to `now` to the delta. Returns true if both are objects, or both are lists.
    bool Compare(const Json* old, const Json* now, const std::string& path) {
        static const Json none;
        if (old && IsInvalidNumber(*old)) {
            log.Error("Detected invalid number in delta: " + path);
            old = &none;
        }
        const bool wasNull = !old || old->is_null(), isNull = !now || now->is_null();
        if ((wasNull && isNull) || (now && IsInvalidNumber(*now))) return false;
        if (!now) {
            delta.push_back(Json::array({path}));
        } else if (old && old->is_object() && now->is_object()) {
            CompareObjects(*old, *now, path);
            return true;
        } else if (old && old->is_array() && now->is_array()) {
            CompareLists(*old, *now, path);
            return true;
        } else if (!old || !AreEqual(*old, *now)) {
            delta.push_back({path, *now});
        }
        return false;
    }

    // Additional items in `to` are changes even if they are null, because they make the list longer.
    void CompareLists(const Json& from, const Json& to, const std::string& path) {
        for (std::size_t i = 0; i < to.size(); ++i) {
            const std::string place = fmt::format("{}[{}]", path, i);
            if (i < from.size()) {
                Compare(&from[i], &to[i], place);
            } else if (!IsInvalidNumber(to[i])) {
                delta.push_back({place, to[i]});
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

Path::Path(std::initializer_list<Subscript> keys) {
    if (keys.size() == 0) throw DataError("At least one element must be used as key or path");
    if (keys.begin()->index() != 0) throw DataError("The initial key or path must be a string");
    for (auto& key : keys) {
        if (const auto* text = std::get_if<std::string>(&key)) {
            Split(*text, subscripts);
        } else {
            subscripts.push_back(key);
        }
    }
}

std::string Path::ToText() const { return Describe(subscripts); }

std::string EscapeKey(std::string_view key) {
    std::string escaped;
    for (char letter : key) {
        if (letter == '.' || letter == '[' || letter == '\\') escaped += '\\';
        escaped += letter;
    }
    return escaped;
}

const Json* Find(const Json& document, const Path& path) {
    CheckDocument(document, path, "Get");
    const Json* at = &document;
    for (auto& subscript : path.GetSubscripts()) {
        at = FindWithin(*at, subscript);
        if (!at) break;
    }
    return at;
}

bool Has(const Json& document, const Path& path) { return document.is_object() && Find(document, path); }

void Set(Json& document, const Path& path, const Json& value) {
    CheckDocument(document, path, "Set");
    Json* at = &document;
    for (auto& subscript : path.GetSubscripts()) {
        if (const int* index = std::get_if<int>(&subscript)) {
            if (*index < 0) throw std::out_of_range(fmt::format("negative list index {}", *index));
            if (!at->is_array()) *at = Json::array();
            while (std::ssize(*at) <= *index) at->push_back(nullptr);
            at = &(*at)[static_cast<std::size_t>(*index)];
        } else {
            if (!at->is_object()) *at = Json::object();
            at = &(*at)[std::get<std::string>(subscript)];
        }
    }
    *at = value;
}

void Delete(Json& document, const Path& path) {
    CheckDocument(document, path, "Del");
    Json* at = &document;
    auto& subscripts = path.GetSubscripts();
    for (std::size_t i = 0; at && i + 1 < subscripts.size(); ++i) at = FindWithin(*at, subscripts[i]);
    if (!at || !FindWithin(*at, subscripts.back())) return;
    if (const int* index = std::get_if<int>(&subscripts.back())) {
        at->erase(at->begin() + *index, at->end());
    } else {
        at->erase(std::get<std::string>(subscripts.back()));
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

Json Merge(const Json& value, const Json& into) {
    Json merged = into;
    for (auto& [key, mine] : value.items()) {
        Json& place = merged[key];
        if (place.is_array()) {
            const Json items = mine.is_array() ? mine : Json::array({mine});
            place.insert(place.end(), items.begin(), items.end());
        } else if (place.is_object() && mine.is_object()) {
            place = Merge(mine, place);
        } else {
            place = mine;
        }
    }
    return merged;
}

Json GetDelta(const Json& from, const Json& to) {
    DeltaBuilder builder;
    builder.CompareObjects(from, to, "");
    return builder.delta;
}

void ApplyDelta(Json& document, const Json& delta) {
    for (const Json& entry : delta) {
        std::string path = Engine::CheckType(entry.at(0), Json::value_t::string).get<std::string>();
        if (path.ends_with("<<")) {
            path.resize(path.size() - 2);
            const Json* list = Find(document, path);
            Json items = list && list->is_array() ? *list : Json::array();
            items.push_back(entry.at(1));
            Set(document, path, items);
        } else if (entry.size() == 1) {
            Delete(document, path);
        } else {
            Set(document, path, entry[1]);
        }
    }
}

std::vector<std::string> GetKeysFromDelta(const Json& delta) {
    std::vector<std::string> keys;
    if (!IsDelta(delta)) return keys;
    for (const Json& entry : delta) {
        if (!entry.empty()) keys.push_back(entry[0].get<std::string>());
    }
    return keys;
}

int GetCost(const Json& value) {
    if (value.is_string()) return Engine::CountUnits(value.get_ref<const std::string&>()) + 2;
    if (!value.is_structured()) return static_cast<int>(ToText(value).size());
    int cost = value.is_array() ? static_cast<int>(value.size()) + 1 : 1;
    for (auto& [key, item] : value.items()) cost += GetCost(item) + (value.is_object() ? Engine::CountUnits(key) + 4 : 0);
    return cost;
}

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

Json Parse(const std::string& text) {
    try {
        Json json;
        std::istringstream(text) >> json;
        return json;
    } catch (const Json::exception& error) {
        throw std::invalid_argument(fmt::format("Invalid JSON: {}, json: '{}'", error.what(), text));
    }
}

}  // namespace Vantor::CommonSdk::Data
