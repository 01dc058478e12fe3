#include <gtest/gtest.h>

#include "game/backend/ComposedErrorCode.h"
#include "game/foundation/extensions/Translation.h"

namespace Corvex {

using Engine::Json;

TEST(ComposedErrorCode, ErrorTextContainsItsCodeAndDescription) {
    const std::string general = Translate("generic_server_unreachable_message");
    const struct {
        ComposedErrorCode code;
        std::string text, description;
    } cases[] = {
        {ComposedErrorCode(ErrorCodes::clubNotFound), "1-903", Translate("ErrorCodes/clubNotFound")},
        {ComposedErrorCode(Json{{"identifier", 949}}), "1-949", Translate("ErrorCodes/bannedUser")},
        {ComposedErrorCode(Json{{"message", "?"}}), "1-0", general},
        {ComposedErrorCode(Json{{"identifier", 5'000'000'000}}), "1-5000000000", general},
        {ComposedErrorCode(Json{{"identifier", (1LL << 32) + 903}}), "1-4294968199", general},
        {ComposedErrorCode(CloudFrontException("late", 408, "")), "2-408", general},
        {ComposedErrorCode(903, LambdaErrorType::Exception), "2-903", general},
        {ComposedErrorCode::GetConfigNotReceivedError(), "1-6", general},
    };
    for (auto& [code, text, description] : cases) {
        EXPECT_EQ(code.ToString(), text);
        EXPECT_TRUE(code.Localize(true).starts_with(description + "\n<size=75%>\n")) << text;
        EXPECT_TRUE(code.Localize(true).ends_with(text));
        EXPECT_TRUE(code.Localize(false).starts_with(Translate("generic_server_unreachable_title"))) << text;
    }
}

}  // namespace Corvex
