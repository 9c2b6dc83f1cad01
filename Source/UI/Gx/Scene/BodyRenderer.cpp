/*
 * Keeps an instance for each body and draws them into pictures, shadow maps, drawings and picks.
 * Update takes over changes, builds new meshes and lists the shadow casters; Animate and Upload
 * bring poses and materials to the device. Most ways of drawing first fill visible_ through
 * CollectVisible and then walk it with the programs of their phase, so one view must be finished
 * before the next begins. The lists of casters and visible bodies point at instances without
 * owning them: when one has gone, Update has to run before shadows are drawn again.
 */
#include "UI/Gx/Scene/BodyRenderer.h"

#include "Core/Concurrency/WorkerPool.h"
#include "Core/SuperFastHash.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Resources/Material.h"
#include "Model/Base/Scenery/Object.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Lighting/LightSources.h"
#include "UI/Support/Primitives/PickResult.h"

#include <algorithm>
#include <bit>
#include <cstring>

namespace UI::Gx {

using Core::Types::Color;
using Core::Types::Composite::Cone;
using Core::Types::Composite::Frustum;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::PlaneTest;
using Core::Types::Composite::Sphere;
using Core::Types::Composite::SphereBlock;
using Core::Types::Composite::Vector3f;
using Model::Base::Object;

namespace {

VertexLayoutDescriptor DescribeLines() {
    using Type = VertexLayoutDescriptor::Type;
    using Semantic = VertexLayoutDescriptor::Semantic;
    // The first stream has two positions of 12 bytes, the second the joints of both ends, 24 bytes
    // each: first those of the vertex's own end, then those of the other. The numbers have to
    // match LineVertex and EdgeJoints, whose arrays are uploaded as they are.
    VertexLayoutDescriptor layout;
    layout.streams[0] = {.elements = {{{Type::Float, 3, Semantic::Position, 0, 0},
                                       {Type::Float, 3, Semantic::Position, 1, 12}}},
                         .elementCount = 2,
                         .stride = 24};
    layout.streams[1] = {.elements = {{{Type::UInt16, 4, Semantic::BlendIndices, 0, 0},
                                       {Type::Float, 4, Semantic::BlendWeight, 0, 8},
                                       {Type::UInt16, 4, Semantic::BlendIndices, 1, 24},
                                       {Type::Float, 4, Semantic::BlendWeight, 1, 32}}},
                         .elementCount = 4,
                         .stride = 48};
    layout.ComputeHash();
    return layout;
}

} // namespace

BodyRenderer::BodyRenderer(RenderResources& resources, MaterialCache& materials)
    : renderer_(resources.GetRenderer()), materials_(materials), programs_(resources.programCache),
      panels_(resources.programCache, materials.GetTextures()), glass_(resources.programCache),
      contours_(renderer_), bodies_(renderer_), lineLayout_(renderer_.CreateVertexLayout(DescribeLines())) {}

BodyRenderer::~BodyRenderer() {
    // The loop relies on the release coming back through OnNodeReleased to RemoveInstance, which
    // shortens the list. As the list changes meanwhile, and an object may have several instances
    // on it, the end is looked up anew each time.
    while (!instances_.empty())
        instances_.back()->GetObject().ReleaseExtensions();
}

void BodyRenderer::AddInstance(BodyRenderInstanceDescription description) {
    // Taken out first, because the description is moved away in the next step.
    Object& object = *description.object;
    instances_.push_back(std::make_unique<BodyRenderInstance>(*this, std::move(description)));
    // The list owns the instance; the object only gets a pointer to it.
    object.AddExtension(instances_.back().get());
}

void BodyRenderer::RemoveInstance(const BodyRenderInstance& instance) {
    // Searched from the end: a project that goes loses the latest ones first.
    const auto found = std::find_if(instances_.rbegin(), instances_.rend(),
                                    [&instance](const auto& entry) { return entry.get() == &instance; });
    // The base of a reverse iterator lies one place behind the element it shows, so it is moved on
    // by one before it is converted: for the last instance, rbegin becomes end - 1. The instance
    // has to be in the list, and is destroyed here.
    instances_.erase(std::next(found).base());
    // casters_ may still point at the instance. This makes the next Update collect them again,
    // even if no other object has changed.
    hasChanged_ = true;
}

bool BodyRenderer::Update() {
    // The |= evaluates its right side even when the flag is already set, so no instance misses its
    // update.
    for (const auto& instance : instances_)
        hasChanged_ |= instance->Update(materials_, bodies_);
    // Has to come before the casters are collected: a new body has an index count of 0 until its
    // buffers are built, and would be left out as one without triangles.
    bodies_.BuildBodies();
    if (!std::exchange(hasChanged_, false))
        return false;
    CollectShadowCasters();
    return true;
}

namespace {

bool IsInSet(const Object& object, const Model::Base::FilterSet& set) {
    const auto isListed = [&set](const Model::Base::DocumentNode& node) { return set.Contains(node); };
    const Model::Base::Layer* const layer = object.layer.Get();
    // An object without a layer passes whatever the set holds. A fixture with a layer has to pass
    // twice, by its layer and by its patched universes.
    if (!layer)
        return true;
    const bool isFixture = object.GetKind() == Object::Kind::Fixture;
    return isListed(*layer) &&
           (!isFixture || static_cast<const Model::Base::Fixture&>(object).TestPatchedUniverses(isListed));
}

/// The smallest sphere of the mesh, for a mesh that stands there. Its scale is the same in all directions.
Sphere GetBounds(const BodyGpuData& body, const Matrix4f& place) {
    const auto& [centre, radius] = body.mesh->boundingSphere;
    // The radius goes through the matrix as a vector along x, whose length then includes the
    // scale: radius 2 at scale 0.5 gives 1.
    return {place.TransformPoint(centre), place.TransformDirection({radius, 0, 0}).GetLength()};
}

/// What will do for a picture with so many lines when nothing may be off by more than `tolerance` lines. 0
/// lines: only the whole mesh. `matrix` is view * projection.
const BodyGpuData::Sketch* FindSketch(const BodyGpuData& body, const Sphere& bounds, const Matrix4f& matrix,
                                      uint32_t lines, float tolerance) {
    if (body.sketches.empty() || lines == 0)
        return nullptr;
    // Points are multiplied from the left, so these columns give the height in the picture and the
    // w that divides it. Their lengths say how fast each grows along its steepest direction,
    // whichever way the camera is turned.
    const Vector3f toHeight{matrix.m[1], matrix.m[5], matrix.m[9]};
    const Vector3f toDepth{matrix.m[3], matrix.m[7], matrix.m[11]}; // 0 where distance makes nothing smaller
    // The smallest w inside the sphere: that of its centre, less the most that the radius can take
    // away. When the sphere reaches behind the eye it is negative, and so is the limit below,
    // which leaves the whole mesh.
    const float nearest = toDepth.Dot(bounds.centre) + matrix.m[15] - toDepth.GetLength() * bounds.radius;
    // A picture is 2 units high once w has divided it, so this is how much of the world one line
    // covers. With a w of 10, a height factor of 2 and 1000 lines it is 2 * 10 / (2 * 1000) =
    // 0.01.
    const float line = 2 * nearest / (toHeight.GetLength() * static_cast<float>(lines));
    // Deviations are in units of the mesh, and the ratio of the radii leads there. With a
    // tolerance of 0.8 and lines of 0.01, a mesh of radius 1000 that is shown with radius 1 may be
    // off by 0.008 * 1000 = 8.
    return body.FindSketch(tolerance * line * body.mesh->boundingSphere.radius / bounds.radius);
}

/// Shadow maps know no half shadows: clear glass has none. Panels have a frame.
bool BlocksLight(const BodyRenderInstance& instance) {
    return !instance.GetPanel() && instance.GetMaterial()->descriptor.transparency <= 0.5f;
}

/// Trees, fences and gauze let light through where their picture is clear. Until it is there, they are solid.
bool HasHoles(const BodyRenderInstance& instance) {
    const CachedMaterial& material = *instance.GetMaterial();
    return material.hasHoles && material.material;
}

} // namespace

void BodyRenderer::CollectShadowCasters() {
    casters_.clear();
    for (const auto& instance : instances_) {
        const Object& object = instance->GetObject();
        const BodyGpuData* const body = instance->GetBody();
        // A body made of lines alone has no triangles to cast a shadow. Whether there is a body is
        // asked first, because BlocksLight reads the material, which may be null without one.
        if (!body || body->indexCount == 0 || !BlocksLight(*instance) || !object.affectsLight.Get() ||
            instance->GetAppearance().hidden || (layerSet_ && !IsInSet(object, *layerSet_)))
            continue;
        const Matrix4f& place = instance->GetLitTransformation();
        // Stands for the shape and the place of this caster. It is left unfinished, because
        // FindShadowCasters mixes it into a hash of its own and finishes that one.
        uint32_t hash = Core::SuperFastHashSeed;
        Core::AddToSuperFastHash(hash, body->mesh->hash);
        Core::UpdateSuperFastHash(hash, &place, sizeof(place));
        casters_.push_back({instance.get(), GetBounds(*body, place), hash});
    }
    // Rounded up to whole blocks: if a block held 8, 17 casters would take 3. The places left over
    // in the last block keep a default sphere, which must not count as touching, since
    // FindShadowCasters would make an index past the end of casters_ from it.
    casterBounds_.assign((casters_.size() + SphereBlock::Size - 1) / SphereBlock::Size, {});
    for (uint32_t i = 0; i < casters_.size(); ++i)
        casterBounds_[i / SphereBlock::Size].Set(i % SphereBlock::Size, casters_[i].bounds);
}

namespace {

/// Whether one hangs on the other: an accessory on its host.
bool IsMountedTogether(const Object& a, const Object& b) {
    using Model::Base::LightingFixture;
    const auto isLamp = [](const Object& object) {
        return object.GetTypeValue() == Model::Base::TypeValue::LightingFixture;
    };
    if (!isLamp(a) || !isLamp(b))
        return false;
    // Only a direct tie counts, in either direction: two accessories on the same host still cast
    // shadows for each other.
    return static_cast<const LightingFixture&>(a).host.Get() == &b ||
           static_cast<const LightingFixture&>(b).host.Get() == &a;
}

// Leaves out the lamp itself and what is mounted with it, whose bodies would otherwise block its
// light right at the source.
bool CastsShadowFor(const Object& lamp, const Object& caster) {
    return &caster != &lamp && !IsMountedTogether(caster, lamp);
}

} // namespace

template <typename Light>
uint32_t BodyRenderer::FindShadowCasters(const Light& light, const Object& lamp,
                                         std::vector<uint32_t>& casters) const {
    // The hash covers which casters are touched, in the order of the list, with their shape,
    // place, pose and holes. The light itself isn't in it: a light that moves but touches the same
    // casters gives the same number.
    uint32_t hash = Core::SuperFastHashSeed;
    casters.clear();
    for (uint32_t block = 0; block < casterBounds_.size(); ++block) {
        // Each set bit is a touched sphere, and rest & (rest - 1) clears the lowest one. Binary
        // 1010 in block 2 gives the indices 2 * Size + 1 and then 2 * Size + 3.
        for (uint32_t rest = casterBounds_[block].FindTouching(light); rest != 0; rest &= rest - 1) {
            const uint32_t index = block * SphereBlock::Size + static_cast<uint32_t>(std::countr_zero(rest));
            const BodyRenderInstance& instance = *casters_[index].instance;
            if (!CastsShadowFor(lamp, instance.GetObject()))
                continue;
            casters.push_back(index);
            // Holes count because a caster is solid until its picture has arrived. From then on
            // its shadow is another one, though neither its mesh nor its place has changed.
            Core::AddToSuperFastHash(hash, casters_[index].hash + HasHoles(instance));
            if (const BodyAnimator* const animator = instance.GetAnimator())
                Core::AddToSuperFastHash(hash, animator->GetPoseNumber());
        }
    }
    Core::FinishSuperFastHash(hash);
    return hash;
}

// The template is defined in this source file, so a shape of light used elsewhere needs its own
// line here.
template uint32_t BodyRenderer::FindShadowCasters(const Cone&, const Object&, std::vector<uint32_t>&) const;
template uint32_t BodyRenderer::FindShadowCasters(const Sphere&, const Object&, std::vector<uint32_t>&) const;

bool BodyRenderer::Animate(RenderCommandEncoder& encoder, double seconds) {
    // Collected first, because the workers take their tasks by number. Each of them writes only to
    // its own pair, so they need no lock.
    std::vector<std::pair<BodyAnimator*, bool>> animators; ///< with whether they have moved
    for (const auto& instance : instances_) {
        if (BodyAnimator* const animator = instance->GetAnimator())
            animators.emplace_back(animator, false);
    }
    Core::Concurrency::ParallelFor(static_cast<uint32_t>(animators.size()), [&](uint32_t i) {
        animators[i].second = animators[i].first->Evaluate(seconds);
    });
    bool hasMoved = false;
    for (const auto& [animator, hasItMoved] : animators) {
        // Uploads share one encoder, so they wait until the workers are done. An animator that
        // hasn't moved keeps the matrices it sent before.
        if (hasItMoved)
            animator->Upload(renderer_, encoder);
        hasMoved |= hasItMoved;
    }
    return hasMoved;
}

void BodyRenderer::Upload(RenderCommandEncoder& encoder) {
    materials_.Flush(encoder);
    for (const auto& instance : instances_) {
        CachedMaterial* const material = instance->GetMaterial();
        const Model::Base::Material* const source = instance->GetSource();
        // A default material has no source in the object, so it gets no live picture here.
        if (material && source && !material->liveSource.IsNil())
            materials_.UpdateLivePicture(encoder, *material, *source);
    }
}

std::vector<const BodyRenderInstance*> BodyRenderer::GetPanels() const {
    std::vector<const BodyRenderInstance*> panels;
    for (const auto& instance : instances_) {
        // The body is asked about before the material, which may be null without one. A panel
        // whose material isn't ready for the device is left out as well.
        if (instance->GetPanel() && instance->GetBody() && instance->GetMaterial()->material &&
            !instance->GetAppearance().hidden)
            panels.push_back(instance.get());
    }
    return panels;
}

bool BodyRenderer::HasShiningBodies() const {
    // Hidden bodies and those outside the view count too, so true only means that there may be
    // something to draw.
    return std::ranges::any_of(instances_, [](const auto& instance) {
        return instance->GetBody() && instance->GetMaterial()->isShining && !instance->IsSeeThrough();
    });
}

bool BodyRenderer::HasFrostedBodies() const {
    return std::ranges::any_of(instances_, [](const auto& instance) {
        return instance->GetBody() && instance->IsSeeThrough() &&
               instance->GetMaterial()->descriptor.frost > 0;
    });
}

bool BodyRenderer::HasSeeThroughBodies() const {
    return std::ranges::any_of(
        instances_, [](const auto& instance) { return instance->GetBody() && instance->IsSeeThrough(); });
}

// Drawing

namespace {

/// The faces of a body, for an encoder that has its matrix. A mirror, or an object that is mirrored, turns
/// them round.
void DrawSurface(RenderCommandEncoder& encoder, const BodyRenderInstance& instance, const ViewState& view,
                 const BodyGpuData::Sketch* sketch = nullptr) {
    const BodyGpuData& body = *instance.GetBody();
    if (body.indexCount == 0)
        return;
    // The three streams lie in one buffer, each at its own offset. Without joint matrices the
    // texels are null, which also removes those of the body before.
    encoder.state.vertexLayout = body.layout;
    encoder.state.vertexBuffers = {body.vertices, body.vertices, body.vertices};
    encoder.state.vertexOffsets = body.streamOffsets;
    encoder.state.vertexTexels = instance.GetJoints();
    if (instance.IsOneSided()) {
        // A mirror and a negative determinant each turn the winding round, and together they
        // cancel out. Neither or both leave the front counter-clockwise; one alone makes it
        // clockwise. The model matrix therefore has to be set before this is called.
        const bool isMirror = view.pass == PassKind::Reflection;
        const bool isTurned = encoder.state.modelMatrix.Determinant() < 0;
        encoder.state.frontIsCounterClockwise = isTurned == isMirror;
        encoder.state.cull = Cull::Back;
    }
    // A sketch uses the same vertices, so only the indices change and the joints still fit.
    if (sketch)
        encoder.DrawIndexed(sketch->indices, sketch->indexCount);
    else
        encoder.DrawIndexed(body.indices, body.indexCount);
    // Bodies that are seen from both sides don't set this themselves and rely on finding it so.
    encoder.state.cull = Cull::None;
}

} // namespace

void BodyRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    // The phases change the state as they need it and don't tidy up; the end of this method gives
    // the caller its own state back.
    const DrawRecord state = encoder.state;
    CollectVisible(view);
    switch (view.phase) {
    case DrawPhase::GBuffer:
    case DrawPhase::ShiningGBuffer:
        DrawGBuffer(encoder, view);
        break;
    case DrawPhase::Silhouettes:
        DrawSilhouettes(encoder, view);
        break;
    case DrawPhase::PointPick:
    case DrawPhase::RectanglePick:
    case DrawPhase::DepthPick:
        DrawForPicking(encoder, view);
        break;
    case DrawPhase::PlotShadow:
    case DrawPhase::Opaque:
    case DrawPhase::Transparent:
        DrawDrawing(encoder, view);
        break;
    case DrawPhase::Emissive:
        DrawPanels(encoder, view);
        break;
    case DrawPhase::TransparentDepth:
        DrawGlassDepth(encoder, view);
        break;
    case DrawPhase::Overlay:
        DrawSelection(encoder, view);
        break;
    // The heatmap ends up here too, because DrawHeatmap draws it with the lights that it needs.
    default:
        break;
    }
    encoder.state = state;
}

