/*
 * Turns the DMX levels of a patch into a picture: a matrix with 2 x 2 pixels for each cell, or a
 * cloth with scattered LEDs of one pixel each. TakeLevels copies the levels from the universe,
 * then Paint makes an image if the size has changed and colours it through GetCellColor. The mode
 * that FindMode gives says how many channels a cell has and what they do; channel list, levels and
 * colours all go by it. Changes are followed only while attached, and Attach itself takes the
 * levels and paints.
 */
#include "Model/Base/Resources/TextureGenerator.h"

#include "Core/RandomGenerator.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <algorithm>
#include <numbers>

namespace Model::Base {

using Core::Imaging::Image;
using Core::Types::Color;
using Core::Types::String;
using Core::Types::Uuid;

namespace {

namespace Since {
constexpr uint32_t Dimmers = 240000010; ///< As a mode of the patch, as the next.
constexpr uint32_t ModesWithWhite = 2020000020;
constexpr uint32_t Kind = 2024000020;
} // namespace Since

void ListMatrix(const auto& fields) {
    fields(&TextureGenerator::columns, &TextureGenerator::rows);
}

void ListStarCloth(const auto& fields) {
    using Generator = TextureGenerator;
    fields(&Generator::width, &Generator::height, &Generator::ledDiameter, &Generator::ledCount,
           &Generator::cellCount);
}

/// What a channel of a cell does.
enum class Role : uint8_t { Dimmer, Intensity, White, Red, Green, Blue };

/// With a place for the number of the cell.
String GetChannelName(Role role) {
    switch (role) {
    case Role::Dimmer:
        return U"Dimmer {0}";
    case Role::Intensity:
        return U"Intensity {0}";
    case Role::White:
        return U"White {0}";
    case Role::Red:
        return U"Red {0}";
    case Role::Green:
        return U"Green {0}";
    case Role::Blue:
        return U"Blue {0}";
    }
    return nullptr;
}

/// As consoles know it.
uint32_t GetFeature(Role role) {
    switch (role) {
    case Role::White:
        return 3;
    case Role::Red:
        return 4;
    case Role::Green:
        return 5;
    case Role::Blue:
        return 6;
    default:
        return 1;
    }
}

/// Light of these levels, as the screen shows it.
Color EncodeLight(uint32_t red, uint32_t green, uint32_t blue) {
    // Worked out once, at the first call. The arguments serve as indices, so none may exceed 255.
    // On the sRGB curve, level 128 becomes 188.
    static const std::array<uint8_t, 256> table = [] {
        std::array<uint8_t, 256> bytes;
        for (size_t level = 0; level < bytes.size(); ++level) {
            const float light = static_cast<float>(level) / 255;
            bytes[level] =
                static_cast<uint8_t>(Core::Types::ConvertLinearToSrgb({light, 0, 0}).x * 255 + 0.5f);
        }
        return bytes;
    }();
    return Color::FromBytes(table[red], table[green], table[blue]);
}

/// 0 when no picture can be so large.
uint32_t ToSide(double size) {
    // Checked before the cast, which is undefined for numbers that don't fit. Infinity and NaN
    // give 0 too.
    return size >= 1 && size < TextureGenerator::MaxSide + 1 ? static_cast<uint32_t>(size) : 0;
}

} // namespace

struct TextureGenerator::Mode {
    Uuid identity;
    uint16_t channelCount;
    Role roles[5];
};

// The patch mode is the index, so the rows must keep the order of the PatchMode values. A number
// beyond them gives null: then there are no channels, and cells are black.
const TextureGenerator::Mode* TextureGenerator::FindMode() const {
    using enum Role;
    static constexpr Mode Modes[] = {
        {Uuid("5643ba0b-b9b8-441f-9a64-484e5b161372"), 1, {Dimmer}},
        {Uuid("3602b375-ee6b-4f8a-94e5-9a6b8bd498d4"), 3, {Red, Green, Blue}},
        {Uuid("f20ee4af-174c-4106-8d93-7f5d64cac7e9"), 4, {White, Red, Green, Blue}},
        {Uuid("9b2e0c3f-ea65-4a26-8b78-978d2123df91"), 4, {Red, Green, Blue, White}},
        {Uuid("0f8b2849-9ae7-43e8-957c-e17c66d2a5af"), 4, {Intensity, Red, Green, Blue}},
        {Uuid("b688d275-8be2-4737-8909-0f2f2c0344ee"), 5, {Intensity, Red, Green, Blue, White}},
    };
    const auto index = static_cast<uint32_t>(patchMode.Get());
    return index < std::size(Modes) ? &Modes[index] : nullptr;
}

TextureGenerator::TextureGenerator(Project* project, Kind kind)
    : ProjectItem(project, TypeValue::TextureGenerator),
      patchMode(this, PatchModeId, kind == Kind::Matrix ? PatchMode::Rgb : PatchMode::Dimmer), kind_(kind) {}

std::unique_ptr<TextureGenerator> TextureGenerator::Clone(Project* target, bool freshIdentity) const {
    auto clone = std::make_unique<TextureGenerator>(target, kind_);
    if (!freshIdentity)
        clone->SetIdentity(GetIdentity());
    const auto fields = CopyFields(*this, *clone);
    ListMatrix(fields);
    ListStarCloth(fields);
    fields(&TextureGenerator::patchMode);
    return clone;
}

// Channels

Uuid TextureGenerator::GetModeIdentifier() const {
    const Mode* const mode = FindMode();
    return mode ? mode->identity : Uuid();
}

uint64_t TextureGenerator::CountCells() const {
    const auto count = [](const DocumentProperty<int32_t>& property) {
        // Negative counts are taken as 0. In 64 bits, the product of columns and rows can't
        // overflow.
        return static_cast<uint64_t>(std::max(0, property.Get()));
    };
    return kind_ == Kind::Matrix ? count(columns) * count(rows) : count(cellCount);
}

uint16_t TextureGenerator::GetChannelCount() const {
    const Mode* const mode = FindMode();
    // The limit may cut through a cell: 10 x 20 cells of 3 channels want 600 and get 512, which
    // leaves the 171st cell with two. GetCellColor keeps such a cell black.
    return mode ? static_cast<uint16_t>(std::min<uint64_t>(CountCells() * mode->channelCount, 512)) : 0;
}

std::vector<UniversePatchable::Channel> TextureGenerator::GetChannels() const {
    std::vector<Channel> channels(GetChannelCount());
    for (size_t i = 0; i < channels.size(); ++i) {
        // Not null here, as there are no channels to go through without a mode. With red, green
        // and blue, i = 4 has role 1 of the second cell and is called "Green 2".
        const Mode& mode = *FindMode();
        const Role role = mode.roles[i % mode.channelCount];
        channels[i].name = Core::Types::Format(GetChannelName(role), i / mode.channelCount + 1);
        channels[i].feature = GetFeature(role);
    }
    return channels;
}

bool TextureGenerator::TakeLevels() {
    // Without a universe the last levels stay, and the picture with them.
    if (!patch.universe.Get())
        return false;
    DmxUniverse::Levels taken = patch.GetLevels();
    // Levels behind the generator's own channels must not cause a repaint when they change.
    std::fill(taken.begin() + GetChannelCount(), taken.end(), uint8_t{0});
    if (taken == levels_)
        return false;
    levels_ = taken;
    return true;
}

// Painting

void TextureGenerator::Paint(bool clear) {
    // Comes first, as it may replace or drop the image. A new one needs its black ground even when
    // the caller asks for no clearing.
    const bool isNew = UpdateImage();
    if (!image_)
        return;
    if (kind_ == Kind::Matrix)
        PaintMatrix();
    else
        PaintStarCloth(clear || isNew);
    image_->MarkChanged();
}

bool TextureGenerator::UpdateImage() {
    uint32_t imageWidth = 0;
    uint32_t imageHeight = 0;
    if (kind_ == Kind::Matrix) {
        imageWidth = ToSide(2.0 * columns.Get());
        imageHeight = ToSide(2.0 * rows.Get());
    } else {
        // Pixels stand 4 / pi of an LED's diameter apart, which is in millimetres.
        const float pixelsPerMetre =
            1000 * std::numbers::pi_v<float> / 4 / static_cast<float>(ledDiameter.Get());
        // A diameter of 5 gives about 157.08 pixels per metre, so 3 metres become 471 pixels. A
        // diameter of 0 ends in infinity or NaN, for which ToSide gives 0, and there is no image.
        imageWidth = ToSide(pixelsPerMetre * width.Get() + 0.5f);
        imageHeight = ToSide(pixelsPerMetre * height.Get() + 0.5f);
    }
    if (image_ && image_->GetWidth() == imageWidth && image_->GetHeight() == imageHeight)
        return false;
    image_ = nullptr;
    if (imageWidth && imageHeight)
        image_ = Image::Create(Uuid::Create(), imageWidth, imageHeight, Core::Imaging::Alpha::Opaque,
                               Core::Imaging::PixelFormat::Bgra8);
    return true;
}

void TextureGenerator::PaintMatrix() {
    const std::span<uint32_t> pixels = image_->GetPixels();
    const uint32_t stride = image_->GetWidth();
    // Cells run along the rows. With 3 columns the stride is 6: cell 4 is in column 1 of row 1,
    // and its block takes pixels 14 and 15 and, a line below, 20 and 21.
    for (size_t cell = 0; cell < pixels.size() / 4; ++cell) {
        const size_t column = cell % (stride / 2);
        const size_t row = cell / (stride / 2);
        uint32_t* const upper = &pixels[2 * row * stride + 2 * column];
        uint32_t* const lower = upper + stride;
        upper[0] = upper[1] = lower[0] = lower[1] = GetCellColor(cell).value;
    }
}

void TextureGenerator::PaintStarCloth(bool clear) {
    const std::span<uint32_t> pixels = image_->GetPixels();
    // New levels alone don't need this, since they colour the same pixels again. After a change in
    // the number of LEDs, old ones could be left behind.
    if (clear)
        std::ranges::fill(pixels, Color::FromBytes(0, 0, 0).value);
    // The same places in every painting, and on every machine.
    Core::RandomGenerator random(0x3A4D5EE4);
    const uint64_t cells = CountCells();
    // More LEDs than pixels would only cover each other.
    const int64_t count = std::min<int64_t>(ledCount.Get(), static_cast<int64_t>(pixels.size()));
    // Each LED draws one random number whatever its colour, so the places don't depend on the
    // levels. Where two LEDs meet, the later one wins. They take the cells in turn: with 4 cells,
    // LEDs 1, 5 and 9 show cell 1.
    for (int64_t led = 0; led < count; ++led) {
        const Color color = cells ? GetCellColor(led % cells) : Color::FromBytes(0, 0, 0);
        pixels[random.Next() % pixels.size()] = color.value;
    }
}

Color TextureGenerator::GetCellColor(uint64_t cell) const {
    const Mode* const mode = FindMode();
    // A cell is dark unless all its channels lie within the levels. With 512 levels and 3
    // channels, cell 169 ends at 510 and is the last that can be lit.
    if (!mode || (cell + 1) * mode->channelCount > levels_.size())
        return Color::FromBytes(0, 0, 0);
    const uint8_t* const levels = &levels_[cell * mode->channelCount];
    // Leaves the colours as they are in the division by 256 below, for modes without an intensity.
    uint32_t intensity = 256;
    uint32_t white = 0;
    uint32_t colors[3] = {};
    bool hasWhite = false;
    for (uint16_t i = 0; i < mode->channelCount; ++i) {
        switch (mode->roles[i]) {
        case Role::Dimmer:
            colors[0] = colors[1] = colors[2] = levels[i];
            break;
        case Role::Intensity:
            intensity = levels[i];
            break;
        case Role::White:
            white = levels[i] / 2;
            hasWhite = true;
            break;
        // Red, Green and Blue have to stay neighbours in Role, in this order, for the index to run
        // from 0 to 2.
        default:
            colors[static_cast<int>(mode->roles[i]) - static_cast<int>(Role::Red)] = levels[i];
        }
    }
    // White was halved as well, so the sum is at most 127 + 127 = 254, which EncodeLight can take.
    // Red 200 and white 100 at intensity 128 give (50 + 100) * 128 / 256 = 75.
    for (uint32_t& color : colors) // Half of the light is that of the white LED, where there is one.
        color = (white + (hasWhite ? color / 2 : color)) * intensity / 256;
    return EncodeLight(colors[0], colors[1], colors[2]);
}

// Notifications

void TextureGenerator::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    ProjectItem::Attach(owner, byUndo, reparentOnly);
    // With only another parent, the generator keeps its registration, levels and picture.
    if (reparentOnly)
        return;
    SetRegisteredUniverse(patch.universe.Get(), {.byUndo = byUndo});
    TakeLevels();
    Paint(false);
}

