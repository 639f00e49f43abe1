#include "albumist/shell/panel/text_page.h"

#include "albumist/document/album_doc.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/lustra_effect.h"
#include "albumist/language/panel.h"
#include "albumist/shell/panel/control_bar_frame.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/views/album_view.h"

using namespace platform;

namespace {

constexpr uintptr_t commit_timer = 100;
constexpr unsigned commit_delay = 500; // Milliseconds.

// Page numbers have these, too.
constexpr unsigned letter_controls[] = {
    IDC_FONT_LABEL,      IDC_FONT_MODE,         IDC_EFFECT_MODE, IDC_FONT,
    IDC_TEXT_SIZE_LABEL, IDC_TEXT_SIZE,         IDC_BOLD,        IDC_ITALIC,
    IDC_UNDERLINE,       IDC_TEXT_COLOUR_LABEL, IDC_TEXT_COLOUR, IDC_MORE_TEXT_COLOURS};
constexpr unsigned alignment_controls[] = {IDC_ALIGNMENT_LABEL, IDC_ALIGN_LEFT, IDC_ALIGN_CENTRE,
                                           IDC_ALIGN_RIGHT};

bool IsPageNumber(const ici::Root& text) {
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

// ---- From the album to the editor

void AB_TextEditDialog::SetSelectionList(ScriptObjects parents, ScriptObjects texts) {
    if (commit_pending_ && AreSameObjects(parents, parents_) && AreSameObjects(texts, texts_))
        return; // The person is typing, and the album is about to follow.
    CommitPendingText();
    parents_ = std::move(parents);
    texts_ = std::move(texts);
    AB_AlbumDoc* album = GetShownAlbum();
    if (!album)
        return;
    const VQK_RedrawLock lock(*this);
    if (texts_.empty()) {
        ResetFormat();
        if (!parents_.empty())
            ApplyThemeColour(*album);
    } else if (const ici::Root* own_text = FirstOwnText()) {
        LoadText(*album, *own_text);
    } else {
        LoadText(*album, texts_.front());
        if (!parents_.empty())
            editor_.Clear();
    }
    EnableControls();
}

const ici::Root* AB_TextEditDialog::FirstOwnText() const {
    const auto found = std::ranges::find_if_not(texts_, IsPageNumber);
    return found == texts_.end() ? nullptr : &*found;
}

void AB_TextEditDialog::EnableControls() {
    const bool any = !parents_.empty() || !texts_.empty();
    const bool has_words = !parents_.empty() || FirstOwnText();
    for (unsigned id : letter_controls)
        EnableControl(Item(id), any);
    for (unsigned id : alignment_controls)
        EnableControl(Item(id), has_words);
    for (unsigned id = IDC_BLACK_TEXT; id <= IDC_RED_TEXT; id++)
        EnableControl(Item(id), any && !IsEffectMode());
    ShowControl(Item(IDC_TEXT_FIRST_ICON), !any);
    ShowControl(Item(IDC_TEXT_FIRST), !any);
    if (!has_words && GetFocus() == editor_.window())
        SetFocus(*frame().GetAlbumView());
    ShowControl(editor_, has_words);
}

void AB_TextEditDialog::LoadIntoEditor(const AlbumTextInfo& text) {
    if (text.rtf != editor_.StreamOutRtf()) {
        editor_.StreamInRtf(text.rtf);
        if (text.is_empty)
            editor_.Clear();
    }
    // The text's colour is kept beside its rich text, since frames and themes change it.
    if (!IsSameInAlbum(editor_.GetCharFormat().colour, text.colour))
        ApplyColour(text.colour);
}

void AB_TextEditDialog::LoadText(AB_AlbumDoc& album, const ici::Value& text) {
    const AlbumTextInfo info = album.TextGetTextInfo(text);
    LoadIntoEditor(info);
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
    SelectScriptObjects(*frame().GetAlbumView(), WriteText());
    if (had_focus)
        BeginEdit();
}

// Words that wait were typed for all selected texts, and take the new look with them.
void AB_TextEditDialog::ChangeLook(const std::function<void()>& change_editor, Effect effect) {
    const VQK_RedrawLock lock(*this);
    BeginEdit();
    AB_AlbumDoc* album = GetShownAlbum();
    if (album && texts_.size() > 1 && !commit_pending_)
        return ChangeEachText(*album, change_editor, effect);
    change_editor();
    CommitText();
}

// Each text passes through the editor in turn, and all are one undo step. The one that is in it
// goes first, since some of its paragraphs may be selected.
void AB_TextEditDialog::ChangeEachText(AB_AlbumDoc& album,
                                       const std::function<void()>& change_editor, Effect effect) {
    ScriptObjects texts = texts_;
    std::erase_if(texts, [&](const ici::Root& text) { return !IsInAlbum(text, album); });
    std::ranges::stable_partition(texts, std::not_fn(IsPageNumber));
    for (const ici::Root& text : texts) {
        const AlbumTextInfo before = album.TextGetTextInfo(text);
        LoadIntoEditor(before);
        change_editor();
        AlbumTextEdit edit = ReadEdit();
        if (effect == Effect::kept)
            edit.effect = before.effect;
        album.TextSetText(text, edit);
    }
    album.Checkpoint();
    SetSelectionList(parents_, texts_);
}

AlbumTextEdit AB_TextEditDialog::ReadEdit() const {
    const CharFormat format = editor_.GetCharFormat();
    const uint32_t effects = format.effects & format.mask;
    AlbumTextEdit edit;
    edit.rtf = editor_.StreamOutRtf();
    edit.text = GetWindowText(editor_);
    edit.colour = format.colour;
    edit.was_resized = true;
    edit.user_colour = true;
    edit.family = FamilyName(format.pitch_and_family);
    edit.charset = format.character_set;
    edit.face = format.face;
    edit.point_size = static_cast<double>(format.height) / AB_SizeComboHelper::twips_per_point;
    edit.bold = effects & CFE_BOLD;
    edit.italic = effects & CFE_ITALIC;
    edit.underline = effects & CFE_UNDERLINE;
    if (IsEffectMode())
        edit.effect = L4A_MakeLustraFileStruct(fonts_.GetEffectPath());
    return edit;
}

// One undo step. Answers the texts that it had to make.
ScriptObjects AB_TextEditDialog::WriteText() {
    commit_pending_ = false;
    KillTimer(window(), commit_timer);
    AB_AlbumDoc* album = GetShownAlbum();
    const AlbumTextEdit edit = ReadEdit();
    if (!album || (edit.text.empty() && !FirstOwnText()))
        return {};
    const bool creates = texts_.empty();
    ScriptObjects written = creates ? CreateTexts(*album) : texts_;
    std::erase_if(written, [&](const ici::Root& text) { return !IsInAlbum(text, *album); });
    for (const ici::Root& text : written)
        album->TextSetText(text, edit);
    if (!written.empty())
        album->Checkpoint();
    return creates ? written : ScriptObjects();
}

ScriptObjects AB_TextEditDialog::CreateTexts(AB_AlbumDoc& album) {
    const ici::Root target = std::exchange(target_, {});
    ScriptObjects created;
    for (const ici::Root& parent : ScriptObjects(parents_)) {
        const UT_Point place =
            ici::same(parent, target) ? target_place_ : UT_Point{no_position, no_position};
        if (IsInAlbum(parent, album))
            created.push_back(album.CreateTextObject(parent, place.x, place.y));
    }
    return created;
}
