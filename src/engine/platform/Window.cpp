#include "engine/platform/Window.h"

#include <SDL.h>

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
#include "engine/ui/InputField.h"

namespace Engine {
namespace {

constexpr double frameLength = 1.0 / 60;
constexpr double backgroundFrameLength = 1.0 / 20;   // while another window has the focus
constexpr std::int64_t noFinger = -1;
constexpr double activeLength = 1;   // seconds after the last event, such as a touch, during which no frames are skipped

constexpr int titleBarHeight = 40;   // pixels; an estimate that includes the window's lower border

// Places a window with the shape of a phone in the centre of the desktop. It is as large as possible, but has 750 ×
// 1334 pixels at most.
SDL_Rect ChooseArea() {
    SDL_Rect room = {0, 0, 1280, 1024};   // in case SDL doesn't know the size of the desktop
    SDL_GetDisplayUsableBounds(0, &room);
    room.h -= titleBarHeight;
    const Vector2 scale = Vector2(room.w, room.h) / Canvas::referenceSize;
    const Vector2 size = Canvas::referenceSize * std::min({scale.x, scale.y, 1.0f});
    const int width = static_cast<int>(size.x), height = static_cast<int>(size.y);
    return {room.x + (room.w - width) / 2, room.y + (room.h - height) / 2, width, height};
}

// Returns the position of a finger in pixels from the lower left corner. The system counts from 0 at the upper left corner to 1.
Vector2 GetPosition(const SDL_TouchFingerEvent& finger) { return Vector2(finger.x, 1 - finger.y) * Screen::GetSize(); }

// Chooses how SDL behaves. Some of these settings only have an effect before SDL_Init().
void SetHints() {
    SDL_SetHint(SDL_HINT_TOUCH_MOUSE_EVENTS, "0");          // don't report touches as mouse events
    SDL_SetHint(SDL_HINT_MOUSE_TOUCH_EVENTS, "0");          // don't report mouse events as touches
    SDL_SetHint(SDL_HINT_MOUSE_FOCUS_CLICKTHROUGH, "1");    // the click that brings the window back counts, too
    SDL_SetHint(SDL_HINT_OPENGL_ES_DRIVER, "1");            // always use EGL, because GLX doesn't support OpenGL ES everywhere
    SDL_SetHint(SDL_HINT_VIDEO_ALLOW_SCREENSAVER, "1");     // let the screen turn off while the player is away
    SDL_SetHint(SDL_HINT_IME_INTERNAL_EDITING, "1");        // show Japanese words while they are being typed
    SDL_SetHint(SDL_HINT_QUIT_ON_LAST_WINDOW_CLOSE, "0");   // the game may ask the player first
}

// Connects to the display. If there is none, SDL uses the driver "offscreen", which shows nothing. Players wouldn't know why they
// see no window, so this function throws an error instead. But if somebody has chosen a driver themselves, any driver is fine.
void StartVideo() {
    const bool hasDriver = SDL_Init(SDL_INIT_VIDEO) == 0;
    const bool isInvisible = hasDriver && SDL_GetCurrentVideoDriver() == std::string_view("offscreen");
    const bool isDriverChosen = SDL_GetHint(SDL_HINT_VIDEODRIVER) != nullptr;
    if (hasDriver && (!isInvisible || isDriverChosen)) return;
    throw std::runtime_error("there is no display (build/release/tools/draw can create pictures of the game's screens)");
}

// Opens a window in which the game can draw with OpenGL ES 2. Returns null if that fails.
SDL_Window* OpenWindow(const std::string& title) {
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_PROFILE_MASK, SDL_GL_CONTEXT_PROFILE_ES);
    SDL_GL_SetAttribute(SDL_GL_CONTEXT_MAJOR_VERSION, 2);
    const SDL_Rect area = ChooseArea();
    return SDL_CreateWindow(title.c_str(), area.x, area.y, area.w, area.h,
                            SDL_WINDOW_OPENGL | SDL_WINDOW_RESIZABLE | SDL_WINDOW_ALLOW_HIGHDPI);
}

}  // namespace

// Opens the game's window, with the library SDL. Throws an error if there is no display. `icon` is the name of a picture, which is
// only loaded later.
Window::Window(const std::string& title, std::string_view icon) : icon(icon) {
    SetHints();   // tells SDL how to behave
    StartVideo();
    window = OpenWindow(title);
    context = window ? SDL_GL_CreateContext(window) : nullptr;
    if (!context) throw std::runtime_error(std::string("can't open a window to draw in: ") + SDL_GetError());
    SDL_GL_SetSwapInterval(1);   // show each frame when the display is ready for it, so that moving pictures aren't torn
    UpdateScreenSize();          // tells the rest of the game how large the window is
}

Window::~Window() {
    SDL_GL_DeleteContext(context);
    SDL_DestroyWindow(window);
    SDL_Quit();
}

