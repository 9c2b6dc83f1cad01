/*
 * Framebuffer objects are made on first use and kept in a map under their full set of attachments.
 * Get looks a key up and calls Make for a new one, which attaches the textures and asks the device
 * whether the result is complete. Forget must be called when a texture goes, since OpenGL may give
 * its name to a new one, and an old entry would then match it.
 */
#include "Platform/Gx/Framebuffers.h"

#include "Platform/Gx/OpenGl.h"

namespace Platform::Gx {

Framebuffers::~Framebuffers() {
    for (const auto& [key, name] : framebuffers_)
        glDeleteFramebuffers(1, &name);
}

uint32_t Framebuffers::Get(const Key& key) {
    const auto [entry, isNew] = framebuffers_.try_emplace(key, 0);
    // A refused combination stays in the map as 0, so it is not tried again. Deleting the name 0
    // later does nothing.
    if (isNew)
        entry->second = Make(key);
    return entry->second;
}

uint32_t Framebuffers::Make(const Key& key) {
    GLuint name = 0;
    glCreateFramebuffers(1, &name);
    std::array<GLenum, ColorTargets> draws{};
    for (uint32_t i = 0; i < ColorTargets; ++i) {
        if (key.colors[i].texture == 0)
            continue;
        // Target i keeps its place even when others are empty: with colours 0 and 2 the list
        // starts with attachment 0, GL_NONE, attachment 2, and shader output 2 still reaches
        // colour 2.
        draws[i] = GL_COLOR_ATTACHMENT0 + i;
        Attach(name, draws[i], key.colors[i]);
    }
    if (key.depth.texture != 0)
        Attach(name, key.depthHasStencil ? GL_DEPTH_STENCIL_ATTACHMENT : GL_DEPTH_ATTACHMENT, key.depth);
    glNamedFramebufferDrawBuffers(name, ColorTargets, draws.data());
    if (glCheckNamedFramebufferStatus(name, GL_DRAW_FRAMEBUFFER) == GL_FRAMEBUFFER_COMPLETE)
        return name;
    glDeleteFramebuffers(1, &name);
    return 0;
}

void Framebuffers::Attach(uint32_t framebuffer, uint32_t point, const Attachment& attachment) {
    const auto level = static_cast<GLint>(attachment.level);
    // The call for single layers rejects plain 2D textures, so these come this way as well.
    if (attachment.layer == AllLayers)
        glNamedFramebufferTexture(framebuffer, point, attachment.texture, level);
    else
        glNamedFramebufferTextureLayer(framebuffer, point, attachment.texture, level, attachment.layer);
}

void Framebuffers::Forget(uint32_t texture) {
    const auto holds = [texture](const Key& key) {
        return key.depth.texture == texture ||
               std::ranges::any_of(key.colors,
                                   [texture](const Attachment& color) { return color.texture == texture; });
    };
    for (auto entry = framebuffers_.begin(); entry != framebuffers_.end();) {
        if (!holds(entry->first)) {
            ++entry;
            continue;
        }
        glDeleteFramebuffers(1, &entry->second);
        entry = framebuffers_.erase(entry);
    }
}

} // namespace Platform::Gx
