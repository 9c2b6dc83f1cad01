/*
 * Makes fixtures with bodies, light sources, wheels and DMX modes, all in code. A maker first
 * creates the node and numbers it, then adds the pieces, and a lamp ends with CompleteParts. The
 * order counts, because pieces refer to each other by position: joints and light sources to parts,
 * commands to wheels and cells. Identities that fixtures of one type have in common are fixed or
 * derived from a fixed one, and the others are the builder's next numbers. The caller owns the
 * result, puts it into a list and may give it an address with Patch.
 */
#include "DemoProject/SampleFixtures.h"

#include "Core/Imaging/Image.h"
#include "Core/Types/ColorMatrix.h"
#include "DemoProject/Builder.h"
#include "Model/Base/Universes/DmxUniverse.h"

#include <algorithm>
#include <cmath>
#include <numbers>

using namespace Model::Base;
using AxisKind = LightingFixturePart::AxisKind;
using BodyKind = LightingFixtureBody::Kind;
using Command = FixtureControllerParameter::Command;
using Core::Types::String;
using Core::Types::Composite::Vector2f;
using FixtureTypes = LightingFixture::FixtureTypes;
using Model::RealTime::ControlRequest;

namespace {

constexpr Core::Types::Color Housing = 0xFF202020;

// The library identifier is the same for all fixtures of one kind, while the identity from the
// builder belongs to this one.
std::unique_ptr<LightingFixture> Create(Builder& builder, FixtureTypes type, const String& name,
                                        const Core::Types::Uuid& library) {
    std::unique_ptr<LightingFixture> fixture = LightingFixture::Create(builder.project.get(), type);
    builder.Identify(*fixture);
    fixture->libraryIdentifier = library;
    fixture->name.Store(name);
    auto slot = std::make_unique<FrameList>(builder.project.get());
    slot->name.Store(U"Slot frames");
    // This list is a copy of no other, so it is its own original. The gobo wheel does it
    // differently: there, the lists of all heads name one original.
    slot->originalIdentity = builder.Identify(*slot).GetIdentity();
    fixture->slotFrames.Store(std::move(slot));
    return fixture;
}

// The position of a part in the list is its index for joints and light sources, so a parent has to
// be added before its children.
void AddPart(LightingFixture& fixture, const LightingFixturePart::Joint& joint,
             LightingFixtureBody::Shape shape) {
    // Whatever position and colour the caller has given are replaced. The body starts at its
    // joint, and with an empty joint at the fixture's origin.
    shape.position = joint.origin;
    shape.color = Housing;
    fixture.parts.AppendWithoutUndo(std::make_unique<LightingFixturePart>(
        fixture.GetProject(), joint, LightingFixtureBody::Create(fixture.GetProject(), shape)));
}

// The two fields are the ends of the zoom. Lamps without one pass the same field twice.
void AddOptics(LightingFixtureLightSource& source, const LightingFixtureOptics::Field& narrow,
               const LightingFixtureOptics::Field& wide) {
    auto optics = std::make_unique<LightingFixtureOptics>(source.GetProject());
    optics->minimumField = narrow;
    optics->maximumField = wide;
    source.optics.AppendWithoutUndo(std::move(optics));
}

/// Its cell has the next number.
void AddLightSource(LightingFixture& fixture, uint32_t apertureType, int32_t part, float aperture,
                    const LightingFixtureOptics::Field& narrow, const LightingFixtureOptics::Field& wide) {
    auto source = std::make_unique<LightingFixtureLightSource>(fixture.GetProject());
    source->kind = LightingFixtureLightSource::Kind::Light;
    source->apertureType = apertureType;
    source->partIndex = part;
    // Counted before the source is appended, so the first gets cell 1 and the second cell 2.
    source->apertures.Add({.cell = fixture.lightSources.GetCount() + 1,
                           .dimensionA = aperture,
                           .dimensionB = aperture}); // The height, of rectangles.
    AddOptics(*source, narrow, wide);
    // The optics added just now, which are the only ones so far.
    source->activeOptics.Store(0);
    fixture.lightSources.AppendWithoutUndo(std::move(source));
}

/// What passes of the light's red, green and blue (ACEScg).
FilterColor MakeFlag(const Core::Types::Composite::Vector3f& transmission) {
    constexpr float White = 6000; // Of ACEScg.
    return {Core::Types::XyyColor::FromXyz(Core::Types::ConvertAp1ToXyz(transmission)), White};
}

LightingFixturePart::Joint MakePan(float baseLength, float range) {
    // Turns against part 0, which therefore has to be the base. The joint lies at the base's lower
    // end: with a length of 0.12 at y = -0.12, as fixtures hang and down is negative.
    return {.parentIndex = 0,
            .axis = AxisKind::Pan,
            .axisIndex = 1,
            .origin = {0, -baseLength, 0},
            .direction = {0, -1, 0},
            .range = range,
            .minimumTime = 3};
}

// Just for types with a single part; CreateSimple builds the moving yoke from two.
LightingFixtureBody::Shape GetShape(FixtureTypes type) {
    switch (type) {
    case FixtureTypes::Conventional:
        return {.kind = BodyKind::UprightProfile,
                .width = 0.2f,
                .height = 0.24f,
                .length = 0.6f,
                .apertureWidth = 0.16f};
    case FixtureTypes::MovingMirror:
        return {.kind = BodyKind::MirrorScanner,
                .width = 0.25f,
                .height = 0.2f,
                .length = 0.9f,
                .apertureWidth = 0.1f};
    case FixtureTypes::FrontMountMirror:
        return {.kind = BodyKind::BoxAccessory,
                .width = 0.18f,
                .height = 0.18f,
                .length = 0.2f,
                .apertureWidth = 0.14f};
    default:
        // Width, height and length keep the defaults of the shape.
        return {.kind = BodyKind::Can, .apertureWidth = 0.2f};
    }
}

void Mount(LightingFixture& host, DocumentNodeProperty<LightingFixture>& place,
           std::unique_ptr<LightingFixture> accessory) {
    // Set before the move, which leaves the pointer empty. The host owns the accessory, and this
    // is the way back.
    accessory->host.Store(&host);
    place.Store(std::move(accessory));
}

/// Metal with holes, through which the light passes.
template <typename IsHole>
ImageStoredImage::Handle DrawGobo(Builder& builder, const Core::Types::Uuid& id, IsHole isHole) {
    ImageStore* const store = builder.project->imageStore.Get();
    // The first fixture draws, and later ones in the same project get that picture. The function
    // isn't asked again, so an identity must stand for one pattern.
    if (const ImageStoredImage::Handle drawn = ImageStoredImage::Find(id, store))
        return drawn;
    constexpr int Size = 256;
    const auto image = Core::Imaging::Image::Create(id, Size, Size, Core::Imaging::Alpha::Present,
                                                    Core::Imaging::PixelFormat::Bgra8);
    for (int i = 0; i < Size * Size; ++i) {
        // The middle of the pixel, in a square from -1 to 1: column 0 is at about -0.996 and
        // column 255 at 0.996. No pixel lies exactly on an axis, and y grows with the rows.
        const float x = 2 * (static_cast<float>(i % Size) + 0.5f) / Size - 1;
        const float y = 2 * (static_cast<float>(i / Size) + 0.5f) / Size - 1;
        // A hole is fully transparent, and the metal is opaque black.
        image->GetPixels()[static_cast<size_t>(i)] = isHole(x, y) ? 0 : 0xFF000000;
    }
    return ImageStoredImage::Create(image, store);
}

// Takes two numbers from the builder, one for the frame and one for the gobo. CreateGobos replaces
// the second.
void AddGobo(Builder& builder, FrameList& list, const String& name, const ImageStoredImage::Handle& image) {
    FrameList::Frame& frame = builder.Add(list.frames);
    auto gobo = std::make_unique<Gobo>(builder.project.get());
    gobo->name.Store(name);
    gobo->image.Store(image);
    builder.Identify(*gobo);
    frame.gobo.Store(std::move(gobo));
}

std::unique_ptr<FrameList> CreateGobos(Builder& builder) {
    auto list = std::make_unique<FrameList>(builder.project.get());
    list->name.Store(U"Gobos");
    // The open position: a frame without a gobo. So the three gobos have the indices 1 to 3.
    builder.Add(list->frames);
    AddGobo(
        builder, *list, U"Dots",
        DrawGobo(builder, Core::Types::Uuid("1b8f5a52-0d5c-4c8e-9a3e-3f4c8a2b6d01"), [](float x, float y) {
            // The remainder is the offset to the nearest multiple of 0.5, so x = 0.6 gives 0.1.
            // This repeats a dot with a radius of 0.15 on a grid.
            return std::hypot(std::remainder(x, 0.5f), std::remainder(y, 0.5f)) < 0.15f;
        }));
    AddGobo(
        builder, *list, U"Star",
        DrawGobo(builder, Core::Types::Uuid("1b8f5a52-0d5c-4c8e-9a3e-3f4c8a2b6d02"), [](float x, float y) {
            // The edge swings between the radii 0.2 and 0.8 five times around. The angle is zero
            // towards the first rows, so one point of the star looks there.
            return std::hypot(x, y) < 0.5f + 0.3f * std::cos(5 * std::atan2(x, -y));
        }));
    // One bar at each multiple of 0.4, and 0.16 wide, as the distance counts to both sides.
    AddGobo(builder, *list, U"Bars",
            DrawGobo(builder, Core::Types::Uuid("1b8f5a52-0d5c-4c8e-9a3e-3f4c8a2b6d03"),
                     [](float x, float) { return std::abs(std::remainder(x, 0.4f)) < 0.08f; }));
    // The open frame and three gobos. Who adds a gobo here has to change this, and the range of
    // the gobo channels, too.
    list->originalFrameCount = 4;
    list->originalIdentity = Core::Types::Uuid("1b8f5a52-0d5c-4c8e-9a3e-3f4c8a2b6d04");
    list->SetIdentity(list->originalIdentity); // All heads have copies of one list.
    // Starts at 1, since frame 0 has no gobo. Derived from the list and the index, the Star is the
    // same gobo in all heads. The frames keep the builder's numbers.
    for (uint32_t i = 1; i < list->frames.GetCount(); ++i)
        list->frames.At(i)->gobo->SetIdentity(Core::Types::Uuid::CreateNameBased(list->originalIdentity, i));
    return list;
}

// An open frame and seven filters make eight frames, which is the range of the channel "Colour" in
// CreateAllRounderMode. The list has a fixed identity, as that of the gobos; the filters have the
// builder's numbers.
std::unique_ptr<FrameList> CreateColours(Builder& builder) {
    auto list = std::make_unique<FrameList>(builder.project.get());
    list->name.Store(U"Colour wheel");
    builder.Add(list->frames);
    for (const uint32_t color :
         {0xFFE0202A, 0xFFFF8020, 0xFFFFE020, 0xFF20B040, 0xFF20C0E0, 0xFF2040E0, 0xFFD040D0}) {
        auto filter = std::make_unique<Filter>(builder.project.get());
        filter->color.Store(FilterColor::FromSrgb(color));
        builder.Identify(*filter);
        builder.Add(list->frames).filter.Store(std::move(filter));
    }
    list->originalIdentity = Core::Types::Uuid("1b8f5a52-0d5c-4c8e-9a3e-3f4c8a2b6d05");
    list->SetIdentity(list->originalIdentity);
    return list;
}

void AddWheel(LightingFixture& fixture, std::unique_ptr<FrameList> frames) {
    auto wheel = std::make_unique<LightingFixtureWheel>(fixture.GetProject());
    // Read before the list is moved away in the next line.
    wheel->name = frames->name.Get();
    wheel->frameList.Store(std::move(frames));
    // Commands count wheels from 1 in this order: in the all-rounder, gobos are 1 and colours 2.
    fixture.wheels.AppendWithoutUndo(std::move(wheel));
}

// DMX modes

/// Over the whole range of the channel, unless it says otherwise.
Command MakeCommand(uint32_t type, uint32_t identifier, float fromValue = 0, float toValue = 1,
                    uint16_t from = 0, uint16_t to = 255) {
    Command command;
    command.type = type;
    command.identifier = identifier;
    // Relies on the flags from cyan to cold having successive numbers in ControlRequest. These get
    // index 0, for the fixture as a whole, and others, such as zoom, get 1. Who needs another
    // wheel, cell or blade sets first and last afterwards.
    const bool isOfWholeFixture = ControlRequest::CyanFlag <= type && type <= ControlRequest::ColdFlag;
    command.first = command.last = isOfWholeFixture ? 0 : 1;
    // The channel's value "from" stands for fromValue, and "to" for toValue.
    command.from = from;
    command.to = to;
    command.fromValue = fromValue;
    command.toValue = toValue;
    return command;
}

void AddChannel(FixtureControllerMode& mode, const String& name, std::vector<Command> commands) {
    FixtureControllerParameter parameter;
    parameter.name = name;
    parameter.commands = std::move(commands);
    mode.parameters.push_back(std::move(parameter));
}

/// Two channels for one value.
void AddFineChannel(FixtureControllerMode& mode, const String& name, uint32_t type) {
    // Both bytes together make one value, hence the range up to 65535.
    AddChannel(mode, name, {MakeCommand(type, ControlRequest::Position, 0, 1, 0, 65535)});
    mode.parameters.back().resolution = FixtureControllerParameter::Resolution::Coarse;
    // The size after adding the coarse channel is the index of the fine one, which comes next. In
    // an empty mode, pan is at 0 and its fine channel at 1; tilt is at 2 and its fine channel at
    // 3. So this has to be set before the next call.
    mode.parameters.back().fineChannel = static_cast<int16_t>(mode.parameters.size());
    // Without commands of its own; it holds the place in the DMX layout.
    AddChannel(mode, name + U" fine", {});
    mode.parameters.back().resolution = FixtureControllerParameter::Resolution{2}; // Read with the first one.
}

// Appends, so a fixture that gets another mode has to drop its old controller first, as
// CreateAllRounder does.
void AddController(Builder& builder, Fixture& fixture, FixtureControllerMode mode) {
    mode.name = U"Standard";
    auto controller = std::make_unique<FixtureController>(fixture);
    builder.Identify(*controller);
    controller->modes.push_back(std::move(mode));
    // The mode added just now.
    controller->activeMode.Store(0);
    fixture.controllers.AppendWithoutUndo(std::move(controller));
}

// Open up to 31, strobe from 32 to 239 and closed from 240 on. The ranges meet without a gap, so
// each value has one state. The strobe's range has a second command, which raises the frequency
// from 0 to 1 within it. At level 0 the shutter is open, so a lamp whose channels are all zero is
// dark through its dimmer.
void AddShutterChannel(FixtureControllerMode& mode) {
    AddChannel(mode, U"Shutter",
               {MakeCommand(ControlRequest::Shutter, ControlRequest::OpenShutter, 0, 0, 0, 31),
                MakeCommand(ControlRequest::Shutter, ControlRequest::Strobe, 0, 0, 32, 239),
                MakeCommand(ControlRequest::StrobeFrequency, 0, 0, 1, 32, 239),
                MakeCommand(ControlRequest::Shutter, ControlRequest::CloseShutter, 0, 0, 240, 255)});
}

// The order of the calls is the DMX layout, which lists of levels have to follow: pan 1 and 2,
// tilt 3 and 4, dimmer 5, shutter 6, cyan, magenta and yellow 7 to 9, zoom 10 and gobo 11.
FixtureControllerMode CreateHeadMode() {
    FixtureControllerMode mode;
    mode.identity = Core::Types::Uuid("7f0c1c2e-58a6-4c0f-8f6c-0b1f6a2d3e01");
    AddFineChannel(mode, U"Pan", ControlRequest::Pan);
    AddFineChannel(mode, U"Tilt", ControlRequest::Tilt);
    AddChannel(mode, U"Dimmer", {MakeCommand(ControlRequest::Dimmer, ControlRequest::EmitterLevels)});
    AddShutterChannel(mode);
    AddChannel(mode, U"Cyan", {MakeCommand(ControlRequest::CyanFlag, 0)});
    AddChannel(mode, U"Magenta", {MakeCommand(ControlRequest::MagentaFlag, 0)});
    AddChannel(mode, U"Yellow", {MakeCommand(ControlRequest::YellowFlag, 0)});
    AddChannel(mode, U"Zoom", {MakeCommand(ControlRequest::Zoom, 0)});
    // Frames count from 1 here: 1 is the open one, and 4 the last gobo of CreateGobos.
    AddChannel(mode, U"Gobo", {MakeCommand(ControlRequest::WheelPosition, ControlRequest::Position, 1, 4)});
    return mode;
}

// Four channels: intensity, and then red, green and blue.
FixtureControllerMode CreateWashMode() {
    FixtureControllerMode mode;
    mode.identity = Core::Types::Uuid("7f0c1c2e-58a6-4c0f-8f6c-0b1f6a2d3e02");
    AddChannel(mode, U"Intensity", {MakeCommand(ControlRequest::Intensity, 0)});
    const String names[] = {U"Red", U"Green", U"Blue"};
    // The requests for emitters have successive numbers, so red is Emitter1 and blue Emitter1 + 2.
    for (uint32_t i = 0; i < 3; ++i)
        AddChannel(mode, names[i],
                   {MakeCommand(ControlRequest::Emitter1 + i, ControlRequest::EmitterLevels)});
    return mode;
}

/// Accessories only turn the light of their host.
FixtureControllerMode CreateSimpleMode(FixtureTypes type) {
    // CreateSimple gives the same two types no light source, so they need no channels for light.
    const bool isAccessory = type == FixtureTypes::FrontMountMirror || type == FixtureTypes::MovingYoke;
    if (!isAccessory && type != FixtureTypes::MovingMirror)
        return CreateWashMode();
    // A moving mirror has the four channels of the wash light and then four for pan and tilt,
    // eight in all. An accessory has just the last four.
    FixtureControllerMode mode = isAccessory ? FixtureControllerMode() : CreateWashMode();
    // Replaces the identity that CreateWashMode has set, as this layout is another one. Each type
    // gets its own.
    mode.identity = Core::Types::Uuid::CreateNameBased(
        Core::Types::Uuid("7f0c1c2e-58a6-4c0f-8f6c-0b1f6a2d3e06"), static_cast<uint32_t>(type));
    AddFineChannel(mode, U"Pan", ControlRequest::Pan);
    AddFineChannel(mode, U"Tilt", ControlRequest::Tilt);
    return mode;
}

FixtureControllerMode CreateAllRounderMode() {
    using Request = ControlRequest;
    constexpr uint32_t Levels = Request::EmitterLevels;
    // One row is one channel, in DMX order. What a row leaves out takes the defaults: a range from
    // 0 to 1 for the whole fixture.
    const struct {
        const char32_t* name;
        uint32_t type;
        uint32_t identifier = 0;
        uint16_t index = 0; ///< 0: it has only one.
        float from = 0;
        float to = 1;
    } channels[] = {
        {U"Blinder", Request::Blinder},
        {U"Dimmer", Request::Dimmer, Levels, 1},
        {U"Red", Request::Emitter1, Levels, 2},
        {U"Green", Request::Emitter1 + 1, Levels, 2},
        {U"Blue", Request::Emitter1 + 2, Levels, 2},
        {U"White", Request::Dimmer, Levels, 3},
        {U"Amber", Request::Emitter1 + 3, Levels, 3},
        {U"Lime", Request::Emitter1 + 4, Levels, 3},
        {U"Temperature", Request::ColorTemperature, Request::TemperatureColor, 4, 2700, 6500},
        {U"Intensity", Request::Intensity, 0, 4},
        {U"Gobo", Request::WheelPosition, Request::Position, 1, 1, 4},
        {U"Colour", Request::WheelPosition, Request::Position, 2, 1, 8},
        {U"Cyan", Request::CyanFlag},
        {U"Magenta", Request::MagentaFlag},
        {U"Yellow", Request::YellowFlag},
        {U"Warm", Request::WarmFlag},
        {U"Cold", Request::ColdFlag},
        {U"Top blade", Request::BladeInsertion, 0, 1},
        {U"Left blade", Request::BladeInsertion, 0, 2},
        {U"Bottom blade", Request::BladeInsertion, 0, 3},
        {U"Right blade", Request::BladeInsertion, 0, 4},
        {U"Top angle", Request::BladeAngle, 0, 1, -45, 45},
        {U"Left angle", Request::BladeAngle, 0, 2, -45, 45},
        {U"Bottom angle", Request::BladeAngle, 0, 3, -45, 45},
        {U"Right angle", Request::BladeAngle, 0, 4, -45, 45},
        {U"Framing rotation", Request::FramingRotation, 0, 0, -45, 45},
        {U"Iris", Request::Iris},
        {U"Zoom", Request::Zoom, 0, 1},
        {U"Focus", Request::Focus},
        {U"Light frost", Request::Frost, 0, 1},
        {U"Soft frost", Request::Frost, 0, 2},
    };
    FixtureControllerMode mode;
    mode.identity = Core::Types::Uuid("7f0c1c2e-58a6-4c0f-8f6c-0b1f6a2d3e04");
    // Pan, tilt and the shutter take channels 1 to 5, so the table begins at 6 with the blinder
    // and ends at 36 with the soft frost.
    AddFineChannel(mode, U"Pan", Request::Pan);
    AddFineChannel(mode, U"Tilt", Request::Tilt);
    AddShutterChannel(mode);
    for (const auto& [name, type, identifier, index, from, to] : channels) {
        Command command = MakeCommand(type, identifier, from, to);
        // Replaces the guess of MakeCommand by the table's index. For emitters this is the cell:
        // red, green and blue belong to cell 2, and amber and lime to cell 3. There they are
        // emitters 4 and 5, which are the auxiliary colours that CreateAllRounder adds to that
        // light source.
        command.first = command.last = index;
        AddChannel(mode, String::FromUtf32(name), {command});
    }
    return mode;
}

/// Areas, each with a line around it.
std::vector<PlotSymbol::Shape> Outline(std::initializer_list<std::initializer_list<Vector2f>> areas) {
    // Four corners give an area with four points and a line with five.
    std::vector<PlotSymbol::Shape> shapes;
    for (const auto& corners : areas) {
        PlotSymbol::Shape area{0, {}};
        for (const Vector2f& corner : corners)
            area.outline.Add(corner);
        PlotSymbol::Shape line{1, area.outline};
        // Back to the first corner, which closes the line. So an area needs at least one corner.
        line.outline.Add(*corners.begin());
        shapes.insert(shapes.end(), {area, line});
    }
    return shapes;
}

std::unique_ptr<PlotSymbol> CreateSymbol(Builder& builder, const String& name,
                                         std::vector<PlotSymbol::Shape> shapes) {
    auto symbol = std::make_unique<PlotSymbol>(builder.project.get());
    symbol->name.Store(name);
    symbol->SetShapes(std::move(shapes));
    // The symbol comes from no library, so it stands for itself.
    symbol->libraryIdentity = builder.Identify(*symbol).GetIdentity();
    return symbol;
}

} // namespace

