#include "albumist/shell/panel/text_page.h"

#include "albumist/document/album_items.h"
#include "albumist/document/album_pages.h"
#include "albumist/shell/panel/panel_test.h"
#include "albumist/views/frame_messages.h"

using namespace platform;
using namespace testing;

namespace {

class TextPage : public PanelTest {
protected:
    void SetUp() override {
        Start();
        AddPhotos(8);
        Click(IDC_TEXT_TAB);
    }

    void Type(std::string_view text, int then_wait = 0) {
        SetFocus(Control(IDC_TEXT_EDITOR));
        host.Type(text);
        Settle();
        Wait(then_wait);
    }
    void Wait(int milliseconds) {
        host.AdvanceClock(milliseconds);
        Settle();
    }
    ici::Root AddText(const ici::Root& page, std::string_view words) {
        Select({page});
        Type(words, 500);
        return GetSelectedTexts(view()).at(0);
    }

    static std::string WordsOf(const ici::Value& text) {
        return std::string(ICI_2string(ICI_Fetch(text, "txt"_key)));
    }
    // Without its page number.
    std::vector<std::string> WordsOn(const ici::Root& page) {
        std::vector<std::string> words;
        const ici::Root items = document().pages().PageGetTextAndArt(page);
        for (size_t index = 0; index < items->size(); index++)
            if (!ici::same(ICI_Fetch(items->at(index), "text_kind"_key), "page_number"_key))
                words.push_back(WordsOf(items->at(index)));
        return words;
    }
    CharFormat EditorFormat() {
        CharFormat format;
        SendMessage(Control(IDC_TEXT_EDITOR), EM_GETCHARFORMAT, SCF_SELECTION, AsLParam(&format));
        return format;
    }
};

TEST_F(TextPage, TypingMakesATextOnEachSelectedItemHalfASecondAfterTheLastKey) {
    EXPECT_FALSE(Control(IDC_TEXT_EDITOR));
    EXPECT_FALSE(CanUse(IDC_FONT));
    Scripting().run_text(R"(
        extern places = array();
        static create = ALB_create_text_object;
        static noting_create(album, parent, x, y, kind) {
            push(places, sprintf("%s %g %g", parent.type, x, y));
            return create(album, parent, x, y, kind);
        }
        ALB_create_text_object = noting_create;)");
    const ScriptObjects parents = {Page(1), Page(2), Photos().front()};
    Select(parents);
    const size_t asked = ici::same(GetSelectedParents(view())[0], parents[1]) ? 0 : 1;
    frame().SendMessage(AV_edit_text_message, AV_PackTextPosition({120, 45}),
                        AsLParam(&parents[1].get()));
    EXPECT_EQ(GetFocus(), Control(IDC_TEXT_EDITOR));

    const int steps = document().GetUndoIndex();
    Type("A", 300);
    Type("B", 499);
    EXPECT_EQ(document().GetUndoIndex(), steps);
    Wait(1);
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    const ici::Value places = Scripting().fetch(Scripting().default_scope(), "places");
    ASSERT_EQ(places.size(), 3u);
    EXPECT_EQ(places.at(asked).text(), "page 120 45");
    EXPECT_EQ(places.at(1 - asked).text(), "page -1 -1");
    EXPECT_EQ(places.at(2).text(), "photo -1 -1");

    // The new texts are the selection, and typing goes on in them.
    EXPECT_EQ(view().GetSelectedItems().size(), 3u);
    host.Type("C");
    Settle();
    Wait(500);
    for (const ici::Root& text : GetSelectedTexts(view()))
        EXPECT_EQ(WordsOf(text), "ABC");
}

TEST_F(TextPage, ANewTextGrowsAwayFromTheEdgeOfItsPage) {
    const ici::Root page = Page(1);
    Select({page});
    frame().SendMessage(AV_edit_text_message, AV_PackTextPosition({4, 6}), AsLParam(&page.get()));
    Type("A day");
    Wait(500);
    host.Type(" by the sea");
    Settle();
    Wait(500);
    const ici::Root text = GetSelectedTexts(view()).at(0);
    const UT_Rect place = UT_Matrix::FromScript(document().items().TextArtGetUnitSquareMatrix(text))
                              .GetUnitSquareBounds();
    EXPECT_EQ(WordsOf(text), "A day by the sea");
    EXPECT_GT(place.xmin, -0.01);
    EXPECT_GT(place.ymin, -0.01);
}

TEST_F(TextPage, WaitingTextIsWrittenBeforeTheSelectionChanges) {
    Select({Page(1)});
    Type("Łódź 東京");
    Select({Page(2)});
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("Łódź 東京"));
    EXPECT_TRUE(AreSameObjects(GetSelectedParents(view()), {Page(2)}));

