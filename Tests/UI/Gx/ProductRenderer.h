#pragma once

#include "Assets/Pack.h"
#include "Core/Resource.h"
#include "UI/Gx/Device/D3D11Renderer.h"
#include "UI/Gx/Device/RenderResources.h"

#include <memory>

/// A renderer without a display, with the programs, pictures and fonts of the product. What is drawn with it
/// has to go first: put it before the other members.
class ProductRenderer {
public:
    /// Only a device for debugging knows its faults. It is slow.
    explicit ProductRenderer(bool debug = false) {
        Core::Resource::Initialize(Assets::Pack());
        Core::FreeTypeFace::StartLibrary();
        renderer = std::make_unique<UI::Gx::D3D11Renderer>(
            Core::Windows::Direct3D11::Adapter::Create({.debug = debug}));
        resources = UI::Gx::RenderResources::Create(
            *renderer, {Core::FontList::CreatePackList(false), Core::FontList::CreatePackList(true)});
    }
    ProductRenderer(const ProductRenderer&) = delete;
    ProductRenderer& operator=(const ProductRenderer&) = delete;
    ~ProductRenderer() {
        resources = nullptr;
        renderer = nullptr;
        Core::FreeTypeFace::StopLibrary();
        Core::Resource::Shutdown();
    }

    std::unique_ptr<UI::Gx::D3D11Renderer> renderer;
    std::unique_ptr<UI::Gx::RenderResources> resources;
};