std::unique_ptr<LightingFixture> SampleFixtures::CreateMovingHead(Builder& builder) {
    std::unique_ptr<LightingFixture> fixture =
        Create(builder, FixtureTypes::MovingHead, U"Moving head",
               Core::Types::Uuid("90cfd5b2-97f3-46e5-9a54-8c8a1f1b7c01"));
    fixture->weight.Store(22);
    fixture->rating.Store(800);
    LightingFixtureDefinition& definition = fixture->definition;
    // The definition is filled first, for the parts below read the connector and the ranges from
    // it. So both can't differ.
    definition.powerConnectorLocation = 2;
    definition.panRange = 540;
    definition.tiltRange = 270;
    definition.panMinimumTime = 3;
    definition.tiltMinimumTime = 2;
    // Two of them leave one pure colour.
    const FilterColor flags[] = {MakeFlag({0.06f, 0.95f, 1}), MakeFlag({1, 0.06f, 1}),
                                 MakeFlag({1, 0.95f, 0})};
    // In the order cyan, magenta, yellow. Cyan holds back red, magenta green and yellow blue. Cyan
    // and magenta together let 0.06 of red, 0.057 of green and all blue pass.
    std::ranges::copy(flags, definition.flagColors.begin());
    // Part 0, which hangs still. The yoke will be part 1 and the head part 2.
    AddPart(*fixture, {},
            {.powerConnectorLocation = definition.powerConnectorLocation,
             .kind = BodyKind::Base,
             .width = 0.36f,
             .height = 0.26f,
             .length = 0.14f});
    // The joint is at the lower end of the base, whose length is 0.14 too; change both together.
    AddPart(
        *fixture,
        {.parentIndex = 0,
         .axis = AxisKind::Pan,
         .axisIndex = 1,
         .origin = {0, -0.14f, 0},
         .direction = {0, -1, 0},
         .range = definition.panRange,
         .minimumTime = definition.panMinimumTime},
        {.kind = BodyKind::Yoke, .width = 0.05f, .height = 0.16f, .length = 0.34f, .apertureWidth = 0.32f});
    // Its parent is the yoke, so the head follows pan as well as tilt.
    AddPart(*fixture,
            {.parentIndex = 1,
             .axis = AxisKind::Tilt,
             .axisIndex = 1,
             .origin = {0, -0.4f, 0},
             .direction = {1, 0, 0},
             .range = definition.tiltRange,
             .minimumTime = definition.tiltMinimumTime},
            {.kind = BodyKind::BarrelHead,
             .width = 0.28f,
             .height = 0.28f,
             .length = 0.36f,
             .apertureWidth = 0.16f});
    // On part 2, the head, so that the beam turns with it. The field goes from 10 to 40, and the
    // channel "Zoom" moves between them.
    AddLightSource(*fixture, 0, 2, 0.15f, {10, 10, 12'000}, {40, 40, 12'000});

    // The first wheel, to which the gobo channel's index 1 refers. CreateAllRounder also takes a
    // picture from it.
    AddWheel(*fixture, CreateGobos(builder));
    AddController(builder, *fixture, CreateHeadMode());
    fixture->plotSymbol.Store(
        CreateSymbol(builder, U"Moving head",
                     Outline({{{-0.18f, 0.12f}, {0.18f, 0.12f}, {0.18f, -0.14f}, {-0.18f, -0.14f}},
                              {{-0.12f, 0.12f}, {-0.09f, 0.26f}, {0.09f, 0.26f}, {0.12f, 0.12f}}})));
    fixture->CompleteParts();
    return fixture;
}

