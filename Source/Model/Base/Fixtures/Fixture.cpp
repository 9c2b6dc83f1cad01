/*
 * Carries out what all kinds of fixture share: patch, features, mechanics, plots, copies and
 * records. A value that the user sets goes either as levels into a feedback buffer, through a
 * controller that can express it, or under a lock straight to the mechanics, whose targets the
 * getters read back. Attaching the fixture and changes of its layer all lead to one method that
 * compares the wanted state with the stored one and registers the fixture for simulation or takes
 * it out. Reading and writing a record share lists of fields, so both sides must keep the same
 * steps in the same order. Changes in controllers, symbol and layer are passed on as announcements
 * of the fixture itself.
 */
#include "Model/Base/Fixtures/Fixture.h"

#include "Core/Clock.h"
#include "Core/Types/PackedColor.h"
#include "Core/Types/StringFormatter.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/FeatureDefinition.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/StoredLists.h"
#include "Model/Base/Records/StoredProperties.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/RealTime/MechanicalHandlerLock.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace Model::Base {

using Core::Types::Color;
using Core::Types::Format;
using Core::Types::String;
using Core::Types::XyyColor;
using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector3f;
using RealTime::ControlRequest;
using RealTime::ControlResult;

Fixture::Fixture(FixtureKind kind, OnPlots onPlots, Project* project, uint32_t typeValue)
    : Object(Kind::Fixture, onPlots, project, typeValue), MechanicalHandler(project != nullptr),
      fixtureKind_(kind) {}

// An empty make is left out together with its space, so the text never begins with a blank.
String Fixture::GetTypeText() const {
    return make.Get().IsNullOrEmpty() ? name.Get() : Format(U"{0} {1}", make.Get(), name.Get());
}

// Patch

String Fixture::FormatPatches(bool withUnpatched) const {
    String text;
    for (const FixtureController* const controller : controllers) {
        if (!withUnpatched && !controller->patch.universe.Get())
            continue;
        // The separator depends on the text so far, not on the position of the controller:
        // controllers passed over at the start leave no comma behind.
        if (!text.IsNullOrEmpty())
            text.Append(U", ");
        text.Append(controller->patch.FormatPatch());
    }
    return text;
}

bool Fixture::IsPatched() const {
    return std::ranges::any_of(controllers, [](const FixtureController* controller) {
        return controller->patch.universe.Get() != nullptr;
    });
}

// Stops at the first universe that passes. Only when none did does it matter whether there was a
// universe at all: without one the fixture passes, too.
bool Fixture::TestPatchedUniverses(const std::function<bool(const DmxUniverse&)>& predicate) const {
    bool isPatched = false;
    for (const FixtureController* const controller : controllers) {
        const DmxUniverse* const universe = controller->patch.universe.Get();
        if (universe && predicate(*universe))
            return true;
        isPatched |= universe != nullptr;
    }
    return !isPatched;
}

bool Fixture::IsFoundByLocation() const {
    return fixtureKind_ == FixtureKind::Lighting || fixtureKind_ == FixtureKind::LightingShape;
}

// Unpatched fixtures pass the test of universes, so for them the test of Object alone decides.
bool Fixture::IsInFilterSet(const FilterSet& filterSet) const {
    return Object::IsInFilterSet(filterSet) &&
           TestPatchedUniverses(
               [&filterSet](const DmxUniverse& universe) { return filterSet.Contains(universe); });
}

