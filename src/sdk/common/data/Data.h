#pragma once

#include <cmath>
#include <variant>
#include <vector>

#include "engine/core/JsonRecord.h"
#include "sdk/common/utils/APIError.h"

// Functions for JSON documents without a schema: access by path, merging, and deltas between two documents. The root of
// a document is always an object.
namespace Vantor::CommonSdk::Data {

using Engine::Json;

class DataError : public APIError {
public:
    explicit DataError(const std::string& message, const std::string& path = {})
        : APIError(path.empty() ? message : message + " at path " + path) {}
};

// The path to a value in a document, for example "a.b[2].c". A backslash makes the next character part of the key. A
// path can also be written as a list of paths and indices, for example {"a.b", 2, "c"}.
class Path {
public:
    using Subscript = std::variant<std::string, int>;

    Path(const char* text) : Path(std::string_view(text)) {}
    Path(const std::string& text) : Path(std::string_view(text)) {}
    Path(std::string_view text) : Path({Subscript(std::string(text))}) { isKey = subscripts.size() == 1; }
    Path(std::initializer_list<Subscript> elements);   // throws a DataError if the path is invalid

    const std::vector<Subscript>& GetSubscripts() const { return subscripts; }
    // True if the path is a single key. For such a path, Get() and Opt() read a null as 0, false or "". For all other
    // paths, a null counts as a missing value.
    bool IsKey() const { return isKey; }
    std::string ToText() const;   // for error messages

private:
    std::vector<Subscript> subscripts;
    bool isKey = false;
};
std::string EscapeKey(std::string_view key);   // escapes special characters, so that `key` can be used in a path

const Json* Find(const Json& document, const Path& path);   // null if the path doesn't exist
// Like Find(), but also returns null if there is a JSON null at a path with several parts, such as "a.b".
const Json* FindValue(const Json& document, const Path& path);
bool Has(const Json& document, const Path& path);
void Set(Json& document, const Path& path, const Json& value);   // creates missing objects and lists on the way
void Delete(Json& document, const Path& path);                   // in a list, also deletes all later items

std::int64_t Round(double value);   // throws a JsonError if the result doesn't fit into 64 bits

// Converts a value from a document to the type that the caller needs. This works like FromJson(), but also converts true to the
// number 1, and rounds 1.5 to 2 if T is an integer. Throws a JsonError if the value can't be converted, or is too large for T.
template <class T>
T Convert(const Json& value) {
    constexpr bool isNumber = std::is_arithmetic_v<T> && !std::same_as<T, bool>;   // C++ counts bool as a number, too
    if constexpr (isNumber) {
        if (value.is_boolean()) return value.get<bool>();
    }
    if constexpr (isNumber && std::integral<T>) {
        if (value.is_number_float()) return Engine::FromJson<T>(Round(value.get<double>()));
    }
    return Engine::FromJson<T>(value);
}

[[noreturn]] void FailMissing(const Json& document, const Path& path);
[[noreturn]] void FailConversion(const Json& document, const Path& path, const Json& value, const std::type_info& expected);

// Returns the value at `path`, converted to the type T, or `otherwise` if there is none.
//
// Null has two meanings. For a single key such as "a", it is a value: 0, false or "". For a longer path such as "a.b", it means
// that there is no value.
template <class T>
T Opt(const Json& document, const Path& path, const T& otherwise) {
    const Json* value = FindValue(document, path);   // doesn't find null at a longer path
    if (!value) return otherwise;
    if (value->is_null()) return T();
    try {
        return Convert<T>(*value);
    } catch (const Engine::JsonError&) {
        FailConversion(document, path, *value, typeid(T));
    }
}
// Returns the value at `path`. Throws a DataError if there is none. Null at a single key counts as the value 0, false or "".
template <class T>
T Get(const Json& document, const Path& path) {
    if (!FindValue(document, path)) FailMissing(document, path);
    return Opt<T>(document, path, T());
}
// Returns the value at `path`. If there is none, adds `otherwise` to the document and returns it.
template <class T>
T GetOrSetDefault(Json& document, const Path& path, const T& otherwise) {
    const Json* value = Find(document, path);
    if (!value || value->is_null()) Set(document, path, Engine::ToJson(otherwise));
    return Get<T>(document, path);
}

// Returns a copy of `into` with `value` merged into it: lists are joined, objects are merged, all other values are replaced.
Json Merge(const Json& value, const Json& into);

// Returns the changes from one document to another as a list of steps: ["path", value] sets a value, and ["path"]
// deletes it. ApplyDelta() also supports ["path<<", item], which appends an item to a list.
Json GetDelta(const Json& from, const Json& to);
void ApplyDelta(Json& document, const Json& delta);
std::vector<std::string> GetKeysFromDelta(const Json& delta);   // empty if `delta` isn't valid

// Returns the approximate length of the value as JSON text.
int GetCost(const Json& value);

// Converts relaxed JSON to strict JSON. In relaxed JSON, keys need no quotes, and strings can have single quotes. A
// colon inside a string must be doubled.
std::string ToStrict(std::string_view lax);
Json Parse(const std::string& text);   // parses only the first value in the text
inline Json LaxParse(std::string_view lax) { return Parse(ToStrict(lax)); }

}  // namespace Vantor::CommonSdk::Data
