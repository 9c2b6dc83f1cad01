/*
 * Makes the OpenGL objects of the renderer and runs its passes. Create builds a device on a
 * graphics card if it can, otherwise once more in software, and Initialize checks the limits and
 * sets the state that the rest relies on. Buffers and textures may be asked for on other threads:
 * their OpenGL part then goes to the backlog, which also gets a callback for deleting objects on
 * this device. BeginPass finishes the image stores of the pass before, finds a framebuffer, clears
 * it and binds the new images. Errors of OpenGL pile up until TakeFailure collects them.
 */
#include "Platform/Gx/Device.h"

#include "Platform/Gx/Context.h"
#include "Platform/Gx/Framebuffers.h"
#include "Platform/Gx/OpenGl.h"

#include <algorithm>
#include <bit>
#include <cstdlib>
#include <cstring>
#include <utility>

#include <malloc.h>

namespace Platform::Gx {

namespace {

constexpr uint32_t MaximumSide = 16384;
constexpr uint32_t MaximumVolumeSide = 2048;
// Counted in faces for cube arrays, so these may have 2048 / 6 = 341 cubes.
constexpr uint32_t MaximumLayers = 2048;

/// Mesa reads it whenever a display is opened.
constexpr char SoftwareSwitch[] = "LIBGL_ALWAYS_SOFTWARE";

// A name that the driver doesn't know leaves the value at 0 and raises an error, so a requirement
// that depends on it counts as unmet.
int64_t GetLimit(GLenum name) {
    GLint64 value = 0;
    glGetInteger64v(name, &value);
    return value;
}

std::string GetText(GLenum name) {
    const auto* text = reinterpret_cast<const char*>(glGetString(name));
    return text ? text : "";
}

// A core profile has no single string with all extensions, so they are compared one by one.
bool HasExtension(const char* wanted) {
    const int64_t count = GetLimit(GL_NUM_EXTENSIONS);
    for (GLuint i = 0; i < count; ++i) {
        if (std::strcmp(reinterpret_cast<const char*>(glGetStringi(GL_EXTENSIONS, i)), wanted) == 0)
            return true;
    }
    return false;
}

/// A software driver takes fresh memory whenever shader constants change, and the C library would hand it
/// back to the system after every scene. Keeping it makes a draw ten times as fast.
void KeepHeap() {
    // Blocks below 32 MiB now come from the heap, which gives memory back only when more than 256
    // MiB lie free at its end. This holds for the whole process, not just for the driver.
    mallopt(M_TRIM_THRESHOLD, 256 * 1024 * 1024);
    mallopt(M_MMAP_THRESHOLD, 32 * 1024 * 1024);
}

uint32_t CountLevels(const TextureDescriptor& descriptor) {
    const uint32_t depth = descriptor.kind == TextureKind::Volume ? descriptor.depth : 1;
    // The chain halves the longest side down to 1, which takes as many levels as that number has
    // bits: 1024 x 512 gives 11, 1000 x 1000 gives 10. Depth counts for volumes alone, since the
    // layers of an array don't shrink from level to level.
    return static_cast<uint32_t>(std::bit_width(std::max({descriptor.width, descriptor.height, depth})));
}

// Refuses what the storage calls couldn't make. An arraySize of 0 is refused for each kind, also
// for those without layers, while levels may be 0, which CreateTexture takes as a request for the
// full chain.
bool IsSound(const TextureDescriptor& descriptor) {
    const bool flat = descriptor.kind == TextureKind::Flat;
    const bool volume = descriptor.kind == TextureKind::Volume;
    const bool cube = descriptor.kind == TextureKind::Cube || descriptor.kind == TextureKind::CubeArray;
    const uint32_t side = volume ? MaximumVolumeSide : MaximumSide;
    const auto isWithin = [](uint32_t value, uint32_t most) { return value >= 1 && value <= most; };
    if (ToGl(descriptor.format).internal == 0 || descriptor.kind > TextureKind::CubeArray)
        return false;
    if (!isWithin(descriptor.width, side) || !isWithin(descriptor.height, side) ||
        (volume && !isWithin(descriptor.depth, side)) || (cube && descriptor.width != descriptor.height))
        return false;
    if (!isWithin(descriptor.arraySize,
                  descriptor.kind == TextureKind::CubeArray ? MaximumLayers / 6 : MaximumLayers))
        return false;
    if ((descriptor.flags & TextureFlags::UnorderedAccess) && !flat)
        return false;
    // Multisampled textures have a single level in OpenGL, and they exist as flat ones and arrays
    // of these, not as volumes or cubes.
    if (descriptor.samples > 1 &&
        (descriptor.levels > 1 || !(flat || descriptor.kind == TextureKind::FlatArray)))
        return false;
    return descriptor.samples >= 1 && descriptor.levels <= CountLevels(descriptor);
}

GLenum GetTarget(const TextureDescriptor& descriptor) {
    switch (descriptor.kind) {
    case TextureKind::FlatArray:
        return descriptor.samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE_ARRAY : GL_TEXTURE_2D_ARRAY;
    case TextureKind::Volume:
        return GL_TEXTURE_3D;
    case TextureKind::Cube:
        return GL_TEXTURE_CUBE_MAP;
    case TextureKind::CubeArray:
        return GL_TEXTURE_CUBE_MAP_ARRAY;
    default:
        return descriptor.samples > 1 ? GL_TEXTURE_2D_MULTISAMPLE : GL_TEXTURE_2D;
    }
}

// The storage is immutable, and glTextureView accepts no other kind, so CreateView and GetCube
// depend on it. For a cube array OpenGL wants the number of faces in layers: 3 cubes are 18.
void MakeStorage(GLuint name, const TextureDescriptor& descriptor, GLsizei layers) {
    const GLenum format = ToGl(descriptor.format).internal;
    const auto levels = static_cast<GLsizei>(descriptor.levels);
    const auto width = static_cast<GLsizei>(descriptor.width);
    const auto height = static_cast<GLsizei>(descriptor.height);
    const auto samples = static_cast<GLsizei>(descriptor.samples);
    switch (GetTarget(descriptor)) {
    case GL_TEXTURE_2D_MULTISAMPLE:
        glTextureStorage2DMultisample(name, samples, format, width, height, GL_TRUE);
        break;
    case GL_TEXTURE_2D_MULTISAMPLE_ARRAY:
        glTextureStorage3DMultisample(name, samples, format, width, height, layers, GL_TRUE);
        break;
    case GL_TEXTURE_2D:
    case GL_TEXTURE_CUBE_MAP:
        // For a cube map this one call makes all six faces.
        glTextureStorage2D(name, levels, format, width, height);
        break;
    case GL_TEXTURE_3D:
        glTextureStorage3D(name, levels, format, width, height, static_cast<GLsizei>(descriptor.depth));
        break;
    default:
        glTextureStorage3D(name, levels, format, width, height, layers);
    }
}

// OpenGL puts the filter within a level and the one between levels into a single value for
// minification. Anisotropic counts as linear here; CreateSampler adds the anisotropy itself.
GLenum GetFilter(const SamplerDescriptor& descriptor) {
    const bool linear = descriptor.minification != Filter::Point;
    if (descriptor.mip == Filter::Point)
        return linear ? GL_LINEAR_MIPMAP_NEAREST : GL_NEAREST_MIPMAP_NEAREST;
    return linear ? GL_LINEAR_MIPMAP_LINEAR : GL_NEAREST_MIPMAP_LINEAR;
}

GLint GetWrapping(Addressing addressing) {
    switch (addressing) {
    case Addressing::Wrap:
        return GL_REPEAT;
    case Addressing::Border:
        return GL_CLAMP_TO_BORDER;
    default:
        return GL_CLAMP_TO_EDGE;
    }
}

/// Any card draws. Where the display doesn't know it, as in some Wayland sessions and over VNC, pictures are
/// read from it.
std::unique_ptr<Context> CreateContext(const Device::Options& options) {
    std::unique_ptr<Context> context = Context::Create(options.display, options.debug);
    // A context on a card is kept, and so is whatever came out when the switch is set, even if
    // that is nothing. Otherwise the cards are tried directly.
    if ((context && !context->IsSoftware()) || std::getenv(SoftwareSwitch))
        return context;
    // Without a suitable card the software context stays. With one, the assignment destroys the
    // software context, whose destructor also takes the current context off the thread.
    if (auto onCard = Context::CreateOnCard(options.debug))
        context = std::move(onCard);
    if (context)
        context->MakeCurrent(nullptr); // The others have taken it off the thread.
    return context;
}

void APIENTRY HearFault(GLenum, GLenum type, GLuint, GLenum, GLsizei, const GLchar* message,
                        const void* faults) {
    // Drivers also send hints about speed and other notes; these two types are the ones that point
    // to wrong calls. The pointer is the one that ListenForFaults registered, so the cast gives
    // back the device's own list.
    if (type == GL_DEBUG_TYPE_ERROR || type == GL_DEBUG_TYPE_UNDEFINED_BEHAVIOR)
        static_cast<std::vector<std::string>*>(const_cast<void*>(faults))->emplace_back(message);
}

} // namespace

Device::Device() = default;

std::unique_ptr<Device> Device::Create(const Options& options) {
    // A device that fails is destroyed before the lambda returns, so its display is closed by the
    // time the second attempt opens one.
    const auto create = [&options] {
        std::unique_ptr<Device> device(new Device);
        return device->Initialize(options) ? std::move(device) : nullptr;
    };
    std::unique_ptr<Device> device = create();
    // With the switch already set, the first attempt was in software and a second would only
    // repeat it. Its presence counts, whatever its value.
    if (device || std::getenv(SoftwareSwitch))
        return device;
    // An old graphics card can do less than the processor.
    setenv(SoftwareSwitch, "1", true);
    device = create();
    unsetenv(SoftwareSwitch); // It isn't meant for programs that we start.
    return device;
}

// The context comes first, as everything after it calls OpenGL. The limits are checked before any
// object is made, so a weak card is turned down early and Create can go on to software.
bool Device::Initialize(const Options& options) {
    display_ = options.display;
    context_ = CreateContext(options);
    if (!context_)
        return false;
    const std::vector<DeviceLimit> limits = GetLimits();
    if (std::ranges::any_of(limits, [](const DeviceLimit& limit) { return !limit.suffices; }))
        return false;

    info_ = {GetText(GL_RENDERER), GetText(GL_VERSION), context_->IsSoftware(),
             HasExtension("GL_ARB_shader_viewport_layer_array"), context_->GetVisual()};
    if (info_.software)
        KeepHeap();
    if (options.debug)
        ListenForFaults();

    // Row 0 is the top, depth runs from 0 to 1, and colours blend in linear light.
    glClipControl(GL_UPPER_LEFT, GL_ZERO_TO_ONE);
    glEnable(GL_FRAMEBUFFER_SRGB);
    glEnable(GL_TEXTURE_CUBE_MAP_SEAMLESS);
    glDisable(GL_DITHER);
    glProvokingVertex(GL_FIRST_VERTEX_CONVENTION);

    // The larger alignment also satisfies the smaller one, as these are powers of two: 64 and 16
    // give 64, while 4 and 1 give 16.
    const auto alignment =
        static_cast<uint32_t>(std::max({GetLimit(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT),
                                        GetLimit(GL_TEXTURE_BUFFER_OFFSET_ALIGNMENT), int64_t{16}}));
    backlog_ =
        std::make_shared<Backlog>([this](ObjectKind kind, uint32_t name) { DeleteObject(kind, name); });
    ring_ = std::make_unique<RingBuffer>(alignment);
    framebuffers_ = std::make_unique<Framebuffers>();
    draws_ = std::make_unique<DrawContext>(*ring_, [this, debug = options.debug](const std::string& fault) {
        if (debug)
            faults_.push_back(fault);
    });
    transfers_ = std::make_unique<Transfers>([this] { draws_->PrepareClear(); });
    // Lets a device fail that ran out of memory or was lost during the setup. Other errors, such
    // as one from a limit that the driver doesn't know, are discarded here.
    return TakeFailure() == DeviceFailure::None;
}

Device::~Device() {
    // The backlog's callback points to this device, so it is closed before the members go. It is
    // null when Initialize gave up before making it.
    if (backlog_)
        backlog_->Close();
}

void Device::ListenForFaults() {
    glEnable(GL_DEBUG_OUTPUT);
    // Messages now arrive during the call that caused them and on its thread, so the list needs no
    // lock and a breakpoint in HearFault shows the caller.
    glEnable(GL_DEBUG_OUTPUT_SYNCHRONOUS);
    glDebugMessageCallback(HearFault, &faults_);
}

std::vector<DeviceLimit> Device::GetLimits() const {
    // The library promises less than these two need; the others only say what the program counts on.
    const int64_t blockSize = GetLimit(GL_MAX_UNIFORM_BLOCK_SIZE);
    const int64_t texelBuffer = GetLimit(GL_MAX_TEXTURE_BUFFER_SIZE);
    const int64_t alignment = GetLimit(GL_UNIFORM_BUFFER_OFFSET_ALIGNMENT);
    std::vector<DeviceLimit> limits = {
        {"uniform block size", 57344, blockSize, false},
        {"texture buffer, elements", 2097152, texelBuffer, false},
        {"side of a 2-D texture", MaximumSide, GetLimit(GL_MAX_TEXTURE_SIZE), false},
        {"array layers", 128, GetLimit(GL_MAX_ARRAY_TEXTURE_LAYERS), false},
        {"colour targets", ColorTargets, GetLimit(GL_MAX_DRAW_BUFFERS), false},
        {"uniform blocks, vertex", 7, GetLimit(GL_MAX_VERTEX_UNIFORM_BLOCKS), false},
        {"uniform blocks, fragment", 6, GetLimit(GL_MAX_FRAGMENT_UNIFORM_BLOCKS), false},
        {"texture units, fragment", 16, GetLimit(GL_MAX_TEXTURE_IMAGE_UNITS), false},
        {"texture units, vertex", 4, GetLimit(GL_MAX_VERTEX_TEXTURE_IMAGE_UNITS), false},
        {"vertex attributes", 15, GetLimit(GL_MAX_VERTEX_ATTRIBS), false},
        {"image units, fragment", 1, GetLimit(GL_MAX_FRAGMENT_IMAGE_UNIFORMS), false},
        {"samples", 4, GetLimit(GL_MAX_SAMPLES), false},
    };
    // Fills in the last field for the rows where more is better. The two rows below are added
    // after the loop because it would judge them wrongly.
    for (DeviceLimit& limit : limits)
        limit.suffices = limit.actual >= limit.needed;
    // Here less is better, provided that 256 is a multiple of it: 64 passes, although 64 >= 256
    // would have failed in the loop.
    limits.push_back({"uniform offset alignment", 256, alignment, alignment > 0 && 256 % alignment == 0});
    limits.push_back(
        {"anisotropy", 16, GetLimit(GL_MAX_TEXTURE_MAX_ANISOTROPY), true}); // less only looks worse
    return limits;
}

bool Device::SupportsSamples(Format format, uint32_t samples) const {
    const GLenum internal = ToGl(format).internal;
    if (internal == 0)
        return false;
    // One sample means an ordinary texture, which the driver's list of multisample counts doesn't
    // cover.
    if (samples == 1)
        return true;
    GLint count = 0;
    // Asked twice, first for the length of the list and then for its entries. If the driver has
    // none, the list is empty and the answer is no.
    glGetInternalformativ(GL_TEXTURE_2D_MULTISAMPLE, internal, GL_NUM_SAMPLE_COUNTS, 1, &count);
    std::vector<GLint> counts(static_cast<size_t>(std::max(count, 0)));
    glGetInternalformativ(GL_TEXTURE_2D_MULTISAMPLE, internal, GL_SAMPLES, count, counts.data());
    return std::ranges::find(counts, static_cast<GLint>(samples)) != counts.end();
}

// On the device thread a failure gives null. On another thread the buffer is returned before it
// has a name, so a later failure of the driver shows only in the name staying 0.
std::shared_ptr<Buffer> Device::CreateBuffer(const BufferDescriptor& descriptor,
                                             std::span<const uint8_t> bytes) {
    const bool readable = descriptor.bindings & BufferBindings::ShaderReadable;
    if (descriptor.size == 0 || descriptor.usage > BufferUsage::Dynamic || bytes.size() > descriptor.size ||
        (readable && ToGl(descriptor.elementFormat).internal == 0))
        return nullptr;
    auto buffer = std::make_shared<Buffer>(descriptor);
    if (!backlog_->IsDeviceThread()) {
        // The bytes are copied because the caller's memory may be gone when the task runs, and the
        // shared pointer keeps the buffer alive until then.
        backlog_->Make(
            [this, buffer, copy = std::vector(bytes.begin(), bytes.end())] { MakeBuffer(*buffer, copy); });
        return buffer;
    }
    MakeBuffer(*buffer, bytes);
    return buffer->name_ != 0 ? buffer : nullptr;
}

std::shared_ptr<Texture> Device::CreateTexture(TextureDescriptor descriptor,
                                               std::span<const uint8_t> texels) {
    if (!IsSound(descriptor))
        return nullptr;
    // The real number has to be in the descriptor, because MakeStorage and MakeView read it from
    // there. A 256 x 256 texture gets 9 levels, a multisampled one gets 1.
    if (descriptor.levels == 0)
        descriptor.levels = descriptor.samples > 1 ? 1 : CountLevels(descriptor);
    auto texture = std::make_shared<Texture>(std::move(descriptor));
    // Set before the work is handed over, since MakeTexture creates the name with this target.
    texture->target_ = GetTarget(texture->descriptor_);
    if (!backlog_->IsDeviceThread()) {
        backlog_->Make([this, texture, copy = std::vector(texels.begin(), texels.end())] {
            MakeTexture(*texture, copy);
        });
        return texture;
    }
    MakeTexture(*texture, texels);
    return texture->name_ != 0 ? texture : nullptr;
}

void Device::MakeBuffer(Buffer& buffer, std::span<const uint8_t> bytes) {
    const BufferDescriptor& descriptor = buffer.descriptor_;
    GLuint name = 0;
    glCreateBuffers(1, &name);
    // Clears out errors of earlier calls, so that the check below speaks of the storage alone.
    ForgetErrors();
    // Storage from glNamedBufferData can be specified anew later, which suits contents that change
    // often. The other kind is fixed in size and needs the flag so that its bytes can still be
    // written from here.
    if (descriptor.usage == BufferUsage::Dynamic)
        glNamedBufferData(name, descriptor.size, nullptr, GL_DYNAMIC_DRAW);
    else
        glNamedBufferStorage(name, descriptor.size, nullptr, GL_DYNAMIC_STORAGE_BIT);
    if (glGetError() != GL_NO_ERROR) {
        glDeleteBuffers(1, &name);
        return;
    }
    // The name must be in place before Write, which is handed the buffer. On the failure path
    // above it stays 0, and CreateBuffer looks for that.
    buffer.name_ = {backlog_, ObjectKind::Buffer, name};
    if (!bytes.empty())
        transfers_->Write(buffer, 0, bytes);
    if (descriptor.bindings & BufferBindings::ShaderReadable) {
        GLuint view = 0;
        glCreateTextures(GL_TEXTURE_BUFFER, 1, &view);
        glTextureBuffer(view, ToGl(descriptor.elementFormat).internal, name);
        buffer.view_ = {backlog_, ObjectKind::Texture, view};
    }
}

void Device::MakeTexture(Texture& texture, std::span<const uint8_t> texels) {
    GLuint name = 0;
    glCreateTextures(texture.target_, 1, &name);
    ForgetErrors();
    MakeStorage(name, texture.descriptor_, static_cast<GLsizei>(texture.GetLayers()));
    if (glGetError() != GL_NO_ERROR) {
        glDeleteTextures(1, &name);
        return;
    }
    texture.name_ = {backlog_, ObjectKind::Texture, name};
    // Multisampled textures have no filters, and setting one on them is an error.
    if (IsInteger(texture.descriptor_.format) && texture.descriptor_.samples == 1) {
        // With the filters that it begins with it counts as incomplete, and shaders may not store into it.
        glTextureParameteri(name, GL_TEXTURE_MIN_FILTER, GL_NEAREST_MIPMAP_NEAREST);
        glTextureParameteri(name, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    }
    if (!texels.empty())
        transfers_->Write(texture, texels);
}

// The view shares the texels of the texture and reads them in another format, which OpenGL must
// count as compatible, usually one with as many bits per texel. Unlike CreateTexture this has no
// way through the backlog, so it must run on the device thread.
std::shared_ptr<Texture> Device::CreateView(Texture& texture, Format format) {
    TextureDescriptor descriptor = texture.descriptor_;
    descriptor.format = format;
    auto view = std::make_shared<Texture>(std::move(descriptor));
    view->target_ = texture.target_;
    view->name_ = MakeView(texture, texture.target_, format, 0, texture.GetLayers());
    return view;
}

// Covers all levels, but just the given range of layers. OpenGL keeps the storage until the last
// name that uses it is deleted, so a view may outlive its texture.
ObjectName Device::MakeView(const Texture& texture, uint32_t target, Format format, uint32_t firstLayer,
                            uint32_t layers) {
    GLuint name = 0;
    glGenTextures(1, &name); // a view needs a name without a kind
    glTextureView(name, target, texture.name_, ToGl(format).internal, 0, texture.descriptor_.levels,
                  firstLayer, layers);
    return {backlog_, ObjectKind::Texture, name};
}

std::unique_ptr<Sampler> Device::CreateSampler(const SamplerDescriptor& descriptor) {
    GLuint name = 0;
    glCreateSamplers(1, &name);
    glSamplerParameteri(name, GL_TEXTURE_MIN_FILTER, static_cast<GLint>(GetFilter(descriptor)));
    glSamplerParameteri(name, GL_TEXTURE_MAG_FILTER,
                        descriptor.magnification == Filter::Point ? GL_NEAREST : GL_LINEAR);
    for (const GLenum axis : {GL_TEXTURE_WRAP_S, GL_TEXTURE_WRAP_T, GL_TEXTURE_WRAP_R})
        glSamplerParameteri(name, axis, GetWrapping(descriptor.addressing));
    glSamplerParameterf(name, GL_TEXTURE_LOD_BIAS, descriptor.mipBias);
    glSamplerParameterfv(name, GL_TEXTURE_BORDER_COLOR, descriptor.border.data());
    // The card's limit may lie below 16, and the lesser of the two is used.
    if (descriptor.minification == Filter::Anisotropic)
        glSamplerParameterf(
            name, GL_TEXTURE_MAX_ANISOTROPY,
            static_cast<float>(std::min<int64_t>(16, GetLimit(GL_MAX_TEXTURE_MAX_ANISOTROPY))));
    return std::make_unique<Sampler>(ObjectName(backlog_, ObjectKind::Sampler, name));
}

// On success the message is left as it was. On failure it gets the compiler's log, cut to 4095
// characters, and the shader's name is freed at once.
std::unique_ptr<Shader> Device::CreateShader(Stage stage, const std::string& source, std::string& message) {
    const GLuint name = glCreateShader(stage == Stage::Vertex ? GL_VERTEX_SHADER : GL_FRAGMENT_SHADER);
    const char* text = source.c_str();
    glShaderSource(name, 1, &text, nullptr);
    glCompileShader(name);
    GLint compiled = 0;
    glGetShaderiv(name, GL_COMPILE_STATUS, &compiled);
    if (compiled)
        return std::make_unique<Shader>(ObjectName(backlog_, ObjectKind::Shader, name));
    std::array<char, 4096> words{};
    glGetShaderInfoLog(name, words.size(), nullptr, words.data());
    message = words.data();
    glDeleteShader(name);
    return nullptr;
}

// The deferred tasks call OpenGL, so this belongs on the device thread.
void Device::RunBacklog() {
    backlog_->Run();
}

/// Everything that remembers the object forgets it first: the library gives the same name out again.
void Device::DeleteObject(ObjectKind kind, uint32_t name) {
    draws_->Forget(kind, name);
    switch (kind) {
    case ObjectKind::Buffer:
        glDeleteBuffers(1, &name);
        break;
    case ObjectKind::Texture:
        // Framebuffers are looked up by the names of their textures. One left behind would be
        // found again for a new texture that got the same name.
        framebuffers_->Forget(name);
        glDeleteTextures(1, &name);
        break;
    case ObjectKind::Sampler:
        glDeleteSamplers(1, &name);
        break;
    case ObjectKind::Shader:
        glDeleteShader(name);
        break;
    case ObjectKind::Query:
        glDeleteQueries(1, &name);
        break;
    }
}

/// A software driver remembers the targets of a pass until another one takes its memory, and draws that read
/// such a target wait until everything is painted. So few passes may wait at a time.
void Device::LimitPassesAhead() {
    // The fences form a ring, and each new pass takes the slot of the oldest. If there were 3
    // slots, pass 3 would come back to slot 0 and wait for the fence that pass 0 left there.
    auto& fence = reinterpret_cast<GLsync&>(passesAhead_[nextPass_++ % passesAhead_.size()]);
    if (fence) {
        // The wait ends after a second at the latest, so a stuck driver slows the program down but
        // can't hang it here.
        glClientWaitSync(fence, 0, 1'000'000'000);
        glDeleteSync(fence);
    }
    fence = glFenceSync(GL_SYNC_GPU_COMMANDS_COMPLETE, 0);
}

// While codes are written, colours go into sRGB targets as the shader gives them, without
// conversion from linear light. The flag mirrors the driver's state and spares needless switches,
// so GL_FRAMEBUFFER_SRGB must not be changed behind its back.
void Device::WriteCodes(bool writesCodes) {
    if (std::exchange(writesCodes_, writesCodes) == writesCodes)
        return;
    if (writesCodes)
        glDisable(GL_FRAMEBUFFER_SRGB);
    else
        glEnable(GL_FRAMEBUFFER_SRGB);
}

// Returns the size of the first attachment, or an empty size when there is no framebuffer; then
// nothing is bound or cleared. The mode for codes is set before Clear, because the conversion to
// sRGB applies to clear colours too.
PassSize Device::BeginPass(const Pass& pass) {
    FinishImages();
    WriteCodes(pass.writesCodes);
    if (info_.software)
        LimitPassesAhead();
    PassSize size;
    std::array<uint32_t, ColorTargets + 1> attached{};
    const auto attach = [&](const Texture* texture, uint32_t level, uint32_t index) {
        if (!texture)
            return;
        attached[index] = texture->name_;
        // The first texture found decides, at the level that is drawn into. Level 3 of 1024 x 512
        // gives 128 x 64, and a side that would reach 0 stays 1.
        if (size.width == 0)
            size = {std::max(texture->descriptor_.width >> level, 1u),
                    std::max(texture->descriptor_.height >> level, 1u)};
    };
    for (uint32_t i = 0; i < ColorTargets; ++i)
        attach(pass.colors[i].texture, pass.colors[i].level, i);
    // The last slot is for depth. A stencil texture takes precedence over a depth texture, here as
    // in GetFramebuffer.
    attach(pass.stencil.texture ? pass.stencil.texture : pass.depth.texture, 0, ColorTargets);

    const uint32_t framebuffer = size.width != 0 ? GetFramebuffer(pass) : 0;
    draws_->BeginPass(attached, framebuffer != 0);
    if (framebuffer == 0)
        return {};
    glBindFramebuffer(GL_FRAMEBUFFER, framebuffer);
    SetViewport(0, 0, static_cast<float>(size.width), static_cast<float>(size.height));
    Clear(pass, framebuffer);
    BindImages(pass);
    return size;
}

void Device::SetViewport(float x, float y, float width, float height) {
    // OpenGL refuses a negative size and would keep the old viewport, so it becomes 0. Viewports
    // other than the first are left alone.
    glViewportIndexedf(0, x, y, std::max(width, 0.0F), std::max(height, 0.0F));
}

// Turns the pass into a key of names, levels and layers, from which the cache finds or makes the
// framebuffer. A pass with several layers attaches them all, so that shaders can choose one.
uint32_t Device::GetFramebuffer(const Pass& pass) {
    const auto attach = [&](Texture* texture, uint32_t layer, uint32_t level) -> Framebuffers::Attachment {
        if (!texture)
            return {};
        const bool layered = texture->descriptor_.kind != TextureKind::Flat;
        if (!layered)
            return {texture->name_, level, Framebuffers::AllLayers};
        if (pass.layerCount <= 1)
            return {texture->name_, level, static_cast<int32_t>(layer)};
        // A cube array is narrowed to the cube that holds the layer: layer 14 lies in cube 14 / 6
        // = 2, whose faces are layers 12 to 17. Shaders then count its faces from 0 to 5.
        if (texture->descriptor_.kind == TextureKind::CubeArray)
            return {GetCube(*texture, layer / 6), level, Framebuffers::AllLayers};
        return {texture->name_, level, Framebuffers::AllLayers};
    };
    Framebuffers::Key key;
    for (uint32_t i = 0; i < ColorTargets; ++i)
        key.colors[i] = attach(pass.colors[i].texture, pass.colors[i].layer, pass.colors[i].level);
    key.depthHasStencil = pass.stencil.texture != nullptr;
    key.depth = attach(key.depthHasStencil ? pass.stencil.texture : pass.depth.texture, pass.depth.layer, 0);
    return framebuffers_->Get(key);
}

/// One cube of an array, as the six layers of a view.
uint32_t Device::GetCube(Texture& texture, uint32_t cube) {
    // The views are made on first use and kept with the texture. After the first call the size is
    // already right, so the resize changes nothing. A cube beyond the array gives 0, which stands
    // for no texture.
    texture.cubes_.resize(texture.descriptor_.arraySize);
    if (cube >= texture.cubes_.size())
        return 0;
    ObjectName& view = texture.cubes_[cube];
    if (view == 0)
        view = MakeView(texture, GL_TEXTURE_2D_ARRAY, texture.descriptor_.format, cube * 6, 6);
    return view;
}

void Device::Clear(const Pass& pass, uint32_t framebuffer) {
    // Scissors and write masks left by earlier draws would limit the clears as well. A width of 0
    // in the pass passes false as the first value, so no rectangle is asked for.
    draws_->PrepareClear({pass.cleared.width != 0, 0, 0, static_cast<int32_t>(pass.cleared.width),
                          static_cast<int32_t>(pass.cleared.height)});
    for (GLint i = 0; i < static_cast<GLint>(ColorTargets); ++i) {
        const Pass::Color& color = pass.colors[static_cast<size_t>(i)];
        if (!color.texture || !color.clear)
            continue;
        if (!IsInteger(color.texture->descriptor_.format)) {
            glClearNamedFramebufferfv(framebuffer, GL_COLOR, i, color.clearColor.data());
            continue;
        }
        // Clearing an integer target with floats has no defined result, so the values are
        // converted: 3.7 becomes 3. Negative ones are raised to 0 first, as C++ doesn't define
        // their conversion to an unsigned type.
        std::array<GLuint, 4> values{};
        std::ranges::transform(color.clearColor, values.begin(),
                               [](float value) { return static_cast<GLuint>(std::max(value, 0.0F)); });
        glClearNamedFramebufferuiv(framebuffer, GL_COLOR, i, values.data());
    }
    if (pass.depth.texture && pass.depth.clear)
        glClearNamedFramebufferfv(framebuffer, GL_DEPTH, 0, &pass.depth.clearDepth);
    if (pass.stencil.texture && pass.stencil.clear) {
        const GLint value = pass.stencil.clearValue;
        glClearNamedFramebufferiv(framebuffer, GL_STENCIL, 0, &value);
    }
}

// The index in the pass is also the image unit. Level 0 and layer 0 are bound, which is enough
// because IsSound allows unordered access for flat textures alone.
void Device::BindImages(const Pass& pass) {
    imagesBound_ = false;
    for (GLuint i = 0; i < pass.images.size(); ++i) {
        const Pass::Image& image = pass.images[i];
        if (!image.texture)
            continue;
        const Format format = image.texture->descriptor_.format;
        if (image.clear && IsInteger(format))
            glClearTexImage(image.texture->name_, 0, GL_RGBA_INTEGER, GL_UNSIGNED_INT,
                            image.clearValues.data());
        else if (image.clear)
            glClearTexImage(image.texture->name_, 0, GL_RGBA, GL_UNSIGNED_INT, image.clearValues.data());
        glBindImageTexture(i, image.texture->name_, 0, GL_FALSE, 0, GL_READ_WRITE, ToGl(format).internal);
        imagesBound_ = true;
    }
    if (imagesBound_)
        glMemoryBarrier(GL_SHADER_IMAGE_ACCESS_BARRIER_BIT); // Earlier passes may still read them.
}

/// What shaders store into images comes in no order with anything else, unless we ask for it.
void Device::FinishImages() {
    // It isn't known here what will read the images next, so the barrier covers every kind of
    // access. The flag stays set until BindImages runs again, so a repeated call repeats the
    // barrier.
    if (imagesBound_)
        glMemoryBarrier(GL_ALL_BARRIER_BITS);
}

// Brings the state back to what transfers expect: image stores are finished and conversion to sRGB
// is on. Fetch it anew after a pass, as a kept reference would skip both steps.
Transfers& Device::GetTransfers() {
    FinishImages();
    WriteCodes(false);
    return *transfers_;
}

void Device::Flush() {
    glFlush();
}

void Device::Finish() {
    glFinish();
}

// Collecting also clears: running out of memory is reported once, while a loss noted by the
// context is reported on each call. Errors of other kinds are dropped.
DeviceFailure Device::TakeFailure() {
    DeviceFailure failure = DeviceFailure::None;
    for (GLenum error = glGetError(); error != GL_NO_ERROR; error = glGetError()) {
        if (error == GL_OUT_OF_MEMORY)
            failure = DeviceFailure::OutOfMemory;
        // Returns at once, because a loss outweighs all else and a lost context may repeat this
        // error without end.
        if (error == GL_CONTEXT_LOST)
            return DeviceFailure::Lost;
    }
    // A loss may also show without an error here, in a failed swap that the context noted or in
    // the reset status. The latter reports resets only if the driver granted the notification that
    // Context::CreateContext asks for first.
    return context_->IsLost() || glGetGraphicsResetStatus() != GL_NO_ERROR ? DeviceFailure::Lost : failure;
}

} // namespace Platform::Gx
