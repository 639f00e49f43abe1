// The controls of the page "Text" that say what a text looks like.
#include "albumist/shell/panel/text_page.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_items.h"
#include "albumist/foundation/colour.h"
#include "albumist/foundation/script_call.h"
#include "albumist/gob/frame_gobs.h"
#include "albumist/gob/lustra_effect.h"
#include "albumist/language/panel.h"
#include "albumist/shell/panel/panel_controls.h"
#include "albumist/toolkit/controls/colour_button.h"
#include "platform/base/locale.h"
#include "platform/classes/colour_dialog.h"

using namespace platform;
using namespace panel;

namespace {

constexpr PanelItem nothing_selected_row[] = {
    {IDC_TEXT_FIRST_ICON, hint_icon, {6, 6, 0, 6}, 0, true},
    {IDC_TEXT_FIRST, label, {6, 6, 6, 6}, 1, true},
};
constexpr PanelItem nothing_selected[] = {Spacer(), Row(nothing_selected_row), Spacer()};
constexpr PanelItem editor_or_hint[] = {
    {IDC_TEXT_EDITOR, own, {6, 6, 6, 3}, 2, true},
    Column(nothing_selected, {}, 1),
};

// The switch stands in the label's place where there are effects to choose.
constexpr PanelItem font_or_effect_row[] = {
    {IDC_FONT_LABEL, label},
    {IDC_FONT_MODE, radio},
    {IDC_EFFECT_MODE, radio},
};
constexpr PanelItem size_and_style_row[] = {
    {IDC_TEXT_SIZE, own, {.right = 3}},
    {IDC_BOLD, Choice(skins::bold_pictures), {.left = 6}},
    {IDC_ITALIC, Choice(skins::italic_pictures), {.left = 6}},
    {IDC_UNDERLINE, Choice(skins::underline_pictures), {.left = 6}},
};
constexpr PanelItem alignment_row[] = {
    {IDC_ALIGN_LEFT, Choice(skins::align_left_pictures)},
    {IDC_ALIGN_CENTRE, Choice(skins::align_centre_pictures), {.left = 6}},
    {IDC_ALIGN_RIGHT, Choice(skins::align_right_pictures), {.left = 6}},
};
constexpr PanelItem swatches_row[] = {
    {IDC_BLACK_TEXT, own, {0, 0, 0, 3}, 1},
    {IDC_WHITE_TEXT, own, {3, 0, 0, 3}, 1},
    {IDC_BLUE_TEXT, own, {3, 0, 0, 3}, 1},
    {IDC_RED_TEXT, own, {3, 0, 0, 3}, 1},
};
constexpr PanelItem colour_choices[] = {
    Row(swatches_row, {}, 1),
    {IDC_MORE_TEXT_COLOURS, push, {.top = 3}},
};
constexpr PanelItem colour_row[] = {
    Column(colour_choices),
    {IDC_TEXT_COLOUR, own, {.left = 6}, 10},
    {.margins = {.bottom = 40}},
};

constexpr CL_Margins around_heading = {6, 3, 6, 0};
constexpr CL_Margins under_heading = {12, 3, 6, 3};
constexpr PanelItem text_page_items[] = {
    Group(CL_Kind::stack, editor_or_hint, {}, 1),
    {.margins = {6, 3, 6, 3}},
    Row(font_or_effect_row, around_heading),
    {IDC_FONT, own, under_heading},
    {IDC_TEXT_SIZE_LABEL, label, around_heading},
    Row(size_and_style_row, under_heading),
    {IDC_ALIGNMENT_LABEL, label, around_heading},
    Row(alignment_row, under_heading),
    {IDC_TEXT_COLOUR_LABEL, label, around_heading},
    Row(colour_row, under_heading),
    Spacer(),
};

struct AttributeButton {
    unsigned id;
    bool TextFormat::*attribute;
};
constexpr AttributeButton attribute_buttons[] = {{IDC_BOLD, &TextFormat::bold},
                                                 {IDC_ITALIC, &TextFormat::italic},
                                                 {IDC_UNDERLINE, &TextFormat::underline}};

// Both in the order of their buttons.
constexpr ParagraphFormat::Alignment button_alignments[] = {
    ParagraphFormat::left, ParagraphFormat::centre, ParagraphFormat::right};
constexpr Colour preset_colours[] = {black, white, RGB(0, 0, 255), RGB(255, 0, 0)};

constexpr int twips_per_half_point = AB_SizeComboHelper::twips_per_point / 2;
constexpr int least_size_for_effects = 48; // In half points.

// Keyboards whose letters most fonts lack.
struct KeyboardFont {
    LanguageId language;
    int charset;
    int pitch_and_family;
    std::string_view face;
};
constexpr KeyboardFont keyboard_fonts[] = {
    {0x0411, shift_jis_charset, 34, "MS PGothic"},
    {0x0804, chinese_simplified_charset, 2, "SimSun"},
    {0x1004, chinese_simplified_charset, 2, "SimSun"},
};

void AlignParagraphs(RichText& text, const CharRange& range, ParagraphFormat::Alignment alignment) {
    text.ChangeParagraphs(static_cast<size_t>(range.minimum), static_cast<size_t>(range.maximum),
                          [&](ParagraphFormat& one) { one.alignment = alignment; });
}

CharRange WholeOf(const RichText& text) {
    return {0, static_cast<int>(text.size())};
}

const ici::Value& SizeKey(const ici::Value& parent) {
    const bool is_photo =
        !parent.is_null() && ici::same(ICI_Fetch(parent, "type"_key), "photo"_key);
    return is_photo ? "new_text_size_on_photos_"_key : "new_text_size_on_pages_"_key;
}

ici::Value FetchFromAlbum(const ici::Value& key) {
    AB_AlbumDoc* album = GetShownAlbum();
    return album && !album->album().is_null() ? ICI_Fetch(album->album(), key) : ici::Value();
}

} // namespace

