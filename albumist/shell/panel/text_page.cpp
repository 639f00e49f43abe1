#include "albumist/shell/panel/text_page.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/lustra_effect.h"
#include "albumist/gob/typeset/typeset.h"
#include "albumist/language/panel.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/views/album_view.h"
#include "platform/classes/command_ids.h"
#include "platform/controls/rtf.h"

using namespace platform;

namespace {

constexpr uintptr_t commit_timer = 100;
constexpr unsigned commit_delay = 500; // Milliseconds.
constexpr int most_typed_steps = 50;

// Page numbers have these, too.
constexpr unsigned letter_controls[] = {IDC_FONT_LABEL, IDC_FONT_MODE,       IDC_EFFECT_MODE,
                                        IDC_FONT,       IDC_TEXT_SIZE_LABEL, IDC_TEXT_SIZE,
                                        IDC_BOLD,       IDC_ITALIC,          IDC_UNDERLINE};
// An effect has colours of its own.
constexpr unsigned colour_controls[] = {IDC_TEXT_COLOUR_LABEL, IDC_BLACK_TEXT, IDC_WHITE_TEXT,
                                        IDC_BLUE_TEXT,         IDC_RED_TEXT,   IDC_TEXT_COLOUR,
                                        IDC_MORE_TEXT_COLOURS};
constexpr unsigned alignment_controls[] = {IDC_ALIGNMENT_LABEL, IDC_ALIGN_LEFT, IDC_ALIGN_CENTRE,
                                           IDC_ALIGN_RIGHT};

bool IsPageNumber(const ici::Value& text) {
    return ici::same(ICI_Fetch(text, "text_kind"_key), "page_number"_key);
}

// The album keeps colours in another space, and some come back a shade off.
bool IsSameInAlbum(Colour typed, Colour stored) {
    const auto [L, a, b] = UT_RGBToLab(typed);
    return typed == stored || UT_LabToRGB(L, a, b) == stored;
}

// As rich text names it.
std::string FamilyName(int pitch_and_family) {
    constexpr std::string_view names[] = {"nil", "roman", "swiss", "modern", "script", "decor"};
    const auto family = static_cast<size_t>((pitch_and_family & 0xF0) >> 4);
    return std::string(family < std::size(names) ? names[family] : names[0]);
}

// The text as its page shows it. Frames and themes change its colour, which is kept beside it.
RichText ReadAlbumText(const AlbumTextInfo& info) {
    const TextFormat unnamed = typeset::DefaultFormat();
    RichText text = ReadRtf(info.rtf, unnamed).value_or(RichText(unnamed));
    if (info.is_empty) // But for a blank.
        text.Erase(0, text.size());
    if (!IsSameInAlbum(text.FormatAt(0).colour, info.colour))
        text.Change(0, text.size(), [&](TextFormat& format) {
            format.automatic_colour = false;
            format.colour = info.colour;
        });
    return text;
}

// All letters look like the first.
AlbumTextEdit MakeTextEdit(const RichText& text, ici::Root effect, bool is_placeholder) {
    const TextFormat& format = text.FormatAt(0);
    AlbumTextEdit edit;
    edit.rtf = WriteRtf(text);
    edit.text = text.text();
    edit.colour = format.colour;
    edit.was_resized = true;
    edit.user_colour = true;
    edit.family = FamilyName(format.pitch_and_family);
    edit.charset = format.character_set;
    edit.face = format.face;
    edit.point_size = format.size / 2.0;
    edit.bold = format.bold;
    edit.italic = format.italic;
    edit.underline = format.underline;
    edit.effect = std::move(effect);
    edit.is_placeholder = is_placeholder;
    return edit;
}

} // namespace

AB_TextEditDialog::AB_TextEditDialog() : AB_PanelPage(IDD_TEXT_PAGE, Items()) {}

