#include "Named.h"
#include "engine/platform/Files.h"
#include "engine/platform/Resources.h"
#include "engine/scene/World.h"
#include "game/backend/GameConfigLoader.h"
#include "game/config/GameConfigBehaviour.h"
#include "game/config/GameConfigurationWrapper.h"
#include "game/config/documents/Encryption.h"
#include "game/foundation/extensions/AESUtility.h"
#include "game/maps/MapTest.h"
#include "game/start/TitleTransition.h"
#include "game/tournaments/LeaderboardBehaviour.h"
#include "services/Services.h"

namespace Corvex {

using Engine::Files;
using Engine::Json;
using Engine::Resources;
using Kinds = std::set<Named<TournamentTypes>>;

// Replaces the built-in configuration by a copy that only contains the tournaments in GetParam(). Both the game and the
// backend use the copy.
class OwnDocument : public testing::WithParamInterface<Kinds> {
protected:
    OwnDocument() {
        constexpr const char* path = "Data/gameConfiguration.json";
        Json document = Encryption::GetCheckedJsonData("gameConfiguration").value(), kept = Json::array();
        for (const Json& each : document["tournaments"]) {
            if (GetParam().contains(Engine::FromJson<TournamentData>(each).tournamentInfo.type)) kept.push_back(each);
        }
        document["tournaments"] = kept;
        if (kept.empty()) document.erase("tournaments");
        const auto own = Files::GetTemporaryFolder() / "assets";
        std::filesystem::create_directories((own / path).parent_path());
        Files::Write(own / path, Json{{"Content", Engine::ToBase64(AESUtility::Encrypt(document.dump()))}}.dump());
        const auto findFolder = [](const char* file) { return Resources::Find(file)->parent_path().parent_path(); };
        Resources::SetFolders({own, findFolder(path), findFolder("templates/DataFramework.xml")});
        Services::Install();
    }
};

class FewTournaments : public OwnDocument, public MapTest {
protected:
    ~FewTournaments() override { std::erase(errors, "no catalog of content can be had"); }   // this test has no server for content
};
INSTANTIATE_TEST_SUITE_P(Kinds, FewTournaments, testing::Values(Kinds(), Kinds{TournamentTypes::UserFirstWins}));

TEST_P(FewTournaments, LevelsCanBePlayedWithFewTournaments) {
    StepUntil([] { return DataFramework::Get<GameConfigLoader>()->GetServerConfigurationsReceived(); });
    Kinds known;
    for (const TournamentData& each : GetConfiguration().tournaments) known.insert(each.tournamentInfo.type);
    EXPECT_EQ(known, GetParam());
    Reach({0, 44});
    Start(DrawRow("aabb"), {}, {0, 44});
    PlayToWin();
    LeaveWonLevel();
    Engine::World::Get().LoadScene("MenuScene");
    StepUntil([this] { return static_cast<bool>(map = Engine::World::Get().FindComponent<LevelMapBehaviour>(true)); });
    Engine::World::Get().FindComponent<TitleTransition>()->PlayTitleTransition(0);
    StepUntil([this] { return map->IsActivated(); });
    Step(5);
    for (TournamentHandler* each : DataFramework::Get<LeaderboardBehaviour>()->GetTournaments()) {
        EXPECT_EQ(each->HasData(), GetParam().contains(each->GetTournamentType()));
    }
}

}  // namespace Corvex
