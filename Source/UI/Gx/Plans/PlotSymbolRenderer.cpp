/*
 * Draws the symbols of fixtures and of symbol objects, with their texts, and gives them ids for
 * picking. Draw visits the instances. DrawInstance drops those that the phase, the view or the
 * picture leaves out, sends the shapes to the encoder at once and hands the texts to painter_,
 * which draws them after the last symbol. Vertex buffers are shared by symbols with equal shapes,
 * while each instance caches its own texts.
 */
#include "UI/Gx/Plans/PlotSymbolRenderer.h"

#include "Core/Types/Composite/Outline.h"
#include "Model/Base/Fixtures/LightingFixture.h"
#include "Model/Base/Fixtures/LightingFixturePlan.h"
#include "Model/Base/Project/Layer.h"
#include "Model/Base/Resources/ModelResources.h"
#include "Model/Base/Resources/Services.h"
#include "Model/Base/Scenery/Symbol.h"
#include "UI/Gx/Device/RenderCommandEncoder.h"
#include "UI/Gx/Device/RenderResources.h"
#include "UI/Gx/Plans/PlotCache.h"
#include "UI/Support/Primitives/PickResult.h"

namespace UI::Gx {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Matrix4f;
using Core::Types::Composite::Vector2f;
using Core::Types::Composite::Vector3f;
using Model::Base::BoundsMode;
using Model::Base::DocumentNode;
using Model::Base::Fixture;
using Model::Base::LabelDrawing;
using Model::Base::LightingFixture;
using Model::Base::Object;
using Model::Base::PlotSymbol;
using Model::Base::PlotView;
using Model::Base::Symbol;

/// A fixture or a symbol.
class PlotSymbolRenderer::Instance final : public ListedInstance<Instance> {
public:
    // Each constructor sets one of the two pointers, and the methods below choose by whether
    // fixture is null. plotSymbol refers to the property itself, so a symbol that is exchanged
    // later is seen here.
    explicit Instance(Fixture& item)
        : ListedInstance(Kind::PlotSymbol, item), object(item), plotSymbol(item.plotSymbol), fixture(&item) {}
    explicit Instance(Symbol& item)
        : ListedInstance(Kind::PlotSymbol, item), object(item), plotSymbol(item.plotSymbol), symbol(&item) {}