// Goes through the commands of the modes and collects in three variables what reaches the cell. A
// command counts when the cell lies in its range, both ends included.
uint16_t Fixture::GetCellColorControls(uint16_t cell, bool inAllModes) const {
    uint16_t emitters = 0;
    bool hasTemperature = false;
    bool hasColor = false;
    const auto note = [&](const FixtureControllerParameter::Command& command) {
        if (cell < command.first || command.last < cell)
            return false;
        switch (command.type) {
        case ControlRequest::Dimmer:
            emitters |= 1;
            break;
        case ControlRequest::ColorTemperature:
            hasTemperature = true;
            break;
        case ControlRequest::Red:
        case ControlRequest::Green:
        case ControlRequest::Blue:
        case ControlRequest::Hue:
        case ControlRequest::Saturation:
        case ControlRequest::XFraction:
        case ControlRequest::YFraction:
            hasColor = true;
            break;
        default:
            // Relies on the emitter types following one another: Emitter1 gives 2 << 0 = 2, which
            // is bit 1, and Emitter8 gives 2 << 7 = 256, which is bit 8. Bit 0 stays with the
            // dimmer.
            if (ControlRequest::Emitter1 <= command.type && command.type <= ControlRequest::Emitter8)
                emitters |= 2 << (command.type - ControlRequest::Emitter1);
        }
        return false;
    };
    for (const FixtureController* const controller : controllers) {
        for (const FixtureControllerMode& mode : controller->modes) {
            if (inAllModes || &mode == controller->GetActiveMode())
                mode.HasCommand(note);
        }
    }
    // Emitters driven one by one go first. Colour and temperature count only where no emitter was
    // found.
    if (emitters)
        return emitters;
    // Colour alone gives 14, bits 1 to 3 for red, green and blue; with a temperature it gives 15.
    // A temperature alone gives 1, and a cell without any of them 0.
    return static_cast<uint16_t>((hasColor ? 0b1110 : 0) | (hasTemperature ? 1 : 0));
}

// Features

ControlRequest Fixture::MakeFeatureRequest(uint32_t feature, uint8_t group, uint32_t index) {
    // Type and identifier come from the row of the feature. The group is filled in only for
    // grouped features and the range only for those that count from a first index; otherwise the
    // request keeps its defaults there.
    const FeatureDefinition& definition = FeatureDefinition::Get(feature);
    ControlRequest request{.type = definition.type, .identifier = definition.identifier};
    if (definition.traits & FeatureDefinition::Grouped)
        request.group = group;
    // The index is limited before the addition so that the sum can't wrap in 16 bits. With a first
    // index of 1, index 0 becomes 1, and index 70000 is cut to 65534 and becomes 65535.
    if (definition.firstIndex)
        request.first = request.last =
            static_cast<uint16_t>(std::min(index, 0xFFFFu - definition.firstIndex) + definition.firstIndex);
    return request;
}

// The shutter is the exception: its value is worked out from the outputs of the cells, while the
// others report the target of their channel in group 0.
std::optional<float> Fixture::GetFeatureValue(uint32_t feature, uint32_t index) const {
    return feature == ShutterFeature ? GetShutterValue() : FindTarget(feature, 0, index);
}

// For a feature without groups the group is ignored and the virtual getter answers, so that
// classes which override it are heard here, too. Grouped features go to their channel directly.
std::optional<float> Fixture::GetFeatureValueInGroup(uint32_t feature, uint8_t group, uint32_t index) const {
    const bool isGrouped = FeatureDefinition::Get(feature).traits & FeatureDefinition::Grouped;
    return isGrouped ? FindTarget(feature, group, index) : GetFeatureValue(feature, index);
}

// Empty when no single request stands for the feature or the fixture has no such channel. The lock
// is held until the target has been read.
std::optional<float> Fixture::FindTarget(uint32_t feature, uint8_t group, uint32_t index) const {
    const uint32_t type = FeatureDefinition::Get(feature).type;
    const RealTime::MechanicalHandlerLock lock(*this);
    // Channels are looked up with an index from 1, whatever the first index in the row of the
    // feature: index 0 asks for channel 1.
    const RealTime::MechanicalChannel* const mechanics =
        type ? GetChannels().Find(type, index + 1, group) : nullptr;
    if (!mechanics)
        return std::nullopt;
    // The target is kept as the mechanics take it, so an inverted feature has to be turned back
    // before the user sees it.
    return Orient(feature, group, index, mechanics->target);
}

