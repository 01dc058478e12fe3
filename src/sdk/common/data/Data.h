#pragma once

#include <cmath>
#include <variant>
#include <vector>

#include "engine/core/JsonRecord.h"
#include "sdk/common/utils/APIError.h"

// Documents without a schema: what they hold, where, and how one becomes another. A document is an object; it may hold
// anything.
namespace Vantor::CommonSdk::Data {

using Engine::Json;

class DataError : public APIError {
public:
    explicit DataError(const std::string& message, const std::string& path = {})
        : APIError(path.empty() ? message : message + " at path " + path) {}
};

// The way to a place: "a.b[2].c", in which a backslash before a character makes it part of a key. Or a list of keys, each of
// which may be such a way, and indices.
class Path {
public:
    using Subscript = std::variant<std::string, int>;

    Path(const char* text) : Path(std::string_view(text)) {}
    Path(const std::string& text) : Path(std::string_view(text)) {}
    Path(std::string_view text) : Path({Subscript(std::string(text))}) { isKey = subscripts.size() == 1; }
    Path(std::initializer_list<Subscript> keys);   // throws a DataError

    const std::vector<Subscript>& GetSubscripts() const { return subscripts; }
    bool IsKey() const { return isKey; }   // "a": a null there is a value, and reads as 0, false or an empty text
    std::string ToText() const;   // for messages

private:
    std::vector<Subscript> subscripts;
    bool isKey = false;
};
std::string EscapeKey(std::string_view key);   // so that it is one key of a path, whatever it holds

const Json* Find(const Json& document, const Path& path);   // none if there is no such place
bool Has(const Json& document, const Path& path);
void Set(Json& document, const Path& path, const Json& value);   // makes the objects and lists on the way
void Delete(Json& document, const Path& path);                   // of a list, all from there on

std::int64_t Round(double value);   // throws a JsonError if there is no such whole number

// A value in another type: "7" as 7, 1.5 as 2, and true as 1. Throws a JsonError if it is none, or too large for the type.
template <class T>
T Convert(const Json& value) {
    if constexpr (std::is_arithmetic_v<T> && !std::same_as<T, bool>) {
        if (value.is_boolean()) return value.get<bool>();
    }
    if constexpr (std::integral<T> && !std::same_as<T, bool>) {
        if (value.is_number_float()) return Engine::FromJson<T>(Round(value.get<double>()));
    }
    return Engine::FromJson<T>(value);
}

[[noreturn]] void FailMissing(const Json& document, const Path& path);
[[noreturn]] void FailConversion(const Json& document, const Path& path, const Json& value, const std::type_info& expected);

// The value there, or what stands for it where there is none.
template <class T>
T Opt(const Json& document, const Path& path, const T& otherwise) {
    const Json* value = Find(document, path);
    if (!value) return otherwise;
    if (value->is_null()) return path.IsKey() ? T() : otherwise;
    try {
        return Convert<T>(*value);
    } catch (const Engine::JsonError&) {
        FailConversion(document, path, *value, typeid(T));
    }
}
template <class T>
T Get(const Json& document, const Path& path) {
    const Json* value = Find(document, path);
    if (!value || (value->is_null() && !path.IsKey())) FailMissing(document, path);
    return Opt<T>(document, path, T());
}
template <class T>
T GetOrSetDefault(Json& document, const Path& path, const T& otherwise) {
    const Json* value = Find(document, path);
    if (!value || value->is_null()) Set(document, path, Engine::ToJson(otherwise));
    return Get<T>(document, path);
}

// A copy of the second with the first in it: lists are joined, objects merged, all else replaced.
Json Merge(const Json& value, const Json& into);

// The steps from one document to another, as a list: ["path", value] sets, ["path"] deletes, ["path<<", item] appends.
Json GetDelta(const Json& from, const Json& to);
void ApplyDelta(Json& document, const Json& delta);
std::vector<std::string> GetKeysFromDelta(const Json& delta);   // none if it isn't one

// The length of a value's text, nearly.
int GetCost(const Json& value);

// JSON as people type it: keys without quotes, texts in single ones. A colon within a text is written twice.
std::string ToStrict(std::string_view lax);
Json Parse(const std::string& text);   // the first value in the text
inline Json LaxParse(std::string_view lax) { return Parse(ToStrict(lax)); }

}  // namespace Vantor::CommonSdk::Data