    // A selection keeps the texts, but a change of a child drops them whatever it was.
    void OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) override { texts.NoteChange(propertyId); }
    void OnChildChanged(DocumentNode&, uint32_t, bool) override { texts.Clear(); }
    void OnReferencedNodeChanged(DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    // Fixtures show their symbol only in plots, and only where they are drawn as one. Symbol
    // objects show it in plots too, and elsewhere only when the view isn't live.
    bool IsDrawn(const ViewState& view) const {
        const bool isPlot = view.style == RenderStyle::Plot;
        return plotSymbol.Get() &&
               (fixture ? isPlot && fixture->IsDrawnAsSymbol(view.GetPlotView()) : isPlot || !view.live);
    }
    /// From the plane of the symbol into the world.
    Matrix4f GetMatrix(const ViewState& view) const {
        const PlotView plotView = view.GetPlotView();
        // The shadow phase asks for the place without the plot offsets.
        const bool usePlotOffsets = view.phase != DrawPhase::PlotShadow;
        if (fixture)
            return fixture->GetSymbolMatrix(plotView, view.plotStyle, view.scene, usePlotOffsets);
        const BoundsMode mode = view.style == RenderStyle::Plot ? BoundsMode::Plot : BoundsMode::World;
        return symbol->GetSymbolMatrix(plotView, mode, view.plotStyle, view.scene, usePlotOffsets);
    }
    LabelDrawing GetTexts(const Object::BoundsRequest& request) const {
        return fixture ? fixture->GetSymbolTexts(request) : symbol->GetTexts(request);
    }
    /// None for what has no connector.
    std::optional<Matrix4f> GetPowerBoltMatrix(const ViewState& view) const {
        if (!fixture || fixture->GetFixtureKind() != Fixture::FixtureKind::Lighting)
            return std::nullopt;
        const auto& lamp = static_cast<const Model::Base::LightingFixture&>(*fixture);
        return Model::Base::LightingFixturePlan(lamp).GetPowerBoltMatrix(view.plotStyle);
    }

    Object& object;
    const Model::Base::DocumentNodeProperty<PlotSymbol>& plotSymbol;
    PlotCache<LabelDrawing> texts;

private:
    const Fixture* const fixture = nullptr;
    const Symbol* const symbol = nullptr;
};

namespace {

VertexLayoutDescriptor DescribeLines() {
    VertexLayoutDescriptor layout;
    // A vertex holds two positions of 12 bytes each: its own end of the line and the other end.
    layout.streams[0] = {
        .elements = {{{.components = 3}, {.components = 3, .semanticIndex = 1, .offset = 12}}},
        .elementCount = 2,
        .stride = 24};
    layout.ComputeHash();
    return layout;
}

Ref<BufferHandle> CreateVertices(Renderer& renderer, const std::vector<Vector3f>& positions) {
    // Symbols may have only faces or only lines. DrawShapes skips the part whose buffer is null.
    if (positions.empty())
        return nullptr;
    const std::span<const Vector3f> span(positions);
    return renderer.CreateBuffer({.size = static_cast<uint32_t>(span.size_bytes())},
                                 {reinterpret_cast<const uint8_t*>(span.data()), span.size_bytes()});
}

} // namespace

PlotSymbolRenderer::PlotSymbolRenderer(RenderResources& resources)
    : resources_(resources), programs_(resources.programCache),
      lineLayout_(resources.GetRenderer().CreateVertexLayout(DescribeLines())), painter_(resources) {}

PlotSymbolRenderer::~PlotSymbolRenderer() = default;

template <typename T>
void PlotSymbolRenderer::Add(T& object) {
    if (!object.FindExtension(Model::Base::DocumentNodeExtension::Kind::PlotSymbol))
        instances_.Add(std::make_unique<Instance>(object));
}

void PlotSymbolRenderer::AddInstance(Fixture& fixture) {
    Add(fixture);
}

void PlotSymbolRenderer::AddInstance(Symbol& symbol) {
    Add(symbol);
}

const PlotSymbolRenderer::Geometry& PlotSymbolRenderer::GetGeometry(const PlotSymbol& symbol) {
    constexpr uint32_t OpenLine = 1;
    // The key is the hash of the shapes, so a symbol with other shapes gets an entry of its own. A
    // new entry is empty until the end of this method.
    const auto [entry, isNew] = geometries_.try_emplace(symbol.GetShapesHash());
    Geometry& geometry = entry->second;
    if (!isNew)
        return geometry;
    std::vector<Vector3f> triangles;
    std::vector<Vector3f> lines;
    const auto getPoint = [](const Vector2f& point) { return Vector3f{point.x, point.y, 0}; };
    for (const auto& [type, outline] : symbol.GetShapes()) {
        const std::span<const Vector2f> points(outline.begin(), outline.end());
        if (type != OpenLine) {
            for (const auto& corners : Core::Types::Composite::TriangulateOutline(points))
                for (const uint32_t corner : corners)
                    triangles.push_back(getPoint(points[corner]));
            continue;
        }
        for (size_t i = 1; i < points.size(); ++i) {
            const Vector3f a = getPoint(points[i - 1]);
            const Vector3f b = getPoint(points[i]);
            // Six vertices per segment, as pairs: ab, ba, ba and ba, ab, ab. As triangles they
            // make the two halves of a wide line. Read as a list of lines for picking, the first
            // two vertices are the segment from a to b, and the other two pairs shrink to points.
            lines.insert(lines.end(), {a, b, b, a, b, a, b, a, a, b, a, b});
        }
    }
    Renderer& renderer = resources_.GetRenderer();
    geometry = {CreateVertices(renderer, triangles), static_cast<uint32_t>(triangles.size()),
                CreateVertices(renderer, lines), static_cast<uint32_t>(lines.size() / 2)};
    return geometry;
}

// Drawing

void PlotSymbolRenderer::Draw(RenderCommandEncoder& encoder, const ViewState& view) {
    // Kept and put back before the painter draws, so that programs, buffers and depth settings of
    // the symbols don't reach later draws.
    const DrawRecord state = encoder.state;
    // In these phases symbols count even behind other things, and leave no depth for others.
    const bool isSeenThrough = view.phase == DrawPhase::RectanglePick || view.phase == DrawPhase::Overlay;
    encoder.state.depthTest = isSeenThrough ? DepthTest::None : DepthTest::LessOrEqual;
    encoder.state.depthWrite = !isSeenThrough;
    encoder.state.vertexOffsets = {};
    for (const auto& instance : instances_)
        DrawInstance(encoder, view, *instance);
    encoder.state = state;
    painter_.Draw(encoder, view);
}

namespace {

/// Of the symbol, and of what is drawn beside it or written in it.
Extent GetReach(const PlotSymbol& symbol, const Matrix4f& matrix) {
    constexpr float Margin = 0.3f;
    const Matrix4f shapes = symbol.GetShapeMatrix() * matrix;
    const Extent& extents = symbol.GetExtents();
    Extent reach;
    // The margin leaves room for texts and the bolt: extents from -0.2 to 0.2 become -0.5 to 0.5.
    // The matrix may turn the symbol, so all four corners are taken. The sign of y changes between
    // the extents and the plane.
    for (const float x : {extents.minimum.x - Margin, extents.maximum.x + Margin})
        for (const float y : {extents.minimum.y - Margin, extents.maximum.y + Margin})
            reach.Include(shapes.TransformPoint({x, -y, 0}));
    return reach;
}

} // namespace

void PlotSymbolRenderer::DrawInstance(RenderCommandEncoder& encoder, const ViewState& view,
                                      Instance& instance) {
    Object& object = instance.object;
    const bool standsOut = object.selected.Get() || object.highlighted.Get();
    // Only selected or highlighted objects have a shadow.
    if ((view.phase == DrawPhase::PlotShadow && !standsOut) || !instance.IsDrawn(view))
        return; // at once, for most of them
    if (view.phase == DrawPhase::Overlay && view.HasFaces(object))
        return;
    const ObjectAppearance appearance{.object = &object,
                                      .layer = object.layer.Get(),
                                      .hidden = object.IsHidden(view.scene),
                                      .marked = object.marked.Get(),
                                      .selected = object.selected.Get(),
                                      .highlighted = object.highlighted.Get()};
    if (!view.IsVisible(appearance))
        return;
    // Outside plots the shapes are all that is drawn: no move, no bolt and no texts.
    const bool isPlot = view.style == RenderStyle::Plot && view.GetPlotView() != PlotView::None;
    Matrix4f matrix = instance.GetMatrix(view);
    if (isPlot)
        matrix.Multiply(view.GetMove(appearance));
    // Tested before an id is given, so what lies outside the picture doesn't take one.
    if (!view.IsInPicture(GetReach(*instance.plotSymbol.Get(), matrix)))
        return;
    // When hidden things can be picked too, faces are filled even in a wireframe, so a click
    // inside the outline finds the symbol.
    const bool hasHiddenFaces = view.picks && !view.picksOnlySeen;
    const Look look{view.GetLabelStyle(appearance), view.picks ? view.picks->AddDrawnObject(object) : 0,
                    hasHiddenFaces || (view.style == RenderStyle::Plot && view.HasFaces(object))};
    // An id of 0 means drawing in colour to DrawShapes and to the painter, so going on would put
    // colours into the picture of ids.
    if (view.picks && look.pickId == 0)
        return;
    DrawShapes(encoder, view, look, *instance.plotSymbol.Get(), matrix);
    if (!isPlot)
        return;
    if (const std::optional<Matrix4f> bolt = instance.GetPowerBoltMatrix(view))
        DrawShapes(encoder, view, look, Model::Base::GetServices().modelResources->GetPowerBolt(),
                   *bolt * matrix);
    // The texts are laid out only when the cache has none for this view and style. The metrics are
    // null without fonts.
    const LabelDrawing& texts = instance.texts.Get(view, styleVersion_, [&] {
        return instance.GetTexts({.view = view.GetPlotView(),
                                  .mode = BoundsMode::Plot,
                                  .style = view.plotStyle,
                                  .metrics = painter_.GetMetrics()});
    });
    // The same id as for the shapes, so a click on a text finds its object.
    painter_.Begin(view, look.label, look.pickId);
    painter_.AddBoxes(view, texts, matrix);
}

void PlotSymbolRenderer::DrawShapes(RenderCommandEncoder& encoder, const ViewState& view, const Look& look,
                                    const PlotSymbol& symbol, const Matrix4f& matrix) {
    const Geometry& geometry = GetGeometry(symbol);
    const bool isPicking = look.pickId != 0;
    DrawRecord& state = encoder.state;
    // Faces and lines share these programs when picking, so they are set once. In colour each part
    // sets its own below.
    if (isPicking) {
        state.vertexProgram = programs_.selectionVS;
        const bool isRectangle = view.phase == DrawPhase::RectanglePick;
        state.fragmentProgram = isRectangle ? programs_.multiSelectionFS : programs_.selectionFS;
        if (isRectangle)
            encoder.SetGridParameters(view.pickRowWidth, look.pickId);
        else
            encoder.SetIntParameter(static_cast<int32_t>(look.pickId));
    }
    state.modelMatrix = symbol.GetShapeMatrix() * matrix;
    // Without faces, only open lines are left of the symbol.
    if (geometry.triangles && look.hasFaces) {
        if (!isPicking) {
            state.vertexProgram = programs_.faceVS;
            state.fragmentProgram = programs_.faceFS;
            encoder.SetColorParameters(look.label.fill, view.output, 0);
        }
        state.vertexLayout = resources_.positionLayout;
        state.vertexBuffers[0] = geometry.triangles;
        encoder.Draw(Primitive::TriangleList, geometry.triangleVertices, 0);
    }
    if (!geometry.lines)
        return;
    if (!isPicking) {
        state.vertexProgram = programs_.lineVS;
        state.fragmentProgram = programs_.lineFS;
        encoder.SetColorParameters(look.label.hasTint ? look.label.tint : look.label.frame, view.output, 0);
        encoder.SetFloatParameter(view.GetLineWidth(look.label));
    }
    // The move comes after the model matrix, so it is in the world. Without it, lines and faces
    // would have equal depths.
    state.modelMatrix.Multiply(Matrix4f::CreateTranslation(view.forward * -0.01f)); // over the faces
    state.vertexLayout = lineLayout_;
    state.vertexBuffers[0] = geometry.lines;
    // Picking sets no line width, so the buffer is read as thin lines there.
    encoder.Draw(isPicking ? Primitive::LineList : Primitive::TriangleList, geometry.lineVertices, 0);
}

} // namespace UI::Gx
