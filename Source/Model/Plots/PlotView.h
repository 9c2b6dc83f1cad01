#pragma once

#include "Core/Types/String.h"
#include "Model/Base/Cameras/Camera.h"
#include "Model/Base/Document/DocumentNodeProperty.h"
#include "Model/Base/Document/DocumentNodeReferenceProperty.h"
#include "Model/Base/Project/FilterSet.h"
#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Scenery/Scene.h"
#include "Model/Plots/PlotItem.h"
#include "Model/Plots/PlotStyle.h"

namespace Model::Plots {

/// A drawing of the venue. Its record adds:
///
///   str title | f title size | i32 type | u8 grid | f grid width, height | u8 show scale | f scale size
///       | uuid layer set | uuid scene | uuid plot style | camera
///
/// The scene came with 2024000011.
class PlotView : public PlotItem {
public:
    enum PropertyId : uint32_t {
        TitleId = 0x1C0001,
        TitleSizeId = 0x1C0002,
        TypeId = 0x1C0003,
        CameraId = 0x1C0004,
        LayerSetId = 0x1C0005,
        SceneId = 0x1C0006,
        PlotStyleId = 0x1C0007,
        GridId = 0x1C0008,
        GridWidthId = 0x1C0009,
        GridHeightId = 0x1C000A,
        ShowScaleId = 0x1C000C,
        ScaleSizeId = 0x1C000D,
    };

    explicit PlotView(Base::Project* project);

    void Accept(Base::ProjectVisitor& visitor) override;

    // The drawing changes with its camera and its style.

    void ChildItemPropertyChanged(DocumentNode& child, uint32_t propertyId, Base::ChangeFlags flags) override;
    void ReferencedItemPropertyChanged(DocumentNode& referencedNode, uint32_t propertyId,
                                       Base::ChangeFlags flags) override;

    Base::DocumentProperty<Core::Types::String> title{this, TitleId, U""};
    Base::DocumentProperty<float> titleSize{this, TitleSizeId, 14};
    Base::DocumentProperty<int32_t> type{this, TypeId};
    Base::DocumentNodeProperty<Base::Camera> camera{this, CameraId}; ///< Never null.
    Base::DocumentNodeReferenceProperty<Base::FilterSet> layerSet{this, LayerSetId};
    Base::DocumentNodeReferenceProperty<Base::Scene> scene{this, SceneId};
    Base::DocumentNodeReferenceProperty<PlotStyle> plotStyle{this, PlotStyleId};
    Base::DocumentProperty<bool> grid{this, GridId};
    Base::DocumentProperty<float> gridWidth{this, GridWidthId, 1}; ///< In metres of the venue.
    Base::DocumentProperty<float> gridHeight{this, GridHeightId, 1};
    Base::DocumentProperty<bool> showScale{this, ShowScaleId};
    Base::DocumentProperty<float> scaleSize{this, ScaleSizeId, 10};

private:
    bool IsSeen(uint32_t propertyId) const override {
        return propertyId != CameraId && PlotItem::IsSeen(propertyId);
    }

    void SerializeContent(Writing& context, StreamWriter& writer) const override;
    void DeserializeContent(Reading& context, StreamReader& reader) override;
    void DeserializeContent(Reading& context, const BlockTree& block) override;
    void CopyContent(const PlotItem& source) override;
};

} // namespace Model::Plots
