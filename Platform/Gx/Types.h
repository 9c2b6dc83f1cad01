#pragma once

#include <array>
#include <cstdint>
#include <string>

/// The words in which the layers above speak with the graphics device. Nothing here needs a graphics header.
namespace Platform::Gx {

/// Formats of texels. The numbers are fixed.
enum class Format : uint32_t {
    None = 0,
    Depth32F = 1,
    Depth32FStencil8 = 2,
    Rgba32F = 3,
    Rg32F = 4,
    R32F = 5,
    R32UI = 6,
    Rgba16F = 7,
    Rg16F = 8,
    R16F = 9,
    Rgba8 = 10,
    Rgba8Srgb = 11,
    Bgra8 = 12,
    Bgra8Srgb = 13,
    Rg11B10F = 14,
    R8 = 15,
    R8UI = 16,
};

/// Bytes a texel of what is uploaded and read back; 0 for formats that never are.
uint32_t GetTexelSize(Format format);

inline bool IsDepthFormat(Format format) {
    return format == Format::Depth32F || format == Format::Depth32FStencil8;
}

enum class TextureKind : uint32_t { Flat = 0, FlatArray = 1, Volume = 2, Cube = 3, CubeArray = 4 };

/// What a texture is for; added up in TextureDescriptor::flags. Others (8, 0x20) are allowed and mean
/// nothing.
namespace TextureFlags {
inline constexpr uint32_t ShaderReadable = 1;
inline constexpr uint32_t UnorderedAccess = 2;
inline constexpr uint32_t Target = 4;
inline constexpr uint32_t ReadBack = 0x10;
inline constexpr uint32_t GeneratedMipmaps = 0x40;
} // namespace TextureFlags

struct TextureDescriptor {
    TextureKind kind = TextureKind::Flat;
    uint32_t flags = TextureFlags::ShaderReadable;
    Format format = Format::None;
    uint32_t width = 0;
    uint32_t height = 0;
    uint32_t depth = 1;     ///< of a volume
    uint32_t levels = 1;    ///< 0 asks for the full chain
    uint32_t arraySize = 1; ///< layers, or cubes of a cube array
    uint32_t samples = 1;
    std::string name = {}; ///< for whoever debugs
};

enum class BufferUsage : uint32_t { GpuOnly = 0, Dynamic = 1 };

namespace BufferBindings {
inline constexpr uint32_t Vertex = 1;
inline constexpr uint32_t Index = 2;
inline constexpr uint32_t Constant = 4;
inline constexpr uint32_t ShaderReadable = 8;
} // namespace BufferBindings

struct BufferDescriptor {
    uint32_t size = 0;
    BufferUsage usage = BufferUsage::GpuOnly;
    uint32_t bindings = BufferBindings::Vertex;
    Format elementFormat = Format::None; ///< of the view that shaders read
};

enum class Stage : uint32_t { Vertex = 0, Fragment = 1 };

enum class Primitive : uint32_t { TriangleList = 1, TriangleStrip = 2, LineList = 3 };
enum class IndexFormat : uint32_t { UInt16 = 1, UInt32 = 2 };

enum class CompareFunction : uint8_t {
    Never = 1,
    Always = 2,
    NotEqual = 3,
    Equal = 4,
    Less = 5,
    LessOrEqual = 6,
    Greater = 7,
    GreaterOrEqual = 8,
};

enum class DepthTest : uint8_t {
    None = 0,
    Always = 1,
    NotEqual = 2,
    Less = 3,
    LessOrEqual = 4,
    Greater = 5,
    GreaterOrEqual = 6,
};

enum class StencilOperation : uint8_t {
    Keep = 1,
    Zero = 2,
    Replace = 3,
    IncrementAndClamp = 4,
    DecrementAndClamp = 5,
    Invert = 6,
    IncrementAndWrap = 7,
    DecrementAndWrap = 8,
};

struct StencilFace {
    StencilOperation fail = StencilOperation::Keep;
    StencilOperation depthFail = StencilOperation::Keep;
    StencilOperation pass = StencilOperation::Keep;
    CompareFunction compare = CompareFunction::Always;

