// The device only notes what it is told; OpenGL hears of it when something is drawn.
#include <array>

#include "platform/d3d8/resources.h"
#include "platform/windows/painting.h"

namespace platform {
namespace d3d8 {
namespace {

constexpr const char* vertex_shader = R"(#version 330
layout(location = 0) in vec2 place;
layout(location = 1) in vec4 diffuse;
layout(location = 2) in vec2 texel;
uniform vec2 target_size;
out vec4 colour;
out vec2 source;
void main() {
    gl_Position = vec4((place + 0.5) / target_size * 2.0 - 1.0, 0.0, 1.0);
    colour = diffuse;
    source = texel;
})";

// By D3DTEXTUREOP.
constexpr const char* fragment_shaders[] = {
    "#version 330\nin vec4 colour; out vec4 pixel; void main() { pixel = colour; }",
    "#version 330\nin vec4 colour; in vec2 source; uniform sampler2D picture; out vec4 pixel;"
    "void main() { pixel = colour * texture(picture, source); }"};

// By D3DBLEND.
constexpr GLenum blend_factors[] = {
    GL_ZERO, GL_ONE, GL_SRC_ALPHA, GL_ONE_MINUS_SRC_ALPHA, GL_DST_ALPHA, GL_ONE_MINUS_DST_ALPHA};
static_assert(std::size(blend_factors) == D3DBLEND_COUNT);

GLuint MakeProgram(const char* fragment_shader) {
    const GLuint program = glCreateProgram();
    for (const auto& [kind, text] :
         {std::pair<GLenum, const char*>(GL_VERTEX_SHADER, vertex_shader),
          {GL_FRAGMENT_SHADER, fragment_shader}}) {
        const GLuint shader = glCreateShader(kind);
        glShaderSource(shader, 1, &text, nullptr);
        glCompileShader(shader);
        glAttachShader(program, shader);
        glDeleteShader(shader);
    }
    glLinkProgram(program);
    return program;
}

// What it makes for itself goes with the context.
class GlDevice final : public IDirect3DDevice8 {
public:
    GlDevice(std::shared_ptr<GlContext> gl, std::shared_ptr<D3DADAPTER> adapter)
        : gl_(std::move(gl)), adapter_(std::move(adapter)) {
        const std::lock_guard current(*gl_);
        GLuint frames[2], vertex_array;
        glGenFramebuffers(2, frames);
        glBindFramebuffer(GL_DRAW_FRAMEBUFFER, frames[0]);
        glBindFramebuffer(GL_READ_FRAMEBUFFER, frames[1]);
        glGenVertexArrays(1, &vertex_array);
        glBindVertexArray(vertex_array);
        glGenBuffers(1, &callers_vertices_);
        std::ranges::transform(fragment_shaders, programs_.begin(), MakeProgram);
        glEnable(GL_SCISSOR_TEST);
        glDisable(GL_DITHER);
    }

    D3DRESULT TestCooperativeLevel() override {
        lost_ |= adapter_->taken_away;
        return adapter_->taken_away ? D3DERR_DEVICELOST : lost_ ? D3DERR_DEVICENOTRESET : D3D_OK;
    }

    D3DRESULT Reset(const D3DPRESENT_PARAMETERS& parameters) override {
        if (adapter_->taken_away)
            return D3DERR_DEVICELOST;
        const std::lock_guard current(*gl_);
        lost_ = true;
        SetRenderTarget(nullptr, nullptr);
        now_ = {};
        back_buffer_.reset();
        if (gl_->unmanaged_resources > 0)
            return D3DERR_INVALIDCALL;
        parameters_ = parameters;
        const D3DRESULT result = CreateRenderTarget(parameters.back_buffer, back_buffer_);
        SetRenderTarget(back_buffer_, nullptr);
        lost_ = result != D3D_OK;
        return result;
    }

