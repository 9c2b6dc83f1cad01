#pragma once

#include <vector>

namespace Model::Base {
class Fixture;
class Object;
class Project;
class UniversePatchable;
} // namespace Model::Base

namespace Model::Operations {

/// Lists what is selected, in the order in which it was selected.
class GetSelectionOperation {
public:
    /// With all members of groups, but without labels and handles.
    static std::vector<Base::Object*> GetObjects(Base::Project& project);
    /// A selected group stands for everything inside.
    static std::vector<Base::Object*> GetUnits(Base::Project& project);
    static std::vector<Base::Fixture*> GetFixtures(Base::Project& project);

    enum class Controllers { First, All };
    /// What can follow a universe. Fixtures do so through their controllers.
    static std::vector<Base::UniversePatchable*> GetPatchables(Base::Project& project,
                                                               Controllers controllers);

    /// What is highlighted, without labels and handles, in the order of the project.
    static std::vector<Base::Object*> GetHighlighted(Base::Project& project);
};

} // namespace Model::Operations
