/*
 * Draws a whole project and keeps what that takes between frames: bodies, lights, jets, symbols,
 * billboards and textures. It hangs on the project as an extension, one for each, and is shared by
 * all its views. Changes in the document only raise a flag; Synchronize then walks the project and
 * adds what is new. In a frame, BeginRealTimeFrame resets the progress, Prepare brings the shared
 * data up to date for whichever view asks first, and Draw is called for each phase of each view.
 */
#include "UI/Gx/Scene/ProjectRenderer.h"

#include "Application/Options/Configuration.h"
#include "Core/Clock.h"
#include "Core/Types/PackedColor.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Cameras/SimulatorView.h"
#include "Model/Base/Fixtures/EffectFixture.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingShape.h"
#include "Model/Base/Fixtures/MotionFixture.h"
#include "Model/Base/Project/Project.h"
#include "Model/Base/Project/ProjectVisitor.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Scenery/EnvironmentImage.h"
#include "Model/Base/Scenery/FocusPlane.h"
#include "Model/Base/Scenery/Group.h"
#include "Model/Base/Scenery/Measure.h"
#include "Model/Base/Scenery/RasterImage.h"
#include "Model/Base/Scenery/ReflectionPlane.h"
#include "Model/Base/Scenery/ReportItem.h"
#include "Model/Base/Scenery/Smoke.h"
#include "Model/Base/Scenery/Snapper.h"
#include "Model/Base/Scenery/Static.h"
#include "Model/Base/Scenery/Symbol.h"
#include "Model/Base/Trusses/Truss.h"
#include "Model/Plots/PlotStyle.h"
#include "Model/RealTime/RealTimeManager.h"
#include "Model/Wizards/Actor.h"
#include "Model/Wizards/BlackBox.h"
#include "Model/Wizards/FlatScreen.h"
#include "Model/Wizards/Panel.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Lighting/ApertureEmitters.h"
#include "UI/Gx/Scene/FixtureBillboards.h"
#include "UI/Gx/Scene/LampBillboard.h"
#include "UI/Gx/Scene/MeasureBillboard.h"
#include "UI/Gx/Scene/SceneryBillboards.h"
#include "UI/Gx/Scene/SnapperBillboard.h"

#include <algorithm>
#include <cmath>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Model::Base::DocumentNode;
using Model::Base::FilterSet;
using Model::Base::SimulatorView;

namespace {

/// Of a truss without a material of its own: bare metal, or painted black.
MaterialCache::Entry GetMetal(const Model::Base::Truss& truss, MaterialCache& materials) {
    const Color color = truss.color.Get();
    const Model::Base::ModelResources* const resources = Model::Base::GetServices().modelResources;
    if (!resources)
        return materials.GetColorMaterial(color, 0.5f, 0);
    // The sum of the channels decides, not their brightness to the eye: 0x292929 gives 123 and is
    // dark, 0x2B2B2B gives 129 and is bare.
    const bool isBare = color.GetRed() + color.GetGreen() + color.GetBlue() >= 128;
    return materials.GetMaterial(isBare ? resources->GetTrussMaterial() : resources->GetDarkMaterial());
}

/// Of LED panels and screens: what puts the unit square onto their faces. Null for all other parts.
std::function<Matrix4f()> FindFace(const Model::Wizards::Wizard& wizard,
                                   const Model::Wizards::WizardPart& part) {
    using Type = Model::Wizards::WizardClass::Type;
    const auto place = [](float width, float height, float front) {
        // The last four numbers move the square, so that its middle lies on the axis of the part:
        // at a width of 4, x runs from -2 to 2 instead of from 0 to 1.
        return Matrix4f{{width, 0, 0, 0, 0, height, 0, 0, 0, 0, 1, 0, -width / 2, -height / 2, front, 1}};
    };
    // The functions hold a reference to the wizard and read its size when they are called, so a
    // later change of width needs no new instance. They must not be called once the wizard is
    // gone.
    if (wizard.GetType() == Type::Panel && part.partId == Model::Wizards::Panel::ScreenPartId)
        return [place, &panel = static_cast<const Model::Wizards::Panel&>(wizard)] {
            return place(panel.width.Get(), panel.height.Get(), panel.GetFront());
        };
    if (wizard.GetType() == Type::FlatScreen && part.partId == Model::Wizards::WizardPart::OnlyPart)
        return [place, &screen = static_cast<const Model::Wizards::FlatScreen&>(wizard)] {
            const auto [width, height] = screen.GetScreenSize();
            return place(width, height, Model::Wizards::FlatScreen::ScreenDepth / 2);
        };
    return nullptr;
}

} // namespace

