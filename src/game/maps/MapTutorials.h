#pragma once

#include <functional>
#include <optional>

namespace Corvex {

class LevelMapBehaviour;
enum class LeaveLevelType;
struct ProgressStruct;

// Which tutorial the map starts, of those whose time has come. None is chosen that can't start.
class MapTutorials {
public:
    using Start = std::function<void()>;   // none: nothing is due

    static Start ChooseAtStart(LevelMapBehaviour& map);
    static Start ChooseAfter(const ProgressStruct& progress, LevelMapBehaviour& map);
};

}  // namespace Corvex
