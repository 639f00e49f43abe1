// The page "Text". What is typed here goes, half a second after the last key, into every selected
// text; when none is selected, into new ones on the selected pages and photos. A change of font,
// size, style, alignment or colour goes there at once, and leaves each text its words and the rest
// of its look. Selecting alone never changes a text.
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
    platform::WindowHandle GetEditor() const { return editor_; }
    void RefreshPlacement() { editor_.RefreshPlacement(); } // The editor paints itself.

protected:
    void OnControlsBuilt() override;
    bool HandleCommand(platform::WParam wparam, platform::LParam lparam) override;
    const platform::MessageMap& GetMessageMap() const override;

private:
    // ---- text_page.cpp
    const ici::Root* FirstOwnText() const; // The first that is no page number; null for none.
    void EnableControls();
    void LoadIntoEditor(const AlbumTextInfo& text);
    void LoadText(AB_AlbumDoc& album, const ici::Value& text);
    AlbumTextEdit ReadEdit() const;
    ScriptObjects WriteText();
    ScriptObjects CreateTexts(AB_AlbumDoc& album);
    void CommitText();
    enum class Effect { kept, chosen }; // What becomes of the effect of each text.
    void ChangeLook(const std::function<void()>& change_editor, Effect effect = Effect::kept);
    void ChangeEachText(AB_AlbumDoc& album, const std::function<void()>& change_editor,
                        Effect effect);
    void OnEditorChanged();
    void OnTimer();

    // ---- text_page_format.cpp
    static PanelItems Items();
    void BuildFormatControls();
    void ShowFormat();
    void ResetFormat();
    void ApplyThemeColour(AB_AlbumDoc& album);
    void ApplyColour(platform::Colour colour);
    void ApplyFont();
    void ApplySize();
    void ApplyAttribute(unsigned button);
    bool IsEffectMode() const;
    void SetEffectMode(bool effects);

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
};
