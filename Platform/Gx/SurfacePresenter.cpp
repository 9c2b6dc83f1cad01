#include "Platform/Gx/SurfacePresenter.h"

#include "Platform/Gx/Context.h"
#include "Platform/Gx/Device.h"
#include "Platform/Gx/OpenGl.h"

namespace Platform::Gx {

std::unique_ptr<SurfacePresenter> SurfacePresenter::Create(Device& device, uintptr_t window) {
    void* surface = device.context_->CreateSurface(window);
    if (!surface)
        return nullptr;
    return std::unique_ptr<SurfacePresenter>(new SurfacePresenter(device, surface));
}

SurfacePresenter::SurfacePresenter(Device& device, void* surface) : device_(device), surface_(surface) {
    std::string message;
    vertex_ = device.CreateShader(Stage::Vertex, R"(#version 450 core
        void main() {
            gl_Position = vec4(gl_VertexID == 1 ? 3 : -1, gl_VertexID == 2 ? -3 : 1, 0, 1);
        })",
                                  message);
    fragment_ = device.CreateShader(Stage::Fragment, R"(#version 450 core
        uniform sampler2D t0;
        layout(location = 0) out vec4 color;
        void main() { // in a window, unlike in a texture, row 0 is the bottom
            ivec2 place = ivec2(gl_FragCoord.xy);
            color = vec4(texelFetch(t0, ivec2(place.x, textureSize(t0, 0).y - 1 - place.y), 0).rgb, 1);
        })",
                                    message);
}

SurfacePresenter::~SurfacePresenter() {
    device_.context_->DestroySurface(surface_);
}

/// A blit would be simpler, but it takes a software renderer 15 times as long.
bool SurfacePresenter::Present(Texture& texture) {
    if (!device_.context_->MakeCurrent(surface_))
        return false;
    DrawContext& draws = device_.GetDraws();
    draws.BeginPass({}, true);
    glBindFramebuffer(GL_FRAMEBUFFER, 0);
    // The context began without a window, and so without a draw buffer. Some drivers leave it so.
    glDrawBuffer(GL_BACK);
    // Without this the driver keeps the size from before a resize.
    const TextureDescriptor& descriptor = texture.GetDescriptor();
    device_.SetViewport(0, 0, static_cast<float>(descriptor.width), static_cast<float>(descriptor.height));
    glDisable(GL_FRAMEBUFFER_SRGB);
    draws.SetState({});
    const std::shared_ptr<Texture> encoded = device_.CreateView(texture, Format::Bgra8);
    draws.SetTexture(Stage::Fragment, 0, encoded.get());
    if (draws.SetPrograms(vertex_.get(), fragment_.get()))
        draws.Draw({.vertexCount = 3});
    glEnable(GL_FRAMEBUFFER_SRGB);
    draws.BeginPass({}, false);
    return device_.context_->Swap(surface_);
}

} // namespace Platform::Gx
