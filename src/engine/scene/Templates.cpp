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

    // Adds everything that an element lists: components and children. Their fields are read later, because they can refer to any
    // object. The attributes `sprite` and `text` also add an Image or a Text, unless there is one already.
    void Build(SceneObject& object, const Element& element) {
        AddComponentFor(object, element, "sprite", "Image");
        AddComponentFor(object, element, "text", "Text");
        for (const Element& child : element.children()) {
            if (child.type() != pugi::node_element) continue;
            if (std::string_view(child.name()) == "object") {
                BuildChild(object, child);
            } else {
                BuildComponent(object, child);
            }
        }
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

    // Adds a component, unless the object already has one of this type. Its fields are read later, because they can refer to any
    // object.
    void BuildComponent(SceneObject& object, const Element& element) {
        const std::string_view type = element.name();
        Component* component = nullptr;
        for (auto& each : object.GetComponents()) {
            if (each->GetTypeName() == type) component = each.get();
        }
        if (!component) {
            auto newComponent = ComponentTypes::Make(type);
            if (!newComponent) {
                file.Report(element, fmt::format("there is no component type {}", type));
                return;
            }
            component = &object.AddComponent(std::move(newComponent));
        }
        fieldReaders.push_back([this, &object, component, element](SceneObject& root) {
            FieldList fields(*component);
            bool isEnabled = component->IsEnabled();
            fields("enabled", isEnabled);   // so that ReadRecord() also reads the attribute `enabled`
            const FieldSource source{.element = element.internal_object(), .object = &object, .root = &root, .file = &file};
            ReadRecord(source, fields);
            component->SetEnabled(isEnabled);
        });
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

    // Reads the attributes of an <object>. Some belong to the object itself. All others set a field of a component.
    void ReadAttributes(SceneObject& object, const Element& element, SceneObject& root) {
        for (const auto& attribute : element.attributes()) {
            const std::string_view name = attribute.name();
            if (name == "name" || name == "extends") continue;
            if (name == "active") {
                object.isActiveSelf = attribute.as_bool();
            } else if (name == "tag") {
                object.SetTag(attribute.value());
            } else if (name == "layer") {
                object.SetLayerOfTree(GetRenderLayer(attribute.value()));
            } else if (name == "anchor" || name == "stretch") {   // two names for the same attribute
                ReadAnchors(object, element, attribute.value());
            } else {
                const auto [owner, field] = FindField(object, name);
                if (!field) {
                    file.Report(element, fmt::format("no component has a field {}", name));
                    continue;
                }
                const FieldSource source{.text = attribute.value(), .object = owner, .root = &root, .file = &file};
                const bool isValid = field->type->read(source, field->address);
                if (!isValid) file.Report(element, fmt::format("{} can't be \"{}\"", name, attribute.value()));
            }
        }
    }

    // Sets the anchors of an object. `value` is a point ("0.5 1"), two corners ("0 0 1 1"), or a word such as "top". The corners
    // are the lower left and the upper right one, from 0 to 1 in the parent's rectangle.
    void ReadAnchors(SceneObject& object, const Element& element, std::string_view value) {
        static const std::map<std::string_view, std::array<float, 4>> words = {
            {"center", {.5f, .5f, .5f, .5f}}, {"all", {0, 0, 1, 1}},       {"top", {.5f, 1, .5f, 1}},
            {"bottom", {.5f, 0, .5f, 0}},     {"left", {0, .5f, 0, .5f}},  {"right", {1, .5f, 1, .5f}},
            {"top-left", {0, 1, 0, 1}},       {"top-right", {1, 1, 1, 1}}, {"bottom-left", {0, 0, 0, 0}},
            {"bottom-right", {1, 0, 1, 0}},   {"wide", {0, .5f, 1, .5f}},  {"wide-top", {0, 1, 1, 1}},
            {"wide-bottom", {0, 0, 1, 0}},    {"high", {.5f, 0, .5f, 1}},
        };
        std::array<float, 4> corners;
        if (const auto word = words.find(value); word != words.end()) {
            corners = word->second;
        } else if (ReadNumbers(value, corners.data(), 2)) {
            corners[2] = corners[0];
            corners[3] = corners[1];
        } else if (!ReadNumbers(value, corners.data(), 4)) {
            file.Report(element, fmt::format("anchors can't be \"{}\"", value));
            return;
        }
        object.GetTransform().SetAnchors({corners[0], corners[1]}, {corners[2], corners[3]});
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
    // components of a type, so they are cached.
    static const std::vector<FieldPlace>& GetFieldPlaces(Component& component) {
        static auto& known = *new std::unordered_map<std::type_index, std::vector<FieldPlace>>;
        const auto [found, isNew] = known.try_emplace(typeid(component));
        if (isNew) {
            const char* const beginning = GetField(component, /*offset=*/0);
            for (const Field& field : FieldList(component)) {
                found->second.push_back({static_cast<char*>(field.address) - beginning, field.type});
            }
        }
        return found->second;
    }
    static char* GetField(Component& component, std::ptrdiff_t offset) { return reinterpret_cast<char*>(&component) + offset; }

    // Copies the objects and components of a tree, but not the fields of components yet. `copies` notes the copy of each.
    std::shared_ptr<SceneObject> CopyTree(const SceneObject& original) {
        auto copy = SceneObject::Make(original.name);
        copy->tag = original.tag;
        copy->layer = original.layer;
        copy->isActiveSelf = original.isActiveSelf;
        copies.Add(original, *copy);
        for (auto& component : original.components) {
            Component* componentCopy = copy->transform;   // each object is created with a Transform
            if (component.get() != original.transform) {
                auto newComponent = ComponentTypes::Make(component->GetTypeName());
                if (!newComponent) {
                    Log::Error("{} can't be copied: its type is not registered", component->GetTypeName());
                    continue;
                }
                componentCopy = &copy->AddComponent(std::move(newComponent));
            }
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

    CopiedObjects copies;   // finds the copy of each object and component
    std::vector<std::pair<Component*, Component*>> copiedComponents;   // originals and their copies
};

// Returns a template, or null if there is none with this name. Reads its file when it is used for the first time.
SceneObject* Templates::Find(std::string_view name) {
    Library& library = GetLibrary(name);
    if (const auto found = library.loaded.find(name); found != library.loaded.end()) return found->second.get();
    const auto path = library.paths.find(name);
    if (path == library.paths.end()) return nullptr;

    library.loaded[std::string(name)] = nullptr;   // so that a template can't extend itself
    const bool isOfPack = &library != &GetOwnLibrary();
    const ResourcePack::Scope scope(isOfPack ? ResourcePack::GetCurrent() : nullptr);   // the game's own templates use no pack
    auto object = Load(path->second);
    object->SetName(std::string(name));
    return (library.loaded[std::string(name)] = std::move(object)).get();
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
