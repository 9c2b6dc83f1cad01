#pragma once

namespace Model::Base {
class Project;
}

namespace Model::Operations {

class SplitOperation {
public:
    /// In each measure with a single selected handle: a new handle follows it, and is selected in its place.
    /// After the last handle, the measure becomes longer.
    static void Run(Base::Project& project);
};

} // namespace Model::Operations