const MessageMap& AB_TextEditDialog::GetMessageMap() const {
    using Page = AB_TextEditDialog;
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_TIMER, &Page::OnTimer>(),
        OnMessage<WM_INPUTLANGCHANGEREQUEST, &Page::OnInputLanguage>(),
        OnControl<&Page::OnEditorChanged>(EN_CHANGE, IDC_TEXT_EDITOR),
        OnControl<&Page::OnFontChange>(CBN_SELCHANGE, IDC_FONT),
        OnControl<&Page::OnSizeChange>(CBN_SELCHANGE, IDC_TEXT_SIZE),
        OnControl<&Page::OnComboCloseUp>(CBN_CLOSEUP, IDC_FONT),
        OnControl<&Page::OnComboCloseUp>(CBN_CLOSEUP, IDC_TEXT_SIZE),
        OnCommand<&Page::OnFontMode>(IDC_FONT_MODE),
        OnCommand<&Page::OnEffectMode>(IDC_EFFECT_MODE),
        OnCommand<&Page::OnAttribute>(IDC_BOLD, IDC_UNDERLINE),
        OnCommand<&Page::OnAlign>(IDC_ALIGN_LEFT, IDC_ALIGN_RIGHT),
        OnUpdateCommand<&Page::OnUpdateAlign>(IDC_ALIGN_LEFT, IDC_ALIGN_RIGHT),
        OnCommand<&Page::OnPresetColour>(IDC_BLACK_TEXT, IDC_RED_TEXT),
        OnCommand<&Page::OnChooseColour>(IDC_MORE_TEXT_COLOURS),
    };
    static const MessageMap map = {entries, &AB_PanelPage::GetMessageMap()};
    return map;
}

void AB_TextEditDialog::OnControlsBuilt() {
    editor_.Init(*this);
    editor_.SubclassDlgItem(IDC_TEXT_EDITOR, window());
    BuildFormatControls();
    EnableControls();
}

// A key such as Ctrl+S is judged by the album with the waiting text in it.
bool AB_TextEditDialog::HandleCommand(WParam wparam, LParam lparam) {
    if (AB_ControlBarFrame::IsProgramCommand(LowWord(wparam)))
        CommitPendingText();
    return AB_PanelPage::HandleCommand(wparam, lparam);
}

// Typing that was taken back to its start ends there. What has happened to the album since the
// typing goes first.
bool AB_TextEditDialog::PreTranslateMessage(Message& message) {
    const bool is_undo_key = message.message == WM_KEYDOWN && message.window == editor_.window() &&
                             (message.wparam == 'Z' || message.wparam == 'Y') &&
                             GetKeyState(VK_CONTROL) < 0 && GetKeyState(VK_MENU) >= 0;
    if (!is_undo_key)
        return AB_PanelPage::PreTranslateMessage(message);
    const bool redoes = message.wparam == 'Y' || GetKeyState(VK_SHIFT) < 0;
    if (AB_AlbumDoc* album = GetShownAlbum(); album && !IsTypingNewest(*album))
        ForgetTyping();
    if (editor_.CanUndo() || editor_.CanRedo())
        redoes ? editor_.Redo() : editor_.Undo();
    else
        frame().SendMessage(WM_COMMAND, redoes ? ID_EDIT_REDO : ID_EDIT_UNDO);
    return true;
}

// ---- From the album to the editor

void AB_TextEditDialog::SetSelectionList(ScriptObjects parents, ScriptObjects texts) {
    if (commit_pending_ && AreSameObjects(parents, parents_) && AreSameObjects(texts, texts_))
        return; // The person is typing, and the album is about to follow.
    CommitPendingText();
    if (!AreSameObjects(texts, texts_))
        ForgetTyping();
    if (!AreSameObjects(parents, parents_))
        target_ = {};
    parents_ = std::move(parents);
    ScriptObjects left = std::exchange(texts_, std::move(texts));
    AB_AlbumDoc* album = GetShownAlbum();
    if (!album)
        return;
    std::erase_if(left, [&](const ici::Root& text) {
        return !IsInAlbum(text, *album) || Contains(texts_, text);
    });
    album->items().RemoveEmptyTexts(left);
    const VQK_RedrawLock lock(*this);
    if (const ici::Root* text = ShownText())
        LoadText(*album, *text);
    else
        ResetFormat();
    if (!editor_.CanUndo() && !editor_.CanRedo())
        typed_step_.reset();
    EnableControls();
}

