// Owns an OpenGL object by its name, and deletes it at its own end. Internal to the window.
#pragma once

#include <epoxy/gl.h>

#include <utility>

namespace engine {

template <class Kind>
class GlObject {
public:
    GlObject() { Kind::Make(&name_); }
    GlObject(GlObject&& other) noexcept : name_(std::exchange(other.name_, 0)) {}
    GlObject& operator=(GlObject&& other) noexcept {
        std::swap(name_, other.name_);
        return *this;
    }
    ~GlObject() {
        if (name_ != 0) Kind::Drop(&name_);
    }

    GLuint Name() const { return name_; }

private:
    GLuint name_ = 0;
};

struct GlBufferKind {
    static void Make(GLuint* name) { glGenBuffers(1, name); }
    static void Drop(GLuint* name) { glDeleteBuffers(1, name); }
};
struct GlVertexArrayKind {
    static void Make(GLuint* name) { glGenVertexArrays(1, name); }
    static void Drop(GLuint* name) { glDeleteVertexArrays(1, name); }
};
struct GlTextureKind {
    static void Make(GLuint* name) { glGenTextures(1, name); }
    static void Drop(GLuint* name) { glDeleteTextures(1, name); }
};
struct GlSamplerKind {
    static void Make(GLuint* name) { glGenSamplers(1, name); }
    static void Drop(GLuint* name) { glDeleteSamplers(1, name); }
};
struct GlFramebufferKind {
    static void Make(GLuint* name) { glGenFramebuffers(1, name); }
    static void Drop(GLuint* name) { glDeleteFramebuffers(1, name); }
};
struct GlRenderbufferKind {
    static void Make(GLuint* name) { glGenRenderbuffers(1, name); }
    static void Drop(GLuint* name) { glDeleteRenderbuffers(1, name); }
};

using GlBuffer = GlObject<GlBufferKind>;
using GlVertexArray = GlObject<GlVertexArrayKind>;  // says where the corners of triangles lie in buffers
using GlTexture = GlObject<GlTextureKind>;
using GlSampler = GlObject<GlSamplerKind>;
using GlFramebuffer = GlObject<GlFramebufferKind>;    // the textures and surfaces that are drawn onto
using GlRenderbuffer = GlObject<GlRenderbufferKind>;  // can be drawn onto, but materials can't show it

}  // namespace engine