// Shows the game's icon in the title bar of the window, for example. `icon` is the name of its picture.
void Window::ShowIcon() {
    const std::string name = icon;
    icon.clear();   // so that this function isn't called again
    const SpriteRef picture = Sprite::Find(name);
    if (!picture) return;

    // The picture is a part of a larger one (the texture), which is on the graphics card. So read all of it, and find the icon
    // there.
    std::vector<std::uint8_t> pixels = Gpu::Get().ReadPixels(*picture->texture);
    const Vector2 textureSize = picture->texture->GetSize();
    const Rect area = picture->area;   // the icon's part of the texture, from 0 to 1
    const long left = std::lround(area.min.x * textureSize.x), top = std::lround((1 - area.GetMax().y) * textureSize.y);
    const int width = static_cast<int>(std::lround(area.size.x * textureSize.x));
    const int height = static_cast<int>(std::lround(area.size.y * textureSize.y));

    constexpr int bytesPerPixel = 4;
    const int bytesPerRow = bytesPerPixel * static_cast<int>(textureSize.x);
    SDL_Surface* surface = SDL_CreateRGBSurfaceWithFormatFrom(&pixels[top * bytesPerRow + left * bytesPerPixel], width, height,
                                                              8 * bytesPerPixel, bytesPerRow, SDL_PIXELFORMAT_RGBA32);
    SDL_SetWindowIcon(window, surface);
    SDL_FreeSurface(surface);
}

// Tells the rest of the engine how large the window is, in pixels.
void Window::UpdateScreenSize() {
    int width = 0, height = 0;
    SDL_GL_GetDrawableSize(window, &width, &height);
    Screen::SetSize({width, height});
    float dpi = 0;
    if (SDL_GetDisplayDPI(SDL_GetWindowDisplayIndex(window), &dpi, nullptr, nullptr) == 0) Screen::SetDpi(dpi);
}

// The game's main loop, which runs until the game quits. Each round is a frame: it handles what the player does, lets the game
// continue, and shows the result in the window.
void Window::Run() {
    World& world = World::Get();
    bool isPainted = false;
    const auto drawing = world.drawPhase.Add([&] {   // called by world.Step()
        // To save energy, frames in which hardly anything changes aren't drawn, unless the player has just done something.
        const bool isPlayerActive = Clock::GetRealtime() < lastEventAt + activeLength;
        isPainted = Renderer::Draw(nullptr, isPlayerActive ? Painting::ChangedAreas : Painting::SaveEnergy);
    });
    while (!world.IsQuitting()) {
        const double frameStart = Clock::GetRealtime();
        HandleEvents();
        if (isPaused) continue;   // HandleEvents() then waits for the next event
        const bool isFirstSceneLoading = Camera::GetAll().empty();
        world.Step();
        UpdateTextInput();
        if (isFirstSceneLoading) continue;   // there is nothing to show, so run the next frame at once
        if (isPainted) SDL_GL_SwapWindow(window);
        if (!icon.empty()) ShowIcon();   // after the first frame, so that reading the icon doesn't delay it
        WaitForNextFrame(frameStart);
    }
    world.drawPhase.Remove(drawing);
}

// Handles everything that has happened since the last frame, for example touches. While the game is paused, because its window is
// minimized, this waits until something happens.
void Window::HandleEvents() {
    SDL_Event event;
    if (isPaused && SDL_WaitEvent(&event)) Handle(event);
    while (SDL_PollEvent(&event)) Handle(event);
}

// Waits until it is time for the next frame. The game must not run faster than 60 frames per second, because parts of it count
// frames. The display can't ensure that: it may be faster, or not wait for complete pictures (VSync).
void Window::WaitForNextFrame(double frameStart) const {
    constexpr double delayError = 0.0005;   // SDL_Delay() often takes a little longer than it is told
    const double length = isInBackground ? backgroundFrameLength : frameLength;
    const double secondsLeft = length - delayError - (Clock::GetRealtime() - frameStart);
    if (secondsLeft > 0) SDL_Delay(static_cast<Uint32>(secondsLeft * 1000));
}

// Called in each frame. While a text field is selected, tells the system that the player can type, and where the field is. If they
// type Japanese, for example, the system shows suggestions beside the field.
void Window::UpdateTextInput() {
    const auto field = InputField::GetSelected();
    const auto canvas = field ? field->GetComponentInParent<Canvas>() : nullptr;   // the user interface that contains the field
    const bool isTyping = SDL_IsTextInputActive() == SDL_TRUE;
    if (!canvas && isTyping) SDL_StopTextInput();
    if (!canvas) return;

    const Rect area = GetAreaInWindow(field->GetTransform(), canvas->GetRoot()->GetTransform());
    if (fieldArea != area) {   // otherwise, the system knows it already
        fieldArea = area;
        const SDL_Rect pixels = {static_cast<int>(area.min.x), static_cast<int>(area.min.y), static_cast<int>(area.size.x),
                                 static_cast<int>(area.size.y)};
        SDL_SetTextInputRect(&pixels);
    }
    if (!isTyping) SDL_StartTextInput();   // opens the keyboard of a phone, which needs to know which area it mustn't cover
}

