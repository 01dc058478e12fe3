#include <gmock/gmock.h>

#include "sdk/common/http/MultipartRequestBuilder.h"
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

TEST(HttpMessageTests, RequestTextHidesSecretsAndEncodesBinaryBodies) {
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

TEST(HttpMessageTests, RequestHeadersOverrideGlobalHeaders) {
    const HttpGlobals globals{{{"X", "common"}, {"Y", "common"}}, 10'000};
    const LogLines lines;
    const auto whole =
        WithGlobals({.uri = "https://example.com", .headers = {{"x", "own"}}, .body = std::string("lost")}, globals);
    EXPECT_EQ(whole.headers, (HttpHeaders{{"x", "own"}, {"Y", "common"}}));
    EXPECT_EQ(whole.timeout, 10'000);
    EXPECT_FALSE(whole.body);
    EXPECT_THAT(lines, testing::ElementsAre(testing::HasSubstr("GET HttpRequests cannot have a Body.")));
}

TEST(HttpMessageTests, PartsAreSeparatedAndTheirNamesEscaped) {
    MultipartRequestBuilder builder(MultipartSubtype::FormData, "https://example.com");
    builder.Header("X", "y").StringPart("x").FormField("a\"\r\n", "b.txt").JsonPart({{"c", 1}}).FormField("d");
    const auto request = builder.Build();
    const std::string type = request.headers.at("Content-Type");
    const std::string boundary = type.substr(type.find('=') + 1);
    EXPECT_EQ(type, "multipart/form-data; boundary=" + boundary);
    EXPECT_EQ(*request.body.Get(), fmt::format("--{0}\r\nContent-Type: text/plain; charset=UTF-8\r\n"
                                               "Content-Disposition: form-data; name=\"a%22%0D%0A\"; filename=\"b.txt\"\r\n"
                                               "\r\nx\r\n--{0}\r\nContent-Type: application/json; charset=UTF-8\r\n"
                                               "Content-Disposition: form-data; name=\"d\"\r\n"
                                               "\r\n{{\"c\":1}}\r\n--{0}--\r\n",
                                               boundary));
    EXPECT_NE(builder.Build().headers.at("Content-Type"), type);
}

}  // namespace
}  // namespace Vantor::CommonSdk
