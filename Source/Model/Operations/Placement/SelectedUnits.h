#pragma once

#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Scenery/Object.h"
#include "Model/Operations/Placement/ViewAxes.h"

#include <functional>

namespace Model::Operations {

/// What the user moves as one thing: selected objects, and groups with all that is selected in them. What
/// follows its owner is left out.
class SelectedUnits : public Base::Visitor {
public:
    enum class Groups {
        Selected, ///< Those that are selected themselves, and aren't inside of another.
        All,
    };

    SelectedUnits(Groups groups, std::function<void(Base::Object&)> function)
        : Visitor(Base::FilterMode::Selected), groups_(groups), function_(std::move(function)) {}

    /// Moves what is selected of a unit, as the view shows it. In a plot, a single object moves in its view
    /// alone; a group always moves in the world.
    static void MoveAlong(Base::Object& unit, Axis axis, float distance, Base::PlotSpace space,
                          const Base::Object::BoundsRequest& view);

protected:
    bool Filter(const Base::Object& object) const override;
    void Visit(Base::Object& object) override { function_(object); }

private:
    const Groups groups_;
    const std::function<void(Base::Object&)> function_;
};

} // namespace Model::Operations
