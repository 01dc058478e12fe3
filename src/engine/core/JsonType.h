#pragma once

#include <algorithm>
#include <concepts>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <utility>
#include <vector>

#include <nlohmann/json.hpp>

#include "engine/core/Enum.h"
#include "engine/core/Json.h"
#include "engine/core/Record.h"

namespace Engine {

enum class JsonFields { All, WithoutDefaults };

// Reads and writes the values of one C++ type. The game uses hundreds of types. To keep the program small, most of the
// code is in base classes for each kind of type, such as JsonList. The templates derived from them only contain what
// depends on the type itself.
class JsonType {
public:
    virtual ~JsonType() = default;

    void Read(const Json& json, void* into) const;
    virtual Json Write(const void* value, JsonFields fields) const = 0;
    virtual bool IsDefault(const void* value) const = 0;   // 0, false, null or empty
    virtual bool IsFromOtherPlayers() const { return false; }

    // Reports everything that Read() would ignore or reject. The path consists of all keys that lead to the mistake,
    // for example "bundles.2.goods.Gold".
    using Report = std::function<void(const std::string& path, const std::string& mistake)>;
    void Check(const Json& json, const std::string& path, const Report& report) const;

protected:
    virtual void Reset(void* value) const = 0;
    virtual void ReadNonNull(const Json& json, void* into) const = 0;   // only called if `json` isn't null
    virtual void CheckNonNull(const Json& json, const std::string& path, const Report& report) const = 0;
};

template <class T>
const JsonType& GetJsonType();

// Returns the type of a field or list item. Lists store this function instead of the type itself, because a record may
// contain a list of its own type.
using JsonTypeGetter = const JsonType& (*)();

class JsonEnum : public JsonType {
public:
    explicit JsonEnum(const EnumNames& names) : names(names) {}

    const EnumNames& GetNames() const { return names; }
    Json Write(const void* value, JsonFields) const override { return Get(value); }
    bool IsDefault(const void* value) const override { return Get(value) == 0; }

protected:
    void Reset(void* value) const override { Set(value, 0); }
    void ReadNonNull(const Json& json, void* into) const override;
    void CheckNonNull(const Json& json, const std::string& path, const Report& report) const override;

    virtual std::int64_t Get(const void* value) const = 0;
    virtual void Set(void* value, std::int64_t to) const = 0;

private:
    const EnumNames& names;
};

class JsonList : public JsonType {
public:
    explicit JsonList(JsonTypeGetter getItemType) : getItemType(getItemType) {}

    const JsonType& GetItemType() const { return getItemType(); }
    Json Write(const void* value, JsonFields fields) const override;

protected:
    void ReadNonNull(const Json& json, void* into) const override;
    void CheckNonNull(const Json& json, const std::string& path, const Report& report) const override;

    virtual void Add(void* list, const Json& item) const = 0;
    virtual void ForEach(const void* list, const std::function<void(const void* item)>& visit) const = 0;

private:
    JsonTypeGetter getItemType;
};

class JsonMap : public JsonType {
public:
    explicit JsonMap(JsonTypeGetter getItemType) : getItemType(getItemType) {}

    const JsonType& GetItemType() const { return getItemType(); }
    Json Write(const void* value, JsonFields fields) const override;
    virtual void CheckKey(const std::string& key) const = 0;

protected:
    void ReadNonNull(const Json& json, void* into) const override;
    void CheckNonNull(const Json& json, const std::string& path, const Report& report) const override;

    virtual void Add(void* map, const std::string& key, const Json& item) const = 0;
    virtual void ForEach(const void* map,
                         const std::function<void(const std::string& key, const void* item)>& visit) const = 0;

private:
    JsonTypeGetter getItemType;
};

class JsonOptional : public JsonType {   // a std::optional or a smart pointer
public:
    explicit JsonOptional(JsonTypeGetter getHeldType) : getHeldType(getHeldType) {}

    const JsonType& GetHeldType() const { return getHeldType(); }
    Json Write(const void* value, JsonFields fields) const override;
    bool IsDefault(const void* value) const override { return !Get(value); }

protected:
    void ReadNonNull(const Json& json, void* into) const override;
    void CheckNonNull(const Json& json, const std::string& path, const Report& report) const override;

    virtual void* Emplace(void* optional) const = 0;
    virtual const void* Get(const void* optional) const = 0;

private:
    JsonTypeGetter getHeldType;
};

class JsonRecord : public JsonType {
public:
    static constexpr std::string_view unknownKey = "unknown key";   // what Check() reports for keys that Read() ignores

    struct Field {
        std::string_view name;
        std::size_t offset;
        JsonTypeGetter getType;
        bool startsNonEmpty;   // whether a new record has another value than 0, false or empty in this field
    };

