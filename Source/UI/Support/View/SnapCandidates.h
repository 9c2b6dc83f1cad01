#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Scenery/Object.h"

#include <vector>

namespace UI::Support {

/// Gathers what things snap to in a view. Positions are those of the view's picture: in metres from its
/// middle, to the right and upwards.
class SnapCandidates : private Model::Base::Visitor {
public:
    using Object = Model::Base::Object;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    struct View {
        Object::BoundsRequest bounds;                      ///< with the way from the world into the view
        Vector2f size;                                     ///< of what is seen
        bool hiddenObjects = false;                        ///< They count, too.
        const Model::Base::FilterSet* filterSet = nullptr; ///< null: everything
    };

    /// Around an object. Things snap to its edges and to the lines through its centre, and beyond their ends.
    struct Box {
        Vector2f minimum;
        Vector2f maximum;

        Vector2f GetCentre() const { return {(minimum.x + maximum.x) / 2, (minimum.y + maximum.y) / 2}; }
    };

    /// Under the document's read lock.
    SnapCandidates(Model::Base::Project& project, const View& view);

    void AddPoint(const Vector3f& point);

    std::vector<Box> boxes; ///< in the order in which the project has the objects

private:
    void Visit(Object& object) override;
    bool IsCandidate(const Object& object) const;
    void AddBounds(const Object& object);

    const View& view_;
    Object::BoundsRequest request_;
};

} // namespace UI::Support
