#pragma once

#include "Platform/Gx/Types.h"

/// The words of the graphics device, for everything that draws.
namespace UI::Gx {

using Platform::Gx::Addressing;
using Platform::Gx::BlendFactor;
using Platform::Gx::BlendOperation;
using Platform::Gx::BlendState;
using Platform::Gx::BufferDescriptor;
using Platform::Gx::BufferUsage;
using Platform::Gx::ColorTargets;
using Platform::Gx::CompareFunction;
using Platform::Gx::Cull;
using Platform::Gx::DepthTest;
using Platform::Gx::GetTexelSize;
using Platform::Gx::IndexFormat;
using Platform::Gx::PipelineState;
using Platform::Gx::Primitive;
using Platform::Gx::Scissor;
using Platform::Gx::StencilFace;
using Platform::Gx::StencilOperation;
using Platform::Gx::StencilState;
using Platform::Gx::TextureDescriptor;
using Platform::Gx::TextureKind;
using TextureFormat = Platform::Gx::Format;

namespace BufferBindings = Platform::Gx::BufferBindings;
namespace TextureFlags = Platform::Gx::TextureFlags;

} // namespace UI::Gx
