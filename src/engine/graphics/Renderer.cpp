#include "engine/graphics/Renderer.h"

#include "engine/core/Barrier.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/Gpu.h"
#include "engine/graphics/Image.h"
#include "engine/graphics/Screen.h"
#include "engine/graphics/Texture.h"

namespace Engine {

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
        Gpu::Get().SetTarget(screen, Screen::GetSize());
        Gpu::Get().Clear(Color::Black());
    }
    // Pictures for others to show come before the screen that shows them.
    for (const bool isForScreen : {false, true}) {
        for (const Camera* camera : Camera::GetAll()) {
            if (!camera->target == isForScreen) Draw(*camera);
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
    FindClips(list, camera);
    const Affine view = camera.GetView();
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

// Each mask keeps what lies on the inner side of its four edges, and of those around it.
void Renderer::FindClips(const DisplayList& list, const Camera& camera) {
    const auto& masks = list.GetMasks();
    if (clips.size() < masks.size()) clips.resize(masks.size());
    for (std::size_t i = 0; i < masks.size(); ++i) {
        Batch::Clip& clip = clips[i];
        const Transform& transform = masks[i].mask->GetTransform();
        const Rect rect = transform.GetRect();
        const Affine toView = camera.GetView() * transform.GetToWorld();
        const glm::mat3 flat(Vector3(Vector2(toView.linear[0]), 0), Vector3(Vector2(toView.linear[1]), 0),
                             Vector3(Vector2(toView.shift), 1));

        clip.lines.clear();
        clip.shape = masks[i].mask->GetShape();
        if (masks[i].outer >= 0) {
            const Batch::Clip& outer = clips[masks[i].outer];
            clip.lines = outer.lines;
            if (!clip.shape) {
                clip.shape = outer.shape;
                clip.toShape = outer.toShape;
            }
        }
        // A line of the plane maps by the transposed inverse.
        const bool isFlat = std::abs(glm::determinant(flat)) < 1e-12f;
        const glm::mat3 toMask = isFlat ? glm::mat3(0) : glm::inverse(flat);
        const Vector2 min = rect.min, max = rect.GetMax();
        for (const Vector3 edge :
             {Vector3(1, 0, -min.x), Vector3(-1, 0, max.x), Vector3(0, 1, -min.y), Vector3(0, -1, max.y)}) {
            clip.lines.push_back(isFlat ? Vector3(0, 0, -1) : edge * toMask);
        }
        if (masks[i].mask->GetShape()) {
            const glm::mat3 toShare(Vector3(1 / rect.size.x, 0, 0), Vector3(0, 1 / rect.size.y, 0),
                                    Vector3(-min / rect.size, 1));
            clip.toShape = glm::mat3x2(toShare * toMask);
        }
    }
}

}  // namespace Engine
