/*
 * Compiles the text of a fragment shader on the renderer's device and hands it back in a new
 * program handle, of which only the fragment stage is set here. Includes are looked up by name
 * among the program's resources.
 */
#pragma once

#include "Core/FailAssertion.h"
#include "Core/Resource.h"
#include "Core/Windows/Direct3D11/Adapter.h"
#include "Platform/Gx/ShaderSource.h"
#include "UI/Gx/Device/Renderer.h"

#include <string>

/// A fragment program of a tool's or a test's own. It may include what the asset pack has.
inline UI::Gx::Ref<UI::Gx::ProgramHandle> CompileFragment(UI::Gx::Renderer& renderer,
                                                          const std::string& text) {
    const Platform::Gx::ShaderSource source(text, [](const std::string& name, std::string& included) {
        const Core::Resource::Item* const item = Core::Resource::Find(name.c_str());
        if (item)
            included.assign(reinterpret_cast<const char*>(item->data), item->size);
        // False tells the caller that there is no such resource; `included` is then untouched.
        return item != nullptr;
    });
    auto program = Core::Types::MakeRef<UI::Gx::ProgramHandle>();
    std::string message;
    program->fragment =
        renderer.GetAdapter().GetDevice().CreateShader(Platform::Gx::Stage::Fragment, source.text, message);
    // Text that doesn't compile stops here, so callers needn't check for a missing shader.
    CORE_ASSERT(program->fragment);
    return program;
}
