#pragma once

#include "engine/graphics/Image.h"
#include "game/words/TileTypes.h"
#include "game/play/popups/LosingContent.h"
#include "game/popups/messages/PopupYesNo.h"

namespace Corvex {
class ImmediateOfferGroup;
}

namespace Corvex::Zuzivaz {

class GameController;
class PowerUpManager;

struct ContinuePUData : PopupDataBase, LosingContent {
    Engine::Handle<GameController> gameController;
    Engine::Handle<PowerUpManager> powerUpManager;
    SpecialType specialType = SpecialType::None;
    int continueUsedCount = 0, continueShownCount = 0;
    int tilesLeft = 0, watermarksInLevel = 0;
    bool isHard = false, isMarkedHard = false;
    std::string roundId;

    std::map<std::string, Engine::Handle<ImmediateOfferGroup>> immediateOfferGroups;

    int matchGoalTilesLeft = 0, teddyGoalTilesLeft = 0, goldGoalTilesLeft = 0, trunksLeft = 0, matchesDone = 0;
};

// Offers a power-up with which a lost level goes on. It takes one that the player has, or its price.
class PopupContinue : public PopupYesNo {
public:
    void Describe(Engine::Fields& fields) override;

protected:
    void UpdatePopup(const PopupData& newData) override;

    void Accept();

private:
    Engine::Handle<Engine::Image> offerImage;
    Engine::Handle<Engine::Text> tilesLeftText;
    Engine::Handle<GameController> gameController;
    SpecialType specialType = SpecialType::None;
};

// For a shuffle that he has to buy first. What else there is to buy comes with the offers.
class PopupContinueNoShuffle : public PopupContinue {
public:
    void CounsumePowerUp() { Accept(); }   // he has one now
};

}  // namespace Corvex::Zuzivaz