// The first cell speaks for the whole fixture. Without cells there is no value.
std::optional<float> Fixture::GetShutterValue() const {
    using Cell = RealTime::MechanicalState::Cell;
    RealTime::MechanicalState state;
    ComputeCellOutputs(false, state);
    if (state.cells.empty())
        return std::nullopt;
    const Cell& cell = state.cells[0];
    // Every code but Closing is returned as it is. Closing needs a second look at how far the
    // shutter has come.
    if (cell.shutterCode != Cell::Closing)
        return cell.shutterCode;
    // A shutter that is told to close but covers nothing yet still counts as open; from the first
    // bit covered it counts as closing.
    return cell.closedFraction == 0 ? Cell::Open : Cell::Closing;
}

std::optional<Color> Fixture::GetEmitterColor(uint32_t feature, std::span<const XyyColor> auxiliaryColors) {
    // Below the first auxiliary feature this subtraction wraps to a huge number, which is why the
    // next line tests the feature itself before the index is used. Feature 9 gives index 1, the
    // second auxiliary colour.
    const size_t index = feature - FirstAuxiliaryFeature;
    // The upper end matters as well: feature 13 is the colour temperature, and with more than five
    // colours in the span its index 5 would pass for an emitter.
    if (feature < FirstAuxiliaryFeature || feature > Emitter8Feature || index >= auxiliaryColors.size())
        return std::nullopt;
    return Core::Types::PackColor(
        Core::Types::ClampToUnit(Core::Types::ConvertLinearToSrgb(auxiliaryColors[index].ToRgb())));
}

// When the request is taken by the console side, neither the mechanics nor keepValue are touched
// here. Without a sink the value goes straight to the mechanics.
void Fixture::ApplyControlRequest(const ControlRequest& request, float value, DmxUniverseFeedbackBuffer* sink,
                                  const std::function<void()>& keepValue) {
    if (sink && ExpressRequest(request, value, *sink))
        return;
    {
        // The lock begins empty and is acquired in ApplyControl. The block ends it before
        // keepValue runs, so the callback doesn't work under the lock of the mechanics.
        RealTime::MechanicalHandlerLock lock;
        ApplyControl(lock, request, value);
    }
    if (keepValue)
        keepValue();
}

// A controller has to be patched, have an active mode and be able to express the request; the
// first such one gets it, and later ones aren't asked.
bool Fixture::ExpressRequest(const ControlRequest& request, float value,
                             DmxUniverseFeedbackBuffer& sink) const {
    bool isDriven = false;
    bool isKnown = false;
    for (const FixtureController* const controller : controllers) {
        DmxUniverse* const universe = controller->patch.universe.Get();
        const bool drives = universe && controller->GetActiveMode();
        const bool knows = controller->CanExpress(request);
        if (drives && knows) {
            controller->GetActiveMode()->ExpressRequest(*universe, controller->patch.channel.Get(), request,
                                                        value, &sink);
            return true;
        }
        isDriven |= drives;
        isKnown |= knows;
    }
    // The two flags may come from different controllers. If one is patched but lacks the feature,
    // and another knows it but is unpatched, the answer is true though nothing was sent, and the
    // caller leaves the mechanics alone. If none is patched, or none knows the feature, it is
    // false and the caller moves the fixture.
    return isDriven && isKnown; // The console has the fixture, but not this feature: nobody sets it.
}

// Mechanics

void Fixture::ResetMechanics() {
    const RealTime::MechanicalHandlerLock lock(*this);
    Reset();
}

ControlResult Fixture::ApplyControl(RealTime::MechanicalHandlerLock& lock, const ControlRequest& request,
                                    float value) {
    // The lock belongs to the caller and is acquired before the mechanics change. Its time is the
    // one the change is reckoned from.
    lock.Acquire(*this);
    return MechanicalHandler::ApplyControl(request, value, lock.GetTime());
}

void Fixture::ReapplyDmx() {
    for (FixtureController* const controller : controllers)
        controller->ReapplyLevels();
}

// The order counts: levels applied before the reset would be lost with it.
void Fixture::Start() {
    ResetMechanics();
    ReapplyDmx();
}

// A fixture without a layer has nothing that forbids it to move.
bool Fixture::IsToBeSimulated() const {
    return !layer.Get() || layer.Get()->fixtureSimulation.Get();
}

