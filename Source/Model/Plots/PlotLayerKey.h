#pragma once

#include "Model/Base/Records/TypeValue.h"
#include "Model/Plots/PlotKey.h"

namespace Model::Plots {

/// Lists layers with their colours. Its record adds:
///
///   title | uuid layer set | u8 solid colours | text
class PlotLayerKey : public PlotKey {
public:
    enum PropertyId : uint32_t { ShowSolidColorId = 0x1A0004 };

    explicit PlotLayerKey(Base::Project* project)
        : PlotKey(project, Base::TypeValue::PlotLayerKey, Kind::LayerKey) {}

    void Accept(Base::ProjectVisitor& visitor) override;

    Base::DocumentProperty<bool> showSolidColor{this, ShowSolidColorId};

private:
    void SerializeContent(Writing& context, StreamWriter& writer) const override;
    void DeserializeContent(Reading& context, StreamReader& reader) override;
    void DeserializeContent(Reading& context, const BlockTree& block) override;
    void CopyContent(const PlotItem& source) override;
};

} // namespace Model::Plots
