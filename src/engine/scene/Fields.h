#pragma once

#include <charconv>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <typeinfo>
#include <vector>

#include "engine/core/Enum.h"
#include "engine/core/Event.h"
#include "engine/core/Math.h"
#include "engine/core/Object.h"
#include "engine/core/Record.h"
#include "engine/scene/SceneObject.h"

namespace Engine {

class AuthoredXml;

// The value of a field in an XML file: a text, or an element if the field is a record or a list.
class FieldSource {
public:
    std::string_view text;
    const void* element = nullptr;      // the XML element; null if the value is only a text
    SceneObject* object = nullptr;      // the object that paths are relative to
    SceneObject* root = nullptr;
    const AuthoredXml* file = nullptr;

    std::vector<FieldSource> GetItems() const;                      // child elements, or the parts of a comma-separated text
    bool Get(std::string_view name, FieldSource& member) const;     // finds an attribute or a child element

    // Interprets the text as a path: "Panel/Quit" is below `object`, "/Panel" is below the root of the template, and
    // "@Other" is another template.
    SceneObject* FindObject() const;
};

// Finds the copy of each object and component after a tree was copied.
class CopiedObjects {
public:
    void Add(const Object& original, Object& copy);
    Object* Find(const Object* original) const;

private:
    std::unordered_map<const Object*, Object*> copies;
};

// Reads a value from text. Specialize this template for each type that is used for fields in XML files.
template <class T>
struct FieldText;   // must have: static bool Read(const FieldSource& source, T& value);

struct FieldType {
    bool (*read)(const FieldSource& source, void* field);
    void (*copy)(const void* from, void* to, const CopiedObjects& copied);
    int numbers;   // number of floats that can be animated gradually, or 0
    bool (*isMissing)(const void* field);   // whether the field is a null reference
};

struct Field {
    std::string_view name;
    void* address;
    const FieldType* type;
};

template <class T>
const FieldType& GetFieldType();

// Base class of visitors, which are passed to Describe() of a component or of a record in it.
class Fields {
public:
    virtual ~Fields() = default;

    template <class T>
    void operator()(std::string_view name, T& field) {
        Visit({name, &field, &GetFieldType<T>()});
    }

    // Adds a method that can be called by its name, for example by animations.
    template <class C>
    void AddMethod(std::string_view name, void (C::*method)()) {
        VisitMethod(name,
                    [method](Component& component, const FieldSource&) { (dynamic_cast<C&>(component).*method)(); });
    }
    // Adds a method with a parameter. Animations, for example, call it by its name, and pass the parameter as a text. If the text
    // is invalid, the method gets the default value of the parameter's type.
    template <class C, class A>
    void AddMethod(std::string_view name, void (C::*method)(A)) {
        VisitMethod(name, [method](Component& component, const FieldSource& source) {
            std::remove_cvref_t<A> argument{};
            GetFieldType<std::remove_cvref_t<A>>().read(source, &argument);
            (dynamic_cast<C&>(component).*method)(argument);
        });
    }

protected:
    using MethodCall = std::function<void(Component&, const FieldSource& argument)>;

    virtual void Visit(const Field& field) = 0;
    virtual void VisitMethod(std::string_view name, const MethodCall& call) {}
};

class FieldList : public Fields {
public:
    explicit FieldList(Component& component) { component.Describe(*this); }
    FieldList() = default;

    const Field* Find(std::string_view name) const;
    std::vector<Field>::const_iterator begin() const { return fields.begin(); }
    std::vector<Field>::const_iterator end() const { return fields.end(); }
    std::size_t GetCount() const { return fields.size(); }
    const Field& operator[](std::size_t index) const { return fields[index]; }

protected:
    void Visit(const Field& field) override { fields.push_back(field); }

private:
    std::vector<Field> fields;
};

// Runs a function that initializes a component. If it throws, this also logs all null references of the component,
// because the usual cause is a reference that is missing in the template.
void GuardStart(Component& component, const std::function<void()>& start);
bool HasMethod(Component& component, std::string_view method);
bool CallMethod(Component& component, std::string_view method, std::string_view argument);

// --- Implementation

template <class T>
concept Record = requires(T& value, Fields& fields) { value.Describe(fields); } && !std::derived_from<T, Object>;

bool ReadNumbers(std::string_view text, float* numbers, int count);
bool ReadRecord(const FieldSource& source, const FieldList& fields);   // reports mistakes with their line

template <class T>
    requires std::is_arithmetic_v<T>
struct FieldText<T> {
    static bool Read(const FieldSource& source, T& value) {
        if constexpr (std::same_as<T, bool>) {
            value = source.text == "true";
            return value || source.text == "false";
        } else {
            const char* end = source.text.data() + source.text.size();
            const auto result = std::from_chars(source.text.data(), end, value);
            return result.ec == std::errc() && result.ptr == end;
        }
    }
};

template <class E>
    requires std::is_enum_v<E>
struct FieldText<E> {
    // Accepts the name of a value, or its number, because not every value has a name.
    static bool Read(const FieldSource& source, E& value) {
        if (const auto named = FromName<E>(source.text)) {
            value = *named;
            return true;
        }
        std::underlying_type_t<E> number{};
        if (!FieldText<std::underlying_type_t<E>>::Read(source, number)) return false;
        value = static_cast<E>(number);
        return true;
    }
};

template <>
struct FieldText<std::string> {
    static bool Read(const FieldSource& source, std::string& value) {
        value = source.text;
        return true;
    }
};

template <class V>
    requires(std::same_as<V, Vector2> || std::same_as<V, Vector3> || std::same_as<V, Vector4>)
struct FieldText<V> {
    static bool Read(const FieldSource& source, V& value) { return ReadNumbers(source.text, &value[0], V::length()); }
};

template <>
struct FieldText<Color> {   // "#ffe0a0", "#ffe0a080" or four numbers from 0 to 1
    static bool Read(const FieldSource& source, Color& value);
};

template <class T>
struct FieldText<Handle<T>> {
    // Reads a reference to another object, such as "Panel/Quit". T can also be a component of that object.
    static bool Read(const FieldSource& source, Handle<T>& value) {
        value = nullptr;
        if (source.text.empty()) return true;
        SceneObject* object = source.FindObject();
        if (!object) return false;
        if constexpr (std::same_as<T, SceneObject>) {
            value = object;
        } else {
            value = object->GetComponent<T>();
        }
        return static_cast<bool>(value);
    }
};

template <class T>
struct FieldText<std::vector<T>> {
    static bool Read(const FieldSource& source, std::vector<T>& values) {
        values.clear();
        bool areAllValid = true;
        for (const FieldSource& item : source.GetItems()) {
            T value{};
            areAllValid &= GetFieldType<T>().read(item, &value);
            values.push_back(std::move(value));
        }
        return areAllValid;
    }
};

template <class T>
struct FieldTypeFor {
    // Reads a field from a template. Simple types are read from text by FieldText. Structs have fields of their own, which they
    // list in Describe().
    static bool Read(const FieldSource& source, void* field) {
        T& value = *static_cast<T*>(field);
        if constexpr (requires { FieldText<T>::Read(source, value); }) {
            return FieldText<T>::Read(source, value);
        } else {
            static_assert(Record<T>, "specialize FieldText for this type, or add a Describe() function");
            FieldList fields;
            value.Describe(fields);
            return ReadRecord(source, fields);
        }
    }