// May be called as often as one likes: as long as the wanted state equals the stored one, nothing
// happens. Since the stored one begins as false, a fixture whose layer forbids movement is neither
// registered nor started here.
void Fixture::UpdateSimulation() {
    const bool isSimulated = IsToBeSimulated();
    if (isSimulated == isSimulated_)
        return;
    isSimulated_ = isSimulated;
    if (isSimulated) {
        RegisterWithManager();
        // While the project is loading, the start is put off; otherwise the fixture is reset and
        // takes its levels at once.
        if (GetProject() && GetProject()->IsLoading())
            StartLater();
        else
            Start();
    } else {
        UnregisterFromManager();
        OnSimulationStopped();
    }
}

// Plots

Fixture::AnnotationData Fixture::GetAnnotationData() const {
    const uint32_t number = channel.Get();
    // Channel 0 stands for none, so it gives no text rather than a "0". Unpatched controllers are
    // left out of the patch.
    return {unit.Get(), FormatPatches(false), number ? Format(U"{0}", number) : nullptr, circuit.Get()};
}

Matrix4f Fixture::GetPlotViewRotation(PlotView view, const Scene* scene) const {
    const Matrix4f& place = GetTransformation(scene);
    constexpr float HalfTurn = std::numbers::pi_v<float>;
    // Each view turns about the axis it looks along: Top about y, Front about z, Section about x.
    // The angle of the fixture is snapped first, and only then negated or taken from the half
    // turn, so steps refer to the fixture's own angle. A z angle of 30 degrees gives 150 degrees
    // in Front.
    const float angle = view == PlotView::Top       ? -SnapPlotAngle(place.GetAngleY())
                        : view == PlotView::Front   ? HalfTurn - SnapPlotAngle(place.GetAngleZ())
                        : view == PlotView::Section ? HalfTurn - SnapPlotAngle(place.GetAngleX())
                                                    : 0;
    const float s = std::sin(angle);
    const float c = std::cos(angle);
    // The rows are the images of the axes, as vectors are multiplied from the left. In Front, an
    // angle of 90 degrees makes c 0 and s 1, and the first row sends x to y.
    switch (view) {
    case PlotView::Top:
        return {{c, 0, -s, 0, 0, 1, 0, 0, s, 0, c, 0, 0, 0, 0, 1}};
    case PlotView::Front:
        return {{c, s, 0, 0, -s, c, 0, 0, 0, 0, 1, 0, 0, 0, 0, 1}};
    case PlotView::Section:
        return {{1, 0, 0, 0, 0, c, s, 0, 0, -s, c, 0, 0, 0, 0, 1}};
    default:
        return {};
    }
}

// With a symbol the anchor lies in the symbol's own plane, and the matrix isn't used; only the
// body has to be brought into the plane of the labels.
Vector3f Fixture::GetLabelAnchor(PlotView view, const Matrix4f& matrix) const {
    constexpr float Gap = 0.02f;
    if (IsDrawnAsSymbol(view))
        return {0, plotSymbol->GetLowestPoint() - Gap, 0};
    const Extent bounds = GetBodyBounds(GetTransformation() * matrix);
    // Takes whichever side reaches further from the origin, so the label clears the body even if
    // its longer side points up. From -0.1 to 0.3 the result is min(-0.1, -0.3) - 0.02 = -0.32.
    return {0, std::min(bounds.minimum.y, -bounds.maximum.y) - Gap, 0};
}

Vector3f Fixture::GetSymbolLabelAnchor(PlotView view, const Matrix4f& matrix) const {
    if (IsDrawnAsSymbol(view))
        return plotSymbol->GetLabelAnchor();
    const Extent bounds = GetBodyBounds(GetTransformation() * matrix);
    // Without a symbol there is no wish for a position, and the label goes above.
    const Vector3f gap = PlotSymbol::GetLabelGap(plotSymbol.Get() ? plotSymbol->fixtureTailPosition.Get()
                                                                  : PlotSymbol::AnnotationPosition::Above);
    // The sign of the gap selects the edge to start from, and the gap is then added to it. A gap
    // of (0, 0.02) over a body that ends at y = 0.3 puts the label at (0, 0.32).
    const Vector3f edge{gap.x > 0   ? bounds.maximum.x
                        : gap.x < 0 ? bounds.minimum.x
                                    : 0,
                        gap.y > 0 ? bounds.maximum.y : 0, 0};
    return edge + gap;
}