namespace {

bool IsInPhase(const BodyRenderInstance& instance, DrawPhase phase) {
    const CachedMaterial& material = *instance.GetMaterial();
    switch (phase) {
    case DrawPhase::GBuffer:
        // Phases that draw with the material wait until it is there for the device. Drawings and
        // picks take the body at once, since they have programs of their own.
        return material.material && !instance.IsSeeThrough() && !material.isShining;
    case DrawPhase::ShiningGBuffer:
        return material.material && !instance.IsSeeThrough() && material.isShining;
    case DrawPhase::Silhouettes:
        return material.material && !instance.IsSeeThrough();
    case DrawPhase::Emissive:
        return instance.GetPanel() && !instance.IsSeeThrough();
    case DrawPhase::Opaque:
        return !instance.IsSeeThrough();
    case DrawPhase::Transparent:
        return instance.IsSeeThrough();
    case DrawPhase::Heatmap:
        return instance.GetObject().GetKind() == Object::Kind::FocusPlane;
    case DrawPhase::TransparentDepth:
        return material.material && instance.IsSeeThrough() && !instance.GetPanel();
    // Picks, plot shadows and the overlay take whatever IsVisible lets through.
    default:
        return true;
    }
}

bool IsVisible(const BodyRenderInstance& instance, const ViewState& view) {
    const Object& object = instance.GetObject();
    // The heatmap phase takes focus planes only from a view that wants heatmaps, and other phases
    // take them only from one that wants them solid.
    const FocusPlaneDisplay display =
        view.phase == DrawPhase::Heatmap ? FocusPlaneDisplay::Heatmap : FocusPlaneDisplay::Solid;
    if (object.GetKind() == Object::Kind::FocusPlane && view.focusPlanes != display)
        return false;
    if (view.style == RenderStyle::Plot && object.IsDrawnAsSymbol(view.GetPlotView()))
        return false;
    ObjectAppearance appearance = instance.GetAppearance();
    // The stored appearance holds the live state. A scene may hide other objects, so its answer
    // replaces that one flag in the copy.
    if (view.scene)
        appearance.hidden = object.IsHidden(view.scene);
    return view.IsVisible(appearance);
}

/// With no more triangles than its size in the picture wants. G-buffer and silhouettes have the same ones, so
/// that their depths belong together.
void DrawSketched(RenderCommandEncoder& encoder, const BodyRenderInstance& instance, const ViewState& view,
                  const Sphere& bounds, const Matrix4f& viewProjection) {
    // A picture may lie on the mesh in folds that only its own corners know.
    const uint32_t lines = instance.GetMaterial()->HasPictures() ? 0 : view.lines;
    DrawSurface(encoder, instance, view,
                FindSketch(*instance.GetBody(), bounds, viewProjection, lines, instance.GetTolerance()));
}

} // namespace