/// Hangs on each object what draws it, unless that is there already.
class ProjectRenderer::SynchronizationVisitor : public Model::Base::ProjectVisitor {
public:
    // Synchronize sends this through the whole project again whenever something was attached, so
    // known objects come by repeatedly. That is why bodies, lights, jets and the environment are
    // added only when the object lacks the matching extension.
    explicit SynchronizationVisitor(ProjectRenderer& renderer) : renderer_(renderer) {
        scope = Scope::Annotations;
    }

    void VisitAnnotation(Model::Base::Annotation& annotation) override {
        renderer_.annotations_.AddInstance(annotation);
    }

    void VisitCamera(Model::Base::Camera& camera) override {
        renderer_.billboards_.AddInstance(camera, DrawCamera);
    }

    void VisitFocusPlane(Model::Base::FocusPlane& plane) override {
        renderer_.billboards_.AddInstance(plane, DrawFocusPlane);
        AddBody({.object = &plane, .body = &plane.body, .getDefaultMaterial = [](MaterialCache& materials) {
                     return materials.GetColorMaterial(0xFFD2D2D2, 0, 0);
                 }});
    }

    void VisitEffectFixture(Model::Base::EffectFixture& fixture) override {
        renderer_.symbols_.AddInstance(fixture);
        renderer_.billboards_.AddInstance(fixture, DrawEffectFixture);
        // Only effects without a body get a jet.
        if (!fixture.FindExtension(Kind::Body))
            renderer_.jets_.AddInstance(fixture);
    }

    void VisitEnvironmentImage(Model::Base::EnvironmentImage& image) override {
        renderer_.billboards_.AddInstance(image, DrawEnvironmentImage);
        if (!image.FindExtension(Kind::EnvironmentLight))
            renderer_.environment_.AddInstance(image);
    }

    void VisitGroup(Model::Base::Group& group) override {
        renderer_.billboards_.AddInstance(group, DrawGroup);
    }

