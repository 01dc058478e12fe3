#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/Attention.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/popups/framework/IBackButtonListener.h"
#include "game/words/ChallengeType.h"

namespace Corvex {

class CollectionContainer;
class HighlightLayer;
class LevelButton;
class LevelMapBehaviour;

// Darkens the map and highlights levels that help the player with a daily challenge, give more stars, or contain the souvenirs
// that a gate requires. The highlights disappear when the player does something else. All routines of this component are
// stopped then, so don't run anything else on it.
class MapHighlights : public Engine::Component, public IBackButtonListener {
public:
    bool IsHighlighting() const { return highlight.IsHeld(); }
    void Close() { attention = {}; }
    bool OnGoogleBackButtonPressed() override;

    void HighlightLevelsForChallenge(Zuzivaz::ChallengeType type);
    void HighlightLevelsWithMissingStars();
    void ShowCollection();                    // highlights levels with souvenirs for the next gate
    void ShowWayThroughGate();                // explains the ticket if it is complete, otherwise calls ShowCollection()

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    using Levels = std::vector<Engine::Handle<LevelButton>>;

    LevelMapBehaviour& GetMap() const;
    bool IsEveryLevelSuitable(Zuzivaz::ChallengeType type) const;
    void HighlightSuitableLevels(Zuzivaz::ChallengeType type);
    Levels FindLevelsWithMissingStars() const;
    void ExplainTicket();
    void ShowFound(const Levels& found, const char* explanation, const char* noneFound);
    void Show(const std::string& explanation);
    void EndHighlight();
    void FocusClosestHighlightedButton();
    CommandLibrary::CommandEnumerator FadeCollection(bool isShown);

    Engine::Handle<HighlightLayer> highlightLayer;
    Engine::Handle<CollectionContainer> collection;   // panel with the souvenirs

    Attention attention;                      // held while levels are highlighted, or until the ticket tutorial starts
    CommandLibrary::Holders highlight;        // levels are highlighted as long as a token of this exists
};

}  // namespace Corvex