    D3DRESULT Present(const Rect& source, const Rect& destination) override {
        if (TestCooperativeLevel() != D3D_OK)
            return D3DERR_DEVICELOST;
        const WindowContext window =
            parameters_.whole_window ? GetWindowDC(parameters_.window) : GetDC(parameters_.window);
        if (!window)
            return D3DERR_INVALIDCALL;
        static_cast<GlSurface&>(*back_buffer_).Read(source, presented_);
        const int density = GetDensity();
        window->StretchDIBits({destination.left / density, destination.top / density,
                               destination.right / density, destination.bottom / density},
                              MakeRect({}, source.size()), {source.width(), -source.height()},
                              presented_.data());
        return D3D_OK;
    }

    size_t GetAvailableTextureMem() override {
        return adapter_->texture_memory - std::min(adapter_->texture_memory, gl_->texture_bytes);
    }

    D3DSurface GetBackBuffer() override { return back_buffer_; }

    // Plain textures always fit: the driver keeps elsewhere what it has no room for.
    D3DRESULT CreateTexture(Size size, D3DUSAGE usage, D3DTexture& made) override {
        const D3DCAPS8& caps = adapter_->caps;
        if (size.width < 1 || size.height < 1 || size.width > caps.MaxTextureWidth ||
            size.height > caps.MaxTextureHeight)
            return D3DERR_INVALIDCALL;
        if (usage != D3DUSAGE_TEXTURE &&
            gl_->target_bytes + GlSurface::BytesOf(size) > adapter_->texture_memory)
            return D3DERR_OUTOFVIDEOMEMORY;
        const std::lock_guard current(*gl_);
        made = std::make_shared<GlSurface>(gl_, size, usage);
        if (glGetError() == GL_OUT_OF_MEMORY)
            made.reset();
        return made ? D3D_OK : D3DERR_OUTOFVIDEOMEMORY;
    }
    D3DRESULT CreateRenderTarget(Size size, D3DSurface& made) override {
        return CreateTexture(size, D3DUSAGE_RENDERTARGET, made);
    }
    D3DRESULT CreateDepthStencilSurface(Size size, D3DFORMAT, D3DSurface& made) override {
        return CreateTexture(size, D3DUSAGE_DEPTHSTENCIL, made);
    }
    D3DRESULT CreateVertexBuffer(size_t bytes, D3DBuffer& made) override {
        made = std::make_shared<GlBuffer>(gl_, bytes);
        return D3D_OK;
    }
    D3DRESULT CreateIndexBuffer(size_t bytes, D3DBuffer& made) override {
        return CreateVertexBuffer(bytes, made);
    }

    void CopyRects(const D3DSurface& from, const D3DSurface& to) override {
        const std::lock_guard current(*gl_);
        glFramebufferTexture2D(GL_READ_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                               GlSurface::NameOf(from), 0);
        glBindTexture(GL_TEXTURE_2D, GlSurface::NameOf(to));
        glCopyTexSubImage2D(GL_TEXTURE_2D, 0, 0, 0, 0, 0, from->GetDesc().width,
                            from->GetDesc().height);
    }

    void SetRenderTarget(const D3DSurface& target, const D3DSurface& depth_stencil) override {
        const std::lock_guard current(*gl_);
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_COLOR_ATTACHMENT0, GL_TEXTURE_2D,
                               GlSurface::NameOf(target), 0);
        glFramebufferTexture2D(GL_DRAW_FRAMEBUFFER, GL_DEPTH_STENCIL_ATTACHMENT, GL_TEXTURE_2D,
                               GlSurface::NameOf(depth_stencil), 0);
        now_.target = target;
        now_.depth_stencil = depth_stencil;
        now_.viewport = MakeRect({}, target ? target->GetDesc() : Size());
    }
    Rect GetViewport() override { return now_.viewport; }
    void SetViewport(const Rect& viewport) override { now_.viewport = viewport; }
    void SetRenderState(D3DRENDERSTATETYPE state, uint32_t value) override {
        now_.states[state] = value;
    }
    void SetTexture(const D3DTexture& texture) override { now_.texture = texture; }
    void SetTextureStageState(D3DTEXTUREOP operation) override { now_.operation = operation; }
    void SetVertexShader(uint32_t vertex_format) override { now_.vertex_format = vertex_format; }
    void SetStreamSource(const D3DBuffer& vertices, size_t stride) override {
        now_.vertices = vertices;
        now_.stride = stride;
    }
    void SetIndices(const D3DBuffer& indices) override { now_.indices = indices; }
    D3DRESULT ValidateDevice() override { return now_.target ? D3D_OK : D3DERR_INVALIDCALL; }

