#pragma once

namespace Model::Base {

class Project;
class ProjectDeserializationContext;

/// What is left to do when everything of a project has been read.
class ProjectCompletion {
public:
    /// Inside the transaction of the load.
    static void Complete(const ProjectDeserializationContext& context, Project& project);

    // For old projects

    static void AddUniversesToFilterSets(Project& project);
    /// Those without a number get the smallest free ones, in the order of their names.
    static void NumberUniverses(Project& project);
};

} // namespace Model::Base
