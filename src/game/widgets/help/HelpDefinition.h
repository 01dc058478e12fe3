#pragma once

#include <string>
#include <vector>

#include "game/widgets/help/HelpPuType.h"

namespace Engine {
class Fields;
}

namespace Corvex::Zuzivaz {

// Help for one screen. Consists of regions that the player can unfold, with headlines, texts and pictures.
struct HelpDefinition {
    enum class HelpObjType { Text, Image, HeaderText };
    enum class ShowCondition { Normal, OnlyOnUndo, OnlyNotOnUndo };   // `OnlyOnUndo`: only while the undo tutorial can still start

    struct HelpEntry {
        HelpObjType type = HelpObjType::Text;
        std::string value;   // text key, or name of a picture
        ShowCondition showCondition = ShowCondition::Normal;

        void Describe(Engine::Fields& fields);
    };
    struct HelpRegion {
        std::string text;    // text key of the title
        std::string icon;    // name of a picture, or empty
        bool isClosed = false;
        std::vector<HelpEntry> entries;

        void Describe(Engine::Fields& fields);
    };

    HelpPuType type = HelpPuType::None;
    std::vector<HelpRegion> regions;

    void Describe(Engine::Fields& fields);
};

}  // namespace Corvex::Zuzivaz
