#include "game/state/PlayerTest.h"

#include "engine/scene/ComponentTypes.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"

namespace Corvex {

REGISTER_COMPONENT(Backend)

namespace {

constexpr const char* hubTemplate = R"(
    <object name="Hub">
        <DataFramework/> <GameConfigBehaviour/> <GameConfigLoader/> <AnalyticsDataDispatcher/> <ScreenObserver analytics="."/>
        <EventManager/> <LeaderboardBehaviour/> <MiniTournamentManager/> <BattlePassManager/> <TriggerManager/> <Backend/>
        <FBHandler/> <AppleSignInHelper/> <GoogleSignInHelper/> <NetworkReachabilityChecker/> <PlayerIdHelper/>
        <LocalNotificationHandler/> <UserDataBehaviour/> <PlayerFacts/> <BoardHost/>
    </object>)";

constexpr const char* configuration = R"({
    "core": {},
    "contentContainer": {
        "cities": [
            {"cityId": 0, "cityName": "Paris", "levelCount": 60, "gates": [
                {"levelNumber": 20, "usedCollectablesAmount": 3, "requiredAmountPerCollectable": 2, "hitList": [1, 2]},
                {"levelNumber": 40, "usedCollectablesAmount": 3, "requiredAmountPerCollectable": 2, "hitList": [1, 2]},
                {"levelNumber": 60, "usedCollectablesAmount": 3, "requiredAmountPerCollectable": 2, "hitList": [1, 2]}]},
            {"cityId": 1, "cityName": "Rome", "levelCount": 20, "gates": [
                {"levelNumber": 20, "usedCollectablesAmount": 3, "requiredAmountPerCollectable": 2, "hitList": [1, 2]}]},
            {"cityId": 2, "cityName": "Cairo", "levelCount": 20, "gates": [
                {"levelNumber": 20, "usedCollectablesAmount": 3, "requiredAmountPerCollectable": 2, "hitList": [1, 2]}]}],
        "tileSets": [{"tileSetId": 3, "tileSetName": "Fruits", "eventData": {"goal": 10}}]},
    "products": [{"id": "bomb", "price": {"gold": 50}}],
    "baseProductIds": {"PowerUpBomb": "bomb"},
    "pricePerSouvenir": 10,
    "profileSelectionData": [{"ContentType": 1, "ContentValue": 5, "GoldPrice": 70}],
    "consumablesConfiguration": {"heart": {"maxCount": 5, "respawnDuration": {"time": "00:30:00"}}},
    "ui": {"consumablesCaps": {"powerUpBomb": 5}, "piggyBank": {"maxGoldPurchase": 100}, "eocTournaments": {"show": true},
           "firstWinsTournaments": {"pointsPerTry": {"1": 10, "-1": 2}}}})";

}  // namespace

PlayerTest::PlayerTest() {
    Engine::Clock::Stop();
    MakeHub();
}

PlayerTest::~PlayerTest() { Engine::World::Reset(); }

void PlayerTest::MakeHub() {
    Engine::World::Reset();
    const auto tree = Engine::Templates::Parse(hubTemplate);
    Engine::SceneObject& object = Engine::SceneObject::Instantiate(*tree);
    object.GetComponent<GameConfigBehaviour>()->UpdateGameConfiguration(configuration);
    hub = object.GetComponent<UserDataBehaviour>();
    using namespace AnalyticsDataDispatching;
    analytics = std::make_unique<AnalyticsSpy>(*object.GetComponent<AnalyticsDataDispatcher>());
    backend = object.GetComponent<Backend>();
    leaderboard = object.GetComponent<LeaderboardBehaviour>();
}

void PlayerTest::BeginTournament(TournamentTypes type, int number) {
    TournamentData definition;
    definition.tournamentInfo.type = type;
    definition.tournamentInfo.tournament = number;
    leaderboard->GetTournament(type).UpdateTournamentData(&definition);
    leaderboard->GetTournament(type).UpdateStateWithForceRefresh();
}

void PlayerTest::Step(double seconds) { Engine::World::Get().Step(seconds); }

}  // namespace Corvex
