#pragma once

#include <string>
#include <vector>

#include "game/widgets/help/HelpPuType.h"

namespace Engine {
class Fields;
}

namespace Corvex::Zuzivaz {

// What the help of one screen says: regions that fold, each of headlines, texts and pictures.
struct HelpDefinition {
    enum class HelpObjType { Text, Image, HeaderText };
    enum class ShowCondition { Normal, OnlyOnUndo, OnlyNotOnUndo };   // whether undo can still be taught

    struct HelpEntry {
        HelpObjType type = HelpObjType::Text;
        std::string value;   // the key of a text, or a picture's name
        ShowCondition showCondition = ShowCondition::Normal;

        void Describe(Engine::Fields& fields);
    };
    struct HelpRegion {
        std::string text;    // the key of its title
        std::string icon;    // or none
        bool isClosed = false;
        std::vector<HelpEntry> entries;

        void Describe(Engine::Fields& fields);
    };

    HelpPuType type = HelpPuType::None;
    std::vector<HelpRegion> regions;

    void Describe(Engine::Fields& fields);
};

}  // namespace Corvex::Zuzivaz
