#include "engine/platform/Window.h"

#include <SDL.h>

#include <csignal>

#include "engine/audio/Audio.h"
#include "engine/core/Clock.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Canvas.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Sprite.h"
#include "engine/graphics/Texture.h"
#include "engine/input/Input.h"
#include "engine/scene/World.h"

namespace Engine {
namespace {

constexpr double frameLength = 1.0 / 60;
constexpr double frameLengthAside = 1.0 / 20;   // while he looks at another window
constexpr std::int64_t noFinger = -1;
constexpr double answerLength = 1;   // seconds after a touch, or whatever else happens to the window: it shows each frame

constexpr int titleBarHeight = 40;   // with the border below; none is much higher

// As on a phone, as large as the desktop has room for beside its panels.
SDL_Rect ChooseArea() {
    SDL_Rect room = {0, 0, 1280, 1024};
    SDL_GetDisplayUsableBounds(0, &room);
    room.h -= titleBarHeight;
    const Vector2 scale = Vector2(room.w, room.h) / Canvas::referenceSize;
    const Vector2 size = Canvas::referenceSize * std::min({scale.x, scale.y, 1.0f});
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    return {room.x + (room.w - width) / 2, room.y + (room.h - height) / 2, width, height};
}

// Who closes the terminal in which he has started the game has his last save, too: SDL answers this one signal.
void QuitWithTerminal() {
    const auto before = std::signal(SIGHUP, [](int) { std::raise(SIGTERM); });
    if (before == SIG_IGN) std::signal(SIGHUP, SIG_IGN);   // nohup
}

}  // namespace

Window::Window(const std::string& title, std::string_view icon) : icon(icon) {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");   // touches come as touches alone
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");
    SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");   // EGL knows OpenGL ES everywhere, the desktop's own interface not
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");   // a game that waits keeps no screen awake
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");      // who types Japanese sees what, before the word is done
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");   // it may ask first
    const bool isFound = SDL_Init(SDL_INIT_VIDEO) == 0;
    const bool isSeen =
        isFound && (SDL_GetCurrentVideoDriver() != std::string_view("offscreen") || SDL_GetHint(SDL_HINT_VIDEODRIVER));
    if (!isSeen)
        throw std::runtime_error("there is no display here, but build/release/tools/draw makes pictures of screens");
    QuitWithTerminal();
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    const SDL_Rect area = ChooseArea();
    window = SDL_CreateWindow(title.c_str(), area.x, area.y, area.w, area.h,
                              SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) throw std::runtime_error(std::string("can't open a window to draw in: ") + SDL_GetError());
    SDL_GL_SetSwapInterval(1);
    FollowSize();
}

Window::~Window() {
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_Quit();
}

void Window::ShowIcon() {
    const SpriteRef picture = Sprite::Find(std::exchange(icon, ""));
    if (!picture) return;
    std::vector<std::uint8_t> pixels = Gpu::Get().ReadPixels(*picture->texture);
    const Vector2 page = picture->texture->GetSize(), size = picture->area.size * page;
    const Vector2 corner = Vector2(picture->area.min.x, 1 - picture->area.GetMax().y) * page;   // the upper left
    const int row = 4 * static_cast<int>(page.x);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(
        &pixels[std::lround(corner.y) * row + 4 * std::lround(corner.x)], static_cast<int>(std::lround(size.x)),
        static_cast<int>(std::lround(size.y)), 32, row, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

void Window::FollowSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    Screen::SetSize({width, height});
    float dpi = 0;
    if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dpi, nullptr, nullptr) == 0) Screen::SetDpi(dpi);
}

void Window::Run() {
    World& world = World::Get();
    bool isPainted = false;
    const auto drawing = world.drawPhase.Add([&] {
        const bool isAnswering = Clock::GetRealtime() < heardAt + answerLength;
        isPainted = Renderer::Draw(nullptr, isAnswering ? Painting::Changed : Painting::Needed);
    });
    while (!world.IsQuitting()) {
        const double start = Clock::GetRealtime();
        SDL_Event event;
        if (isPaused && SDL_WaitEvent(&event)) Handle(event);
        while (SDL_PollEvent(&event)) Handle(event);
        if (isPaused) continue;
        const bool isShown = !Camera::GetAll().empty();
        world.Step();
        FollowField();
        if (!isShown) continue;   // the first scene is on its way, and nothing holds it up
        if (isPainted) SDL_GL_SwapWindow(window);
        if (!icon.empty()) ShowIcon();   // the first picture doesn't wait for it
        // Displays that are faster, or that don't hold us back, must not make the game run ahead: parts of it count
        // frames.
        const double left = (isAside ? frameLengthAside : frameLength) - 0.0005 - (Clock::GetRealtime() - start);
        if (left > 0) SDL_Delay(static_cast<Uint32>(left * 1000));
    }
    world.drawPhase.Remove(drawing);
}

// Words that are composed before they are typed, as in Japanese, show up beside the field, and nowhere without one.
void Window::FollowField() {
    const auto field = Input::GetSelected();
    const auto canvas = field ? field->GetComponentInParent<Canvas>() : nullptr;
    if (SDL_IsTextInputActive() != (canvas ? SDL_TRUE : SDL_FALSE)) canvas ? SDL_StartTextInput() : SDL_StopTextInput();
    if (!canvas) return;
    const Transform& screen = canvas->GetRoot()->GetTransform();
    const Transform& place = field->GetTransform();
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    const auto toWindow = [&](Vector2 corner) {
        const Vector3 onScreen = screen.InverseTransformPoint(place.TransformPoint(Vector3(corner, 0)));
        return (Vector2(onScreen) - screen.GetRect().min) / screen.GetSize() * Vector2(width, height);
    };
    const Vector2 low = toWindow(place.GetRect().min), high = toWindow(place.GetRect().GetMax());
    const Rect area = {{low.x, static_cast<float>(height) - high.y}, high - low};
    if (std::exchange(fieldArea, area) == area) return;
    const SDL_Rect told = {static_cast<int>(area.min.x), static_cast<int>(area.min.y), static_cast<int>(area.size.x),
                           static_cast<int>(area.size.y)};
    SDL_SetTextInputRect(&told);
}

