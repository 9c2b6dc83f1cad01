/*
 * Draws a texture into a window with two shaders that the constructor makes once for all frames.
 * Create gives null when the window gets no surface, and the destructor gives the surface back.
 */
#pragma once

#include "Platform/Gx/Shader.h"
#include "Platform/Gx/WindowPresenter.h"

namespace Platform::Gx {

/// Draws the texture into the window's own surface.
class SurfacePresenter : public WindowPresenter {
public:
    static std::unique_ptr<SurfacePresenter> Create(Device& device, uintptr_t window);
    ~SurfacePresenter() override;

    bool Present(Texture& texture) override;

private:
    SurfacePresenter(Device& device, void* surface);

    Device& device_;
    void* surface_;
    std::unique_ptr<Shader> vertex_;
    std::unique_ptr<Shader> fragment_;
};

} // namespace Platform::Gx
