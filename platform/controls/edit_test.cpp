#include "platform/controls/controls_test.h"
#include "platform/controls/text_steps.h"

namespace platform {
namespace {

using testing::ElementsAre;

std::pair<int, int> SelectionOf(WindowHandle edit) {
    uint32_t start = 0;
    uint32_t end = 0;
    SendMessage(edit, EM_GETSEL, reinterpret_cast<WParam>(&start), AsLParam(&end));
    return {static_cast<int>(start), static_cast<int>(end)};
}

TEST_F(Controls, EditsTellOfEveryChangeAtOnce) {
    const WindowHandle edit = Add("Edit", {0, 0, 100, 20});
    SetWindowText(edit, "one");
    EXPECT_THAT(TakeCommands(), ElementsAre(EN_UPDATE, EN_CHANGE));
    SetFocus(edit);
    Type("x");
    EXPECT_THAT(TakeCommands(), ElementsAre(EN_SETFOCUS, EN_UPDATE, EN_CHANGE));
    SetFocus(form);
    EXPECT_THAT(TakeCommands(), ElementsAre(EN_KILLFOCUS));
}

TEST_F(Controls, EditingALine) {
    struct Case {
        const char* what;
        std::function<void()> act;
        const char* text;
        std::pair<int, int> selection;
    };
    const WindowHandle edit = Add("Edit", {0, 0, 100, 20});
    const Case cases[] = {
        {"replace all", [&] { Chord({VK_CONTROL}, 'A'), Type("ä b"); }, "ä b", {4, 4}},
        {"a letter is one step",
         [&] {
             Keys({VK_HOME, VK_RIGHT, VK_BACK});
         },
         " two words",
         {0, 0}},
        {"words",
         [&] {
             Chord({VK_CONTROL, VK_SHIFT}, VK_LEFT);
         },
         "ö two words",
         {7, 12}},
        {"cut and paste",
         [&] {
             Chord({VK_CONTROL, VK_SHIFT}, VK_LEFT), Chord({VK_CONTROL}, 'X');
             Keys({VK_HOME}), Chord({VK_CONTROL}, 'V');
         },
         "wordsö two ",
         {5, 5}},
        {"undo typing in one go",
         [&] { Type("abc"), Keys({VK_BACK}), Chord({VK_CONTROL}, 'Z'); },
         "ö two words",
         {12, 12}},
        {"undo twice",
         [&] { Type("abc"), Chord({VK_CONTROL}, 'Z'), Chord({VK_CONTROL}, 'Z'); },
         "ö two words",
         {12, 12}},
        {"redo",
         [&] {
             Type("abc"), Chord({VK_CONTROL}, 'Z'), Chord({VK_CONTROL, VK_SHIFT}, 'Z');
         },
         "ö two wordsabc",
         {15, 15}},
        {"a paste of several lines",
         [&] {
             SetClipboard({{{CF_TEXT, "1\r\n2\n"}}}), Chord({VK_CONTROL}, 'V');
         },
         "ö two words1 2",
         {15, 15}},
        {"a third press takes the line",
         [&] {
             const Point place = PointOf(SendMessage(edit, EM_POSFROMCHAR, 4)) + Point{101, 106};
             host.AdvanceClock(1000);
             host.DoubleClick(place), host.Click(place);
             host.RunUntilIdle();
         },
         "ö two words",
         {0, 12}},
    };
    for (const Case& one : cases) {
        SetWindowText(edit, "ö two words");
        SetFocus(edit);
        SendMessage(edit, EM_SETSEL, 12, 12);
        one.act();
        EXPECT_EQ(GetWindowText(edit), one.text) << one.what;
        EXPECT_EQ(SelectionOf(edit), one.selection) << one.what;
    }
}

TEST_F(Controls, ALimitHoldsForTypingOnly) {
    const WindowHandle edit = Add("Edit", {0, 0, 100, 20});
    SendMessage(edit, EM_LIMITTEXT, 3);
    SetFocus(edit);
    Type("äöüß");
    EXPECT_EQ(GetWindowText(edit), "äöü");
    SendMessage(edit, EM_SETSEL, 0, -1);
    Type("100");
    EXPECT_EQ(GetWindowText(edit), "100");
    SendMessage(edit, EM_SETREADONLY, 1);
    SendMessage(edit, EM_SETSEL, 0, -1);
    Type("5");
    EXPECT_EQ(GetWindowText(edit), "100");
    SetWindowText(edit, "longer");
    EXPECT_EQ(GetWindowText(edit), "longer");
}

TEST_F(Controls, PlacesInALineFollowItsScrolling) {
    const WindowHandle edit = Add("Edit", {0, 0, 60, 20}, 0, "wide enough to scroll, surely");
    const auto x_of = [&](WParam place) {
        return PointOf(SendMessage(edit, EM_POSFROMCHAR, place)).x;
    };
    const int first = x_of(0);
    const int width = x_of(1) - first;
    SetFocus(edit);
    Keys({VK_END});
    EXPECT_LT(x_of(0), 0);
    EXPECT_EQ(x_of(1) - x_of(0), width);
    EXPECT_EQ(SendMessage(edit, EM_POSFROMCHAR, 29), -1);
    Keys({VK_HOME});
    EXPECT_EQ(x_of(0), first);
}

TEST_F(Controls, AnEditFollowsTheCursorOfAnInputMethod) {
    const WindowHandle edit = Add("Edit", {0, 0, 60, 20}, 0, "ab");
    SetFocus(edit);
    const std::string word(30, 'n');
    host_event::Composing(word, word.size());
    host.RunUntilIdle();
    EXPECT_TRUE(host.caret().visible);
    EXPECT_GT(host.caret().place.left, 40);
    host_event::Composing("", 0);
    host_event::Text("x");
    host.RunUntilIdle();
    EXPECT_EQ(GetWindowText(edit), "xab");
}

TEST(TextSteps, StopAtWholeLettersAndWords) {
    const std::string_view text = "e\u0301a 한국 日本!";
    EXPECT_EQ(NextStop(text, 0), 3u); // With its accent.
    EXPECT_EQ(PreviousStop(text, 3), 0u);
    std::vector<size_t> words;
    for (size_t at = 0; at < text.size(); at = NextWord(text, at))
        words.push_back(at);
    std::vector<size_t> back;
    for (size_t at = text.size(); at > 0;)
        back.insert(back.begin(), at = PreviousWord(text, at));
    EXPECT_THAT(words, ElementsAre(0, 5, 12, 18));
    EXPECT_EQ(words, back);
    EXPECT_EQ(WordAt("one  two", 8), std::pair(size_t{5}, size_t{8}));
    EXPECT_EQ(WordAt("at 35.00, or", 4), std::pair(size_t{3}, size_t{8}));
    EXPECT_EQ(WordAt("at 35.00, or", 6), std::pair(size_t{3}, size_t{8}));
    EXPECT_EQ(CharacterStart("aä", 2), 1u);
}

} // namespace
} // namespace platform