PanelItems AB_TextEditDialog::Items() {
    return text_page_items;
}

void AB_TextEditDialog::BuildFormatControls() {
    for (unsigned index = 0; index < std::size(preset_colours); index++)
        VQK_SkinControl<VQK_ColourButton>(*this, window(), IDC_BLACK_TEXT + index,
                                          skins::swatch_frame, preset_colours[index]);
    current_colour_ = VQK_SkinControl<VQK_ColourButton>(*this, window(), IDC_TEXT_COLOUR,
                                                        skins::swatch_frame, black);
    sizes_.Create(*this, window(), IDC_TEXT_SIZE);
    sizes_.FillSizes();

    fonts_.Create(*this, window(), IDC_FONT);
    SetEffectMode(false);
    ShowControl(Item(IDC_FONT_LABEL), !fonts_.HasEffects());
    ShowControl(Item(IDC_FONT_MODE), fonts_.HasEffects());
    ShowControl(Item(IDC_EFFECT_MODE), fonts_.HasEffects());
    ResetFormat();
}

// ---- From the editor to the controls

void AB_TextEditDialog::ShowFormat() {
    const TextFormat format = editor_.GetRichText().FormatAt(0);
    if (!IsEffectMode())
        fonts_.SelectFont(format.face, format.character_set);
    sizes_.SetTwips(format.size * twips_per_half_point);
    for (const auto& [id, attribute] : attribute_buttons)
        ShowCheck(Item(id), format.*attribute);
    current_colour_->SetColour(format.colour);
    for (unsigned id = IDC_ALIGN_LEFT; id <= IDC_ALIGN_RIGHT; id++) {
        CControlUI state(Item(id), id);
        OnUpdateAlign(state);
    }
}

void AB_TextEditDialog::OnUpdateAlign(CCmdUI& state) {
    state.SetCheck(editor_.GetAlignment() == button_alignments[state.id - IDC_ALIGN_LEFT]);
}

// ---- From the controls to the editor

// A new text starts empty, and with the look that the controls have from the last one. Its face is
// the one that was chosen last, its size that of the last on such a parent, and its colour suits
// the theme.
void AB_TextEditDialog::ResetFormat() {
    const TextFormat before = editor_.GetRichText().FormatAt(0);
    TextFormat format = {.face = before.face, // Which stays among effects.
                         .character_set = before.character_set,
                         .pitch_and_family = before.pitch_and_family};
    if (!IsEffectMode()) {
        fonts_.SelectFontDefaultCharset(GetFaceOfNewTexts());
        ApplyFormat(fonts_.GetFontFormat(), format);
    }
    format.size = GetSizeOfNewTexts(parents_.empty() ? ici::Value() : parents_.front());
    for (const auto& [id, attribute] : attribute_buttons)
        format.*attribute = IsChecked(Item(id));
    format.automatic_colour = false;
    format.colour = GetThemeColour().value_or(current_colour_->colour());

    RichText text(format);
    for (unsigned id = IDC_ALIGN_LEFT; id <= IDC_ALIGN_RIGHT; id++)
        if (IsChecked(Item(id)))
            AlignParagraphs(text, {0, 0}, button_alignments[id - IDC_ALIGN_LEFT]);
    editor_.SetRichText(text);
    editor_.SetPlaceholder(false);
    sizes_.SetTwips(format.size * twips_per_half_point);
    current_colour_->SetColour(format.colour);
}

std::string AB_TextEditDialog::GetFaceOfNewTexts() {
    const ici::Value face = FetchFromAlbum("new_text_face_"_key);
    if (!face.is_null())
        return std::string(ICI_2string(face));
    // That of the titles and captions which the album makes itself.
    const auto font = script::call<ici::Root>("get_default_text_font");
    return std::string(ICI_2string(ICI_Fetch(font, "face"_key)));
}

int AB_TextEditDialog::GetSizeOfNewTexts(const ici::Value& parent) {
    const ici::Value size = FetchFromAlbum(SizeKey(parent));
    return size.is_null() ? first_size : ICI_2int(size);
}

