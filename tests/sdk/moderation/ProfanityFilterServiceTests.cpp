#include "sdk/moderation/ProfanityFilterService.h"

#include <gtest/gtest.h>

#include "sdk/http/Services.h"

namespace Vantor::ProfanityFilterSdk {
namespace {

using namespace CommonSdk;

class ProfanityFilterServiceTests : public testing::Test, protected Frames {
protected:
    std::string Check(int status, const std::string& body) {
        const auto check = service.CheckUserName("Bob");
        server->Answer(status, body);
        if (check.GetException()) return GetMessage(check.GetException());
        return Engine::ToName(check.GetValue().result) + ": " + check.GetValue().message;
    }

    const std::shared_ptr<ManualHttpService> server = std::make_shared<ManualHttpService>(executor);
    ProfanityFilterService service{"https://moderation.example.com/v1", server};
};

TEST_F(ProfanityFilterServiceTests, CheckResultDependsOnTheServersAnswer) {
    EXPECT_EQ(Check(200, R"({"result": "INVALID"})"), "Invalid: The name Bob it not valid");
    EXPECT_EQ(Check(200, R"({"result": "fallback", "message": "later"})"), "Fallback: later");
    EXPECT_EQ(Check(200, R"({"result": "unheard of"})"), "Valid: The name Bob valid");
    EXPECT_EQ(Check(200, "{}"), "Valid: The name Bob valid");
    EXPECT_EQ(Check(200, R"({"result": "7"})"), "unknown result of a text check: 7");
    EXPECT_EQ(Check(403, ""), "Unauthorized");
    EXPECT_EQ(Check(500, ""), "Error while checking name");
}

TEST_F(ProfanityFilterServiceTests, TextsAreEscapedAndEmptyTextsRejected) {
    EXPECT_THROW(service.CheckUserName(""), std::invalid_argument);
    EXPECT_THROW(service.ReportGuildName("text", "", "guild"), std::invalid_argument);
    service.CheckGuildName("a b/c");
    EXPECT_EQ(server->waiting.at(0).request.uri.GetPath(), "/v1/guilds/name/a%20b%2Fc");
    service.CheckChatMessage("hello");
    EXPECT_EQ(*server->waiting.at(1).request.body.Get(), R"({"content":"hello"})");
    const auto report = service.ReportUsername("text", "reason", "player");
    EXPECT_EQ(*server->waiting.at(2).request.body.Get(), R"({"text":"text","reason":"reason","playerId":"player"})");
}

}  // namespace
}  // namespace Vantor::ProfanityFilterSdk
