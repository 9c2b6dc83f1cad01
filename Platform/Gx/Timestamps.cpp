/*
 * Wraps a fixed set of timestamp queries: Mark queues one behind the commands given so far, and
 * Read blocks until its result is there. Neither checks the index, which must be below Count.
 */
#include "Platform/Gx/Timestamps.h"

#include "Platform/Gx/Device.h"
#include "Platform/Gx/OpenGl.h"

namespace Platform::Gx {

Timestamps::Timestamps(Device& device) {
    std::array<GLuint, Count> names{};
    glCreateQueries(GL_TIMESTAMP, Count, names.data());
    for (uint32_t i = 0; i < Count; ++i)
        queries_[i] = {device.backlog_, ObjectKind::Query, names[i]};
}

void Timestamps::Mark(uint32_t index) {
    glQueryCounter(queries_[index], GL_TIMESTAMP);
}

uint64_t Timestamps::Read(uint32_t index) const {
    GLuint64 time = 0;
    glGetQueryObjectui64v(queries_[index], GL_QUERY_RESULT, &time);
    return time;
}

} // namespace Platform::Gx