// Returns where an object is in the window, in pixels from the upper left corner. `screen` is the root of the user interface, which
// fills the window.
Rect Window::GetAreaInWindow(const Transform& object, const Transform& screen) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    const auto toWindow = [&](Vector2 corner) {
        const Vector3 onScreen = screen.InverseTransformPoint(object.TransformPoint(Vector3(corner, 0)));
        return (Vector2(onScreen) - screen.GetRect().min) / screen.GetSize() * Vector2(width, height);
    };
    const Vector2 lowerLeft = toWindow(object.GetRect().min), upperRight = toWindow(object.GetRect().GetMax());
    return {{lowerLeft.x, static_cast<float>(height) - upperRight.y}, upperRight - lowerLeft};
}

// Called for everything that happens in the system, for example when the player touches the screen or presses a key. Passes it on
// to the part of the game that needs it.
void Window::Handle(const SDL_Event& event) {
    lastEventAt = Clock::GetRealtime();
    switch (event.type) {
        case SDL_QUIT: World::Get().Quit(); break;   // the system may be shutting down, so don't ask the player
        case SDL_WINDOWEVENT: HandleWindow(event.window.event); break;
        case SDL_APP_LOWMEMORY:
            World::Get().ReportLowMemory();
            Texture::DropUnseen();
            break;

        case SDL_KEYDOWN: HandleKey(event.key.keysym.sym, event.key.keysym.mod); break;
        case SDL_TEXTINPUT: Input::Type(event.text.text); break;

        case SDL_MOUSEBUTTONDOWN:
            if (event.button.button == SDL_BUTTON_LEFT) Input::Press(FromWindow(event.button.x, event.button.y));
            break;
        case SDL_MOUSEMOTION:
            if (event.motion.state & SDL_BUTTON_LMASK) Input::Move(FromWindow(event.motion.x, event.motion.y));
            break;
        case SDL_MOUSEBUTTONUP:
            if (event.button.button == SDL_BUTTON_LEFT) Input::Release(FromWindow(event.button.x, event.button.y));
            break;
        case SDL_MOUSEWHEEL: {
            const Vector2 notches = {event.wheel.preciseX, event.wheel.preciseY};
            Input::Scroll(FromWindow(event.wheel.mouseX, event.wheel.mouseY), notches);
            break;
        }

        case SDL_FINGERDOWN: Input::Press(GetPosition(event.tfinger), GetTouch(event.tfinger.fingerId)); break;
        case SDL_FINGERMOTION: Input::Move(GetPosition(event.tfinger), GetTouch(event.tfinger.fingerId)); break;
        case SDL_FINGERUP: {
            const int touch = GetTouch(event.tfinger.fingerId);
            Input::Release(GetPosition(event.tfinger), touch);
            fingers[touch] = noFinger;   // the next finger can get this number
            break;
        }
        default: break;
    }
}

// Converts a position of the mouse for the game. The system counts from the upper left corner of the window, and not always in
// pixels. The game counts pixels from the lower left corner.
Vector2 Window::FromWindow(int x, int y) const {
    int width = 1, height = 1;
    SDL_GetWindowSize(window, &width, &height);
    return Vector2(static_cast<float>(x) / width, 1 - static_cast<float>(y) / height) * Screen::GetSize();
}

// Returns the number of a touch: 0 for the first finger, 1 for the second, and so on. SDL's own numbers can be anything. When a
// finger was lifted, its number is free again.
int Window::GetTouch(std::int64_t finger) {
    auto found = std::ranges::find(fingers, finger);
    if (found == fingers.end()) found = std::ranges::find(fingers, noFinger);
    if (found == fingers.end()) found = fingers.insert(fingers.end(), noFinger);
    *found = finger;
    return static_cast<int>(found - fingers.begin());
}

// Called when the player has changed the game's window, for example its size, or when they begin to use another window.
void Window::HandleWindow(int change) {
    World& world = World::Get();
    const auto setPaused = [&](bool pauses) {   // the game pauses while the window is minimized
        if (isPaused == pauses) return;
        isPaused = pauses;
        world.SetPaused(pauses);
        Audio::SetPaused(pauses);
    };
    switch (change) {
        case SDL_WINDOWEVENT_SIZE_CHANGED: UpdateScreenSize(); break;
        case SDL_WINDOWEVENT_FOCUS_GAINED:
            isInBackground = false;
            world.SetFocus(true);
            break;
        case SDL_WINDOWEVENT_FOCUS_LOST:
            Input::Cancel();   // ends all touches, because the game may not notice when the player lifts the finger
            isInBackground = true;
            world.SetFocus(false);
            break;
        case SDL_WINDOWEVENT_CLOSE:
            if (!asksBeforeClosing || !asksBeforeClosing()) world.Quit();
            else if (isPaused) SDL_RestoreWindow(window);   // show the window, so that the player can answer the question
            break;
        case SDL_WINDOWEVENT_MINIMIZED: setPaused(true); break;
        case SDL_WINDOWEVENT_RESTORED: setPaused(false); break;
        default: break;
    }
}

// Escape goes back, for example to close a popup. All other keys are for the selected text field.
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
