// Draws a scene, a template, a popup or a level ("lisbon/01") as it looks in the game. Needs no display. The picture doesn't
// depend on the computer's language, time zone or saved games.
//
// LoadingScene shows the start of the game, MenuScene the map after all popups were closed.
//
//     draw NAME OUT.png [--size 750x1334] [--frames 60] [--tap X,Y@FRAME]…
//                       [--swipe X,Y,X,Y@FRAME]…   drags from the first place to the second within 15 frames
//                       [--film 5]         also saves every 5th frame as OUT-0005.png and so on
//                       [--play 200]       from frame 200 on, the level or the whole game plays itself. Each lesson is saved
//                                          as a picture, too.
//                       [--lose 200]       in frame 200, the player has no moves left
//                       [--gift 200]       in frame 200, the player gets goods of all kinds
//                       [--stock 0]        how many of each power-up the player has in a level
//                       [--reached 12]     the player has won all levels before this one
//                       [--piggy 1500]     gold in the piggy bank
//                       [--days 3]         days since Friday, December 20, 2019. Other events are running then.
//                       [--notch 96]       height of the notch in pixels
//                       [--language German]
//                       [--currency IDR]   this currency has long prices
//                       [--lessons 1]      tutorials are enabled
//                       [--packages 12]    cities are downloaded in packages, at 12 MB per second
//
// X and Y are in pixels, from the upper left corner of the picture.
#include <charconv>
#include <filesystem>
#include <limits>

#include "game/Player.h"
#include "draw/Screens.h"
#include "engine/core/Clock.h"
#include "engine/core/Random.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/WebRequest.h"
#include "engine/scene/World.h"
#include "game/config/records/Bundle.h"
#include "game/content/ContentTroubles.h"
#include "game/device/LocalizationInitializer.h"
#include "game/foundation/credentials/JsonCredentials.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/ZuzivazSceneManager.h"
#include "game/play/controller/AutoPlayer.h"
#include "game/popups/framework/PopupManager.h"
#include "game/popups/rewards/GiftEffect.h"
#include "game/state/storage/UserDataBehaviour.h"
#include "game/state/trees/UserConsumables.h"
#include "game/store/purchases/StoreTroubles.h"
#include "game/tutorials/FTUEManager.h"

using namespace Engine;

namespace {

struct Tap {
    float x, y;
    int frame;
};

// Drags a finger from one place to another.
struct Swipe {
    static constexpr int length = 15;   // in frames

    Vector2 from{}, to{};
    int frame = 0;