void TextureGenerator::Detach(bool byUndo) {
    SetRegisteredUniverse(nullptr, {.byUndo = byUndo});
    ProjectItem::Detach(byUndo);
}

void TextureGenerator::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // Done before the base class hears of the change, so that the picture is up to date by then.
    if (IsAttached())
        UpdateForChange(propertyId, flags);
    ProjectItem::PropertyChanged(propertyId, flags);
}

void TextureGenerator::UpdateForChange(uint32_t propertyId, ChangeFlags flags) {
    switch (propertyId) {
    case PatchId:
        SetRegisteredUniverse(patch.universe.Get(), flags);
        if (TakeLevels())
            Paint(false);
        break;
    // The number of channels depends on these four, so the universe is registered again and the
    // levels are taken anew before the repaint.
    case ColumnsId:
    case RowsId:
    case CellCountId:
    case PatchModeId:
        SetRegisteredUniverse(patch.universe.Get(), flags);
        TakeLevels();
        [[fallthrough]];
    case WidthId:
    case HeightId:
    case LedDiameterId:
    case LedCountId:
        // A change in the make-up of the picture gives the generator a new identity; new levels
        // alone don't.
        SetIdentity(Uuid::Create());
        Paint(true);
        break;
    }
}

void TextureGenerator::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                                     ChangeFlags flags) {
    ProjectItem::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    const bool hasNewLevels =
        propertyId == DmxUniverse::OutputMixed || propertyId == DmxUniverse::OutputReceived;
    // TakeLevels stands last because it changes the levels: it must run only for new output, and
    // only while attached.
    if (hasNewLevels && IsAttached() && TakeLevels())
        Paint(false);
}

