// What a person types and formats in the editor is what the page shows.
#include "platform/controls/rich_edit.h"

#include "albumist/gob/typeset/typeset.h"
#include "platform/base/text.h"
#include "platform/controls/rtf.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

using FromTheEditor = WindowTest;

// Each run with its size in half points, "b" and "i", and a bar after each line.
std::string OnThePage(std::string_view rtf) {
    std::string all;
    const typeset::Setting setting = Typeset_TypesetRTF(rtf, 500).value();
    for (const typeset::Run& run : setting.runs) {
        for (const char32_t code : run.codes)
            AppendCharacter(all, code);
        all += '[' + std::to_string(run.half_points) + (run.bold ? "b" : "") +
               (run.italic ? "i" : "") + (run.ends_line ? "]|" : "]");
    }
    return all;
}

TEST(RichTexts, OfOtherProgramsReadTheSameInEditorAndPage) {
    struct Case {
        std::string_view rtf;
        std::string_view words;
        std::string_view runs;
    };
    const Case cases[] = {
        // A word processor.
        {R"({\rtf1\adeflang1025\ansi\ansicpg1252\uc1\adeff0\deff0{\fonttbl
{\f0\fbidi \froman\fcharset0\fprq2{\*\panose 02020603050405020304}Times New Roman;}
{\f37\fbidi \fswiss\fcharset0\fprq2{\*\panose 020f0502020204030204}Calibri;}}
{\colortbl;\red0\green0\blue0;}{\stylesheet{\ql \li0 \f37\fs22 \snext0 Normal;}}
{\info{\title A trip}{\author Ann}}{\header \pard page \par}
\pard\plain \ltrpar\ql \li0\ri0\sa160\sl259\slmult1\widctlpar \f37\fs22
{\rtlch\fcs1 \af0 \ltrch\fcs0 \insrsid1 Don\rquote t say \ldblquote never\rdblquote  }
{\b \endash  ever\emdash }{H}{\sub 2}{O\nosupersub !}{\v hidden}{\par}})",
         "Don’t say “never” – ever—H2O!", "Don’t say “never” [22]– ever—[22b]H[22]2[14]O![22]|"},
        // A simple editor.
        {R"({\rtf1\ansi\ansicpg1252\deff0\nouicompat\deflang1033{\fonttbl{\f0\fnil\fcharset0 Arial;}}
{\*\generator Editor 10.0}\viewkind4\uc1
\pard\sa200\sl276\slmult1\f0\fs22\lang9 It\rquote s 5\'b0 \ul out\ulnone side.\line Brr\u8230?\par
\pard\qr\i now\i0\par
})",
         "It’s 5° outside.\nBrr…\nnow", "It’s 5° [22]out[22]side.[22]|Brr…[22]|now[22i]|"},
        // An office suite.
        {R"({\rtf1\ansi\deff3\adeflang1025
{\fonttbl{\f0\froman\fprq2\fcharset0 Times New Roman;}{\f3\froman\fprq2\fcharset0 Courier New{\*\falt Courier};}}
{\stylesheet{\s0\snext0\widctlpar\fs24 Default;}}\formshade\paperh16838
\pard\plain \s0\qc\widctlpar\hyphpar0\ltrpar\cf0\f3\fs24{\rtlch \ltrch\loch
Na\u239\'efve\~caf\u233\'e9}{\super\rtlch\ltrch\loch 2}
\par })",
         "Naïve\u00A0café2", "Naïve\u00A0café[24]2[16]|"},
        // A phone's mail program.
        {R"({\rtf1\ansi\ansicpg1252
{\fonttbl\f0\fswiss\fcharset0 Helvetica;\f1\fswiss\fcharset0 Helvetica-Bold;}
{\colortbl;\red255\green255\blue255;}
\pard\tx560\tx1120\pardirnatural\partightenfactor0

\f0\fs28 \cf0 We\'92re here\
\f1\b \bullet  Home\uc0\u8230 })",
         "We’re here\n• Home…", "We’re here[28]|• Home…[28b]|"},
    };
    for (const auto& [rtf, words, runs] : cases) {
        const RichText in_editor = ReadRtf(rtf).value();
        EXPECT_EQ(in_editor.text(), words);
        EXPECT_EQ(OnThePage(rtf), runs);
        EXPECT_EQ(OnThePage(WriteRtf(in_editor)), runs);
    }
}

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
