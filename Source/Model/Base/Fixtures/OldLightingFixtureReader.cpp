/*
 * Turns one block of an old project's tree into a LightingFixture. Read creates the fixture from
 * the stored type, and the private methods fill that same fixture_ in a fixed order: children,
 * parts made from bodies, settings, symbol, snap, features and accessories. Later steps use what
 * earlier ones left, such as the light sources. Read moves fixture_ out at its end, so a reader
 * serves for one call. ReadNeighbours stands apart: it adds accessories to a fixture that is
 * already built.
 */
#include "Model/Base/Fixtures/OldLightingFixtureReader.h"

#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Scenery/SceneState.h"

#include <algorithm>
#include <cmath>

namespace Model::Base {

using Core::IO::BlockTree;
using Core::Types::String;
using Core::Types::XyColor;
using Core::Types::Composite::Vector2f;
using Definition = LightingFixtureDefinition;
using AxisKind = LightingFixturePart::AxisKind;

namespace {

namespace Since {
constexpr uint32_t TurnedPlotBlocks = 20003000; ///< Before, only their places counted.
constexpr uint32_t PlacedThirdLabel = 20007003;
constexpr uint32_t AccessoriesInside = 20009002; ///< Before, they followed their host in its holder.
} // namespace Since

/// Of a conventional fixture whose opening was a rectangle.
constexpr uint32_t RectangularType = 11;

/// Cells of equal size side by side, as panels and battens have them.
struct ApertureGrid {
    uint32_t apertureType = 0;
    bool isVideo = false;
    uint32_t columns = 0;
    uint32_t rows = 0;
    float bodyWidth = 0.3f;
    float bodyHeight = 0.3f;
    float apertureWidth = 0.25f;

