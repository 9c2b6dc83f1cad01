/*
 * Carries out recorded command buffers on a graphics device, and makes the buffers, textures,
 * programs, materials and timers that the commands refer to. Execute takes the commands in order
 * and hands each to the Run overload for its type. An output command opens a pass that stays open
 * until the next output command or the end of the buffer, when its colours are resolved. A draw
 * list sets its views and lights, then goes through DrawRuns and DrawSingle, which both set up the
 * device's draw state in Apply. The open pass, the sizes of target and viewport, the current
 * material and the running timer are kept between commands, so the order of the commands matters.
 */
#include "UI/Gx/Device/D3D11Renderer.h"

#include "Core/Log.h"
#include "Core/Resource.h"
#include "Core/Types/StringFormatter.h"
#include "Platform/Clock.h"
#include "Platform/Gx/Serial.h"
#include "Platform/Gx/ShaderSource.h"

#include <algorithm>
#include <limits>

namespace UI::Gx {

using Core::Types::MakeRef;
using Core::Types::String;
using Platform::Gx::Addressing;
using Platform::Gx::Filter;
using Platform::Gx::Stage;

namespace {

using Core::LogLevel;

// Slots of the shaders' inputs.
constexpr uint32_t ViewSlot = 0;
// Set by DrawSingle for each draw and emptied by DrawInstanced, where the matrices come with the
// instances instead.
constexpr uint32_t ModelSlot = 1;
// The same material block goes to both stages, but under a different slot number in each.
constexpr uint32_t VertexMaterialSlot = 2;
constexpr uint32_t FragmentMaterialSlot = 1;
constexpr uint32_t ParametersASlot = 3;
constexpr uint32_t ParametersBSlot = 4;
constexpr uint32_t GlobalParametersSlot = 5;
// Constants and textures are numbered separately, so this slot and FirstTextureSlot can both be 6.
constexpr uint32_t PerDrawSlot = 6;
constexpr uint32_t FirstTextureSlot = 6;
// Follows the seven descriptors that CreateSamplers lists for the slots from 0 up. ApplyMaterial
// exchanges this sampler alone.
constexpr uint32_t MaterialSamplerSlot = 7;
// Entry i is the fragment slot of a material's texture i, so the order has to follow the texture
// array of the material. The slots from 15 to 21 stay clear of 6 to 13, which belong to the draw's
// own textures.
constexpr std::array MaterialTextureSlots{15u, 18u, 16u, 17u,
                                          20u, 19u, 21u}; ///< from base colour to fluorescence

// Copies the item into text, and leaves text as it was when there is no such item. ShaderSource
// gets this function too, so that further pieces of a shader come from the same resources.
bool ReadPackedText(const std::string& name, std::string& text) {
    const Core::Resource::Item* item = Core::Resource::Find(name.c_str());
    if (item)
        text.assign(reinterpret_cast<const char*>(item->data), item->size);
    return item != nullptr;
}

/// None for a texture that couldn't be made, and for a window without a size.
Platform::Gx::Texture* GetTexture(const Ref<TextureHandle>& handle) {
    return handle ? handle->GetTexture() : nullptr;
}

/// XOR of the four quarters.
uint64_t Fold(const void* handle) {
    // For example, 0x00007F1234565678 has the quarters 0x0000, 0x7F12, 0x3456 and 0x5678, which
    // give 0x1D3C. Null gives 0. Different handles may give the same result, so it is good for
    // grouping but not for telling handles apart.
    const uint64_t value = reinterpret_cast<uintptr_t>(handle);
    return (value ^ value >> 16 ^ value >> 32 ^ value >> 48) & 0xFFFF;
}

// The material takes the top 16 bits and the three vertex buffers the 16 bits below each other, so
// draws are grouped by material first. The values come from addresses: the order of the groups
// means nothing and may differ from run to run. Two materials that fold alike may get mixed, which
// is why IsSameDraw compares the handles themselves.
uint64_t GetSortKey(const DrawRecord& record) {
    return Fold(record.material.Get()) << 48 | Fold(record.vertexBuffers[0].Get()) << 32 |
           Fold(record.vertexBuffers[1].Get()) << 16 | Fold(record.vertexBuffers[2].Get());
}

/// Whether one instanced draw can do both. Their matrices and per-draw data may differ.
bool IsSameDraw(const DrawRecord& a, const DrawRecord& b) {
    // Only the inline data of b is looked at here; DrawRuns checks that of a before it starts a
    // run. The cast at the end compares just the PipelineState part of the two records.
    return !b.hasInlineData && a.material == b.material && a.vertexBuffers == b.vertexBuffers &&
           a.indexBuffer == b.indexBuffer && a.vertexCount == b.vertexCount &&
           a.firstVertex == b.firstVertex && a.indexCount == b.indexCount && a.firstIndex == b.firstIndex &&
           a.vertexProgram == b.vertexProgram && a.fragmentProgram == b.fragmentProgram &&
           a.primitive == b.primitive && a.indexFormat == b.indexFormat && a.vertexLayout == b.vertexLayout &&
           a.vertexOffsets == b.vertexOffsets && a.textures == b.textures &&
           static_cast<const PipelineState&>(a) == b;
}

/// Records were written long before they are drawn, and have left the nearer caches.
void Prefetch(const DrawRecord* record) {
    // Asks for the record in steps of 64 bytes, a common size of cache lines. A prefetch is only a
    // hint and changes no result.
    const auto* bytes = reinterpret_cast<const char*>(record);
    for (size_t i = 0; i < sizeof(DrawRecord); i += 64)
        __builtin_prefetch(bytes + i);
}

} // namespace

// The device comes from the adapter, and the draw state from the device. Members are initialized
// in the order of their declaration, so the class has to declare them in this order.
D3D11Renderer::D3D11Renderer(std::unique_ptr<Core::Windows::Direct3D11::Adapter> adapter)
    : adapter_(std::move(adapter)), device_(adapter_->GetDevice()), draws_(device_.GetDraws()) {
    CreateSamplers();
}

void D3D11Renderer::CreateSamplers() {
    constexpr std::array<float, 4> white{1, 1, 1, 1};
    constexpr std::array<float, 4> black{0, 0, 0, 1};
    // The position in this list is the slot that the shaders use, so entries can't be moved
    // without changing the shaders. Each entry names only what differs from the descriptor's
    // defaults.
    const Platform::Gx::SamplerDescriptor descriptors[] = {
        {.addressing = Addressing::Clamp, .border = white},
        {.addressing = Addressing::Wrap},
        {.minification = Filter::Point, .magnification = Filter::Point, .mip = Filter::Point},
        {.minification = Filter::Anisotropic, .mipBias = -0.79F},
        {.minification = Filter::Point, .magnification = Filter::Point, .addressing = Addressing::Wrap},
        {.addressing = Addressing::Border, .border = black},
        {.minification = Filter::Anisotropic, .addressing = Addressing::Border, .border = black},
    };
    // The length of samplers_ sets the number of rounds, so the list above needs at least as many
    // entries.
    for (uint32_t i = 0; i < samplers_.size(); ++i) {
        samplers_[i] = device_.CreateSampler(descriptors[i]);
        draws_.SetSampler(i, samplers_[i].get());
    }
    // These three share a single slot and differ in their filters; ApplyMaterial picks one of
    // them.
    smoothMaterials_ = device_.CreateSampler({.addressing = Addressing::Wrap, .border = white});
    slantedMaterials_ = device_.CreateSampler(
        {.minification = Filter::Anisotropic, .addressing = Addressing::Wrap, .border = white});
    sharpMaterials_ = device_.CreateSampler(
        {.magnification = Filter::Point, .addressing = Addressing::Wrap, .border = white});
    // ApplyMaterial touches this slot only when the material changes, so it needs a sampler from
    // the start.
    draws_.SetSampler(MaterialSamplerSlot, smoothMaterials_.get());
}

bool D3D11Renderer::SupportsMultisampling(TextureFormat format, uint32_t samples) {
    return device_.SupportsSamples(format, samples);
}

// The conversion to the device's vertex format is done once, here. Apply then passes a pointer to
// the stored format for each draw.
Ref<VertexLayoutHandle> D3D11Renderer::CreateVertexLayout(const VertexLayoutDescriptor& descriptor) {
    auto handle = MakeRef<VertexLayoutHandle>();
    handle->descriptor = descriptor;
    handle->format = descriptor.ToVertexFormat();
    return handle;
}

// Gives null when the device can't make the buffer, so a handle from here has a buffer behind it.
Ref<BufferHandle> D3D11Renderer::CreateBuffer(const BufferDescriptor& descriptor,
                                              std::span<const uint8_t> bytes) {
    std::shared_ptr<Platform::Gx::Buffer> buffer = device_.CreateBuffer(descriptor, bytes);
    if (!buffer)
        return nullptr;
    auto handle = MakeRef<BufferHandle>();
    handle->buffer = std::move(buffer);
    return handle;
}

Ref<TextureHandle> D3D11Renderer::CreateTexture(const TextureDescriptor& descriptor,
                                                std::span<const uint8_t> texels) {
    std::shared_ptr<Platform::Gx::Texture> texture = device_.CreateTexture(descriptor, texels);
    return texture ? MakeRef<TextureHandle>(std::move(texture)) : nullptr;
}

// Gives null unless all the shaders that the descriptor asks for could be made. Half a program is
// never handed out.
Ref<ProgramHandle> D3D11Renderer::CreateProgram(const ProgramDescriptor& descriptor) {
    if (isAbandoned())
        return nullptr;
    auto program = MakeRef<ProgramHandle>();
    program->name = descriptor.name;
    if (descriptor.kind == ProgramKind::Fragment) {
        program->fragment = CreateShader(Stage::Fragment, descriptor.name, descriptor.defines);
        return program->fragment ? program : nullptr;
    }
    program->vertex = CreateShader(Stage::Vertex, descriptor.name, descriptor.defines);
    // A null name and an empty one both mean that there is no instanced variant.
    const bool hasInstanced = descriptor.instancedName && *descriptor.instancedName;
    if (program->vertex && hasInstanced)
        program->instancedVertex = CreateShader(Stage::Vertex, descriptor.instancedName, descriptor.defines);
    // If an instanced variant was asked for and failed, the whole program is refused. A missing
    // instancedVertex in a finished program therefore means that none was wanted, and DrawRuns
    // leaves such draws to DrawSingle.
    return program->vertex && (program->instancedVertex || !hasInstanced) ? program : nullptr;
}

// Finds the source by stage, name and defines, lets ShaderSource complete it, and has the device
// compile the result. Each failure is logged and gives null.
std::unique_ptr<Platform::Gx::Shader> D3D11Renderer::CreateShader(Stage stage, const char* name,
                                                                  const std::vector<const char*>* defines) {
    const bool vertex = stage == Stage::Vertex;
    const std::string path =
        GetProgramItem(vertex ? ProgramKind::Vertex : ProgramKind::Fragment, name, defines);
    std::string text;
    const bool found = ReadPackedText(path, text);
    const Platform::Gx::ShaderSource source(text, ReadPackedText);
    // Either the shader itself or a piece that it needs may be absent. The log names the piece if
    // the shader was found, and otherwise the path of the shader.
    if (!found || !source.missing.empty()) {
        Core::Log(LogLevel::Error, U"UI::Gx::D3D11Renderer::LoadShaderResource",
                  Core::Types::Format(U"Failed to find resource for '{0}'.",
                                      String::FromUtf8(found ? source.missing : path)));
        return nullptr;
    }
    std::string message;
    std::unique_ptr<Platform::Gx::Shader> shader = device_.CreateShader(stage, source.text, message);
    if (!shader)
        Core::Log(LogLevel::Error, U"UI::Gx::D3D11Renderer::CreateShader",
                  Core::Types::Format(U"Failed to create {0} shader for '{1}' : {2}.",
                                      vertex ? String(U"vertex") : String(U"pixel"), String::FromUtf8(name),
                                      String::FromUtf8(message)));
    return shader;
}

// Leaves all programs as they are; false tells the caller that nothing was reloaded.
bool D3D11Renderer::ReloadShaders() {
    Core::Log(LogLevel::Trace, U"UI::Gx::D3D11Renderer::ReloadShaders",
              U"Trelvan was not built with shader reload support");
    return false;
}

// Fills the constant block once, so that ApplyMaterial can pass it on unchanged for both stages.
// No call to the device is made here.
Ref<MaterialHandle> D3D11Renderer::CreateMaterial(const MaterialDescriptor& descriptor) {
    using Descriptor = MaterialDescriptor;
    // The shaders read the flags as numbers, so a texture that is there counts as 1 and a missing
    // one as 0.
    const auto has = [&](Descriptor::TextureSlot slot) -> uint32_t {
        return descriptor.textures[slot] ? 1 : 0;
    };
    const auto toArray = [](const Core::Types::Composite::Vector3f& color) {
        return std::array<float, 3>{color.x, color.y, color.z};
    };
    auto material = MakeRef<MaterialHandle>();
    // Transparency is turned into its opposite: 0.25 becomes an opacity of 0.75. A fluorescence
    // texture switches the roughness texture off, so the two flags are never both 1.
    material->block = {
        .baseColor = toArray(descriptor.baseColor),
        .opacity = 1 - descriptor.transparency,
        .luminance = toArray(descriptor.luminance),
        .unused = 0,
        .tint = toArray(descriptor.tint),
        .fluorescence = descriptor.fluorescence,
        .metallic = descriptor.metallic,
        .doubleSided = descriptor.doubleSided,
        .hasBaseColorTexture = has(Descriptor::BaseColor),
        .hasMetallicTexture = has(Descriptor::Metallic),
        .flipsNormalMap = descriptor.flipsNormalMap,
        .hasRoughnessTexture = has(Descriptor::Fluorescence) ? 0 : has(Descriptor::Roughness),
        .hasNormalMap = has(Descriptor::Normal),
        .hasOcclusionTexture = has(Descriptor::Occlusion),
        .hasLuminanceTexture = has(Descriptor::Luminance),
        .hasFluorescenceTexture = has(Descriptor::Fluorescence),
        .alphaCutoff = descriptor.alphaCutoff,
        .backprojection = descriptor.backprojection,
        .roughness = descriptor.roughness,
        .occlusionStrength = descriptor.occlusionStrength,
        .normalScale = descriptor.normalScale,
        .frost = descriptor.frost,
        .matrix = descriptor.matrix,
    };
    // The serial stands for the contents of the block when it is bound. Code that changes the
    // block afterwards has to give it a new serial as well.
    material->serial = Platform::Gx::NewSerial();
    material->textures = descriptor.textures;
    material->samplerMode = descriptor.samplerMode;
    return material;
}

Ref<LightListHandle> D3D11Renderer::CreateLightList(const LightListDescriptor& descriptor) {
    return MakeRef<LightListHandle>(device_, descriptor);
}

// Copies a region of the texture into memory of the caller. False means either that the request
// didn't fit or that the device failed; only the second is logged and passed to the adapter.
bool D3D11Renderer::ReadTexture(const TextureHandle& texture, std::span<uint8_t> destination, uint32_t x,
                                uint32_t y, uint32_t width, uint32_t rows) {
    device_.RunBacklog();
    Platform::Gx::Texture* source = texture.GetTexture();
    const Platform::Gx::Region region{x, y, width, rows};
    if (!source || !Platform::Gx::Transfers::CanRead(*source, region, destination.size()))
        return false; // a mistake of the caller is no failure of the device
    if (device_.GetTransfers().Read(*source, region, destination))
        return true;
    // The read reports only success or failure, so this fixed code stands for any cause.
    const uint32_t code = Core::Windows::Direct3D11::Adapter::DriverInternalError;
    Core::Log(LogLevel::Error, U"UI::Gx::D3D11Renderer::ReadTexture",
              Core::Types::StringFormatter(U"Error reading texture {0}")
                  .AppendPrintfArgument("0x%X", code)
                  .ToString());
    adapter_->HandleError(code);
    return false;
}

Ref<TimerHandle> D3D11Renderer::CreateTimer() {
    return MakeRef<TimerHandle>(device_);
}

// Makes this the timer that timestamp commands write to, until EndTimer. Mark 0 is set here, so
// the times of later marks count from the beginning of the timing.
bool D3D11Renderer::BeginTimer(const Ref<TimerHandle>& timer) {
    timer_ = timer;
    timer->start = Platform::Nanoseconds();
    timer->timestamps.Mark(0);
    device_.Flush(); // or else the software renderer sets the mark at the end of the first pass
    timer->issued[0] = true;
    return true;
}

// Allows ReadTimer to give results. The time on the processor is converted from nanoseconds to
// seconds: 16,000,000 becomes 0.016.
void D3D11Renderer::EndTimer(const Ref<TimerHandle>& timer) {
    timer->results.cpuTime = static_cast<double>(Platform::Nanoseconds() - timer->start) * 1e-9;
    timer->pending = true;
    timer_ = nullptr;
    // SetViews puts this number into the view block of the shaders. It moves on when a timer ends,
    // not with each command buffer.
    ++frame_;
}

// Gives results once for each EndTimer, and null until the next one. The pointer leads into the
// timer itself, so the next successful read overwrites what it shows.
const TimerResults* D3D11Renderer::ReadTimer(TimerHandle& timer) {
    if (!timer.pending)
        return nullptr;
    timer.pending = false;
    TimerResults& results = timer.results;
    // Marks that were never set stay NaN, which keeps them apart from a real time of 0.
    results.sinceFirst.fill(std::numeric_limits<double>::quiet_NaN());
    results.sincePrevious = results.sinceFirst;
    uint64_t first = 0;
    uint64_t previous = 0;
    for (uint32_t i = 0; i < timer.issued.size(); ++i) {
        // Clears the flag while reading it, so a mark from this round can't show up in the next.
        if (!std::exchange(timer.issued[i], false))
            continue;
        const uint64_t time = timer.timestamps.Read(i);
        // Here 0 means that no mark has been read yet. With times of 1000, 4000 and 9000 ns at
        // marks 0, 2 and 5, sinceFirst becomes 0, 3 and 8 microseconds and sincePrevious 0, 3 and
        // 5, all stored in seconds. The differences are unsigned, so marks have to be set in the
        // order of their indexes.
        first = first == 0 ? time : first;
        previous = previous == 0 ? time : previous;
        results.sinceFirst[i] = static_cast<double>(time - first) * 1e-9;
        results.sincePrevious[i] = static_cast<double>(time - previous) * 1e-9;
        previous = time;
    }
    return &results;
}

/// A device that failed draws nothing any more, but whoever waits for the buffer still hears of its end.
void D3D11Renderer::Execute(CommandBuffer& buffer) {
    device_.RunBacklog();
    if (adapter_->IsHealthy()) {
        // Commands for buffer data hold only an offset and a size; Run finds their bytes through
        // this pointer.
        buffer_ = &buffer;
        for (const std::unique_ptr<Command>& command : buffer.GetCommands()) {
            // Checked before each command, so a long buffer stops early. The steps after the loop
            // still take place.
            if (isAbandoned())
                break;
            // Picks the Run overload by the type of the command. A new type in the Command variant
            // needs an overload of its own, or this doesn't compile.
            std::visit([this](auto& c) { Run(c); }, *command);
        }
        // The last pass has no further output command to end it, and its colours still have to be
        // resolved. It also clears pass_, which points into a command of this buffer and mustn't
        // outlive it.
        EndPass();
        // Lets go of the last material and its textures, which would otherwise be held until
        // another material is applied.
        ApplyMaterial(nullptr);
        ReportFailure();
    }
    // Taken out of the buffer before the call, so it can run only once. It comes before the
    // picture is shown and doesn't depend on whether that succeeds.
    if (const auto completion = std::exchange(buffer.completion, nullptr))
        completion();
    // A picture that may wait is shown in two steps: PresentLater now, and ShowWaiting when
    // ShowWaitingPictures is called. In between, waiting_ remembers the window, and the buffer is
    // always flushed. Other pictures are presented at once.
    if (buffer.presentTarget && buffer.canPresentLater) {
        Show(*buffer.presentTarget, &Platform::Gx::WindowSurface::PresentLater);
        waiting_.push_back(buffer.presentTarget);
        buffer.flush = true;
    } else if (buffer.presentTarget) {
        Show(*buffer.presentTarget, &Platform::Gx::WindowSurface::Present);
    }
    if (buffer.flush)
        device_.Flush();
}

void D3D11Renderer::ShowWaitingPictures() {
    // The list is emptied before anything is shown, so each entry gets one turn. It doesn't keep
    // windows alive: one that is gone by now no longer locks and is passed over.
    for (const auto& waiting : std::exchange(waiting_, {}))
        if (const auto window = waiting.lock())
            Show(*window, &Platform::Gx::WindowSurface::ShowWaiting);
}

void D3D11Renderer::Show(Platform::Gx::WindowSurface& window, bool (Platform::Gx::WindowSurface::*show)()) {
    // The checks come first, so the window isn't called at all when the device has failed or the
    // renderer is abandoned.
    if (!adapter_->IsHealthy() || isAbandoned() || (window.*show)())
        return;
    // A failure that the device has noted itself goes to the adapter first, followed by the
    // general error.
    ReportFailure();
    adapter_->HandleError(Core::Windows::Direct3D11::Adapter::DriverInternalError);
}

// Translates failures of the device into the adapter's codes. Lack of memory shares its code with
// a failed read or present, so the adapter can't tell these apart by the code.
void D3D11Renderer::ReportFailure() {
    switch (device_.TakeFailure()) {
    case Platform::Gx::DeviceFailure::Lost:
        adapter_->HandleError(Core::Windows::Direct3D11::Adapter::DeviceReset);
        break;
    case Platform::Gx::DeviceFailure::OutOfMemory:
        adapter_->HandleError(Core::Windows::Direct3D11::Adapter::DriverInternalError);
        break;
    case Platform::Gx::DeviceFailure::None:
        break;
    }
}

void D3D11Renderer::Run(SetOutputCommand& command) {
    // Has to come first: it resolves the colours of the previous pass, which it finds through
    // pass_, and that is replaced below.
    EndPass();
    const RenderPassDescriptor& descriptor = command.descriptor;
    Platform::Gx::Pass pass;
    // A target without a texture becomes null but keeps its place, so the numbers of the other
    // targets don't shift. Load actions other than Clear only mean that nothing is cleared.
    for (uint32_t i = 0; i < ColorTargets; ++i) {
        const ColorAttachment& color = descriptor.colors[i];
        pass.colors[i] = {GetTexture(color.texture), color.slice, color.level,
                          color.loadAction == LoadAction::Clear, color.clearColor};
    }
    pass.depth = {GetTexture(descriptor.depth.texture), descriptor.depth.slice,
                  descriptor.depth.loadAction == LoadAction::Clear, descriptor.depth.clearDepth};
    pass.stencil = {GetTexture(descriptor.stencil.texture),
                    descriptor.stencil.loadAction == LoadAction::Clear, descriptor.stencil.clearValue};
    for (uint32_t i = 0; i < pass.images.size(); ++i) {
        const UnorderedAccessAttachment& image = descriptor.unorderedAccess[i];
        pass.images[i] = {GetTexture(image.texture), image.loadAction == LoadAction::Clear,
                          image.clearValues};
    }
    pass.layerCount = descriptor.layerCount;
    pass.cleared = descriptor.cleared;
    pass.writesCodes = descriptor.writesCodes;
    // Points into the command, which has to stay in place until EndPass has read its resolve
    // targets.
    pass_ = &descriptor;
    // BeginPass gives the size of the target. Until a viewport command comes, the viewport counts
    // as equally large, so SetViews gets a scale of 1.
    target_ = device_.BeginPass(pass);
    viewport_ = target_;
}

/// What drew with several samples goes into its resolve texture.
void D3D11Renderer::EndPass() {
    // Makes it harmless to end a pass twice, or to end one that never began.
    if (!pass_)
        return;
    for (const ColorAttachment& color : pass_->colors) {
        Platform::Gx::Texture* source = GetTexture(color.texture);
        Platform::Gx::Texture* destination = GetTexture(color.resolveTexture);
        if (color.storeAction != StoreAction::Resolve || !source || !destination)
            continue;
        // A layer count of 0 still means one layer. With 2 layers, slice 0 and resolve slice 4,
        // slice 0 goes into 4 and slice 1 into 5.
        for (uint32_t i = 0; i < std::max(pass_->layerCount, 1u); ++i)
            device_.GetTransfers().Resolve(*source, color.slice + i, *destination, color.resolveSlice + i);
    }
    pass_ = nullptr;
}

void D3D11Renderer::Run(SetViewportCommand& command) {
    device_.SetViewport(command.x, command.y, command.width, command.height);
    // The device gets the exact values above; this copy in whole pixels is for the view block.
    // Negative sizes become 0 first, because converting them to unsigned is undefined. 1279.5
    // becomes 1279.
    viewport_ = {static_cast<uint32_t>(std::max(command.width, 0.0F)),
                 static_cast<uint32_t>(std::max(command.height, 0.0F))};
}

// The offset of the command counts in the data of the command buffer, not in the buffer that is
// written.
void D3D11Renderer::Run(SetBufferDataCommand& command) {
    if (command.buffer)
        device_.GetTransfers().Write(*command.buffer->buffer, 0, buffer_->GetData(command));
}

/// Video frames come from the network and may change their size at any time.
void D3D11Renderer::Run(SetTextureDataCommand& command) {
    Platform::Gx::Texture* texture = GetTexture(command.texture);
    const Core::Imaging::Image* image = command.image.Get();
    // The checks run from left to right, so nothing is written unless format and size match. The
    // smaller levels follow only if the first one was written and the texture has more than one.
    if (texture && image && image->GetFormat() == Core::Imaging::PixelFormat::Bgra8 &&
        image->GetWidth() == texture->GetDescriptor().width &&
        image->GetHeight() == texture->GetDescriptor().height &&
        device_.GetTransfers().Write(*texture, image->GetBytes()) && texture->GetDescriptor().levels > 1)
        WriteLevels(*texture, *image);
}

void D3D11Renderer::WriteLevels(Platform::Gx::Texture& texture, const Core::Imaging::Image& image) {
    Platform::Gx::Transfers& transfers = device_.GetTransfers();
    // Only the software renderer with this one format gets levels made on the processor. In all
    // other cases the device makes them from level 0, which the caller has just written.
    if (!device_.GetInfo().software || texture.GetDescriptor().format != TextureFormat::Bgra8Srgb) {
        transfers.GenerateMipmaps(texture, 0);
        return;
    }
    // Raised before each use, so the first picture from Make goes into level 1 and level 0 is left
    // alone.
    uint32_t number = 0;
    for (const PictureLevels::Level& level :
         pictureLevels_.Make(image.GetPixels(), image.GetWidth(), image.GetHeight())) {
        const auto* const bytes = reinterpret_cast<const uint8_t*>(level.pixels.data());
        // Pixels take four bytes each, so 16 of them make 64 bytes. The first level that can't be
        // written ends the loop.
        if (!transfers.Write(texture, {bytes, level.pixels.size() * 4}, ++number))
            return;
    }
}

// Does nothing if either texture is missing, for example one that couldn't be made.
void D3D11Renderer::Run(CopyTextureCommand& command) {
    Platform::Gx::Texture* source = GetTexture(command.source);
    Platform::Gx::Texture* destination = GetTexture(command.destination);
    if (source && destination)
        device_.GetTransfers().Copy(*source, *destination);
}

void D3D11Renderer::Run(CopyTextureRegionCommand& command) {
    Platform::Gx::Texture* source = GetTexture(command.source);
    Platform::Gx::Texture* destination = GetTexture(command.destination);
    if (source && destination)
        device_.GetTransfers().CopyRegion(*source, command.region, *destination, command.x, command.y);
}

void D3D11Renderer::Run(GenerateMipmapsCommand& command) {
    if (Platform::Gx::Texture* texture = GetTexture(command.texture))
        device_.GetTransfers().GenerateMipmaps(*texture, command.layer);
}

void D3D11Renderer::Run(FlushCommand&) {
    device_.Flush();
}

// Counts only between BeginTimer and EndTimer. The flag tells ReadTimer that this mark has a time
// to read.
void D3D11Renderer::Run(InsertTimestampCommand& command) {
    if (!timer_ || command.index >= timer_->issued.size())
        return;
    timer_->timestamps.Mark(command.index);
    timer_->issued[command.index] = true;
}

// Draws the list in up to three rounds: runs of equal draws as instances, then single draws, then
// those held back for their inline data. The executed flag of each record keeps a later round from
// drawing it again.
void D3D11Renderer::Run(DrawListCommand& list) {
    // Sorting moves these pointers instead of the large records. The list may hold no more than
    // Capacity draws, as the array has no room for others.
    std::array<DrawRecord*, DrawListCommand::Capacity> records;
    for (uint32_t i = 0; i < list.count; ++i)
        records[i] = &list.records[i];
    // Only a view of the array above, so after the sort it shows the new order.
    const Order order(records.data(), list.count);
    if (list.sort) {
        for (DrawRecord* record : order)
            record->sortKey = GetSortKey(*record);
        // The address settles equal keys. The records lie one after another in a vector, so such
        // draws keep the order in which they were recorded; std::sort alone wouldn't promise that.
        std::sort(records.begin(), records.begin() + list.count,
                  [](const DrawRecord* a, const DrawRecord* b) {
                      return std::pair(a->sortKey, a) < std::pair(b->sortKey, b);
                  });
    }
    if (list.count != 0)
        SetViews(list);
    if (list.lights)
        list.lights->Bind(draws_);
    if (list.instancing)
        DrawRuns(list, order);
    for (size_t i = 0; i < order.size(); ++i) {
        // Fetches the next record while this one is drawn. The last round has no next one and asks
        // for its own record again, which keeps the index in range.
        Prefetch(order[std::min(i + 1, order.size() - 1)]);
        // In a sorted list, draws with inline data wait for the loop below. In an unsorted list
        // they are drawn here, in their turn.
        if (!order[i]->executed && !(list.sort && order[i]->hasInlineData))
            DrawSingle(list, *order[i]);
    }
    // Finds only the draws with inline data from a sorted list. Draws that failed are marked as
    // executed too and aren't tried again.
    for (DrawRecord* record : order) {
        if (!record->executed)
            DrawSingle(list, *record);
    }
}

void D3D11Renderer::SetViews(const DrawListCommand& list) {
    // The part of the target that the viewport covers: 960 of 1920 pixels give 0.5. A target
    // without a size gives 1, which avoids a division by zero.
    const auto scale = [](uint32_t viewport, uint32_t target) {
        return target == 0 ? 1 : static_cast<float>(viewport) / static_cast<float>(target);
    };
    for (uint32_t i = 0; i < list.viewCount; ++i) {
        const DrawListCommand::View& view = list.views[i];
        // The inverse of the view matrix leads from the camera back to the world, so its
        // translation is the position of the camera.
        const auto camera = view.inverseView.GetTranslation();
        // The values are matched to the fields of ViewBlock by position, so a change of order
        // there has to be repeated here.
        views_[i] = {view.view,
                     view.projection,
                     view.inverseProjection,
                     view.inverseViewProjection,
                     {camera.x, camera.y, camera.z},
                     1,
                     view.near,
                     view.far,
                     {static_cast<float>(viewport_.width), static_cast<float>(viewport_.height)},
                     {scale(viewport_.width, target_.width), scale(viewport_.height, target_.height)},
                     frame_,
                     0};
    }
    // views_ is reused for each list, so its address can't show that the contents are new; the
    // serial does. Both stages get the same bytes and can share one.
    const uint64_t serial = Platform::Gx::NewSerial();
    const auto size = static_cast<uint32_t>(sizeof(ViewBlock) * list.viewCount);
    draws_.SetConstants(Stage::Vertex, ViewSlot, views_.data(), size, serial);
    draws_.SetConstants(Stage::Fragment, ViewSlot, views_.data(), size, serial);
}

// Splits the list into runs of neighbours that equal the first of their run. From A A A B C C it
// makes one draw of three and one of two, and leaves B to DrawSingle.
void D3D11Renderer::DrawRuns(const DrawListCommand& list, Order order) {
    for (size_t first = 0; first < order.size();) {
        const DrawRecord& record = *order[first];
        size_t end = first + 1;
        // Without an instanced shader, or with inline data, the run ends at one record and nothing
        // is drawn here.
        if (!record.hasInlineData && record.vertexProgram && record.vertexProgram->instancedVertex) {
            while (end < order.size() && IsSameDraw(record, *order[end]))
                ++end;
        }
        if (end - first > 1)
            DrawInstanced(list, order.subspan(first, end - first));
        first = end;
    }
}

void D3D11Renderer::DrawInstanced(const DrawListCommand& list, Order run) {
    const DrawRecord& first = *run.front();
    // The first record stands for the whole run. Even if it can't be applied, the loop below goes
    // on to mark all records, or else Run would try each of them again.
    const bool canDraw = Apply(first, true);
    // Matrices and per-draw data come with the instances, so the constants of an earlier single
    // draw are taken away.
    draws_.SetConstants(Stage::Vertex, ModelSlot, nullptr, 0, 0);
    draws_.SetConstants(Stage::Vertex, PerDrawSlot, nullptr, 0, 0);
    const auto count = static_cast<uint32_t>(run.size());
    // Both blocks are filled without gaps in the order of the run. With 4 bytes of data per draw,
    // the third record writes its data at byte 8. Without per-draw data there may be no second
    // block, hence the check below.
    auto [matrices, data] = draws_.SetInstances(count, list.perDrawSize);
    for (DrawRecord* record : run) {
        record->executed = true;
        std::memcpy(matrices, &record->modelMatrix, sizeof(Matrix4f));
        matrices += sizeof(Matrix4f);
        if (data)
            std::memcpy(data, record->perDrawData.data(), list.perDrawSize);
        data += list.perDrawSize;
    }
    if (canDraw)
        draws_.Draw({first.primitive, first.vertexCount, first.firstVertex, first.indexCount,
                     first.firstIndex, count});
}

void D3D11Renderer::DrawSingle(const DrawListCommand& list, DrawRecord& record) {
    // Set before Apply can fail, so a draw that can't be done is dropped instead of tried again.
    record.executed = true;
    if (!Apply(record, false))
        return;
    draws_.SetConstants(Stage::Vertex, ModelSlot, &record.modelMatrix, sizeof(Matrix4f),
                        Platform::Gx::NewSerial());
    // Serial 0 stands for no block, which is the case when the list brings no per-draw data.
    draws_.SetConstants(Stage::Vertex, PerDrawSlot, record.perDrawData.data(), list.perDrawSize,
                        list.perDrawSize != 0 ? Platform::Gx::NewSerial() : 0);
    draws_.Draw(
        {record.primitive, record.vertexCount, record.firstVertex, record.indexCount, record.firstIndex, 1});
}

/// False when the programs can't draw.
bool D3D11Renderer::Apply(const DrawRecord& record, bool instanced) {
    if (!record.vertexProgram)
        return false;
    const ProgramHandle& program = *record.vertexProgram;
    // A draw may do without a fragment program; the device then gets null for that stage.
    const Platform::Gx::Shader* fragment =
        record.fragmentProgram ? record.fragmentProgram->fragment.get() : nullptr;
    std::string message;
    // Comes before all other state, so a pair of programs that doesn't work leaves the rest
    // untouched. The caller must not draw after false.
    if (!draws_.SetPrograms((instanced ? program.instancedVertex : program.vertex).get(), fragment,
                            &message)) {
        if (!message.empty())
            Core::Log(LogLevel::Error, U"UI::Gx::D3D11Renderer::Apply",
                      Core::Types::Format(
                          U"Failed to link '{0}' and '{1}' : {2}.", String::FromUtf8(program.name),
                          String::FromUtf8(record.fragmentProgram ? record.fragmentProgram->name : ""),
                          String::FromUtf8(message)));
        return false;
    }
    draws_.SetState(record);

    draws_.SetVertexFormat(record.vertexLayout ? &record.vertexLayout->format : nullptr);
    // Streams without a buffer are set to null as well, so none is left over from the draw before.
    for (uint32_t i = 0; i < record.vertexBuffers.size(); ++i) {
        const Ref<BufferHandle>& buffer = record.vertexBuffers[i];
        draws_.SetVertexStream(i, buffer ? buffer->buffer.get() : nullptr, record.vertexOffsets[i]);
    }
    // Has to follow the loop above, which sets the first stream, because these vertices take its
    // place.
    if (record.vertexData && !record.vertexData->bytes.empty())
        draws_.SetVertexData(record.vertexData->bytes.data(),
                             static_cast<uint32_t>(record.vertexData->bytes.size()),
                             record.vertexData->serial);
    // A count of 0 means a draw without indices, which needs no index buffer.
    if (record.indexCount != 0)
        draws_.SetIndexBuffer(record.indexBuffer ? record.indexBuffer->buffer.get() : nullptr,
                              record.indexFormat);

    ApplyMaterial(record.material);
    for (uint32_t i = 0; i < record.textures.size(); ++i)
        draws_.SetTexture(Stage::Fragment, FirstTextureSlot + i, GetTexture(record.textures[i]));
    // A buffer and a texture share this one slot of the vertex stage. If a record has both, the
    // buffer is used.
    if (record.vertexTexels)
        draws_.SetTexture(Stage::Vertex, FirstTextureSlot, record.vertexTexels->buffer.get());
    else
        draws_.SetTexture(Stage::Vertex, FirstTextureSlot, GetTexture(record.vertexTexture));

    // A binding that was never filled has null, size 0 and serial 0, so it empties its slot
    // instead of keeping the parameters of the previous draw.
    const auto setParameters = [this](Stage stage, uint32_t slot, const ConstantBinding& binding) {
        draws_.SetConstants(stage, slot, binding.data, binding.size, binding.serial);
    };
    setParameters(Stage::Vertex, ParametersASlot, record.vertexParametersA);
    setParameters(Stage::Vertex, ParametersBSlot, record.vertexParametersB);
    setParameters(Stage::Fragment, ParametersASlot, record.fragmentParametersA);
    setParameters(Stage::Fragment, ParametersBSlot, record.fragmentParametersB);
    setParameters(Stage::Fragment, GlobalParametersSlot, record.fragmentGlobalParameters);
    return true;
}

// Binds block, textures and sampler of a material, and skips all of it while the material stays
// the same. Sorted lists gain from this, as their draws are grouped by material.
void D3D11Renderer::ApplyMaterial(const Ref<MaterialHandle>& material) {
    if (material == material_)
        return;
    // The reference keeps the material alive while it is compared. Otherwise a new one could take
    // over its address and pass for the old one.
    material_ = material;
    const void* block = material ? &material->block : nullptr;
    const uint64_t serial = material ? material->serial : 0;
    draws_.SetConstants(Stage::Vertex, VertexMaterialSlot, block, sizeof(MaterialBlock), serial);
    draws_.SetConstants(Stage::Fragment, FragmentMaterialSlot, block, sizeof(MaterialBlock), serial);
    // Textures that the new material lacks are set to null, so those of the previous material
    // don't stay bound.
    for (uint32_t i = 0; i < MaterialTextureSlots.size(); ++i)
        draws_.SetTexture(Stage::Fragment, MaterialTextureSlots[i],
                          material ? GetTexture(material->textures[i]) : nullptr);
    // Read only when the material changes, so a new value of anisotropicMaterials doesn't affect
    // the material in use. Execute resets the material after each buffer, so the next buffer picks
    // the value up.
    const Platform::Gx::Sampler* smooth = (anisotropicMaterials ? slantedMaterials_ : smoothMaterials_).get();
    draws_.SetSampler(MaterialSamplerSlot,
                      material && material->samplerMode == 1 ? sharpMaterials_.get() : smooth);
}

} // namespace UI::Gx
