#pragma once

#include "Model/Base/Records/ProjectItem.h"

#include <functional>

namespace Model::Base {

/// A library item of which a project holds several copies, as a gobo in many fixtures. The copies stay in
/// step.
///
/// Their common identity stands for their content. An edit of one copy gives it a fresh identity; every other
/// copy of the old identity repeats the edit and takes the fresh one, too. All of it is part of the
/// transaction of the edit, so that one undo takes it back everywhere.
///
/// A class calls `UpdateCopies` for each change of its own, before it passes the announcement on. Its
/// operation of `ProjectVisitor` calls `VisitSynchronizedItem`.
///
///     void Gobo::PropertyChanged(uint32_t propertyId, ChangeFlags flags) {
///         UpdateCopies<Gobo>(propertyId, flags);
///         SynchronizedItem::PropertyChanged(propertyId, flags);
///     }
///
///     template <typename Function>
///     static void ForEachSharedProperty(Function function) { // What copies have in common.
///         function(&Gobo::make);
///         function(&Gobo::name);
///     }
class SynchronizedItem : public ProjectItem {
public:
    using ProjectItem::ProjectItem;

protected:
    /// Gives the other copies the value of the property, when it is one that they share.
    template <typename T>
    void UpdateCopies(uint32_t propertyId, ChangeFlags flags);
    /// For edits of another kind: calls the function for each other copy in the project. Changes that undo or
    /// redo make reach the copies by steps of their own, and what is being updated passes nothing on: the
    /// function isn't called then.
    template <typename T>
    void UpdateCopies(ChangeFlags flags, const std::function<void(T& copy)>& repeatEdit) {
        UpdateItems(flags, [&](SynchronizedItem& copy) { repeatEdit(static_cast<T&>(copy)); });
    }

    /// The content of the item is another one now. Overrides call the base.
    virtual void ChangeIdentity(const Core::Types::Uuid& identity, bool undo);

private:
    class CopyVisitor;
    class IdentityStep;

    void UpdateItems(ChangeFlags flags, const std::function<void(SynchronizedItem& copy)>& repeatEdit);

    bool isUpdating_ = false;
};

template <typename T>
void SynchronizedItem::UpdateCopies(uint32_t propertyId, ChangeFlags flags) {
    const T& source = static_cast<const T&>(*this);
    T::ForEachSharedProperty([&](auto property) {
        if ((source.*property).GetId() != propertyId)
            return;
        UpdateCopies<T>(flags,
                        [&](T& copy) { (copy.*property).Set((source.*property).Get(), flags.recorded); });
    });
}

} // namespace Model::Base