bool Fixture::IsDrawnAsSymbol(PlotView view) const {
    return plotSymbol.Get() && view != PlotView::None;
}

float Fixture::GetSymbolScale(const Plots::PlotStyle* style) const {
    return (style ? style->scaleFactor.Get() : 1) * plotScale.Get();
}

Matrix4f Fixture::GetSymbolMatrix(PlotView view, const Plots::PlotStyle* style, const Scene* scene,
                                  bool usePlotOffsets) const {
    const float size = GetSymbolScale(style);
    const Matrix4f scale{{size, 0, 0, 0, 0, size, 0, 0, 0, 0, size, 0, 0, 0, 0, 1}};
    // Factors apply from left to right. The offset comes after the scale, so the size of the
    // symbol doesn't stretch it, but before the rotation, so it turns with the fixture. The
    // position in the world has to come last, or the rotation would swing the symbol about the
    // origin.
    return scale * Symbol::GetViewPlane(view) * (usePlotOffsets ? GetPlotOffset(view) : Matrix4f()) *
           GetPlotViewRotation(view, scene) *
           Matrix4f::CreateTranslation(GetTransformation(scene).GetTranslation());
}

// Knows only the symbol on a plot and answers with a default extent otherwise. The texts are
// measured with the same matrix as the symbol, since they lie in its plane.
Extent Fixture::GetBounds(const BoundsRequest& request) const {
    if (request.mode != BoundsMode::Plot || !IsDrawnAsSymbol(request.view))
        return {};
    const Matrix4f matrix = GetSymbolMatrix(request.view, request.style) * request.matrix;
    Extent bounds = plotSymbol->GetBounds(0, matrix);
    bounds.Include(GetSymbolTexts(request).GetBounds(matrix));
    return bounds;
}

Extent Fixture::GetBodyBounds(const Matrix4f&) const {
    return {};
}

// Copies

void Fixture::CopyFrom(const Object& source, uint32_t flags) {
    // Holds one transaction over all that follows, including what Object copies.
    const DocumentWriteTransactionLock transaction(GetDocument());
    Object::CopyFrom(source, flags);
    if (source.GetKind() != Kind::Fixture)
        return;
    const auto& fixture = static_cast<const Fixture&>(source);
    // The type has to come before the user's data: that step compares library identifiers and
    // pairs controllers, and both are those of the source only once the type has been copied.
    if (flags & CopyContent)
        CopyType(fixture);
    // A source in another document counts as the same fixture even when the flags don't ask for
    // its identity.
    if (flags & CopyState)
        CopyUserData(fixture, fixture.GetDocument() != GetDocument() || flags & CopyIdentity);
}

// Each pointer to a member picks the same property in both fixtures, and the fold sets them in the
// order of the arguments.
template <typename... Property>
void Fixture::CopyProperties(const Fixture& source, Property... properties) {
    ((this->*properties).Set((source.*properties).Get(), false), ...);
}

// Clones the symbol for the project of this fixture, so that the two fixtures don't share one.
// Where the source has none, the present one is removed.
void Fixture::CopyPlotSymbol(const Fixture& source) {
    const PlotSymbol* const symbol = source.plotSymbol.Get();
    plotSymbol.Set(symbol ? symbol->Clone(GetProject()) : nullptr, false);
}

void Fixture::CopyType(const Fixture& source) {
    libraryIdentifier = source.libraryIdentifier;
    librarySchemeRevision = source.librarySchemeRevision;
    CopyProperties(source, &Fixture::make, &Fixture::name, &Fixture::libraryRevision, &Fixture::rating,
                   &Fixture::weight);
    CopyPlotSymbol(source);
    // The old controllers go first, as the new ones are appended. Only name, modes and active mode
    // come along here; what the user has set on a controller is left to CopyUserData.
    controllers.Clear();
    for (const FixtureController* const controller : source.controllers) {
        auto copy = std::make_unique<FixtureController>(*this);
        copy->name = controller->name;
        copy->modes = controller->modes;
        copy->activeMode.Store(controller->activeMode.Get());
        controllers.AppendWithoutUndo(std::move(copy));
    }
}

