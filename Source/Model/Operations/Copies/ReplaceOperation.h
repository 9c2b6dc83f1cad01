#pragma once

#include <functional>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Puts copies of a sample in the place of objects, and whatever points at the old ones points at them:
///
///   sample           | in place of
///   lamp             | lamps, whose accessories it takes over; lighting shapes; hung: statics, groups
///   accessory        | accessories of its type
///   lighting shape   | lamps without accessories, lighting shapes; in the middle of: statics, groups
///   motion fixture   | hung: statics, groups
///   truss            | trusses; in the middle of: statics, groups
///
/// Everything else stays as it is.
class ReplaceOperation {
public:
    /// The highlighted objects. The new ones are selected.
    static void Run(Base::Project& project, const Base::Object& sample);

    /// Null for what is to stay.
    using Choose = std::function<const Base::Object*(const Base::Object& old)>;
    /// Any object. A new one is selected when the old one was.
    static void Run(Base::Project& project, const Choose& choose);
};

} // namespace Model::Operations