    static void Copy(const void* from, void* to, const CopiedObjects& copied) {
        CopyValue(*static_cast<const T*>(from), *static_cast<T*>(to), copied);
    }

    // Copies the value of a field. References and lists have their own functions below.
    template <class U>
    static void CopyValue(const U& from, U& to, const CopiedObjects& copied) {
        to = from;
        if constexpr (Record<U>) CopyFields(from, to, copied);   // some of them may be references
    }
    // When the game copies an object, for example a popup, it also copies all objects inside it. This copies the fields of a struct
    // in such an object. Fields that refer to one of these objects must then refer to its copy, which `copied` knows.
    template <class U>
    static void CopyFields(const U& from, U& to, const CopiedObjects& copied) {
        FieldList originals, copies;
        const_cast<U&>(from).Describe(originals);   // only lists the fields, and doesn't change them
        to.Describe(copies);
        for (std::size_t i = 0; i < copies.GetCount(); ++i) {
            copies[i].type->copy(originals[i].address, copies[i].address, copied);
        }
    }
    // Copies a reference after a tree of objects was copied. A reference to an object in the tree then refers to the copy of that
    // object.
    template <class U>
    static void CopyValue(const Handle<U>& from, Handle<U>& to, const CopiedObjects& copied) {
        to = from;
        if (!from) return;
        const auto* original = dynamic_cast<const Object*>(from.Get());
        if (Object* copy = copied.Find(original)) to = dynamic_cast<U*>(copy);
    }
    template <class U>
    static void CopyValue(const std::vector<U>& from, std::vector<U>& to, const CopiedObjects& copied) {
        to.resize(from.size());
        for (std::size_t i = 0; i < from.size(); ++i) {
            // The items of std::vector<bool> can't be accessed by reference, so this uses variables.
            const U& original = from[i];
            U copy{};
            CopyValue(original, copy, copied);
            to[i] = std::move(copy);
        }
    }
};

// When a tree of objects is copied, the events in the copy only keep listeners from outside of the tree. Objects in the
// tree are copied, too, and the copies add themselves as listeners.
template <class... Args>
struct FieldTypeFor<Event<Args...>> {
    static bool Read(const FieldSource&, void*) { return false; }
    static void Copy(const void* from, void* to, const CopiedObjects& copied) {
        static_cast<Event<Args...>*>(to)->CopyFrom(*static_cast<const Event<Args...>*>(from),
                                                   [&](const Object& owner) { return !copied.Find(&owner); });
    }
};

// Returns how many numbers an animation can change gradually in a field of this type. Other types result in 0.
template <class T>
constexpr int CountNumbers() {
    if constexpr (std::same_as<T, float>) return 1;
    else if constexpr (std::same_as<T, Vector2>) return 2;
    else if constexpr (std::same_as<T, Vector3>) return 3;
    else if constexpr (std::same_as<T, Vector4> || std::same_as<T, Color>) return 4;
    else return 0;
}

template <class T>
constexpr bool isReference = false;
template <class T>
constexpr bool isReference<Handle<T>> = true;

template <class T>
bool IsMissing(const void* field) {
    if constexpr (isReference<T>) return !*static_cast<const T*>(field);
    return false;
}

template <class T>
const FieldType& GetFieldType() {
    static constexpr FieldType type{&FieldTypeFor<T>::Read, &FieldTypeFor<T>::Copy, CountNumbers<T>(), &IsMissing<T>};
    return type;
}

}  // namespace Engine
