#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/scene/Component.h"
#include "game/foundation/commands/CommandDelegate.h"
#include "game/foundation/commands/Holders.h"
#include "game/words/ChallengeType.h"

namespace Corvex {

class CollectionContainer;
class HighlightLayer;
class LevelButton;
class LevelMapBehaviour;

// Marks levels that the player looks for, above a darker map: for a daily challenge, for more stars, or for the souvenirs
// that a gate wants. Its routines are its own, so that closing it ends nothing else.
class MapHighlights : public Engine::Component {
public:
    bool IsHighlighting() const { return way != nullptr; }
    void Close();

    void FindChallenge(Zuzivaz::ChallengeType type);
    void FindStars();
    void ShowCollection();
    void StartPressTicketFtue();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;
    void OnEnable() override;
    void OnDisable() override;

private:
    using Levels = std::vector<Engine::Handle<LevelButton>>;

    LevelMapBehaviour& GetMap() const;
    void ShowFound(const Levels& found, const char* explanation, const char* noneFound);
    void Show(const std::string& explanation);
    void EndHighlight();
    void FocusClosestHighlightedButton();
    CommandLibrary::CommandEnumerator FadeCollection(bool isShown);

    Engine::Handle<HighlightLayer> highlightLayer;
    Engine::Handle<CollectionContainer> collection;   // the panel of souvenirs

    CommandLibrary::Token way;   // to one of them
};

}  // namespace Corvex