void Fixture::CopyUserData(const Fixture& source, bool isSameFixture) {
    // After CopyType this is always true. It is false when only the state is copied between
    // fixtures of different types; then the symbol of this fixture stays.
    const bool isSameType = libraryIdentifier == source.libraryIdentifier;
    // Two fixtures of one project don't share what makes them known elsewhere.
    if (isSameFixture)
        CopyProperties(source, &Fixture::channel, &Fixture::circuit, &Fixture::consoleIdentifier,
                       &Fixture::identityText);
    CopyProperties(source, &Fixture::auxiliaryText, &Fixture::plotScale);
    if (isSameType)
        CopyPlotSymbol(source);
    // Controllers are paired by position as far as both lists reach. With two here and three in
    // the source, the first two are copied and the third is ignored.
    for (uint32_t i = 0; i < std::min(controllers.GetCount(), source.controllers.GetCount()); ++i)
        controllers.At(i)->CopyFrom(*source.controllers.At(i), isSameType, isSameFixture);
}

// Visitors and notifications

void Fixture::VisitSelf(ProjectVisitor& visitor) {
    visitor.VisitFixture(*this);
}

void Fixture::AcceptParts(ProjectVisitor& visitor) {
    // The symbol is visited only when the visitor wants everything, its filter accepts the
    // fixture, and there is a symbol.
    if (visitor.scope == ProjectVisitor::Scope::Everything && Matches(visitor.filterMode) && plotSymbol.Get())
        visitor.VisitPlotSymbol(*plotSymbol.Get());
}

void Fixture::Attach(DocumentNode* owner, bool byUndo, bool reparentOnly) {
    Object::Attach(owner, byUndo, reparentOnly);
    // With a mere change of parent, the simulation goes on as it was and no change of fixtures is
    // noted.
    if (reparentOnly)
        return;
    UpdateSimulation();
    NoteFixtureChange();
}

void Fixture::Detach(bool byUndo) {
    UnregisterFromManager();
    // Without this the next Attach would find the stored state equal to the wanted one, and the
    // fixture would neither be registered nor started again.
    isSimulated_ = false;
    Object::Detach(byUndo);
    NoteFixtureChange();
}

// The counter grows when a fixture comes and when it goes, so an equal number of fixtures doesn't
// hide an exchange. Without a project there is nothing to count in.
void Fixture::NoteFixtureChange() {
    if (!GetProject())
        return;
    ++GetProject()->fixtureChanges;
    GetProject()->fixtureChangeTime = Core::GetMilliseconds();
}

void Fixture::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
    // The universes stay the same here; a new console channel only makes every controller renew
    // its registration.
    if (propertyId == ChannelId && IsAttached()) {
        for (FixtureController* const controller : controllers)
            controller->SetRegisteredUniverse(controller->patch.universe.Get(), flags);
    }
    Object::PropertyChanged(propertyId, flags);
    if (!IsAttached())
        return;
    // The announcement runs through this method once more, with an identifier that no branch here
    // handles, so it goes no deeper.
    if (propertyId == PlotSymbolId || propertyId == PlotScaleId)
        PropertyChanged(PlotAppearanceChanged, flags);
    else if (propertyId == LayerId)
        UpdateSimulation();
}

void Fixture::ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, ChangeFlags flags) {
    Object::ChildItemPropertyChanged(child, propertyId, flags);
    if (!IsAttached())
        return;
    // Turns changes of controllers and of the symbol into announcements of the fixture, so that
    // whoever watches the fixture needn't watch its parts.
    switch (propertyId) {
    case FixtureController::PatchId:
    case FixtureController::ActiveModeId:
    case PlotSymbol::LayoutChanged:
        PropertyChanged(PlotAppearanceChanged, flags);
        break;
    case FixtureController::PatchTextChanged:
        // Inside this class the name means the fixture's own identifier, not that of the
        // controller in the case above.
        PropertyChanged(PatchTextChanged, flags);
        break;
    }
}

