// What a person types and formats in the editor is what the page shows.
#include "platform/controls/rich_edit.h"

#include "albumist/gob/typeset/typeset.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

using FromTheEditor = WindowTest;

TEST_F(FromTheEditor, NothingIsLost) {
    RegisterRichEdit();
    const WindowHandle edit = CreateWindow({.class_name = "RichEdit20A",
                                            .style = WS_POPUP | WS_VISIBLE | ES_MULTILINE,
                                            .width = 300,
                                            .height = 200});
    const auto type = [&](const char* face, int points, uint32_t effects, const char* text) {
        const CharFormat format = {.mask = CFM_ALL,
                                   .effects = effects,
                                   .height = 20 * points,
                                   .character_set = 204,
                                   .face = face};
        SendMessage(edit, EM_SETCHARFORMAT, SCF_SELECTION, AsLParam(&format));
        SendMessage(edit, EM_REPLACESEL, 0, AsLParam(text));
    };
    type("Arial", 10, CFE_BOLD, "Grüße; {1}\\");
    type("Courier New", 14, CFE_ITALIC | CFE_UNDERLINE, " Жλ\n");
    type("Mine; all {mine}", 8, 0, "9 right");
    const ParaFormat right = {.mask = PFM_ALIGNMENT, .alignment = PFA_RIGHT};
    SendMessage(edit, EM_SETPARAFORMAT, 0, AsLParam(&right));
    std::string rtf;
    EditStream stream = {.callback = [&](char* bytes, size_t size, size_t&) {
        rtf.append(bytes, size);
        return 0u;
    }};
    SendMessage(edit, EM_STREAMOUT, SF_RTF, AsLParam(&stream));

    const typeset::Setting setting = Typeset_TypesetRTF(rtf, 90).value();
    std::vector<std::tuple<std::u32string, std::string, int, bool, bool>> runs;
    for (const typeset::Run& run : setting.runs)
        runs.emplace_back(run.codes, run.requested_face, run.half_points, run.bold, run.italic);
    EXPECT_EQ(runs, (decltype(runs){{U"Grüße; {1}\\", "Arial", 20, true, false},
                                    {U" Жλ", "Courier New", 28, false, true},
                                    {U"9 right", "Mine; all {mine}", 16, false, false}}));
    EXPECT_EQ(setting.rules.size(), 1u);
    EXPECT_EQ(setting.runs.front().x, 0);
    EXPECT_NEAR(setting.runs.back().x_end, 90, 1e-9);
}

} // namespace
} // namespace platform
