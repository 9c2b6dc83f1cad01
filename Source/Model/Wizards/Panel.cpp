/*
 * Stores, copies and builds an LED panel, and keeps the masks and the fill factor that a renderer
 * reads from it. Description lists the fields; three records of its own handle data that depends
 * on the file version or is no document property. Attach and PropertyChanged both lead to
 * UpdateMasks, which turns sizes and pitches into pixel counts, those into shares of the face, and
 * gets masks for these shares from the project's cache. BuildPart works apart from that, from the
 * outer, frame and rib sizes, and reads no pixel numbers.
 */
#include "Model/Wizards/Panel.h"

#include "Model/Base/Project/Project.h"
#include "Model/Wizards/PanelAnnotation.h"
#include "Model/Wizards/PanelMaskTextureCache.h"

#include <algorithm>
#include <cmath>

namespace Model::Wizards {

using Base::BodyModelBuilder;
using Base::ProjectDeserializationContext;
using Base::ProjectSerializationContext;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;

namespace {

namespace Since {
constexpr uint32_t Frames = 220000002; ///< And ribs, gaps between strips, and editable panels.
constexpr uint32_t TwoPitches = 2023000006;
constexpr uint32_t ExtraTexts = 2024000016;
} // namespace Since

/// Of the library's items, as far as this program knows them.
constexpr uint32_t SchemeRevision = 3;

// The cast is unchecked. It holds because the records below are listed in Panel::Description and
// nowhere else.
const Panel& Get(const Wizard& wizard) {
    return static_cast<const Panel&>(wizard);
}
Panel& Get(Wizard& wizard) {
    return static_cast<Panel&>(wizard);
}

// The stream has no names in it, so write and read must keep the same order, types and version
// checks. A value added on one side alone would shift all that follows.
const WizardField::OwnRecord LibraryRecord{
    .write =
        [](const Wizard& wizard, ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
            const Panel& panel = Get(wizard);
            if (context.version >= Since::Frames)
                writer.Write<uint8_t>(panel.libraryItem.editable);
            writer.WriteUuid(panel.libraryItem.identifier);
            writer.Write<uint32_t>(panel.libraryItem.revision);
            writer.Write<uint32_t>(panel.libraryItem.schemeRevision);
            // The number of the program that saves goes out, not the one that was read. So
            // schemeRevisionRecognizedAtSave tells about the last save, and changes with the next
            // one.
            writer.Write<uint32_t>(SchemeRevision);
            writer.WriteString(panel.make.Get());
            writer.WriteString(panel.name.Get());
        },
    .read =
        [](Wizard& wizard, ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
            Panel& panel = Get(wizard);
            if (context.version >= Since::Frames)
                panel.libraryItem.editable = reader.Read<uint8_t>() != 0;
            panel.libraryItem.identifier = reader.ReadUuid();
            panel.libraryItem.revision = reader.Read<uint32_t>();
            panel.libraryItem.schemeRevision = reader.Read<uint32_t>();
            panel.libraryItem.schemeRevisionRecognizedAtSave = reader.Read<uint32_t>();
            panel.make.Store(reader.ReadString());
            panel.name.Store(reader.ReadString());
        },
    .readBlock =
        [](Wizard& wizard, ProjectDeserializationContext& context, const Core::IO::BlockTree& block) {
            Panel& panel = Get(wizard);
            // Read into a number first, as the flag itself is a bool. If the block has no such
            // value, the flag stays as it was.
            uint8_t isEditable = 0;
            if (block.GetUInt8(context, U"Editable", isEditable))
                panel.libraryItem.editable = isEditable != 0;
            block.GetUuid(context, U"LibraryIdentifier", panel.libraryItem.identifier);
            block.GetValue(context, U"LibraryRevision", panel.libraryItem.revision);
            block.GetValue(context, U"LibrarySchemeRevision", panel.libraryItem.schemeRevision);
            block.GetValue(context, U"LibrarySchemeRevisionRecognizedAtSave",
                           panel.libraryItem.schemeRevisionRecognizedAtSave);
            Core::Types::String text;
            if (block.GetString(context, U"Make", text))
                panel.make.Store(text);
            if (block.GetString(context, U"Name", text))
                panel.name.Store(text);
        },
    .copy =
        [](Wizard& wizard, const Wizard& source) {
            // The library item is a plain struct and no document property, so it has to be copied
            // by hand.
            Get(wizard).libraryItem = Get(source).libraryItem;
            Get(wizard).make.Store(Get(source).make.Get());
            Get(wizard).name.Store(Get(source).name.Get());
        }};

/// Older panels have square pixels.
const WizardField::OwnRecord PitchRecord{
    .write =
        [](const Wizard& wizard, ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
            const float width = Get(wizard).pixelPitchWidth.Get();
            const float height = Get(wizard).pixelPitchHeight.Get();
            const bool hasTwo = context.version >= Since::TwoPitches;
            // An older file has room for one pitch and gets the larger: 0.01 by 0.02 is saved as
            // 0.02 and comes back as 0.02 by 0.02. The panel then has fewer pixels, not more.
            writer.Write<float>(hasTwo ? width : std::max(width, height));
            if (hasTwo)
                writer.Write<float>(height);
        },
    .read =
        [](Wizard& wizard, ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
            const auto width = reader.Read<float>();
            Get(wizard).pixelPitchWidth.Store(width);
            // The second number may be read just where the writer put one. Otherwise this would
            // take the first bytes of the next field.
            Get(wizard).pixelPitchHeight.Store(context.version >= Since::TwoPitches ? reader.Read<float>()
                                                                                    : width);
        },
    .readBlock =
        [](Wizard& wizard, ProjectDeserializationContext& context, const Core::IO::BlockTree& block) {
            float pitch = 0;
            // Without a pitch in the block, both properties keep what they have.
            if (!block.GetValue(context, U"PixelPitch", pitch))
                return;
            Get(wizard).pixelPitchWidth.Store(pitch);
            Get(wizard).pixelPitchHeight.Store(pitch);
        },
    .copy =
        [](Wizard& wizard, const Wizard& source) {
            Get(wizard).pixelPitchWidth.Store(Get(source).pixelPitchWidth.Get());
            Get(wizard).pixelPitchHeight.Store(Get(source).pixelPitchHeight.Get());
        }};

const WizardField::OwnRecord ExtraTextRecord{
    .write =
        [](const Wizard& wizard, ProjectSerializationContext& context, Core::IO::StreamWriter& writer) {
            // An older file leaves the text out altogether, because a reader of that version does
            // not expect a string here.
            if (context.version >= Since::ExtraTexts)
                writer.WriteString(Get(wizard).extraText.Get());
        },
    .read =
        [](Wizard& wizard, ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
            if (context.version >= Since::ExtraTexts)
                Get(wizard).extraText.Store(reader.ReadString());
        },
    .copy = [](Wizard& wizard,
               const Wizard& source) { Get(wizard).extraText.Store(Get(source).extraText.Get()); }};

constexpr NumberOptions OfFrames{.since = Since::Frames};
// For numbers that BuildPart does not read. A change of luminance or pixel size leaves the mesh as
// it is.
constexpr NumberOptions Shapeless{.isShape = false};

} // namespace

const WizardClass Panel::Description{
    .type = Type::Panel,
    .typeValue = 0x270000,
    .create = [](Base::Project* project) -> std::unique_ptr<Wizard> {
        return std::make_unique<Panel>(project);
    },
    .name = U"Panel",
    .seed = 0xEBAE58FA,
    .isPartInKey = true,
    .fields = {WizardField::Own(LibraryRecord), WizardField::Number(U"Width", &Panel::width),
               WizardField::Number(U"FrameWidth", &Panel::frameWidth, OfFrames),
               WizardField::Number(U"RibWidth", &Panel::ribWidth, OfFrames),
               WizardField::Number(U"Height", &Panel::height),
               WizardField::Number(U"FrameHeight", &Panel::frameHeight, OfFrames),
               WizardField::Number(U"RibHeight", &Panel::ribHeight, OfFrames),
               WizardField::Number(U"Depth", &Panel::depth), WizardField::Own(PitchRecord),
               WizardField::Number(U"PixelWidth", &Panel::pixelWidth, Shapeless),
               WizardField::Number(U"PixelHeight", &Panel::pixelHeight, Shapeless),
               WizardField::Number(U"PixelStripGapWidth", &Panel::pixelStripGapWidth,
                                   {.since = Since::Frames, .isShape = false}),
               WizardField::Number(U"PixelStripGapHeight", &Panel::pixelStripGapHeight,
                                   {.since = Since::Frames, .isShape = false}),
               WizardField::Number(U"Luminance", &Panel::luminance, Shapeless),
               WizardField::Number(U"Intensity", &Panel::intensity, Shapeless),
               WizardField::Number(U"Weight", &Panel::weight, Shapeless),
               WizardField::Number(U"Rating", &Panel::rating, Shapeless), WizardField::Own(ExtraTextRecord),
               WizardField::Look(0, {.material = U"Material"})},
};

Panel::Panel(Base::Project* project) : Wizard(project, Description) {
    AddPart(screenPart, ScreenPartId, WizardPart::MaterialAssignable | WizardPart::MappingAdjustable);
    AddPart(framePart, FramePartId, 0, {.color = 0xFF151515, .roughness = 0.65f, .metallic = 0.95f});
    annotation.Store(std::make_unique<PanelAnnotation>(*this));
}

Matrix4f Panel::GetDefaultMappingTransformation() const {
    // Moves by half the face, to its lower left corner: (-0.2, -0.2) for a panel of 0.4 by 0.4.
    return Matrix4f::CreateTranslation(-width.Get() / 2, -height.Get() / 2, 0);
}

Core::Types::Uuid Panel::GetTypeIdentifier() const {
    // Editable panels are told apart by make and name, so two that agree in both count as one
    // type, whatever item they came from. The others keep the identifier of their library item.
    constexpr Core::Types::Uuid EditableTypes("839e33c5-7f2d-436a-84b5-5f06da99cf0c");
    return libraryItem.editable ? DeriveTypeIdentifier(EditableTypes, make.Get(), name.Get())
                                : libraryItem.identifier;
}

void Panel::Attach(Base::DocumentNode* owner, bool byUndo, bool reparentOnly) {
    // PropertyChanged leaves the masks alone while the panel is detached, so changes from that
    // time are made up for here. It comes first, so that the masks are there when the base class
    // announces the panel.
    UpdateMasks();
    Wizard::Attach(owner, byUndo, reparentOnly);
}

void Panel::PropertyChanged(uint32_t propertyId, Base::ChangeFlags flags) {
    // The masks come before the notice, so that whoever hears of the change finds the new ones.
    // The range also takes in depth, frame and ribs, which merely costs a look into the cache.
    if (IsAttached() && IsSizeId(propertyId))
        UpdateMasks();
    Wizard::PropertyChanged(propertyId, flags);
    if (!IsAttached())
        return;
    // Calls itself with a more general id. That id must not be a pixel id or the one of the extra
    // text, or the calls would not end.
    if (IsPixelId(propertyId))
        PropertyChanged(DrawingChanged, flags);
    else if (propertyId == ExtraTextId)
        PropertyChanged(PlotAppearanceChanged, flags);
}

// Pixels

namespace {

/// As many as fit. Numbers from a file may be anything.
uint32_t CountPixels(float length, float pitch) {
    // The 0.01 makes up for rounding: a quotient of 99.9999 counts as 100. With 0.4 and 0.0111 it
    // is about 36.04, so 36 pixels fit. Zero, negative and NaN lengths or pitches give 0.
    const float count = pitch > 0 && length > 0 ? length / pitch + 0.01f : 0;
    // Limited before the conversion, since a float beyond the range of uint32_t has no defined
    // result.
    return static_cast<uint32_t>(std::min(count, 65535.0f));
}

/// The part of the length that so many pieces take.
float GetShare(uint32_t count, float piece, float length) {
    // 36 pixels of 0.005 on a length of 0.4 take 0.45 of it. A length of 0 makes this infinite or
    // NaN, which the next line turns into 0.
    const float share = static_cast<float>(count) * piece / length;
    return std::isfinite(share) ? share : 0;
}

} // namespace

uint32_t Panel::GetColumnCount() const {
    return CountPixels(width.Get(), pixelPitchWidth.Get());
}

uint32_t Panel::GetRowCount() const {
    return CountPixels(height.Get(), pixelPitchHeight.Get());
}

void Panel::UpdateMasks() {
    // The cache belongs to the project; without one the old masks and fill factor stay.
    if (!GetProject())
        return;
    using Kind = PanelMaskTextureCache::Kind;
    PanelMaskTextureCache& cache = *GetProject()->panelMaskTextureCache;
    // Shares are taken of the whole face and not of one pitch, so a margin where no further pixel
    // fits counts as dark.
    const auto getSize = [&](float pieceWidth, float pieceHeight) {
        return Vector2f{GetShare(GetColumnCount(), pieceWidth, width.Get()),
                        GetShare(GetRowCount(), pieceHeight, height.Get())};
    };
    const Vector2f size = getSize(pixelWidth.Get(), pixelHeight.Get());
    pixelMask_ = cache.Get(Kind::Pixel, size);
    // Shares of 0.45 and 0.225 give about 0.101. The lower bound keeps the factor above 0 even
    // when no pixel fits, so it can be divided by.
    pixelFillFactor_ = std::max(size.x * size.y, 0x1p-14f);
    const float gapWidth = pixelStripGapWidth.Get();
    const float gapHeight = pixelStripGapHeight.Get();
    // One gap is enough for a mask; the other direction then has a share of 0.
    stripGapMask_ =
        gapWidth > 0 || gapHeight > 0 ? cache.Get(Kind::StripGap, getSize(gapWidth, gapHeight)) : nullptr;
}

// Meshes

void Panel::BuildPart(const WizardPart& part, BodyModelBuilder& builder) const {
    if (part.partId == FramePartId) {
        BuildFrame(builder);
    } else {
        const float w = width.Get();
        const float h = height.Get();
        // At a depth of 0.08 the face lies at 0.042 and the front of the frame at 0.04. In the
        // same plane the two would flicker.
        const float z = GetFront();
        const Vector3f corners[] = {
            {-w / 2, h / 2, z}, {w / 2, h / 2, z}, {w / 2, -h / 2, z}, {-w / 2, -h / 2, z}};
        // Texture coordinates are in metres from the lower left corner, not from 0 to 1.
        builder.AddFlatQuad({corners[0], corners[1], corners[2], corners[3]}, {{-1, 0, 0}, -1},
                            {{0, h}, {w, h}, {w, 0}, {0, 0}});
    }
    builder.GetModel().RefineEdges(CreaseAngle, false);
}

void Panel::BuildFrame(BodyModelBuilder& builder) const {
    const float frameX = frameWidth.Get();
    const float frameY = frameHeight.Get();
    const float ribX = ribWidth.Get();
    const float ribY = ribHeight.Get();
    const float innerWidth = width.Get() - 2 * frameX;
    const float innerHeight = height.Get() - 2 * frameY;
    const auto addBox = [&](float x, float y, float boxWidth, float boxHeight) {
        // The matrix stays set in the builder, so every box sets its own, even one in the middle.
        builder.transform = true;
        builder.pointMatrix = Matrix4f::CreateTranslation(x, y, 0);
        builder.AddBox({boxWidth, boxHeight, depth.Get()});
    };
    // One box instead of bars; going on from here would add nothing, as each bar needs a width
    // above 0.
    if (frameX == 0 && frameY == 0 && ribX == 0 && ribY == 0) {
        addBox(0, 0, width.Get(), height.Get());
        return;
    }
    for (const float side : {1.0f, -1.0f}) {
        // The bars above and below take the full width, and the upright ones fit between them. A
        // height of 0.4 with a frame of 0.04 puts the former at 0.18 and -0.18 and leaves 0.32 for
        // the latter.
        if (frameY > 0)
            addBox(0, side * (height.Get() - frameY) / 2, width.Get(), frameY);
        if (frameX > 0)
            addBox(side * (width.Get() - frameX) / 2, 0, frameX, innerHeight);
        // An upright rib cuts the level one into two halves. An inner width of 0.32 and a rib of
        // 0.04 give halves of 0.14 with their middles at 0.09 and -0.09, so they reach from the
        // rib to the frame.
        const float half = (innerWidth - ribX) / 2;
        if (ribY > 0 && ribX != 0)
            addBox(side * (ribX + half) / 2, 0, half, ribY);
    }
    // Stands in the middle, so it is added once, outside the loop over the sides.
    if (ribX > 0)
        addBox(0, 0, ribX, innerHeight);
    // With no upright rib in the way, the level one is a single piece.
    if (ribY > 0 && ribX == 0)
        addBox(0, 0, innerWidth, ribY);
}

} // namespace Model::Wizards
