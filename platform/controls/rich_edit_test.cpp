#include "platform/controls/controls_test.h"
#include "platform/controls/rtf.h"
#include "platform/controls/theme.h"

namespace platform {
namespace {

using testing::ElementsAre;

constexpr std::string_view head =
    "{\\rtf1\\ansi\\ansicpg65001\\deff0{\\fonttbl{\\f0\\fswiss\\fcharset0\\fprq2 Arial;}}";

TEST(Rtf, WritesWhatTheTypesetterReads) {
    RichText text;
    text.Insert(0, "Grüße; {a}\tb\nrechts", TextFormat());
    text.Change(0, 3, [](TextFormat& one) { one.bold = true; });
    text.Change(4, 6, [](TextFormat& one) {
        one.colour = RGB(1, 2, 3);
        one.automatic_colour = false;
    });
    text.ChangeParagraphs(text.size(), text.size(),
                          [](ParagraphFormat& one) { one.alignment = ParagraphFormat::right; });
    EXPECT_EQ(WriteRtf(text), std::string(head) + "{\\colortbl ;\\red1\\green2\\blue3;}"
                                                  "\\pard\\ql\\plain\\f0\\fs24\\b Gr\\'c3"
                                                  "\\plain\\f0\\fs24 \\'bc"
                                                  "\\plain\\f0\\fs24\\cf1 \\'c3\\'9f"
                                                  "\\plain\\f0\\fs24 e\\'3b \\'7ba\\'7d\\tab b"
                                                  "\\par\\pard\\qr rechts}");
}

// The program compares what it reads with what it wrote to see whether a text has changed.
TEST(Rtf, ReadsItsOwnTextIntoTheSameBytes) {
    RichText text;
    text.Insert(0, "ä one\n\n\ttwo; \\ {three}\n", TextFormat());
    text.Change(3, 9, [](TextFormat& one) {
        one.face = "Größe; {x}";
        one.character_set = 128;
        one.pitch_and_family = 0x12;
        one.size = 25;
        one.italic = one.underline = one.strike_through = true;
        one.script = TextFormat::raised;
        one.tracking = -5;
    });
    text.ChangeParagraphs(8, 12, [](ParagraphFormat& one) {
        one.alignment = ParagraphFormat::centre;
        one.tabs = {{283}, {300, TabStop::bar}, {400, TabStop::right}, {567}};
        one.line_spacing = 20;
    });
    TextFormat mark;
    mark.bold = true;
    for (const RichText& one : {text, RichText(), RichText(mark), text.Part(3, 12)}) {
        const std::string rtf = WriteRtf(one);
        const auto read = ReadRtf(rtf);
        ASSERT_TRUE(read);
        EXPECT_EQ(*read, one) << rtf;
        EXPECT_EQ(WriteRtf(*read), rtf);
    }
}

TEST(Rtf, TakesWhatWordProcessorsWrite) {
    struct Case {
        const char* rtf;
        const char* text;
    };
    const Case cases[] = {
        {"{\\rtf1\\ansi\\deff0 Hi\\par }", "Hi"},
        {"{\\rtf1\\ansi a\\par\\pard b\\par\\pard}", "a\nb\n"},
        {"{\\rtf1\\ansi\\ansicpg1252 M\\'fcnchen \\'80}", "München €"},
        {"{\\rtf1\\ansi\\ansicpg1251{\\fonttbl{\\f0\\fcharset204 A;}}\\f0 \\'cf\\'f0}", "Пр"},
        {"{\\rtf1\\uc1 \\u1055?\\u-10179?\\u-8704?\\uc2\\u8364\\'80\\'80!}", "П😀€!"},
        {"{\\rtf1{\\info{\\author Me}}{\\stylesheet{\\s1 Heading;}}{\\*\\unknown x{y}}t}", "t"},
        {"{\\rtf1{\\field{\\*\\fldinst HYPERLINK \"x\"}{\\fldrslt link}}{\\v hidden}}", "link"},
        {"{\\rtf1 a{\\pict\\bin3 }}}}b}", "ab"},
        {"{\\rtf1 a\\emdash b\\~c\\line d", "a—b\u00A0c\nd"}, // Never closed.
        {"{\\rtf1 x\\'", "x"},
        {"{\\rtf1 x}}}} behind", "x"},
        {"{\\rtf1", ""},
    };
    for (const Case& one : cases) {
        const auto read = ReadRtf(one.rtf);
        ASSERT_TRUE(read) << one.rtf;
        EXPECT_EQ(read->text(), one.text) << one.rtf;
        EXPECT_EQ(ReadRtf(WriteRtf(*read)), read) << one.rtf;
    }
    EXPECT_FALSE(ReadRtf("no rich text"));
    EXPECT_TRUE(ReadRtf("{\\rtf1" + std::string(100000, '{')));
}

class RichEdits : public Controls {
protected:
    RichEdits() {
        edit = Add("RichEdit20A", {0, 0, 200, 100},
                   WS_VSCROLL | ES_MULTILINE | ES_NOHIDESEL | ES_WANTRETURN);
        SetFocus(edit);
        TakeCommands();
    }
    std::string Rtf() {
        std::string rtf;
        EditStream stream = {.callback = [&](char* bytes, size_t size, size_t&) {
            rtf.append(bytes, size);
            return 0u;
        }};
        SendMessage(edit, EM_STREAMOUT, SF_RTF, AsLParam(&stream));
        return rtf;
    }
    void Load(std::string_view rtf) {
        EditStream stream = {.callback = [rtf](char* bytes, size_t size, size_t& done) mutable {
            done = rtf.copy(bytes, size);
            rtf.remove_prefix(done);
            return 0u;
        }};
        SendMessage(edit, EM_STREAMIN, SF_RTF, AsLParam(&stream));
    }
    void Select(int from, int to) {
        const CharRange range = {from, to};
        SendMessage(edit, EM_EXSETSEL, 0, AsLParam(&range));
    }
    CharFormat Format() {
        CharFormat format;
        SendMessage(edit, EM_GETCHARFORMAT, SCF_SELECTION, AsLParam(&format));
        return format;
    }
    void SetFormat(const CharFormat& format) {
        SendMessage(edit, EM_SETCHARFORMAT, SCF_SELECTION, AsLParam(&format));
    }
    WindowHandle edit = 0;
};

TEST_F(RichEdits, FormatsTellWhatIsTheSame) {
    SetWindowText(edit, "one two");
    Select(0, 3);
    SetFormat({.mask = CFM_BOLD | CFM_SIZE, .effects = CFE_BOLD, .height = 246});
    EXPECT_EQ(Format().height, 250); // Half points.
    Select(0, -1);
    const CharFormat format = Format();
    EXPECT_EQ(format.mask & (CFM_BOLD | CFM_SIZE | CFM_ITALIC | CFM_FACE), CFM_ITALIC | CFM_FACE);
    Select(7, 7);
    SetFormat({.mask = CFM_ITALIC, .effects = CFE_ITALIC}); // For the next letters.
    Type("!");
    Select(7, 8);
    EXPECT_EQ(Format().effects & (CFE_ITALIC | CFE_BOLD), CFE_ITALIC);
}

TEST_F(RichEdits, AnEmptyTextKeepsItsFormat) {
    Load("{\\rtf1{\\fonttbl{\\f0\\froman Times;}}\\pard\\qc\\f0\\fs40\\b Title}");
    Select(0, -1);
    SendMessage(edit, WM_CLEAR);
    ParaFormat paragraph;
    SendMessage(edit, EM_GETPARAFORMAT, 0, AsLParam(&paragraph));
    EXPECT_EQ(paragraph.alignment, PFA_CENTER);
    SetFormat({.mask = CFM_COLOR, .colour = RGB(255, 0, 0)});
    Type("x");
    EXPECT_EQ(Format().face, "Times");
    EXPECT_EQ(Format().height, 400);
    EXPECT_EQ(Format().colour, RGB(255, 0, 0));
}

TEST_F(RichEdits, ChangesAreToldOnlyWhenWanted) {
    Type("a");
    EXPECT_THAT(TakeCommands(), ElementsAre());
    EXPECT_EQ(SendMessage(edit, EM_SETEVENTMASK, 0, ENM_CHANGE), 0);
    Type("b");
    SetWindowText(edit, "c");
    EXPECT_THAT(TakeCommands(), ElementsAre(EN_CHANGE, EN_CHANGE));
}

TEST_F(RichEdits, TheLineToComeIsAlignedWithTheWholeText) {
    const auto alignment_at = [&](int place) {
        Select(place, place);
        ParaFormat paragraph;
        SendMessage(edit, EM_GETPARAFORMAT, 0, AsLParam(&paragraph));
        return paragraph.alignment;
    };
    const ParaFormat right = {.mask = PFM_ALIGNMENT, .alignment = PFA_RIGHT};
    SetWindowText(edit, "one\ntwo\n");
    Select(0, 4);
    SendMessage(edit, EM_SETPARAFORMAT, 0, AsLParam(&right));
    EXPECT_EQ(alignment_at(0), PFA_RIGHT);
    EXPECT_EQ(alignment_at(4), PFA_LEFT);
    Select(0, -1);
    SendMessage(edit, EM_SETPARAFORMAT, 0, AsLParam(&right));
    EXPECT_EQ(alignment_at(8), PFA_RIGHT);
}

TEST_F(RichEdits, UndoingManyStepsEndsWithTheFirstText) {
    SetWindowText(edit, "first");
    for (int i = 0; i < 300; i++)
        SendMessage(edit, EM_REPLACESEL, true, AsLParam("x"));
    while (SendMessage(edit, EM_UNDO))
        continue;
    EXPECT_EQ(GetWindowText(edit), "first");
}

TEST_F(RichEdits, EditingText) {
    Type("Hello");
    Keys({VK_RETURN});
    Type("wörld all");
    EXPECT_EQ(GetWindowText(edit), "Hello\nwörld all");
    Chord({VK_CONTROL, VK_SHIFT}, VK_LEFT);
    Chord({VK_CONTROL}, 'X');
    Keys({VK_UP, VK_HOME});
    Chord({VK_CONTROL}, 'V');
    EXPECT_EQ(GetWindowText(edit), "allHello\nwörld ");
    for (int i = 0; i < 2; i++)
        Chord({VK_CONTROL}, 'Z');
    EXPECT_EQ(GetWindowText(edit), "Hello\nwörld all");
    Chord({VK_CONTROL}, 'Z'); // A word at a time.
    EXPECT_EQ(GetWindowText(edit), "Hello\nwörld ");
    Chord({VK_CONTROL}, 'Y');
    EXPECT_EQ(GetWindowText(edit), "Hello\nwörld all");
    SendMessage(edit, EM_EMPTYUNDOBUFFER);
    EXPECT_FALSE(SendMessage(edit, EM_UNDO));
}

TEST_F(RichEdits, PastesWithAndWithoutFormats) {
    Load("{\\rtf1\\fs60\\b big}");
    Chord({VK_CONTROL}, 'A');
    Chord({VK_CONTROL}, 'C');
    EXPECT_EQ(GetClipboardData(CF_TEXT), "big");
    for (const bool plain : {false, true}) {
        Load("{\\rtf1\\fs20 small }");
        Keys({VK_END});
        Chord(plain ? std::vector<uint32_t>{VK_CONTROL, VK_SHIFT}
                    : std::vector<uint32_t>{VK_CONTROL},
              'V');
        EXPECT_EQ(GetWindowText(edit), "small big");
        EXPECT_EQ(Format().height, plain ? 200 : 600);
    }
}

TEST_F(RichEdits, OtherProgramsReadItsLetters) {
    const std::string words = "Für \U0001F600";
    SetWindowText(edit, words);
    Chord({VK_CONTROL}, 'A');
    Chord({VK_CONTROL}, 'C');
    EXPECT_THAT(GetClipboardData(RegisterClipboardFormat("Rich Text Format")).value_or(""),
                testing::HasSubstr("F\\u252?r \\u-10179?\\u-8704?}"));
    Chord({VK_CONTROL}, 'V');
    EXPECT_EQ(GetWindowText(edit), words);
}

TEST_F(RichEdits, PastesTheLinesOfAnyProgram) {
    SetClipboard({{{CF_TEXT, "a\r\nb\rc\vd\u2028e\n\nsoft\u00ADly"}}});
    Chord({VK_CONTROL}, 'V');
    EXPECT_EQ(GetWindowText(edit), "a\nb\nc\nd\ne\n\nsoftly");
}

TEST_F(RichEdits, LinesWrapAndScroll) {
    std::string text;
    for (int i = 0; i < 40; i++)
        text += "word ";
    SetWindowText(edit, text);
    EXPECT_TRUE(GetWindowStyle(edit) & WS_VSCROLL);
    const auto y_of = [&](WParam place) {
        return PointOf(SendMessage(edit, EM_POSFROMCHAR, place)).y;
    };
    const int top = y_of(0);
    EXPECT_GT(y_of(100), top);
    Chord({VK_CONTROL}, VK_END);
    EXPECT_LT(y_of(0), 0);
    const MemoryHost::Caret caret = host.caret();
    EXPECT_TRUE(caret.visible);
    EXPECT_TRUE((Rect{0, 0, 200, 100}).Contains(caret.place.corner()));
    // Formatting everything behind a hidden selection moves nothing.
    const int scrolled = y_of(0);
    SendMessage(edit, EM_HIDESELECTION, 1);
    Select(0, -1);
    SetFormat({.mask = CFM_COLOR, .colour = RGB(0, 0, 255)});
    Select(3, 3);
    SendMessage(edit, EM_HIDESELECTION, 0);
    EXPECT_EQ(y_of(0), scrolled);
    SetWindowText(edit, "short");
    EXPECT_FALSE(GetWindowStyle(edit) & WS_VSCROLL);
}

TEST_F(RichEdits, WhatIsMarkedCanBeReadWithoutTheFocusToo) {
    SetWindowText(edit, "HHH");
    Select(0, 3);
    SetFormat({.mask = CFM_COLOR | CFM_SIZE, .height = 600, .colour = white});
    const auto has_pixel = [&](Colour colour) {
        host.RunUntilIdle();
        for (int x = 6; x < 50; x++)
            if (ColourOf(host.Pixel(form, {x, 25})) == colour)
                return true;
        return false;
    };
    EXPECT_TRUE(has_pixel(GetTheme().accent_text));
    SetFocus(form);
    EXPECT_TRUE(has_pixel(GetTheme().faded_selection));
    EXPECT_TRUE(has_pixel(GetTheme().text));
}

TEST_F(RichEdits, WhatAnInputMethodMakesUpWrapsAndIsKept) {
    SetWindowText(edit, "ab");
    Select(1, 1);
    std::string word;
    for (int i = 0; i < 30; i++)
        word += "かな";
    const int first_line = host.caret().place.top;
    host_event::Composing(word, word.size());
    host.RunUntilIdle();
    EXPECT_EQ(GetWindowText(edit), "ab");
    EXPECT_GT(host.caret().place.top, first_line);
    EXPECT_TRUE(host.caret().visible);

    // A field that is left keeps it.
    SetFocus(Add("Edit", {0, 200, 200, 220}));
    host.RunUntilIdle();
    EXPECT_EQ(GetWindowText(edit), "a" + word + "b");
}

TEST_F(RichEdits, TheMouseSelects) {
    SetWindowText(edit, "one two three");
    const auto screen = [&](WParam place) {
        return PointOf(SendMessage(edit, EM_POSFROMCHAR, place)) + Point{101, 106};
    };
    const auto selected = [&] {
        std::string text;
        SendMessage(edit, EM_GETSELTEXT, 0, AsLParam(&text));
        return text;
    };
    host.Drag(screen(1), screen(6));
    host.RunUntilIdle();
    EXPECT_EQ(selected(), "ne tw");
    SendMessage(edit, EM_SETOPTIONS, 0, ECO_AUTOWORDSELECTION);
    host.AdvanceClock(1000);
    host.Drag(screen(1), screen(6));
    host.RunUntilIdle();
    EXPECT_EQ(selected(), "one two");
    host.AdvanceClock(1000);
    host.DoubleClick(screen(9));
    host.RunUntilIdle();
    EXPECT_EQ(selected(), "three");
    host.Click(screen(9));
    host.RunUntilIdle();
    EXPECT_EQ(selected(), "one two three");
}

} // namespace
} // namespace platform
