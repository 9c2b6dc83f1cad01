#pragma once

#include "Core/Types/Composite/Vector3f.h"
#include "Core/Types/Expression.h"
#include "Core/Types/String.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Cameras/CameraHandler.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Document/DocumentProperty.h"
#include "Model/Base/Records/ProjectItem.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Views.h"
#include "Model/Plots/PlotStyle.h"

#include <memory>

namespace Model::Base {

/// A saved view of the venue: a camera, and what it shows in which way. Its record:
///
///   u32 number | u32 type | u32 custom perspective, solid, space | uuid layer set | uuid plot style
///       | u8 widgets, hidden objects, project information, fixture information, selection navigator,
///         view navigator, grid | f32 grid width, height | camera
class SimulatorView : public ProjectItem, private CameraHandler {
public:
    using Vector3f = Core::Types::Composite::Vector3f;

    enum PropertyId : uint32_t {
        TypeId = 0x70001,
        CustomPerspectiveId = 0x70002,
        CustomSolidId = 0x70003,
        CustomSpaceId = 0x70004,
        CameraId = 0x70005,
        LayerSetId = 0x70006,
        PlotStyleId = 0x70007,
        WidgetsId = 0x70008,
        HiddenObjectsId = 0x70009,
        ProjectInformationId = 0x7000A,
        FixtureInformationId = 0x7000B,
        SelectionNavigatorId = 0x7000D,
        ViewNavigatorId = 0x7000E,
        GridId = 0x7000F,
        GridWidthId = 0x70010,
        GridHeightId = 0x70011,
    };

    enum class Types : uint32_t { Wireframe, Plot, Live, Custom };

    /// For readers; the view has no camera yet.
    SimulatorView(Project* project, uint32_t viewNumber);
    /// With a camera that looks from the eye at the target.
    static std::unique_ptr<SimulatorView> Create(Project* project, uint32_t number, const Vector3f& eye,
                                                 const Vector3f& target);

    Core::Types::String GetDisplayName() const;
    /// How it shows the venue; never `Custom`.
    Types GetShownType() const;
    /// It draws solid faces, with light as far as what it shows has any. Else lines.
    bool IsSolid() const;
    /// Solid, and it shows the stage as it is in the show.
    bool IsSolidAndLive() const;
    bool IsPerspective() const;
    ViewDirection GetViewDirectionClass() const;
    /// Whether it looks as a plot does: orthographic from the top, the front or the side. Else `World`.
    PlotSpace GetPlotView() const;

    /// What lies behind a point of the view.
    struct Ray {
        Vector3f origin;
        Vector3f direction; ///< Its length says nothing.
    };
    /// In pixels, from the top left corner.
    struct Viewport {
        float width = 0;
        float height = 0;
    };
    Ray GetViewRay(float x, float y, const Viewport& viewport) const;
    /// Where the ray meets the plane that goes through the point and faces the eye. The origin when it
    /// doesn't.
    Vector3f IntersectViewRay(float x, float y, const Viewport& viewport, const Vector3f& point) const;

    void Serialize(ProjectSerializationContext& context, Core::IO::StreamWriter& writer) const;
    // Null when the context has failed, and for a block of another name.
    static std::unique_ptr<SimulatorView> Deserialize(ProjectDeserializationContext& context,
                                                      Core::IO::StreamReader& reader, Project* project);
    static std::unique_ptr<SimulatorView> DeserializeBlockTree(ProjectDeserializationContext& context,
                                                               const Core::IO::BlockTree& block,
                                                               Project* project);

    const uint32_t number; ///< 1 to 3: alpha, beta, gamma.

    DocumentProperty<Types> type{this, TypeId};

    // Of custom views

    DocumentProperty<uint32_t> customPerspective{this, CustomPerspectiveId, 1}; ///< 0 is orthographic.
    DocumentProperty<uint32_t> customSolid{this, CustomSolidId, 1};             ///< 1 is solid.
    DocumentProperty<uint32_t> customSpace{this, CustomSpaceId}; ///< 0 the screen, 1 a plot, 2 live.

    DocumentNodeProperty<Camera> camera{this, CameraId};
    DocumentNodeReferenceProperty<FilterSet> layerSet{this, LayerSetId};
    DocumentNodeReferenceProperty<Plots::PlotStyle> plotStyle{this, PlotStyleId};

    // What is shown besides the venue

    DocumentProperty<bool> widgets{this, WidgetsId, true};
    DocumentProperty<bool> hiddenObjects{this, HiddenObjectsId};
    DocumentProperty<bool> projectInformation{this, ProjectInformationId, true};
    DocumentProperty<bool> fixtureInformation{this, FixtureInformationId};
    DocumentProperty<bool> selectionNavigator{this, SelectionNavigatorId, true};
    DocumentProperty<bool> viewNavigator{this, ViewNavigatorId, true};
    DocumentProperty<bool> grid{this, GridId, true};
    DocumentProperty<float> gridWidth{this, GridWidthId, GetDefaultGridSize()}; ///< In metres.
    DocumentProperty<float> gridHeight{this, GridHeightId, GetDefaultGridSize()};

private:
    void FilterSetChosen(FilterSet& filterSet, bool undo) override;
    void TakeCamera(std::unique_ptr<Camera> newCamera);
    static float GetDefaultGridSize() { return Core::Types::Expression::IsImperial() ? 0.3048f : 1; }
};

} // namespace Model::Base