    void VisitLightingFixture(Model::Base::LightingFixture& fixture) override {
        renderer_.billboards_.AddInstance(fixture, DrawLamp, false);
        renderer_.symbols_.AddInstance(fixture);
        // Asked apart from the body, and before the early return below, as a lamp may have one and
        // still lack the other.
        if (!fixture.FindExtension(Kind::LightSources))
            renderer_.lights_.AddLightingFixture(fixture, fixture.GetBeams().Get());
        if (fixture.FindExtension(Kind::Body))
            return;
        // Keeps pointers to the matrices inside the part, not copies, so a moving head is followed
        // without a new instance. They hold only as long as the part does; see OnChildChanged. The
        // colour, by contrast, is copied now.
        const auto add = [&](BodySource body, const Matrix4f* mounting, const Matrix4f& movement, Color color,
                             float roughness) {
            renderer_.bodies_.AddInstance(
                {.object = &fixture,
                 .body = std::move(body),
                 .mounting = mounting,
                 .movement = &movement,
                 .hasBoldOutline = true,
                 .getDefaultMaterial = [color, roughness](MaterialCache& materials) {
                     return materials.GetColorMaterial(MakeOpaque(color), roughness, 0);
                 }});
        };
        // A lamp has several bodies, so the check stands once before the loop. AddBody would ask
        // again for each, and would drop all but the first.
        for (const Model::Base::LightingFixturePart* const part : fixture.parts) {
            const Matrix4f& mounting = part->mountingTransformation.Get();
            const Matrix4f& movement = part->movingTransformation.Get();
            add(&part->body, &mounting, movement, part->body->GetShape().color, 0.7f);
            add(&part->lensBody, &mounting, movement, 0xFFC8C8C8, 0.1f); // Only tubes and battens have one.
        }
        // The accessory has no mounting of its own and moves with the yoke.
        add(&fixture.accessoryBody, nullptr, fixture.yokeTransformation.Get(),
            fixture.accessoryBody->GetShape().color, 0.7f);
    }
    void VisitLightingShape(Model::Base::LightingShape& shape) override {
        renderer_.symbols_.AddInstance(shape);
        if (!shape.FindExtension(Kind::LightSources))
            renderer_.lights_.AddLightingShape(shape);
        AddBody({.object = &shape,
                 .body = &shape.sphereBody,
                 .isGlowing = true,
                 .getDefaultMaterial = [](MaterialCache& materials) {
                     return materials.GetColorMaterial(0xFFD2D2D2, 0.7f, 0);
                 }});
    }
    void VisitMeasure(Model::Base::Measure& measure) override {
        renderer_.billboards_.AddInstance(measure, DrawMeasure);
    }
    void VisitMotionFixture(Model::Base::MotionFixture& fixture) override {
        renderer_.symbols_.AddInstance(fixture);
        renderer_.billboards_.AddInstance(fixture, DrawMotionFixture);
    }
    void VisitRasterImage(Model::Base::RasterImage& image) override {
        // The material is looked up when it is asked for, from the image that is set then.
        AddBody(
            {.object = &image, .body = &image.body, .getDefaultMaterial = [&image](MaterialCache& materials) {
                 return materials.GetImageMaterial(image.image.Get());
             }});
    }
    void VisitReflectionPlane(Model::Base::ReflectionPlane& plane) override {
        // A plain pointer in a list, without a check for duplicates: Synchronize empties the list
        // before each walk.
        renderer_.reflectionPlanes_.push_back(&plane);
        renderer_.billboards_.AddInstance(plane, DrawReflectionPlane);
    }
    void VisitReportItem(Model::Base::ReportItem& item) override {
        renderer_.billboards_.AddInstance(item, DrawReportItem);
    }
    void VisitSmoke(Model::Base::Smoke& smoke) override {
        renderer_.hazeVolumes_.push_back(&smoke);
        renderer_.billboards_.AddInstance(smoke, DrawSmoke);
    }
    void VisitSnapper(Model::Base::Snapper& snapper) override {
        renderer_.billboards_.AddInstance(snapper, DrawSnapper);
    }
    void VisitStatic(Model::Base::Static& item) override {
        AddBody({.object = &item,
                 .body = &item.body,
                 .animated = &item,
                 .material = &item.material,
                 .getDefaultMaterial = [](MaterialCache& materials) {
                     return materials.GetColorMaterial(0xFF292929, 0.2f, 0);
                 }});
    }
    void VisitSymbol(Model::Base::Symbol& symbol) override { renderer_.symbols_.AddInstance(symbol); }
    void VisitTruss(Model::Base::Truss& truss) override {
        AddBody({.object = &truss,
                 .body = &truss.body,
                 .material = &truss.material,
                 .getDefaultMaterial = [&truss](MaterialCache& materials) {
                     // Read when the material is made, so the choice between bare and dark follows
                     // the colour of that moment.
                     return GetMetal(truss, materials);
                 }});
    }
    void VisitWizard(Model::Wizards::Wizard& wizard) override {
        // As with lamps, one check for all parts, before the first is added.
        if (wizard.FindExtension(Kind::Body))
            return;
        const auto isFace = [](const Model::Wizards::WizardPart& part) {
            return part.partId == Model::Wizards::Panel::ScreenPartId;
        };
        const auto isOnTop = [](const Model::Wizards::WizardPart& part) {
            using Model::Wizards::Actor;
            return part.partId == Actor::HairId || part.partId == Actor::EyesId ||
                   part.partId == Actor::FeaturesId;
        };
        for (const Model::Wizards::WizardPart* const part : wizard.GetParts())
            renderer_.bodies_.AddInstance(
                {.object = &wizard,
                 .body = &part->body,
                 .panel = isFace(*part) ? static_cast<const Model::Wizards::Panel*>(&wizard) : nullptr,
                 .getFace = FindFace(wizard, *part),
                 // Who looks from outside sees into the room.
                 .isOneSided = part->partId == Model::Wizards::BlackBox::WallsId,
                 .isOnTop = isOnTop(*part),
                 .material = part->HasOwnMaterial() ? &part->material : nullptr,
                 .getDefaultMaterial = [&look = part->look](MaterialCache& materials) {
                     return materials.GetColorMaterial(look.color.value, look.roughness, look.metallic);
                 }});
    }

private:
    // For objects with a single body. Those with several must check once by themselves and add
    // directly.
    void AddBody(BodyRenderInstanceDescription description) {
        if (!description.object->FindExtension(Kind::Body))
            renderer_.bodies_.AddInstance(std::move(description));
    }

