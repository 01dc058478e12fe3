#include "game/popups/friends/FBFriendsRanking.h"

#include <algorithm>

#include "engine/core/Clock.h"
#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "game/backend/AWSCognitoLambda.h"
#include "game/board/content/LevelContext.h"
#include "game/board/content/LevelData.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/logins/FBHandler.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/friends/InterfaceFBItem.h"
#include "game/popups/friends/PopupAskFriends.h"
#include "game/state/ports/ITournaments.h"

namespace Corvex {

using CommandLibrary::CommandDelegate;
using CommandLibrary::Commands;
using CommandLibrary::Ease;
using Zuzivaz::InterfaceFBItem;

REGISTER_COMPONENT(FBFriendsRanking)

namespace {

constexpr float sideMargin = 10, endMargin = 12;

// Movements of the cards, in seconds.
constexpr double slideDuration = 0.25, slideInterval = 0.07, slideDelay = 0.01;
constexpr double scrollDelay = 0.2, scrollDuration = 0.9;

// Returns the width with which the ranking fills the whole screen, even if the popup around it is scaled down.
float GetFullWidth(const FBFriendsRanking& ranking) {
    const float scale = ranking.GetComponentInParent<Zuzivaz::PopupBase>()->GetTransform().GetLocalScale().x;
    return (Popup::PopupManager::GetInstance().GetPopupParent().GetSize().x - 2 * sideMargin) / scale;
}

// Moves a card in from beyond the right end of the ranking. Each card starts a little later than the previous card.
CommandDelegate SlideIn(Engine::Transform& card, int index, float visibleWidth) {
    const float distance = std::max(1000.0f, visibleWidth);   // wide screens need more than phones
    const float endX = card.GetAnchoredPosition().x;
    const auto move = [&card, endX, distance](double progress) {
        card.SetAnchoredPosition({endX + distance * static_cast<float>(1 - progress), 0});
    };
    move(0);
    return Commands::Delayed(index * slideInterval + slideDelay, Commands::Duration(move, slideDuration, Ease::OutSin()));
}

}  // namespace

void FBFriendsRanking::Describe(Engine::Fields& fields) { LIST_FIELDS(fields, itemTemplate, scrollView, scrollRect, fbButton); }

void FBFriendsRanking::OnCreate() {
    for (int i = 0; i < PreCachedItemCount; ++i) GetOrCreateCard(i);
    fbButton->clicked.Add(this, &FBFriendsRanking::OnFbButtonPressed);
}

// Runs the animations, creates cards while the player scrolls, and adapts the ranking to a resized window.
void FBFriendsRanking::OnUpdate() {
    const float fullWidth = GetFullWidth(*this);
    const bool isWindowResized = std::abs(fullWidth - GetTransform().GetSize().x) > 1;
    if (isFilled && isWindowResized) {
        GetTransform().SetWidth(fullWidth);
        queue = {};   // stops the animations
        ShowRanking(/*animateCards=*/false);
    }
    queue.Update(Engine::Clock::GetDelta());
    if (isFilled) ShowCardsInView();
}

// Moves the ranking into a popup. Levels of tile set events and of the Lantern Festival (EOC) have no ranking.
void FBFriendsRanking::ShowAt(Engine::Transform& place, const Level& newLevel, const Zuzivaz::LevelContext* context, int score) {
    const bool hasRanking = !dynamic_cast<const Zuzivaz::TileSetLevelContext*>(context) &&
                            !dynamic_cast<const Zuzivaz::EOCLevelContext*>(context);
    place.GetObject().SetActive(hasRanking);
    if (!hasRanking) return;
    GetTransform().SetParent(&place, /*keepWorldPlace=*/false);
    GetTransform().SetWidth(GetFullWidth(*this));
    GetObject().SetActive(true);
    Init(newLevel, score);
}

// Shows the ranking of another level. The cards appear when the backend has sent the other players, or at once if they are cached.
void FBFriendsRanking::Init(Level newLevel, int score) {
    level = std::move(newLevel);
    ++latestRequest;
    queue = {};   // stops the animations
    isFilled = false;
    for (const auto& card : cards) {
        if (card) card->GetObject().SetActive(false);
    }

    rankList.clear();
    if (score > 0) AddMe(score);
    AddFriends();
    const auto cached = cachedPlayers.find(level->worldLevelIndex);
    if (cached == cachedPlayers.end()) return RequestOtherPlayers();
    AddOtherPlayers(cached->second);
    ShowRanking(/*animateCards=*/false);
}

void FBFriendsRanking::OnFbButtonPressed() {
    Zuzivaz::PopupAskFriends::OpenWithLogin(Zuzivaz::AskFriendsData::CreateInviteFriendsData());
}

// --- Entries

void FBFriendsRanking::AddMe(int score) {
    RankingUserProfile& me = rankList.emplace_back(DataFramework::Get<ITournaments>()->GetMyRankingEntry());
    me.score = score;
    if (me.facebook && me.facebook->id.empty()) me.facebook.reset();
}

// Adds all Facebook friends who have won this level.
void FBFriendsRanking::AddFriends() {
    const std::string levelKey = level->worldLevelIndex.ToString();
    for (const auto& facebookFriend : DataFramework::Get<FBHandler>()->GetFriends()) {
        const auto score = facebookFriend->levelScores.find(levelKey);
        if (score == facebookFriend->levelScores.end() || score->second < 1) continue;
        RankingUserProfile& entry = rankList.emplace_back();
        static_cast<FacebookUserProfile&>(entry) = facebookFriend->GetFbUserProfile();
        entry.score = score->second;
        entry.isFriend = true;
    }
}

// Fills the ranking up with other players, if the player has few friends. Then shows it, even if the request fails.
void FBFriendsRanking::RequestOtherPlayers() {
    const int maxOthers = MaxLevelRankingEntries - static_cast<int>(std::ssize(rankList));
    if (maxOthers < 1) return ShowRanking(/*animateCards=*/true);
    // Called when the server has answered, and also after a failure, without players.
    const auto finish = [self = Engine::Handle(this), request = latestRequest](const Entries& others) {
        if (!self || self->latestRequest != request) return;   // the ranking shows another level now
        self->AddOtherPlayers(others);
        self->ShowRanking(/*animateCards=*/true);
    };
    const auto receive = [=, self = Engine::Handle(this), levelIndex = level->worldLevelIndex](Entries others) {
        std::erase_if(others, [](const RankingUserProfile& other) { return other.score < 1; });
        if (self && !others.empty()) self->cachedPlayers[levelIndex] = others;   // for the next time that this level is shown
        finish(others);
    };
    DataFramework::Get<AWSCognitoLambda>()->GetLevelRankingAsync(
        /*absoluteLevelIndex=*/level->absoluteLevelNumber - 1, maxOthers,
        {.onResult = receive, .onFailure = [finish](const ComposedErrorCode&) { finish({}); }});
}

// Adds other players from the server. If a player is also a Facebook friend, updates their existing entry, because the
// server knows more about them than Facebook.
void FBFriendsRanking::AddOtherPlayers(const Entries& others) {
    for (const RankingUserProfile& other : others) {
        if (other.IsMine()) continue;   // AddMe() has added the player already
        const auto isSamePerson = [&](const RankingUserProfile& entry) {
            return entry.facebook && other.facebook && !other.facebook->id.empty() && entry.facebook->id == other.facebook->id;
        };
        const auto existing = std::ranges::find_if(rankList, isSamePerson);
        if (existing == rankList.end()) {
            rankList.push_back(other);
            continue;
        }
        existing->profileBorderSpriteId = other.profileBorderSpriteId;
        existing->selectedTileSetId = other.selectedTileSetId;
        existing->score = other.score;
        existing->goldenStarCount = other.goldenStarCount;
        existing->blueStarCount = other.blueStarCount;
    }
}

// --- Layout

// Shows who has the highest score in a level: a row with a card for each player, the best on the left. Then scrolls to the player's
// own card.
void FBFriendsRanking::ShowRanking(bool animateCards) {
    // The highest score is first. If others have the same score as the player, the player is ahead of them.
    std::ranges::stable_sort(rankList, std::greater(),
                             [](const RankingUserProfile& entry) { return std::pair(entry.score, entry.isOwn); });
    int ownRank = 0;
    for (int i = 0; i < std::ssize(rankList); ++i) {
        rankList[i].rank = i;
        if (rankList[i].isOwn) ownRank = i;
    }
    scrollView->SetWidth(2 * ItemStartOffsetH + DistanceBetweenItems * static_cast<float>(rankList.size()) + endMargin);
    isFilled = true;   // from now on, OnUpdate() creates more cards when the player scrolls to them

    // Creates the cards that are visible at first.
    CommandLibrary::CommandList arrivals;
    const float visibleWidth = scrollRect->GetTransform().GetSize().x;
    for (int i = 0; i < std::ssize(rankList) && GetItemPosition(i) < visibleWidth; ++i) {
        InterfaceFBItem& card = ShowCard(i);
        if (animateCards) arrivals.push_back(SlideIn(card.GetTransform(), i, visibleWidth));
    }
    queue.Enqueue(Commands::Parallel(std::move(arrivals)));
    ScrollTo(std::max(ownRank - 1, 0));   // the first visible card belongs to the player directly ahead
}

// Creates cards only when the player scrolls to them, because there may be hundreds.
void FBFriendsRanking::ShowCardsInView() {
    const float left = -scrollView->GetAnchoredPosition().x, right = left + scrollRect->GetTransform().GetSize().x;
    // Includes one more card on each side, so that cards are ready before they come into view.
    const int first = std::max(0, static_cast<int>((left - ItemStartOffsetH) / DistanceBetweenItems) - 1);
    for (int i = first; i < std::ssize(rankList) && GetItemPosition(i - 1) < right; ++i) {
        if (!GetOrCreateCard(i).GetObject().IsActiveSelf()) ShowCard(i);
    }
}

InterfaceFBItem& FBFriendsRanking::ShowCard(int index) {
    InterfaceFBItem& card = GetOrCreateCard(index);
    card.GetTransform().SetAnchoredPosition({GetItemPosition(index), 0});
    card.GetObject().SetActive(true);
    card.UpdateWithData(*level, rankList[index]);
    return card;
}

// The ranking is a row of cards, one for each player. Scrolls slowly from the first card to the one with this index, or as far as
// possible. `scrollView` is the whole row, which moves, and `scrollRect` the area in which the player sees a part of it.
void FBFriendsRanking::ScrollTo(int index) {
    scrollRect->StopMovement();
    scrollRect->SetEnabled(false);   // the player can't scroll until the animation has ended
    const float visibleWidth = scrollRect->GetTransform().GetSize().x, rowWidth = scrollView->GetSize().x;
    const bool canScroll = rowWidth > visibleWidth;
    const float startX = canScroll ? 0 : (visibleWidth - rowWidth) / 2;   // a short row is centred
    const float distance = canScroll ? std::min(rowWidth - visibleWidth, GetItemPosition(index)) : 0;
    const auto move = [=, this](double progress) {
        scrollView->SetAnchoredPosition({startX - distance * static_cast<float>(progress), 0});
    };
    move(0);   // starts at the first card
    queue.Enqueue(Commands::WaitForSeconds(scrollDelay), Commands::Duration(move, scrollDuration, Ease::InOutSin()),
                  Commands::Do([this] { scrollRect->SetEnabled(true); }));
}

// Cards are reused when the ranking shows another level.
InterfaceFBItem& FBFriendsRanking::GetOrCreateCard(int index) {
    if (index >= std::ssize(cards)) cards.resize(index + 1);
    if (!cards[index]) {
        cards[index] = Engine::SceneObject::Instantiate(itemTemplate, scrollView.Get());
        cards[index]->GetObject().SetActive(false);
    }
    return *cards[index];
}

}  // namespace Corvex
