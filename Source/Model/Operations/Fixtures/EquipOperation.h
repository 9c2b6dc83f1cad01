#pragma once

#include "Model/Base/Records/FilterMode.h"
#include "Model/Base/Resources/FrameList.h"

#include <functional>

namespace Model::Base {
class LightingFixture;
class PlotSymbol;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Gives copies of something to all fixtures that the filter lets pass and that have room for it, or takes it
/// away.
class EquipOperation {
public:
    EquipOperation(Base::Project& project, Base::FilterMode filterMode)
        : project_(project), filterMode_(filterMode) {}

    void SetPlotSymbol(const Base::PlotSymbol& symbol) const;

    // In the slot before the lens

    void AddFilter(const Base::Filter& filter) const;
    void AddGobo(const Base::Gobo& gobo) const;
    void RemoveFrames(Base::FrameList::Contents contents) const;

    /// In wheels that hold a list of the same origin.
    void ReplaceFrameList(const Base::FrameList& list) const;

    /// Null for a lamp that gets none.
    using ChooseAccessory = std::function<const Base::LightingFixture*(const Base::LightingFixture& lamp)>;
    /// Where the place is free. The selection goes over from the lamp to its accessory; or select all of
    /// these.
    void MountAccessories(const ChooseAccessory& choose, bool selectsAll) const;

private:
    void ForEachLamp(const std::function<void(Base::LightingFixture&)>& function) const;

    Base::Project& project_;
    const Base::FilterMode filterMode_;
};

} // namespace Model::Operations