    Type("Second");
    view().ClearSelection(true);
    Wait(1000);
    EXPECT_THAT(WordsOn(Page(2)), ElementsAre("Second"));
    EXPECT_THAT(view().GetSelectedItems(), IsEmpty());
}

TEST_F(TextPage, WaitingTextIsWrittenBeforeACommandButNotIntoWhatHasGone) {
    const ici::Root text = AddText(Page(1), "One");
    Type(" two");
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(TextOf(IDC_TEXT_EDITOR), "One");
    Command(ID_EDIT_REDO);
    EXPECT_EQ(TextOf(IDC_TEXT_EDITOR), "One two");

    // Saving is disabled until the album has the text.
    ASSERT_TRUE(document().DoSave(folders.home() + "typed.alb"));
    Type(" three");
    host.Chord({VK_CONTROL}, 'S');
    Settle();
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("One two three"));
    EXPECT_FALSE(document().IsModified());

    Type(" four");
    document().items().TextArtRemove(text);
    document().Checkpoint();
    const int steps = document().GetUndoIndex();
    Wait(1000);
    EXPECT_THAT(WordsOn(Page(1)), IsEmpty());
    EXPECT_EQ(document().GetUndoIndex(), steps);
}

TEST_F(TextPage, TypingReplacesThePlaceholderOfTheCover) {
    const auto type = [&](std::string_view text) {
        host.Type(text);
        Settle();
        Wait(500);
    };
    const ici::Root title = ICI_Hold(document().pages().PageGetTextAndArt(Page(0))->at(0));
    Select({title});
    Click(IDC_TEXT_EDITOR);
    Wait(1000);
    EXPECT_THAT(WordsOn(Page(0)), ElementsAre("My album"));
    type("Summer");
    EXPECT_THAT(WordsOn(Page(0)), ElementsAre("Summer"));
    Click(IDC_TEXT_EDITOR);
    host.Key(VK_END);
    type("!");
    EXPECT_THAT(WordsOn(Page(0)), ElementsAre("Summer!"));
    Command(ID_EDIT_UNDO);
    Command(ID_EDIT_UNDO);
    EXPECT_THAT(WordsOn(Page(0)), ElementsAre("My album"));
    type("Winter");
    EXPECT_THAT(WordsOn(Page(0)), ElementsAre("Winter"));
}

TEST_F(TextPage, ATitleThatWasTypedIsNoPlaceholderWhateverItSays) {
    const ici::Root title = ICI_Hold(document().pages().PageGetTextAndArt(Page(0))->at(0));
    const auto type_anew = [&](std::string_view text) {
        Select({Page(1)});
        Select({title});
        Type(text, 500);
    };
    // What was typed and taken back leaves it as it was, and so does another look.
    type_anew("S");
    host.Chord({VK_CONTROL}, 'Z');
    Wait(500);
    Click(IDC_BOLD);
    type_anew("My album");
    type_anew("!");
    EXPECT_THAT(WordsOn(Page(0)), ElementsAre("My album!"));

    Command(ID_EDIT_UNDO);
    EXPECT_THAT(WordsOn(Page(0)), ElementsAre("My album"));
    document().OnSaveDocument(folders.home() + "ours.alb");
    document().OnOpenDocument(folders.home() + "ours.alb");
    Settle();
    EXPECT_FALSE(document()
                     .items()
                     .TextGetTextInfo(document().pages().PageGetTextAndArt(Page(0))->at(0))
                     .is_placeholder);
}

TEST_F(TextPage, SelectingChangesNothing) {
    const ici::Root first = AddText(Page(1), "First");
    AddText(Page(2), "Second");
    Select({Page(1)}); // The selection is saved, too.
    const std::string bytes = SavedBytes();
    Select({first});
    EXPECT_EQ(TextOf(IDC_TEXT_EDITOR), "First");
    Command(ID_SELECT_ALL);
    Wait(1000);
    Select({Page(1)});
    EXPECT_EQ(TextOf(IDC_TEXT_EDITOR), "");
    Click(IDC_BOLD);
    Wait(1000);
    EXPECT_EQ(SavedBytes(), bytes);
}

