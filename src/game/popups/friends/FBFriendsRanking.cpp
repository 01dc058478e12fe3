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

// Returns the width that fills the whole screen, even if the popup around the ranking is scaled down.
float GetWidth(const FBFriendsRanking& strip) {
    const float scale = strip.GetComponentInParent<Zuzivaz::PopupBase>()->GetTransform().GetLocalScale().x;
    return (Popup::PopupManager::GetInstance().GetPopupParent().GetSize().x - 2 * sideMargin) / scale;
}

// Moves a card in from the right. Each card starts a little later than the previous card.
CommandDelegate SlideIn(Engine::Transform& card, int index) {
    constexpr float distance = 1000;
    const float goal = card.GetAnchoredPosition().x;
    const auto move = [&card, goal](double share) {
        card.SetAnchoredPosition({goal + distance * static_cast<float>(1 - share), 0});
    };
    move(0);
    return Commands::Delayed(index * 0.07 + 0.01, Commands::Duration(move, 0.25, Ease::OutSin()));
}

}  // namespace

void FBFriendsRanking::Describe(Engine::Fields& fields) { AUTHORED(fields, itemTemplate, scrollView, scrollRect, fbButton); }

void FBFriendsRanking::OnCreate() {
    for (int i = 0; i < PreCachedItemCount; ++i) GetFBItem(i);
    fbButton->clicked.Add(this, &FBFriendsRanking::OnFbButtonPressed);
}

void FBFriendsRanking::OnUpdate() {
    if (isFilled && std::abs(GetWidth(*this) - GetTransform().GetSize().x) > 1) {   // the window was resized
        GetTransform().SetWidth(GetWidth(*this));
        queue = {};
        Fill(false);
    }
    queue.Update(Engine::Clock::GetDelta());
    if (isFilled) ShowCardsInView();
}

void FBFriendsRanking::ShowAt(Engine::Transform& place, const Level& newLevel, const Zuzivaz::LevelContext* context, int score) {
    const bool isOfMap = !dynamic_cast<const Zuzivaz::TileSetLevelContext*>(context) &&
                         !dynamic_cast<const Zuzivaz::EOCLevelContext*>(context);
    place.GetObject().SetActive(isOfMap);
    if (!isOfMap) return;
    GetTransform().SetParent(&place, false);
    GetTransform().SetWidth(GetWidth(*this));
    GetObject().SetActive(true);
    Init(newLevel, score);
}