    // To give up the context makes the driver draw, so it is held for the whole scene.
    void BeginScene() override {
        if (!scene_)
            scene_ = std::unique_lock(*gl_);
    }
    D3DRESULT EndScene() override {
        if (!scene_)
            return D3DERR_INVALIDCALL;
        const bool exhausted = glGetError() == GL_OUT_OF_MEMORY;
        scene_.unlock();
        return exhausted ? D3DERR_OUTOFVIDEOMEMORY : D3D_OK;
    }

    void Clear(D3DCLEAR what) override {
        const std::lock_guard current(*gl_);
        ApplyViewport();
        glClear(what == D3DCLEAR_TARGET ? GL_COLOR_BUFFER_BIT : GL_STENCIL_BUFFER_BIT);
    }

    void DrawPrimitiveUP(D3DPRIMITIVETYPE type, size_t triangles, const void* vertices,
                         size_t stride) override {
        const std::lock_guard current(*gl_);
        const size_t count = type == D3DPT_TRIANGLEFAN ? triangles + 2 : triangles * 3;
        glBindBuffer(GL_ARRAY_BUFFER, callers_vertices_);
        glBufferData(GL_ARRAY_BUFFER, static_cast<GLsizeiptr>(count * stride), vertices,
                     GL_STREAM_DRAW);
        if (Apply(stride))
            glDrawArrays(type == D3DPT_TRIANGLEFAN ? GL_TRIANGLE_FAN : GL_TRIANGLES, 0,
                         static_cast<GLsizei>(count));
    }

    void DrawIndexedPrimitive(size_t triangles) override {
        const std::lock_guard current(*gl_);
        glBindBuffer(GL_ARRAY_BUFFER, GlBuffer::NameOf(now_.vertices));
        glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, GlBuffer::NameOf(now_.indices));
        if (now_.vertices && now_.indices && Apply(now_.stride))
            glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(triangles * 3), GL_UNSIGNED_SHORT,
                           nullptr);
    }

