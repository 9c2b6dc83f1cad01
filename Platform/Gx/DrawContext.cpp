/*
 * Turns the wishes for the next draw into OpenGL 4.5 calls and skips those that would change
 * nothing. Most setters only record names, pointers and serials; Draw then compares them with a
 * shadow copy of what the library has and sends the differences. Pipeline state, the program and
 * the index buffer are sent at once instead. Bytes from memory travel through the shared ring
 * buffer, and inputs that nobody set are replaced by a zero buffer or a zero texture. Because the
 * shadow copy is trusted, a deleted object must be reported through Forget, and GL state tracked
 * here mustn't be changed elsewhere unnoticed.
 */
#include "Platform/Gx/DrawContext.h"

#include "Platform/Gx/OpenGl.h"

#include <algorithm>
#include <cmath>
#include <vector>

namespace Platform::Gx {

namespace {

/// Of uniforms, in bytes. The software renderer links no program with a larger one; graphics cards may take
/// gigabytes.
constexpr GLsizeiptr LargestBlock = 65536;

GLenum ToGl(Primitive primitive) {
    switch (primitive) {
    case Primitive::TriangleStrip:
        return GL_TRIANGLE_STRIP;
    case Primitive::LineList:
        return GL_LINES;
    default:
        return GL_TRIANGLES;
    }
}

// The enumerator's value is the index, here and in the tables below, so each table has to keep the
// order of its enum. There is no range check: a new enumerator needs a new entry.
GLenum ToGl(CompareFunction function) {
    static constexpr GLenum functions[] = {GL_ALWAYS, GL_NEVER,  GL_ALWAYS,  GL_NOTEQUAL, GL_EQUAL,
                                           GL_LESS,   GL_LEQUAL, GL_GREATER, GL_GEQUAL};
    return functions[static_cast<size_t>(function)];
}

GLenum ToGl(DepthTest test) {
    static constexpr GLenum functions[] = {GL_ALWAYS, GL_ALWAYS,  GL_NOTEQUAL, GL_LESS,
                                           GL_LEQUAL, GL_GREATER, GL_GEQUAL};
    return functions[static_cast<size_t>(test)];
}

GLenum ToGl(StencilOperation operation) {
    static constexpr GLenum operations[] = {GL_KEEP, GL_KEEP,   GL_ZERO,      GL_REPLACE,  GL_INCR,
                                            GL_DECR, GL_INVERT, GL_INCR_WRAP, GL_DECR_WRAP};
    return operations[static_cast<size_t>(operation)];
}

GLenum ToGl(BlendOperation operation) {
    static constexpr GLenum operations[] = {
        GL_FUNC_ADD, GL_FUNC_ADD, GL_FUNC_SUBTRACT, GL_FUNC_REVERSE_SUBTRACT, GL_MIN, GL_MAX};
    return operations[static_cast<size_t>(operation)];
}

// The last entry reads the second colour output of the fragment shader, so it works only with a
// shader that writes one.
GLenum ToGl(BlendFactor factor) {
    static constexpr GLenum factors[] = {GL_ZERO,
                                         GL_ONE,
                                         GL_SRC_COLOR,
                                         GL_ONE_MINUS_SRC_COLOR,
                                         GL_SRC_ALPHA,
                                         GL_ONE_MINUS_SRC_ALPHA,
                                         GL_DST_ALPHA,
                                         GL_ONE_MINUS_DST_ALPHA,
                                         GL_DST_COLOR,
                                         GL_ONE_MINUS_DST_COLOR,
                                         GL_SRC_ALPHA_SATURATE,
                                         GL_ONE_MINUS_SRC1_COLOR};
    return factors[static_cast<size_t>(factor)];
}

void Enable(GLenum capability, bool enabled) {
    if (enabled)
        glEnable(capability);
    else
        glDisable(capability);
}

// Finds the texture target that a sampler uniform of this type reads. Types that aren't listed
// count as plain 2D, the unsigned 2D sampler among them.
GLenum GetTarget(GLenum type) {
    switch (type) {
    case GL_SAMPLER_2D_ARRAY:
    case GL_UNSIGNED_INT_SAMPLER_2D_ARRAY:
        return GL_TEXTURE_2D_ARRAY;
    case GL_SAMPLER_3D:
        return GL_TEXTURE_3D;
    case GL_SAMPLER_CUBE:
        return GL_TEXTURE_CUBE_MAP;
    case GL_SAMPLER_CUBE_MAP_ARRAY:
        return GL_TEXTURE_CUBE_MAP_ARRAY;
    case GL_SAMPLER_2D_MULTISAMPLE:
    case GL_UNSIGNED_INT_SAMPLER_2D_MULTISAMPLE:
        return GL_TEXTURE_2D_MULTISAMPLE;
    case GL_SAMPLER_BUFFER:
    case GL_UNSIGNED_INT_SAMPLER_BUFFER:
        return GL_TEXTURE_BUFFER;
    default:
        return GL_TEXTURE_2D;
    }
}

// Samplers of unsigned integers need an integer texture behind them; with a normalised format the
// result of a read is undefined. GetZeroTexture chooses its format by this.
bool IsUnsigned(GLenum type) {
    return type == GL_UNSIGNED_INT_SAMPLER_2D || type == GL_UNSIGNED_INT_SAMPLER_2D_ARRAY ||
           type == GL_UNSIGNED_INT_SAMPLER_2D_MULTISAMPLE || type == GL_UNSIGNED_INT_SAMPLER_BUFFER;
}

// Both stages share one row of uniform bindings: vertex slot 3 is binding 3, fragment slot 3 is
// binding StageBlocks + 3. The slot must stay below StageBlocks, or a vertex block would land
// among those of the fragment stage. `constants_`, `boundConstants_` and `copies_` are all indexed
// by this number.
uint32_t GetBinding(Stage stage, uint32_t slot) {
    return slot + (stage == Stage::Fragment ? Program::StageBlocks : 0);
}

} // namespace

// Needs a current context. SetState sends only differences from `state_`, so the library has to
// start out exactly as a default PipelineState describes; whoever changes a default there has to
// change the calls at the end of this constructor too. The ring is kept by reference and must
// outlive the use of this object.
DrawContext::DrawContext(RingBuffer& ring, Report report) : ring_(ring), report_(std::move(report)) {
    // A card may lose what it has cleared itself while the computer sleeps, but not what it was given.
    glCreateBuffers(1, &zeroBuffer_);
    // The library copies the bytes during the call, so the temporary vector may die right after
    // it. With flags of 0 the contents can't be rewritten or mapped later.
    glNamedBufferStorage(zeroBuffer_, LargestBlock, std::vector<uint8_t>(LargestBlock).data(), 0);

    // Integer textures that are read with a linear filter give zeros.
    glCreateSamplers(1, &nearestSampler_);
    // Both filters have to be set: a new sampler blends between mip levels when it minifies and
    // between texels when it magnifies.
    glSamplerParameteri(nearestSampler_, GL_TEXTURE_MIN_FILTER, GL_NEAREST_MIPMAP_NEAREST);
    glSamplerParameteri(nearestSampler_, GL_TEXTURE_MAG_FILTER, GL_NEAREST);
    glCreateTextures(GL_TEXTURE_BUFFER, 1, &instanceData_);
    CreateVertexArray();

    // Where the library begins with something else than `state_`.
    glDepthFunc(GL_ALWAYS);
    glDepthMask(GL_FALSE);
    glFrontFace(GL_CW);
}

// The context must still be current here. The programs aren't named because their unique_ptrs
// destroy them after this body.
DrawContext::~DrawContext() {
    for (const auto& [type, name] : zeroTextures_)
        glDeleteTextures(1, &name);
    glDeleteTextures(1, &instanceData_);
    glDeleteSamplers(1, &nearestSampler_);
    glDeleteBuffers(1, &zeroBuffer_);
    glDeleteVertexArrays(1, &vertexArray_);
}

// One vertex array serves all draws; its formats and buffers are changed in place. The matrix
// attributes aren't entered in `elements_`, so ApplyVertexFormat leaves them on as long as no
// vertex format sets them itself.
void DrawContext::CreateVertexArray() {
    glCreateVertexArrays(1, &vertexArray_);
    glBindVertexArray(vertexArray_);
    // A matrix fills four attributes in a row, one for each group of four floats: row 2 sits at
    // Transform0 + 2 and starts at byte 32 of the 64.
    for (uint32_t row = 0; row < 4; ++row) {
        const GLuint location = static_cast<GLuint>(Attribute::Transform0) + row;
        glVertexArrayAttribFormat(vertexArray_, location, 4, GL_FLOAT, GL_FALSE, row * 16);
        glVertexArrayAttribBinding(vertexArray_, location, InstanceStream);
        glEnableVertexArrayAttrib(vertexArray_, location);
    }
    // The stream moves on once per instance, not per vertex, so all vertices of an instance see
    // the same matrix.
    glVertexArrayBindingDivisor(vertexArray_, InstanceStream, 1);
    glVertexArrayVertexBuffer(vertexArray_, InstanceStream, ring_.GetName(), 0, 64);
    // An attribute that is off has the value set here; integers need one of their own type.
    for (const Attribute attribute : {Attribute::BlendIndices0, Attribute::BlendIndices1})
        glVertexAttribI4ui(static_cast<GLuint>(attribute), 0, 0, 0, 0);
}

// Linked pairs are cached by their shader names, so switching back to a pair costs a lookup and
// glUseProgram. Without a vertex shader no program is current and Draw does nothing.
bool DrawContext::SetPrograms(const Shader* vertex, const Shader* fragment, std::string* message) {
    const std::pair<uint32_t, uint32_t> stages{vertex ? vertex->name_ : 0, fragment ? fragment->name_ : 0};
    // Equal names alone aren't enough: Forget clears `program_` but leaves `stages_`, and the
    // library may give a deleted shader's name to a new one. The null pointer then forces a fresh
    // lookup.
    if (stages == stages_ && program_)
        return program_->IsLinked();
    stages_ = stages;
    program_ = nullptr;
    if (stages.first == 0)
        return false;
    // A pair that fails to link stays in the map as well, so it is linked and reported once, and
    // later calls just return false.
    std::unique_ptr<Program>& program = programs_[stages];
    if (!program) {
        program = std::make_unique<Program>(stages.first, stages.second);
        if (!program->IsLinked()) {
            report_("programs don't fit together: " + program->GetMessage());
            if (message)
                *message = program->GetMessage();
        }
    }
    program_ = program.get();
    if (program_->IsLinked())
        glUseProgram(program_->GetName());
    return program_->IsLinked();
}

// The Apply functions compare the new state with `state_`, which therefore may be replaced only
// after the last of them has run.
void DrawContext::SetState(const PipelineState& state) {
    if (state == state_)
        return;
    if (state.blend != state_.blend)
        ApplyBlend(state.blend);
    if (state.scissor != state_.scissor)
        ApplyScissor(state.scissor);
    ApplyDepth(state);
    ApplyStencil(state);
    ApplyRasterizer(state);
    state_ = state;
}

void DrawContext::ApplyBlend(const std::array<BlendState, ColorTargets>& blend) {
    // Most draws blend all their targets alike: one call in place of eight.
    const bool alike = std::ranges::all_of(blend, [&](const BlendState& b) { return b == blend[0]; });
    if (alike) {
        // The calls without an index set all targets at once, so they also overwrite whatever the
        // loop below left in single targets.
        Enable(GL_BLEND, blend[0].colorOperation != BlendOperation::None);
        glBlendEquationSeparate(ToGl(blend[0].colorOperation), ToGl(blend[0].alphaOperation));
        glBlendFuncSeparate(ToGl(blend[0].sourceColor), ToGl(blend[0].destinationColor),
                            ToGl(blend[0].sourceAlpha), ToGl(blend[0].destinationAlpha));
        return;
    }
    for (GLuint i = 0; i < ColorTargets; ++i) {
        if (blend[i].colorOperation != BlendOperation::None)
            glEnablei(GL_BLEND, i);
        else
            glDisablei(GL_BLEND, i);
        glBlendEquationSeparatei(i, ToGl(blend[i].colorOperation), ToGl(blend[i].alphaOperation));
        glBlendFuncSeparatei(i, ToGl(blend[i].sourceColor), ToGl(blend[i].destinationColor),
                             ToGl(blend[i].sourceAlpha), ToGl(blend[i].destinationAlpha));
    }
}

// A negative size would make glScissor fail and keep the previous rectangle. Raised to 0 it clips
// everything: a width of -5 draws nothing. While the test is off the rectangle isn't sent, as it
// has no effect.
void DrawContext::ApplyScissor(const Scissor& scissor) {
    Enable(GL_SCISSOR_TEST, scissor.enabled);
    if (scissor.enabled)
        glScissor(scissor.x, scissor.y, std::max(scissor.width, 0), std::max(scissor.height, 0));
}

void DrawContext::ApplyDepth(const PipelineState& state) {
    if (state.depthTest == state_.depthTest && state.depthWrite == state_.depthWrite)
        return;
    // OpenGL writes no depth while the depth test is off, so a state that only writes has to turn
    // the test on too.
    Enable(GL_DEPTH_TEST, state.depthTest != DepthTest::None || state.depthWrite);
    glDepthFunc(ToGl(state.depthTest));
    glDepthMask(state.depthWrite);
}

void DrawContext::ApplyStencil(const PipelineState& state) {
    if (state.stencilEnabled != state_.stencilEnabled)
        Enable(GL_STENCIL_TEST, state.stencilEnabled);
    // While the test is off, masks, operations and reference aren't sent, although `state_`
    // records them. So turning it on must send everything: after A enabled, B disabled and B
    // enabled, the two last states have equal stencils, but the library still holds A.
    if (!state.stencilEnabled || (state.stencil == state_.stencil &&
                                  state.stencilReference == state_.stencilReference && state_.stencilEnabled))
        return;
    const StencilState& stencil = state.stencil;
    const auto apply = [&](GLenum side, const StencilFace& face) {
        // Reference and read mask are shared by both faces; only the comparison and the operations
        // differ.
        glStencilFuncSeparate(side, ToGl(face.compare), static_cast<GLint>(state.stencilReference),
                              stencil.readMask);
        glStencilOpSeparate(side, ToGl(face.fail), ToGl(face.depthFail), ToGl(face.pass));
    };
    apply(GL_FRONT, stencil.front);
    apply(GL_BACK, stencil.back);
    glStencilMask(stencil.writeMask);
}

void DrawContext::ApplyRasterizer(const PipelineState& state) {
    if (state.depthBias != state_.depthBias || state.slopeScaledDepthBias != state_.slopeScaledDepthBias) {
        // Fractions of the constant bias are dropped toward zero: 2.7 becomes 2, and -0.5 becomes
        // 0, which turns the offset off unless there is a slope bias.
        const float bias = std::trunc(state.depthBias);
        Enable(GL_POLYGON_OFFSET_FILL, bias != 0 || state.slopeScaledDepthBias != 0);
        glPolygonOffset(state.slopeScaledDepthBias, bias);
    }
    if (state.frontIsCounterClockwise != state_.frontIsCounterClockwise)
        glFrontFace(state.frontIsCounterClockwise ? GL_CCW : GL_CW);
    // Without culling, glCullFace still gets GL_BACK, which has no effect while the capability is
    // off.
    if (state.cull != state_.cull) {
        Enable(GL_CULL_FACE, state.cull != Cull::None);
        glCullFace(state.cull == Cull::Front ? GL_FRONT : GL_BACK);
    }
}

// The format is copied, so the caller's may go away at once. Null leaves a format without
// attributes. Nothing reaches the library before Draw.
void DrawContext::SetVertexFormat(const VertexFormat* format) {
    format_ = format ? *format : VertexFormat();
}

// Only the buffer's name is kept, not a reference to the object. The stride isn't known yet;
// ApplyVertexStreams takes it from the format. `stream` must be below VertexStreams.
void DrawContext::SetVertexStream(uint32_t stream, const Buffer* buffer, uint32_t offset) {
    streams_[stream].buffer = buffer ? buffer->name_ : 0;
    streams_[stream].offset = offset;
}

// Unlike constants, the bytes are copied into the ring right here. They are written again when the
// serial changes or the ring no longer keeps the old range. Only the latest copy is remembered, so
// the serials 1, 2, 1 cause three writes.
void DrawContext::SetVertexData(const void* data, uint32_t size, uint64_t serial) {
    if (serial != vertexCopy_.serial || !ring_.IsAlive(vertexCopy_.range))
        vertexCopy_ = {serial, ring_.Write(data, size, size)};
    streams_[0].buffer = ring_.GetName();
    streams_[0].offset = vertexCopy_.range.offset;
}

void DrawContext::SetIndexBuffer(const Buffer* buffer, IndexFormat format) {
    const uint32_t name = buffer ? buffer->name_ : 0;
    // Stored before the early return, since the same buffer may be read with another index size
    // next time.
    indexFormat_ = format;
    if (name == boundIndices_)
        return;
    glVertexArrayElementBuffer(vertexArray_, name);
    boundIndices_ = name;
}

// Takes fresh ring memory on each call: 3 instances need 192 bytes of matrices, and with a
// `dataSize` of 16 another 48 bytes of data. The pointers lead into the ring and belong to it.
std::pair<uint8_t*, uint8_t*> DrawContext::SetInstances(uint32_t count, uint32_t dataSize) {
    const RingBuffer::Range matrices = ring_.Allocate(count * 64);
    glVertexArrayVertexBuffer(vertexArray_, InstanceStream, ring_.GetName(), matrices.offset, 64);
    // An empty range can't be given to a buffer texture, so without data the second pointer is
    // null and the texture slot keeps what it had.
    if (dataSize == 0)
        return {matrices.data, nullptr};
    const RingBuffer::Range data = ring_.Allocate(count * dataSize);
    // The data is read as 32-bit texels: with 16 bytes each, instance 2 starts at texel 8. The
    // texture keeps its name and only looks at another range, so a unit that already has it needs
    // no new binding.
    glTextureBufferRange(instanceData_, GL_R32UI, ring_.GetName(), data.offset, data.size);
    // Replaces whatever SetTexture put into this vertex slot.
    textures_[static_cast<size_t>(Stage::Vertex)][InstanceDataSlot] = {instanceData_, GL_TEXTURE_BUFFER};
    return {matrices.data, data.data};
}

// Keeps the pointer, not the bytes: FindConstants copies them during Draw, and only if the program
// has a block at this binding.
void DrawContext::SetConstants(Stage stage, uint32_t slot, const void* data, uint32_t size, uint64_t serial) {
    constants_[GetBinding(stage, slot)] = {data, size, serial, 0};
}

// The serial stays 0, which tells FindConstants that there is no memory to fall back on.
void DrawContext::SetConstants(Stage stage, uint32_t slot, const Buffer* buffer) {
    if (buffer)
        constants_[GetBinding(stage, slot)] = {nullptr, buffer->descriptor_.size, 0, buffer->name_};
    else
        constants_[GetBinding(stage, slot)] = {};
}

// The target is kept with the name so that FindTexture can compare it with what the program's
// sampler expects.
void DrawContext::SetTexture(Stage stage, uint32_t slot, const Texture* texture) {
    Readable& readable = textures_[static_cast<size_t>(stage)][slot];
    readable = texture ? Readable{texture->name_, texture->target_} : Readable{};
}

// The shader reads the buffer through its view, a texture name of its own, so that name is bound
// and not the buffer's.
void DrawContext::SetTexture(Stage stage, uint32_t slot, const Buffer* buffer) {
    Readable& readable = textures_[static_cast<size_t>(stage)][slot];
    readable = buffer ? Readable{buffer->view_, GL_TEXTURE_BUFFER} : Readable{};
}

// Sampler slots are shared by both stages, unlike texture slots. With name 0 the unit falls back
// on the filter settings stored in the texture itself.
void DrawContext::SetSampler(uint32_t slot, const Sampler* sampler) {
    samplers_[slot] = sampler ? sampler->name_ : 0;
}

// Sends the recorded wishes and then draws. Without a linked program, or in a pass that has
// nothing to draw into, it returns before touching anything, and the wishes stay for the next
// draw.
void DrawContext::Draw(const DrawArguments& arguments) {
    if (!canDraw_ || !program_ || !program_->IsLinked())
        return;
    ApplyVertexFormat();
    ApplyVertexStreams();
    ApplyConstants();
    ApplyTextures();
    ++draws_;

    const GLenum primitive = ToGl(arguments.primitive);
    const auto instances = static_cast<GLsizei>(arguments.instances);
    if (arguments.indexCount == 0) {
        glDrawArraysInstanced(primitive, static_cast<GLint>(arguments.firstVertex),
                              static_cast<GLsizei>(arguments.vertexCount), instances);
        return;
    }
    // With no index buffer bound, the offset below would be taken for an address in memory.
    if (boundIndices_ == 0)
        return;
    const bool small = indexFormat_ == IndexFormat::UInt16;
    // The library wants the start in bytes, dressed up as a pointer: first index 6 is byte 12 with
    // 16-bit indices and byte 24 with 32-bit ones.
    const uintptr_t offset = uintptr_t{arguments.firstIndex} * (small ? 2 : 4);
    glDrawElementsInstancedBaseVertex(
        primitive, static_cast<GLsizei>(arguments.indexCount), small ? GL_UNSIGNED_SHORT : GL_UNSIGNED_INT,
        reinterpret_cast<const void*>(offset), instances, static_cast<GLint>(arguments.firstVertex));
}

/// An attribute is on when the format has it and its stream has a buffer.
void DrawContext::ApplyVertexFormat() {
    for (GLuint i = 0; i < VertexAttributes; ++i) {
        // A copy, because it is blanked below when the stream is empty, while `format_` must keep
        // the attribute for a later draw that has the buffer.
        VertexFormat::Element wanted = format_.elements[i];
        if (wanted.components != 0 && streams_[wanted.stream].buffer == 0)
            wanted = {};
        VertexFormat::Element& element = elements_[i];
        if (wanted == element)
            continue;
        if (wanted.components == 0) {
            glDisableVertexArrayAttrib(vertexArray_, i);
            element = wanted;
            continue;
        }
        if (element.components == 0)
            glEnableVertexArrayAttrib(vertexArray_, i);
        // Integer attributes are unsigned shorts that reach the shader unconverted; the others are
        // floats. The wrong one of the two calls would give the shader undefined values.
        if (wanted.integer)
            glVertexArrayAttribIFormat(vertexArray_, i, wanted.components, GL_UNSIGNED_SHORT, wanted.offset);
        else
            glVertexArrayAttribFormat(vertexArray_, i, wanted.components, GL_FLOAT, GL_FALSE, wanted.offset);
        glVertexArrayAttribBinding(vertexArray_, i, wanted.stream);
        element = wanted;
    }
}

void DrawContext::ApplyVertexStreams() {
    for (GLuint i = 0; i < VertexStreams; ++i) {
        // `size` holds the stride here, so a new format with another stride binds the stream again
        // even if buffer and offset are the same.
        streams_[i].size = format_.strides[i];
        if (streams_[i] == boundStreams_[i])
            continue;
        boundStreams_[i] = streams_[i];
        glVertexArrayVertexBuffer(vertexArray_, i, streams_[i].buffer, streams_[i].offset,
                                  static_cast<GLsizei>(streams_[i].size));
    }
}

// Visits only the blocks that the current program has. A fresh copy usually lies elsewhere in the
// ring, so its offset differs and the binding is renewed.
void DrawContext::ApplyConstants() {
    for (const Program::Block& block : program_->GetBlocks()) {
        const BufferRange range = FindConstants(block);
        BufferRange& bound = boundConstants_[block.binding];
        if (range == bound)
            continue;
        bound = range;
        glBindBufferRange(GL_UNIFORM_BUFFER, block.binding, range.buffer, range.offset, range.size);
    }
}

// Picks the source of a block: a buffer that is large enough, else a ring copy of the caller's
// memory, else zeros. A buffer smaller than the block isn't used at all: 128 bytes for a block of
// 256 give zeros, as its serial is 0.
DrawContext::BufferRange DrawContext::FindConstants(const Program::Block& block) {
    const Constants& wanted = constants_[block.binding];
    if (wanted.buffer != 0 && wanted.size >= block.size)
        return {wanted.buffer, 0, block.size};
    if (wanted.serial == 0)
        return {zeroBuffer_, 0, block.size};
    Copy& copy = copies_[block.binding];
    // The same serial may still need a new copy: if one program's block took 64 bytes and the next
    // one's takes 256 at the same binding, the old range is too short. The minimum keeps the read
    // inside the caller's memory: 48 bytes given for a block of 64 read 48.
    if (copy.serial != wanted.serial || copy.range.size < block.size || !ring_.IsAlive(copy.range))
        copy = {wanted.serial, ring_.Write(wanted.data, std::min(wanted.size, block.size), block.size)};
    return {ring_.GetName(), copy.range.offset, block.size};
}

// Texture units are numbered by the position in the program's list, so its sampler uniforms have
// to be set to the same numbers. The list may have no more than `Slots` entries, the size of
// `units_`.
void DrawContext::ApplyTextures() {
    GLuint number = 0;
    for (const Program::Texture& input : program_->GetTextures()) {
        Unit& unit = units_[number];
        const uint32_t texture = FindTexture(input);
        if (texture != unit.texture) {
            glBindTextureUnit(number, texture);
            unit.texture = texture;
        }
        // A sampler number outside the slots selects the nearest filter, which integer textures
        // can be read with.
        const uint32_t sampler = input.sampler < Slots ? samplers_[input.sampler] : nearestSampler_;
        if (sampler != unit.sampler) {
            glBindSampler(number, sampler);
            unit.sampler = sampler;
        }
        ++number;
    }
}

uint32_t DrawContext::FindTexture(const Program::Texture& input) {
    const Readable& wanted = textures_[static_cast<size_t>(input.stage)][input.slot];
    // A texture of the wrong kind, such as a cube where the shader declares a 2D sampler, is
    // treated like a missing one.
    if (wanted.name == 0 || wanted.target != GetTarget(input.type))
        return GetZeroTexture(input.type);
    // Reading a texture while drawing into it gives undefined results. Name 0 was handled above,
    // so it can't match an empty entry of `attached_`.
    if (std::ranges::find(attached_, wanted.name) == attached_.end())
        return wanted.name;
    report_("a texture is read by the pass that draws into it");
    return GetZeroTexture(input.type);
}

/// A texture that nobody bound reads alpha 1; what a program doesn't get has to be zero. It is uploaded, as
/// the buffer is.
uint32_t DrawContext::GetZeroTexture(uint32_t type) {
    // Keyed by sampler type and not by target, since the float and unsigned samplers of one target
    // need different formats. It is a reference into the map, so glCreateTextures below fills the
    // cache directly.
    uint32_t& name = zeroTextures_[type];
    if (name != 0)
        return name;
    const GLenum target = GetTarget(type);
    const GLenum format = IsUnsigned(type) ? GL_R32UI : GL_RGBA8;
    const GLenum transfer = IsUnsigned(type) ? GL_RED_INTEGER : GL_RGBA;
    const GLenum number = IsUnsigned(type) ? GL_UNSIGNED_INT : GL_UNSIGNED_BYTE;
    // Six texels of four bytes each, enough for the largest upload below: one texel for each face
    // of a cube.
    const std::array<uint32_t, 6> zeros{};
    glCreateTextures(target, 1, &name);
    switch (target) {
    case GL_TEXTURE_BUFFER:
        // 16 bytes make four texels, as both formats take four bytes.
        glTextureBufferRange(name, format, zeroBuffer_, 0, 16);
        break;
    case GL_TEXTURE_2D_MULTISAMPLE: // takes no texels
        glTextureStorage2DMultisample(name, 1, format, 1, 1, GL_TRUE);
        glClearTexImage(name, 0, transfer, number, nullptr);
        break;
    case GL_TEXTURE_2D:
        glTextureStorage2D(name, 1, format, 1, 1);
        glTextureSubImage2D(name, 0, 0, 0, 1, 1, transfer, number, zeros.data());
        break;
    case GL_TEXTURE_CUBE_MAP:
        glTextureStorage2D(name, 1, format, 1, 1);
        // Calls that take the texture by name address the faces of a cube as layers 0 to 5, hence
        // the 3D upload to 2D storage.
        glTextureSubImage3D(name, 0, 0, 0, 0, 1, 1, 6, transfer, number, zeros.data());
        break;
    default: {
        // The layers of a cube array are counted in faces and must be a multiple of six.
        const GLsizei layers = target == GL_TEXTURE_CUBE_MAP_ARRAY ? 6 : 1;
        glTextureStorage3D(name, 1, format, 1, 1, layers);
        glTextureSubImage3D(name, 0, 0, 0, 0, 1, 1, layers, transfer, number, zeros.data());
    }
    }
    return name;
}

// Bindings and wishes outlive the pass. Only the textures that mustn't be read and the permission
// to draw are replaced.
void DrawContext::BeginPass(std::array<uint32_t, ColorTargets + 1> attached, bool canDraw) {
    attached_ = attached;
    canDraw_ = canDraw;
}

// Opens everything that would hold back a clear. The result becomes the current state, so a later
// SetState restores what differs, while a draw without one would run with this state.
void DrawContext::PrepareClear(const Scissor& part) {
    PipelineState open = state_;
    open.scissor = part;
    open.depthTest = DepthTest::None;
    open.depthWrite = true;
    // Turned on although clears don't depend on the test: ApplyStencil sends the write mask only
    // while the stencil is enabled.
    open.stencilEnabled = true;
    open.stencil = {};
    SetState(open);
}

// Has to be told of each deleted object, since the library may hand its name out again. A
// remembered name would then make the new object look bound already, and Draw would skip the call
// it needs. A buffer's view counts as a texture here.
void DrawContext::Forget(ObjectKind kind, uint32_t name) {
    if (kind == ObjectKind::Texture) {
        for (auto& stage : textures_) {
            for (Readable& readable : stage)
                readable = readable.name == name ? Readable{} : readable;
        }
        // Deleting a texture or a sampler resets the units of the current context that use it to
        // 0, and the record follows.
        for (Unit& unit : units_)
            unit.texture = unit.texture == name ? 0 : unit.texture;
    }
    if (kind == ObjectKind::Sampler) {
        for (uint32_t& sampler : samplers_)
            sampler = sampler == name ? 0 : sampler;
        for (Unit& unit : units_)
            unit.sampler = unit.sampler == name ? 0 : unit.sampler;
    }
    if (kind == ObjectKind::Shader) {
        std::erase_if(programs_, [name](const auto& program) {
            return program.first.first == name || program.first.second == name;
        });
        // The program has just been erased from the map, so the pointer would dangle.
        if (stages_.first == name || stages_.second == name)
            program_ = nullptr;
    }
    if (kind != ObjectKind::Buffer)
        return;
    for (GLuint i = 0; i < VertexStreams; ++i) {
        if (streams_[i].buffer == name)
            streams_[i] = {};
        if (boundStreams_[i].buffer != name)
            continue;
        // Detaches the buffer from the vertex array, so that the library agrees with the empty
        // record written next.
        glVertexArrayVertexBuffer(vertexArray_, i, 0, 0, 0);
        boundStreams_[i] = {};
    }
    if (boundIndices_ == name)
        SetIndexBuffer(nullptr, indexFormat_);
    for (Constants& constants : constants_)
        constants = constants.buffer == name ? Constants{} : constants;
    // Emptied so that the next draw with this block binds a range again, even if a new buffer gets
    // the same name, offset and size.
    for (BufferRange& range : boundConstants_)
        range = range.buffer == name ? BufferRange{} : range;
}

} // namespace Platform::Gx