    // Moves a finger along the swipe. Call this in each frame. `now` is its number.
    void Update(int now, float screenHeight) const {
        const int step = now - frame;
        if (step < 0 || step > length) return;
        Vector2 place = glm::mix(from, to, static_cast<float>(step) / length);
        place.y = screenHeight - place.y;   // the options count from the top, the game from the bottom
        if (step == 0) {
            Input::Press(place);
        } else {
            Input::Move(place);
        }
        if (step == length) Input::Release(place);
    }
};

struct Options {
    std::string name, file;
    Vector2 size = Canvas::referenceSize;
    int frames = 60;
    int film = 0;
    int play = std::numeric_limits<int>::max(), lose = play, gift = play;
    int reached = 1;
    int notch = 0;
    int stock = 3;
    int lessons = 0;
    int piggy = 0;
    double days = 0;
    double packages = 0;
    std::string language, currency;
    std::vector<Tap> taps;
    std::vector<Swipe> swipes;
};

// Reads numbers that are separated by single characters, such as "1080x2400" or "375,600@30". Returns false if the text doesn't
// consist of exactly these numbers.
template <class... T>
bool ReadParts(std::string_view text, T&... parts) {
    const char* at = text.data();
    const char* const end = at + text.size();
    const auto read = [&](auto& part) {
        const bool isFirst = at == text.data();
        if (!isFirst && at != end) ++at;   // skips the separator
        const auto result = std::from_chars(at, end, part);
        at = result.ptr;
        return result.ec == std::errc();
    };
    return (read(parts) && ...) && at == end;
}

// Reads the command line. Returns false if it has mistakes.
bool Read(int count, char** arguments, Options& options) {
    if (count < 3) return false;
    options.name = arguments[1];
    options.file = arguments[2];
    for (int i = 3; i + 1 < count; i += 2) {
        const std::string_view option = arguments[i], value = arguments[i + 1];
        Tap tap{};
        Swipe swipe;
        if (option == "--tap" && ReadParts(value, tap.x, tap.y, tap.frame)) {
            options.taps.push_back(tap);
        } else if (option == "--swipe" && ReadParts(value, swipe.from.x, swipe.from.y, swipe.to.x, swipe.to.y, swipe.frame)) {
            options.swipes.push_back(swipe);
        } else if (option == "--language") {
            options.language = value;
        } else if (option == "--currency") {
            options.currency = value;
        } else if (!(option == "--size" && ReadParts(value, options.size.x, options.size.y)) &&
                   !(option == "--frames" && ReadParts(value, options.frames)) &&
                   !(option == "--film" && ReadParts(value, options.film)) &&
                   !(option == "--play" && ReadParts(value, options.play)) &&
                   !(option == "--lose" && ReadParts(value, options.lose)) &&
                   !(option == "--gift" && ReadParts(value, options.gift)) &&
                   !(option == "--reached" && ReadParts(value, options.reached)) &&
                   !(option == "--lessons" && ReadParts(value, options.lessons)) &&
                   !(option == "--days" && ReadParts(value, options.days)) &&
                   !(option == "--packages" && ReadParts(value, options.packages)) &&
                   !(option == "--stock" && ReadParts(value, options.stock)) &&
                   !(option == "--piggy" && ReadParts(value, options.piggy)) &&
                   !(option == "--notch" && ReadParts(value, options.notch))) {
            return false;
        }
    }
    const bool hasAllValues = count % 2 == 1;   // each option has a value
    return hasAllValues;
}

// Uses the testers' button that ends the level.
void LoseLevel() {
    constexpr const char* testing = "LANTERN_HARBOR_DEVELOPMENT";   // OnLoseButtonTriggered() only works in development runs
    const bool isTesting = getenv(testing);
    setenv(testing, "1", 0);
    const auto& controller = Corvex::Zuzivaz::ZuzivazSceneManager::GetInstance().GetGameController();
    controller.GetComponent<Corvex::Zuzivaz::AutoPlayer>()->OnLoseButtonTriggered();
    if (!isTesting) unsetenv(testing);
}

// Gives the player goods of different kinds, as if they had bought them.
void GiveGift() {
    using enum Corvex::GoodType;
    Corvex::Zuzivaz::GiftEffectData data;
    data.gift.giftType = Corvex::GiftType::IAP;
    Corvex::Bundle& goods = data.gift.goods;
    goods.goods = {{PowerUpBomb, 2}, {PowerUpHint, 3}, {PowerUpDart, 1}, {GoldenSpinTicket, 1}};
    goods.collectables[0].collectables[1] = 1;   // a souvenir of the first city
    goods.tileSetProgressStones[102] = 3;   // pieces of the garden tile set
    goods.pictureIds = {1};
    for (const auto& [good, count] : goods.goods) {
        auto& stock = *Corvex::DataFramework::Get<Corvex::UserDataBehaviour>()->GetConsumables().GetGoodSetting(good);
        stock.SetValue(stock.GetValue() + count);
    }
    Corvex::Popup::PopupManager::GetInstance().ShowPopup<Corvex::Zuzivaz::GiftEffect>(Corvex::Popup::OpenFlags::None, data);
}

bool Save(const std::string& file) {
    if (Screen::Save(file)) return true;
    fmt::print(stderr, "Cannot write {}\n", file);
    return false;
}

// Runs the frames with all taps and other actions that the options ask for, and saves the last one as a picture.
bool Play(const Options& options) {
    const std::filesystem::path file = options.file;
    int frame = 0;
    const auto saveFrame = [&] { return Save(file.parent_path() / fmt::format("{}-{:04}.png", file.stem().string(), frame)); };
    Player player(saveFrame);
    for (; frame < options.frames; ++frame) {
        for (const Tap& tap : options.taps) {
            if (tap.frame == frame) Input::Tap({tap.x, options.size.y - tap.y});
        }
        for (const Swipe& swipe : options.swipes) swipe.Update(frame, options.size.y);
        if (frame >= options.play) player.Update();
        if (frame == options.lose) LoseLevel();
        if (frame == options.gift) GiveGift();
        World::Get().Step(1.0 / 60);
        const bool isFilmed = options.film > 0 && frame % options.film == 0;
        if (isFilmed && !saveFrame()) return false;
    }
    return Save(options.file);
}

}  // namespace

int main(int count, char** arguments) {
    Options options;
    if (!Read(count, arguments, options)) {
        fmt::print(stderr,
                   "draw NAME OUT.png [--size 750x1334] [--frames 60] [--tap X,Y@FRAME]... [--swipe X,Y,X,Y@FRAME]...\n"
                   "     [--film EVERY] [--play FROM] [--lose AT] [--gift AT] [--reached LEVEL] [--piggy GOLD] [--lessons 1]\n"
                   "     [--notch PIXELS] [--language German] [--packages MEGABYTES] [--days LATER] [--currency IDR] [--stock 0]\n");
        return 2;
    }
    Random::Seed(1);   // otherwise, each run would draw another board
    Clock::Stop();
    Clock::Advance(options.days * 24 * 60 * 60);
    const TemporaryPlayer player;
    Screen::SetSize(options.size);
    if (options.packages > 0) {
        Corvex::ContentTroubles::Get().bytesPerSecond = options.packages * 1e6;
    } else {   // All content is among the source files. An empty answer means that the server has nothing new.
        WebRequest::Serve(fmt::format("https://{}/content/", Corvex::JsonCredentials::simulatedHost),
                          [](const auto&, const auto&) { return WebAnswer(); });
    }
    if (options.notch > 0) Screen::SetSafeArea({{0, 0}, options.size - Vector2(0, options.notch)});
    Corvex::StoreTroubles::Get().currency = options.currency;
    if (!options.language.empty()) Corvex::LocalizationInitializer::SetCurrentLanguage(options.language);
    AcceptTerms();   // this loads the player and the texts, so the language must be set before
    Corvex::FTUEManager::GetInstance()->areTutorialsEnabled = options.lessons != 0;
    if (options.reached > 1) Reach(options.reached);
    if (options.piggy > 0) LoadPlayer().GetConsumables().SetPiggyBankGold(options.piggy);
    return Show(options.name, options.stock) && Play(options) ? 0 : 1;
}
