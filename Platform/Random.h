#pragma once

#include <cstddef>

namespace Platform {

/// Fills the whole range with bytes that nobody can predict.
void RandomBytes(void* data, size_t size);

} // namespace Platform