    ProjectRenderer& renderer_;
};

namespace {

/// In milliseconds. A still image stops it.
uint32_t GetTime() {
    // Without a manager the system clock runs on, so animations still move.
    const Model::RealTime::RealTimeManager* const manager = Model::Base::GetServices().realTimeManager;
    return manager ? manager->GetCurrentTime() : Core::GetMilliseconds();
}

} // namespace

ProjectRenderer& ProjectRenderer::Get(Model::Base::Project& project, RenderResources& resources) {
    // `resources` matters only for the first call on a project; later ones return the renderer
    // that is there.
    if (DocumentNodeExtension* const known = project.FindExtension(Kind::ProjectRenderer))
        return static_cast<ProjectRenderer&>(*known);
    auto* const renderer = new ProjectRenderer(project, resources); // It goes when the project releases it.
    project.AddExtension(renderer);
    // No change has been reported yet, so the layers of the views that exist already are picked up
    // here.
    renderer->ChooseLayersForLight();
    return *renderer;
}

ProjectRenderer::ProjectRenderer(Model::Base::Project& project, RenderResources& resources)
    : DocumentNodeExtension(Kind::ProjectRenderer), project_(project), resources_(resources),
      textures_(resources.GetRenderer(), "Shared Texture Cache"),
      materials_(resources.GetRenderer(), textures_), bodies_(resources, materials_), environment_(resources),
      lights_(resources, textures_, bodies_), fillLighting_(resources, lights_, bodies_),
      gridRenderer_(resources, PrimitiveRenderer::DepthRange::Positive), jets_(resources, materials_),
      billboards_(resources), symbols_(resources), annotations_(resources) {
    // From now on the manager may call the frame methods, so this comes when all members are
    // built. The destructor takes it back.
    if (Model::RealTime::RealTimeManager* const manager = Model::Base::GetServices().realTimeManager)
        manager->AddRealTimeRenderer(this);
}

ProjectRenderer::~ProjectRenderer() {
    if (Model::RealTime::RealTimeManager* const manager = Model::Base::GetServices().realTimeManager)
        manager->RemoveRealTimeRenderer(this);
}

void ProjectRenderer::OnNodeReleased(DocumentNode&) {
    // The project was the only owner. Nothing may touch the renderer after this, so it must come
    // from `new`, as in Get.
    delete this;
}

namespace {

/// What draws a lamp points into these, and they go when another lamp is copied onto it.
bool IsPieceOfLamp(const DocumentNode& node) {
    const uint32_t type = node.GetTypeValue();
    return type == Model::Base::TypeValue::LightingFixturePart ||
           type == Model::Base::TypeValue::LightingFixtureLightSource;
}

} // namespace

// Only takes notes, apart from passing on styles and layers: new objects are built at the next
// Synchronize, so that many changes in a row cost one walk.
void ProjectRenderer::OnChildChanged(DocumentNode& child, uint32_t propertyId, bool) {
    switch (propertyId) {
    case DocumentNode::AttachmentChanged:
        // Instances of the lamp point to matrices in its old parts. Without its extensions the
        // lamp counts as new, and the next walk builds it again from the present parts.
        if (IsPieceOfLamp(child))
            child.GetOwner()->ReleaseExtensions();
        hasNewObjects_ = true;
        break;
    case Model::Plots::PlotStyle::StyleChanged:
        symbols_.OnStyleChanged();
        annotations_.OnStyleChanged();
        break;
    case SimulatorView::TypeId:
    case SimulatorView::CustomSolidId:
    case SimulatorView::CustomSpaceId:
    case SimulatorView::LayerSetId:
        ChooseLayersForLight();
        break;
    case FilterSet::RecordsId:
        // The set is the same object with other contents, which ChooseLayersForLight wouldn't
        // notice, as it compares pointers.
        if (&child == activeLayerSet_)
            bodies_.SetLayerSet(activeLayerSet_);
        break;
    default:
        break;
    }
}

// Light is shared by all views, so one of them must decide which layers count: the first that is
// solid and live and has a layer set. If there is none the set is null.
void ProjectRenderer::ChooseLayersForLight() {
    const SimulatorView* const view = project_.views.FindIf([](const SimulatorView& candidate) {
        return candidate.IsSolidAndLive() && candidate.layerSet.Get();
    });
    const FilterSet* const set = view ? view->layerSet.Get() : nullptr;
    // Stores the new set and compares the old one in one step, so that nothing is passed on when
    // the choice stays the same.
    if (std::exchange(activeLayerSet_, set) != set) {
        bodies_.SetLayerSet(set);
        lights_.SetLayerSet(set);
    }
}