TEST_F(TextPage, EachChangeOfTheLookIsOneStepForTheWholeText) {
    const ici::Root text = AddText(Page(1), "Hello");
    SelectInField(Control(IDC_TEXT_EDITOR), 1, 2);
    const std::pair<std::function<void()>, std::string_view> changes[] = {
        {[&] { Click(IDC_BOLD); }, "\\b"},
        {[&] { Click(IDC_ITALIC); }, "\\i"},
        {[&] { Click(IDC_UNDERLINE); }, "\\ul"},
        {[&] { Click(IDC_ALIGN_RIGHT); }, "\\qr"},
        {[&] { Click(IDC_RED_TEXT); }, "\\red255\\green0\\blue0"},
        {[&] { Choose(IDC_TEXT_SIZE, "36"); }, "\\fs72"},
        {[&] { Choose(IDC_FONT, "Noto Serif"); }, "Noto Serif"},
    };
    for (const auto& [change, in_rtf] : changes) {
        SCOPED_TRACE(in_rtf);
        const std::string bytes = SavedBytes();
        const int steps = document().GetUndoIndex();
        change();
        Wait(1000);
        EXPECT_THAT(document().items().TextGetTextInfo(text).rtf,
                    AllOf(HasSubstr(in_rtf), HasSubstr("Hello")));
        EXPECT_EQ(document().GetUndoIndex(), steps + 1);
        EXPECT_EQ(GetFocus(), Control(IDC_TEXT_EDITOR));
        Command(ID_EDIT_UNDO);
        EXPECT_EQ(SavedBytes(), bytes);
        EXPECT_FALSE(IsChecked(Control(IDC_BOLD)));
        EXPECT_EQ(EditorFormat().height, 480);
    }
}

TEST_F(TextPage, SeveralTextsKeepTheirWordsAndTheRestOfTheirLook) {
    const ici::Root title = AddText(Page(1), "Title");
    Choose(IDC_TEXT_SIZE, "48");
    const ici::Root note = AddText(Page(2), "Note");
    Choose(IDC_TEXT_SIZE, "12");
    Select({title, note});
    const Window editor = Control(IDC_TEXT_EDITOR);
    const std::string shown = GetWindowText(editor);
    const std::pair<std::function<void()>, std::string_view> changes[] = {
        {[&] { Click(IDC_BOLD); }, "\\b"},
        {[&] { Click(IDC_ALIGN_RIGHT); }, "\\qr"},
        {[&] { Click(IDC_RED_TEXT); }, "\\red255\\green0\\blue0"},
        {[&] { Choose(IDC_FONT, "Noto Serif"); }, "Noto Serif"},
        {[&] { SendMessage(editor, WM_INPUTLANGCHANGEREQUEST, 0, 0x0411); }, "MS PGothic"},
    };
    for (const auto& [change, in_rtf] : changes) {
        SCOPED_TRACE(in_rtf);
        const int steps = document().GetUndoIndex();
        change();
        // Nor does a composition that is given up count as typing.
        SendMessage(editor, WM_IME_STARTCOMPOSITION);
        SendMessage(editor, WM_IME_ENDCOMPOSITION);
        Wait(1000);
        EXPECT_THAT(document().items().TextGetTextInfo(title).rtf,
                    AllOf(HasSubstr(in_rtf), HasSubstr("\\fs96"), HasSubstr("Title")));
        EXPECT_THAT(document().items().TextGetTextInfo(note).rtf,
                    AllOf(HasSubstr(in_rtf), HasSubstr("\\fs24"), HasSubstr("Note")));
        EXPECT_EQ(document().GetUndoIndex(), steps + 1);
        EXPECT_EQ(GetWindowText(editor), shown);
    }
}

TEST_F(TextPage, UndoingBelongsToTheTypingOrElseToTheAlbum) {
    const auto press = [&](std::vector<uint32_t> held, uint32_t key) {
        host.Chord(held, key);
        Settle();
        Wait(500);
    };
    const ici::Root first = AddText(Page(1), "Same");
    AddText(Page(2), "Same");
    Select({first});
    SetFocus(Control(IDC_TEXT_EDITOR));
    press({VK_CONTROL}, 'Z');
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("Same"));
    EXPECT_THAT(WordsOn(Page(2)), IsEmpty());
    press({VK_CONTROL, VK_SHIFT}, 'Z');
    EXPECT_THAT(WordsOn(Page(2)), ElementsAre("Same"));

    Type(" as", 500);
    Type(" ever", 500);
    press({VK_CONTROL}, 'Z');
    const std::string shorter = TextOf(IDC_TEXT_EDITOR);
    EXPECT_LT(shorter.size(), 12u);
    for (int i = 0; i < 4; i++) // It ends where the typing began.
        press({VK_CONTROL}, 'Z');
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("Same"));
    EXPECT_THAT(WordsOn(Page(2)), ElementsAre("Same"));
    press({VK_CONTROL, VK_SHIFT}, 'Z');
    press({VK_CONTROL}, 'Y');
    press({VK_CONTROL}, 'Y');
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("Same as ever"));

    // Also in a text that came to be while it was typed.
    AddText(Page(3), "New");
    press({VK_CONTROL}, 'Z');
    EXPECT_THAT(WordsOn(Page(3)), ElementsAre(""));
    press({VK_CONTROL}, 'Y');
    EXPECT_THAT(WordsOn(Page(3)), ElementsAre("New"));
}

