#pragma once

#include <string>
#include <vector>

namespace Engine {

class ResourcePack;

// Pictures that templates name before anybody has them: those of the folders "PU_…" of assets/art. They have their size
// and show nothing, until a pack is bound that brings them. So an object needn't be made anew when its pictures arrive,
// nor hold them while it is put away.
class LateSprites {
public:
    static std::vector<std::string> GetTags();                       // the folders that somebody has asked for
    static void Bind(const std::string& tag, ResourcePack* pack);    // none: they show nothing again
};

}  // namespace Engine
