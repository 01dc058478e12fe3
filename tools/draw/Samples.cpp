#include "draw/Samples.h"

#include <functional>
#include <map>

#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelFile.h"
#include "game/play/popups/PopupBoosterSale.h"
#include "game/play/popups/PopupFail.h"
#include "game/play/popups/PopupWinCeremony.h"
#include "game/popups/messages/PopupMessage.h"
#include "game/popups/messages/PopupYesNo.h"

using namespace Corvex::Zuzivaz;

namespace {

std::shared_ptr<LevelData> MakeLevel() {
    const auto level = std::make_shared<LevelData>(LoadLevel("lisbon/07"));
    level->Init(0.5f, {0, 6}, 7);
    return level;
}

const LevelResultData result{.score = 5200, .starScores = {2000, 4000, 6000}, .starCount = 2, .isNewStar = true};

PopupData MakeMessage() {
    MessageData data;
    data.uniqueHeader = "The tide is low";
    data.uniqueMessage = "Boats can't leave the harbour right now. Please try again in a few minutes.";
    return data;
}

PopupData MakeQuestion() {
    YesNoData data;
    data.locaIdHeader = "clearIdentity_header";
    data.localizedOverrideText = "Two lanterns, one harbour: which one will you follow?";
    data.onOption1 = data.onOption2 = [] {};
    return data;
}

PopupData MakeWin() {
    WinPuData data;
    data.level = MakeLevel();
    data.levelContext = std::make_shared<LevelContext>();
    data.levelResult = result;
    data.winCount = 1;
    return data;
}

PopupData MakeFail() {
    FailPUData data;
    data.level = MakeLevel();
    data.levelContext = std::make_shared<LevelContext>();
    data.levelResult = result;
    return data;
}

PopupData MakeSale() {
    PopupBoosterSaleData data;
    data.selectedBundleType = Corvex::GoodType::PowerUpHint;
    return data;
}

const std::map<std::string, PopupData (*)()> samples = {
    {"PopupMessage", MakeMessage}, {"PopupYesNo", MakeQuestion},     {"PopupWinCeremony", MakeWin},
    {"PopupFail", MakeFail},       {"PopupBoosterSale", MakeSale},
};

}  // namespace

PopupData GetSample(const std::string& popup) {
    const auto sample = samples.find(popup);
    return sample == samples.end() ? PopupData() : sample->second();
}
