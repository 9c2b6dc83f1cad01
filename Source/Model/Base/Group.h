/*
 * Ties objects into one object that passes its changes on to them. A Visitor reaches the members
 * through VisitParts, a ProjectVisitor through the four protected methods, which put the members
 * between entering and leaving the group.
 */
#pragma once

#include "Model/Base/Object.h"

namespace Model::Base {

/// Objects that are selected, moved, hidden and put into scenes together. Its members may be groups.
class Group : public Object {
public:
    static constexpr uint32_t MembersId = 0x20001;
    static constexpr uint32_t DrawingNameId = 0x20003;
    static constexpr uint32_t DrawingBlockNameId = 0x20004;

    explicit Group(Project* project);

    // Counts direct members only: a selected group among them is one, whatever it holds.
    uint32_t GetSelectedMemberCount() const;

    void PropertyChanged(uint32_t propertyId, ChangeFlags flags) override;
    void VisitParts(Visitor& visitor) override;

    DocumentNodeList<Object> members{this, MembersId};
    DocumentProperty<Core::Types::String> drawingName{this, DrawingNameId};
    DocumentProperty<Core::Types::String> drawingBlockName{this, DrawingBlockNameId};

protected:
    void BeginAccept(ProjectVisitor& visitor) override;
    void VisitSelf(ProjectVisitor& visitor) override;
    void AcceptParts(ProjectVisitor& visitor) override;
    void EndAccept(ProjectVisitor& visitor) override;

private:
    void PassMotionToMembers();
};

} // namespace Model::Base
