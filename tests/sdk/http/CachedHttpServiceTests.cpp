#include "sdk/common/http/CachedHttpService.h"

#include <gmock/gmock.h>

#include "engine/core/Clock.h"
#include "sdk/Folder.h"
#include "sdk/http/Services.h"

using namespace std::chrono_literals;

namespace Vantor::CommonSdk {
namespace {

class CachedHttpServiceTests : public testing::Test, protected Frames {
protected:
    using Files = FileSystemCache<HttpCacheEntry>;

    CachedHttpServiceTests() {
        Engine::Clock::Stop();
        Restart();
    }
    void Restart() {
        cache = std::make_shared<Files>(folder.path / "http-cache", std::make_shared<HttpCachePersister>(), executor,
                                        Files::Options{.limits = {.maxAge = 1h}, .useLastAccessTime = true});
        service = std::make_shared<CachedHttpService>(below, executor, cache);
    }

    // Sends a GET request, and returns its result. Appends ", sent" and the conditional headers if the request reached the
    // server.
    std::string Get(int status = 500, const std::string& body = {}, const HttpHeaders& headers = {}) {
        below->sent.clear();
        const auto future = service->Request({.uri = uri, .headers = {{"Authorization", "secret"}}});
        std::string sent;
        if (!below->waiting.empty()) {
            sent = ", sent";
            for (const char* name : {"If-None-Match", "If-Modified-Since"}) {
                if (below->sent[0].headers.contains(name)) sent += " " + below->sent[0].headers[name];
            }
            below->Answer(status, body, headers);
        }
        return fmt::format("{} {}{}", Describe(future), future.GetValue().headers["X-VN-Cache"], sent);
    }

    const Uri uri = "https://example.com/a";
    const Folder folder;
    const std::shared_ptr<ManualHttpService> below = std::make_shared<ManualHttpService>(executor);
    std::shared_ptr<Files> cache;
    std::shared_ptr<CachedHttpService> service;
};

TEST_F(CachedHttpServiceTests, FreshResponsesAreCachedAndStaleOnesRevalidated) {
    EXPECT_EQ(Get(200, "old", {{"cache-control", "public, Max-Age = 60"}, {"ETag", "e"}, {"Last-Modified", "m"}}),
              "200 old miss, sent");
    Engine::Clock::Advance(60);
    EXPECT_EQ(Get(), "200 old hit");
    Restart();
    EXPECT_EQ(Get(), "200 old hit");
    Engine::Clock::Advance(0.001);
    EXPECT_EQ(Get(304, "", {{"Cache-Control", "max-age=10"}}), "200 old hit, sent e m");
    EXPECT_EQ(Get(), "200 old hit");
    Engine::Clock::Advance(11);
    EXPECT_EQ(Get(200, "new", {{"ETag", "f"}}), "200 new miss, sent e m");
    EXPECT_EQ(Get(404), "404  miss, sent f");
    EXPECT_EQ(Get(304), "200 new hit, sent f");
    EXPECT_EQ(Get(200, "x", {{"Cache-Control", "no-store, max-age=9"}}), "200 x miss, sent f");
    EXPECT_EQ(Get(304), "304  miss, sent");
    EXPECT_EQ(cache->GetCount(), 0);
}

TEST_F(CachedHttpServiceTests, InvalidMaxAgeIsIgnored) {
    for (const char* age : {"\"60\"", "x", "", "99999999999999999999", "9223372036854775", "60s"}) {
        EXPECT_EQ(Get(200, "a", {{"Cache-Control", std::string("max-age=") + age}}), "200 a miss, sent") << age;
        EXPECT_EQ(cache->GetCount(), 0) << age;
    }
}

TEST_F(CachedHttpServiceTests, OnlyGetResponsesAreCachedAndWithoutSecrets) {
    const auto future = service->Request({.method = HttpRequestMethod::POST, .uri = uri});
    below->Answer(200, "", {{"ETag", "e"}});
    EXPECT_FALSE(future.GetValue().headers.contains("X-VN-Cache"));
    EXPECT_EQ(cache->GetCount(), 0);

    Get(200, "a", {{"ETag", "e"}});
    for (auto& file : std::filesystem::recursive_directory_iterator(folder.path)) {
        if (!file.is_regular_file()) continue;
        const auto text = Engine::Files::Read(file.path());
        if (text) EXPECT_EQ(text->find("secret"), text->npos) << file.path();
    }
}

TEST_F(CachedHttpServiceTests, DamagedCacheFilesAreMisses) {
    for (const char* ending : {"", ".body"}) {
        Get(200, "a", {{"ETag", "e"}});
        for (auto& file : std::filesystem::recursive_directory_iterator(folder.path / "http-cache")) {
            const bool isBody = file.path().extension() == ".body";
            if (file.is_regular_file() && isBody == (*ending != 0)) std::filesystem::resize_file(file.path(), 0);
            if (isBody && *ending) std::filesystem::remove(file.path());
        }
        const LogLines lines;
        EXPECT_EQ(Get(404), "404  miss, sent") << ending;
        EXPECT_EQ(lines.size(), 1);
        EXPECT_EQ(folder.CountFiles(), 1);
    }
}

}  // namespace
}  // namespace Vantor::CommonSdk