void BodyRenderer::CollectVisible(const ViewState& view) {
    const Matrix4f viewProjection = view.view * view.projection;
    visible_.clear();
    for (const auto& instance : instances_) {
        const BodyGpuData* const body = instance->GetBody();
        // The body is tested first, since IsInPhase reads the material. The matrix is computed
        // only for bodies that pass all three tests.
        if (!body || !IsInPhase(*instance, view.phase) || !IsVisible(*instance, view))
            continue;
        const Matrix4f matrix = instance->GetTransformation(view);
        const Sphere bounds = GetBounds(*body, matrix);
        // A sphere that cuts a plane stays in; it has to be wholly outside to be dropped.
        if (TestSphereAgainstPlanes(view.frustum.planes, bounds.centre, bounds.radius) != PlaneTest::Outside)
            visible_.push_back(
                {instance.get(), matrix, bounds, viewProjection.ProjectPoint(bounds.centre).z});
    }
    // Blending needs what lies behind first. Depth grows with distance, so 0.9 comes before 0.5,
    // and bodies at equal depth keep their order from one picture to the next instead of
    // flickering. DrawForwardShaded and FindFarthestPane rely on this order.
    if (view.phase == DrawPhase::Transparent)
        std::ranges::stable_sort(
            visible_, [](const VisibleBody& a, const VisibleBody& b) { return a.depth > b.depth; });
}

