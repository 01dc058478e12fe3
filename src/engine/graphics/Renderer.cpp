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

Batch Renderer::batch;
std::vector<Batch::Clip> Renderer::clips;

void Renderer::Draw(Texture* screen) { Renderer(screen, true).DrawAll(); }

int Renderer::Prepare() {
    Renderer renderer(nullptr, false);
    renderer.DrawAll();
    return renderer.calls;
}

void Renderer::DrawAll() {
    if (isDrawing) {
        Texture::BeginFrame();
        Gpu::Get().SetTarget(screen, Screen::GetSize());
        Gpu::Get().Clear(Color::Black());
    }
    // Pictures for others to show come before the screen that shows them.
    for (const bool hasTarget : {true, false}) {
        for (const Camera* camera : Camera::GetAll()) {
            if ((camera->target != nullptr) == hasTarget) Draw(*camera);
        }
    }
}

void Renderer::Draw(const Camera& camera) {
    const Vector2 size = camera.target ? camera.target->GetSize() : Screen::GetSize();
    if (isDrawing) {
        Gpu::Get().SetTarget(camera.target ? camera.target.get() : screen, size);
        if (camera.target || camera.clears) Gpu::Get().Clear(camera.background);
    }
    const DisplayList& list = DisplayList::Refresh();
    const Affine view = camera.GetView();
    FindClips(list, view);
    batch.Begin(view, size);
    for (const DisplayList::Item& item : list.GetItems()) {
        Graphic& graphic = *item.graphic;
        if (item.alpha <= 0 || !(camera.layers >> graphic.GetObject().GetLayer() & 1)) continue;
        if (const float alpha = graphic.GetAlpha() * item.alpha; alpha > 0) {
            batch.BeginGraphic(graphic.GetTransform().GetToWorld(), graphic.GetColor().WithAlpha(alpha),
                               graphic.GetMaterial().get(), item.mask < 0 ? nullptr : &clips[item.mask]);
            Guard([&] { graphic.Draw(batch); }, "in Draw");
        }
        if (batch.IsFull()) {
            Submit();
            batch.Begin(view, size);
        }
    }
    Submit();
}

void Renderer::Submit() {
    batch.Finish();
    calls += static_cast<int>(batch.calls.size());
    if (isDrawing) Gpu::Get().Draw(batch);
}

// Each mask leaves over what lies on the inner side of its four edges, and of those around it.
void Renderer::FindClips(const DisplayList& list, const Affine& view) {
    const auto& masks = list.GetMasks();
    if (clips.size() < masks.size()) clips.resize(masks.size());
    for (std::size_t i = 0; i < masks.size(); ++i) {
        const Mask& mask = *masks[i].mask;
        Batch::Clip& clip = clips[i];
        if (masks[i].outer >= 0) {
            clip = clips[masks[i].outer];
        } else {
            clip.lines.clear();
            clip.shape = nullptr;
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
