#include "engine/graphics/Texture.h"

#include <GLES2/gl2.h>
#include <zstd.h>

#include "engine/core/Log.h"
#include "engine/graphics/Gpu.h"
#include "engine/platform/Resources.h"

namespace Engine {

Texture::~Texture() {
    if (!id || !Gpu::IsOpen()) return;
    glDeleteTextures(1, &id);
    if (frameBuffer) glDeleteFramebuffers(1, &frameBuffer);
}

void Texture::Write(int x, int y, int partWidth, int partHeight, std::vector<std::uint8_t> pixels) {
    waiting.push_back({x, y, partWidth, partHeight, std::move(pixels)});
}

unsigned Texture::GetId() {
    if (id && waiting.empty()) return id;
    if (!id) {
        glGenTextures(1, &id);
        glBindTexture(GL_TEXTURE_2D, id);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_S, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_WRAP_T, GL_CLAMP_TO_EDGE);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MAG_FILTER, GL_LINEAR);
        glTexParameteri(GL_TEXTURE_2D, GL_TEXTURE_MIN_FILTER, file.empty() ? GL_LINEAR : GL_LINEAR_MIPMAP_NEAREST);
        Load();
    }
    glBindTexture(GL_TEXTURE_2D, id);
    for (const Part& part : waiting) {
        glTexSubImage2D(GL_TEXTURE_2D, 0, part.x, part.y, part.width, part.height, GL_RGBA, GL_UNSIGNED_BYTE,
                        part.pixels.data());
    }
    waiting.clear();
    return id;
}

// The file holds the picture and its halved copies down to a single pixel, compressed as one.
void Texture::Load() {
    if (file.empty()) {
        glTexImage2D(GL_TEXTURE_2D, 0, GL_RGBA, width, height, 0, GL_RGBA, GL_UNSIGNED_BYTE, nullptr);
        return;
    }
    std::size_t size = 0;
    for (int w = width, h = height;; w = std::max(w / 2, 1), h = std::max(h / 2, 1)) {
        size += 4 * std::size_t(w) * h;
        if (w == 1 && h == 1) break;
    }
    const std::string packed = Resources::ReadText(file).value_or("");
    const auto pixels = std::make_unique_for_overwrite<std::uint8_t[]>(size);
    if (ZSTD_decompress(pixels.get(), size, packed.data(), packed.size()) != size) {
        Log::Error("{} is damaged", file);
        std::fill_n(pixels.get(), size, 0);
    }

    const std::uint8_t* at = pixels.get();
    int level = 0;
    for (int w = width, h = height;; w = std::max(w / 2, 1), h = std::max(h / 2, 1)) {
        glTexImage2D(GL_TEXTURE_2D, level++, GL_RGBA, w, h, 0, GL_RGBA, GL_UNSIGNED_BYTE, at);
        at += 4 * std::size_t(w) * h;
        if (w == 1 && h == 1) break;
    }
}

unsigned Texture::GetFrameBuffer() {
    if (!frameBuffer) {
        const unsigned texture = GetId();
        glGenFramebuffers(1, &frameBuffer);
        glBindFramebuffer(GL_FRAMEBUFFER, frameBuffer);
        glFramebufferTexture2D(GL_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D, texture, 0);
    }
    return frameBuffer;
}

}  // namespace Engine
