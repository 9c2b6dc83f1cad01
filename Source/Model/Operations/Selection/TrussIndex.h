#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Model/Base/Bodies/BodyModel.h"

#include <vector>

namespace Model::Base {
class DocumentNode;
class Object;
class Project;
class Truss;
} // namespace Model::Base

namespace Model::Operations {

/// Finds what objects hang on. Projects don't store it: the chords of the trusses tell. The index is made for
/// one command, and knows nothing of later changes.
class TrussIndex {
public:
    explicit TrussIndex(Base::Project& project);

    /// The nearest truss that the object reaches. Those in its own group come first, then those in the groups
    /// around it. Null when there is none.
    const Base::Truss* FindTrussFor(const Base::Object& object) const;

private:
    using Vector3f = Core::Types::Composite::Vector3f;

    /// In the world.
    struct Entry {
        const Base::Truss* truss;
        std::vector<Base::BodyModel::Segment> chords;
        Core::Types::Composite::Extent bounds; ///< Of the chords.
    };

    void Add(const Base::Truss& truss);
    /// Either group may be null: then the truss may stand in any, or in each.
    const Base::Truss* FindNearest(const Vector3f& point, float radius, const Base::DocumentNode* owner,
                                   const Base::DocumentNode* excluded) const;

    std::vector<Entry> entries_;
};

} // namespace Model::Operations