std::unique_ptr<LightingFixture> SampleFixtures::CreateWashLight(Builder& builder) {
    std::unique_ptr<LightingFixture> fixture =
        Create(builder, FixtureTypes::Conventional, U"Wash light",
               Core::Types::Uuid("90cfd5b2-97f3-46e5-9a54-8c8a1f1b7c02"));
    fixture->weight.Store(8);
    fixture->rating.Store(300);
    AddPart(
        *fixture, {},
        {.kind = BodyKind::ParCan, .width = 0.26f, .height = 0.26f, .length = 0.32f, .apertureWidth = 0.22f});
    // Both fields are the same, since this lamp has no zoom and its mode no channel for one. Part
    // 0 is the can, which is the only part.
    AddLightSource(*fixture, 7, 0, 0.2f, {25, 25, 8'000}, {25, 25, 8'000});
    AddController(builder, *fixture, CreateWashMode());
    fixture->plotSymbol.Store(
        CreateSymbol(builder, U"Wash light",
                     Outline({{{-0.13f, 0.16f}, {0.13f, 0.16f}, {0.09f, -0.16f}, {-0.09f, -0.16f}}})));
    fixture->CompleteParts();
    return fixture;
}

std::unique_ptr<LightingFixture> SampleFixtures::CreateSimple(Builder& builder, FixtureTypes type) {
    // Derived from the number of the type, so two types never pass for the same library entry, and
    // two fixtures of one type do.
    std::unique_ptr<LightingFixture> fixture =
        Create(builder, type, U"Simple",
               Core::Types::Uuid::CreateNameBased(Core::Types::Uuid("90cfd5b2-97f3-46e5-9a54-8c8a1f1b7c03"),
                                                  static_cast<uint32_t>(type)));
    LightingFixtureDefinition& definition = fixture->definition;
    const bool isMirror = type == FixtureTypes::MovingMirror || type == FixtureTypes::FrontMountMirror;
    if (isMirror) {
        // For a mirror, just the ranges are set: its body is one part without a joint.
        definition.panRange = 180;
        definition.tiltRange = 90;
    }
    if (type == FixtureTypes::MovingYoke) {
        definition.panRange = 360;
        definition.tiltRange = 180;
        // A base and a yoke without a head: what hangs in it is the host, not a part of this
        // fixture.
        AddPart(*fixture, {}, {.kind = BodyKind::Base, .width = 0.3f, .height = 0.2f, .length = 0.12f});
        AddPart(
            *fixture, MakePan(0.12f, definition.panRange),
            {.kind = BodyKind::Yoke, .width = 0.05f, .height = 0.1f, .length = 0.4f, .apertureWidth = 0.3f});
    } else {
        AddPart(*fixture, {}, GetShape(type));
    }
    // The accessories have no light of their own, in line with their modes.
    if (type != FixtureTypes::FrontMountMirror && type != FixtureTypes::MovingYoke)
        AddLightSource(*fixture, 1, 0, 0.15f, {19, 19, 9'000}, {19, 19, 9'000});
    // The modes of CreateSimpleMode have no channel for this wheel.
    AddWheel(*fixture, CreateGobos(builder));
    AddController(builder, *fixture, CreateSimpleMode(type));
    definition.hasGoboSlot = definition.hasFilterSlot = true;
    // Takes the picture of the project's first gobo, so resources have to be in the project before
    // this is called.
    AddGobo(builder, *fixture->slotFrames.Get(), U"Horizon", builder.project->gobos.At(0)->image.Get());
    // CreateHost takes them off again.
    if (type == FixtureTypes::Conventional)
        fixture->externalAccessory.Store(LightingFixture::AccessoryTypes::BarnDoors);
    fixture->CompleteParts();
    return fixture;
}

