// Draws a scene, a template or the board of a level ("lisbon/01") as the game would show it, without a display:
//
//     draw NAME OUT.png [--size 750x1334] [--frames 60] [--tap X,Y@FRAME]…
//
// Places are pixels of the picture, from its upper left.
#include <charconv>

#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Screen.h"
#include "engine/input/Input.h"
#include "engine/platform/Resources.h"
#include "engine/scene/Templates.h"
#include "engine/scene/World.h"
#include "game/board/content/LevelFile.h"
#include "game/board/model/GameModel.h"
#include "game/foundation/hub/DataFramework.h"
#include "game/play/GameController.h"
#include "game/play/views/GameView.h"
#include "game/widgets/layout/CanvasScalerInitializer.h"

using namespace Engine;

namespace {

struct Tap {
    float x, y;
    int frame;
};

struct Options {
    std::string name, file;
    Vector2 size = Canvas::referenceSize;
    int frames = 60;
    std::vector<Tap> taps;
};

template <class... T>
bool ReadParts(std::string_view text, T&... parts) {   // "1080x2400", "375,600@30"
    const char* at = text.data();
    const char* const end = at + text.size();
    const auto read = [&](auto& part) {
        if (at != text.data() && at != end) ++at;
        const auto result = std::from_chars(at, end, part);
        at = result.ptr;
        return result.ec == std::errc();
    };
    return (read(parts) && ...) && at == end;
}

bool Read(int count, char** arguments, Options& options) {
    if (count < 3) return false;
    options.name = arguments[1];
    options.file = arguments[2];
    for (int i = 3; i + 1 < count; i += 2) {
        const std::string_view option = arguments[i], value = arguments[i + 1];
        Tap tap{};
        if (option == "--tap" && ReadParts(value, tap.x, tap.y, tap.frame)) {
            options.taps.push_back(tap);
        } else if (!(option == "--size" && ReadParts(value, options.size.x, options.size.y)) &&
                   !(option == "--frames" && ReadParts(value, options.frames))) {
            return false;
        }
    }
    return count % 2 == 1;
}

void AddCamera() {
    SceneObject& camera = SceneObject::Create("Camera");
    camera.SetTag("MainCamera");
    camera.AddComponent<Camera>().background = {0.25f, 0.45f, 0.55f, 1};
    camera.GetComponent<Camera>()->clears = true;
}

void ShowLevel(const std::string& name) {
    using namespace Corvex::Zuzivaz;
    Corvex::DataFramework::GetInstance()->Init();
    AddCamera();
    SceneObject::Create("Scaler").AddComponent<CanvasScalerInitializer>().ResizeUI();   // boards fit the screen's shape
    auto& controller = SceneObject::Create("Controller").AddComponent<GameController>();
    controller.SetTileSet(std::make_shared<const TileSetData>(LoadTileSet("basic2")));
    LevelData level = LoadLevel(name);
    const auto board = SceneObject::Instantiate("Board").GetComponentInChildren<GameView>();
    board->Init(controller, std::make_shared<GameModel>(level, BoardOptions{}), true, {}, false);
}

// A template stands on a canvas before a camera, unless it brings its own.
void Show(const std::string& name) {
    if (Resources::Find("scenes/" + name + ".xml")) {
        World::Get().LoadScene(name);
        return;
    }
    if (Resources::Find("levels/" + name + ".json")) return ShowLevel(name);
    SceneObject& original = Templates::Get(name);
    if (!original.GetComponentInChildren<Camera>(true)) AddCamera();
    SceneObject& canvas = SceneObject::Create("Canvas");
    if (!original.GetComponent<Canvas>()) canvas.AddComponent<Canvas>();
    SceneObject::Instantiate(original, canvas.GetComponent<Canvas>() ? &canvas.GetTransform() : nullptr)
        .SetActive(true);
}

}  // namespace

int main(int count, char** arguments) {
    setenv("ALSOFT_DRIVERS", "null", 0);   // nobody listens
    Options options;
    if (!Read(count, arguments, options)) {
        fmt::print(stderr, "draw NAME OUT.png [--size 750x1334] [--frames 60] [--tap X,Y@FRAME]...\n");
        return 2;
    }
    Clock::Stop();
    Screen::SetSize(options.size);
    Show(options.name);
    for (int frame = 0; frame < options.frames; ++frame) {
        for (const Tap& tap : options.taps) {
            if (tap.frame == frame) Input::Tap({tap.x, options.size.y - tap.y});
        }
        World::Get().Step(1.0 / 60);
    }
    if (!Screen::Save(options.file)) return fmt::print(stderr, "{} can't be written\n", options.file), 1;
    return 0;
}