    Json Write(const void* value, JsonFields which) const override;
    bool IsDefault(const void* value) const override;

protected:
    void ReadNonNull(const Json& json, void* into) const override;
    void CheckNonNull(const Json& json, const std::string& path, const Report& report) const override;

    void AddField(std::string_view name, const void* record, const void* field, JsonTypeGetter getType);

private:
    std::vector<Field> fields;
};

std::int64_t ReadWhole(const Json& json, std::int64_t lowest, std::int64_t highest);
double ReadNumber(const Json& json);
bool ReadBool(const Json& json);
std::string ReadText(const Json& json);
const Json& CheckType(const Json& json, Json::value_t type);
Json WriteFloat(float value);   // writes 0.1f as 0.1, not as 0.10000000149

// --- Templates for each kind of type

template <class T>
constexpr bool isText = std::convertible_to<const T&, std::string_view>;
template <class T>
constexpr bool isMap = requires { typename T::mapped_type; };
template <class T>
constexpr bool isList =
    !isText<T> && !isMap<T> && requires(T& list) { list.insert(list.end(), std::move(*list.begin())); };
template <class T>
constexpr bool isOptional = requires(T& optional) { optional.reset(), *optional; };
template <class T>
constexpr bool isDuration = requires { typename T::rep; typename T::period; };

// Base class of the templates below. Cast() returns the value of type T at an untyped pointer.
template <class T, class Kind>
class JsonTypeOf : public Kind {
protected:
    using Kind::Kind;

    static T& Cast(void* value) { return *static_cast<T*>(value); }
    static const T& Cast(const void* value) { return *static_cast<const T*>(value); }

    void Reset(void* value) const override { Cast(value) = T(); }
};

template <class T>
class JsonPlainOf final : public JsonTypeOf<T, JsonType> {
public:
    // The unnamed parameter chooses which fields are written. Plain values have none.
    Json Write(const void* value, JsonFields) const override {
        if constexpr (std::same_as<T, float>) {
            return WriteFloat(this->Cast(value));
        } else if constexpr (isText<T>) {
            return std::string(std::string_view(this->Cast(value)));
        } else if constexpr (isDuration<T>) {
            return this->Cast(value).count();
        } else {
            return this->Cast(value);
        }
    }
    bool IsDefault(const void* value) const override {
        if constexpr (requires(const T& text) { text.empty(); }) {   // a text or any JSON value, for example {}
            return this->Cast(value).empty();
        } else {
            return this->Cast(value) == T();
        }
    }

protected:
    void ReadNonNull(const Json& json, void* into) const override {
        T& value = this->Cast(into);
        if constexpr (std::same_as<T, Json>) {
            value = json;
        } else if constexpr (std::same_as<T, bool>) {
            value = ReadBool(json);
        } else if constexpr (std::integral<T>) {
            constexpr std::uint64_t highest = std::numeric_limits<T>::max();
            constexpr std::uint64_t highestRead = std::numeric_limits<std::int64_t>::max();   // ReadWhole() returns std::int64_t
            value = static_cast<T>(ReadWhole(json, std::numeric_limits<T>::min(), std::min(highest, highestRead)));
        } else if constexpr (std::floating_point<T>) {
            value = static_cast<T>(ReadNumber(json));
        } else if constexpr (isDuration<T>) {
            value = T(ReadWhole(json, std::numeric_limits<std::int64_t>::min(), std::numeric_limits<std::int64_t>::max()));
        } else {
            value = ReadText(json);
        }
    }
    void CheckNonNull(const Json& json, const std::string&, const JsonType::Report&) const override {
        T value{};
        ReadNonNull(json, &value);
    }
};

template <class T>
class JsonEnumOf final : public JsonTypeOf<T, JsonEnum> {
public:
    JsonEnumOf() : JsonTypeOf<T, JsonEnum>(GetPlainEnumNames<T>()) {}

    // Most enumerations are written as numbers. Declare MarkWrittenByName() beside an enumeration if its name must be written.
    Json Write(const void* value, JsonFields fields) const override {
        if constexpr (requires { MarkWrittenByName(T()); }) {
            return ToName(this->Cast(value));
        } else {
            return JsonEnum::Write(value, fields);
        }
    }

protected:
    std::int64_t Get(const void* value) const override { return static_cast<std::int64_t>(this->Cast(value)); }
    void Set(void* value, std::int64_t to) const override { this->Cast(value) = static_cast<T>(to); }
};

template <class T>
class JsonListOf final : public JsonTypeOf<T, JsonList> {
    using Item = typename T::value_type;

public:
    JsonListOf() : JsonTypeOf<T, JsonList>(&GetJsonType<Item>) {}