std::unique_ptr<LightingFixture> SampleFixtures::CreateHost(Builder& builder) {
    std::unique_ptr<LightingFixture> fixture = CreateSimple(builder, FixtureTypes::Conventional);
    // CreateSimple has put barn doors on it; here the mirror goes to the front.
    fixture->externalAccessory.Store(LightingFixture::AccessoryTypes::None);
    fixture->definition.acceptsFrontMount = fixture->definition.acceptsYoke = true;
    // Both accessories are whole fixtures with a controller of their own, so host, mirror and yoke
    // are patched one by one.
    Mount(*fixture, fixture->frontMount, CreateSimple(builder, FixtureTypes::FrontMountMirror));
    Mount(*fixture, fixture->yoke, CreateSimple(builder, FixtureTypes::MovingYoke));
    // Once more, as the accessories have come after the call in CreateSimple.
    fixture->CompleteParts();
    return fixture;
}

std::unique_ptr<LightingFixture> SampleFixtures::CreateAllRounder(Builder& builder,
                                                                  LightingFixtureLightSource::Kind kind) {
    std::unique_ptr<LightingFixture> fixture = CreateMovingHead(builder);
    // It starts as a moving head but differs from one in what follows, so it can't keep that
    // library identifier. Each kind of light source gets its own.
    fixture->libraryIdentifier = Core::Types::Uuid::CreateNameBased(
        Core::Types::Uuid("90cfd5b2-97f3-46e5-9a54-8c8a1f1b7c05"), static_cast<uint32_t>(kind));
    fixture->name.Store(U"All-rounder");
    LightingFixtureDefinition& definition = fixture->definition;
    // The head's own light source and the three added below. The indices in CreateAllRounderMode
    // count on these four.
    definition.cellCount = 4;
    definition.framingShutters = Model::Base::LightingFixtureDefinition::ShuttersByInsertion;
    definition.frosts[0].name = U"Light";
    definition.frosts[1].name = U"Soft";
    definition.hasGoboSlot = true;
    // Frame 1 is the first with a gobo, as frame 0 is open. The slot shares the picture with the
    // wheel.
    AddGobo(builder, *fixture->slotFrames.Get(), U"Horizon",
            fixture->wheels.At(0)->frameList->frames.At(1)->gobo->image.Get());
    // The second wheel, which the channel "Colour" addresses with index 2.
    AddWheel(*fixture, CreateColours(builder));

    constexpr uint32_t LinearFilament = 4;
    LightingFixtureLightSource& first = *fixture->lightSources.At(0);
    first.kind = kind;
    first.apertureType = LinearFilament;
    first.optics.At(0)->largestVerticalShift = 0.5f;
    // Appended as optics 1, while optics 0 stay active: the lamp starts with the zoom of the
    // moving head.
    AddOptics(first, {20, 60, 9'000}, {20, 60, 9'000}); // Only its filament can be turned.
    // They get cells 2 to 4, since the first source has cell 1, and sit on part 2 to turn with the
    // head.
    for (int i = 0; i < 3; ++i)
        AddLightSource(*fixture, 0, 2, 0.05f, {20, 20, 1'000}, {20, 20, 1'000});
    // Index 2 is cell 3, whose channels are white, amber and lime. The order of the two colours
    // has to be that of their channels.
    fixture->lightSources.At(2)->auxiliaryColors.Add({0.57f, 0.42f, 0.5f}); // Amber.
    fixture->lightSources.At(2)->auxiliaryColors.Add({0.41f, 0.55f, 0.9f}); // Lime.

    // The moving head came with its own controller. Patch takes the first one, so the old one has
    // to go before the new one is added.
    fixture->controllers.Clear();
    AddController(builder, *fixture, CreateAllRounderMode());
    fixture->CompleteParts();
    return fixture;
}