TEST_F(TextPage, UndoingGivesSeveralTextsTheirOwnWordsBack) {
    const auto press = [&](uint32_t key) {
        host.Chord({VK_CONTROL}, key);
        Settle();
        Wait(500);
    };
    const ici::Root cover_title = ICI_Hold(document().pages().PageGetTextAndArt(Page(0))->at(0));
    const ici::Root title = AddText(Page(1), "Title");
    Click(IDC_RED_TEXT);
    const ici::Root note = AddText(Page(2), "Note\nin two lines");
    Choose(IDC_TEXT_SIZE, "12");
    const ScriptObjects texts = {title, note, cover_title};
    const auto words = [&] {
        std::vector<std::string> all;
        for (const ici::Root& text : texts)
            all.push_back(WordsOf(text));
        return all;
    };
    Select(texts);
    const std::vector<std::string> own = words();
    const std::string bytes = SavedBytes();

    Type("!", 500);
    Type(" so", 500);
    EXPECT_THAT(words(), Each(words()[0]));
    for (int i = 0; i < 4; i++) {
        press('Z');
        EXPECT_TRUE(i < 2 || words() == own);
    }
    EXPECT_EQ(SavedBytes(), bytes);
    for (int i = 0; i < 4; i++)
        press('Y');
    EXPECT_THAT(words(), Each(HasSubstr("! so")));

    // The album keeps a hundred steps.
    for (int i = 0; i < 110; i++)
        Type(" x", 500);
    for (int i = 0; i < 150; i++) {
        host.Chord({VK_CONTROL}, 'Z');
        Settle();
    }
    Wait(500);
    EXPECT_EQ(SavedBytes(), bytes);
}

TEST_F(TextPage, WhatHasHappenedSinceTheTypingIsUndoneFirst) {
    const auto undo = [&] {
        SetFocus(Control(IDC_TEXT_EDITOR));
        host.Chord({VK_CONTROL}, 'Z');
        Settle();
        Wait(500);
    };
    const ici::Root title = AddText(Page(1), "Title");
    const ici::Root note = AddText(Page(2), "Note");
    const auto place = [&] {
        return UT_Matrix::FromScript(document().items().TextArtGetUnitSquareMatrix(note)).tx;
    };
    Select({title, note});
    Type("!", 500);
    const double before = place();
    document().items().TextArtUserTransform(note, UT_Matrix::Translation(20, 0), true, false,
                                            false);
    document().Checkpoint();
    Type("?", 500);
    undo();
    EXPECT_EQ(WordsOf(note), WordsOf(title));
    EXPECT_THAT(WordsOf(title), EndsWith("!"));
    EXPECT_NEAR(place(), before + 20, 1);
    undo();
    EXPECT_NEAR(place(), before, 0.001);
    undo();
    EXPECT_EQ(WordsOf(title), "Title");
    EXPECT_EQ(WordsOf(note), "Note");
}

TEST_F(TextPage, SelectingAllMeansTheWordsOfASingleTextAndElseTheAlbum) {
    const ici::Root title = AddText(Page(1), "Title");
    const ici::Root note = AddText(Page(2), "Note");
    const auto select_all_and_type = [&](const ScriptObjects& selection) {
        Select(selection);
        SetFocus(view());
        host.Chord({VK_CONTROL}, 'A');
        host.Type("A");
        Settle();
        Wait(500);
    };
    select_all_and_type({note});
    EXPECT_EQ(WordsOf(title), "Title");
    EXPECT_EQ(WordsOf(note), "A");
    select_all_and_type({title, note});
    EXPECT_GT(view().GetSelectedItems().size(), 2u);
    EXPECT_EQ(WordsOf(title), WordsOf(note));

    Select({note});
    Click(IDC_SELECT_ALL_BUTTON);
    EXPECT_GT(view().GetSelectedItems().size(), 2u);
}

TEST_F(TextPage, BackspaceCorrectsTheTextThatWasClickedAndDeleteRemovesIt) {
    const ici::Root title = AddText(Page(1), "Title");
    const ici::Root note = AddText(Page(2), "Note");
    SetFocus(view());
    host.Key(VK_BACK);
    Settle();
    Wait(500);
    EXPECT_THAT(WordsOn(Page(2)), ElementsAre("Not"));
    SetFocus(view());
    host.Key(VK_DELETE);
    Settle();
    EXPECT_THAT(WordsOn(Page(2)), IsEmpty());

    // Home and the arrows belong to its words, too, however many lines these take in the editor.
    const std::string words = "Long way from the north of Norway to the south of Italy";
    for (const uint32_t key : {VK_HOME, VK_LEFT}) {
        const ici::Root text = AddText(Page(2), words);
        SetFocus(view());
        host.Key(key);
        Type("The ", 500);
        EXPECT_EQ(WordsOf(text).find("The "), key == VK_HOME ? 0 : words.size() - 1);
    }

    // Where there is no single text to correct, it removes what is selected as on every other tab.
    const ici::Root other = AddText(Page(3), "Other");
    for (const ScriptObjects& selection : {ScriptObjects{title, other}, {Photos().front()}}) {
        Select(selection);
        SetFocus(view());
        host.Key(VK_BACK);
        Settle();
        for (const ici::Root& item : selection)
            EXPECT_FALSE(IsInAlbum(item, document()));
    }
}

