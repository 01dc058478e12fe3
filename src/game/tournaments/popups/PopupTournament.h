#pragma once

#include <optional>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/tournaments/views/TournamentStatusBox.h"

namespace Corvex::Zuzivaz {

// Base class of popups about one tournament, with a headline and a status box.
class PopupTournament : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    int GetUsedCanvasLayers() const override { return 10; }   // the animated badges need several layers
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::Tournament; }
    void SetSorting(int order) override;
    void Describe(Engine::Fields& fields) override;

protected:
    TournamentStatusBox& PrepareBox();
    void FitFrameToBox();   // adapts the height
    int GetSortingOrder() const;

private:
    Engine::Handle<TournamentStatusBox> boxTemplate, tournamentBox;
    Engine::Handle<Engine::Transform> boxParent;
    Engine::Handle<Engine::RectTransform> bgTrans;
};

struct PopupTournamentStartData : PopupDataBase {
    Engine::Handle<TournamentHandler> handler;
};

class PopupTournamentStart : public PopupTournament {
protected:
    void UpdatePopup(const PopupData& newData) override;
};

struct PopupTournamentEndData : PopupDataBase {
    Engine::Handle<TournamentHandler> handler;
    bool showDescription = false;
    std::optional<RankingUserProfile> ownEntry;   // the player's final result; empty if it is unknown
};

class PopupTournamentEnd : public PopupTournament {
public:
    // Requests the final ranking, waits at most five seconds for it, and opens the popup.
    static CommandLibrary::CommandEnumerator ShowFor(Engine::Handle<TournamentHandler> handler);

    static inline Engine::Event<> seen;   // called when the popup has closed, so that the inbox fetches the player's reward

    void ReturnToPool() override;

protected:
    void UpdatePopup(const PopupData& newData) override;
};

}  // namespace Corvex::Zuzivaz
