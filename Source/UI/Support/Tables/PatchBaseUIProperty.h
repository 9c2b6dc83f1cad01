#pragma once

#include "Model/Base/Universes/DmxUniverse.h"
#include "UI/Support/Tables/ChoiceUIProperty.h"

namespace UI::Support {

/// The number of a universe, shown as its addresses. There are as many choices as the project has universes.
class PatchBaseUIProperty : public ChoiceUIProperty<uint32_t> {
public:
    PatchBaseUIProperty(const WindowHandle& table, String name, Model::Base::DmxUniverse& universe)
        : ChoiceUIProperty(table, std::move(name), universe, Model::Base::DmxUniverse::PatchBaseId),
          universe_(universe) {}

    int Compare(const Property& other) const override;

protected:
    uint32_t GetValue() const override { return universe_.patchBase.Get(); }
    void SetValue(const uint32_t& value) override { universe_.patchBase.Set(value, true); }
    String Format(const uint32_t& value) const override;
    std::vector<uint32_t> GetChoices() const override;

private:
    Model::Base::DmxUniverse& universe_;
};

} // namespace UI::Support
