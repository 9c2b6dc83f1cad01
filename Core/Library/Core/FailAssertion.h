#pragma once

namespace Core {

/// Writes "path:line expression" to the error stream and ends the process. For broken invariants of our own
/// only; what comes from outside fails with a result that the caller sees.
[[noreturn]] void FailAssertion(const char* path, unsigned line, const char* expression);

} // namespace Core

#define CORE_ASSERT(expression)                                                                              \
    ((expression) ? static_cast<void>(0) : Core::FailAssertion(__FILE__, __LINE__, #expression))
