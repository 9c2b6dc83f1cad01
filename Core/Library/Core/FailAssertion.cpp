/*
 * Prints where an invariant broke, then aborts, flushing first since abort need not.
 */
#include "Core/FailAssertion.h"

#include <cstdio>
#include <cstdlib>

namespace Core {

void FailAssertion(const char* path, unsigned line, const char* expression) {
    std::fprintf(stderr, "%s:%u %s\n", path, line, expression);
    std::fflush(stderr);
    std::abort();
}

} // namespace Core