TEST_F(TextPage, TheLineThatIsTypedNextIsAlignedToo) {
    const ici::Root text = AddText(Page(1), "One");
    Click(IDC_ALIGN_CENTRE);
    host.Key(VK_RETURN);
    Settle();
    Click(IDC_ALIGN_LEFT);
    EXPECT_TRUE(IsChecked(Control(IDC_ALIGN_LEFT)));
    Type("Two", 500);
    EXPECT_EQ(WordsOf(text), "One\nTwo");
    EXPECT_THAT(document().items().TextGetTextInfo(text).rtf,
                AllOf(Not(HasSubstr("\\qc")), HasSubstr("\\ql")));
}

TEST_F(TextPage, ALookReachesTheTextsOnPhotosUnlessItIsForTheNextOne) {
    const ici::Root title = AddText(Page(1), "Title");
    const ici::Root photo = Photos().front();
    const ici::Root other_photo = Photos().back();
    const ScriptObjects captions = {AddText(photo, "Here"), AddText(other_photo, "There")};
    const auto has = [&](const ici::Root& text, std::string_view in_rtf) {
        return document().items().TextGetTextInfo(text).rtf.find(in_rtf) != std::string::npos;
    };
    Command(ID_SELECT_ALL);
    const int steps = document().GetUndoIndex();
    Choose(IDC_TEXT_SIZE, "36");
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    EXPECT_TRUE(has(title, "\\fs72") && has(captions[0], "\\fs72") && has(captions[1], "\\fs72"));
    Type("!", 500);
    EXPECT_EQ(WordsOf(title), "Title!");
    EXPECT_EQ(WordsOf(captions[0]), "Here");

    // Two photos without a text of a page among them.
    Select({photo, other_photo});
    Choose(IDC_TEXT_SIZE, "14");
    EXPECT_TRUE(has(title, "\\fs72") && has(captions[0], "\\fs28") && has(captions[1], "\\fs28"));
    EXPECT_EQ(EditorFormat().height, 280);

    Select({photo});
    Choose(IDC_TEXT_SIZE, "20");
    EXPECT_TRUE(has(captions[0], "\\fs28"));
    EXPECT_EQ(EditorFormat().height, 400);

    // What the camera says keeps its look.
    ICI_Assign(captions[0], "text_kind"_key, "exif"_key);
    Command(ID_SELECT_ALL);
    Choose(IDC_TEXT_SIZE, "48");
    EXPECT_TRUE(has(captions[0], "\\fs28") && has(captions[1], "\\fs96"));
}

TEST_F(TextPage, WhatWasEmptiedGoesWhenItIsLeft) {
    const ici::Root kept = AddText(Page(1), "Kept");
    for (const bool by_undo : {true, false}) {
        AddText(Page(2), "New");
        host.Chord({VK_CONTROL}, by_undo ? 'Z' : 'A');
        host.Key(VK_BACK);
        Settle();
        Wait(by_undo ? 500 : 0); // Also when it is still to be written.
        Select({kept});
        EXPECT_THAT(WordsOn(Page(2)), IsEmpty());
        EXPECT_THAT(WordsOn(Page(1)), ElementsAre("Kept"));
        document().Undo(false);
        EXPECT_THAT(WordsOn(Page(2)), ElementsAre("New"));
        document().Redo();
        EXPECT_THAT(WordsOn(Page(2)), IsEmpty());
    }
}

TEST_F(TextPage, TheButtonsShowWhatIsAfterUndoing) {
    const ici::Root title = AddText(Page(1), "Title");
    const ici::Root note = AddText(Page(2), "Note");
    for (const ScriptObjects& texts : {ScriptObjects{note}, ScriptObjects{title, note}}) {
        Select(texts);
        const std::string bytes = SavedBytes();
        Click(IDC_BOLD);
        EXPECT_TRUE(IsChecked(Control(IDC_BOLD)));
        EXPECT_EQ(GetFocus(), Control(IDC_TEXT_EDITOR));
        host.Chord({VK_CONTROL}, 'Z');
        Settle();
        EXPECT_FALSE(IsChecked(Control(IDC_BOLD)));
        EXPECT_EQ(SavedBytes(), bytes);
    }
}

