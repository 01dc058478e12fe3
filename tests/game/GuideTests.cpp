// Compiles the code samples of ARCHITECTURE.md.
#include <gtest/gtest.h>

// Other names, so that the game can have classes with the names of the samples. Readers may follow the guide literally.
#define PopupRopeLadder SamplePopup
#define FiveWinsButton SampleButton

#include "guides/popup.inc"

#include "game/analytics/records/AnalyticsItemReceivedData.h"
#include "game/events/EventButton.h"
#include "game/events/EventManager.h"
#include "game/popups/framework/PopupManager.h"
#include "game/state/liveops/EventSetting.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/BundleContents.h"
#include "game/state/trees/UserConsumables.h"
#include "game/state/trees/UserProgress.h"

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
class PopupFiveWins : public Zuzivaz::PopupBase {
public:
    static CommandLibrary::CommandEnumerator ShowIfDue();
};

#include "guides/event.inc"

}  // namespace Corvex::Guide