    bool IsDefault(const void* value) const override { return std::empty(this->Cast(value)); }

protected:
    void Add(void* list, const Json& json) const override {
        Item item{};
        GetJsonType<Item>().Read(json, &item);
        this->Cast(list).insert(this->Cast(list).end(), std::move(item));
    }
    void ForEach(const void* list, const std::function<void(const void* item)>& visit) const override {
        for (const Item& item : this->Cast(list)) visit(&item);
    }
};

template <class T>
class JsonMapOf final : public JsonTypeOf<T, JsonMap> {
    using Key = typename T::key_type;
    using Item = typename T::mapped_type;

public:
    JsonMapOf() : JsonTypeOf<T, JsonMap>(&GetJsonType<Item>) {}

    bool IsDefault(const void* value) const override { return std::empty(this->Cast(value)); }
    void CheckKey(const std::string& key) const override { ReadKey(key); }

protected:
    void Add(void* map, const std::string& key, const Json& json) const override {
        Item item{};
        GetJsonType<Item>().Read(json, &item);
        this->Cast(map).insert_or_assign(ReadKey(key), std::move(item));
    }
    void ForEach(const void* map,
                 const std::function<void(const std::string& key, const void* item)>& visit) const override {
        for (auto& [key, item] : this->Cast(map)) visit(WriteKey(key), &item);
    }

private:
    // Keys of JSON objects are texts. Reads an enumeration or a number from them, or the text itself.
    static Key ReadKey(const std::string& text) {
        if constexpr (std::is_enum_v<Key>) {
            const auto key = FindEnumValue<Key>(text);
            if (!key) throw JsonError("unknown key " + text);
            return *key;
        } else {
            Key key{};
            GetJsonType<Key>().Read(text, &key);
            return key;
        }
    }
    // Keys of JSON objects are texts. So enumerations are written with their names, and numbers as text.
    static std::string WriteKey(const Key& key) {
        if constexpr (std::is_enum_v<Key>) {
            return ToName(key);
        } else {
            return ReadText(GetJsonType<Key>().Write(&key, JsonFields::All));
        }
    }
};

template <class T>
class JsonOptionalOf final : public JsonTypeOf<T, JsonOptional> {
    using Held = std::remove_cvref_t<decltype(*std::declval<T&>())>;

public:
    JsonOptionalOf() : JsonTypeOf<T, JsonOptional>(&GetJsonType<Held>) {}

protected:
    // An enumeration may have no value with the name in the JSON. This is no error, and the optional is empty then.
    void ReadNonNull(const Json& json, void* into) const override {
        if constexpr (std::is_enum_v<Held>) {
            this->Cast(into) = FindEnumValue<Held>(ReadText(json));
        } else {
            JsonOptional::ReadNonNull(json, into);
        }
    }
    // Creates a value in the optional or smart pointer, and returns its address.
    void* Emplace(void* into) const override {
        T& holder = this->Cast(into);
        constexpr bool isStdOptional = requires { holder = Held{}; };
        if constexpr (isStdOptional) {
            holder = Held{};
        } else {   // a smart pointer
            holder = T(new Held{});
        }
        return &*holder;
    }
    const void* Get(const void* optional) const override {
        return this->Cast(optional) ? &*this->Cast(optional) : nullptr;
    }
};

template <class T>
class JsonRecordOf final : public JsonTypeOf<T, JsonRecord> {
public:
    // Adds all fields of the struct T. ForEachField() needs an object for that. The distance of each field from the beginning of
    // this example shows where the field is in all other objects.
    JsonRecordOf() {
        T record{};
        example = &record;
        ForEachField(record, *this);   // calls operator() below for each field
        example = nullptr;
    }

    bool IsFromOtherPlayers() const override {
        return requires(const T& record) { MarkUntrusted(record); };
    }

    template <class Field>
    void operator()(std::string_view name, Field& field) {
        this->AddField(name, example, &field, &GetJsonType<Field>);
    }

private:
    const void* example;   // only set while the constructor runs
};

// Returns the object that reads values of the type T from JSON, and writes them. Each kind of type, such as lists, has its own
// class for that. The objects are created when they are used for the first time.
template <class T>
const JsonType& GetJsonType() {
    if constexpr (std::same_as<T, Json> || std::is_arithmetic_v<T> || isText<T> || isDuration<T>) {
        static const JsonPlainOf<T> type;
        return type;
    } else if constexpr (std::is_enum_v<T>) {
        static const JsonEnumOf<T> type;
        return type;
    } else if constexpr (isMap<T>) {
        static const JsonMapOf<T> type;
        return type;
    } else if constexpr (isList<T>) {
        static const JsonListOf<T> type;
        return type;
    } else if constexpr (isOptional<T>) {
        static const JsonOptionalOf<T> type;
        return type;
    } else {
        static const JsonRecordOf<T> type;
        return type;
    }
}

}  // namespace Engine
