#include "engine/core/Event.h"

#include <gtest/gtest.h>

namespace Engine {
namespace {

struct Hearer : Object {
    std::vector<int>* heard = nullptr;
    int number = 0;
    Event<int>* event = nullptr;

    void Hear(int value) { heard->push_back(number * 10 + value); }
    void HearOnce(int value) {
        event->Remove(this, &Hearer::HearOnce);
        Hear(value);
    }
    void Fail(int) { throw std::runtime_error("on purpose"); }
    void Die() { MarkDestroyed(); }
};

TEST(Event, ListenersRunInOrderAndNewOrDestroyedOnesAreSkipped) {
    Log::SetPrinting(false);
    std::vector<int> heard;
    Event<int> event;
    auto first = std::make_shared<Hearer>(), second = std::make_shared<Hearer>(), third = std::make_shared<Hearer>();
    int number = 0;
    for (auto* hearer : {first.get(), second.get(), third.get()}) {
        hearer->heard = &heard;
        hearer->number = ++number;
        hearer->event = &event;
    }

    event.Add(first.get(), &Hearer::HearOnce);
    event.Add(second.get(), &Hearer::Fail);
    event.Add([&](int) { third->Die(); });
    event.Add(third.get(), &Hearer::Hear);
    const auto token = event.Add([&](int value) {
        heard.push_back(value);
        event.Add(second.get(), &Hearer::Hear);
    });

    event(1);
    EXPECT_EQ(heard, (std::vector{11, 1}));
    event.Remove(token);
    event(2);
    EXPECT_EQ(heard, (std::vector{11, 1, 22}));
}

}  // namespace
}  // namespace Engine