const BodyPrograms::Surface& BodyRenderer::GetSurfacePrograms(const BodyRenderInstance& instance) {
    const CachedMaterial& material = *instance.GetMaterial();
    const BodyGpuData& body = *instance.GetBody();
    if (!material.HasPictures())
        return programs_.GetPlainSurface(instance.HasJoints());
    // With a placed material the program ignores the tangents and texture coordinates of the mesh,
    // though they stay in its vertex layout.
    return programs_.GetSurface(body.hasTangents && !material.isPlaced,
                                body.hasTextureCoordinates && !material.isPlaced, instance.HasJoints());
}

void BodyRenderer::DrawGBuffer(RenderCommandEncoder& encoder, const ViewState& view) {
    const bool isShining = view.phase == DrawPhase::ShiningGBuffer;
    const bool isMirror = view.pass == PassKind::Reflection;
    const Matrix4f viewProjection = view.view * view.projection;
    encoder.SetListOptions(true, true, 0);
    // The bodies come in the order of the list, so the depth test decides which one is in front.
    encoder.state.depthTest = DepthTest::Less;
    encoder.state.depthWrite = true;
    for (const VisibleBody& visible : visible_) {
        const BodyRenderInstance& instance = *visible.instance;
        const CachedMaterial& material = *instance.GetMaterial();
        const BodyPrograms::Surface& programs = GetSurfacePrograms(instance);
        encoder.state.vertexProgram = programs.vertex;
        // Counted as in MakeSurface: 1 for colour output and 2 for a mirror.
        encoder.state.fragmentProgram = programs.fragment[isShining + 2 * isMirror];
        encoder.state.material = material.material;
        encoder.state.modelMatrix = visible.matrix;
        DrawSketched(encoder, instance, view, visible.bounds, viewProjection);
    }
    encoder.SetListOptions(false, false, 0);
}