void FBFriendsRanking::Init(Level newLevel, int score) {
    level = std::move(newLevel);
    ++callNumber;
    queue = {};
    isFilled = false;
    for (const auto& item : fbItems) {
        if (item) item->GetObject().SetActive(false);
    }

    rankList.clear();
    if (score > 0) AddMe(score);
    AddFriends();
    const auto known = temporaryCachedEntries.find(level->worldLevelIndex);
    if (known == temporaryCachedEntries.end()) return AskForOthers();
    Merge(known->second);
    Fill(false);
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

void FBFriendsRanking::AddFriends() {
    const std::string index = level->worldLevelIndex.ToString();
    for (const auto& each : DataFramework::Get<FBHandler>()->GetFriends()) {
        const auto score = each->levelScores.find(index);
        if (score == each->levelScores.end() || score->second < 1) continue;
        RankingUserProfile& entry = rankList.emplace_back();
        static_cast<FacebookUserProfile&>(entry) = each->GetFbUserProfile();
        entry.score = score->second;
        entry.isFriend = true;
    }
}

void FBFriendsRanking::AskForOthers() {
    const int maxOthers = MaxLevelRankingEntries - static_cast<int>(std::ssize(rankList));
    if (maxOthers < 1) return Fill(true);
    const auto finish = [self = Engine::Handle(this), call = callNumber](const Entries& others) {
        if (!self || self->callNumber != call) return;
        self->Merge(others);
        self->Fill(true);
    };
    const auto receive = [=, self = Engine::Handle(this), index = level->worldLevelIndex](Entries others) {
        std::erase_if(others, [](const RankingUserProfile& other) { return other.score < 1; });
        if (self && !others.empty()) self->temporaryCachedEntries[index] = others;
        finish(others);
    };
    DataFramework::Get<AWSCognitoLambda>()->GetLevelRankingAsync(
        level->absoluteLevelNumber - 1, maxOthers,
        {.onResult = receive, .onFailure = [finish](const ComposedErrorCode&) { finish({}); }});
}

// Adds other players from the server. If a player is also a Facebook friend, updates their existing entry, because the
// server knows more about them than Facebook.
void FBFriendsRanking::Merge(const Entries& others) {
    for (const RankingUserProfile& other : others) {
        if (other.IsMine()) continue;
        const auto isSame = [&](const RankingUserProfile& each) {
            return each.facebook && other.facebook && !other.facebook->id.empty() && each.facebook->id == other.facebook->id;
        };
        const auto known = std::ranges::find_if(rankList, isSame);
        if (known == rankList.end()) {
            rankList.push_back(other);
            continue;
        }
        known->profileBorderSpriteId = other.profileBorderSpriteId;
        known->selectedTileSetId = other.selectedTileSetId;
        known->score = other.score;
        known->goldenStarCount = other.goldenStarCount;
        known->blueStarCount = other.blueStarCount;
    }
}

// --- Layout

void FBFriendsRanking::Fill(bool animateFriends) {
    std::ranges::stable_sort(rankList, std::greater(),
                             [](const RankingUserProfile& entry) { return std::pair(entry.score, entry.isOwn); });
    int own = 0;
    for (int i = 0; i < std::ssize(rankList); ++i) {
        rankList[i].rank = i;
        if (rankList[i].isOwn) own = i;
    }
    scrollView->SetWidth(2 * ItemStartOffsetH + DistanceBetweenItems * static_cast<float>(rankList.size()) + endMargin);
    isFilled = true;

    CommandLibrary::CommandList arrivals;
    for (int i = 0; i < std::ssize(rankList) && GetItemPosition(i) < scrollRect->GetTransform().GetSize().x; ++i) {
        InterfaceFBItem& item = ShowCard(i);
        if (animateFriends) arrivals.push_back(SlideIn(item.GetTransform(), i));
    }
    queue.Enqueue(Commands::Parallel(std::move(arrivals)));
    ScrollTo(std::max(own - 1, 0));   // the first visible card belongs to the player directly ahead
}

// Creates cards only when the player scrolls to them, because there may be hundreds.
void FBFriendsRanking::ShowCardsInView() {
    const float left = -scrollView->GetAnchoredPosition().x, right = left + scrollRect->GetTransform().GetSize().x;
    const int first = std::max(0, static_cast<int>((left - ItemStartOffsetH) / DistanceBetweenItems) - 1);
    for (int i = first; i < std::ssize(rankList) && GetItemPosition(i - 1) < right; ++i) {
        if (!GetFBItem(i).GetObject().IsActiveSelf()) ShowCard(i);
    }
}

InterfaceFBItem& FBFriendsRanking::ShowCard(int index) {
    InterfaceFBItem& item = GetFBItem(index);
    item.GetTransform().SetAnchoredPosition({GetItemPosition(index), 0});
    item.GetObject().SetActive(true);
    item.UpdateWithData(*level, rankList[index]);
    return item;
}

void FBFriendsRanking::ScrollTo(int index) {
    scrollRect->StopMovement();
    scrollRect->SetEnabled(false);
    const float room = scrollRect->GetTransform().GetSize().x - scrollView->GetSize().x;
    const float start = std::max(room / 2, 0.0f);   // if there are only a few cards, they are centred
    const float goal = std::max(std::min(room, 0.0f), -GetItemPosition(index));
    const auto move = [=, this](double share) { scrollView->SetAnchoredPosition({start + goal * static_cast<float>(share), 0}); };
    move(0);
    queue.Enqueue(Commands::WaitForSeconds(0.2), Commands::Duration(move, 0.9, Ease::InOutSin()),
                  Commands::Do([this] { scrollRect->SetEnabled(true); }));
}

InterfaceFBItem& FBFriendsRanking::GetFBItem(int index) {
    if (index >= std::ssize(fbItems)) fbItems.resize(index + 1);
    if (!fbItems[index]) {
        fbItems[index] = Engine::SceneObject::Instantiate(itemTemplate, scrollView.Get());
        fbItems[index]->GetObject().SetActive(false);
    }
    return *fbItems[index];
}

}  // namespace Corvex
