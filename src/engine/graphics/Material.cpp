#include "engine/graphics/Material.h"

#include "engine/core/AuthoredXml.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Shaders.h"
#include "engine/platform/Resources.h"

namespace Engine {

// All materials. There is one for each shader, with the same name. More materials are defined in assets/materials:
// <material name="Gold" shader="Shine" _Width="0.2"/>
struct MaterialLibrary {
    std::map<std::string, std::shared_ptr<Material>, std::less<>> materials;

    // Creates a material for each shader, with the shader's name and default values, so that templates can use the shader by its
    // name. All other materials are read from assets/materials.
    MaterialLibrary() {
        for (const std::string_view shader : Shader::GetNames()) {
            auto material = std::make_shared<Material>();
            material->name = material->shader = shader;
            materials[material->name] = std::move(material);
        }
        for (const std::string& path : Resources::List("materials", ".xml")) {
            const AuthoredXml file(Resources::ReadText(path).value_or(""), path);
            for (const auto& element : file.GetRoot().children("material")) Read(element, file);
        }
    }

    // Materials decide how pictures are drawn, for example in grey. Reads one from a file: <material name="Gold" shader="Shine"
    // _Width="0.2"/>. Except for its name and its shader, all attributes are values for the shader.
    void Read(const pugi::xml_node& element, const AuthoredXml& file) {
        auto material = std::make_shared<Material>();
        for (const auto& attribute : element.attributes()) {
            const std::string_view name = attribute.name(), text = attribute.value();
            if (name == "name") {
                material->name = text;
            } else if (name == "shader") {
                const bool exists = std::ranges::count(Shader::GetNames(), text) > 0;
                if (!exists) file.Report(element, fmt::format("there is no shader {}", text));
                material->shader = text;
            } else {
                Vector4 value = {0, 0, 0, 0};
                const bool isValid = ReadValue(text, value);
                if (!isValid) file.Report(element, fmt::format("{} can't be \"{}\"", name, text));
                material->SetVector(name, value);
            }
        }
        materials[material->name] = std::move(material);
    }

    // Reads a value for a shader: one or four numbers, or a colour such as "#ffcc00". Returns false if the text is something else.
    static bool ReadValue(std::string_view text, Vector4& value) {
        Color color;
        const bool isColor = text.starts_with('#') && FieldText<Color>::Read({.text = text}, color);
        if (isColor) value = {color.r, color.g, color.b, color.a};
        return isColor || ReadNumbers(text, &value.x, 1) || ReadNumbers(text, &value.x, 4);
    }
};

std::shared_ptr<Material> Material::Find(std::string_view name) {
    static auto& library = *new MaterialLibrary;
    const auto found = library.materials.find(name);
    return found == library.materials.end() ? nullptr : found->second;
}

const Material::Value* Material::FindValue(std::string_view valueName) const {
    const auto found = std::ranges::find(values, valueName, &Value::name);
    return found == values.end() ? nullptr : &*found;
}

Material::Value& Material::Change(std::string_view valueName) {
    if (const Value* value = FindValue(valueName)) return const_cast<Value&>(*value);
    return values.emplace_back(Value{std::string(valueName), GetVector(valueName)});
}

// Returns a value for the material's shader, for example "_Width". If the material doesn't set it, returns the shader's default.
Vector4 Material::GetVector(std::string_view valueName) const {
    if (const Value* value = FindValue(valueName)) return value->number;
    if (valueName == "_Color") return Vector4(1);   // all materials have this one: the graphic's colour is multiplied by it
    const auto shaderValues = Shader::Find(shader).values;
    const auto found = std::ranges::find(shaderValues, valueName, &Shader::Value::name);
    return found == shaderValues.end() ? Vector4(0) : found->standard;
}

void Material::SetVector(std::string_view valueName, Vector4 value) { Change(valueName).number = value; }

float Material::GetFloat(std::string_view valueName) const { return GetVector(valueName).x; }
void Material::SetFloat(std::string_view valueName, float value) { Change(valueName).number.x = value; }

Color Material::GetColor(std::string_view valueName) const {
    const Vector4 value = GetVector(valueName);
    return {value.x, value.y, value.z, value.w};
}
void Material::SetColor(std::string_view valueName, Color value) {
    SetVector(valueName, {value.r, value.g, value.b, value.a});
}

bool Material::Has(std::string_view valueName) const {
    const auto shaderValues = Shader::Find(shader).values;
    return valueName == "_Color" || FindValue(valueName) ||
           std::ranges::find(shaderValues, valueName, &Shader::Value::name) != shaderValues.end();
}

// Returns a hash that changes whenever the material may look different. The part of the screen that shows it is then drawn again.
std::uint64_t Material::GetLook() const {
    std::string look = shader;
    const auto add = [&look](const auto& part) { look.append(reinterpret_cast<const char*>(&part), sizeof(part)); };
    if (Shader::Find(shader).IsMoving()) add(Clock::GetTime());
    for (const Value& value : values) {
        look += value.name;
        add(value.number);
    }
    return std::hash<std::string>()(look);
}

Color Material::GetTint() const { return values.empty() ? Color::White() : GetColor("_Color"); }

bool FieldText<MaterialRef>::Read(const FieldSource& source, MaterialRef& value) {
    value = source.text.empty() ? nullptr : Material::Find(source.text);
    return value || source.text.empty();
}

}  // namespace Engine