void BodyRenderer::DrawSilhouettes(RenderCommandEncoder& encoder, const ViewState& view) {
    const BodyPrograms::ByJoints& programs = programs_.GetShadow(false);
    const Matrix4f viewProjection = view.view * view.projection;
    encoder.SetListOptions(true, true, sizeof(uint32_t)); // the number of the view
    // The shadow program finds its view by the number in here, and zeros stand for view 0.
    encoder.perDrawData = {};
    encoder.state.depthTest = DepthTest::Less;
    encoder.state.depthWrite = true;
    screenFaces_.clear();
    for (const VisibleBody& visible : visible_) {
        const BodyRenderInstance& instance = *visible.instance;
        // Gathered along the way, so the list has just the faces that this view sees. The product
        // leads from the unit square onto the mesh and from there into the world.
        if (const std::optional<Matrix4f> face = instance.GetFace())
            screenFaces_.push_back(*face * visible.matrix);
        const CachedMaterial& material = *instance.GetMaterial();
        const bool hasHoles = material.descriptor.alphaCutoff < 1;
        // Holes need the picture, so these bodies take the G-buffer programs in the variant
        // without colour, while solid ones need no fragment program. Both branches set all three
        // members, since the body before may have taken the other one.
        if (hasHoles) {
            const BodyPrograms::Surface& surface = GetSurfacePrograms(instance);
            encoder.state.vertexProgram = surface.vertex;
            encoder.state.fragmentProgram = surface.fragment[0];
            encoder.state.material = material.material;
        } else {
            encoder.state.vertexProgram = programs[instance.HasJoints()];
            encoder.state.fragmentProgram = nullptr;
            encoder.state.material = nullptr;
        }
        encoder.state.modelMatrix = visible.matrix;
        DrawSketched(encoder, instance, view, visible.bounds, viewProjection);
    }
    encoder.SetListOptions(false, false, 0);
}

void BodyRenderer::DrawPanels(RenderCommandEncoder& encoder, const ViewState& view) {
    for (const VisibleBody& visible : visible_)
        DrawPanelLight(encoder, view, visible);
}

void BodyRenderer::DrawPanelLight(RenderCommandEncoder& encoder, const ViewState& view,
                                  const VisibleBody& visible) {
    const BodyRenderInstance& instance = *visible.instance;
    if (!panels_.SetUpLight(encoder, *instance.GetPanel(), *instance.GetMaterial()))
        return;
    // The light lies on the panel's own face, whose depth may be there already: DrawForwardShaded
    // draws the strips just before. The negative bias pulls the light a little nearer, so that
    // rounding doesn't let the face win in places.
    encoder.state.depthTest = DepthTest::LessOrEqual;
    encoder.state.depthBias = -2;
    encoder.state.slopeScaledDepthBias = -2;
    encoder.state.modelMatrix = visible.matrix;
    DrawSurface(encoder, instance, view);
    encoder.state.depthBias = 0;
    encoder.state.slopeScaledDepthBias = 0;
}

void BodyRenderer::DrawGlassDepth(RenderCommandEncoder& encoder, const ViewState& view) {
    encoder.state.depthTest = DepthTest::Less;
    encoder.state.depthWrite = true;
    for (const VisibleBody& visible : visible_) {
        // Set before DrawDepth, because DrawSurface reads the matrix when it is called back, to
        // tell which side is the front.
        encoder.state.modelMatrix = visible.matrix;
        glass_.DrawDepth(encoder, *visible.instance, [&] { DrawSurface(encoder, *visible.instance, view); });
    }
}

