#pragma once

#include "Core/Destructable.h"
#include "Model/Base/Records/FilterMode.h"

#include <cstdint>

namespace Model::Base {

class Object;
class Project;

/// Is handed the objects of a project with all their parts: members, labels, handles. It may remove the
/// object that it is handed.
class Visitor : public Core::Destructable {
public:
    explicit Visitor(FilterMode filterMode = FilterMode::All) : filterMode_(filterMode) {}

    void VisitProject(Project& project);
    /// The parts of an object are visited even when the object itself is passed over.
    void VisitObject(Object& object);

    /// For groups: around the visit of their members.
    void EnterGroup(bool selected);
    void LeaveGroup(bool selected);

protected:
    virtual bool Filter(const Object& object) const;
    virtual void Visit(Object& object) = 0;

    /// How many objects the present one is a part of.
    int32_t GetDepth() const { return depth_; }
    /// How many groups are around the present object, and how many of them are selected.
    int32_t GetGroupDepth() const { return groupDepth_; }
    int32_t GetSelectedGroupDepth() const { return selectedGroupDepth_; }

private:
    const FilterMode filterMode_;
    int32_t depth_ = 0;
    int32_t groupDepth_ = 0;
    int32_t selectedGroupDepth_ = 0;
};

} // namespace Model::Base
