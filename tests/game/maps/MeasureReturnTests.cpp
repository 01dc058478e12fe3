#include "game/foundation/logging/TimeLogger.h"
#include "game/maps/MapTest.h"
#include "game/popups/framework/PopupManager.h"
#include "services/Services.h"

namespace Corvex {

struct WithServices {
    WithServices() { Services::Install(); }
};
class MeasureReturn : WithServices, public MapTest {};

TEST_F(MeasureReturn, Prints) {
    Reach({0, 5});
    TakeDailyGift();
    OpenMap();
    Step(3);
    for (int level = 5; level < 8; ++level) {
        TapLevel(level);
        PlayToWin();
        OpenGift(0);
        const auto next = Popup::PopupManager::GetInstance().GetCurrentPopup()->GetObject().Find("Gifts/NextCloseButton");
        StepUntil([&] { return next->GetComponent<Engine::Button>()->IsInteractable(); });
        Step(0.5);
        const double start = Engine::Clock::GetRealtime();
        TimeLogger::write = [](const std::string& marks) { fmt::print("{}", marks); };
        fmt::print("NEXT {}\n", start);
        TapAt(next->GetTransform());
        std::string popup;
        while (Engine::Clock::GetRealtime() < start + 30) {
            Step();
            const std::string now(Popup::PopupManager::GetInstance().GetCurrentPopupName());
            if (now != popup) fmt::print("{:.2f} {}\n", Engine::Clock::GetRealtime() - start, now);
            popup = now;
            if (now == "PopupPlay" && !Popup::PopupManager::IsAnimating()) break;
        }
        fmt::print("PLAY after {:.2f}\n", Engine::Clock::GetRealtime() - start);
        WaitForMap();
    }
    TimeLogger::write = nullptr;
    errors.clear();
}

}  // namespace Corvex
