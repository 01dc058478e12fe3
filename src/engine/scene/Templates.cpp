#include "engine/scene/Templates.h"

#include <map>
#include <set>
#include <typeindex>

#include "engine/core/AuthoredXml.h"
#include "engine/core/Log.h"
#include "engine/platform/ResourcePack.h"
#include "engine/platform/Resources.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/scene/RenderLayers.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

struct Library {
    std::map<std::string, std::string, std::less<>> paths;   // the file of each template, by the template's name
    std::map<std::string, std::shared_ptr<SceneObject>, std::less<>> loaded;

    Library() : Library(Resources::List("templates", ".xml")) {}
    explicit Library(const ResourcePack& pack) : Library(Resources::ListIn(pack.GetFolder(), "templates", ".xml")) {}

private:
    // Templates are known by the name of their file, without its folder.
    explicit Library(const std::vector<std::string>& files) {
        for (const std::string& path : files) {
            const std::string name = std::filesystem::path(path).stem().string();
            if (!paths.emplace(name, path).second) Log::Error("two templates are named {}", name);
        }
    }
};

// Returns the game's own templates, without those of resource packs.
Library& GetOwnLibrary() {
    static auto& library = *new Library;   // never destroyed, because static objects that its components use may be destroyed first
    return library;
}

// Finds the library that contains a template. Templates of the current resource pack have priority over the game's own.
Library& GetLibrary(std::string_view name) {
    auto* pack = ResourcePack::GetCurrent();
    if (pack && pack->GetTable<Library>().paths.contains(name)) return pack->GetTable<Library>();
    return GetOwnLibrary();
}

}  // namespace

// Creates all objects first, and reads their fields afterwards, because fields can refer to any object in the tree.
class TemplateReader {
public:
    TemplateReader(const std::string& text, const std::string& path) : file(text, path) {}

    // Returns the object that the file describes, with all of its children. It isn't part of a scene yet.
    std::shared_ptr<SceneObject> Read() {
        const auto root = MakeObject(file.GetRoot());
        Build(*root, file.GetRoot());
        for (const auto& readFields : fieldReaders) readFields(*root);   // now that all objects exist, fields can refer to them
        root->ForEachInTree([](SceneObject& each) {
            for (auto& component : each.GetComponents()) component->OnFieldsChanged();
        });
        return root;
    }

private:
    using Element = pugi::xml_node;

    // Creates an object without the children that the element lists. With the attribute `extends`, it begins as a copy of another
    // template.
    std::shared_ptr<SceneObject> MakeObject(const Element& element) {
        const std::string name = element.attribute("name").as_string("Object");
        const std::string_view base = element.attribute("extends").value();
        if (base.empty()) return SceneObject::Make(name);
        const SceneObject* original = Templates::Find(base);
        if (!original) {
            file.Report(element, fmt::format("there is no template {}", base));
            return SceneObject::Make(name);
        }
        auto object = Templates::Copy(*original);
        object->SetName(name);
        return object;
    }

    // Templates describe objects in XML. This adds everything that the description of an object lists: its components, which are
    // the parts that do something, and the objects inside it (children).
    void Build(SceneObject& object, const Element& element) {
        // The attributes `sprite` and `text` are enough to show a picture or a text. They need no component in the file.
        AddComponentFor(object, element, "sprite", "Image");
        AddComponentFor(object, element, "text", "Text");
        for (const Element& child : element.children()) {
            if (child.type() != pugi::node_element) continue;   // a comment, for example
            if (std::string_view(child.name()) == "object") {
                BuildChild(object, child);
            } else {
                BuildComponent(object, child);
            }
        }
        // Read the attributes later, because they can refer to objects that don't exist yet.
        fieldReaders.push_back([this, &object, element](SceneObject& root) { ReadAttributes(object, element, root); });
    }

    // Adds a child. If the object already has a child with this name, from the template that it extends, changes that child
    // instead.
    void BuildChild(SceneObject& object, const Element& element) {
        const auto known = object.Find(element.attribute("name").value());
        const bool isChild = known && known.Get() != &object;   // Find() returns the object itself if the element has no name
        if (isChild) {
            Build(*known, element);
            return;
        }
        auto child = MakeObject(element);
        child->parent = &object;
        object.children.push_back(child);
        Build(*child, element);
    }

