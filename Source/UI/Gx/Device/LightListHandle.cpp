/*
 * Keeps the lights of one list by slot and brings them into the buffers that shaders read. The
 * setters store a light and mark what changed, except that cells and rings are written at once.
 * CullLights then uploads colours and records, and finds the lights of each tile anew if records
 * or view changed. Bind only attaches the buffers, so CullLights has to run after the setters and
 * before Bind for a draw to see the changes.
 */
#include "UI/Gx/Device/LightListHandle.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/FailAssertion.h"
#include "UI/Gx/Device/Handles.h"

#include <algorithm>
#include <bit>
#include <utility>

namespace UI::Gx {

using Core::Types::Composite::Cone;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Sphere;
using Platform::Gx::Format;
using Platform::Gx::Stage;

namespace {

constexpr uint32_t NoLight = 0xFFFFFFFF;

// Slots of the shaders' inputs.
constexpr uint32_t RecordsSlot = 8;
constexpr uint32_t PicturesSlot = 1;
constexpr uint32_t ProfilesSlot = 2;
constexpr uint32_t CellsSlot = 3;
constexpr uint32_t CellColorsSlot = 4;
constexpr uint32_t RingsSlot = 5;
constexpr uint32_t RangesSlot = 23;
constexpr uint32_t LightsSlot = 24;
constexpr uint32_t PlacesSlot = 25;
constexpr uint32_t ShadowMapsSlot = 26;

// Compares exactly: the smallest change of the view counts as another one.
bool IsEqual(const Matrix4f& a, const Matrix4f& b) {
    return std::equal(std::begin(a.m), std::end(a.m), std::begin(b.m));
}

// Only a view of the vector's memory, to be used before the vector changes or goes away.
template <typename T>
std::span<const uint8_t> AsBytes(const std::vector<T>& values) {
    return {reinterpret_cast<const uint8_t*>(values.data()), values.size() * sizeof(T)};
}

} // namespace

LightListHandle::LightListHandle(Platform::Gx::Device& device, const LightListDescriptor& descriptor)
    : descriptor(descriptor), device_(device) {
    // The grid stores lights as bytes, in lists with room for 128.
    CORE_ASSERT(descriptor.capacity <= LightGrid::MaximumLights);
    const bool hasBeams = descriptor.kind != LightListKind::Omni;
    const size_t cells = size_t{descriptor.capacity} * descriptor.cellLimit;
    if (hasBeams)
        beams_.resize(descriptor.capacity);
    else
        omnis_.resize(descriptor.capacity);
    cellCounts_.resize(descriptor.capacity);
    colors_.resize(cells);

    const size_t recordSize = hasBeams ? sizeof(BeamRecord) : sizeof(OmniRecord);
    // Sized for 128 records whatever the capacity, matching the full vectors that WriteRecords
    // uploads.
    records_ = device_.CreateBuffer({.size = static_cast<uint32_t>(recordSize * LightGrid::MaximumLights),
                                     .usage = Platform::Gx::BufferUsage::Dynamic,
                                     .bindings = Platform::Gx::BufferBindings::Constant});
    places_ = MakeTable(Format::R32UI, descriptor.capacity * sizeof(uint32_t));
    ranges_ = MakeTable(Format::R32UI, sizeof(grid_.ranges));
    // Large from the start: with 256 bytes or more, the software renderer compiles other programs.
    lights_ = MakeTable(Format::R8UI, 4096);
    // Without cells these buffers stay null; Write skips them, and Bind sets empty slots.
    if (cells == 0)
        return;
    cells_ = MakeTable(Format::Rgba32F, cells * sizeof(LightCell));
    cellColors_ = MakeTable(Format::Rgba32F, cells * sizeof(LightCellColor));
    if (hasBeams)
        rings_ = MakeTable(Format::Rgba32F, cells * sizeof(LightCellRing));
}

LightListHandle::Buffer LightListHandle::MakeTable(Format format, size_t size) const {
    return device_.CreateBuffer({.size = static_cast<uint32_t>(size),
                                 .usage = Platform::Gx::BufferUsage::Dynamic,
                                 .bindings = Platform::Gx::BufferBindings::ShaderReadable,
                                 .elementFormat = format});
}

void LightListHandle::Write(const Buffer& buffer, std::span<const uint8_t> bytes, size_t offset) const {
    if (buffer)
        device_.GetTransfers().Write(*buffer, static_cast<uint32_t>(offset), bytes);
}

// Each slot owns a fixed stretch of cellLimit cells, so changing one light moves no other. With a
// limit of 16, slot 2 starts at cell 32. The count reaches the shaders only with the next records,
// hence the mark.
void LightListHandle::SetLightListEntry(uint32_t slot, const std::vector<LightCell>& cells,
                                        const std::vector<LightCellRing>& rings) {
    CORE_ASSERT(slot < descriptor.capacity && cells.size() <= descriptor.cellLimit &&
                rings.size() <= cells.size());
    const size_t offset = size_t{slot} * descriptor.cellLimit * sizeof(LightCell);
    Write(cells_, AsBytes(cells), offset);
    Write(rings_, AsBytes(rings), offset);
    cellCounts_[slot] = static_cast<uint32_t>(cells.size());
    recordsChanged_ = true;
}

// In a list of omni lights beams_ is empty, so at() throws for any slot.
void LightListHandle::SetLightTransforms(uint32_t slot, const BeamLight& light) {
    beams_.at(slot) = light;
    recordsChanged_ = true;
}

// An empty optional takes the light out of the list at the next WriteRecords.
void LightListHandle::SetOmniLight(uint32_t slot, const std::optional<OmniRecord>& light) {
    omnis_.at(slot) = light;
    recordsChanged_ = true;
}

// Colours beyond the limit are dropped, and with fewer the rest of the slot keeps its old ones.
// The upload waits for CullLights, so many changed slots cost one write.
void LightListHandle::SetLightData(uint32_t slot, const std::vector<LightCellColor>& colors) {
    CORE_ASSERT(slot < descriptor.capacity);
    const size_t count = std::min<size_t>(colors.size(), descriptor.cellLimit);
    std::copy_n(colors.begin(), count, colors_.begin() + size_t{slot} * descriptor.cellLimit);
    colorsChanged_ = true;
}

void LightListHandle::CullLights(const Matrix4f& view, const Matrix4f& projection) {
    if (std::exchange(colorsChanged_, false))
        Write(cellColors_, AsBytes(colors_));
    // The flag is cleared here but its old value is still needed below: changed records call for
    // new lists even when the view is the same.
    const bool recordsChanged = std::exchange(recordsChanged_, false);
    if (recordsChanged)
        WriteRecords();
    if (!recordsChanged && IsEqual(view, view_) && IsEqual(projection, projection_))
        return;
    view_ = view;
    projection_ = projection;
    // Glows get records, but no lists of tiles.
    if (descriptor.kind != LightListKind::Glows)
        FindLights();
}

/// Lights that reach others come first: the lists of the clusters name them by their place.
void LightListHandle::WriteRecords() {
    // Maps a slot to the place of its record. If slots 1 and 3 emit, slot 0 is only visible and
    // slot 2 is neither, the result is 2, 0, NoLight, 1.
    std::vector<uint32_t> places(descriptor.capacity, NoLight);
    uint32_t count = 0;
    const auto add = [&](auto& record, uint32_t slot) {
        record.slot = slot;
        record.cellCount = cellCounts_[slot];
        record.firstCell = slot * descriptor.cellLimit;
        places[slot] = count++;
    };
    if (descriptor.kind == LightListKind::Omni) {
        std::vector<OmniRecord> records(LightGrid::MaximumLights);
        spheres_.clear();
        for (uint32_t slot = 0; slot < omnis_.size(); ++slot) {
            if (!omnis_[slot])
                continue;
            OmniRecord& record = records[count] = *omnis_[slot];
            add(record, slot);
            // Pushed in step with the records, so an index into spheres_ is also the place of the
            // record.
            spheres_.push_back({record.position, record.range});
        }
        Write(records_, AsBytes(records));
    } else {
        std::vector<BeamRecord> records(LightGrid::MaximumLights);
        cones_.clear();
        // Two rounds put emitting lights in front. Only they have cones, so the index of a cone
        // equals the place of its record; mixing the order would make the lists name wrong lights.
        for (const bool isEmitting : {true, false}) {
            for (uint32_t slot = 0; slot < beams_.size(); ++slot) {
                const BeamLight& light = beams_[slot];
                if (light.isEmitting != isEmitting || !(isEmitting || light.isVisible))
                    continue;
                // The argument is evaluated before the call, so the record lands at the old count,
                // and add then raises it.
                add(records[count] = light.record, slot);
                if (isEmitting)
                    cones_.push_back(light.bounds);
            }
        }
        Write(records_, AsBytes(records));
    }
    Write(places_, AsBytes(places));
}

void LightListHandle::FindLights() {
    // Too large for the stack, and the next list has the same view.
    static LightGrid grid;
    static std::array<LightTileBounds, CompactedLightGrid::Tiles> bounds;
    static Matrix4f boundView, boundProjection;
    const bool isOmni = descriptor.kind == LightListKind::Omni;
    // Omni lists don't use the bounds and so must not claim the view: the next list of beams would
    // otherwise take old bounds for current ones.
    const bool isOtherView = !isOmni && !(IsEqual(view_, boundView) && IsEqual(projection_, boundProjection));
    if (isOtherView) {
        boundView = view_;
        boundProjection = projection_;
    }
    // Writes only the bounds and lists of its own tile, so threads need no lock. The bounds are
    // renewed before the cones are tested against them.
    const auto find = [&](uint32_t tile) {
        const uint32_t column = tile % LightGrid::Columns;
        const uint32_t row = tile / LightGrid::Columns;
        if (isOtherView)
            bounds[tile] = {view_, projection_, column, row};
        if (isOmni)
            CullSpheresForTile(grid, spheres_, view_, projection_, column, row);
        else
            CullConesForTile(grid, cones_, bounds[tile], column, row);
    };
    // A few lamps are found sooner than other threads wake up.
    constexpr size_t Few = 16;
    // One of the two vectors is always empty, so the maximum is the number of lights in use. New
    // bounds are worth the threads even with few lights.
    const bool isQuick = !isOtherView && std::max(spheres_.size(), cones_.size()) < Few;
    Core::Concurrency::ParallelFor(CompactedLightGrid::Tiles, find, isQuick ? 1 : 0);
    CompactLightGrid(grid, grid_);
    Write(ranges_, {reinterpret_cast<const uint8_t*>(grid_.ranges.data()), sizeof(grid_.ranges)});
    WriteLights();
}

/// The buffer grows with the lists. It is always written whole, so that nobody waits for earlier draws.
void LightListHandle::WriteLights() {
    // A buffer of 4096 stays until the lists need more; 5000 entries then get one of 8192.
    const size_t size = lights_ ? lights_->GetDescriptor().size : 0;
    if (grid_.lights.size() > size)
        lights_ = MakeTable(Format::R8UI, std::bit_ceil(grid_.lights.size()));
    if (!lights_)
        return;
    // Pads with zeros up to the buffer's size. No range points there, and the next
    // CompactLightGrid clears the vector.
    grid_.lights.resize(lights_->GetDescriptor().size);
    Write(lights_, grid_.lights);
}

// Adds up the lists of whole tiles, so a light that reaches three tiles counts three times.
uint32_t LightListHandle::CountCulledLights() const {
    uint32_t sum = 0;
    for (size_t tile = 0; tile < CompactedLightGrid::Tiles; ++tile)
        sum += grid_.ranges[LightGrid::Slices * CompactedLightGrid::Tiles + tile].count;
    return sum;
}

void LightListHandle::Bind(Platform::Gx::DrawContext& draws) const {
    // A missing texture is set as null, so the slot doesn't keep one from an earlier list.
    const auto setTexture = [&](uint32_t slot, const Core::Types::Ref<TextureHandle>& texture) {
        draws.SetTexture(Stage::Fragment, slot, texture ? texture->GetTexture() : nullptr);
    };
    setTexture(PicturesSlot, pictures_);
    setTexture(ProfilesSlot, descriptor.profiles);
    setTexture(ShadowMapsSlot, descriptor.shadowMaps);
    draws.SetTexture(Stage::Fragment, CellColorsSlot, cellColors_.get());
    draws.SetTexture(Stage::Fragment, RingsSlot, rings_.get());
    draws.SetTexture(Stage::Fragment, RangesSlot, ranges_.get());
    draws.SetTexture(Stage::Fragment, LightsSlot, lights_.get());
    // Records, cells and places go to both stages; the lists of tiles go to the fragment stage
    // alone.
    for (const Stage stage : {Stage::Vertex, Stage::Fragment}) {
        draws.SetConstants(stage, RecordsSlot, records_.get());
        draws.SetTexture(stage, CellsSlot, cells_.get());
        draws.SetTexture(stage, PlacesSlot, places_.get());
    }
}

} // namespace UI::Gx
