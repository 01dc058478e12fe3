#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/graphics/Image.h"
#include "engine/text/Text.h"
#include "engine/ui/Button.h"
#include "game/tournaments/TournamentHandler.h"
#include "game/tournaments/views/LeagueBadge.h"
#include "game/tournaments/views/TournamentBadges.h"

namespace Corvex::Zuzivaz {

// How the player has done in a tournament.
struct TournamentResult {
    int league = -1;           // -1 if there is none
    int previousLeague = -1;   // if the league has just changed; -1 if not
    int score = -1;
    int rank = -1;             // starts at 1; -1 if there is none
};

// Shows the player's rank and score in a tournament of one type.
class TournamentStatusInnerBox : public Engine::Component {
public:
    // Rank and score are only visible while the tournament is running, or if isEnd is true.
    void SetRankInformation(const TournamentHandler& handler, const TournamentResult& result, bool isEnd);

    void Describe(Engine::Fields& fields) override;

private:
    TournamentTypes tournamentType = TournamentTypes::UserBlueStar;
    Engine::Handle<LeagueBadge> rankBadge;
    Engine::Handle<Engine::Text> rankText, scoreText;
    Engine::Handle<Engine::SceneObject> rankingContainerGo;
};

// A panel about a tournament, with the leagues and the player's rank and score. It is part of several popups.
class TournamentStatusBox : public Engine::Component {
public:
    enum class StatusBoxType { Page, Start, End };

    static constexpr float SizeYNormal = 325, SizeYDescriptionMode = 425;

    void SetRankInformation(StatusBoxType status, TournamentHandler& tournamentHandler, const TournamentResult& result,
                            bool showRays, int baseSortingLayer);
    void SetBaseSortingLayer(int order) { badges->SetBaseSortingLayer(order); }
    void SetHeaderText(const std::string& text) { headerText->SetText(text); }
    void SetDescription(const std::string& text);
    void SetShowEmptyState(bool show);
    void SetRefreshAction(std::function<void()> action);

    const Engine::Handle<Engine::Button>& GetHelpButton() const { return helpButton; }
    void OnHelpPressed();
    void OnRefreshPressed();

    void Describe(Engine::Fields& fields) override;

protected:
    void OnCreate() override;

private:
    Engine::Handle<TournamentBadges> badges;
    Engine::Handle<Engine::Text> headerText, description;
    Engine::Handle<Engine::Button> helpButton, refreshButton;
    Engine::Handle<Engine::SceneObject> helpGo, refreshGo;
    Engine::Handle<Engine::SceneObject> pictureGo;   // replaces the badges if they are hidden
    std::vector<Engine::Handle<Engine::Image>> emptyRenderers;
    std::vector<Engine::Handle<TournamentStatusInnerBox>> innerBoxes;
    std::function<void()> refreshAction;
    Engine::Handle<TournamentHandler> tournament;   // the displayed tournament
};

}  // namespace Corvex::Zuzivaz
