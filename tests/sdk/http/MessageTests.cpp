#include <gmock/gmock.h>

#include "sdk/common/http/HttpMessages.h"
#include "sdk/executor/Frames.h"

namespace Vantor::CommonSdk {
namespace {

TEST(UriTests, PartsAndParametersAreEscaped) {
    const Uri uri("https://example.com/v1");
    EXPECT_EQ(uri.AddPathPart("a b/c").AddPathPart("d").GetText(), "https://example.com/v1/a%20b%2Fc/d");
    EXPECT_EQ(uri.AddQueryParam("a&", "=").AddQueryParam("b").GetText(), "https://example.com/v1?a%26=%3D&b");
    EXPECT_EQ(Uri("https://example.com/%41 é").GetText(), "https://example.com/%41%20%C3%A9");
    for (const char* text : {"", "example", "/path", "https://", "https://example.com:port/"}) {
        EXPECT_THROW(Uri{text}, std::invalid_argument) << text;
    }
}

TEST(HttpMessageTests, TextsShowWhatCanBeReadAndNoSecrets) {
    HttpRequest<> request{.method = HttpRequestMethod::POST, .uri = "https://example.com/", .body = std::string("\xE9"),
                          .timeout = 5};
    const struct {
        const char *type, *body;
    } cases[] = {
        {"text/plain; charset=ISO-8859-1", "é"},
        {"APPLICATION/octet-stream", "6Q=="},
        {"x-avro/binary", "6Q=="},
        {"text/plain", "\xE9"},
        {"text/plain; charset=nonsense", "\xE9"},
        {";;;", "\xE9"},
    };
    for (auto& [type, body] : cases) {
        request.headers = {{"authorization", "Bearer secret"}, {"Content-Type", type}};
        EXPECT_EQ(ToText(request), fmt::format("{{Method:POST,Uri:https://example.com/,Timeout:5,IgnoreNetworkState:False,"
                                               "LoggingDisabled:False,Headers:{{authorization:***,Content-Type:{}}},Body:{}}}",
                                               type, body));
    }
}

TEST(HttpMessageTests, OwnHeadersAndLimitsComeBeforeTheCommonOnes) {
    const HttpGlobals globals{{{"X", "common"}, {"Y", "common"}}, 10'000};
    const LogLines lines;
    const auto whole =
        WithGlobals({.uri = "https://example.com", .headers = {{"x", "own"}}, .body = std::string("lost")}, globals);
    EXPECT_EQ(whole.headers, (HttpHeaders{{"x", "own"}, {"Y", "common"}}));
    EXPECT_EQ(whole.timeout, 10'000);
    EXPECT_FALSE(whole.body);
    EXPECT_THAT(lines, testing::ElementsAre(testing::HasSubstr("GET HttpRequests cannot have a Body.")));
}

}  // namespace
}  // namespace Vantor::CommonSdk
