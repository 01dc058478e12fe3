#include "game/maps/world/CitySign.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Fields.h"
#include "engine/ui/Button.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/foundation/commands/Commands.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/WorldSetting.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "game/words/SoundEffectType.h"

namespace Corvex {

using CommandLibrary::Commands;
using CommandLibrary::Ease;

REGISTER_COMPONENT(CitySign)

namespace {

const TournamentHandler& GetBlueStarTournament() {
    return DataFramework::Get<LeaderboardBehaviour>()->GetTournament(TournamentTypes::UserBlueStar);
}

}  // namespace

void CitySign::Describe(Engine::Fields& fields) {
    GenericSign::Describe(fields);
    LIST_FIELDS(fields, starProgressText, blueStarProgressText, starProgress, blueStarProgress, blueStarObject, seperator, friends,
                cityLandmarkBadgesInactive, cityLandmarkBadgesActive, cityLandmarkBadgeLocked);
}

// Each city has a sign on the world map. A bar on the sign shows how many of the city's stars the player has. A badge for each
// landmark, which is a famous building in the city, shows whether the player has got it.
void CitySign::OnCreate() {
    GenericSign::OnCreate();
    RememberColouredBadges();
    fullBarScale = starProgress->GetLocalScale().x;   // ShowBar() makes the bars shorter than this
    fullBlueBarScale = blueStarProgress->GetLocalScale().x;
    // The second bar counts blue stars. It is only visible during a tournament for them.
    TournamentHandler::stateChanged.Add(*this, [this](auto&) { ShowProgress(); });
}

// The sign of a city has a badge for each of its landmarks. The badges are coloured in the template, but grey on the sign of a
// locked city. Keeps the coloured pictures, so that the badges can have them again when the player unlocks the city.
void CitySign::RememberColouredBadges() {
    for (const auto& badge : cityLandmarkBadgesInactive) colouredBadges.push_back(badge->GetSprite());
    // GenericSign covers the grey sign with all these pictures when the city is unlocked.
    unlockedSprites.insert(unlockedSprites.end(), colouredBadges.begin(), colouredBadges.end());
}

std::string CitySign::GetCityName() const {
    const auto* city = GetWorldSetting().GetCity();
    return city ? city->GetLocalizedName() : "";
}

void CitySign::UpdateCitySign() {
    GenericSign::UpdateCitySign();
    ShowProgress();
    ShowStamps();
}

// Shows how many of the city's golden and blue stars the player has. They can't win blue stars in the first levels of the game, so
// the maximum leaves out these levels.
void CitySign::ShowProgress() {
    constexpr int starsPerLevel = 3;
    const auto* city = GetWorldSetting().GetCity();
    if (!city) return;
    const int lastLevelWithoutBlueStars = DataFramework::Get<GameConfigBehaviour>()->GetUI().blueStarTournaments.minLevel;
    const int lastLevelOfCity = city->startLevelIndex + city->levelCount;   // levels are counted from the first city on
    const int levelsWithBlueStars = std::clamp(lastLevelOfCity - lastLevelWithoutBlueStars, 0, city->levelCount);
    Progress gold, blue;
    gold.maximum = starsPerLevel * city->levelCount;
    gold.stars = GetWorldSetting().GetWorldStarCount();
    blue.maximum = starsPerLevel * levelsWithBlueStars;
    blue.stars = GetWorldSetting().GetWorldTournamentScore(TournamentTypes::UserBlueStar,
                                                           GetBlueStarTournament().GetConfiguredId());

    ShowBar(gold, *starProgressText, *starProgress, fullBarScale);
    ShowBar(blue, *blueStarProgressText, *blueStarProgress, fullBlueBarScale);
    blueStarObject->SetActive(blue.maximum > 0 && GetBlueStarTournament().CanParticipate());
}

void CitySign::ShowBar(const Progress& progress, Engine::Text& text, Engine::Transform& bar, float fullScale) const {
    text.SetText(fmt::format("{}/{}", progress.stars, progress.maximum));
    text.GetObject().SetActive(LooksUnlocked());
    bar.SetLocalScale({fullScale * progress.GetShare(), bar.GetLocalScale().y, 1});
}

CommandLibrary::CommandEnumerator CitySign::FadeTextsIn() {
    starProgressText->SetAlpha(0);
    blueStarProgressText->SetAlpha(0);
    co_yield Commands::Parallel(Commands::AlphaTo(starProgressText, 1, 0.3), Commands::AlphaTo(blueStarProgressText, 1, 0.3));
}

// Landmarks are buildings that players get for their stars. The city's sign has a badge for each landmark. If the player has
// claimed the landmark, a stamp covers its badge.
void CitySign::ShowStamps() {
    auto& landmarks = GetWorldSetting().GetLandmarks();
    const auto& badges = cityLandmarkBadgesInactive;
    const auto& stamps = cityLandmarkBadgesActive;
    for (int i = 0; i < static_cast<int>(badges.size()); ++i) {
        badges[i]->SetSprite(LooksUnlocked() ? colouredBadges[i] : cityLandmarkBadgeLocked);
        stamps[i]->GetObject().SetActive(landmarks[i].GetClaimed());
    }
}

// Prepares a copy of the sign for an animation that shows how it gets a stamp. Hides the new stamp, and everything that isn't
// necessary for the animation.
void CitySign::PrepareForNewStamp(int landmarkIndex) {
    UpdateCitySign();
    isInAnimationMode = true;   // the sign then ignores changes of the saved progress
    cityButton->SetInteractable(false);
    cityLandmarkBadgesActive.at(landmarkIndex)->GetObject().SetActive(false);
    cityLandmarkBadgesInactive.at(landmarkIndex)->GetObject().SetActive(true);
    seperator->SetActive(false);
    friends->SetActive(false);
}

// The sign has a badge for each landmark, which is a famous building in the city. Shows how a stamp falls on the badge of a new
// landmark, and how the sign shakes then. Calls callback() at the end.
void CitySign::StampAnimation(std::function<void()> callback, int landmarkIndex) {
    constexpr double fallDuration = 0.35;
    const auto stamp = cityLandmarkBadgesActive.at(landmarkIndex);
    const auto badge = cityLandmarkBadgesInactive.at(landmarkIndex);
    const Engine::Vector3 stampScale = stamp->GetTransform().GetLocalScale(), signScale = GetTransform().GetLocalScale();
    stamp->GetObject().SetActive(true);
    stamp->GetTransform().SetLocalScale(stampScale * 2.5f);
    stamp->SetAlpha(0);
    const auto shake = Commands::Sequence(Commands::WaitForSeconds(fallDuration),
                                          Commands::SetActive(badge->GetObject(), false),   // the stamp now covers it
                                          Commands::ScaleTo(*this, signScale * 0.95f, 0.07),
                                          Commands::ScaleTo(*this, signScale, 0.07));
    Commands::RunOn(Commands::Sequence(Commands::Parallel(Commands::PlayAudio(SoundEffectType::AddCityStamp),
                                                          Commands::ScaleTo(stamp, stampScale, fallDuration, Ease::InQuad()),
                                                          Commands::AlphaTo(stamp, 1, fallDuration), shake),
                                       Commands::WaitForSeconds(0.4), Commands::Do([callback] {
                                           if (callback) callback();
                                       })),
                    *this);
}

}  // namespace Corvex
