#pragma once

#include <functional>

namespace Model::Base {
class Object;
class Project;
} // namespace Model::Base

namespace Model::Operations {

/// Which objects a command may touch: those that its view shows.
using ObjectFilter = std::function<bool(const Base::Object&)>;

} // namespace Model::Operations
