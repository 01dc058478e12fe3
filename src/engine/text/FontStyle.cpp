#include "engine/text/FontStyle.h"

#include <pugixml.hpp>

#include <map>

#include "engine/core/Log.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Fields.h"

namespace Engine {
namespace {

constexpr const char* path = "fonts/styles.xml";

using Styles = std::map<std::string, FontStyle, std::less<>>;

Styles LoadStyles() {
    Styles styles{{"Body", {.name = "Body"}}};
    pugi::xml_document document;
    const std::string text = Resources::ReadText(path).value_or("");
    if (const auto result = document.load_buffer(text.data(), text.size()); !result) {
        Log::Error("{}: {} at {}", path, result.description(), result.offset);
    }
    for (const auto& element : document.document_element().children("style")) {
        const std::string base = element.attribute("extends").value();
        FontStyle style = styles.contains(base) ? styles[base] : FontStyle();
        FieldList fields;
        style.Describe(fields);
        const bool isRead = ReadRecord({.element = element.internal_object()}, fields);
        if (!isRead) Log::Error("{}: {} has a value of a wrong kind", path, style.name);
        styles[style.name] = style;
    }
    return styles;
}

}  // namespace

void FontStyle::Describe(Fields& fields) {
    fields("name", name);
    fields("family", family);
    fields("weight", weight);
    fields("spacing", spacing);
    fields("fatness", fatness);
    fields("color", color);
    fields("lowerColor", lowerColor);
    fields("outline", outline);
    fields("outlineColor", outlineColor);
    fields("shadowColor", shadowColor);
    fields("shadowOffset", shadowOffset);
    fields("shadowBlur", shadowBlur);
}

const FontStyle& FontStyle::Get(std::string_view name) {
    static auto& styles = *new Styles(LoadStyles());
    const auto found = styles.find(name);
    if (found != styles.end()) return found->second;
    Log::Error("there is no font style {}", name);
    return styles[std::string(name)] = styles["Body"];
}

}  // namespace Engine