    bool operator==(const StencilFace&) const = default;
};

struct StencilState {
    StencilFace front;
    StencilFace back;
    uint8_t readMask = 0xFF;
    uint8_t writeMask = 0xFF;

    bool operator==(const StencilState&) const = default;
};

enum class BlendOperation : uint8_t {
    None = 0, ///< blending is off
    Add = 1,
    Subtract = 2,
    ReverseSubtract = 3,
    Minimum = 4,
    Maximum = 5,
};

enum class BlendFactor : uint8_t {
    Zero = 0,
    One = 1,
    SourceColor = 2,
    InverseSourceColor = 3,
    SourceAlpha = 4,
    InverseSourceAlpha = 5,
    DestinationAlpha = 6,
    InverseDestinationAlpha = 7,
    DestinationColor = 8,
    InverseDestinationColor = 9,
    SourceAlphaSaturated = 10,
    InverseSecondSourceColor = 11, ///< of another colour that the program gives for the first target
};

/// How one colour target blends.
struct BlendState {
    BlendOperation colorOperation = BlendOperation::None;
    BlendOperation alphaOperation = BlendOperation::None;
    BlendFactor sourceColor = BlendFactor::Zero;
    BlendFactor sourceAlpha = BlendFactor::Zero;
    BlendFactor destinationColor = BlendFactor::Zero;
    BlendFactor destinationAlpha = BlendFactor::Zero;

    bool operator==(const BlendState&) const = default;
};

enum class Cull : uint8_t { None = 0, Front = 1, Back = 2 };

/// Pixels, counted from the upper left corner of the target.
struct Scissor {
    bool enabled = false;
    int32_t x = 0;
    int32_t y = 0;
    int32_t width = 0;
    int32_t height = 0;

    bool operator==(const Scissor&) const = default;
};

inline constexpr uint32_t ColorTargets = 8;

/// All fixed-function state of a draw. It is compared by value, so there are no state objects to keep.
struct PipelineState {
    std::array<BlendState, ColorTargets> blend;
    Scissor scissor;
    DepthTest depthTest = DepthTest::None;
    bool depthWrite = false;
    float depthBias = 0; ///< whole steps of the depth format; the fraction is dropped
    float slopeScaledDepthBias = 0;
    bool stencilEnabled = false;
    StencilState stencil;
    uint32_t stencilReference = 0;
    bool frontIsCounterClockwise = false;
    Cull cull = Cull::None;

    bool operator==(const PipelineState&) const = default;
};

/// Vertex attributes by their location in the shaders.
enum class Attribute : uint32_t {
    Position0 = 0,
    Position1 = 1,
    Normal = 2,
    Tangent = 3,
    Bitangent = 4,
    TexCoord = 5,
    Color = 6,
    BlendIndices0 = 7,
    BlendWeight0 = 8,
    BlendIndices1 = 9,
    BlendWeight1 = 10,
    Transform0 = 11, ///< four rows of the instance's matrix
};

inline constexpr uint32_t VertexStreams = 3;
inline constexpr uint32_t VertexAttributes = 11;

/// Where each attribute lies in the vertex streams.
struct VertexFormat {
    struct Element {
        uint16_t components = 0; ///< 0: the layout doesn't have it
        uint8_t stream = 0;
        uint8_t integer = 0; ///< 16-bit unsigned integers; else 32-bit floats
        uint32_t offset = 0;

        bool operator==(const Element&) const = default;
    };

    std::array<Element, VertexAttributes> elements;
    std::array<uint32_t, VertexStreams> strides{};

    bool operator==(const VertexFormat&) const = default;
};

enum class Filter : uint32_t { Point, Linear, Anisotropic };
enum class Addressing : uint32_t { Clamp, Wrap, Border };

struct SamplerDescriptor {
    Filter minification = Filter::Linear; ///< anisotropic: 16 times, and linear throughout
    Filter magnification = Filter::Linear;
    Filter mip = Filter::Linear;
    Addressing addressing = Addressing::Clamp;
    float mipBias = 0;
    std::array<float, 4> border{0, 0, 0, 0};
};

} // namespace Platform::Gx
