/*
 * Finds out whether enough of an object is seen in a plan for its label to be shown. Update takes
 * the shapes of the visible objects from their caches, lists those that can hide others and sorts
 * them into a binary tree of bounds. FindFront then tests places on an object against that tree.
 * It relies on the last Update: the tree stores no spans, so the order of bodies_ must stay as
 * Divide left it.
 */
#include "UI/Gx/Plans/PlanScenery.h"

#include "UI/Gx/Plans/PlanShape.h"
#include "UI/Gx/Plans/PlotCache.h"

#include <algorithm>
#include <memory>

namespace UI::Gx {

using Core::Types::Composite::Extent;
using Core::Types::Composite::Vector3f;
using Model::Base::DocumentNode;
using Model::Base::Object;

/// Hangs on an object that can have a label.
class PlanScenery::Piece final : public ListedInstance<Piece> {
public:
    explicit Piece(Object& item) : ListedInstance(Kind::PlanPiece, item), object(item) {}

    void OnNodeChanged(DocumentNode&, uint32_t propertyId, bool) override { NoteChange(propertyId); }
    void OnChildChanged(DocumentNode&, uint32_t propertyId, bool) override { NoteChange(propertyId); }
    void OnReferencedNodeChanged(DocumentNode&, uint32_t, Model::Base::ChangeFlags) override {}

    /// Whether it stands before a place on another object. Parts of that don't count.
    bool Hides(const Vector3f& place, const Object& other) const {
        // Needs a shape, which the pieces in bodies_ have. Its test comes first, as it rejects
        // most places by bounds alone before the parents are searched.
        return shape->Hides(place) && &object != &other && !object.IsDescendantOf(&other);
    }

    const Object& object;
    PlotCache<PlanShape> shapes;
    const PlanShape* shape = nullptr; ///< in the view that is being drawn, if it is seen there

private:
    void NoteChange(uint32_t propertyId) {
        // Other changes, such as a selection, leave the outline as it is, so the costly shape is
        // kept.
        if (propertyId == Object::DrawingChanged || propertyId == Object::PlotAppearanceChanged)
            shapes.Clear();
    }
};

PlanScenery::PlanScenery() = default;

PlanScenery::~PlanScenery() = default;

void PlanScenery::Add(Object& object) {
    if (!object.FindExtension(Model::Base::DocumentNodeExtension::Kind::PlanPiece))
        pieces_.Add(std::make_unique<Piece>(object));
}

void PlanScenery::Update(const ViewState& view, uint32_t styleVersion) {
    ViewState picture = view;
    picture.phase = DrawPhase::Opaque; // Locked layers can't be picked, but they hide what is behind them.
    bodies_.clear();
    parts_.clear();
    pieces_.ForEachWithNode([&](Piece& piece) {
        const Object& object = piece.object;
        piece.shape = nullptr;
        if (!picture.IsObjectVisible(object, object.selected.Get()))
            return;
        const PlanShape& made = piece.shapes.Get(view, styleVersion, [&] { return PlanShape(object, view); });
        if (!made.GetBounds().valid)
            return;
        // Points into the cache of the piece. Clear only sets a flag there, so the shape stays in
        // place until the next Get.
        piece.shape = &made;
        // Groups and measures keep their shape, as their own labels need it, but they hide
        // nothing.
        if (object.GetKind() != Object::Kind::Group && object.GetKind() != Object::Kind::Measure)
            bodies_.push_back({made.GetBounds(), &piece});
    });
    Divide(0, bodies_);
}

void PlanScenery::Divide(size_t part, std::span<Body> bodies) {
    Extent bounds;
    for (const Body& body : bodies)
        bounds.Include(body.bounds);
    // Even without bodies there is a part 0, which FindHider reads at once. With 20 bodies, part 0
    // splits into parts 1 and 2 of 10 each, and these into parts 3 to 6 of 5 each.
    parts_.resize(std::max(parts_.size(), part + 1));
    parts_[part] = bounds;
    if (bodies.size() <= Few)
        return;
    const Vector3f size = bounds.maximum - bounds.minimum;
    const auto side = size.x > size.y ? &Vector3f::x : &Vector3f::y;
    const size_t half = bodies.size() / 2;
    // Only the middle element has to be in its place, which is cheaper than sorting. The sum of
    // both bounds is twice the middle of a body, and orders them just as well.
    std::ranges::nth_element(
        bodies, bodies.begin() + static_cast<ptrdiff_t>(half), {},
        [side](const Body& body) { return body.bounds.minimum.*side + body.bounds.maximum.*side; });
    Divide(2 * part + 1, bodies.first(half));
    Divide(2 * part + 2, bodies.subspan(half));
}

const PlanScenery::Piece* PlanScenery::FindHider(const Vector3f& place, const Object& object, bool isLamp,
                                                 size_t part, std::span<const Body> bodies) const {
    const auto reaches = [&place](const Extent& bounds) {
        return place.z < bounds.maximum.z && bounds.minimum.x <= place.x && place.x <= bounds.maximum.x &&
               bounds.minimum.y <= place.y && place.y <= bounds.maximum.y;
    };
    if (!reaches(parts_[part]))
        return nullptr;
    if (bodies.size() <= Few) {
        const auto found = std::ranges::find_if(bodies, [&](const Body& body) {
            return reaches(body.bounds) && body.piece->Hides(place, object) &&
                   (!isLamp || body.piece->object.GetKind() == Object::Kind::Fixture);
        });
        return found == bodies.end() ? nullptr : found->piece;
    }
    // The same split as in Divide, or the bounds in parts_ would belong to other bodies.
    const size_t half = bodies.size() / 2;
    const Piece* const hider = FindHider(place, object, isLamp, 2 * part + 1, bodies.first(half));
    return hider ? hider : FindHider(place, object, isLamp, 2 * part + 2, bodies.subspan(half));
}

std::optional<float> PlanScenery::FindFront(const Object& object, const Vector3f& middle) const {
    const auto* const own =
        static_cast<const Piece*>(object.FindExtension(Model::Base::DocumentNodeExtension::Kind::PlanPiece));
    // Not seen in this view, or without bounds: the label stays at its own depth. The object must
    // have been added before, as its piece is read here.
    if (!own->shape)
        return middle.z;
    constexpr float Nearer = 0.5f; // Neighbours hang about as high.
    const float front = own->shape->GetBounds().maximum.z;
    if (FindHider({middle.x, middle.y, front + Nearer}, object, true, 0, bodies_))
        return std::nullopt; // A click there finds that lamp.

    constexpr size_t LeastShare = 5;
    const std::vector<Vector3f>& places = own->shape->GetPlaces();
    const Piece* hider = nullptr;
    size_t seen = 0;
    for (const Vector3f& place : places) {
        if (!hider || !hider->Hides(place, object)) // It may hide many.
            hider = FindHider(place, object, false, 0, bodies_);
        // A fifth of the places is enough, and the search ends there. Of 36 places, 7 give 35 and
        // fall short, while the 8th gives 40.
        if (!hider && ++seen * LeastShare >= places.size())
            return front;
    }
    return std::nullopt;
}

} // namespace UI::Gx
