#pragma once

#include "UI/Gx/Device/RenderPrograms.h"
#include "UI/Gx/Plans/LabelPainter.h"
#include "UI/Gx/View/InstanceList.h"

#include <unordered_map>

namespace Model::Base {
class Fixture;
class PlotSymbol;
class Symbol;
} // namespace Model::Base

namespace UI::Gx {

/// Draws the symbols of a project in its plots: those that stand for fixtures, and those that are objects of
/// their own. The latter are seen in all views without light.
class PlotSymbolRenderer {
public:
    explicit PlotSymbolRenderer(RenderResources& resources);
    ~PlotSymbolRenderer();

    // Unless the object is there already. It goes when it leaves the document.

    void AddInstance(Model::Base::Fixture& fixture);
    void AddInstance(Model::Base::Symbol& symbol);
    /// Styles say what is written in symbols.
    void OnStyleChanged() { ++styleVersion_; }
    /// For the phases of drawings, and for picking.
    void Draw(RenderCommandEncoder& encoder, const ViewState& view);

    /// Symbols with equal shapes share one.
    size_t GetGeometryCount() const { return geometries_.size(); }

private:
    class Instance;

    /// On the graphics device.
    struct Geometry {
        Ref<BufferHandle> triangles; ///< null without any
        uint32_t triangleVertices = 0;
        Ref<BufferHandle> lines; ///< as `BodyGpuData` has them
        uint32_t lineVertices = 0;
    };

    /// What all shapes of an instance have in common.
    struct Look {
        LabelStyle label;
        uint32_t pickId = 0;
        bool hasFaces = true;
    };

    const Geometry& GetGeometry(const Model::Base::PlotSymbol& symbol);
    void DrawInstance(RenderCommandEncoder& encoder, const ViewState& view, Instance& instance);
    /// The matrix leads from the plane of the symbol into the world.
    void DrawShapes(RenderCommandEncoder& encoder, const ViewState& view, const Look& look,
                    const Model::Base::PlotSymbol& symbol, const Matrix4f& matrix);

    struct Programs : ProgramTable {
        explicit Programs(ShaderProgramCache& cache) : ProgramTable(cache) {}

        const Ref<ProgramHandle> faceVS = Get("UIColorVS");
        const Ref<ProgramHandle> faceFS = Get("UIColorFS");
        const Ref<ProgramHandle> lineVS = Get("ViewportColorLineVS", "DONT_USE_JOINTS_0");
        const Ref<ProgramHandle> lineFS = Get("ViewportColorLineFS");
        const Ref<ProgramHandle> selectionVS = Get("ViewportSelectionVS", "DONT_USE_JOINTS_0");
        const Ref<ProgramHandle> selectionFS = Get("ViewportSelectionFS");
        const Ref<ProgramHandle> multiSelectionFS = Get("ViewportMultiSelectionFS");
    };

    template <typename T>
    void Add(T& object);

    RenderResources& resources_;
    const Programs programs_;
    const Ref<VertexLayoutHandle> lineLayout_;
    std::unordered_map<uint32_t, Geometry> geometries_; ///< by the hash of the shapes
    LabelPainter painter_;
    InstanceList<Instance> instances_;
    uint32_t styleVersion_ = 0;
};

} // namespace UI::Gx
