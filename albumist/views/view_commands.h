// The commands of an album view. They act on the selection, or on the item whose context menu is
// open, and most are one operation of the document.
#pragma once

#include "platform/classes/command_target.h"
#include "platform/windows/types.h"

class AB_AlbumDoc;
class AB_AlbumView;

class AV_ViewCommands : public platform::CCmdTarget {
public:
    explicit AV_ViewCommands(AB_AlbumView& view) : view_(view) {}

    // Those that the mouse and the keys give, too.
    void EditPhoto();
    void EditText();
    void DeleteSelection();

protected:
    const platform::MessageMap& GetMessageMap() const override;

private:
    AB_AlbumDoc& document() const;
    platform::WindowHandle Frame() const;
    template <class Item>
    Item* ClickedOrSelected() const;
    template <class Item, class Change>
    void ChangeSelected(Change change);
    template <class Item>
    void OnUpdateSelected(platform::CCmdUI& state);

    void OnTurnPhotos(uint32_t id);
    void OnUpdateQuarterTurn(platform::CCmdUI& state);
    void OnFlipPhotos(uint32_t id);
    void OnUpdateEditPhoto(platform::CCmdUI& state);
    void OnEditPhotoExternally();
    void OnMakeCopies();

    void OnFlipClipart(uint32_t id);
    template <class Item>
    void OnStraighten();
    template <class Item>
    void OnUpdateStraighten(platform::CCmdUI& state);
    void ChooseClickedPage();
    template <class Item>
    void OnAddText();
    template <class Item>
    void OnAddClipart();
    template <uint32_t tab>
    void OpenPanelPage();

    void OnLayout(uint32_t id);
    void OnInsertPage();
    void OnUpdateInsertPage(platform::CCmdUI& state);
    void OnPhotosPerPage();
    void OnUpdatePhotosPerPage(platform::CCmdUI& state);

    bool CopyPhotos();
    void OnCopy() { CopyPhotos(); }
    void OnCut();
    bool OnPaste();
    void OnUpdatePaste(platform::CCmdUI& state);
    void OnExport();
    void OnUpdateExport(platform::CCmdUI& state);
    void OnVersion();

    AB_AlbumView& view_;
};