void Window::Handle(const SDL_Event& event) {
    heardAt = Clock::GetRealtime();
    const Vector2 screen = Screen::GetSize();
    const auto fromMouse = [&](int x, int y) {
        int width = 1, height = 1;
        SDL_GetWindowSize(window, &width, &height);
        return Vector2(static_cast<float>(x) / width, 1 - static_cast<float>(y) / height) * screen;
    };
    const auto fromFinger = [&] { return Vector2(event.tfinger.x, 1 - event.tfinger.y) * screen; };
    switch (event.type) {
        case SDL_QUIT: World::Get().Quit(); break;   // the system asks for it, and soon won't ask any more
        case SDL_WINDOWEVENT: HandleWindow(event.window.event); break;
        case SDL_APP_LOWMEMORY:
            World::Get().ReportLowMemory();
            Texture::DropUnseen();
            break;
        case SDL_KEYDOWN: {
            // On a Russian keyboard, as on all without Latin letters, shortcuts go by the place of the key.
            const auto [place, key, modifiers, _] = event.key.keysym;
            const bool isForeign = key > 127 && !(key & SDLK_SCANCODE_MASK);
            isShortcut = modifiers & KMOD_CTRL && !(modifiers & KMOD_ALT);
            HandleKey(isForeign && place == SDL_SCANCODE_V ? SDLK_v : key, modifiers);
            break;
        }
        case SDL_KEYUP: isShortcut = false; break;
        case SDL_TEXTINPUT:
            if (!isShortcut) Input::Type(event.text.text);
            break;

        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button == SDL_BUTTON_LEFT) Input::Press(fromMouse(event.button.x, event.button.y));
            break;
        case SDL_MOUSEMOTION:
            if (event.motion.state & SDL_BUTTON_LMASK) Input::Move(fromMouse(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_LEFT) Input::Release(fromMouse(event.button.x, event.button.y));
            break;

        case SDL_MOUSEWHEEL:
            Input::Scroll(fromMouse(event.wheel.mouseX, event.wheel.mouseY),
                          {event.wheel.preciseX, event.wheel.preciseY});
            break;

        case SDL_FINGERDOWN: Input::Press(fromFinger(), GetTouch(event.tfinger.fingerId)); break;
        case SDL_FINGERMOTION: Input::Move(fromFinger(), GetTouch(event.tfinger.fingerId)); break;
        case SDL_FINGERUP: {
            const int touch = GetTouch(event.tfinger.fingerId);
            Input::Release(fromFinger(), touch);
            fingers[touch] = noFinger;
            break;
        }
        default: break;
    }
}

int Window::GetTouch(std::int64_t finger) {
    auto found = std::ranges::find(fingers, finger);
    if (found == fingers.end()) found = std::ranges::find(fingers, noFinger);
    if (found == fingers.end()) found = fingers.insert(fingers.end(), noFinger);
    *found = finger;
    return static_cast<int>(found - fingers.begin());
}

void Window::HandleWindow(int change) {
    World& world = World::Get();
    const auto setPaused = [&](bool pauses) {
        if (std::exchange(isPaused, pauses) == pauses) return;
        world.SetPaused(pauses);
        Audio::SetPaused(pauses);
    };
    switch (change) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: FollowSize(); break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            isAside = false;
            world.SetFocus(true);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            Input::Cancel();
            isAside = true;
            world.SetFocus(false);
            break;
        case SDL_WINDOWEVENT_CLOSE:
            if (!asksBeforeClosing || !asksBeforeClosing()) world.Quit();
            else if (isPaused) SDL_RestoreWindow(window);   // he can't answer what he doesn't see
            break;
        case SDL_WINDOWEVENT_MINIMIZED: setPaused(true); break;
        case SDL_WINDOWEVENT_RESTORED: setPaused(false); break;
        default: break;
    }
}

void Window::HandleKey(int key, int modifiers) {
    constexpr std::pair<int, char> typed[] = {
        {SDLK_RETURN, TypedKey::enter}, {SDLK_KP_ENTER, TypedKey::enter}, {SDLK_BACKSPACE, TypedKey::backspace},
        {SDLK_DELETE, TypedKey::remove}, {SDLK_LEFT, TypedKey::left}, {SDLK_RIGHT, TypedKey::right},
        {SDLK_HOME, TypedKey::home}, {SDLK_END, TypedKey::end},
    };
    const bool pastes = (key == SDLK_v && modifiers & (KMOD_CTRL | KMOD_GUI)) || (key == SDLK_INSERT && modifiers & KMOD_SHIFT);
    if (key == SDLK_ESCAPE || key == SDLK_AC_BACK) {
        Input::PressBack();
    } else if (pastes) {
        const std::unique_ptr<char, void (*)(void*)> text(SDL_GetClipboardText(), SDL_free);
        Input::Paste(text.get());
    } else if (const auto found = std::ranges::find(typed, key, &std::pair<int, char>::first); found != std::end(typed)) {
        Input::Type({&found->second, 1});
    }
}

}  // namespace Engine
