#pragma once

#include "Model/Base/Scenery/UnitAnnotation.h"

namespace Model::Wizards {

class Panel;

/// The label of a panel: its number, and what the user has written beside it.
class PanelAnnotation : public Base::UnitAnnotation {
public:
    explicit PanelAnnotation(Panel& annotated);

    Core::Types::String GetText() const override;

private:
    const Panel& panel_;
};

} // namespace Model::Wizards