private:
    void ApplyViewport() const {
        const Rect& viewport = now_.viewport;
        glScissor(viewport.left, viewport.top, std::max(viewport.width(), 0),
                  std::max(viewport.height(), 0));
    }

    // False when nothing can be drawn.
    bool Apply(size_t stride) {
        if (!now_.target || TestCooperativeLevel() != D3D_OK)
            return false;
        const Size size = now_.target->GetDesc();
        const GLuint program = programs_[now_.operation];
        glUseProgram(program);
        glUniform2f(glGetUniformLocation(program, "target_size"), static_cast<float>(size.width),
                    static_cast<float>(size.height));
        glViewport(0, 0, size.width, size.height);
        ApplyViewport();
        glBindTexture(GL_TEXTURE_2D, GlSurface::NameOf(now_.texture));
        ApplyStates();
        ApplyVertexFormat(static_cast<GLsizei>(stride));
        return true;
    }

    void ApplyStates() const {
        const auto& states = now_.states;
        (states[D3DRS_ALPHABLENDENABLE] ? glEnable : glDisable)(GL_BLEND);
        glBlendFunc(blend_factors[states[D3DRS_SRCBLEND]], blend_factors[states[D3DRS_DESTBLEND]]);
        (states[D3DRS_STENCILENABLE] ? glEnable : glDisable)(GL_STENCIL_TEST);
        glStencilFunc(states[D3DRS_STENCILFUNC] == D3DCMP_ALWAYS ? GL_ALWAYS : GL_LEQUAL,
                      static_cast<GLint>(states[D3DRS_STENCILREF]), ~0u);
        glStencilOp(GL_KEEP, GL_KEEP,
                    states[D3DRS_STENCILPASS] == D3DSTENCILOP_INCR ? GL_INCR : GL_KEEP);
    }

    void ApplyVertexFormat(GLsizei stride) const {
        size_t offset = 0;
        const auto member = [&](GLuint index, uint32_t flag, GLint shape, GLenum type,
                                size_t bytes) {
            if (!(now_.vertex_format & flag))
                return glDisableVertexAttribArray(index);
            glEnableVertexAttribArray(index);
            glVertexAttribPointer(index, shape, type, type != GL_FLOAT, stride,
                                  reinterpret_cast<void*>(offset));
            offset += bytes;
        };
        member(0, D3DFVF_XYZRHW, 2, GL_FLOAT, 4 * sizeof(float));
        member(1, D3DFVF_DIFFUSE, GL_BGRA, GL_UNSIGNED_BYTE, sizeof(uint32_t));
        offset += now_.vertex_format & D3DFVF_SPECULAR ? sizeof(uint32_t) : 0;
        member(2, D3DFVF_TEX1, 2, GL_FLOAT, 2 * sizeof(float));
    }

    // What a reset forgets.
    struct State {
        D3DSurface target, depth_stencil;
        Rect viewport;
        std::array<uint32_t, D3DRS_COUNT> states = {};
        D3DTexture texture;
        D3DTEXTUREOP operation = D3DTOP_SELECTARG1;
        uint32_t vertex_format = 0;
        D3DBuffer vertices, indices;
        size_t stride = 0;
    };

    const std::shared_ptr<GlContext> gl_;
    const std::shared_ptr<D3DADAPTER> adapter_;
    std::unique_lock<GlContext> scene_;
    std::array<GLuint, 2> programs_;
    GLuint callers_vertices_ = 0;
    D3DPRESENT_PARAMETERS parameters_;
    D3DSurface back_buffer_;
    std::vector<uint32_t> presented_;
    State now_;
    bool lost_ = false;
};

class GlDirect3D final : public IDirect3D8 {
public:
    explicit GlDirect3D(std::shared_ptr<GlContext> gl) : unused_(std::move(gl)) {
        const std::lock_guard current(*unused_);
        glGetIntegerv(GL_MAX_TEXTURE_SIZE, &adapter->caps.MaxTextureWidth);
        adapter->caps.MaxTextureHeight = adapter->caps.MaxTextureWidth;
    }

    D3DRESULT CreateDevice(const D3DPRESENT_PARAMETERS& parameters,
                           std::unique_ptr<IDirect3DDevice8>& made) override {
        std::shared_ptr<GlContext> gl = unused_ ? std::move(unused_) : GlContext::Create();
        if (!gl)
            return D3DERR_NOTAVAILABLE;
        made = std::make_unique<GlDevice>(std::move(gl), adapter);
        const D3DRESULT result = made->Reset(parameters);
        if (result != D3D_OK)
            made.reset();
        return result;
    }

private:
    std::shared_ptr<GlContext> unused_; // It has told the limits, and goes to the first device.
};

} // namespace
} // namespace d3d8

IDirect3D8* Direct3DCreate8(unsigned version) {
    auto gl = version == D3D_SDK_VERSION ? d3d8::GlContext::Create() : nullptr;
    return gl ? new d3d8::GlDirect3D(std::move(gl)) : nullptr;
}

} // namespace platform
