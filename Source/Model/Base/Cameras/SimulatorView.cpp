/*
 * Keeps a view's camera and options, answers how the view is to be drawn, turns pixels into rays,
 * and reads and writes the view. A camera gets in through TakeCamera, whether new or read from a
 * record or block tree, which also makes the view its handler. The questions about the type build
 * on each other: GetShownType and IsSolid decide IsSolidAndLive, that decides IsPerspective, and
 * the view direction and the rays follow from it. Those about direction and rays need the camera
 * to be there.
 */
#include "Model/Base/Cameras/SimulatorView.h"

#include "Core/Phrases.h"
#include "Core/Types/Composite/Angles.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Records/BlockProperties.h"
#include "Model/Base/Records/ProjectSerializationContext.h"
#include "Model/Base/Records/StoredProperties.h"

#include <cmath>

namespace Model::Base {

using Core::Types::String;
using Core::Types::Uuid;
using Core::Types::Composite::StoredDegree;

SimulatorView::SimulatorView(Project* project, uint32_t viewNumber)
    : ProjectItem(project, TypeValue::SimulatorView), number(viewNumber) {}

std::unique_ptr<SimulatorView> SimulatorView::Create(Project* project, uint32_t number, const Vector3f& eye,
                                                     const Vector3f& target) {
    auto view = std::make_unique<SimulatorView>(project, number);
    view->TakeCamera(Camera::CreateDefault(project));
    view->camera->LookAt(eye, target);
    return view;
}

// The view's own name replaces the one that the camera came with. As a handler, the view hears
// through FilterSetChosen when a console picks a filter set by way of this camera.
void SimulatorView::TakeCamera(std::unique_ptr<Camera> newCamera) {
    newCamera->isOfView = true;
    newCamera->name = GetDisplayName();
    newCamera->AddHandler(this);
    camera.Store(std::move(newCamera));
}

String SimulatorView::GetDisplayName() const {
    switch (number) {
    case 1:
        return Core::GetPhrase(U"SimulatorView", U"AlphaName");
    case 2:
        return Core::GetPhrase(U"SimulatorView", U"BetaName");
    case 3:
        return Core::GetPhrase(U"SimulatorView", U"GammaName");
    default:
        return Core::GetPhrase(U"SimulatorView", U"DefaultName");
    }
}

void SimulatorView::FilterSetChosen(FilterSet& filterSet, bool undo) {
    // The caller's undo flag is passed on, so it decides there whether the change can be undone.
    layerSet.Set(&filterSet, undo);
}

// Geometry

SimulatorView::Types SimulatorView::GetShownType() const {
    if (type.Get() != Types::Custom)
        return type.Get();
    // The numbers 0 to 2 match the first three types. A 3 would be `Custom` itself, which callers
    // must not get, so it falls back to wireframe like any greater number.
    return customSpace.Get() <= 2 ? static_cast<Types>(customSpace.Get()) : Types::Wireframe;
}

bool SimulatorView::IsSolid() const {
    return type.Get() == Types::Live || (type.Get() == Types::Custom && customSolid.Get() == 1);
}

bool SimulatorView::IsSolidAndLive() const {
    return IsSolid() && GetShownType() == Types::Live;
}

bool SimulatorView::IsPerspective() const {
    // A solid live view has perspective even if it is a custom one with customPerspective at 0.
    // That setting counts only for the other custom views; plain wireframes and plots are
    // orthographic.
    return IsSolidAndLive() || (type.Get() == Types::Custom && customPerspective.Get() != 0);
}

ViewDirection SimulatorView::GetViewDirectionClass() const {
    // Perspective has to be asked first: a camera that looks straight down with perspective is no
    // top view, since its picture has no common scale.
    if (IsPerspective())
        return ViewDirection::Perspective;
    if (camera->IsTopView())
        return ViewDirection::Top;
    if (camera->IsFrontView())
        return ViewDirection::Front;
    return camera->IsSideView() ? ViewDirection::Side : ViewDirection::Orthographic;
}

PlotSpace SimulatorView::GetPlotView() const {
    switch (GetViewDirectionClass()) {
    case ViewDirection::Top:
        return PlotSpace::Top;
    case ViewDirection::Front:
        return PlotSpace::Front;
    case ViewDirection::Side:
        return PlotSpace::Section;
    default:
        return PlotSpace::World;
    }
}

SimulatorView::Ray SimulatorView::GetViewRay(float x, float y, const Viewport& viewport) const {
    const Camera::Matrix4f& place = camera->GetTransformation();
    const Vector3f right = place.GetAxis(0);
    const Vector3f up = place.GetAxis(1);
    const Vector3f back = place.GetAxis(2);
    const float halfAngleTangent = std::tan(camera->verticalFieldOfView.Get() * StoredDegree / 2);
    // Measured in pixels from the centre of the view to the centre of the pixel, with y turned
    // round because rows count downwards. In 800 by 600, pixel (0, 0) lies 399.5 to the left and
    // 299.5 up.
    const Vector3f fromCentre =
        right * (x + 0.5f - viewport.width / 2) + up * (viewport.height / 2 - (y + 0.5f));
    // All rays start at the eye. The picture is thought to stand as many pixels in front of it as
    // make its height fill the field of view: 300 for 600 rows at 90 degrees.
    if (IsPerspective())
        return {place.GetTranslation(), fromCentre - back * (viewport.height / 2 / halfAngleTangent)};
    // The rays are parallel and start beside the eye instead. The scale is the one that a
    // perspective view has at the focal distance: at 20, with 90 degrees and 600 rows, a pixel is
    // 40 / 600 wide. The height must not be 0.
    const float pixelSize = 2 * camera->focalDistance * halfAngleTangent / viewport.height;
    return {place.GetTranslation() + fromCentre * pixelSize, back * -1};
}

SimulatorView::Vector3f SimulatorView::IntersectViewRay(float x, float y, const Viewport& viewport,
                                                        const Vector3f& point) const {
    const auto [origin, direction] = GetViewRay(x, y, viewport);
    const Camera::Matrix4f& place = camera->GetTransformation();
    const Vector3f normal = place.GetAxis(2).GetNormalized();
    const float approach = direction.Dot(normal);
    if (std::abs(approach) < 1e-6f)
        return {};
    // Both dot products run along the view axis, so the length of the direction cancels out. With
    // an orthographic eye at z = 20 looking along -z and a point at z = 5, it is -15 / -1, or 15
    // steps forward. A point behind the eye gives a negative factor and a result behind it.
    return origin + direction * ((point - origin).Dot(normal) / approach);
}

// Records

namespace {

namespace Since {
constexpr uint32_t TypesOfViews = 220000004;
constexpr uint32_t SelectionNavigator = 2020000008; // Before, there is a byte without a meaning.
constexpr uint32_t ViewNavigator = 2021000021;
} // namespace Since

void ListTypes(const auto& fields) {
    fields(&SimulatorView::type, &SimulatorView::customPerspective, &SimulatorView::customSolid,
           &SimulatorView::customSpace);
}

// What stands before and behind the switch of the selection navigator

void ListInformation(const auto& fields) {
    fields(&SimulatorView::widgets, &SimulatorView::hiddenObjects, &SimulatorView::projectInformation,
           &SimulatorView::fixtureInformation);
}

void ListGrid(const auto& fields) {
    fields.Since(Since::ViewNavigator, &SimulatorView::viewNavigator);
    fields(&SimulatorView::grid, &SimulatorView::gridWidth, &SimulatorView::gridHeight);
}

} // namespace

void SimulatorView::Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const {
    const auto fields = WriteFields(context, writer, *this);
    writer.Write<uint32_t>(number);
    // Older versions have eight bytes here in place of the four values. The reader skips them, and
    // the view keeps the type settings that it was constructed with.
    if (context.version >= Since::TypesOfViews)
        ListTypes(fields);
    else
        writer.Write<uint64_t>(0);
    WriteReference(writer, layerSet.Get());
    WriteReference(writer, plotStyle.Get());
    ListInformation(fields);
    // The byte is written for each version, as the fields behind it would shift without it; older
    // ones get a 0.
    writer.Write<bool>(context.version >= Since::SelectionNavigator && selectionNavigator.Get());
    ListGrid(fields);
    // The camera is used without a check, so a view can be written only once it has one.
    camera->Serialize(context, writer);
}

std::unique_ptr<SimulatorView> SimulatorView::Deserialize(ProjectDeserializationContext& context,
                                                          Core::IO::StreamReader& reader, Project* project) {
    // The number comes first in the record and is constant in the view, so it is read before there
    // is a view.
    auto view = std::make_unique<SimulatorView>(project, reader.Read<uint32_t>());
    const auto fields = ReadFields(context, reader, *view);
    if (context.version >= Since::TypesOfViews)
        ListTypes(fields);
    else
        reader.Read<uint64_t>();
    // The record holds only identifiers. They are looked up in the project, so its filter sets and
    // plot styles have to be read before its views.
    view->layerSet.Store(project->filterSets.Find(reader.ReadUuid()));
    view->plotStyle.Store(project->plotStyles.Find(reader.ReadUuid()));
    ListInformation(fields);
    const auto hasSelectionNavigator = reader.Read<bool>();
    if (context.version >= Since::SelectionNavigator)
        view->selectionNavigator.Store(hasSelectionNavigator);
    ListGrid(fields);
    if (std::unique_ptr<Camera> stored = Camera::DeserializeOfView(context, reader, *project))
        view->TakeCamera(std::move(stored));
    return CompleteRecord(context, reader, std::move(view));
}

std::unique_ptr<SimulatorView> SimulatorView::DeserializeBlockTree(ProjectDeserializationContext& context,
                                                                   const Core::IO::BlockTree& block,
                                                                   Project* project) {
    if (block.GetName() != U"SimulatorView")
        return nullptr;
    uint32_t storedNumber = 0;
    // Tells an absent entry from a stored 0, which is a mode of its own. With no mode the type
    // stays as constructed.
    constexpr uint32_t Missing = 0xFFFFFFFF;
    auto direction = static_cast<ViewDirection>(Missing);
    uint32_t mode = Missing; // Wireframe, plot, live.
    Uuid layerSetIdentity, plotStyleIdentity;
    block.GetValue(context, U"Name", storedNumber);
    block.GetValue(context, U"Type", direction);
    block.GetValue(context, U"Mode", mode);
    block.GetUuid(context, U"LayerSet", layerSetIdentity);
    block.GetUuid(context, U"PlotStyle", plotStyleIdentity);
    auto view = std::make_unique<SimulatorView>(project, storedNumber);
    view->layerSet.Store(project->filterSets.Find(layerSetIdentity));
    view->plotStyle.Store(project->plotStyles.Find(plotStyleIdentity));
    ReadProperty(context, block, U"HiddenObjects", view->hiddenObjects);
    ReadProperty(context, block, U"ProjectInformation", view->projectInformation);
    ReadProperty(context, block, U"FixtureInformation", view->fixtureInformation);
    ReadProperty(context, block, U"Grid", view->grid);
    ReadProperty(context, block, U"GridWidth", view->gridWidth);
    ReadProperty(context, block, U"GridHeight", view->gridHeight);
    // Modes 1 and 2 have the same numbers as plot and live. Mode 0 becomes a custom view only for
    // these two directions; with top, front or side it keeps the type from construction.
    if (mode == 1 || mode == 2)
        view->type.Store(static_cast<Types>(mode));
    else if (mode == 0 &&
             (direction == ViewDirection::Perspective || direction == ViewDirection::Orthographic))
        view->type.Store(Types::Custom);

    // Children that yield no camera are passed over. A second camera fails the whole context,
    // while the first one stays in place.
    for (const Core::IO::BlockTree* const child : block.GetChildren()) {
        std::unique_ptr<Camera> found = Camera::DeserializeBlockTree(context, *child, *project);
        if (found && view->camera.Get())
            context.SetFailure(U"A view with two cameras.");
        else if (found)
            view->TakeCamera(std::move(found));
    }
    if (!view->camera.Get())
        context.SetFailure(U"A view without a camera.");
    // Has to come before the directions below, which use the camera without a check.
    if (context.IsFailed())
        return nullptr;
    // Only now is the camera there to be turned, and the direction overrides how it was stored.
    // Other directions, or none, leave it as read.
    if (direction == ViewDirection::Top)
        view->camera->SetTopView();
    else if (direction == ViewDirection::Front)
        view->camera->SetFrontView();
    else if (direction == ViewDirection::Side)
        view->camera->SetSideView();
    return view;
}

} // namespace Model::Base
