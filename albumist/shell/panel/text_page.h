// The page "Text". What is typed here goes, half a second after the last key, into every selected
// text; when none is selected, into new ones on the selected pages and photos. A change of font,
// size, style, alignment or colour goes there at once, and leaves each text its words and the rest
// of its look. It reaches the texts on selected photos, too. A single photo is the place of a new
// text, and the look is for that. Selecting alone never changes a text, and typing never changes a
// page number.
//
// Undoing belongs to what was typed since the texts were selected or last changed by a control, as
// long as nothing else has happened to the album, and else to the album. Where it ends, the album
// is as it was before the typing, so that several texts have their own words again.
//
// text_page.cpp is the way of a text between editor and album, text_page_format.cpp has the
// controls of its look.
#pragma once

#include "albumist/artwork/dialogs/font_effect_combo_helper.h"
#include "albumist/foundation/geometry.h"
#include "albumist/shell/panel/panel_page.h"
#include "albumist/shell/panel/selection.h"
#include "albumist/shell/panel/size_combo_helper.h"
#include "albumist/shell/panel/text_editor.h"

class VQK_ColourButton;

class AB_TextEditDialog : public AB_PanelPage {
public:
    AB_TextEditDialog();

    // After every change of the selection, and when the selected texts may have changed.
    void SetSelectionList(ScriptObjects parents, ScriptObjects texts);
    // Gives the editor the focus. A new text on `parent`, if one is named, will stand at `place`.
    void BeginEdit(const ici::Value& parent = {}, UT_Point place = {});
    // Writes what still waits for its half second, and moves neither focus nor selection.
    void CommitPendingText();
    bool IsCommitPending() const { return commit_pending_; }
    platform::WindowHandle GetEditor() const { return editor_; }
    void RefreshPlacement() { editor_.RefreshPlacement(); } // The editor paints itself.

    bool PreTranslateMessage(platform::Message& message) override;

protected:
    void OnControlsBuilt() override;
    bool HandleCommand(platform::WParam wparam, platform::LParam lparam) override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    // ---- text_page.cpp
    const ici::Root* FirstOwnText() const; // The first that is no page number; null for none.
    const ici::Root* ShownText() const;    // The one in the editor; null for none.
    void EnableControls();
    void LoadText(AB_AlbumDoc& album, const ici::Value& text);
    void SetText(AB_AlbumDoc& album, const ici::Value& text, const AlbumTextEdit& edit);
    ScriptObjects WriteText();
    bool IsTypingNewest(AB_AlbumDoc& album) const; // Nothing has happened to the album since.
    void ForgetTyping();
    void NoteTypedStep(AB_AlbumDoc& album);
    void TakeTypingBack(AB_AlbumDoc& album);
    ScriptObjects CreateTexts(AB_AlbumDoc& album);
    void CommitText();
    // Takes a text and the part of it that is selected, if any.
    using LookChange = std::function<void(platform::RichText&, const platform::CharRange&)>;
    // Without an effect each text keeps its own; the empty value takes it away.
    void ChangeLook(const LookChange& change, const std::optional<ici::Root>& effect = {});
    void OnEditorChanged();
    void OnTimer();

    // ---- text_page_format.cpp
    static constexpr int first_size = 48; // In half points.
    static PanelItems Items();
    void BuildFormatControls();
    void ShowFormat();
    void ResetFormat();
    // The album keeps both, so that undoing a change of texts takes its part in them back.
    static std::string GetFaceOfNewTexts();
    static int GetSizeOfNewTexts(const ici::Value& parent); // In half points.
    static void SetSizeOfNewTexts(const ici::Value& parent, int size);
    std::optional<platform::Colour> GetThemeColour() const;
    bool IsEffectMode() const;
    void SetEffectMode(bool effects);
    ici::Root GetChosenEffect() const; // Empty among fonts.

    void ChangeLetters(const platform::CharFormat& format);
    void OnFontChange();
    void OnSizeChange();
    void OnComboCloseUp();
    void OnAttribute(uint32_t button);
    void OnAlign(uint32_t button);
    void OnUpdateAlign(platform::CCmdUI& state);
    void OnFontMode();
    void OnEffectMode();
    void OnPresetColour(uint32_t swatch);
    void OnChooseColour();
    void OnInputLanguage(platform::WParam, platform::LParam language);

    AB_RichEditCtrl editor_;
    AB_SizeComboHelper sizes_;
    L4A_FontEffectComboHelper fonts_;
    VQK_ColourButton* current_colour_ = nullptr;

    // What the editor is typed for.
    ScriptObjects parents_;
    ScriptObjects texts_;
    ici::Root target_; // The page or photo of the last request, and the place on it.
    UT_Point target_place_;
    bool commit_pending_ = false;
    // Steps of the album. The first is the newest that was written of what can be undone in the
    // editor. The second is that before all of it, and there is none where typing made the texts.
    std::optional<int> typed_step_;
    std::optional<int> untyped_step_;
};
