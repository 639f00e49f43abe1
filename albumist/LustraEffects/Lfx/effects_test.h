// The fixture of the engine's tests: a document round a square, a red picture, and the thread.
#pragma once

#include "albumist/LustraEffects/Lfx/lfx.h"
#include "platform/base/file.h"
#include "platform/testing/window_test.h"

namespace lfx_test {

using testing::HasSubstr;

inline LFX_EdgeShape Square() {
    LFX_Edge_s edge;
    for (const LFX_Point p : {LFX_Point{10, 10}, {30, 10}, {30, 30}, {10, 30}})
        edge.AppendVertex({p, p, p});
    return LFX_EdgeShape(std::vector{edge});
}

class Effects : public platform::WindowTest {
protected:
    Effects() {
        LFX_Library::Instance()->Initialise();
        LFX_Errors().Clear();
        document.EnsureLayerSet();
        UseShape(Square());
        WritePicture({0xFF0000});
    }
    ~Effects() override { LFX_Library::Instance()->Shutdown(); }

    // A bitmap of one pixel across, from its top down.
    void WritePicture(const std::vector<uint32_t>& colours) {
        const auto rows = static_cast<uint32_t>(colours.size());
        std::vector<uint32_t> words = {54 + 4 * rows, 0, 54, 40, 1, rows, 24 << 16 | 1};
        words.resize(13);
        words.insert(words.end(), colours.rbegin(), colours.rend());
        const std::string bytes(reinterpret_cast<const char*>(words.data()), 4 * words.size());
        std::error_code error;
        platform::WriteFile(picture, "BM" + bytes, error);
    }
    void UseShape(LFX_EdgeShape shape) {
        const auto outline = RC_Make<LFX_Outline>();
        outline->SetSource(LFX_Outline::stock, std::move(shape), "shape");
        outline->SetKind(LFX_Outline::stock);
        document.SetOutline(outline);
    }
    template <class Params>
    Params& Add(std::string_view module, bool in_new_layer = true) {
        LFX_LayerSet& layers = *document.GetLayerSet();
        auto params = LFX_Modules().CreateEffectParameters(LFX_Modules().FindModule(module));
        auto& added = static_cast<Params&>(*params);
        (in_new_layer ? layers.AddLayer() : *layers.GetLayer(layers.current_index()))
            .AddEffectParams(std::move(params));
        return added;
    }
    LFX_ParticleParams& AddParticles() {
        auto& particles = Add<LFX_ParticleParams>("Particle");
        particles.graphics.emplace_back().image.Load(picture);
        return particles;
    }
    std::string Generate(LFX_State expected = LFX_State::done) {
        document.SetLayerText(LFX_all_layers, nullptr);
        thread.QueueGenerate(nullptr, document, LFX_all_layers, note);
        EXPECT_EQ(Wait(), expected) << LFX_Errors().GetMessage();
        return document.GetLayerScript(LFX_all_layers)->text;
    }
    const LFX_Pixels* Render(double side = 100) {
        const LFX_RenderParameters parameters = {
            .area = {{0, 0}, {100, 100}}, .x_resolution = side / 100, .y_resolution = side / 100};
        thread.QueueRender(document, LFX_all_layers, LFX_JobKind::picture, parameters, false, note);
        EXPECT_EQ(Wait(), LFX_State::done) << LFX_Errors().GetMessage();
        const LFX_RenderedImage* image = document.GetLayerPicture(LFX_all_layers);
        return image ? &image->pixels() : nullptr;
    }
    uint32_t ColourAt(int x, int y) {
        const LFX_Pixels* pixels = Render();
        const uint8_t* p = pixels ? &pixels->bytes[y * pixels->row_bytes() + 3 * x] : nullptr;
        return p ? p[2] << 16 | p[1] << 8 | p[0] : 1;
    }
    LFX_State Wait() {
        thread.WaitUntilIdle();
        return states.back();
    }

    const std::string picture = folders.home() + "a \"b\".bmp"; // It has to be escaped.
    LFX_EffectDocument document;
    LFX_RenderThread& thread = LFX_Library::Instance()->GetRenderThread();
    std::vector<LFX_State> states;
    LFX_JobCallback note = [this](LFX_RenderJob&, LFX_State state) {
        states.push_back(state);
        return true;
    };
};

} // namespace lfx_test
