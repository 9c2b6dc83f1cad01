#pragma once

#include "Model/Base/Records/TypeValue.h"
#include "Model/Base/Resources/ImageStoredImage.h"
#include "Model/Plots/PlotItem.h"

namespace Model::Plots {

/// Its record adds:
///
///   u8 has picture | picture | u8 lock aspect ratio | f padding
///
/// Before 2021000003 the padding was half the border.
class PlotImage : public PlotItem {
public:
    enum PropertyId : uint32_t {
        ImageId = 0x190001,
        LockAspectRatioId = 0x190002,
        PaddingId = 0x190003,
    };

    explicit PlotImage(Base::Project* project) : PlotItem(project, Base::TypeValue::PlotImage, Kind::Image) {}

    Base::DocumentProperty<Base::ImageStoredImage::Handle> image{this, ImageId}; ///< May be null.
    Base::DocumentProperty<bool> lockAspectRatio{this, LockAspectRatioId, true};
    Base::DocumentProperty<float> padding{this, PaddingId, 4}; ///< In points.

private:
    void SerializeContent(Writing& context, StreamWriter& writer) const override;
    void DeserializeContent(Reading& context, StreamReader& reader) override;
    void DeserializeContent(Reading& context, const BlockTree& block) override;
    void CopyContent(const PlotItem& source) override;
};

} // namespace Model::Plots
