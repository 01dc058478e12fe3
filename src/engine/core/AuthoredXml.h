#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <pugixml.hpp>

namespace Engine {

// A handwritten XML file. Each mistake is logged once, with its file and line.
class AuthoredXml {
public:
    AuthoredXml(std::string text, std::string path);

    pugi::xml_node GetRoot() const { return document.document_element(); }   // empty if the file can't be parsed
    std::string GetPlace(const pugi::xml_node& element) const { return GetPlace(element.offset_debug()); }
    void Report(const pugi::xml_node& element, std::string_view mistake) const { Report(GetPlace(element), mistake); }
    static void Report(std::string_view place, std::string_view mistake);   // `place` is a result of GetPlace()

    // The mistakes in all files so far, for example "templates/Popup.xml:12: there is no component type Buton".
    static const std::vector<std::string>& GetMistakes();

private:
    std::string GetPlace(std::ptrdiff_t offset) const;

    std::string text, path;
    pugi::xml_document document;
};

}  // namespace Engine