TEST_F(TextPage, TypingChangesNoPageNumber) {
    if (!settings().GetPageNumbering())
        Command(ID_PAGE_NUMBERS);
    const auto numbers = [&] {
        std::string all;
        for (size_t index = 0; index < document().pages().GetPages()->size(); index++) {
            const ici::Root items =
                document().pages().PageGetTextAndArt(Page(static_cast<int>(index)));
            for (size_t at = 0; at < items->size(); at++)
                if (ici::same(ICI_Fetch(items->at(at), "text_kind"_key), "page_number"_key))
                    all += document().items().TextGetTextInfo(items->at(at)).rtf;
        }
        return all;
    };
    AddText(Page(1), "Title");
    Choose(IDC_TEXT_SIZE, "48");
    const std::string before = numbers();
    Command(ID_SELECT_ALL);
    Type("!", 500);
    EXPECT_EQ(numbers(), before);
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("Title!"));
    Command(ID_SELECT_ALL);
    Click(IDC_ITALIC);
    EXPECT_NE(numbers(), before);
}

TEST_F(TextPage, TextsOnPhotosAndOnPagesHaveSizesOfTheirOwn) {
    AddText(Page(1), "Title");
    Choose(IDC_TEXT_SIZE, "48");
    const ici::Root photo = Photos().front();
    AddText(photo, "Caption");
    EXPECT_EQ(Chosen(IDC_TEXT_SIZE), "24");
    Choose(IDC_TEXT_SIZE, "14");
    Select({Page(2)});
    EXPECT_EQ(Chosen(IDC_TEXT_SIZE), "48");
    Select({photo});
    EXPECT_EQ(Chosen(IDC_TEXT_SIZE), "14");

    // What is right for a cover's title is not for the words inside.
    Select({ICI_Hold(document().pages().PageGetTextAndArt(Page(0))->at(0))});
    Choose(IDC_TEXT_SIZE, "72");
    Select({Page(2)});
    EXPECT_EQ(Chosen(IDC_TEXT_SIZE), "48");
}

TEST_F(TextPage, ASentenceKeepsTheSizeThatWasChosen) {
    const std::string_view sentences =
        "On the last day we climbed up to the hut once more. The fog lifted only at the top.";
    for (const ici::Root& parent : {Page(1), Photos().front()}) {
        const ici::Root text = AddText(parent, sentences);
        const UT_Matrix place = UT_Matrix::FromScript(ICI_Fetch(text, "rtf_mx"_key));
        EXPECT_NEAR(place.a, 1, 1e-6);
        EXPECT_TRUE(ICI_Fetch(text, "shrunk_to"_key).is_null());
    }
}

TEST_F(TextPage, AnEffectStaysWithItsTextUntilAFontIsChosen) {
    const auto effect_of = [&](const ici::Root& text) {
        const ici::Root effect = document().items().TextGetTextInfo(text).effect;
        return std::string(effect->is_null() ? "" : ICI_Fetch(effect, "lustra_file"_key).text());
    };
    const ici::Root plain = AddText(Page(1), "Plain");
    const ici::Root golden = AddText(Page(2), "Golden");
    Choose(IDC_TEXT_SIZE, "12");
    Click(IDC_EFFECT_MODE);
    Choose(IDC_FONT, "Gold");
    EXPECT_THAT(effect_of(golden), HasSubstr("Gold"));
    EXPECT_EQ(Chosen(IDC_TEXT_SIZE), "24");
    EXPECT_FALSE(CanUse(IDC_RED_TEXT));
    EXPECT_FALSE(CanUse(IDC_MORE_TEXT_COLOURS));

    Select({plain});
    EXPECT_TRUE(IsChecked(Control(IDC_FONT_MODE)));
    Select({plain, golden});
    Click(IDC_BOLD);
    EXPECT_EQ(effect_of(plain), "");
    Select({golden});
    EXPECT_EQ(Chosen(IDC_FONT), "Gold");

    Click(IDC_FONT_MODE);
    EXPECT_EQ(effect_of(golden), "");
    EXPECT_EQ(Chosen(IDC_FONT), "Arial");
    Command(ID_EDIT_UNDO);
    EXPECT_TRUE(IsChecked(Control(IDC_EFFECT_MODE)));
    EXPECT_EQ(Chosen(IDC_FONT), "Gold");
}