std::unique_ptr<MotionFixture> SampleFixtures::CreateMotion(Builder& builder,
                                                            MotionFixture::MotionType type) {
    auto fixture = std::make_unique<MotionFixture>(builder.project.get());
    builder.Identify(*fixture);
    fixture->motionType = type;
    const bool turns = type == MotionFixture::MotionType::Rotation;
    fixture->name.Store(turns ? String(U"Revolve") : U"Hoist");
    FixtureControllerMode mode;
    mode.identity = Core::Types::Uuid::CreateNameBased(
        Core::Types::Uuid("7f0c1c2e-58a6-4c0f-8f6c-0b1f6a2d3e05"), static_cast<uint32_t>(type));
    // A revolve has one axis, and other types have three, each with a channel. The channels share
    // the name "Position" and differ by their index from 1 to 3.
    for (uint16_t axis = 1; axis <= (turns ? 1 : 3); ++axis) {
        // A rotation uses the request for pan, and hoists use extra channels.
        Command command = turns ? MakeCommand(ControlRequest::Pan, ControlRequest::Position)
                                : MakeCommand(ControlRequest::ExtraChannel, 0);
        command.first = command.last = axis;
        AddChannel(mode, U"Position", {command});
    }
    AddController(builder, *fixture, std::move(mode));
    return fixture;
}

