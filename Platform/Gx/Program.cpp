/*
 * Two stages are linked, and the names of their uniforms decide where each gets its data. The
 * constructor runs ReadBlocks first, because ReadUniforms needs its count of block members to know
 * when it may stop. AddUniform then gives out image and texture units. Bindings are stored in the
 * program here, once. A name that fits no pattern clears linked_, but reading goes on, so message_
 * collects all such names.
 */
#include "Platform/Gx/Program.h"

#include "Platform/Gx/OpenGl.h"

#include <array>
#include <cstdio>

namespace Platform::Gx {

Program::Program(uint32_t vertex, uint32_t fragment) : name_(glCreateProgram()) {
    for (const uint32_t stage : {vertex, fragment}) {
        if (stage != 0)
            glAttachShader(name_, stage);
    }
    glLinkProgram(name_);
    // An attached shader would outlive its own deletion until the program goes; the linked program
    // no longer needs it.
    for (const uint32_t stage : {vertex, fragment}) {
        if (stage != 0)
            glDetachShader(name_, stage);
    }
    GLint linked = 0;
    glGetProgramiv(name_, GL_LINK_STATUS, &linked);
    linked_ = linked != 0;
    if (linked_) {
        ReadUniforms(ReadBlocks());
        return;
    }
    std::array<char, 4096> message{};
    glGetProgramInfoLog(name_, message.size(), nullptr, message.data());
    message_ = message.data();
}

Program::~Program() {
    glDeleteProgram(name_);
}

/// Returns how many uniforms lie in blocks.
int32_t Program::ReadBlocks() {
    GLint allMembers = 0;
    GLint count = 0;
    glGetProgramiv(name_, GL_ACTIVE_UNIFORM_BLOCKS, &count);
    for (GLuint index = 0; index < static_cast<GLuint>(count); ++index) {
        std::array<char, 64> name{};
        GLint size = 0;
        GLint members = 0;
        glGetActiveUniformBlockName(name_, index, name.size(), nullptr, name.data());
        glGetActiveUniformBlockiv(name_, index, GL_UNIFORM_BLOCK_DATA_SIZE, &size);
        glGetActiveUniformBlockiv(name_, index, GL_UNIFORM_BLOCK_ACTIVE_UNIFORMS, &members);
        // Counted before the name is checked, since members of a refused block are still in the
        // list of uniforms.
        allMembers += members;
        char stage = 0;
        unsigned slot = 0;
        if (std::sscanf(name.data(), "%ccb%u", &stage, &slot) != 2 || slot >= StageBlocks) {
            message_ += std::string("unknown uniform block ") + name.data() + "\n";
            linked_ = false;
            continue;
        }
        // "vcb3" gets binding 3, and "fcb5" gets 16 + 5 = 21.
        const uint32_t binding = slot + (stage == 'f' ? StageBlocks : 0);
        glUniformBlockBinding(name_, index, binding);
        blocks_.push_back({binding, static_cast<uint32_t>(size)});
    }
    return allMembers;
}

/// Members of blocks are listed, too. Lists of lights have thousands, and a driver may look for each from the
/// start. The others mostly come last.
void Program::ReadUniforms(int32_t blockMembers) {
    GLint count = 0;
    glGetProgramiv(name_, GL_ACTIVE_UNIFORMS, &count);
    GLint rest = count - blockMembers;
    // With 1000 uniforms, 997 of them in blocks, rest is 3, and the walk from the end stops after
    // the third that has a location.
    for (GLint index = count - 1; index >= 0 && rest > 0; --index) {
        std::array<char, 64> name{};
        GLint size = 0;
        GLenum type = 0;
        glGetActiveUniform(name_, static_cast<GLuint>(index), name.size(), nullptr, &size, &type,
                           name.data());
        const GLint location = glGetUniformLocation(name_, name.data());
        // Members of blocks have no location, and they don't count against rest.
        if (location < 0)
            continue;
        AddUniform(name.data(), type, location);
        --rest;
    }
}

void Program::AddUniform(const std::string& name, uint32_t type, int32_t location) {
    const bool vertex = name[0] == 'v';
    const char* text = name.c_str() + (vertex ? 1 : 0);
    unsigned slot = 0;
    unsigned sampler = NoSampler;
    // An image takes its slot as its unit and gets no entry in textures_.
    if (std::sscanf(text, "u%u", &slot) == 1) {
        glProgramUniform1i(name_, location, static_cast<GLint>(slot));
        return;
    }
    // One match is enough: "t6_s0_gobo" gives slot 6 and sampler 0, while "t23_lists" stops after
    // 23 and leaves NoSampler.
    if (std::sscanf(text, "t%u_s%u", &slot, &sampler) < 1 || slot >= 32) {
        message_ += "unknown uniform " + name + "\n";
        linked_ = false;
        return;
    }
    // The unit is the index that the entry is about to get, so the push must follow and the order
    // of textures_ must not change.
    glProgramUniform1i(name_, location, static_cast<GLint>(textures_.size()));
    textures_.push_back({vertex ? Stage::Vertex : Stage::Fragment, static_cast<uint8_t>(slot),
                         static_cast<uint8_t>(sampler), type});
}

} // namespace Platform::Gx