    // Components are the parts of an object that do something, such as a button. In a template, each is an XML element with the
    // name of its type. This adds the component, unless the object already has one from another template that it extends.
    void BuildComponent(SceneObject& object, const Element& element) {
        Component* component = FindComponent(object, /*type=*/element.name());
        if (!component) {
            auto newComponent = ComponentTypes::Make(element.name());
            if (!newComponent) {
                file.Report(element, fmt::format("there is no component type {}", element.name()));
                return;
            }
            component = &object.AddComponent(std::move(newComponent));
        }
        // Read its fields later, because they can refer to objects that don't exist yet.
        fieldReaders.push_back([this, &object, component, element](SceneObject& root) {
            ReadComponentFields(object, *component, element, root);
        });
    }

    // Returns the object's component of this type, or null. Objects in templates have at most one of each type.
    static Component* FindComponent(const SceneObject& object, std::string_view type) {
        Component* found = nullptr;
        for (auto& component : object.GetComponents()) {
            if (component->GetTypeName() == type) found = component.get();
        }
        return found;
    }

    // Sets the fields of a component as its XML element says. `root` is the outermost object of the template, where fields can find
    // other objects.
    void ReadComponentFields(SceneObject& object, Component& component, const Element& element, SceneObject& root) {
        FieldList fields(component);
        // Each component can be disabled. That isn't one of its own fields, so add it here.
        bool isEnabled = component.IsEnabled();
        fields("enabled", isEnabled);
        const FieldSource source{.element = element.internal_object(), .object = &object, .root = &root, .file = &file};
        ReadRecord(source, fields);
        component.SetEnabled(isEnabled);
    }

    // Adds an Image for the attribute `sprite`, or a Text for the attribute `text`. Does nothing if the object or one
    // of its children already has a field with this name.
    void AddComponentFor(SceneObject& object, const Element& element, const char* attribute, std::string_view type) {
        if (!element.attribute(attribute) || FindField(object, attribute).field) return;
        if (auto component = ComponentTypes::Make(type)) object.AddComponent(std::move(component));
    }

    struct Found {
        SceneObject* object = nullptr;
        std::optional<Field> field;
    };
    // Finds a field in the object's components, or else in its children. For example, the attribute `text` of a button sets its
    // label.
    static Found FindField(SceneObject& object, std::string_view name) {
        for (auto& component : object.GetComponents()) {
            const FieldList fields(*component);
            if (const Field* field = fields.Find(name)) return {&object, *field};
        }
        for (auto& child : object.GetChildren()) {
            if (auto found = FindField(*child, name); found.field) return found;
        }
        return {};
    }

    // Templates describe objects in XML. This reads all attributes of an object, such as `active="false"` or `text="pu_title"`.
    // Some belong to the object itself. All others set a field of one of its components.
    void ReadAttributes(SceneObject& object, const Element& element, SceneObject& root) {
        for (const auto& attribute : element.attributes()) {
            const std::string_view name = attribute.name();
            if (name == "name" || name == "extends") continue;   // were read when the object was created
            if (name == "active") {
                object.isActiveSelf = attribute.as_bool();
            } else if (name == "tag") {
                object.SetTag(attribute.value());
            } else if (name == "layer") {
                object.SetLayerOfTree(GetRenderLayer(attribute.value()));
            } else if (name == "anchor" || name == "stretch") {   // two names for the same attribute
                ReadAnchors(object, element, attribute.value());
            } else {
                ReadFieldOfComponent(object, element, attribute, root);
            }
        }
    }

