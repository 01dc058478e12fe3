#include "engine/graphics/Renderer.h"

#include "engine/core/Barrier.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"

namespace Engine {

namespace {

// From the view back to a plane in it.
glm::mat3 InvertFlat(const Affine& toView) {
    return glm::inverse(glm::mat3(Vector3(Vector2(toView.linear[0]), 0), Vector3(Vector2(toView.linear[1]), 0),
                                  Vector3(Vector2(toView.shift), 1)));
}

}  // namespace

std::vector<Batch> Renderer::batches;
std::vector<Batch::Clip> Renderer::clips;
KeptPicture& Renderer::kept = *new KeptPicture;   // its texture may not outlive the window

bool Renderer::Draw(Texture* screen, Painting painting) {
    Texture::BeginFrame();
    Renderer renderer;
    bool isPainted = false;
    renderer.GatherAll([&](Texture* target, Vector2 size) {
        isPainted = renderer.Paint(target ? target : screen, size, target ? std::min(painting, Painting::Visible) : painting);
        if (target) target->MarkWritten();
    });
    return isPainted;
}

int Renderer::Prepare() {
    Renderer renderer;
    int calls = 0;
    renderer.GatherAll([&](Texture*, Vector2) {
        for (Batch& batch : std::span(batches).first(renderer.batchCount)) {
            batch.Finish();
            calls += static_cast<int>(batch.calls.size());
        }
    });
    return calls;
}

// Pictures for others to show come before the screen that shows them. A camera that clears the screen hides all that
// those before it drew.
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

void Renderer::Gather(const Camera& camera, Vector2 size) {
    const DisplayList& list = DisplayList::Refresh();
    const Affine view = camera.GetView();
    const Batch::Clip frame = GetFrame(camera.rect);
    FindClips(list, view, frame);
    Batch* batch = &AddBatch(view, size);
    for (const DisplayList::Item& item : list.GetItems()) {
        Graphic& graphic = *item.graphic;
        if (item.alpha <= 0 || !(camera.layers >> graphic.GetObject().GetLayer() & 1)) continue;
        const float distance = (view * graphic.GetTransform().GetPosition()).z;
        if (distance < camera.nearClipPlane || distance > camera.farClipPlane) continue;
        const float alpha = graphic.GetAlpha() * item.alpha;
        if (alpha <= 0) continue;
        batch->BeginGraphic(&graphic, graphicCount++, graphic.GetTransform().GetToWorld(),
                            graphic.GetColor().WithAlpha(alpha), graphic.GetMaterial().get(),
                            item.mask >= 0 ? &clips[item.mask] : frame.lines.empty() ? nullptr : &frame, item.drifts);
        Guard([&] { graphic.Draw(*batch); }, "in Draw");
        if (batch->IsFull()) batch = &AddBatch(view, size);
    }
}

Batch& Renderer::AddBatch(const Affine& view, Vector2 size) {
    if (batchCount == static_cast<int>(batches.size())) batches.emplace_back();
    Batch& batch = batches[batchCount++];
    batch.Begin(view, size);
    return batch;
}

bool Renderer::Paint(Texture* target, Vector2 size, Painting painting) {
    Gpu& gpu = Gpu::Get();
    const bool comparesFrames = painting >= Painting::Changed;
    const bool isKept = comparesFrames && kept.Compare(std::span(batches).first(batchCount), background, size);
    if (comparesFrames) LoadHidden();
    if (isKept && painting == Painting::Needed && kept.TryToStay()) return false;
    if (isKept) {
        if (!kept.GetAreas().empty()) {
            gpu.SetTarget(&kept.GetPicture(), size);
            gpu.ClearOnly(kept.GetAreas(), background);
            PaintBatches(painting);
        }
        kept.Keep(batches, batchCount);
        gpu.SetTarget(target, size);
        gpu.Clear(Color::Black());   // phones needn't fetch what was there
        gpu.Copy(kept.GetPicture());
        return true;
    }
    gpu.SetTarget(target, size);
    gpu.Clear(background);
    PaintBatches(painting);
    if (comparesFrames) kept.Keep(batches, batchCount);
    return true;
}

// It may be seen in a moment, as when a curtain opens before it.
void Renderer::LoadHidden() const {
    for (const Batch& batch : std::span(batches).first(batchCount)) {
        for (const Batch::Run& run : batch.runs) {
            if (!run.isWanted) run.state.texture->LoadAhead();
        }
    }
}

void Renderer::PaintBatches(Painting painting) {
    static bool isFirst = true;   // the program's first picture doesn't wait for another shader
    const auto shown = std::span(batches).first(batchCount);
    if (shown.empty()) return;
    if (!std::exchange(isFirst, false) && painting != Painting::All) Gpu::Get().HideBehind(shown);
    for (Batch& batch : shown) {
        batch.Finish();
        Gpu::Get().Draw(batch);
    }
}

// What a camera draws stays within its share of the target.
Batch::Clip Renderer::GetFrame(Rect share) {
    Batch::Clip frame;
    if (share == Batch::whole) return frame;
    const Vector2 min = share.min * 2.0f - 1.0f, max = share.GetMax() * 2.0f - 1.0f;
    frame.lines = {{1, 0, -min.x}, {-1, 0, max.x}, {0, 1, -min.y}, {0, -1, max.y}};
    return frame;
}

// Each mask leaves over what lies on the inner side of its four edges, and of those around it.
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
        const glm::mat3 toShare(Vector3(1 / rect.size.x, 0, 0), Vector3(0, 1 / rect.size.y, 0),
                                Vector3(-rect.min / rect.size, 1));
        const glm::mat3 fromView = toShare * InvertFlat(view * mask.GetTransform().GetToWorld());
        for (const Vector3 edge : {Vector3(1, 0, 0), Vector3(-1, 0, 1), Vector3(0, 1, 0), Vector3(0, -1, 1)}) {
            clip.lines.push_back(edge * fromView);   // a line maps by the transposed matrix
        }
        if (const Sprite* shape = mask.GetShape()) {
            clip.shape = shape;
            clip.toShape = glm::mat3x2(fromView);
        }
    }
}

}  // namespace Engine