void Fixture::ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                            ChangeFlags flags) {
    Object::ReferencedItemPropertyChanged(referencedNode, propertyId, flags);
    if (!IsAttached())
        return;
    // Of the layer's changes, one only needs a new drawing, while the other may start or stop the
    // fixture.
    if (propertyId == Layer::FixtureInformationId)
        PropertyChanged(DrawingChanged, flags);
    else if (propertyId == Layer::FixtureSimulationId)
        UpdateSimulation();
}

// Records

namespace {

/// The newest scheme of the library that this program understands.
constexpr uint32_t KnownScheme = 25;

namespace Since {
// From these versions on, projects contain the field. The numbers belong to stored projects and
// must stay as they are.
constexpr uint32_t PlotScale = 240000009;
constexpr uint32_t Circuit = 2019000002;
constexpr uint32_t IdentityText = 2019000005;
constexpr uint32_t AuxiliaryText = 2019000006;
constexpr uint32_t Rating = 2022000019;
} // namespace Since

// Serves both WriteFields and ReadFields, so the two can't drift apart. The order is that of the
// record: moving a line here makes existing projects unreadable.
void ListTypeFields(const auto& fields) {
    fields(&Fixture::make, &Fixture::name);
    fields.Since(Since::Rating, &Fixture::rating);
    fields(&Fixture::weight, &Fixture::channel);
    fields.Since(Since::Circuit, &Fixture::circuit);
    fields.Since(Since::AuxiliaryText, &Fixture::auxiliaryText);
}

// A list of its own because the symbol stands between these fields and the ones above.
void ListConsoleFields(const auto& fields) {
    fields.Since(Since::PlotScale, &Fixture::plotScale);
    fields(&Fixture::consoleIdentifier);
    fields.Since(Since::IdentityText, &Fixture::identityText);
}

} // namespace

// Built at the first call. A kind without a row here makes Deserialize fail.
std::map<Fixture::FixtureKind, Object::Reader>& Fixture::GetReaders() {
    static std::map<FixtureKind, Reader> readers{{FixtureKind::Lighting, LightingFixture::Deserialize},
                                                 {FixtureKind::LightingShape, LightingShape::Deserialize},
                                                 {FixtureKind::Motion, MotionFixture::Deserialize},
                                                 {FixtureKind::Effect, EffectFixture::Deserialize}};
    return readers;
}

// These have no kind to look up and are tried in this order.
std::vector<Object::BlockReader>& Fixture::GetBlockReaders() {
    static std::vector<BlockReader> readers{
        LightingFixture::DeserializeBlockTree, LightingShape::DeserializeBlockTree,
        MotionFixture::DeserializeBlockTree, EffectFixture::DeserializeBlockTree};
    return readers;
}

std::unique_ptr<Object> Fixture::Deserialize(ProjectDeserializationContext& context,
                                             Core::IO::StreamReader& reader, Project& project) {
    // The kind of object has been read by then; the kind of fixture is what SerializeKind writes
    // right after it.
    const auto kind = reader.Read<FixtureKind>();
    const auto found = GetReaders().find(kind);
    if (found != GetReaders().end())
        return found->second(context, reader, project);
    // An unknown kind ends the reading, since nothing tells how long its record is. The cast makes
    // the message show a number.
    context.SetFailure(Format(U"Unknown fixture kind {0}.", static_cast<uint32_t>(kind)));
    return nullptr;
}

// The first reader that returns a fixture wins. Null means that none of them did.
std::unique_ptr<Object> Fixture::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                      const Core::IO::BlockTree& block, Project& project) {
    for (const BlockReader read : GetBlockReaders()) {
        if (std::unique_ptr<Object> fixture = read(context, block, project))
            return fixture;
    }
    return nullptr;
}

void Fixture::SerializeKind(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    Object::SerializeKind(context, writer);
    writer.Write<FixtureKind>(fixtureKind_);
}