    // Sets the field that has the same name as the attribute. It can be in any component of the object or its children. For
    // example, the attribute `text` of a button sets its label. `root` is the template's outermost object. If the value is the path
    // of another object, the path can begin there.
    void ReadFieldOfComponent(SceneObject& object, const Element& element, const pugi::xml_attribute& attribute,
                              SceneObject& root) {
        const auto [owner, field] = FindField(object, attribute.name());
        if (!field) {
            file.Report(element, fmt::format("no component has a field {}", attribute.name()));
            return;
        }
        const FieldSource source{.text = attribute.value(), .object = owner, .root = &root, .file = &file};
        const bool isValid = field->type->read(source, field->address);
        if (!isValid) file.Report(element, fmt::format("{} can't be \"{}\"", attribute.name(), attribute.value()));
    }

    // Templates describe objects in XML. Their attribute `anchor` attaches an object to a place in its parent. It has one of three
    // forms.
    //
    // - a point, such as "0.5 1". (0, 0) is the lower left corner of the parent, and (1, 1) the upper right one.
    // - the corners of an area, such as "0 0 1 1". The object then grows together with its parent.
    // - a word, such as "top".
    void ReadAnchors(SceneObject& object, const Element& element, std::string_view value) {
        // The left, lower, right and upper edge of the area.
        static const std::map<std::string_view, std::array<float, 4>> words = {
            {"center", {.5f, .5f, .5f, .5f}}, {"all", {0, 0, 1, 1}},       {"top", {.5f, 1, .5f, 1}},
            {"bottom", {.5f, 0, .5f, 0}},     {"left", {0, .5f, 0, .5f}},  {"right", {1, .5f, 1, .5f}},
            {"top-left", {0, 1, 0, 1}},       {"top-right", {1, 1, 1, 1}}, {"bottom-left", {0, 0, 0, 0}},
            {"bottom-right", {1, 0, 1, 0}},   {"wide", {0, .5f, 1, .5f}},  {"wide-top", {0, 1, 1, 1}},
            {"wide-bottom", {0, 0, 1, 0}},    {"high", {.5f, 0, .5f, 1}},
        };
        std::array<float, 4> area;
        if (const auto word = words.find(value); word != words.end()) {
            area = word->second;
        } else if (ReadNumbers(value, area.data(), 2)) {   // a point is an area without a size
            area[2] = area[0];
            area[3] = area[1];
        } else if (!ReadNumbers(value, area.data(), 4)) {
            file.Report(element, fmt::format("anchors can't be \"{}\"", value));
            return;
        }
        object.GetTransform().SetAnchors({area[0], area[1]}, {area[2], area[3]});
    }

    const AuthoredXml file;
    std::vector<std::function<void(SceneObject& root)>> fieldReaders;
};

class TemplateCopier {
public:
    // Copies an object with all its children. Fields are copied last, because references within this tree must refer to the copies
    // afterwards.
    std::shared_ptr<SceneObject> Copy(const SceneObject& original) {
        auto copy = CopyTree(original);   // also fills `copiedComponents` and `copies`
        for (auto& [from, to] : copiedComponents) {
            for (const auto& [offset, type] : GetFieldPlaces(*from)) {
                type->copy(GetField(*from, offset), GetField(*to, offset), copies);
            }
        }
        for (auto& [from, to] : copiedComponents) to->OnFieldsChanged();
        return copy;
    }

private:
    // Field offsets within a component type. They are cached, because calling Describe() for each component doubled the
    // time to copy a tree.
    struct FieldPlace {
        std::ptrdiff_t offset;
        const FieldType* type;
    };
    // Returns where the fields of a component are in its memory, as distances from its beginning. They are the same for all
    // components of a type, so this function only determines them once for each type.
    static const std::vector<FieldPlace>& GetFieldPlaces(Component& component) {
        static auto& placesByType = *new std::unordered_map<std::type_index, std::vector<FieldPlace>>;
        const auto [entry, isNew] = placesByType.try_emplace(typeid(component));
        std::vector<FieldPlace>& places = entry->second;
        if (isNew) {
            const char* const beginning = reinterpret_cast<char*>(&component);
            for (const Field& field : FieldList(component)) {
                places.push_back({static_cast<char*>(field.address) - beginning, field.type});
            }
        }
        return places;
    }
    static char* GetField(Component& component, std::ptrdiff_t offset) { return reinterpret_cast<char*>(&component) + offset; }

