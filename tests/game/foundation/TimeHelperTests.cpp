#include "game/foundation/extensions/TimeHelper.h"

#include <gtest/gtest.h>

#include "engine/text/Text.h"

namespace Corvex {
namespace {

using namespace std::chrono_literals;
using TimeUnits = TimeHelper::TimeUnits;

TEST(TimeHelper, TimeIsWrittenInItsLargestUnitOrTheRequestedUnit) {
    const struct {
        std::chrono::seconds left;
        bool isFull, addsOne;
        TimeUnits unit;
        const char* text;
    } spans[] = {
        {0s, false, true, TimeUnits::None, ""},          {-5s, false, true, TimeUnits::None, ""},
        {53h, false, false, TimeUnits::None, "(2d)"},    {53h, true, true, TimeUnits::None, "(3 days)"},
        {260min, false, true, TimeUnits::None, "(5h)"},  {3599s, true, false, TimeUnits::None, "(59 minutes)"},
        {1s, true, false, TimeUnits::None, "(1 second)"}, {1s, true, true, TimeUnits::None, "(2 seconds)"},
        {26h, true, true, TimeUnits::Hours, "(26 hours)"}, {60min, true, false, TimeUnits::Minutes, "(60 minutes)"},
        {90s, true, false, TimeUnits::Minutes, "(1 minutes)"}, {60s, true, true, TimeUnits::Minutes, "(1 minute)"},
        {65s, true, false, TimeUnits::Seconds, "(5 seconds)"}, {1h, true, false, TimeUnits::Days, "(0 days)"},
    };
    for (auto& span : spans) {
        EXPECT_EQ(TimeHelper::GenerateTimeString("(", span.left, ")", span.isFull, span.addsOne, span.unit), span.text);
    }
}

}  // namespace
}  // namespace Corvex
