/*
 * Finds an item of the built-in resources by name and decodes its bytes as an image with alpha.
 */
#include "UI/Gx/Device/RenderImages.h"

#include "Core/Resource.h"

namespace UI::Gx {

RenderImages::Image RenderImages::Load(const char* name) {
    const Core::Resource::Item* const item = Core::Resource::Find(name);
    return item ? Core::Imaging::Image::LoadFromMemory(item->Bytes(), Core::Imaging::Alpha::Present)
                : nullptr;
}

} // namespace UI::Gx
