#pragma once

#include "Core/Types/Composite/Vector2f.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Scenery/Object.h"

#include <optional>
#include <vector>

namespace UI::Support {

/// Gathers what can snap in a view, and to what. Places on the picture are in metres from its middle, to the
/// right and upwards.
class SnapCandidates : private Model::Base::Visitor {
public:
    using Object = Model::Base::Object;
    using Extent = Core::Types::Composite::Extent;
    using Matrix4f = Core::Types::Composite::Matrix4f;
    using Vector2f = Core::Types::Composite::Vector2f;
    using Vector3f = Core::Types::Composite::Vector3f;

    struct View {
        Object::BoundsRequest bounds;                      ///< with the way from the world into the view
        Vector2f size{};                                   ///< of what is seen
        bool hiddenObjects = false;                        ///< They count, too.
        const Model::Base::FilterSet* filterSet = nullptr; ///< null: everything
    };

    /// Around an object, on the picture. Things snap to its edges and to the lines through its centre, and
    /// beyond their ends.
    struct Box {
        Vector2f minimum;
        Vector2f maximum;

        Vector2f GetCentre() const { return {(minimum.x + maximum.x) / 2, (minimum.y + maximum.y) / 2}; }
    };

    /// Where an object can be joined to others, as the end of a truss or the hook of a lamp. A direction that
    /// has no length says nothing.
    struct Anchor {
        uint32_t matchKey = 0; ///< Only equal ones fit.
        Vector3f position{};   ///< in the world
        Vector3f front{};      ///< Faces that of another anchor, and is square to an edge.
        Vector3f side{};       ///< Lies as that of another anchor, and along an edge or square to it.
        Vector2f place{};      ///< on the picture
    };

    /// To which anchors snap anywhere, as the chord of a truss.
    struct Edge {
        uint32_t matchKey = 0;
        Vector3f start;
        Vector3f end;
        Vector2f startPlace;
        Vector2f endPlace;
    };

    /// Under the document's read lock. What matches the filter mode moves; without one, nothing does.
    SnapCandidates(Model::Base::Project& project, const View& view,
                   std::optional<Model::Base::FilterMode> moving);

    void AddPoint(const Vector3f& point);

    // In the order in which the project has the objects

    std::vector<Box> boxes;
    std::vector<Edge> edges;
    std::vector<Anchor> anchors;

    // What moves

    Extent movingExtent; ///< in the view
    std::vector<Anchor> movingAnchors;

private:
    void Visit(Object& object) override;
    bool IsCandidate(const Object& object) const;
    bool IsMoving(const Object& object) const { return moving_ && object.Matches(*moving_); }
    /// It belongs to something that moves.
    bool IsTakenAlong(const Object& object) const;

    void AddBounds(const Object& object);
    void AddHook(const Object& fixture);
    void AddTruss(const Object& truss);
    void AddSnapper(const Object& snapper);
    void AddAnchor(bool isMoving, Anchor anchor);
    void AddEdge(uint32_t matchKey, const Vector3f& start, const Vector3f& end);

    /// Where the object is seen, in the world.
    Matrix4f GetPlace(const Object& object) const;
    Vector2f ToPicture(const Vector3f& point) const;

    const View& view_;
    const std::optional<Model::Base::FilterMode> moving_;
    Object::BoundsRequest request_;
};

} // namespace UI::Support
