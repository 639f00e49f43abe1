// An effect file is read, generated round a hollow star, and written again.
#include <cstdlib>

#include "albumist/LustraEffects/Lfx/geometry/stock_shapes.h"
#include "albumist/LustraEffects/Lfx/lfx.h"

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    LFX_Library::Instance()->Initialise();
    LFX_Errors().Clear();
    std::vector<std::string> lines(1);
    for (const uint8_t byte : std::span(data, size)) {
        lines.back() += static_cast<char>(byte);
        if (byte == '\n')
            lines.emplace_back();
    }
    LFX_EffectDocument document;
    document.EnsureLayerSet();
    if (!document.ReadStream(lines))
        return 0;
    const auto outline = RC_Make<LFX_Outline>();
    outline->SetHollow(true);
    outline->SetStockType(LFX_StockShapes::five_pointed_star);
    outline->SetKind(LFX_Outline::stock);
    document.SetOutline(outline);

    LFX_RenderJob job;
    job.document = &document;
    LFX_GenerateLayers(job, [](int, std::string_view) { return true; });
    const std::string text = document.GetLayerScript(LFX_all_layers)->text;
    for (const char* no_number : {"inf,", "inf)", "nan,", "nan)"})
        if (text.find(no_number) != text.npos && text.find("image(") == text.npos)
            std::abort();
    document.FileText();
    return 0;
}
