#include <fstream>
#include <mutex>

#include "engine/graphics/Image.h"
#include "engine/platform/HttpsServer.h"
#include "engine/platform/Platform.h"
#include "engine/platform/Resources.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/SceneObject.h"
#include "engine/scene/World.h"
#include "game/FullDisk.h"
#include "game/content/BackgroundWork.h"
#include "game/content/ContentSystem.h"
#include "game/content/Package.h"
#include "game/foundation/credentials/CredentialsObject.h"
#include "game/state/StateTest.h"

namespace Corvex {
namespace {

namespace fs = std::filesystem;
using Engine::HttpsServer;
using Engine::World;

// Runs a web server with a catalog and one package. The package contains a template whose tag is the name of its version.
class ContentFromAServer : public StateTest {
protected:
    ContentFromAServer() {
        Engine::WebRequest::TrustOnly(server.certificate);
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        JsonCredentials credentials = CredentialsObject::GetData();
        credentials.cloudfrontApiUrl = server.host;
        CredentialsObject::SetData(credentials);
        Offer("first");
        Start();
    }
    ~ContentFromAServer() override {
        content.reset();
        World::Reset();
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    }

    void Offer(const std::string& version, const Package::Files& more = {}) {
        std::string noise(300'000, ' ');   // makes the package large, because it can't be compressed
        for (std::size_t i = 0, seed = version.size(); i < noise.size(); ++i) {
            noise[i] = char(seed = (seed * 25214903917u + 11) >> 3);
        }
        Package::Files files = {{"noise", noise},
                                {"templates/Quay.xml", fmt::format("<object name='Quay' tag='{}'/>", version)}};
        files.insert(more.begin(), more.end());
        const std::scoped_lock lock(mutex);
        package = onServer = Package::Pack(files);
        catalog = {.made = made};
        catalog.packages["quay"] = {Package::GetHashOf(package), std::int64_t(package.size()), 400'000};
        catalog.entries["cities/quay"] = {"Package", "", {"quay"}};
        catalog.entries["cities/quay/CityMap.prefab"] = {"SceneObject", "Quay", {"quay"}};
        if (more.contains("templates/Pier.xml")) catalog.entries["cities/quay/Pier.prefab"] = {"SceneObject", "Pier", {"quay"}};
        if (more.contains("tilesets/basic2.json")) {
            catalog.entries["tilesets/basic2/TileSetData.asset"] = {"TileSetData", "basic2", {"quay"}};
        }
        catalogText = catalog.Write();
    }

    // Simulates a release of the game that contains the package's files and the current catalog.
    void ShipGame() {
        const fs::path game = folder / "game";
        fs::create_directories(game / "templates");
        std::ofstream(game / "templates/Quay.xml") << "<object name='Quay' tag='of the game'/>";
        catalog.packages.at("quay").isInGame = true;
        std::ofstream(game / ContentCatalog::fileName) << catalog.Write();
        Engine::Resources::SetFolders({game, *Engine::Resources::FindFolderBeside("assets"), "assets"});
    }

    // Simulates a restart of the game.
    void Start() {
        content.reset();
        content = std::make_unique<ContentSystem>();
        Finish(content->Initialize());
    }
    ContentHandle Finish(ContentHandle handle) {
        const auto limit = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!handle.IsDone() && std::chrono::steady_clock::now() < limit) Step();
        EXPECT_TRUE(handle.IsDone());
        return handle;
    }
    void Step() {
        World::Get().Step();
        content->Step();
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    std::string GetVersion() {
        const ContentHandle handle = Finish(content->Instantiate("cities/quay/CityMap.prefab"));
        const auto* quay = ContentSystem::GetInstance(handle);
        const std::string version = quay ? quay->GetTag() : "none: " + handle.GetError();
        content->Release(handle);
        return version;
    }
    std::int64_t GetMissingBytes() {
        return Finish(content->GetDownloadSize({"cities/quay"})).GetResult<std::int64_t>();
    }

    void Serve(HttpsServer::Connection& connection) {
        const std::string request = connection.Read();
        const std::scoped_lock lock(mutex);
        if (request.find("catalog_v1.hash") != request.npos) {
            connection.Answer("200 OK", Package::GetHashOf(catalogText));
        } else if (request.find("catalog_v1.json") != request.npos) {
            connection.Answer("200 OK", catalogText);
        } else {
            const auto range = request.find("bytes=");
            const std::size_t from = range == request.npos || !knowsRanges ? 0 : std::stoul(request.substr(range + 6));
            beginnings.push_back(from);
            if (from > 0 && from >= onServer.size()) return connection.Answer("416 Range Not Satisfiable", "");
            std::string body = onServer.substr(from);
            if (isDamaged) body.back() ^= 1;
            isDamaged = false;
            const std::string status = from > 0 ? "206 Partial Content" : "200 OK";
            const std::string head = fmt::format("HTTP/1.1 {}\r\nContent-Length: {}\r\n\r\n", status, body.size());
            connection.Write(head + body.substr(0, std::exchange(cutAfter, body.npos)));
        }
    }

    std::mutex mutex;
    ContentCatalog catalog;
    std::int64_t made = 0;
    std::string package, onServer, catalogText;
    std::vector<std::size_t> beginnings;   // byte offsets at which downloads have started
    std::size_t cutAfter = std::string::npos;
    bool isDamaged = false, knowsRanges = true;

    HttpsServer server{[this](HttpsServer::Connection& connection) { Serve(connection); }};
    std::unique_ptr<ContentSystem> content;
};

TEST_F(ContentFromAServer, InterruptedDownloadContinuesWhereItStopped) {
    cutAfter = 100'000;
    EXPECT_EQ(GetVersion(), "first");
    ASSERT_EQ(beginnings.size(), 2);
    EXPECT_EQ(beginnings[1], 100'000);
    EXPECT_EQ(GetMissingBytes(), 0);
}

TEST_F(ContentFromAServer, DownloadRestartsIfTheServerSupportsNoRanges) {
    cutAfter = 100'000;
    knowsRanges = false;
    EXPECT_EQ(GetVersion(), "first");
}

TEST_F(ContentFromAServer, DamagedDownloadIsRepeated) {
    isDamaged = true;
    EXPECT_EQ(GetVersion(), "first");
    EXPECT_EQ(beginnings, (std::vector<std::size_t>{0, 0}));
}

// A broken package is downloaded twice, because it may have been damaged on its way.
TEST_F(ContentFromAServer, PackageThatIsBrokenOnTheServerIsRetriedAtTheNextStart) {
    const auto countFetches = [this](int downloads) {
        beginnings.clear();
        for (int i = 0; i < downloads; ++i) EXPECT_FALSE(Finish(content->Download({"cities/quay"})).HasSucceeded());
        return std::ranges::count(beginnings, 0u);
    };
    const struct { const char* fault; int missing; bool knowsRanges = true; } faults[] = {
        {"other bytes", 0},
        {"too small", 1000},
        {"too small, without ranges", 1000, false},
        {"too large, without ranges", -1000, false}};
    for (const auto& [fault, missing, ranges] : faults) {
        Offer(fault);
        Start();
        knowsRanges = ranges;
        onServer.resize(package.size() - missing);
        onServer[0] ^= 1;
        EXPECT_EQ(countFetches(3), 2) << fault;
        onServer = package;
        Start();
        EXPECT_TRUE(Finish(content->Download({"cities/quay"})).HasSucceeded()) << fault;
    }
}

TEST_F(ContentFromAServer, PackageIsNotDownloadedWithoutEnoughDiskSpace) {
    catalog.packages.at("quay").unpackedSize = std::int64_t(1) << 60;
    catalogText = catalog.Write();
    Start();
    const ContentHandle download = Finish(content->Download({"cities/quay"}));
    EXPECT_NE(download.GetError().find("enough space"), std::string::npos) << download.GetError();
    EXPECT_TRUE(beginnings.empty());
}

TEST_F(ContentFromAServer, DownloadContinuesAfterARestartWithoutLeftovers) {
    cutAfter = 100'000;
    const ContentHandle download = content->Download({"cities/quay"});
    while (download.GetDownloadStatus().downloadedBytes < 100'000) Step();
    Start();
    fs::create_directories(folder / "content/aside/quay-half");   // as if killed while unpacking
    Start();
    EXPECT_FALSE(fs::exists(folder / "content/aside"));
    EXPECT_EQ(GetVersion(), "first");
    EXPECT_EQ(beginnings.back(), 100'000);
}

TEST_F(ContentFromAServer, ContentWorksOfflineAndIsUpdated) {
    EXPECT_EQ(GetVersion(), "first");
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
    Start();
    EXPECT_EQ(GetVersion(), "first");

    Offer("second");
    Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
    Start();
    EXPECT_GT(GetMissingBytes(), 0);
    EXPECT_EQ(GetVersion(), "first");   // the old version is used until the new one is complete
    content->DeleteOutdated();
    EXPECT_TRUE(Finish(content->Download({"cities/quay"})).HasSucceeded());
    EXPECT_EQ(GetVersion(), "second");

    const ContentHandle held = Finish(content->Load("cities/quay/CityMap.prefab"));
    const auto countVersions = [&] {
        Finish(content->ClearCache({}, {}));   // waits until earlier requests are done
        return std::distance(fs::directory_iterator(folder / "content/packages/quay"), fs::directory_iterator());
    };
    EXPECT_EQ(countVersions(), 2);
    content->DeleteOutdated();
    EXPECT_EQ(countVersions(), 1);
    content->ClearCache({"cities/quay"}, {});
    EXPECT_EQ(countVersions(), 1);   // the package is still in use
    content->Release(held);
    content->ClearCache({"cities/quay"}, {});
    EXPECT_EQ(countVersions(), 0);
}

TEST_F(ContentFromAServer, NewAssetsAreDownloadedOnFirstUse) {
    EXPECT_EQ(GetVersion(), "first");
    Offer("second", {{"templates/Pier.xml", "<object name='Pier'/>"}});
    Start();
    EXPECT_TRUE(Finish(content->Load("cities/quay/Pier.prefab")).HasSucceeded());
}

// The second time, another download probably wouldn't help. For example, the catalog may list a file that the package doesn't have.
TEST_F(ContentFromAServer, PackageIsOnlyDownloadedAgainOnceIfAFileIsMissing) {
    EXPECT_EQ(GetVersion(), "first");
    const fs::path file = fs::directory_iterator(folder / "content/packages/quay")->path() / "templates/Quay.xml";
    fs::remove(file);
    EXPECT_EQ(GetVersion(), "first");
    fs::remove(file);
    EXPECT_TRUE(GetVersion().starts_with("none"));
    EXPECT_EQ(beginnings.size(), 2);
}

TEST_F(ContentFromAServer, PicturesWithoutPixelsAreIgnored) {
    Offer("second", {{"templates/Pier.xml", "<object name='Pier'><Image sprite='pier/lamp'/></object>"},
                     {"pictures/index.txt", "page empty 0 0\npier/lamp 0 0 10 10 10 10 0.5 0.5 0 0 0 0\n"}});
    Start();
    const ContentHandle pier = Finish(content->Instantiate("cities/quay/Pier.prefab"));
    EXPECT_FALSE(ContentSystem::GetInstance(pier)->GetComponent<Engine::Image>()->GetSprite());
}

TEST_F(ContentFromAServer, BuiltInFileIsUsedIfTheDownloadedOneIsDamaged) {
    const auto getTileSet = [this] { return Finish(content->Load("tilesets/basic2/TileSetData.asset")); };
    const std::string whole = *Engine::Resources::ReadText("tilesets/basic2.json");
    for (const std::string& brought : {whole, std::string("{")}) {
        Offer("first", {{"tilesets/basic2.json", brought}});
        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::ReachableViaLocalAreaNetwork);
        Start();
        EXPECT_TRUE(Finish(content->Download({"cities/quay"})).HasSucceeded());
        EXPECT_TRUE(getTileSet().HasSucceeded());

        Engine::Platform::SetNetworkReachability(Engine::NetworkReachability::NotReachable);
        for (const auto& version : fs::directory_iterator(folder / "content/packages/quay")) {
            std::ofstream(version.path() / "tilesets/basic2.json") << "";
        }
        Start();
        EXPECT_TRUE(getTileSet().HasSucceeded());
        Start();
        EXPECT_TRUE(getTileSet().HasSucceeded());
    }
}

TEST_F(ContentFromAServer, BuiltInContentIsUsedUnlessTheServerHasANewerOne) {
    using enum Engine::NetworkReachability;
    const auto start = [this](Engine::NetworkReachability network) {
        Engine::Platform::SetNetworkReachability(network);
        Start();
        EXPECT_TRUE(content->IsOnDevice("cities/quay"));
    };
    const auto forget = [this] {
        content.reset();
        fs::remove_all(folder / "content");
    };
    forget();
    made = 2;
    Offer("first");
    ShipGame();
    start(ReachableViaLocalAreaNetwork);
    EXPECT_EQ(GetVersion(), "of the game");
    EXPECT_EQ(GetMissingBytes(), 0);

    made = 1;
    Offer("published before the game");
    start(ReachableViaLocalAreaNetwork);
    EXPECT_EQ(GetVersion(), "of the game");
    EXPECT_EQ(GetMissingBytes(), 0);

    made = 3;
    Offer("newer");
    start(ReachableViaCarrierDataNetwork);
    EXPECT_EQ(GetVersion(), "of the game");
    Finish(content->ClearCache({}, {}));
    EXPECT_TRUE(beginnings.empty()) << "mobile data must not be used without asking";

    start(ReachableViaLocalAreaNetwork);
    const ContentHandle shown = Finish(content->Load("cities/quay/CityMap.prefab"));
    EXPECT_FALSE(content->HasNewerOnDevice("cities/quay/CityMap.prefab", shown));
    for (int i = 0; i < 5000 && GetMissingBytes() > 0; ++i) Step();   // the newer package is downloaded in the background
    EXPECT_TRUE(content->HasNewerOnDevice("cities/quay/CityMap.prefab", shown));
    content->Release(shown);
    start(NotReachable);
    EXPECT_EQ(GetVersion(), "newer");

    forget();   // as if the system had freed disk space
    start(NotReachable);
    EXPECT_EQ(GetVersion(), "of the game");
}

TEST_F(ContentFromAServer, FullDiskKeepsTheExistingContent) {
    EXPECT_EQ(GetVersion(), "first");
    Offer("second");
    Start();
    std::optional<FullDisk> full(100'000);   // there is only room for a third of the package
    const ContentHandle download = Finish(content->Download({"cities/quay"}));
    full.reset();
    EXPECT_NE(download.GetError().find("enough space"), std::string::npos) << download.GetError();
    Finish(content->ClearCache({}, {}));   // waits until earlier requests are done
    EXPECT_TRUE(fs::is_empty(folder / "content/parts")) << "the saved game needs the space";
    EXPECT_EQ(GetVersion(), "first");

    EXPECT_TRUE(Finish(content->Download({"cities/quay"})).HasSucceeded());   // once there is room again
    EXPECT_EQ(GetVersion(), "second");
}

TEST(Package, UnpackingOnlyWritesInsideItsFolder) {
    const fs::path folder = fs::path(testing::TempDir()) / fmt::format("package-{}", getpid());
    fs::create_directories(folder);
    const auto unpack = [&](const std::string& bytes, std::int64_t size) {
        std::ofstream(folder / "package", std::ios::binary) << bytes;
        Package::Unpack(folder / "package", folder / "unpacked", size);
    };
    unpack(Package::Pack({{"a/b", "text"}}), 4);
    EXPECT_TRUE(fs::exists(folder / "unpacked/a/b"));
    for (const char* path : {"../outside", "/outside", "a/../../outside", "a/"}) {
        EXPECT_THROW(unpack(Package::Pack({{path, "text"}}), 4), std::runtime_error) << path;
    }
    for (const Package::Files& odd : {Package::Files{{"d", "a"}, {"d/e", "b"}}, {{"f\nno size", ""}}}) {
        EXPECT_THROW(unpack(Package::Pack(odd), 4), Package::Broken) << odd.begin()->first;
    }
    const std::string whole = Package::Pack({{"c", "text"}});
    EXPECT_THROW(unpack(whole, 3), std::runtime_error);
    EXPECT_THROW(unpack(whole.substr(0, whole.size() / 2), 4), std::runtime_error);
    EXPECT_FALSE(fs::exists(folder / "outside"));
    fs::remove_all(folder);
}

}  // namespace
}  // namespace Corvex