void BodyRenderer::DrawForwardShaded(RenderCommandEncoder& encoder, const ViewState& view,
                                     const GlassSurroundings& surroundings) {
    const DrawRecord state = encoder.state;
    CollectVisible(view);
    for (const VisibleBody& visible : visible_) {
        // Glass, strips and panel light leave different states behind, so each body starts again
        // from the caller's.
        encoder.state = state;
        // Lets other things be drawn between the panes. With panes at 0.9 and 0.5, the order is
        // drawFarther(0.9), the first pane, drawFarther(0.5), the second pane, and after the loop
        // drawFarther(Nearest) for the rest. Each pane thus blends over what lies behind it.
        surroundings.drawFarther(visible.depth);
        const BodyRenderInstance& instance = *visible.instance;
        const auto draw = [&] { DrawSurface(encoder, instance, view); };
        encoder.state.depthTest = DepthTest::LessOrEqual;
        encoder.state.modelMatrix = visible.matrix;
        if (!instance.GetPanel()) {
            glass_.Draw(encoder, instance, surroundings, draw);
            continue;
        }
        // The strips come first, because the light goes over them at the same depth.
        panels_.SetUpStrips(encoder, *instance.GetPanel());
        draw();
        DrawPanelLight(encoder, view, visible);
    }
    encoder.state = state;
    surroundings.drawFarther(Nearest);
}

float BodyRenderer::FindFarthestPane(const ViewState& view) {
    // The first entry is the farthest only in the transparent phase, the one that CollectVisible
    // sorts, so the view has to be in that phase. The call also replaces visible_ and so can't
    // come between collecting and drawing.
    CollectVisible(view);
    return visible_.empty() ? Nearest : visible_.front().depth;
}

void BodyRenderer::DrawHeatmap(RenderCommandEncoder& encoder, const ViewState& view,
                               const LightSources& lights) {
    const DrawRecord state = encoder.state;
    CollectVisible(view);
    const auto drawPlanes = [&](const Ref<ProgramHandle>& program) {
        encoder.state.fragmentProgram = program;
        for (const VisibleBody& visible : visible_) {
            encoder.state.modelMatrix = visible.matrix;
            DrawSurface(encoder, *visible.instance, view);
        }
    };
    encoder.state.vertexProgram = programs_.heatmapVS;
    encoder.state.depthTest = DepthTest::Less;
    encoder.state.depthWrite = true;
    drawPlanes(programs_.GetHeatmap(nullptr, {})); // Without lamps it is dark there, too.
    // The dark round has written the depth of these same planes, so each group has to pass where
    // the depth is equal; Less would reject it.
    encoder.state.depthTest = DepthTest::LessOrEqual;
    encoder.SetBlendFunction(BlendFactor::One, BlendFactor::Zero, BlendFactor::One, BlendFactor::One);
    for (const std::unique_ptr<LightSourceGroup>& group : lights.GetGroups()) {
        // GetHeatmap would take glows for beams, so they are left out here.
        if (!group->IsAnyActive() || group->category.kind == LightListKind::Glows)
            continue;
        encoder.SetLights(group->lightList);
        drawPlanes(programs_.GetHeatmap(&group->category, lights.GetShadowMaps().GetTechnique()));
    }
    encoder.SetLights(nullptr);
    encoder.state = state;
}

void BodyRenderer::DrawShadowCasters(RenderCommandEncoder& encoder, std::span<const uint32_t> casters,
                                     std::span<const RenderCommandEncoder::View> views, uint32_t mapSize) {
    const BodyPrograms::ByJoints& programs = programs_.GetShadow(views.size() > 1);
    // The caller decides this by what it leaves in the state: a fragment program set before the
    // call means that casters with holes are drawn solid.
    const bool isFlat = !encoder.state.fragmentProgram; // Cubes are too coarse for holes.
    std::vector<Matrix4f> matrices;
    std::vector<Frustum> frusta;
    for (const auto& view : views) {
        // Both lists have the numbers of the views, so the index in the loop below fits all three.
        matrices.push_back(view.view * view.projection);
        frusta.push_back(Frustum::FromMatrix(matrices.back()));
    }
    encoder.SetViews(views);
    encoder.SetListOptions(true, true, sizeof(uint32_t));
    encoder.state.depthTest = DepthTest::Less;
    encoder.state.depthWrite = true;
    for (const uint32_t caster : casters) {
        // The numbers come from FindShadowCasters and hold until CollectShadowCasters fills the
        // list anew.
        const auto& [instance, bounds, hash] = casters_[caster];
        const BodyGpuData& body = *instance->GetBody();
        encoder.state.vertexLayout = body.layout;
        encoder.state.vertexBuffers = {body.vertices, body.vertices, body.vertices};
        encoder.state.vertexOffsets = body.streamOffsets;
        encoder.state.vertexTexels = instance->GetJoints();
        encoder.state.vertexProgram = programs[instance->HasJoints()];
        encoder.state.modelMatrix = instance->GetLitTransformation();
        for (uint32_t i = 0; i < views.size(); ++i) {
            // Tested for each view: a caster is drawn only into those sides of a cube that it may
            // reach, and more than once if it lies across an edge.
            if (TestSphereAgainstPlanes(frusta[i].planes, bounds.centre, bounds.radius) == PlaneTest::Outside)
                continue;
            // Written before each draw, because the program chooses the matrix of its view by this
            // number.
            std::memcpy(encoder.perDrawData.data(), &i, sizeof(i));
            // A caster with holes is drawn whole and with its picture. Others take a sketch that
            // is off by no more than one line of the map, and failing that the shadow indices,
            // which are as many as the full ones, so that indexCount fits both.
            if (isFlat && HasHoles(*instance)) {
                glass_.DrawDepth(encoder, *instance,
                                 [&] { encoder.DrawIndexed(body.indices, body.indexCount); });
                // DrawDepth may have left its program and material here. The solid casters that
                // follow need neither.
                encoder.state.fragmentProgram = nullptr;
                encoder.state.material = nullptr;
            } else if (const BodyGpuData::Sketch* const sketch =
                           FindSketch(body, bounds, matrices[i], mapSize, 1))
                encoder.DrawIndexed(sketch->indices, sketch->indexCount);
            else
                encoder.DrawIndexed(body.shadowIndices, body.indexCount);
        }
    }
}

