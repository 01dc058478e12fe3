#include "engine/graphics/Renderer.h"

#include "engine/core/Barrier.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"

namespace Engine {

namespace {

// An object can be rotated on the screen, but it is flat. Returns a transformation from points of the screen to the plane of the
// object. `toView` is the opposite transformation.
glm::mat3 InvertFlat(const Affine& toView) {
    return glm::inverse(glm::mat3(Vector3(Vector2(toView.linear[0]), 0), Vector3(Vector2(toView.linear[1]), 0),
                                  Vector3(Vector2(toView.shift), 1)));
}

// Returns a transformation from points of the screen to the rectangle of a mask. In this rectangle, both axes go from 0 to 1.
glm::mat3 GetTransformationToMask(const Mask& mask, const Affine& view) {
    const Affine unitsToScreen = view * mask.GetTransform().GetToWorld();   // from the mask's own units
    const glm::mat3 screenToUnits = InvertFlat(unitsToScreen);
    const Rect rect = mask.GetTransform().GetRect();
    const glm::mat3 unitsToShares(Vector3(1 / rect.size.x, 0, 0), Vector3(0, 1 / rect.size.y, 0),
                                  Vector3(-rect.min / rect.size, 1));
    return unitsToShares * screenToUnits;
}

// Returns true if a camera shows this graphic: it belongs to a layer that the camera sees, and is neither too near nor too far
// away.
bool IsShownBy(const Camera& camera, const Affine& view, const Graphic& graphic) {
    const bool isInLayers = (camera.layers >> graphic.GetObject().GetLayer()) & 1;
    if (!isInLayers) return false;
    const float distance = (view * graphic.GetTransform().GetPosition()).z;
    const bool isTooNearOrFar = distance < camera.nearClipPlane || distance > camera.farClipPlane;
    return !isTooNearOrFar;
}

}  // namespace

std::vector<Batch> Renderer::batches;
std::vector<Batch::Clip> Renderer::clips;
FrameCache& Renderer::frameCache = *new FrameCache;   // never deleted, because its texture can't be deleted after the window

// Draws a frame: first the textures into which cameras draw, and then the screen, which may show these textures. `screen` is null
// for the window, or a texture for a screenshot. Returns false if the screen still shows the right picture.
bool Renderer::Draw(Texture* screen, Painting painting) {
    Texture::BeginFrame();
    Renderer renderer;
    bool isPainted = false;
    // `painting` can say that only the changes since the last frame are drawn. This is only possible for the screen, so textures
    // are always drawn completely. IncludingHidden is for tests, and also draws what is hidden behind something else.
    const Painting paintingOfTextures = painting == Painting::IncludingHidden ? painting : Painting::Visible;
    renderer.GatherAll([&](Texture* target, Vector2 size) {
        if (target) {
            renderer.Paint(target, size, paintingOfTextures);
            target->MarkWritten();   // so that the parts of the screen that show this texture are also drawn again
        } else {
            isPainted = renderer.Paint(screen, size, painting);
        }
    });
    return isPainted;
}

// Prepares a frame, but draws nothing. Tests and benchmarks use this. Returns how many draw calls the frame would need, for the
// screen and for all textures into which cameras draw.
int Renderer::Prepare() {
    Renderer renderer;
    int calls = 0;
    renderer.GatherAll([&](Texture* /*target*/, Vector2 /*size*/) {
        for (Batch& batch : std::span(batches).first(renderer.batchCount)) {
            batch.Finish();
            calls += static_cast<int>(batch.calls.size());
        }
    });
    return calls;
}

// Collects what all cameras see. Most cameras draw to the screen, but some draw into textures. Calls `paint` for each of these
// textures, and then for the screen, with null as its target. The screen comes last, because it may show the textures.
void Renderer::GatherAll(const std::function<void(Texture* target, Vector2 size)>& paint) {
    const auto startAgain = [this](Color color) {   // forgets everything that was collected
        background = color;
        batchCount = graphicCount = 0;   // `batches` isn't cleared, so that its memory can be used again
    };
    for (const Camera* camera : Camera::GetAll()) {
        if (!camera->target) continue;
        startAgain(camera->background);
        Gather(*camera, camera->target->GetSize());
        paint(camera->target.get(), camera->target->GetSize());
    }
    startAgain(Color::Black());
    for (const Camera* camera : Camera::GetAll()) {
        if (camera->target) continue;
        if (camera->clears) startAgain(camera->background);   // the camera covers what earlier cameras have drawn
        Gather(*camera, Screen::GetSize());
    }
    paint(nullptr, Screen::GetSize());
}

// Collects everything that a camera sees, from back to front, so that the graphics card can draw it with a few calls. `size` is the
// size of the screen, or of the texture into which the camera draws, in pixels.
void Renderer::Gather(const Camera& camera, Vector2 size) {
    const DisplayList& list = DisplayList::Refresh();   // all graphics, such as pictures and texts
    const Affine view = camera.GetView();
    const Batch::Clip frame = GetFrame(camera.rect);   // some cameras only draw to a part of the screen
    const Batch::Clip* const clipAtFrame = frame.lines.empty() ? nullptr : &frame;
    FindClips(list, view, frame);
    Batch* batch = &AddBatch(view, size);
    for (const DisplayList::Item& item : list.GetItems()) {
        Graphic& graphic = *item.graphic;
        if (item.alpha <= 0 || !IsShownBy(camera, view, graphic)) continue;
        const float alpha = graphic.GetAlpha() * item.alpha;   // `item.alpha` is the opacity of the CanvasGroups above
        if (alpha <= 0) continue;
        // Everything outside of this area is cut off. Masks are already limited to the frame of the camera.
        const Batch::Clip* clip = item.mask >= 0 ? &clips[item.mask] : clipAtFrame;
        batch->BeginGraphic(&graphic, graphicCount++, graphic.GetTransform().GetToWorld(),
                            graphic.GetColor().WithAlpha(alpha), graphic.GetMaterial().get(), clip, item.isMovingDecoration);
        Guard([&] { graphic.Draw(*batch); }, "in Draw");   // an error in one graphic doesn't stop the others
        if (batch->IsFull()) batch = &AddBatch(view, size);
    }
}

// Returns an empty batch. Batches of earlier frames are used again, to reuse their memory.
Batch& Renderer::AddBatch(const Affine& view, Vector2 size) {
    if (batchCount == static_cast<int>(batches.size())) batches.emplace_back();
    Batch& batch = batches[batchCount++];
    batch.Begin(view, size);
    return batch;
}

// Draws the graphics that were collected to a texture, or to the window if `target` is null. `painting` can say that only the
// changes since the last frame are drawn. Returns false if nothing was drawn, because the last frame still looks right.
bool Renderer::Paint(Texture* target, Vector2 size, Painting painting) {
    const bool drawsOnlyChanges = painting == Painting::ChangedAreas || painting == Painting::SaveEnergy;
    if (!drawsOnlyChanges) {
        PaintAll(target, size, painting);
        return true;
    }
    const bool hasChangedLittle = frameCache.Compare(std::span(batches).first(batchCount), background, size);
    // Compare() has also found graphics that are hidden behind others. They aren't drawn, but may soon be visible.
    PreloadHiddenTextures();
    if (!hasChangedLittle) {   // it is faster to draw everything
        PaintAll(target, size, painting);
        frameCache.Keep(batches, batchCount);   // the next frame is compared with this one
        return true;
    }
    // To save energy, this skips frames in which nothing has changed. If only decoration moves, such as lanterns in the wind, it
    // skips every second frame.
    const bool isSkipped = painting == Painting::SaveEnergy && frameCache.TryToReuseFrame();
    if (isSkipped) return false;
    PaintChanges(target, size, painting);
    return true;
}

// Clears the target, and draws all graphics that were collected for it. `painting` only decides whether that includes graphics that
// are hidden behind others.
void Renderer::PaintAll(Texture* target, Vector2 size, Painting painting) {
    Gpu& gpu = Gpu::Get();
    gpu.SetTarget(target, size);
    gpu.Clear(background);
    PaintBatches(painting);
}

// `frameCache` has a picture of the last frame. Draws only the changed areas into that picture, and then copies it to the target.
void Renderer::PaintChanges(Texture* target, Vector2 size, Painting painting) {
    Gpu& gpu = Gpu::Get();
    if (!frameCache.GetAreas().empty()) {
        gpu.SetTarget(&frameCache.GetPicture(), size);
        gpu.ClearAndLimitTo(frameCache.GetAreas(), background);
        PaintBatches(painting);
    }
    frameCache.Keep(batches, batchCount);   // the next frame is compared with this one
    gpu.SetTarget(target, size);
    gpu.Clear(Color::Black());   // phones draw faster if they don't have to load the old contents of the target
    gpu.Copy(frameCache.GetPicture());
}

// Starts to load the textures of graphics that this frame doesn't draw (`mustBeDrawn` is false). Hidden ones may soon be visible,
// for example when a curtain opens.
void Renderer::PreloadHiddenTextures() const {
    for (const Batch& batch : std::span(batches).first(batchCount)) {
        for (const Batch::Run& run : batch.runs) {
            if (!run.mustBeDrawn) run.state.texture->Preload();   // does nothing if the texture is already loaded
        }
    }
}

// Sends the collected graphics to the graphics card. Usually skips what is hidden behind opaque areas.
void Renderer::PaintBatches(Painting painting) {
    static bool isFirst = true;   // draws the first frame without HideBehind(), which would have to compile another shader
    const auto shown = std::span(batches).first(batchCount);
    if (shown.empty()) return;
    if (!isFirst && painting != Painting::IncludingHidden) Gpu::Get().HideBehind(shown);
    isFirst = false;
    for (Batch& batch : shown) {
        batch.Finish();
        Gpu::Get().Draw(batch);
    }
}

// Returns the four edges of the part of the target in which a camera draws. Everything outside is clipped. The result is empty if
// the camera draws to the whole target.
Batch::Clip Renderer::GetFrame(Rect share) {
    Batch::Clip frame;
    if (share == Batch::whole) return frame;
    const Vector2 min = share.min * 2.0f - 1.0f, max = share.GetMax() * 2.0f - 1.0f;
    // A line (a, b, c) hides all points with a * x + b * y + c < 0.
    frame.lines = {{1, 0, -min.x}, {-1, 0, max.x}, {0, 1, -min.y}, {0, -1, max.y}};
    return frame;
}

// Masks hide parts of the graphics below them in the tree. Finds out for each mask which area of the screen stays visible: what is
// inside its own rectangle, and inside of all masks above it. `frame` is the part of the screen to which the camera draws.
void Renderer::FindClips(const DisplayList& list, const Affine& view, const Batch::Clip& frame) {
    const auto& masks = list.GetMasks();   // outer masks come first
    if (clips.size() < masks.size()) clips.resize(masks.size());
    for (std::size_t i = 0; i < masks.size(); ++i) {
        const Mask& mask = *masks[i].mask;
        Batch::Clip& clip = clips[i];
        const bool hasOuterMask = masks[i].outer >= 0;
        const Batch::Clip& outerClip = hasOuterMask ? clips[masks[i].outer] : frame;
        clip = outerClip;

        // A line (a, b, c) hides all points with a * x + b * y + c < 0. These are the left, right, lower and upper edge of the
        // mask. Inside of the mask, x and y go from 0 to 1. Multiplied by `toMask`, the lines hide the same points in coordinates
        // of the screen.
        const glm::mat3 toMask = GetTransformationToMask(mask, view);
        for (const Vector3 edge : {Vector3(1, 0, 0), Vector3(-1, 0, 1), Vector3(0, 1, 0), Vector3(0, -1, 1)}) {
            clip.lines.push_back(edge * toMask);
        }
        // A mask can also have the shape of a picture. It replaces the shape of an outer mask, because only one shape can be drawn.
        if (const Sprite* shape = mask.GetShape()) {
            clip.shape = shape;
            clip.toShape = glm::mat3x2(toMask);
        }
    }
}

}  // namespace Engine