// Records

void TextureGenerator::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    if (context.version >= Since::Kind)
        writer.Write<Kind>(kind_);
    SerializeItem(writer);
    // Versions without a kind know only the matrix, so a star cloth is written there with its
    // columns and rows.
    if (kind_ == Kind::Matrix || context.version < Since::Kind)
        ListMatrix(WriteFields(context, writer, *this));
    else
        ListStarCloth(WriteFields(context, writer, *this));
    patch.Serialize(writer);
    // The least that the version takes.
    PatchMode mode = patchMode.Get();
    if (context.version < Since::Dimmers)
        mode = std::max(mode, PatchMode::Rgb);
    else if (context.version < Since::ModesWithWhite)
        mode = std::max(mode, PatchMode::Irgbw);
    writer.Write<PatchMode>(mode);
}

std::unique_ptr<TextureGenerator> TextureGenerator::Deserialize(ProjectDeserializationContext& context,
                                                                Core::IO::StreamReader& reader,
                                                                Project* project) {
    const Kind kind = context.version >= Since::Kind ? reader.Read<Kind>() : Kind::Matrix;
    // Which fields follow depends on the kind, so an unknown one makes the reader fail.
    if (kind != Kind::Matrix && kind != Kind::StarCloth)
        reader.Fail();
    auto generator = std::make_unique<TextureGenerator>(project, kind);
    generator->DeserializeItem(context, reader);
    if (kind == Kind::Matrix)
        ListMatrix(ReadFields(context, reader, *generator));
    else
        ListStarCloth(ReadFields(context, reader, *generator));
    generator->patch.Deserialize(reader);
    ReadProperty(reader, generator->patchMode);
    return CompleteRecord(context, reader, std::move(generator));
}

} // namespace Model::Base
