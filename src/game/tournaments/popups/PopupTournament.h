#pragma once

#include <optional>

#include "engine/text/Text.h"
#include "game/popups/framework/PopupBase.h"
#include "game/tournaments/views/TournamentStatusBox.h"

namespace Corvex::Zuzivaz {

// The frame of a popup about one tournament: a headline, and its status box.
class PopupTournament : public PopupBase {
public:
    float GetBgAlpha() const override { return 0.6f; }
    int GetUsedCanvasLayers() const override { return 10; }   // the badges change their order
    PoolableEventGroupTags GetEventGroup() const override { return PoolableEventGroupTags::Tournament; }
    void SetSorting(int order) override;
    void Describe(Engine::Fields& fields) override;

protected:
    TournamentStatusBox& PrepareBox();
    void FitFrame();   // around the box, which is lower without a description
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
    bool showGiftText = false;
    std::optional<RankingUserProfile> ownEntry;   // of the ranking that has ended; none if nobody told
};

class PopupTournamentEnd : public PopupTournament {
public:
    // Asks for the last ranking first, but not for long.
    static CommandLibrary::CommandEnumerator ShowFor(Engine::Handle<TournamentHandler> handler);

    static inline Engine::Event<> seen;   // what the player has earned waits in his inbox

    void Hide() override;

protected:
    void UpdatePopup(const PopupData& newData) override;
};

}  // namespace Corvex::Zuzivaz
