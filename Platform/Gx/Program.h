#pragma once

#include "Platform/Gx/Types.h"

#include <cstdint>
#include <string>
#include <vector>

namespace Platform::Gx {

/// A linked pair of stages, and what it asks of a draw. Shaders name their inputs instead of giving
/// registers. After the places a name goes on with what stands there:
///
///   vcb3, fcb5                uniform block of a constant slot, in the vertex and the fragment stage
///   t6_s0_gobo                texture slot 6 of the fragment stage, read through sampler 0
///   t23_lists, vt6_lights     fetched without a sampler; "v" is the vertex stage
///   u0_marks                  image of the first unordered-access attachment
class Program {
public:
    /// Either stage may be 0. Blocks of the fragment stage follow those of the vertex stage in the bindings.
    Program(uint32_t vertex, uint32_t fragment);
    ~Program();
    Program(const Program&) = delete;
    Program& operator=(const Program&) = delete;

    struct Block {
        uint32_t binding = 0;
        uint32_t size = 0;
    };
    struct Texture {
        Stage stage = Stage::Vertex;
        uint8_t slot = 0;
        uint8_t sampler = 0;
        uint32_t type = 0; ///< of the uniform, in the graphics library's words
    };

    bool IsLinked() const { return linked_; }
    const std::string& GetMessage() const { return message_; }
    uint32_t GetName() const { return name_; }
    const std::vector<Block>& GetBlocks() const { return blocks_; }
    /// By texture unit, from 0 up.
    const std::vector<Texture>& GetTextures() const { return textures_; }

    static constexpr uint32_t StageBlocks = 16;
    static constexpr uint8_t NoSampler = 0xFF;

private:
    int32_t ReadBlocks();
    void ReadUniforms(int32_t blockMembers);
    void AddUniform(const std::string& name, uint32_t type, int32_t location);

    uint32_t name_ = 0;
    bool linked_ = false;
    std::string message_;
    std::vector<Block> blocks_;
    std::vector<Texture> textures_;
};

} // namespace Platform::Gx
