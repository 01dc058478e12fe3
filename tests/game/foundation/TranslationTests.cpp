#include "game/foundation/extensions/Translation.h"

#include <gtest/gtest.h>

#include "engine/platform/Resources.h"
#include "engine/text/Text.h"

namespace Corvex {

TEST(Translation, MissingTranslationFallsBackToEnglishAndThenToItsKey) {
    const auto folder = std::filesystem::temp_directory_path() / ("texts-" + std::to_string(getpid()));
    for (const char* language : {"en", "de"}) std::filesystem::create_directories(folder / "texts" / language);
    std::ofstream(folder / "texts/en/one.json") << R"({"hello": "Hello, {0}!", "bye": "Bye"})";
    std::ofstream(folder / "texts/en/two.json") << R"({"more": "More"})";
    std::ofstream(folder / "texts/de/all.json") << R"({"hello": "Hallo {0}!"})";
    std::ofstream(folder / "texts/de/broken.json") << R"({"yes": "Ja" "no": "Nein"})";   // a broken file doesn't affect other files
    Engine::Resources::SetFolders({folder});

    EXPECT_TRUE(HasTexts("de"));
    EXPECT_FALSE(HasTexts("nl"));
    EXPECT_EQ(Translate("hello", "Ada"), "Hello, Ada!");
    EXPECT_EQ(Engine::Text::translate("more"), "More");
    SetTextLanguage("de");
    EXPECT_EQ(Translate("hello", "Ada"), "Hallo Ada!");
    EXPECT_EQ(Translate("bye"), "Bye");
    EXPECT_EQ(Translate("nothing"), "nothing");
    // Texts from the server replace the built-in texts.
    AddTexts({{"de", {{"bye", "Tschüss"}}}, {"en", {{"nothing", "Something"}}}});
    EXPECT_EQ(Translate("bye"), "Tschüss");
    EXPECT_EQ(Translate("nothing"), "Something");
    EXPECT_EQ(Translate("hello", "Ada"), "Hallo Ada!");
    AddTexts({{"nl", {{"bye", "Tot ziens"}}}});
    EXPECT_TRUE(HasTexts("nl"));
    std::filesystem::remove_all(folder);
}

TEST(Translation, PluralFormsFollowTheLanguage) {
    AddTexts({{"en", {{"days_one", "{0} day"}, {"days_other", "{0} days"}, {"left", "{0} of {1} left"}}},
              {"ru", {{"days_one", "{0} день"}, {"days_few", "{0} дня"}, {"days_many", "{0} дней"}, {"days_other", "{0} дня"}}},
              {"ja", {{"days_other", "{0}日"}}}});
    struct Case {
        const char* language;
        int count;
        const char* text;
    };
    for (const auto& [language, count, text] :
         {Case{"en", 1, "1 day"}, {"en", 2, "2 days"}, {"ru", 21, "21 день"}, {"ru", 3, "3 дня"}, {"ru", 11, "11 дней"},
          {"ja", 1, "1日"}, {"de", 1, "1 day"}}) {
        SetTextLanguage(language);
        EXPECT_EQ(Translate("days", count), text) << language;
    }
    EXPECT_EQ(Translate("left", 1, 2), "1 of 2 left");
}

}  // namespace Corvex
