#pragma once

namespace Core {

/// Whatever is owned through a pointer to one of its bases.
class Destructable {
public:
    Destructable() = default;
    Destructable(const Destructable&) = default;
    Destructable& operator=(const Destructable&) = default;
    virtual ~Destructable() = default;
};

} // namespace Core