void AB_TextEditDialog::SetSizeOfNewTexts(const ici::Value& parent, int size) {
    if (AB_AlbumDoc* album = GetShownAlbum())
        ICI_Assign(album->album(), SizeKey(parent), size);
}

std::optional<Colour> AB_TextEditDialog::GetThemeColour() const {
    AB_AlbumDoc* album = GetShownAlbum();
    if (!album || parents_.empty())
        return {};
    const RC_Ptr<O_Gob> artwork = album->items().GetTextFrameGob(album->GetThemeTextFramePath());
    const O_TextFrameGob* text_frame = artwork ? artwork->FindTextFrame() : nullptr;
    if (!text_frame)
        return {};
    const auto [L, a, b] = text_frame->GetDefaultTextColour();
    return UT_LabToRGB(L, a, b);
}

bool AB_TextEditDialog::IsEffectMode() const {
    return fonts_.mode() == L4A_FontEffectComboHelper::Mode::effects;
}

void AB_TextEditDialog::SetEffectMode(bool effects) {
    using Mode = L4A_FontEffectComboHelper::Mode;
    fonts_.SetMode(effects ? Mode::effects : Mode::fonts);
    ShowCheck(Item(IDC_FONT_MODE), !effects);
    ShowCheck(Item(IDC_EFFECT_MODE), effects);
}

ici::Root AB_TextEditDialog::GetChosenEffect() const {
    return IsEffectMode() ? L4A_MakeLustraFileStruct(fonts_.GetEffectPath()) : ici::Root();
}

// ---- Handlers. Each reads its control first, since writing what was typed shows the controls
// anew.

void AB_TextEditDialog::OnFontChange() {
    if (IsEffectMode())
        return ChangeLook([](RichText&, const CharRange&) {}, GetChosenEffect());
    const CharFormat font = fonts_.GetFontFormat();
    if (AB_AlbumDoc* album = GetShownAlbum())
        ICI_Assign(album->album(), "new_text_face_"_key, Scripting().make_string(font.face));
    ChangeLetters(font);
}

void AB_TextEditDialog::OnSizeChange() {
    if (AB_SizeComboHelper::IsUsable(sizes_.GetTwips()))
        ChangeLetters({.mask = CFM_SIZE, .height = sizes_.GetTwips()});
}

void AB_TextEditDialog::OnComboCloseUp() {
    BeginEdit();
}

void AB_TextEditDialog::OnAttribute(uint32_t button) {
    const auto attribute =
        std::ranges::find(attribute_buttons, button, &AttributeButton::id)->attribute;
    const bool is_on = IsChecked(Item(button));
    ChangeLook([&](RichText& text, const CharRange&) {
        text.Change(0, text.size(), [&](TextFormat& one) { one.*attribute = is_on; });
    });
}

// Without a selection all paragraphs change. An effect follows the outline of the whole text, which
// has one alignment then.
void AB_TextEditDialog::OnAlign(uint32_t button) {
    const bool is_whole = IsEffectMode();
    ChangeLook([&](RichText& text, const CharRange& selected) {
        AlignParagraphs(text,
                        is_whole || selected.minimum == selected.maximum ? WholeOf(text) : selected,
                        button_alignments[button - IDC_ALIGN_LEFT]);
    });
}

void AB_TextEditDialog::OnFontMode() {
    SetEffectMode(false);
    ChangeLook([](RichText&, const CharRange&) {}, ici::Root());
    EnableControls();
}

void AB_TextEditDialog::OnEffectMode() {
    SetEffectMode(true);
    const auto make_large_enough = [](RichText& text, const CharRange&) {
        text.Change(0, text.size(),
                    [](TextFormat& one) { one.size = std::max(one.size, least_size_for_effects); });
    };
    ChangeLook(make_large_enough, GetChosenEffect());
    EnableControls();
}

void AB_TextEditDialog::ChangeLetters(const CharFormat& format) {
    ChangeLook([&](RichText& text, const CharRange&) {
        text.Change(0, text.size(), [&](TextFormat& one) { ApplyFormat(format, one); });
    });
}

void AB_TextEditDialog::OnPresetColour(uint32_t swatch) {
    ChangeLetters({.mask = CFM_COLOR, .colour = preset_colours[swatch - IDC_BLACK_TEXT]});
}

void AB_TextEditDialog::OnChooseColour() {
    CColorDialog dialog(current_colour_->colour(), CC_FULLOPEN,
                        GetAncestor(window(), Ancestor::root));
    if (dialog.DoModal() == IDOK)
        ChangeLetters({.mask = CFM_COLOR, .colour = dialog.GetColor()});
}

void AB_TextEditDialog::OnInputLanguage(WParam, LParam language) {
    const KeyboardFont* font = std::ranges::find(keyboard_fonts, static_cast<LanguageId>(language),
                                                 &KeyboardFont::language);
    if (font != std::end(keyboard_fonts))
        ChangeLetters({.mask = CFM_FACE | CFM_CHARSET,
                       .character_set = font->charset,
                       .pitch_and_family = font->pitch_and_family,
                       .face = std::string(font->face)});
}