    Core::Types::Collections::ValBuffer<LightingFixtureLightSource::Aperture> Build() const;
};

// Lays out columns times rows apertures, row by row, with cell numbers from 1. A body of 0.6 by
// 0.3 with an aperture width of 0.5, 4 columns and 2 rows gives a grid of 0.5 by 0.25, cells of
// 0.125 by 0.125 and a first centre at (-0.1875, -0.0625).
Core::Types::Collections::ValBuffer<LightingFixtureLightSource::Aperture> ApertureGrid::Build() const {
    using LightSource = LightingFixtureLightSource;
    using OpeningShape = ApertureType::OpeningShape;
    const OpeningShape shape = ApertureType::Get(apertureType).shape;
    const uint32_t count = columns * rows;
    // The grid has the shape of the body, and reaches as far as the aperture.
    Vector2f size{apertureWidth, apertureWidth};
    // A single opening that isn't a rectangle stays as wide as it is high. Otherwise the longer
    // side of the body gets the whole aperture width and the shorter one its share. The test of
    // the height keeps two zero sides from being divided.
    if (shape == OpeningShape::Rectangle || count > 1) {
        if (bodyWidth <= bodyHeight && bodyHeight > 0)
            size.x *= bodyWidth / bodyHeight;
        else if (bodyWidth > bodyHeight)
            size.y *= bodyHeight / bodyWidth;
    }
    Vector2f cell{size.x / static_cast<float>(columns), size.y / static_cast<float>(rows)};
    // Such cells have one size in both directions, so the shorter side counts: 0.2 by 0.1 becomes
    // 0.1 by 0.1.
    if (isVideo || (shape == OpeningShape::Round && count > 1))
        cell.x = cell.y = std::min(cell.x, cell.y);
    Core::Types::Collections::ValBuffer<LightSource::Aperture> apertures;
    for (uint32_t i = 0; i < count; ++i)
        apertures.Add({.cell = i + 1,
                       .centre = {(static_cast<float>(i % columns) + 0.5f) * cell.x - size.x / 2,
                                  (static_cast<float>(i / columns) + 0.5f) * cell.y - size.y / 2},
                       .dimensionA = cell.x,
                       .dimensionB = cell.y});
    return apertures;
}

} // namespace

OldLightingFixtureReader::OldLightingFixtureReader(ProjectDeserializationContext& context,
                                                   const BlockTree& block, Project& project)
    : context_(context), block_(block), project_(project) {}

std::unique_ptr<Object> OldLightingFixtureReader::Read() {
    block_.GetValue(context_, U"Type", storedType_);
    // The number 11 is replaced here, but storedType_ keeps it, since AddLightSource chooses the
    // rectangular opening by it.
    fixture_ = LightingFixture::Create(&project_, storedType_ == RectangularType
                                                      ? FixtureTypes::Conventional
                                                      : static_cast<FixtureTypes>(storedType_));
    // An empty list, so that the fixture has one even when no child brings frames. ReadChildren
    // replaces it if one does.
    fixture_->SetSlotFrames(std::make_unique<FrameList>(&project_));
    fixture_->DeserializeFields(context_, block_);
    if (context_.version < Since::TurnedPlotBlocks) {
        for (DocumentProperty<Matrix4f>* const offset :
             {&fixture_->plotTopTransformation, &fixture_->plotFrontTransformation,
              &fixture_->plotSectionTransformation})
            offset->Store(Matrix4f::CreateTranslation(offset->Get().GetTranslation()));
    }
    // The definition comes before the children, because they take its power connector location and
    // these colours.
    colors_ = fixture_->definition.DeserializeBlockTree(context_, block_);
    if (!context_.IsFailed())
        ReadChildren();
    // Bodies become parts only when the children brought none, since AddPartsFromBodies counts on
    // its first part having index 0.
    if (fixture_->librarySchemeRevision < 11 && fixture_->parts.IsEmpty())
        AddPartsFromBodies();
    // Follows the children, as the active optics are stored in a light source. ReadFeatures in
    // turn needs the external accessory that is read here.
    ReadSettings();
    ReadPlotSymbol();
    ReadSnap();
    ReadFeatures();
    fixture_->annotations[0]->ResetPlotTransformations(false);
    fixture_->annotations[1]->ResetPlotTransformations(false);
    fixture_->annotations[2]->DeserializeTransformations(context_, block_, U"PlotBlock");
    if (context_.version < Since::PlacedThirdLabel)
        fixture_->annotations[2]->ResetPlotTransformations(false);
    ReadAccessory(U"FrontMount", fixture_->frontMount);
    ReadAccessory(U"Yoke", fixture_->yoke);
    return LightingFixture::Complete(context_, std::move(fixture_));
}

// Offers each child to the readers in turn: a null result passes it on to the next, and a child
// that none takes is skipped. The first failure ends the loop.
void OldLightingFixtureReader::ReadChildren() {
    const uint32_t connector = fixture_->definition.powerConnectorLocation;
    // A moving head has its base at 0, its yoke at 1 and its head at 2, as AddPartsFromBodies
    // builds them.
    const int32_t lastPart = fixture_->GetType() == FixtureTypes::MovingHead ? 2 : 0;
    for (const BlockTree* const child : block_.GetChildren()) {
        if (auto optics = LightingFixtureOptics::DeserializeBlockTree(context_, *child, &project_))
            AddOptics(std::move(optics));
        else if (auto part =
                     LightingFixturePart::DeserializeBlockTree(context_, *child, &project_, connector))
            fixture_->parts.AppendWithoutUndo(std::move(part));
        else if (auto source = LightingFixtureLightSource::DeserializeBlockTree(context_, *child, &project_,
                                                                                colors_, lastPart))
            fixture_->lightSources.AppendWithoutUndo(std::move(source));
        else if (auto wheel = LightingFixtureWheel::DeserializeBlockTree(context_, *child, &project_))
            fixture_->wheels.AppendWithoutUndo(std::move(wheel));
        else if (auto frames = FrameList::DeserializeBlockTree(context_, *child, &project_))
            fixture_->SetSlotFrames(std::move(frames));
        if (fixture_->parts.GetCount() > Definition::MaxParts)
            context_.SetFailure(U"FixturePart");
        if (context_.IsFailed())
            return;
    }
}

// Optics that lie directly in the fixture block go to the main light source, which is made when
// the first of them finds none.
void OldLightingFixtureReader::AddOptics(std::unique_ptr<LightingFixtureOptics> optics) {
    if (fixture_->lightSources.IsEmpty())
        AddLightSource();
    LightingFixtureLightSource& source = *fixture_->GetMainLightSource();
    source.optics.AppendWithoutUndo(std::move(optics));
    // At -1 no optics are chosen yet, so the first become active. ReadSettings may put the stored
    // choice over this.
    if (source.activeOptics.Get() == -1)
        source.activeOptics.Store(0);
    source.UpdateOpticsNameFlags();
}

// Builds the source from values that lie directly in the fixture block and in its Body block.
// Columns and rows start at 0, and a count of 0 in either gives a source without apertures.
void OldLightingFixtureReader::AddLightSource() {
    using Kind = LightingFixtureLightSource::Kind;
    ApertureGrid grid;
    grid.apertureType = storedType_ == RectangularType ? ApertureType::EvenRectangle : 0;
    uint32_t throwsLight = 1;
    uint32_t projectsVideo = 0;
    float kelvin = 0;
    auto source = std::make_unique<LightingFixtureLightSource>(&project_);
    block_.GetValue(context_, U"ApertureType", grid.apertureType);
    block_.GetValue(context_, U"CellColumns", grid.columns);
    block_.GetValue(context_, U"CellRows", grid.rows);
    block_.GetValue(context_, U"ThrowsLight", throwsLight);
    block_.GetValue(context_, U"ProjectsVideo", projectsVideo);
    block_.GetValue(context_, U"ColorTemperature", kelvin);
    block_.GetValue(context_, U"LampTechnology", source->lampTechnology);
    if (const BlockTree* const body = block_.FindChild(U"Body")) {
        body->GetValue(context_, U"BodyWidth", grid.bodyWidth);
        body->GetValue(context_, U"BodyHeight", grid.bodyHeight);
        body->GetValue(context_, U"BodyApertureWidth", grid.apertureWidth);
    }
    grid.isVideo = projectsVideo;
    source->apertureType = grid.apertureType;
    source->apertures = grid.Build();
    // Video goes before light: with both flags set the source is a video source, and with neither
    // it only glows.
    source->kind = projectsVideo ? Kind::Video : throwsLight ? Kind::Light : Kind::Glow;
    source->partIndex = fixture_->GetType() == FixtureTypes::MovingHead ? 2 : 0;
    source->white = XyColor::FromColorTemperature(kelvin);
    source->auxiliaryColors = colors_;
    fixture_->lightSources.AppendWithoutUndo(std::move(source));
}

// Parts from bodies

const LightingFixtureBody::Shape& OldLightingFixtureReader::GetShape(uint32_t part) const {
    return fixture_->parts.At(part)->body->GetShape();
}

// The new part's index is the number of parts before the call, so callers add base, yoke and head
// in that order for parentIndex to fit.
bool OldLightingFixtureReader::AddPart(const String& bodyName, const LightingFixturePart::Joint& joint) {
    const BlockTree* const content = block_.FindChild(bodyName);
    if (!content)
        return false;
    uint32_t connector = fixture_->definition.powerConnectorLocation;
    content->GetValue(context_, U"PowerConnectorLocation", connector);
    auto body = LightingFixtureBody::DeserializeBlockTree(context_, *content, bodyName, &project_,
                                                          joint.origin, connector);
    if (!body)
        return false;
    fixture_->parts.AppendWithoutUndo(
        std::make_unique<LightingFixturePart>(&project_, joint, std::move(body)));
    return true;
}

// A moving head gets up to three parts, a moving yoke up to two, and other types one at most. A
// missing body ends the chain, since the next joint would lack its parent.
void OldLightingFixtureReader::AddPartsFromBodies() {
    const Definition& definition = fixture_->definition;
    const FixtureTypes type = fixture_->GetType();
    if (type != FixtureTypes::MovingHead && type != FixtureTypes::MovingYoke) {
        if (AddPart(U"Body", {}) && type == FixtureTypes::MovingMirror)
            MoveOrigin({0, GetShape(0).height / 2, GetShape(0).length / 2});
        return;
    }
    if (!AddPart(U"YokeBaseBody", {}))
        return;
    const float baseLength = GetShape(0).length;
    const bool hasPitch = type == FixtureTypes::MovingHead && definition.pitchRange > 0;
    // With a pitch range, the yoke of a moving head turns about the negative z axis as pitch,
    // otherwise about the negative y axis as pan. The joint lies one base length along negative y.
    const LightingFixturePart::Joint pan{.parentIndex = 0,
                                         .axis = hasPitch ? AxisKind::Pitch : AxisKind::Pan,
                                         .axisIndex = 1,
                                         .origin = {0, -baseLength, 0},
                                         .direction = hasPitch ? Vector3f{0, 0, -1} : Vector3f{0, -1, 0},
                                         .range = definition.panRange,
                                         .minimumTime = definition.panMinimumTime};
    if (!AddPart(U"YokeBody", pan) || type == FixtureTypes::MovingYoke)
        return;
    // With a base length of 0.2, a yoke length of 0.4 and a yoke height of 0.1, y is 0.05 - 0.6 =
    // -0.55. Once the head is there, MoveOrigin shifts the fixture by the opposite, 0.55.
    const Vector3f pivot{0, GetShape(1).height / 2 - (GetShape(1).length + baseLength), 0};
    const LightingFixturePart::Joint tilt{.parentIndex = 1,
                                          .axis = AxisKind::Tilt,
                                          .axisIndex = 1,
                                          .origin = pivot,
                                          .direction = {1, 0, 0},
                                          .range = definition.tiltRange,
                                          .minimumTime = definition.tiltMinimumTime};
    if (AddPart(U"Body", tilt))
        MoveOrigin(pivot * -1);
}

// Each scene state has a transformation of its own and needs the same offset, or the fixture would
// change its place between scenes.
void OldLightingFixtureReader::MoveOrigin(const Vector3f& offset) {
    const Matrix4f move = Matrix4f::CreateTranslation(offset);
    fixture_->transformation.Store(move * fixture_->transformation.Get());
    for (SceneState* const state : fixture_->sceneStates)
        state->transformation.Store(move * state->transformation.Get());
}

// What the user has set

void OldLightingFixtureReader::ReadSettings() {
    LightingFixture& fixture = *fixture_;
    const auto read = [this](const String& name, auto& property) {
        ReadProperty(context_, block_, name, property);
    };
    read(U"Circuit", fixture.circuit);
    String stream;
    if (block_.GetString(context_, U"VideoStream", stream))
        fixture.videoStream.Store({{}, stream, {}});
    ReadFlag(context_, block_, U"DisplayTestCard", fixture.displayTestCard);
    read(U"InvertPan", fixture.invertPan);
    read(U"LimitPanStart", fixture.limitPanStart);
    read(U"LimitPanEnd", fixture.limitPanEnd);
    read(U"InvertTilt", fixture.invertTilt);
    read(U"LimitTiltStart", fixture.limitTiltStart);
    read(U"LimitTiltEnd", fixture.limitTiltEnd);
    read(U"InvertPitch", fixture.invertPitch);
    read(U"InvertColorMix", fixture.invertColorMix);
    read(U"SimulateFocus", fixture.simulateFocus);
    read(U"InternalAccessory", fixture.internalAccessory);
    read(U"ExternalAccessory", fixture.externalAccessory);
    read(U"PlotSymbolUse", fixture.plotSymbolUse);
    read(U"PlotSymbolColorByFilter", fixture.plotSymbolColorByFilter);
    read(U"PlotSymbolFocus", fixture.plotSymbolFocus);
    read(U"PlotSymbolShowOptics", fixture.plotSymbolShowOptics);
    read(U"PlotSymbolShowWattage", fixture.plotSymbolShowWattage);
    // Comes after AddOptics may have chosen index 0. Without a light source there is no place for
    // the value.
    if (LightingFixtureLightSource* const source = fixture.GetMainLightSource())
        read(U"ActiveOptics", source->activeOptics);
    read(U"ThrowsLightOverride", fixture.throwsLight);
}

// Looks for the newest form first. The third form wraps the symbol in a holder, and a holder
// without a symbol ends the search with no look at the second form. A missing symbol leaves the
// property alone, but one that can't be read fails the context.
void OldLightingFixtureReader::ReadPlotSymbol() {
    const BlockTree* symbol = block_.FindChild(U"PlotSymbol_v4");
    if (!symbol) {
        const BlockTree* const holder = block_.FindChild(U"PlotSymbol_v3");
        symbol = holder ? holder->FindChild(U"PlotSymbol") : block_.FindChild(U"PlotSymbol_v2");
    }
    if (!symbol)
        return;
    auto read = PlotSymbol::DeserializeBlockTree(context_, *symbol, &project_, symbol->GetName());
    if (!read)
        context_.SetFailure(symbol->GetName());
    fixture_->plotSymbol.Store(std::move(read));
}

// The newer form stores the choice itself, the older one an angle: 36 gives By30, 37 By45 and 67
// By90, while less than 15, or 135 and more, gives None. The angle is asked for only without the
// newer value, and with neither the present choice stays.
void OldLightingFixtureReader::ReadSnap() {
    using Snaps = LightingFixture::PlotSymbolSnaps;
    Snaps snap = fixture_->plotSymbolSnap.Get();
    float angle = 0;
    if (!block_.GetValue(context_, U"PlotSymbolSnap_v2", snap) &&
        block_.GetValue(context_, U"PlotSymbolSnap", angle))
        snap = angle >= 15 && angle < 37    ? Snaps::By30
               : angle >= 37 && angle < 67  ? Snaps::By45
               : angle >= 67 && angle < 135 ? Snaps::By90
                                            : Snaps::None;
    fixture_->plotSymbolSnap.Store(snap);
}

void OldLightingFixtureReader::ReadFeatures() {
    LightingFixtureFeatures& features = fixture_->features;
    features.DeserializeBlockTree(context_, block_);
    const LightingFixtureOptics* const optics = fixture_->GetActiveOptics();
    // With a mean field angle of 36 degrees, a depth of 0 becomes 1 - 0.2 * 1 = 0.8 and 0.5
    // becomes 0.9, while 1 stays 1. Without optics there is no angle to convert by.
    if (fixture_->externalAccessory.Get() != LightingFixture::AccessoryTypes::BarnDoors || !optics)
        return;
    // The depths of barn doors counted from the edge of the beam.
    for (float& depth : features.bladeInsertions)
        depth = 1 - optics->maximumField.GetMeanAngle() / 180 * (1 - depth);
}

// The accessory lies two levels down, in a LightingFixture block inside the named holder. If
// either is missing, or the context has failed, the place stays as it is.
void OldLightingFixtureReader::ReadAccessory(const String& name,
                                             DocumentNodeProperty<LightingFixture>& place) {
    const BlockTree* const holder = block_.FindChild(name);
    const BlockTree* const content = holder ? holder->FindChild(U"LightingFixture") : nullptr;
    if (content && !context_.IsFailed())
        fixture_->TakeAccessory(context_, place,
                                LightingFixture::DeserializeBlockTree(context_, *content, project_));
}

// Takes the blocks at positions 1 and 2 and puts each where its type belongs, whatever their
// order; other types are dropped. Blocks without a fixture count as positions too. CompleteParts
// runs once at the end, when the accessories are in place.
void OldLightingFixtureReader::ReadNeighbours(ProjectDeserializationContext& context, const BlockTree& holder,
                                              LightingFixture& fixture) {
    if (context.version >= Since::AccessoriesInside)
        return;
    int position = 0; // The first block is that of the fixture itself, and two may follow.
    for (const BlockTree* const neighbour : holder.GetChildren()) {
        const BlockTree* const content = neighbour->FindChild(U"LightingFixture");
        std::unique_ptr<Object> accessory;
        if (position > 0 && position < 3 && content)
            accessory = LightingFixture::DeserializeBlockTree(context, *content, *fixture.GetProject());
        ++position;
        if (!accessory)
            continue;
        const FixtureTypes type = static_cast<const LightingFixture&>(*accessory).GetType();
        if (type == FixtureTypes::FrontMountMirror)
            fixture.TakeAccessory(context, fixture.frontMount, std::move(accessory));
        else if (type == FixtureTypes::MovingYoke)
            fixture.TakeAccessory(context, fixture.yoke, std::move(accessory));
    }
    fixture.CompleteParts();
}

} // namespace Model::Base