TEST_F(TextPage, ANewPageTakesWordsAtOnceInItsMiddle) {
    SetFocus(Control(IDC_ADD_PAGE_BUTTON)); // As a click of the mouse does.
    Click(IDC_ADD_PAGE_BUTTON);
    host.Type("Summer");
    Settle();
    Wait(500);
    const ici::Root text = GetSelectedTexts(view()).at(0);
    const ici::Value page = ICI_Fetch(text, "_parent"_key);
    const UT_Point middle =
        UT_Matrix::FromScript(document().items().TextArtGetUnitSquareMatrix(text))
            .Transform({0.5, 0.5});
    EXPECT_NEAR(middle.x, ICI_FetchFloat(page, "width"_key) / 2, 5);
    EXPECT_NEAR(middle.y, ICI_FetchFloat(page, "height"_key) / 2, 5);
}

// The words go above the photos, but the page is larger than the window.
TEST_F(TextPage, ANewTextComesIntoSight) {
    Command(ID_VIEW_ONE_COLUMN);
    Select({Page(1)});
    view().ScrollToPage(2);
    view().SendMessage(WM_VSCROLL, SB_PAGEDOWN);
    const int before = view().GetScrollPosition().y;
    Type("Summer");
    EXPECT_EQ(view().GetScrollPosition().y, before);
    Wait(500);
    EXPECT_LT(view().GetScrollPosition().y, before);
    EXPECT_EQ(GetSelectedTexts(view()).size(), 1u);
}

TEST_F(TextPage, NewTextsStartInTheFaceThatWasChosenLast) {
    const ici::Root title = ICI_Hold(document().pages().PageGetTextAndArt(Page(0))->at(0));
    const auto face_after_title = [&] {
        Select({title});
        EXPECT_EQ(EditorFormat().face, "League Spartan"); // The theme's.
        Select({Page(1)});
        return EditorFormat().face;
    };
    EXPECT_EQ(face_after_title(), "Arial");
    Choose(IDC_FONT, "Noto Serif");
    EXPECT_EQ(face_after_title(), "Noto Serif");
}

TEST_F(TextPage, ATextThatIsEmptiedCanBeTypedAnewInItsLook) {
    AddText(Page(1), "Old");
    Choose(IDC_TEXT_SIZE, "36");
    host.Chord({VK_CONTROL}, 'A');
    host.Key(VK_BACK);
    Settle();
    Wait(1000);
    ASSERT_EQ(GetFocus(), Control(IDC_TEXT_EDITOR));
    Type("New", 500);
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("New"));
    EXPECT_EQ(EditorFormat().height, 720);
}

TEST_F(TextPage, WhatIsPastedTakesTheLookOfTheText) {
    AddText(Page(1), "A");
    SetClipboard({{{RegisterClipboardFormat("Rich Text Format"), "{\\rtf1\\b\\fs20 bold}"}}});
    host.Chord({VK_CONTROL}, 'V');
    Settle();
    Wait(500);
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("Abold"));
    EXPECT_EQ(EditorFormat().effects & CFE_BOLD, 0u);
    EXPECT_EQ(EditorFormat().height, 480);
}

TEST_F(TextPage, TheEndOfACompositionStartsTheTimer) {
    Select({Page(1)});
    const Window editor = Control(IDC_TEXT_EDITOR);
    SendMessage(editor, WM_IME_STARTCOMPOSITION);
    SendMessage(editor, WM_CHAR, U'猫');
    Wait(1000);
    EXPECT_THAT(WordsOn(Page(1)), IsEmpty());
    SendMessage(editor, WM_IME_ENDCOMPOSITION);
    Wait(500);
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("猫"));

    SendMessage(editor, WM_INPUTLANGCHANGEREQUEST, 0, 0x0411);
    EXPECT_EQ(EditorFormat().face, "MS PGothic");
    EXPECT_EQ(EditorFormat().character_set, 128);
}

TEST_F(TextPage, WordsTypedOrPastedIntoTheViewGoToTheEditor) {
    SetClipboard({{{CF_TEXT, "Hi"}}});
    for (const int page : {1, 2}) {
        Select({Page(page)});
        SetFocus(view());
        page == 1 ? host.Type("Hi") : host.Chord({VK_CONTROL}, 'V');
        Settle();
        Wait(500);
        EXPECT_THAT(WordsOn(Page(page)), ElementsAre("Hi"));
    }
}

// The focus is still on the layout's button.
TEST_F(TextPage, WordsTypedAfterChoosingALayoutLeaveThePhotosWhereTheyAre) {
    Select({Page(1)});
    Click(IDC_LAYOUTS_BUTTON);
    Click(IDC_LAYOUT_RING);
    const int steps = document().GetUndoIndex();
    host.Type("By the sea");
    Settle();
    Wait(500);
    EXPECT_EQ(document().GetUndoIndex(), steps + 1);
    EXPECT_THAT(WordsOn(Page(1)), ElementsAre("By the sea"));
}

