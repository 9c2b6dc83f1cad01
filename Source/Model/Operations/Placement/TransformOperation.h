#pragma once

#include "Core/Types/Composite/Matrix4f.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Scenery/Object.h"

namespace Model::Operations {

/// Moves and turns objects, in the world or where one view of a plot draws them. A group moves as one, about
/// its middle: what it contains keeps its arrangement.
class TransformOperation : public Base::Visitor {
public:
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using TransformMode = Base::Object::TransformMode;

    struct Move {
        Base::PlotSpace space = Base::PlotSpace::World;
        Matrix4f matrix{};
        TransformMode mode = TransformMode::AboutOrigin;
        bool undo = true;
        /// As a live view shows the objects: where motion fixtures have taken them.
        bool isMoved = false;
    };

    explicit TransformOperation(const Move& move, Base::FilterMode filterMode = Base::FilterMode::Selected)
        : Visitor(filterMode), move_(move) {}

    static void Run(Base::Project& project, const Move& move,
                    Base::FilterMode filterMode = Base::FilterMode::Selected);

protected:
    bool Filter(const Base::Object& object) const override;
    void Visit(Base::Object& object) override;

private:
    bool IsWanted(const Base::Object& object) const { return Visitor::Filter(object); }
    Matrix4f GetUnmoved(const Matrix4f& matrix, const Base::Object& object) const;

    const Move move_;
    Matrix4f memberMatrix_; ///< For everything in the present group.
};

} // namespace Model::Operations
