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

// Marks levels that the player looks for, above a darker map: for a daily challenge, for more stars, or for the souvenirs
// that a gate wants. They are marked until he turns to something else. Its routines are its own, so that closing it ends
// nothing else.
class MapHighlights : public Engine::Component, public IBackButtonListener {
public:
    bool IsHighlighting() const { return marks.IsHeld(); }
    void Close() { attention = {}; }
    bool OnGoogleBackButtonPressed() override;

    void FindChallenge(Zuzivaz::ChallengeType type);
    void FindStars();
    void ShowCollection();                    // the souvenirs that the gate wants
    void ShowWayThroughGate();                // where its ticket is used, or what that still lacks

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    using Levels = std::vector<Engine::Handle<LevelButton>>;

    LevelMapBehaviour& GetMap() const;
    void StartPressTicketFtue();
    void ShowFound(const Levels& found, const char* explanation, const char* noneFound);
    void Show(const std::string& explanation);
    void EndHighlight();
    void FocusClosestHighlightedButton();
    CommandLibrary::CommandEnumerator FadeCollection(bool isShown);

    Engine::Handle<HighlightLayer> highlightLayer;
    Engine::Handle<CollectionContainer> collection;   // the panel of souvenirs

    Attention attention;                      // for the marks, or for the lesson of the ticket that is to come
    CommandLibrary::Holders marks;
};

}  // namespace Corvex