// The layout adds pages and selects them.
TEST_F(TextPage, WordsTypedAfterChoosingALayoutAreForThePageThatWasClicked) {
    Select({Page(1)});
    Click(IDC_LAYOUTS_BUTTON);
    Click(IDC_LAYOUT_ONE);
    ASSERT_GT(view().GetSelectedItems().size(), 1u);
    EXPECT_TRUE(AreSameObjects(GetSelectedParents(view()), {Page(1)}));
    view().SelectAll(true);
    EXPECT_TRUE(Contains(GetSelectedParents(view()), Page(2)));

    // What undoing brings back counts like a page that was clicked.
    Select({Page(3)});
    Command(ID_DELETE_SELECTION);
    Command(ID_EDIT_UNDO);
    view().AddToSelection(view().FindPageItem(Page(5)), true);
    EXPECT_TRUE(AreSameObjects(GetSelectedParents(view()), {Page(5), Page(3)}));
}

TEST_F(TextPage, TheCaretAndTheKeysGoWithTheEditor) {
    AddText(Page(1), "Hello");
    EXPECT_TRUE(host.caret().visible);
    host.Chord({VK_CONTROL, VK_SHIFT}, 'A');
    Settle();
    EXPECT_FALSE(Control(IDC_TEXT_EDITOR));
    EXPECT_FALSE(host.caret().visible);
    EXPECT_EQ(GetFocus(), view().window());
    Click(IDC_PRINT_TAB);
    Select({Page(1)});
    EXPECT_FALSE(host.caret().visible);
}

TEST_F(TextPage, UndoingAChangeOfTextsTakesItsPartInTheNextOneBack) {
    AddText(Page(1), "Day one");
    AddText(Photos().front(), "First");
    const std::string font = Chosen(IDC_FONT);
    view().SelectAll(true);
    Settle();
    Choose(IDC_TEXT_SIZE, "36");
    Choose(IDC_FONT, "Noto Serif");
    const auto look_of_next = [&] {
        Select({Photos().back()});
        const std::pair look(Chosen(IDC_TEXT_SIZE), Chosen(IDC_FONT));
        Select({Page(2)});
        EXPECT_EQ(look, std::pair(Chosen(IDC_TEXT_SIZE), Chosen(IDC_FONT)));
        return look;
    };
    const std::pair chosen(std::string("36"), std::string("Noto Serif"));
    EXPECT_EQ(look_of_next(), chosen);
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(look_of_next(), std::pair(chosen.first, font));
    Command(ID_EDIT_UNDO);
    EXPECT_EQ(look_of_next(), std::pair(std::string("24"), font));
    Command(ID_EDIT_REDO);
    Command(ID_EDIT_REDO);
    EXPECT_EQ(look_of_next(), chosen);
    EXPECT_THAT(SavedBytes(), Not(HasSubstr("new_text")));

    // What is chosen for the next text alone is no step.
    const int steps = document().GetUndoIndex();
    Choose(IDC_TEXT_SIZE, "14");
    Select({Page(1)});
    EXPECT_EQ(Chosen(IDC_TEXT_SIZE), "14");
    EXPECT_EQ(document().GetUndoIndex(), steps);
}

TEST_F(TextPage, PageNumbersHaveALookButNoWords) {
    if (!settings().GetPageNumbering())
        Command(ID_PAGE_NUMBERS);
    view().ClearSelection(true);
    view().SelectAllPageNumbers();
    Settle();
    EXPECT_FALSE(Control(IDC_TEXT_EDITOR));
    EXPECT_FALSE(CanUse(IDC_ALIGN_LEFT));
    Choose(IDC_TEXT_SIZE, "36");
    std::set<std::string> numbers;
    for (const ici::Root& number : GetSelectedTexts(view())) {
        EXPECT_THAT(document().items().TextGetTextInfo(number).rtf, HasSubstr("\\fs72"));
        numbers.insert(WordsOf(number));
    }
    EXPECT_GT(numbers.size(), 1u);
}

TEST(SizeCombo, SpeaksInTwips) {
    const std::pair<std::string_view, int> texts[] = {{" 14\t", 280}, {"14pt", -2},   {"", -1},
                                                      {"-3", 0},      {"10.26", 205}, {"x", -2}};
    for (const auto& [text, twips] : texts)
        EXPECT_EQ(AB_SizeComboHelper::ParseTwips(text), twips) << text;
    const std::pair<int, std::string_view> sizes[] = {
        {205, "10.5"}, {230, "11.5"}, {240, "12"}, {-1, ""}};
    for (const auto& [twips, text] : sizes)
        EXPECT_EQ(AB_SizeComboHelper::FormatTwips(twips), text);
}

} // namespace
