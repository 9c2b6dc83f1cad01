/*
 * Carries data between memory, buffers and textures through the graphics library. Writes and reads
 * check ranges and formats first and answer false when something doesn't fit. Copies go straight
 * from image to image when both formats are depth or both are colour; otherwise level 0 takes a
 * detour through a temporary buffer. Resolving goes through Blit, whose two framebuffers are
 * shared by all calls and hold textures only during one. The context must be current from the
 * constructor to the destructor, as both call the library.
 */
#include "Platform/Gx/Transfers.h"

#include "Platform/Gx/Framebuffers.h"
#include "Platform/Gx/LevelMaker.h"
#include "Platform/Gx/OpenGl.h"

#include <algorithm>
#include <utility>

namespace Platform::Gx {

namespace {

// Subtracts where adding could wrap around: in a texture 100 wide, x = 90 with width 20 fails
// because 20 > 10. The test of x comes first, so the difference can't go below zero.
bool Fits(const Texture& texture, const Region& region) {
    const TextureDescriptor& descriptor = texture.GetDescriptor();
    return region.x <= descriptor.width && region.width <= descriptor.width - region.x &&
           region.y <= descriptor.height && region.height <= descriptor.height - region.y;
}

/// Cubes travel as six layers.
GLsizei GetDepth(const Texture& texture, uint32_t level) {
    const TextureDescriptor& descriptor = texture.GetDescriptor();
    // Only a volume gets shallower with each level, from 8 slices to 2 at level 2. The count of
    // layers is the same at every level.
    if (descriptor.kind == TextureKind::Volume)
        return static_cast<GLsizei>(std::max(descriptor.depth >> level, 1u));
    return static_cast<GLsizei>(texture.GetLayers());
}

} // namespace

Transfers::Transfers(std::function<void()> prepareBlit)
    : prepareBlit_(std::move(prepareBlit)), levelMaker_(std::make_unique<LevelMaker>()) {
    // Rows follow each other without padding. With the library's default of 4, a row of five
    // one-byte texels would be taken for 8 bytes.
    glPixelStorei(GL_PACK_ALIGNMENT, 1);
    glPixelStorei(GL_UNPACK_ALIGNMENT, 1);
    glCreateFramebuffers(1, &source_);
    glCreateFramebuffers(1, &destination_);
}

Transfers::~Transfers() {
    glDeleteFramebuffers(1, &source_);
    glDeleteFramebuffers(1, &destination_);
}

bool Transfers::Write(Buffer& buffer, uint32_t offset, std::span<const uint8_t> bytes) {
    const uint32_t size = buffer.descriptor_.size;
    // The offset is tested first, so that `size - offset` can't wrap: of 100 bytes, offset 90
    // leaves room for 10.
    if (offset > size || bytes.size() > size - offset || buffer.name_ == 0)
        return false;
    const bool whole = offset == 0 && bytes.size() == size;
    // A partial write must keep the bytes around it, so only a dynamic buffer that is replaced as
    // a whole gets new memory.
    if (!whole || buffer.descriptor_.usage != BufferUsage::Dynamic) {
        glNamedBufferSubData(buffer.name_, offset, static_cast<GLsizeiptr>(bytes.size()), bytes.data());
        return true;
    }
    // Fresh memory, so that nobody waits for earlier draws. A driver may write over the old one where not
    // even the usage is another.
    const GLenum usage =
        std::exchange(buffer.isStreamed_, !buffer.isStreamed_) ? GL_DYNAMIC_DRAW : GL_STREAM_DRAW;
    // The flag flips with each such write, so the hints alternate: GL_STREAM_DRAW while it was
    // false, GL_DYNAMIC_DRAW the next time.
    glNamedBufferData(buffer.name_, size, bytes.data(), usage);
    return true;
}

bool Transfers::Write(Texture& texture, std::span<const uint8_t> texels, uint32_t level) {
    const TextureDescriptor& descriptor = texture.descriptor_;
    const GlFormat& format = ToGl(descriptor.format);
    // Each level halves the sides, but none falls below 1: 256 x 4 becomes 32 x 1 at level 3.
    const auto width = static_cast<GLsizei>(std::max(descriptor.width >> level, 1u));
    const auto height = static_cast<GLsizei>(std::max(descriptor.height >> level, 1u));
    const uint64_t layerSize = uint64_t{1} * width * height * GetTexelSize(descriptor.format);
    // Only whole layers count: texels for two and a half layers of six write two. The test for 0
    // keeps a format without a texel size from dividing by zero.
    const uint64_t layers =
        layerSize == 0 ? 0 : std::min<uint64_t>(texels.size() / layerSize, GetDepth(texture, level));
    if (layers == 0 || level >= descriptor.levels || format.transfer == 0 || texture.name_ == 0 ||
        descriptor.samples > 1)
        return false;
    const auto target = static_cast<GLint>(level);
    // Everything but a flat texture takes the call with a third coordinate, which is the slice of
    // a volume and the layer or face of the others.
    if (descriptor.kind == TextureKind::Flat)
        glTextureSubImage2D(texture.name_, target, 0, 0, width, height, format.transfer, format.type,
                            texels.data());
    else
        glTextureSubImage3D(texture.name_, target, 0, 0, 0, width, height, static_cast<GLsizei>(layers),
                            format.transfer, format.type, texels.data());
    return true;
}

// The size is reckoned in 64 bits, since 65536 x 65536 would wrap to 0 in 32. An empty region
// inside the texture passes.
bool Transfers::CanRead(const Texture& texture, const Region& region, size_t size) {
    const TextureDescriptor& descriptor = texture.GetDescriptor();
    return Fits(texture, region) && ToGl(descriptor.format).transfer != 0 && descriptor.samples == 1 &&
           texture.name_ != 0 &&
           uint64_t{region.width} * region.height * GetTexelSize(descriptor.format) <= size;
}

bool Transfers::Read(Texture& texture, const Region& region, std::span<uint8_t> texels) {
    if (!CanRead(texture, region, texels.size()))
        return false;
    const GlFormat& format = ToGl(texture.descriptor_.format);
    // Errors left by earlier calls would otherwise be taken for a failure of this read.
    ForgetErrors();
    glGetTextureSubImage(texture.name_, 0, static_cast<GLint>(region.x), static_cast<GLint>(region.y), 0,
                         static_cast<GLsizei>(region.width), static_cast<GLsizei>(region.height), 1,
                         format.transfer, format.type, static_cast<GLsizei>(texels.size()), texels.data());
    return glGetError() == GL_NO_ERROR;
}

void Transfers::Copy(Texture& source, Texture& destination) {
    const TextureDescriptor& from = source.descriptor_;
    const TextureDescriptor& to = destination.descriptor_;
    // Between depth and colour only level 0 of the first layer goes across, and only if the whole
    // source fits into the destination.
    if (IsDepthFormat(from.format) != IsDepthFormat(to.format)) {
        CopyRegion(source, {0, 0, from.width, from.height}, destination, 0, 0);
        return;
    }
    const uint32_t levels = std::min(from.levels, to.levels);
    for (uint32_t level = 0; level < levels; ++level) {
        // The smaller side is taken before halving, so the copy stays inside both textures: widths
        // of 100 and 60 give 60, then 30.
        const uint32_t width = std::max(std::min(from.width, to.width) >> level, 1u);
        const uint32_t height = std::max(std::min(from.height, to.height) >> level, 1u);
        glCopyImageSubData(source.name_, source.target_, static_cast<GLint>(level), 0, 0, 0,
                           destination.name_, destination.target_, static_cast<GLint>(level), 0, 0, 0,
                           static_cast<GLsizei>(width), static_cast<GLsizei>(height),
                           std::min(GetDepth(source, level), GetDepth(destination, level)));
    }
}

void Transfers::CopyRegion(Texture& source, const Region& region, Texture& destination, uint32_t x,
                           uint32_t y) {
    // An empty region, or one that leaves either texture, is dropped without a word to the caller.
    if (!Fits(source, region) || !Fits(destination, {x, y, region.width, region.height}) ||
        region.width == 0 || region.height == 0)
        return;
    if (IsDepthFormat(source.descriptor_.format) != IsDepthFormat(destination.descriptor_.format)) {
        CopyThroughBuffer(source, region, destination, x, y);
        return;
    }
    // This copies the bits as they are and converts nothing, so the texels of both formats must be
    // of compatible size.
    glCopyImageSubData(source.name_, source.target_, 0, static_cast<GLint>(region.x),
                       static_cast<GLint>(region.y), 0, destination.name_, destination.target_, 0,
                       static_cast<GLint>(x), static_cast<GLint>(y), 0, static_cast<GLsizei>(region.width),
                       static_cast<GLsizei>(region.height), 1);
}

/// The library copies no depth into a colour format, but both know 32-bit floats.
void Transfers::CopyThroughBuffer(Texture& source, const Region& region, Texture& destination, uint32_t x,
                                  uint32_t y) {
    const auto width = static_cast<GLsizei>(region.width);
    const auto height = static_cast<GLsizei>(region.height);
    // One 32-bit float for each texel.
    const GLsizei size = width * height * 4;
    GLuint buffer = 0;
    glCreateBuffers(1, &buffer);
    glNamedBufferStorage(buffer, size, nullptr, 0);
    // A colour texture takes part with its red channel alone, which holds the depth.
    const auto formatOf = [](const Texture& texture) -> GLenum {
        return IsDepthFormat(texture.GetDescriptor().format) ? GL_DEPTH_COMPONENT : GL_RED;
    };
    // While a buffer is bound here, the null pointer below means offset 0 in it, so the texels
    // needn't pass through the program's memory.
    glBindBuffer(GL_PIXEL_PACK_BUFFER, buffer);
    glGetTextureSubImage(source.name_, 0, static_cast<GLint>(region.x), static_cast<GLint>(region.y), 0,
                         width, height, 1, formatOf(source), GL_FLOAT, size, nullptr);
    // If it stayed bound, Read would have its pointer taken for an offset into this buffer. The
    // same goes for texture writes and the unpack binding below.
    glBindBuffer(GL_PIXEL_PACK_BUFFER, 0);
    glBindBuffer(GL_PIXEL_UNPACK_BUFFER, buffer);
    glTextureSubImage2D(destination.name_, 0, static_cast<GLint>(x), static_cast<GLint>(y), width, height,
                        formatOf(destination), GL_FLOAT, nullptr);
    glBindBuffer(GL_PIXEL_UNPACK_BUFFER, 0);
    // The library keeps the memory until the commands that use it are done.
    glDeleteBuffers(1, &buffer);
}

void Transfers::Resolve(Texture& source, uint32_t layer, Texture& destination, uint32_t destinationLayer) {
    Blit({source, 0, layer}, {destination, 0, destinationLayer}, GL_NEAREST);
}

/// The library's own way for one layer, through a view, takes several times as long on the processor.
void Transfers::GenerateMipmaps(Texture& texture, uint32_t layer) {
    // Here `layer` counts for nothing: all layers get their levels at once. In an array, a layer
    // past the end is ignored.
    if (texture.descriptor_.kind != TextureKind::FlatArray)
        glGenerateTextureMipmap(texture.name_);
    else if (layer < texture.GetLayers())
        levelMaker_->Make(texture, layer);
}

void Transfers::Blit(const Image& source, const Image& destination, uint32_t filter) {
    if (source.texture.name_ == 0 || destination.texture.name_ == 0)
        return;
    prepareBlit_();
    const auto attach = [](uint32_t framebuffer, const Image& image) {
        const TextureKind kind = image.texture.GetDescriptor().kind;
        // Arrays and cubes lend the framebuffer a single layer; flat textures have none to choose.
        const bool layered = kind != TextureKind::Flat && kind != TextureKind::Volume;
        Framebuffers::Attach(framebuffer, GL_COLOR_ATTACHMENT0,
                             {image.texture.name_, image.level,
                              layered ? static_cast<int32_t>(image.layer) : Framebuffers::AllLayers});
    };
    const auto sizeOf = [](const Image& image) {
        const TextureDescriptor& descriptor = image.texture.GetDescriptor();
        return std::pair{static_cast<GLint>(std::max(descriptor.width >> image.level, 1u)),
                         static_cast<GLint>(std::max(descriptor.height >> image.level, 1u))};
    };
    attach(source_, source);
    attach(destination_, destination);
    const auto [width, height] = sizeOf(source);
    auto [targetWidth, targetHeight] = sizeOf(destination);
    if (source.texture.descriptor_.samples > 1) { // samples are averaged only without scaling
        // A larger destination is filled only in part: 640 x 480 into 1280 x 960 leaves the rest
        // as it was.
        targetWidth = width;
        targetHeight = height;
    }
    glBlitNamedFramebuffer(source_, destination_, 0, 0, width, height, 0, 0, targetWidth, targetHeight,
                           GL_COLOR_BUFFER_BIT, filter);
    // A texture left attached would keep its storage even after its name is deleted.
    Framebuffers::Attach(source_, GL_COLOR_ATTACHMENT0, {});
    Framebuffers::Attach(destination_, GL_COLOR_ATTACHMENT0, {});
}

} // namespace Platform::Gx
