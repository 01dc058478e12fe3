#pragma once

#include <string>
#include <string_view>
#include <vector>

#include <pugixml.hpp>

namespace Engine {

// XML that people write. Whoever makes a mistake is told its file and line, once.
class AuthoredXml {
public:
    AuthoredXml(std::string text, std::string path);

    pugi::xml_node GetRoot() const { return document.document_element(); }   // holds nothing if the file can't be read
    std::string GetPlace(const pugi::xml_node& element) const { return GetPlace(element.offset_debug()); }
    void Report(const pugi::xml_node& element, std::string_view mistake) const { Report(GetPlace(element), mistake); }
    static void Report(std::string_view place, std::string_view mistake);   // what shows only when it is used

    // Of all files so far, such as "templates/Popup.xml:12: there is no component type Buton".
    static const std::vector<std::string>& GetMistakes();

private:
    std::string GetPlace(std::ptrdiff_t offset) const;

    std::string text, path;
    pugi::xml_document document;
};

}  // namespace Engine
