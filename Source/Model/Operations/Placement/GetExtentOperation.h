#pragma once

#include "Core/Types/Composite/Extent.h"
#include "Model/Base/Project/Visitor.h"
#include "Model/Base/Scenery/Object.h"

#include <vector>

namespace Model::Operations {

/// Measures the box around all objects that it visits. Groups count by their members; those
/// without any as a cube of one metre.
class GetExtentOperation : public Base::Visitor {
public:
    using Extent = Core::Types::Composite::Extent;
    using BoundsRequest = Base::Object::BoundsRequest;

    enum Flags : uint32_t {
        IncludeHidden = 1,
        IncludeSpecialKinds = 2, ///< Cameras, haze and what else isn't seen.
    };

    GetExtentOperation(const BoundsRequest& request, uint32_t flags,
                       Base::FilterMode filterMode = Base::FilterMode::All)
        : Visitor(filterMode), request_(request), flags_(flags) {}

    const Extent& GetExtent() const { return extent_; }

    // Under a read lock that they take by themselves

    /// Of what is selected of the object.
    static Extent GetObjectExtent(Base::Object& object, const BoundsRequest& request, bool includeHidden);
    /// Of all selected objects.
    static Extent GetSelectionExtent(Base::Project& project, const BoundsRequest& request,
                                     bool includeHidden);
    /// In the world, without what is hidden.
    static Extent GetObjectsExtent(const std::vector<Base::Object*>& objects);

protected:
    void Visit(Base::Object& object) override;

private:
    const BoundsRequest request_;
    const uint32_t flags_;
    Extent extent_;
};

} // namespace Model::Operations
