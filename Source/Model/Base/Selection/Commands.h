#pragma once

namespace Model::Base {
class Group;
class Project;
} // namespace Model::Base

/// Commands that change where the selected objects belong. Each is one step of undo.
namespace Model::Base::Selection {

/// Puts the selected objects into a new group, which is selected then. When one of them takes part in scenes,
/// all do: in each scene they stand around the first such one as they do now. Null when nothing is selected.
Base::Group* Group(Project& project);
/// The same with a group that is there already. It stays where it is.
void AddToGroup(Project& project, Base::Group& group);
/// Dissolves the selected groups. Their members stay where they are, and selected.
void Ungroup(Project& project);
/// Takes selected members out of groups that keep others.
void RemoveFromGroups(Project& project);

/// Also accessories and handles that are selected while what they belong to isn't.
void Delete(Project& project);

} // namespace Model::Base::Selection
