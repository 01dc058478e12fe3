#include "engine/graphics/Renderer.h"

#include "engine/core/Barrier.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"

namespace Engine {

namespace {

// Inverts a transformation from an object to the view. The result maps points of the view to the plane of the object.
glm::mat3 InvertFlat(const Affine& toView) {
    return glm::inverse(glm::mat3(Vector3(Vector2(toView.linear[0]), 0), Vector3(Vector2(toView.linear[1]), 0),
                                  Vector3(Vector2(toView.shift), 1)));
}

}  // namespace

std::vector<Batch> Renderer::batches;
std::vector<Batch::Clip> Renderer::clips;
FrameCache& Renderer::frameCache = *new FrameCache;   // never deleted, because its texture can't be deleted after the window

// Draws a frame: first the textures into which cameras draw, and then the screen. Returns false if the screen still shows the right
// picture, so that the window needn't be updated.
bool Renderer::Draw(Texture* screen, Painting painting) {
    Texture::BeginFrame();
    Renderer renderer;
    bool isPainted = false;
    // ChangedAreas and SaveEnergy compare the screen with its last frame. Textures aren't compared, so they are drawn completely.
    const Painting paintingOfTextures = painting == Painting::IncludingHidden ? painting : Painting::Visible;
    renderer.GatherAll([&](Texture* target, Vector2 size) {
        if (target) {
            renderer.Paint(target, size, paintingOfTextures);
            target->MarkWritten();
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

// Collects what all cameras see, and calls `paint` for each target. Cameras that draw into textures come first, because the screen
// may show these textures. The screen comes last, with null as its target. If a camera clears the screen, everything from earlier
// cameras is discarded.
void Renderer::GatherAll(const std::function<void(Texture* target, Vector2 size)>& paint) {
    const auto begin = [this](Color color) {
        background = color;
        batchCount = graphicCount = 0;
    };
    for (const Camera* camera : Camera::GetAll()) {
        if (!camera->target) continue;
        begin(camera->background);
        Gather(*camera, camera->target->GetSize());
        paint(camera->target.get(), camera->target->GetSize());
    }
    begin(Color::Black());
    for (const Camera* camera : Camera::GetAll()) {
        if (camera->target) continue;
        if (camera->clears) begin(camera->background);
        Gather(*camera, Screen::GetSize());
    }
    paint(nullptr, Screen::GetSize());
}

// Collects everything that a camera sees, from back to front. `size` is the size of its target in pixels. Decoration that moves all
// the time is marked, because the screen is drawn less often if nothing else has changed.
void Renderer::Gather(const Camera& camera, Vector2 size) {
    const DisplayList& list = DisplayList::Refresh();
    const Affine view = camera.GetView();
    const Batch::Clip frame = GetFrame(camera.rect);
    FindClips(list, view, frame);
    const Batch::Clip* const clipAtFrame = frame.lines.empty() ? nullptr : &frame;
    Batch* batch = &AddBatch(view, size);
    for (const DisplayList::Item& item : list.GetItems()) {
        Graphic& graphic = *item.graphic;
        if (item.alpha <= 0) continue;
        const bool isInLayers = (camera.layers >> graphic.GetObject().GetLayer()) & 1;
        if (!isInLayers) continue;
        const float distance = (view * graphic.GetTransform().GetPosition()).z;
        if (distance < camera.nearClipPlane || distance > camera.farClipPlane) continue;
        const float alpha = graphic.GetAlpha() * item.alpha;
        if (alpha <= 0) continue;
        const Batch::Clip* clip = item.mask >= 0 ? &clips[item.mask] : clipAtFrame;   // masks also clip at the frame
        batch->BeginGraphic(&graphic, graphicCount++, graphic.GetTransform().GetToWorld(),
                            graphic.GetColor().WithAlpha(alpha), graphic.GetMaterial().get(), clip, item.isMovingDecoration);
        Guard([&] { graphic.Draw(*batch); }, "in Draw");
        if (batch->IsFull()) batch = &AddBatch(view, size);   // for the remaining graphics
    }
}

// Returns an empty batch. Batches of earlier frames are used again, to reuse their memory.
Batch& Renderer::AddBatch(const Affine& view, Vector2 size) {
    if (batchCount == static_cast<int>(batches.size())) batches.emplace_back();
    Batch& batch = batches[batchCount++];
    batch.Begin(view, size);
    return batch;
}

// Draws the collected graphics to a texture, or to the window if `target` is null. Returns false if the target can keep showing the
// last frame, so that nothing was drawn.
bool Renderer::Paint(Texture* target, Vector2 size, Painting painting) {
    const bool comparesFrames = painting == Painting::ChangedAreas || painting == Painting::SaveEnergy;
    if (!comparesFrames) {
        PaintAll(target, size, painting);
        return true;
    }
    const bool hasChangedLittle = frameCache.Compare(std::span(batches).first(batchCount), background, size);
    PreloadHiddenTextures();   // Compare() has found the hidden graphics, which aren't drawn, but may soon be visible
    if (!hasChangedLittle) {
        PaintAll(target, size, painting);
        frameCache.Keep(batches, batchCount);
        return true;
    }
    // The last frame can stay if nothing has changed, or only decoration, such as lanterns in the wind.
    if (painting == Painting::SaveEnergy && frameCache.TryToReuseFrame()) return false;
    PaintChanges(target, size, painting);
    return true;
}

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
    frameCache.Keep(batches, batchCount);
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

// Finds the visible area of each mask. It is limited by the mask's four edges, and by the masks above it in the tree.
void Renderer::FindClips(const DisplayList& list, const Affine& view, const Batch::Clip& frame) {
    const auto& masks = list.GetMasks();
    if (clips.size() < masks.size()) clips.resize(masks.size());
    for (std::size_t i = 0; i < masks.size(); ++i) {
        const Mask& mask = *masks[i].mask;
        Batch::Clip& clip = clips[i];
        if (masks[i].outer >= 0) {
            clip = clips[masks[i].outer];
        } else {
            clip = frame;
        }
        const Rect rect = mask.GetTransform().GetRect();
        // Transforms positions in the mask's rectangle to shares of its size, from 0 to 1.
        const glm::mat3 toShare(Vector3(1 / rect.size.x, 0, 0), Vector3(0, 1 / rect.size.y, 0),
                                Vector3(-rect.min / rect.size, 1));
        // Transforms positions on the screen to shares of the mask's size.
        const glm::mat3 fromView = toShare * InvertFlat(view * mask.GetTransform().GetToWorld());
        // The left, right, lower and upper edge of the mask. An edge (a, b, c) hides all points with a * x + b * y + c < 0.
        for (const Vector3 edge : {Vector3(1, 0, 0), Vector3(-1, 0, 1), Vector3(0, 1, 0), Vector3(0, -1, 1)}) {
            clip.lines.push_back(edge * fromView);   // the same edge, but for positions on the screen
        }
        if (const Sprite* shape = mask.GetShape()) {   // replaces the shape of an outer mask, because only one shape can be drawn
            clip.shape = shape;
            clip.toShape = glm::mat3x2(fromView);
        }
    }
}

}  // namespace Engine