// Drawings

namespace {

/// Makes everything stand farther away, and leaves it where it is in the picture.
Matrix4f CreateRetreat(const ViewState& view, const Vector3f& place, float distance) {
    // Without perspective, distance makes nothing smaller, so a shift along the view is enough.
    if (view.direction != Model::Base::ViewDirection::Perspective)
        return Matrix4f::CreateTranslation(view.forward * distance);
    Matrix4f growth;
    // Everything grows away from the eye, so each point stays on its line of sight. A place 10
    // away that is to go 5 farther gets 1 + 5 / 10 = 1.5: it then stands 15 away and is one and a
    // half times as large, which looks the same.
    growth.m[0] = growth.m[5] = growth.m[10] = 1 + distance / (place - view.eye).GetLength();
    return Matrix4f::CreateTranslation(view.eye * -1) * growth * Matrix4f::CreateTranslation(view.eye);
}

} // namespace

void BodyRenderer::DrawDrawing(RenderCommandEncoder& encoder, const ViewState& view) {
    // Contours are found by the place of a body in visible_, so the list has to stay as it is from
    // here to the last DrawContour.
    contours_.Update(encoder, view, visible_);
    encoder.state.frontIsCounterClockwise = true;
    for (const VisibleBody& visible : visible_) {
        const BodyRenderInstance& instance = *visible.instance;
        const LabelStyle label = view.GetLabelStyle(instance.GetAppearance());
        const float width = view.GetLineWidth(label);
        encoder.state.modelMatrix = visible.matrix;
        encoder.state.depthWrite = true;

        // A wide line lies half on its face, which must not hide it.
        encoder.state.depthTest = DepthTest::Less;
        // Faces go back by more the wider the line is, 2.5 for a width of 3. The lines are drawn
        // afterwards without a bias and so come out in front.
        encoder.state.slopeScaledDepthBias = 1 + width / 2;
        if (view.HasFaces(instance.GetObject()))
            DrawFaces(encoder, view, instance, label);

        encoder.state.depthTest = DepthTest::LessOrEqual;
        encoder.state.slopeScaledDepthBias = 0;
        encoder.state.fragmentProgram = programs_.lineFS;
        encoder.SetColorParameters(label.hasTint ? label.tint : label.frame, view.output, 0);
        encoder.SetFloatParameter(width);
        DrawLines(encoder, instance, programs_.lineVS, Primitive::TriangleList);
        DrawContour(encoder, visible, programs_.lineVS, Primitive::TriangleList);

        if (instance.HasBoldOutline()) { // Wider lines behind the body look out all round it.
            const auto& [centre, radius] = visible.bounds;
            // Two radii are the depth of the whole body, so even the nearest lines move to its
            // back or beyond, and its faces hide all but the rim. A line of width 1 becomes 3 wide
            // and looks out by about 1 on either side.
            encoder.state.modelMatrix = visible.matrix * CreateRetreat(view, centre, 2 * radius);
            encoder.SetFloatParameter(2 * width + 1);
            DrawLines(encoder, instance, programs_.lineVS, Primitive::TriangleList);
        }
    }
}

void BodyRenderer::DrawFaces(RenderCommandEncoder& encoder, const ViewState& view,
                             const BodyRenderInstance& instance, const LabelStyle& label) const {
    const CachedMaterial& material = *instance.GetMaterial();
    const bool isPlot = view.style == RenderStyle::Plot;
    // In a plot the tint colours the lines but not the faces.
    const Color color = label.hasTint && !isPlot ? label.tint : label.fill;
    // Clamped before it becomes a byte, because converting a float outside the range of the byte
    // is undefined. A transparency of 0.25 gives 0.75 * 255 = 191.
    const float opacity = std::clamp(1 - material.descriptor.transparency, 0.0f, 1.0f);
    encoder.SetColorParameters(Color::FromBytes(color.GetRed(), color.GetGreen(), color.GetBlue(),
                                                static_cast<uint8_t>(opacity * 255)),
                               view.output, isPlot);
    const TextureCache::Entry& picture = material.textures[MaterialDescriptor::BaseColor];
    const bool isPicture = picture && !instance.GetSource(); // The object is nothing but its picture.
    // Null also removes the picture of the body before.
    encoder.state.textures[0] = isPicture ? picture->texture : nullptr;
    // The picture program has no variant for joints, so a body that is nothing but its picture is
    // drawn at rest.
    encoder.state.vertexProgram = isPicture ? programs_.pictureVS : programs_.faceVS[instance.HasJoints()];
    encoder.state.fragmentProgram = isPicture ? programs_.pictureFS : programs_.faceFS;
    DrawSurface(encoder, instance, view);
}