// Frames

void ProjectRenderer::BeginRealTimeFrame(bool) {
    // Every step of Prepare is open again.
    progress_ = {};
    lastLitPixels_ = std::exchange(litPixels_, 0);
}

void ProjectRenderer::EndRealTimeFrame() {
    // Textures are shared with whatever renders under this lock, so idle ones go only while it is
    // held.
    const Core::CriticalSectionGuard guard(resources_.frameLock);
    textures_.EvictIdle();
}

void ProjectRenderer::Synchronize() {
    // The flag is cleared before the walk, not after it, so a change that arrives meanwhile raises
    // it again and is seen next time.
    if (!hasNewObjects_.exchange(false))
        return;
    hazeVolumes_.clear();
    reflectionPlanes_.clear();
    SynchronizationVisitor visitor(*this);
    project_.Accept(visitor, true);
}

// Called for each view, but each step runs once in a frame. The conditions stand before the
// exchange, so a step that can't run yet, for want of a buffer or of light, isn't marked as done
// and is left to a later call. The order matters: bodies are updated before they are uploaded, and
// animated before lights look at their shadows.
void ProjectRenderer::Prepare(CommandBuffer* buffer, const Preparation& wanted) {
    Synchronize();
    if (!std::exchange(progress_.isUpdated, true))
        haveShadowsChanged_ |= bodies_.Update();
    if (buffer && !std::exchange(progress_.isUploaded, true)) {
        RenderCommandEncoder encoder(*buffer, {});
        bodies_.Upload(encoder);
    }
    if (buffer && wanted.hasLight && !std::exchange(progress_.isAnimated, true)) {
        RenderCommandEncoder encoder(*buffer, {});
        // Animations are in seconds.
        haveShadowsChanged_ |= bodies_.Animate(encoder, GetTime() * 0.001);
    }
    if (buffer && wanted.hasLight && !std::exchange(progress_.isLit, true)) {
        // The first number is 1 when shadow maps are limited and 128 otherwise. Taking the flag
        // resets it, so a second lighting in the same frame isn't told of the same change twice.
        lights_.Update(wanted.limitsShadowMaps ? 1 : 128, std::exchange(haveShadowsChanged_, false),
                       wanted.leavesShadowMaps);
        fillLighting_.Update(*buffer);
        environment_.Update(*buffer);
    }
}

void ProjectRenderer::SetShadowTechnique(ShadowTechnique technique, uint32_t samples) {
    // Must come before Prepare for the view in question, which then lights the scene anew. If the
    // technique is the same as before, the lighting of the frame is kept.
    if (lights_.SetShadowTechnique(technique, samples))
        progress_.isLit = false; // Another view of this frame had other shadows.
}

// The part of the device that a view may use, by its pixels. The total of the last frame stands in
// while this one is incomplete. After a frame of 4 million, views of 1 and 3 million get 0.25 and
// 0.75. In the very first frame the first view gets 1, as nothing else is known.
double ProjectRenderer::ShareDevice(uint64_t pixels) {
    litPixels_ += pixels;
    return static_cast<double>(pixels) / static_cast<double>(std::max({pixels, litPixels_, lastLitPixels_}));
}

namespace {

// Overlay is missing here, since Draw adds the symbols there only for wireframes.
bool HasSymbols(DrawPhase phase) {
    return phase == DrawPhase::PointPick || phase == DrawPhase::RectanglePick ||
           phase == DrawPhase::PlotShadow || phase == DrawPhase::Opaque;
}

} // namespace

void ProjectRenderer::DrawFarthestJets(RenderCommandEncoder& encoder, const ViewState& view) {
    if (!jets_.IsAnySeen())
        return;
    // Panes are looked for in the transparent phase, but this runs in the emissive one, so the
    // search gets a copy of the view with the other phase. The jets themselves are drawn with the
    // view as it is.
    ViewState panes = view;
    panes.phase = DrawPhase::Transparent;
    jets_.Draw(encoder, view, view.hasPanes ? bodies_.FindFarthestPane(panes) : BodyRenderer::Nearest);
}

void ProjectRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    // Billboards have a phase to themselves, in which no body is drawn. When picking they join the
    // rest below, so that they can be hit as well.
    if (view.phase == DrawPhase::Billboards) {
        billboards_.Draw(encoder, view);
        return;
    }
    bodies_.Draw(encoder, view);
    if (HasSymbols(view.phase)) {
        symbols_.Draw(encoder, view);
        annotations_.Draw(encoder, view);
    }
    switch (view.phase) {
    case DrawPhase::GBuffer:
        RenderApertureGBuffer(encoder, view, resources_, lights_);
        break;
    case DrawPhase::Emissive:
        RenderApertureEmitters(encoder, view, resources_, lights_);
        // After the emitters, within the same phase.
        DrawFarthestJets(encoder, view);
        break;
    case DrawPhase::PointPick:
    case DrawPhase::RectanglePick:
        billboards_.Draw(encoder, view);
        break;
    case DrawPhase::Overlay:
        if (view.isWireframe)
            symbols_.Draw(encoder, view);
        break;
    default:
        break;
    }
}

// The grid

namespace {

/// How many lines stand on either side of the middle. None where they would fill the picture with their
/// colour.
int GetLineCount(float extent, float spacing, float lineWidth) {
    constexpr float LeastGap = 6; // in widths of a line
    // Also turns down a spacing of zero, NaN or infinity, so the callers never divide by it.
    const bool isVisible = std::isfinite(spacing) && spacing > LeastGap * lineWidth;
    // The extra line makes up for the shift by the origin, which is less than one spacing. An
    // extent of 10 at a spacing of 1 gives 6, so 13 lines from -6 to 6. With -1 the loops run from
    // 1 to -1, which is not at all.
    return isVisible ? static_cast<int>(extent / spacing) / 2 + 1 : -1;
}

} // namespace

void ProjectRenderer::DrawGrid(RenderCommandEncoder& encoder, const ViewState& view) {
    if (!view.grid || view.direction == Model::Base::ViewDirection::Perspective)
        return;
    const Application::Configuration& colors = *view.configuration;
    const bool isPaper = view.style == RenderStyle::Plot;
    const auto [width, height] = view.extent;
    const auto [originX, originY] = view.gridOrigin;
    // The count and the remainder need a positive spacing; its sign means nothing for the grid.
    const Vector2f spacing{std::abs(view.gridSpacing.x), std::abs(view.gridSpacing.y)};

    Support::DrawingState state;
    state.projection = view.projection;
    state.depthWrite = false;
    state.blending = isPaper ? Support::PrimitiveBlending::Multiplied : Support::PrimitiveBlending::None;
    state.lineWidth = view.lineScale;
    state.color = MakeOpaque((isPaper ? colors.gridPaperColor : colors.gridColor).GetValue());
    const float lineWidth = view.lineScale * width / static_cast<float>(view.pixels.width);
    const int columns = GetLineCount(width, spacing.x, lineWidth);
    for (int i = -columns; i <= columns; ++i) {
        // Only the remainder of the origin is needed to place the lines: an origin of 12.3 at a
        // spacing of 5 shifts them by 2.3, and the third to the right, at 12.3, goes through it.
        const float x = std::fmod(originX, spacing.x) + static_cast<float>(i) * spacing.x;
        gridLines_.AddLine(state, {x, -height / 2, 0}, {x, height / 2, 0});
    }
    const int rows = GetLineCount(height, spacing.y, lineWidth);
    for (int i = -rows; i <= rows; ++i) {
        const float y = std::fmod(originY, spacing.y) + static_cast<float>(i) * spacing.y;
        gridLines_.AddLine(state, {-width / 2, y, 0}, {width / 2, y, 0});
    }
    // The two lines through the origin lie on a layer above the others, which they coincide with.
    // They are drawn even where the grid is too dense to show.
    state.layer = 1;
    state.color =
        MakeOpaque((isPaper ? colors.gridPaperHighlightColor : colors.gridHighlightColor).GetValue());
    gridLines_.AddLine(state, {-width / 2, originY, 0}, {width / 2, originY, 0});
    gridLines_.AddLine(state, {originX, -height / 2, 0}, {originX, height / 2, 0});
    // What is multiplied is a share of the paper, however bright that is.
    gridRenderer_.Draw(encoder, gridLines_, isPaper ? ViewState::Display : view.output);
}

} // namespace UI::Gx