std::unique_ptr<LightingShape> SampleFixtures::CreateSphere(Builder& builder, float diameter) {
    auto sphere = std::make_unique<LightingShape>(builder.project.get());
    builder.Identify(*sphere);
    // The same for all spheres, whatever their diameter.
    sphere->libraryIdentifier = Core::Types::Uuid("90cfd5b2-97f3-46e5-9a54-8c8a1f1b7c04");
    sphere->name.Store(U"Glowing sphere");
    sphere->diameter.Store(diameter);
    FixtureControllerMode mode;
    mode.identity = Core::Types::Uuid("7f0c1c2e-58a6-4c0f-8f6c-0b1f6a2d3e03");
    // The only channel, so a sphere takes one address.
    AddChannel(mode, U"Dimmer", {MakeCommand(ControlRequest::Dimmer, ControlRequest::EmitterLevels)});
    AddController(builder, *sphere, std::move(mode));
    return sphere;
}

// The fixture needs a controller and has to be in a project with a universe. Builder::SetLevels
// writes to the same universe, and counts addresses in the same way.
void SampleFixtures::Patch(Fixture& fixture, uint16_t address) {
    UniversePatchProperty& patch = fixture.controllers.At(0)->patch;
    patch.universe.Store(fixture.GetProject()->universes.At(0));
    // Addresses count from 1 and channels from 0, so address 1 is channel 0. Zero is no address:
    // it would wrap round to 65535.
    patch.channel.Store(static_cast<uint16_t>(address - 1));
}
