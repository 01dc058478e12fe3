#include "engine/scene/Fields.h"

#include "engine/core/AuthoredXml.h"
#include "engine/core/Barrier.h"
#include "engine/core/Strings.h"
#include "engine/scene/Templates.h"

namespace Engine {
namespace {

pugi::xml_node GetNode(const void* element) {
    return pugi::xml_node(static_cast<pugi::xml_node_struct*>(const_cast<void*>(element)));
}

// Finds a method that can be called by its name, for example from an animation.
class MethodFinder : public Fields {
public:
    MethodFinder(Component& component, std::string_view wanted) : wanted(wanted) { component.Describe(*this); }
    MethodCall found;

protected:
    void Visit(const Field&) override {}
    void VisitMethod(std::string_view name, const MethodCall& call) override {
        if (name == wanted) found = call;   // a derived class's method comes later, and replaces the method of the base class
    }

private:
    std::string_view wanted;
};

}  // namespace

void CopiedObjects::Add(const Object& original, Object& copy) { copies.emplace(&original, &copy); }

Object* CopiedObjects::Find(const Object* original) const {
    const auto found = copies.find(original);
    return found == copies.end() ? nullptr : found->second;
}

// Returns the items of a list. They are child elements, or the parts of a text such as "1, 2, 3".
std::vector<FieldSource> FieldSource::GetItems() const {
    std::vector<FieldSource> items;
    if (element) {
        for (const auto& child : GetNode(element).children()) {
            items.push_back({child.text().get(), child.internal_object(), object, root, file});
        }
        return items;
    }
    for (const auto item : Split(text, ',')) items.push_back({item, /*element=*/nullptr, object, root, file});
    return items;
}

// Finds a member of a record, which can be an attribute or a child element. Returns false if the file doesn't set it.
bool FieldSource::Get(std::string_view name, FieldSource& member) const {
    if (!element) return false;
    const std::string key(name);
    if (const auto attribute = GetNode(element).attribute(key.c_str())) {
        member = {attribute.value(), /*element=*/nullptr, object, root, file};
        return true;
    }
    if (const auto child = GetNode(element).child(key.c_str())) {
        member = {child.text().get(), child.internal_object(), object, root, file};
        return true;
    }
    return false;
}

SceneObject* FieldSource::FindObject() const {
    if (text.starts_with('@')) return Templates::Find(text.substr(1));
    if (text.starts_with('/')) return root ? root->Find(text.substr(1)).Get() : nullptr;
    return object ? object->Find(text).Get() : nullptr;
}

const Field* FieldList::Find(std::string_view name) const {
    const auto found = std::ranges::find(fields, name, &Field::name);
    return found == fields.end() ? nullptr : &*found;
}

// Runs a function that initializes a component. If it throws, logs all null references of the component, too, because the usual
// cause is a reference that is missing in the template.
void GuardStart(Component& component, const std::function<void()>& start) {
    if (Guard(start, component.GetTypeName())) return;
    std::string names;
    for (const Field& field : FieldList(component)) {
        if (field.type->isMissing(field.address)) names += (names.empty() ? "" : ", ") + std::string(field.name);
    }
    if (!names.empty()) Log::Warning("{} has null references: {}", component.GetTypeName(), names);
}

bool HasMethod(Component& component, std::string_view method) {
    return MethodFinder(component, method).found != nullptr;
}

// Calls a method that the component lists in Describe(). Animations do that at certain times, for example. Returns false if there
// is no method with this name.
bool CallMethod(Component& component, std::string_view method, std::string_view argument) {
    const MethodFinder finder(component, method);
    if (!finder.found) return false;
    Guard([&] { finder.found(component, {.text = argument}); }, method);
    return true;
}

// Reads `count` numbers from a text such as "12 -3.5" or "12, -3.5". Returns false if the text doesn't have exactly these numbers.
bool ReadNumbers(std::string_view text, float* numbers, int count) {
    const char* at = text.data();
    const char* const end = at + text.size();
    const auto skipSeparators = [&] {
        while (at != end && (*at == ' ' || *at == ',')) ++at;
    };
    for (int i = 0; i < count; ++i) {
        skipSeparators();
        const bool isMissing = at == end;
        // Three numbers are a position. Objects are flat, so most templates only write x and y. Then z keeps its value.
        const bool isZ = i == 2 && count == 3;
        if (isMissing && isZ) return true;
        const auto [numberEnd, error] = std::from_chars(at, end, numbers[i]);
        if (error != std::errc()) return false;
        at = numberEnd;
    }
    skipSeparators();
    return at == end;   // otherwise, the text has more than these numbers
}

// Reads all fields that an XML element sets, as attributes or as child elements. Reports unknown fields and invalid values with
// their line. Returns false if `source` isn't an element.
bool ReadRecord(const FieldSource& source, const FieldList& fields) {
    if (!source.element) return false;
    const auto element = GetNode(source.element);
    const auto readMember = [&](std::string_view name) {
        FieldSource member;
        source.Get(name, member);
        const Field* field = fields.Find(name);
        if (!field) {
            source.file->Report(element, fmt::format("{} has no field {}", element.name(), name));
        } else if (!field->type->read(member, field->address)) {
            source.file->Report(element, fmt::format("{}.{} can't be \"{}\"", element.name(), name, member.text));
        }
    };
    for (const auto& attribute : element.attributes()) readMember(attribute.name());
    for (const auto& child : element.children()) {
        if (child.type() == pugi::node_element) readMember(child.name());
    }
    return true;
}

// Reads a colour such as "#ffe0a0", "#ffe0a080" with an opacity, or four numbers from 0 to 1.
bool FieldText<Color>::Read(const FieldSource& source, Color& value) {
    const auto text = source.text;
    if (!text.starts_with('#')) return ReadNumbers(text, &value.r, 4);
    if (text.size() != 7 && text.size() != 9) return false;
    float* const parts[] = {&value.r, &value.g, &value.b, &value.a};
    value.a = 1;
    for (std::size_t i = 0; i * 2 + 1 < text.size(); ++i) {
        int part = 0;
        const char* first = text.data() + 1 + i * 2;
        const auto result = std::from_chars(first, first + 2, part, 16);
        if (result.ptr != first + 2) return false;
        *parts[i] = static_cast<float>(part) / 255;
    }
    return true;
}

}  // namespace Engine
