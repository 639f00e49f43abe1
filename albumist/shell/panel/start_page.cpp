#include "albumist/shell/panel/start_page.h"

#include "albumist/document/album_shell.h"
#include "albumist/foundation/preferences.h"
#include "albumist/language/commands.h"
#include "albumist/language/panel.h"
#include "albumist/shell/panel/panel_controls.h"
#include "platform/classes/command_ids.h"

using namespace platform;
using namespace panel;

namespace {

constexpr PanelItem start_page_items[] = {
    {ID_ADD_PHOTOS, push, below},
    {ID_STOP_ADDING, push, below},
    {IDC_DO_NOT_ENHANCE, check, below},
    Separator(IDC_START_LINE),
    {ID_FILE_NEW, push, below},
    {ID_FILE_OPEN, push, last},
    Spacer(),
};

} // namespace

AB_StartPage::AB_StartPage() : AB_PanelPage(IDD_START_PAGE, start_page_items) {}

const MessageMap& AB_StartPage::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&AB_StartPage::OnDoNotEnhance>(IDC_DO_NOT_ENHANCE),
    };
    static const MessageMap map = {entries, &AB_PanelPage::GetMessageMap()};
    return map;
}

void AB_StartPage::RefreshAutoCorrectCheck() {
    APP_Prefs& preferences = GetAlbumShell().GetPreferences();
    ShowCheck(Item(IDC_DO_NOT_ENHANCE), preferences.GetNewPhotosAutoCorrectOff());
    ShowControl(Item(IDC_DO_NOT_ENHANCE), GetAlbumShell().CanCorrectPhotos());
    // The box speaks of all new photos, whatever their camera says.
    preferences.SetUseExifPrintOnly(false);
}

void AB_StartPage::OnDoNotEnhance() {
    GetAlbumShell().GetPreferences().SetNewPhotosAutoCorrectOff(
        IsChecked(Item(IDC_DO_NOT_ENHANCE)));
}
