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
    bool isAny = false;
    int cost = 0;   // approximate length of `overlay` minus the length of the new value

    void SetWhole(const std::string& key, const Json& value) {
        overlay[value.is_object() ? '=' + key : Escape(key)] = value;
        isAny = true;
    }
};

Difference Compare(const Json& from, const Json& to);

// Compares one entry of an object or list. If the entry has changed, adds the change to `whole` and returns true.
bool AddChange(Difference& whole, const std::string& key, const Json& old, const Json& now) {
    const bool isNested = now.is_structured() && old.type() == now.type();
    if (!isNested) {
        if (AreSame(old, now)) return false;
        whole.SetWhole(key, now);
        return true;
    }
    const Difference inner = Compare(old, now);
    if (!inner.isAny) return false;
    if (inner.cost < 0) {
        whole.cost += inner.cost;
        whole.overlay[Escape(key)] = inner.overlay;
        whole.isAny = true;
    } else {
        whole.SetWhole(key, now);
    }
    return true;
}

Difference CompareObjects(const Json& from, const Json& to) {
    Difference difference;
    for (auto& [key, value] : to.items()) {
        if (!from.contains(key)) difference.SetWhole(key, value);
    }
    Json deleted = Json::array();
    for (auto& [key, old] : from.items()) {
        const auto now = to.find(key);
        const int length = Engine::CountUnits(key);
        if (now == to.end()) {
            difference.cost += length + 1 + (deleted.empty() ? 6 : 0);
            deleted.push_back(Escape(key));
        } else if (!AddChange(difference, key, old, *now)) {
            difference.cost -= length + 4 + GetCost(*now);
        } else if (now->is_object() && !old.is_object()) {
            ++difference.cost;   // because the key gets the prefix "="
        }
    }
    if (deleted.empty()) return difference;
    difference.overlay["-"] = deleted;
    difference.isAny = true;
    return difference;
}

Difference CompareLists(const Json& from, const Json& to) {
    Difference difference;
    Json unchanged = Json::array();
    const auto common = std::min(from.size(), to.size());
    for (std::size_t i = 0; i < common; ++i) {
        if (AddChange(difference, std::to_string(i), from[i], to[i])) {
            difference.cost += 3;
        } else {
            unchanged.push_back(to[i]);
        }
    }
    difference.cost -= GetCost(unchanged) - 1;
    if (from.size() == to.size()) return difference;
    difference.cost += 6;
    difference.isAny = true;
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

void ApplyToObject(Json& object, const std::string& key, const Json& value) {
    if (key == "-") {
        for (const Json& deleted : value) object.erase(Unescape(deleted.get<std::string>()));
    } else if (key.starts_with('=')) {
        object[key.substr(1)] = value;
    } else if (value.is_object() && object.contains(Unescape(key))) {
        ApplyOverlay(object[Unescape(key)], value);
    } else {
        object[Unescape(key)] = value;
    }
}

}  // namespace

Json ConstructOverlay(const Json& from, const Json& to) {
    if (!from.is_object()) throw DataError("from");
    if (!to.is_object()) throw DataError("to");
    return CompareObjects(from, to).overlay;
}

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