const ici::Root* AB_TextEditDialog::FirstOwnText() const {
    const auto found = std::ranges::find_if_not(texts_, IsPageNumber);
    return found == texts_.end() ? nullptr : &*found;
}

const ici::Root* AB_TextEditDialog::ShownText() const {
    const ici::Root* own_text = FirstOwnText();
    return own_text || texts_.empty() ? own_text : &texts_.front();
}

void AB_TextEditDialog::EnableControls() {
    const bool any = !parents_.empty() || !texts_.empty();
    const bool has_words = !parents_.empty() || FirstOwnText();
    for (unsigned id : letter_controls)
        EnableControl(Item(id), any);
    for (unsigned id : alignment_controls)
        EnableControl(Item(id), has_words);
    for (unsigned id : colour_controls)
        EnableControl(Item(id), any && !IsEffectMode());
    ShowControl(Item(IDC_TEXT_FIRST_ICON), !any);
    ShowControl(Item(IDC_TEXT_FIRST), !any);
    if (!has_words && GetFocus() == editor_.window())
        SetFocus(*frame().GetAlbumView());
    ShowControl(editor_, has_words);
}

// Of a page number only the look can be shown, for what is typed becomes new texts.
void AB_TextEditDialog::LoadText(AB_AlbumDoc& album, const ici::Value& text) {
    const AlbumTextInfo info = album.items().TextGetTextInfo(text);
    RichText shown = ReadAlbumText(info);
    if (!FirstOwnText())
        shown.Erase(0, shown.size());
    if (shown != editor_.GetRichText())
        editor_.SetRichText(shown);
    editor_.SetPlaceholder(info.is_placeholder);
    SetEffectMode(!info.effect->is_null());
    if (IsEffectMode())
        fonts_.SelectEffectFile(L4A_ReadLustraFile(info.effect));
    ShowFormat();
}

void AB_TextEditDialog::BeginEdit(const ici::Value& parent, UT_Point place) {
    if (IsWindowVisible(editor_))
        SetFocus(editor_);
    if (!parent.is_null()) {
        target_ = ICI_Hold(parent);
        target_place_ = place;
    }
}

// ---- From the editor to the album

void AB_TextEditDialog::OnEditorChanged() {
    ShowFormat(); // The letters that had it may be gone.
    commit_pending_ = true;
    SetTimer(window(), commit_timer, commit_delay);
}

void AB_TextEditDialog::OnTimer() {
    CommitText();
}

void AB_TextEditDialog::CommitPendingText() {
    if (!commit_pending_)
        return;
    // Whoever types on before the selection changes means the new texts.
    if (ScriptObjects created = WriteText(); !created.empty())
        texts_ = std::move(created);
}

void AB_TextEditDialog::CommitText() {
    const bool had_focus = GetFocus() == editor_.window();
    if (const ScriptObjects created = WriteText(); !created.empty()) {
        texts_ = created; // Typing goes on in them, and can still be taken back.
        SelectScriptObjects(*frame().GetAlbumView(), created);
    }
    if (had_focus)
        BeginEdit();
}

// One undo step. What is typed before it is one of its own.
void AB_TextEditDialog::ChangeLook(const LookChange& change,
                                   const std::optional<ici::Root>& effect) {
    const VQK_RedrawLock lock(*this);
    BeginEdit();
    const CharRange selection = editor_.GetSel();
    if (commit_pending_)
        CommitText();
    AB_AlbumDoc* album = GetShownAlbum();
    const ScriptObjects selected = texts_;
    const ScriptObjects texts =
        album ? WithTextsOnPhotos(*frame().GetAlbumView(), selected) : ScriptObjects();
    const ici::Root shown = selected.empty() ? ici::Root() : *ShownText();
    for (const ici::Root& text : texts) {
        if (!IsInAlbum(text, *album))
            continue;
        const AlbumTextInfo info = album->items().TextGetTextInfo(text);
        RichText words = ReadAlbumText(info);
        change(words, ici::same(text, shown) ? selection : CharRange{0, 0});
        AlbumTextEdit edit = MakeTextEdit(words, effect.value_or(info.effect), info.is_placeholder);
        // An older album may have them with other line ends.
        edit.text = ICI_2string(ICI_Fetch(text, "txt"_key));
        SetText(*album, text, edit);
    }
    if (!texts.empty())
        album->Checkpoint();
    if (!selected.empty()) {
        ForgetTyping();
        return SetSelectionList(parents_, selected);
    }
    RichText text = editor_.GetRichText(); // For the next one.
    change(text, selection);
    editor_.SetRichText(text);
    if (!parents_.empty())
        SetSizeOfNewTexts(parents_.front(), text.FormatAt(0).size);
    ShowFormat();
}