void Fixture::SerializeFields(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    Object::SerializeFields(context, writer);
    writer.WriteUuid(libraryIdentifier);
    WriteProperty(writer, libraryRevision);
    writer.Write<uint32_t>(librarySchemeRevision);
    // Stored beside the scheme of the fixture itself, and equal in all fixtures that one program
    // writes.
    writer.Write<uint32_t>(KnownScheme);
    ListTypeFields(WriteFields(context, writer, *this));
    // Tells the reader whether a symbol follows, as nothing else in the record would.
    writer.Write<bool>(plotSymbol.Get());
    if (plotSymbol.Get())
        plotSymbol->Serialize(context, writer);
    ListConsoleFields(WriteFields(context, writer, *this));
    WriteItems(context, writer, controllers);
}

// Must take the same steps as SerializeFields. The fields carry no names, so a value that is
// skipped or swapped shifts everything after it; even a number nobody uses has to be read.
void Fixture::DeserializeFields(ProjectDeserializationContext& context, Core::IO::StreamReader& reader) {
    IdentityFilter filter;
    // Only with loose fixtures are identities checked, and then against those the context has met
    // so far. Of two fixtures with the same identity the first keeps it; the second is refused and
    // raises the count by 1.
    if (context.HasLooseFixtures())
        filter = [&context](const Core::Types::Uuid& identity) {
            const bool isNew = context.identities.insert(identity).second;
            context.refusedIdentities += !isNew;
            return isNew;
        };
    Object::DeserializeFields(context, reader, filter);
    libraryIdentifier = reader.ReadUuid();
    ReadProperty(reader, libraryRevision);
    librarySchemeRevision = reader.Read<uint32_t>();
    reader.Read<uint32_t>(); // What the program knew that has saved the project.
    ListTypeFields(ReadFields(context, reader, *this));
    if (reader.Read<bool>())
        plotSymbol.Store(PlotSymbol::Deserialize(context, reader, GetProject()));
    ListConsoleFields(ReadFields(context, reader, *this));
    ReadItems(context, reader, *this, controllers);
}

// Here identities are checked against the objects of the project, so there has to be one. Values
// are found by name, so their order is free, and properties that aren't asked for, such as rating
// and circuit, keep their defaults.
void Fixture::DeserializeFields(ProjectDeserializationContext& context, const Core::IO::BlockTree& block) {
    Object::DeserializeFields(context, block, [this, &context](const Core::Types::Uuid& identity) {
        const bool isTaken = GetProject()->objects.FindNode(identity);
        context.refusedIdentities += isTaken;
        return !isTaken;
    });
    block.GetUuid(context, U"LibraryIdentifier", libraryIdentifier);
    ReadProperty(context, block, U"LibraryRevision", libraryRevision);
    block.GetValue(context, U"LibrarySchemeRevision", librarySchemeRevision);
    ReadProperty(context, block, U"Make", make);
    ReadProperty(context, block, U"Name", name);
    ReadProperty(context, block, U"Weight", weight);
    ReadProperty(context, block, U"Channel", channel);
    ReadProperty(context, block, U"ConsoleIdentifier", consoleIdentifier);
    // Children of other sorts give no controller and are passed over. The controllers keep the
    // order of their blocks.
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        if (auto controller = FixtureController::DeserializeBlockTree(context, *child, *this))
            controllers.AppendWithoutUndo(std::move(controller));
    }
}

std::unique_ptr<Object> Fixture::CompleteFixture(ProjectDeserializationContext& context,
                                                 std::unique_ptr<Fixture> fixture) {
    // With a failed context the half-read fixture is destroyed on return, and the context never
    // gets to know it.
    if (!fixture || context.IsFailed())
        return nullptr;
    // Where its layer lets it move, it begins when it is attached.
    if (!fixture->IsToBeSimulated())
        fixture->Start();
    // The context gets a plain pointer and doesn't own the fixture. It stays valid past the
    // return, which moves only the ownership.
    context.fixtures.emplace(fixture->GetIdentity(), fixture.get());
    return fixture;
}

} // namespace Model::Base