/// The lines of what stands out: over a lit picture, or over all other lines of a wireframe.
void BodyRenderer::DrawSelection(RenderCommandEncoder& encoder, const ViewState& view) {
    // Has to come before the contours are updated, because they are found by the place of a body
    // in the list that remains.
    if (view.isWireframe)
        std::erase_if(visible_, [&view](const VisibleBody& visible) {
            return view.HasFaces(visible.instance->GetObject());
        });
    contours_.Update(encoder, view, visible_);
    encoder.state.depthTest = view.isWireframe ? DepthTest::None : DepthTest::LessOrEqual;
    encoder.state.fragmentProgram = programs_.lineFS;
    for (const VisibleBody& visible : visible_) {
        const LabelStyle label = view.GetLabelStyle(visible.instance->GetAppearance());
        encoder.state.modelMatrix = visible.matrix;
        encoder.SetColorParameters(label.tint, view.output, 0);
        encoder.SetFloatParameter(view.GetLineWidth(label));
        DrawLines(encoder, *visible.instance, programs_.lineVS, Primitive::TriangleList);
        DrawContour(encoder, visible, programs_.lineVS, Primitive::TriangleList);
    }
}

// Picking

void BodyRenderer::DrawForPicking(RenderCommandEncoder& encoder, const ViewState& view) {
    // A rectangle finds what is hidden behind others, too.
    const bool isRectangle = view.phase == DrawPhase::RectanglePick;
    // A pick of depth alone needs no numbers, so it asks for none and keeps the fragment program
    // that the encoder already has.
    const bool hasIds = view.phase != DrawPhase::DepthPick;
    if (view.picksOnlySeen)
        contours_.Update(encoder, view, visible_);
    encoder.state.frontIsCounterClockwise = true;
    encoder.state.depthTest = isRectangle ? DepthTest::None : DepthTest::Less;
    encoder.state.depthWrite = !isRectangle;
    if (hasIds)
        encoder.state.fragmentProgram = isRectangle ? programs_.multiSelectionFS : programs_.selectionFS;
    for (const VisibleBody& visible : visible_) {
        const uint32_t id = hasIds ? view.picks->AddDrawnObject(visible.instance->GetObject()) : 0;
        // 0 means that the object got no number. It couldn't be told from the background, so
        // picking ends here, and the bodies after it stay undrawn.
        if (hasIds && id == 0)
            return;
        if (isRectangle)
            encoder.SetGridParameters(view.pickRowWidth, id);
        else if (hasIds)
            encoder.SetIntParameter(static_cast<int32_t>(id));
        encoder.state.modelMatrix = visible.matrix;
        encoder.state.vertexProgram = programs_.selectionVS[visible.instance->HasJoints()];
        // When only what is seen can be picked, a body shown as bare lines has no face that could
        // be hit or hide others.
        if (!view.picksOnlySeen || view.HasFaces(visible.instance->GetObject()))
            DrawSurface(encoder, *visible.instance, view);
        // At its rim an outline is nearer than the face that is seen there.
        if (hasIds || visible.instance->GetBody()->indexCount == 0)
            DrawLines(encoder, *visible.instance, programs_.selectionVS, Primitive::LineList);
        // The contours have been updated for this case alone, so they mustn't be drawn in the
        // other.
        if (view.picksOnlySeen)
            DrawContour(encoder, visible, programs_.selectionVS, Primitive::LineList);
    }
}

void BodyRenderer::DrawLines(RenderCommandEncoder& encoder, const BodyRenderInstance& instance,
                             const BodyPrograms::ByJoints& programs, Primitive primitive) const {
    const BodyGpuData& body = *instance.GetBody();
    uint32_t first = 0;
    uint32_t count = (body.edgeCount + body.lineCount) * LineVertex::PerLine;
    if (count == 0)
        return;
    encoder.state.vertexLayout = lineLayout_;
    encoder.state.vertexBuffers = {body.lines};
    encoder.state.vertexOffsets = {};
    if (instance.HasJoints() && body.edgeCount != 0) { // Lines that don't belong to a face have no joints.
        // With 12 outlines and 3 free lines, the first draw takes 12 lines with their joints, and
        // the second begins at the thirteenth and takes 3. The joints cover the outlines alone, so
        // the first draw must not go beyond them.
        first = body.edgeCount * LineVertex::PerLine;
        count -= first;
        encoder.state.vertexProgram = programs[1];
        encoder.state.vertexBuffers[1] = body.edgeJoints;
        encoder.state.vertexTexels = instance.GetJoints();
        encoder.Draw(primitive, first, 0);
        // The free lines that follow are drawn at rest and must not find the joint matrices of the
        // outlines.
        encoder.state.vertexTexels = nullptr;
    }
    // Without joints this draw takes all lines from the first one on. After the draw with joints
    // it takes the rest, which may be none.
    encoder.state.vertexProgram = programs[0];
    if (count != 0)
        encoder.Draw(primitive, count, first);
}

void BodyRenderer::DrawContour(RenderCommandEncoder& encoder, const VisibleBody& visible,
                               const BodyPrograms::ByJoints& programs, Primitive primitive) const {
    encoder.state.vertexLayout = lineLayout_;
    encoder.state.vertexOffsets = {};
    encoder.state.vertexProgram = programs[0];
    // The number of a body is its distance from the start of the list. The argument must therefore
    // be an element of visible_ itself; a copy would give a meaningless number.
    contours_.Draw(encoder, static_cast<uint32_t>(&visible - visible_.data()), primitive);
}

} // namespace UI::Gx