void AB_TextEditDialog::SetText(AB_AlbumDoc& album, const ici::Value& text,
                                const AlbumTextEdit& edit) {
    album.items().TextSetText(text, edit);
    // A cover's title is far larger than the words inside.
    if (!IsPageNumber(text) && !ICI_FetchFlag(text, "is_cover_title"_key))
        SetSizeOfNewTexts(ICI_Fetch(text, "_parent"_key), static_cast<int>(2 * edit.point_size));
}

bool AB_TextEditDialog::IsTypingNewest(AB_AlbumDoc& album) const {
    return !typed_step_ || *typed_step_ == album.GetUndoIndex();
}

void AB_TextEditDialog::ForgetTyping() {
    editor_.EmptyUndoBuffer();
    typed_step_.reset();
}

// The album forgets its oldest steps, and a long typing must not push out where it began.
void AB_TextEditDialog::NoteTypedStep(AB_AlbumDoc& album) {
    if (untyped_step_ && album.GetUndoIndex() > *untyped_step_ + most_typed_steps)
        album.DiscardUndosAfterIndex(*untyped_step_);
    typed_step_ = album.GetUndoIndex();
}

void AB_TextEditDialog::TakeTypingBack(AB_AlbumDoc& album) {
    album.DiscardUndosAfterIndex(*untyped_step_);
    if (album.IsUndoAvailableAfterIndex(*untyped_step_))
        album.Undo();
    typed_step_ = untyped_step_;
}

// One undo step. Answers the texts that it had to make.
ScriptObjects AB_TextEditDialog::WriteText() {
    commit_pending_ = false;
    KillTimer(window(), commit_timer);
    AB_AlbumDoc* album = GetShownAlbum();
    const RichText words = editor_.GetRichText();
    const bool creates = !FirstOwnText();
    if (!album || (words.size() == 0 && creates))
        return {};
    const bool is_newest = IsTypingNewest(*album);
    if (!typed_step_)
        untyped_step_ = creates ? std::nullopt : std::optional(album->GetUndoIndex());
    ScriptObjects written = creates ? CreateTexts(*album) : texts_;
    std::erase_if(written, [&](const ici::Root& text) {
        return IsPageNumber(text) || !IsInAlbum(text, *album);
    });
    if (written.empty())
        return {};
    if (editor_.IsTakenBack() && is_newest && untyped_step_) {
        TakeTypingBack(*album);
        return {};
    }
    for (const ici::Root& text : written)
        SetText(
            *album, text,
            MakeTextEdit(words,
                         creates ? GetChosenEffect() : album->items().TextGetTextInfo(text).effect,
                         editor_.ShowsPlaceholder()));
    album->Checkpoint();
    is_newest ? NoteTypedStep(*album) : ForgetTyping();
    return creates ? written : ScriptObjects();
}

ScriptObjects AB_TextEditDialog::CreateTexts(AB_AlbumDoc& album) {
    const ici::Root target = std::exchange(target_, {});
    ScriptObjects created;
    for (const ici::Root& parent : ScriptObjects(parents_)) {
        const UT_Point place =
            ici::same(parent, target) ? target_place_ : UT_Point{no_position, no_position};
        if (IsInAlbum(parent, album))
            created.push_back(album.items().CreateTextObject(parent, place.x, place.y));
    }
    return created;
}
