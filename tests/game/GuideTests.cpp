// Compiles the code samples of ARCHITECTURE.md.
#include <gtest/gtest.h>

#include "game/events/EventManager.h"
#include "guides/headers.inc"

// The samples have a namespace of their own. Readers who follow the guide literally add classes with the same names to the game.
namespace Corvex::Guide {

// Stands for declarations that the guide doesn't show in full: readers add them to existing files, or write them themselves.
struct CorvexEvent : Corvex::CorvexEvent {
    struct EventTypes {
        Corvex::CorvexEvent::EventTypes value;
        constexpr operator Corvex::CorvexEvent::EventTypes() const { return value; }
        static const EventTypes FiveWins;
    };
};
constexpr CorvexEvent::EventTypes CorvexEvent::EventTypes::FiveWins{static_cast<Corvex::CorvexEvent::EventTypes>(2000)};

namespace Zuzivaz {

using namespace Corvex::Zuzivaz;

class PopupFiveWins : public PopupBase {};

#include "guides/popup.inc"

}  // namespace Zuzivaz

// From EventNews.cpp, to which readers add one of the samples.
using CommandLibrary::CommandEnumerator;
using Popup::PopupManager;
struct EventNews {
    static CommandEnumerator TryToShowFiveWins();
};
EventManager& GetManager() { return *DataFramework::Get<EventManager>(); }
template <class Setting>
Setting& GetEvent() { return GetPlayer().GetProgress().GetEvent<Setting>(); }

#define FiveWinsButton SampleButton   // components need different names even in different namespaces
#include "guides/event.inc"

}  // namespace Corvex::Guide
