#include "engine/text/FontStyle.h"

#include <map>

#include "engine/core/AuthoredXml.h"
#include "engine/core/Log.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Fields.h"

namespace Engine {
namespace {

using Styles = std::map<std::string, FontStyle, std::less<>>;

// Reads the styles for texts. A style can extend another one that is defined above it, and then only has the fields that differ.
Styles LoadStyles() {
    Styles styles{{"Body", {.name = "Body"}}};   // used for unknown names, so it must exist even if the file is damaged
    const std::string path = "fonts/styles.xml";
    const AuthoredXml file(Resources::ReadText(path).value_or(""), path);
    for (const auto& element : file.GetRoot().children("style")) {
        std::string base = element.attribute("extends").value();
        if (!base.empty() && !styles.contains(base)) file.Report(element, fmt::format("there is no style {}", base));
        FontStyle style = styles.contains(base) ? styles[base] : FontStyle();
        FieldList fields;
        style.Describe(fields);
        fields("extends", base);   // prevents an error about an unknown field
        ReadRecord({.element = element.internal_object(), .file = &file}, fields);
        styles[style.name] = style;
    }
    return styles;
}

}  // namespace

void FontStyle::Describe(Fields& fields) {
    AUTHORED(fields, name, family, weight, spacing, fatness, color, lowerColor, outline, outlineColor, shadowColor,
             shadowOffset, shadowBlur);
}

// Returns a style from assets/fonts/styles.xml. If there is none with this name, returns "Body".
const FontStyle& FontStyle::Get(std::string_view name) {
    static auto& styles = *new Styles(LoadStyles());
    const auto found = styles.find(name);
    if (found != styles.end()) return found->second;
    Log::Error("there is no font style {}", name);
    return styles[std::string(name)] = styles["Body"];   // adds the name, so that the error is only logged once
}

}  // namespace Engine
