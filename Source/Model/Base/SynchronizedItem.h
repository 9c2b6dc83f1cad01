#pragma once

#include "Model/Base/ProjectItem.h"

#include <functional>

namespace Model::Base {

/// A library item of which a project holds several copies, as a gobo in many fixtures. The copies stay in
/// step.
///
/// Their common identity stands for their content. An edit of one copy gives it a fresh identity; every other
/// copy of the old identity repeats the edit and takes the fresh one, too. All of it is part of the
/// transaction of the edit, so that one undo takes it back everywhere.
///
/// A class calls `UpdateCopies` when one of the properties that its copies share has changed, before it
/// passes the announcement on, and has its visitor operation call `ProjectVisitor::VisitSynchronizedItem`:
///
///     void Gobo::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
///         if (propertyId == MakeId)
///             UpdateCopies<Gobo>(flags, [&](Gobo& copy) { copy.make.Set(make.Get(), flags.recorded); });
///         ProjectItem::PropertyChanged(propertyId, flags);
///     }
class SynchronizedItem : public ProjectItem {
public:
    using ProjectItem::ProjectItem;

protected:
    /// Calls the function for each other copy in the project. Changes that undo or redo make reach the copies
    /// by steps of their own, and what is being updated passes nothing on: the function isn't called then.
    template <typename T>
    void UpdateCopies(ChangeFlags flags, const std::function<void(T& copy)>& repeatEdit) {
        UpdateItems(flags, [&](SynchronizedItem& copy) { repeatEdit(static_cast<T&>(copy)); });
    }

private:
    class CopyVisitor;
    class IdentityStep;

    void UpdateItems(ChangeFlags flags, const std::function<void(SynchronizedItem& copy)>& repeatEdit);
    void ChangeIdentity(const Core::Types::Uuid& identity, bool undo);

    bool isUpdating_ = false;
};

} // namespace Model::Base
