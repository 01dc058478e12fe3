#pragma once

#include <memory>

namespace Corvex {

enum class LeaveLevelType;
struct ProgressStruct;

namespace Zuzivaz {

class LevelData;
struct LevelContext;

// A place where levels are started, and where players return to: the map of a city, or an event.
class ILevelStartLocation {
public:
    virtual ~ILevelStartLocation() = default;

    virtual void ShowPlayPopup(std::shared_ptr<LevelData> level, std::shared_ptr<LevelContext> context, bool force) = 0;
    virtual void LeaveLevel(LeaveLevelType leaveType, const ProgressStruct& progress) = 0;
};

}  // namespace Zuzivaz
}  // namespace Corvex
