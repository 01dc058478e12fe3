#include "engine/text/FontStyle.h"

#include <map>

#include "engine/core/AuthoredXml.h"
#include "engine/core/Log.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Fields.h"

namespace Engine {
namespace {

using Styles = std::map<std::string, FontStyle, std::less<>>;

// Reads the styles for texts from a file. A style has a font and colours, for example. It can extend another style that comes
// before it in the file. Then it only lists what differs.
Styles LoadStyles() {
    Styles styles{{"Body", {.name = "Body"}}};   // used for unknown names, so it must exist even if the file is damaged
    const std::string path = "fonts/styles.xml";
    const AuthoredXml file(Resources::ReadText(path).value_or(""), path);
    for (const auto& element : file.GetRoot().children("style")) {
        std::string baseName = element.attribute("extends").value();
        FontStyle style;
        if (const auto base = styles.find(baseName); base != styles.end()) {
            style = base->second;
        } else if (!baseName.empty()) {
            file.Report(element, fmt::format("there is no style {}", baseName));
        }
        FieldList fields;
        style.Describe(fields);
        fields("extends", baseName);   // already read; but without this line, ReadRecord() would report an unknown field
        ReadRecord({.element = element.internal_object(), .file = &file}, fields);
        styles[style.name] = style;
    }
    return styles;
}

}  // namespace

void FontStyle::Describe(Fields& fields) {
    LIST_FIELDS(fields, name, family, weight, spacing, fatness, color, lowerColor, outline, outlineColor, shadowColor, shadowOffset,
                shadowBlur);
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