    // Copies an object with its components and with all objects inside it. The fields of the components are copied later: they can
    // refer to other objects, whose copies must exist by then. `copies` finds them.
    std::shared_ptr<SceneObject> CopyTree(const SceneObject& original) {
        auto copy = SceneObject::Make(original.name);
        copy->tag = original.tag;
        copy->layer = original.layer;
        copy->isActiveSelf = original.isActiveSelf;
        copies.Add(original, *copy);
        for (auto& component : original.components) {
            const bool isTransform = component.get() == original.transform;   // Make() has already created one for the copy
            Component* componentCopy = isTransform ? copy->transform : AddSameType(*copy, *component);
            if (!componentCopy) continue;
            componentCopy->SetEnabled(component->IsEnabled());
            copies.Add(*component, *componentCopy);
            copiedComponents.emplace_back(component.get(), componentCopy);
        }
        for (auto& child : original.children) {
            if (child->IsDestroyed()) continue;
            auto childCopy = CopyTree(*child);
            childCopy->parent = copy.get();
            copy->children.push_back(std::move(childCopy));
        }
        return copy;
    }

    // Adds a component of the same type as `original`. Returns null if that isn't possible.
    static Component* AddSameType(SceneObject& object, const Component& original) {
        auto component = ComponentTypes::Make(original.GetTypeName());
        if (component) return &object.AddComponent(std::move(component));
        Log::Error("{} can't be copied: its type is not registered", original.GetTypeName());
        return nullptr;
    }

    CopiedObjects copies;   // finds the copy of each object and component
    std::vector<std::pair<Component*, Component*>> copiedComponents;   // originals and their copies
};

// A template is an object from which the game makes copies, for example a popup. Returns the template with this name, or null if
// there is none. Reads its file when it is used for the first time.
SceneObject* Templates::Find(std::string_view name) {
    Library& library = GetLibrary(name);
    if (const auto found = library.loaded.find(name); found != library.loaded.end()) return found->second.get();
    const auto path = library.paths.find(name);
    if (path == library.paths.end()) return nullptr;

    // Templates can extend others, which Load() finds with this function. If a template extends itself, it must find null, and not
    // load the file again without end.
    library.loaded[std::string(name)] = nullptr;
    // Downloaded content, such as a city, has its own templates and pictures (a resource pack). While a template of the game itself
    // is loaded, no pack may be active. Otherwise the template could get pictures from there.
    const bool isOfPack = &library != &GetOwnLibrary();
    const ResourcePack::Scope scope(isOfPack ? ResourcePack::GetCurrent() : nullptr);
    std::shared_ptr<SceneObject> object = Load(path->second);
    object->SetName(std::string(name));
    library.loaded[std::string(name)] = object;
    return object.get();
}

// Returns a template. If it is missing, logs an error once and returns an empty object.
SceneObject& Templates::Get(std::string_view name) {
    if (SceneObject* found = Find(name)) return *found;
    Log::Error("there is no template {}", name);
    auto& empty = GetLibrary(name).loaded[std::string(name)];
    empty = SceneObject::Make(std::string(name));
    return *empty;
}

std::vector<std::string> Templates::GetNames() {
    std::vector<std::string> names;
    for (auto& [name, path] : GetLibrary({}).paths) names.push_back(name);
    return names;
}

// Reads an object from a file in "assets", for example a scene. If the file is missing, returns an empty object.
std::shared_ptr<SceneObject> Templates::Load(const std::string& path) {
    const auto text = Resources::ReadText(path);
    if (text) return Parse(*text, path);
    Log::Error("{} is missing", path);
    return SceneObject::Make(path);
}

std::shared_ptr<SceneObject> Templates::Parse(const std::string& text, const std::string& path) {
    return TemplateReader(text, path).Read();
}

std::shared_ptr<SceneObject> Templates::Copy(const SceneObject& original) { return TemplateCopier().Copy(original); }

SceneObject& Templates::Place(const std::shared_ptr<SceneObject>& copy) {
    copy->Attach(nullptr, &World::Get().GetActiveScene());
    copy->CreateAndActivateTree();
    return *copy;
}

}  // namespace Engine
