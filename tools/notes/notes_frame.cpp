#include "tools/notes/notes_frame.h"

#include "platform/dialogs/dialogs.h"
#include "tools/notes/commands.h"
#include "tools/notes/notes_views.h"

using namespace platform;

namespace notes {

const MessageMap& NotesFrame::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnCommand<&NotesFrame::OnShowBar>(show_bar),
        OnUpdateCommand<&NotesFrame::OnUpdateShowBar>(show_bar),
        OnCommand<&NotesFrame::OnAbout>(ID_APP_ABOUT),
        OnNotify<&NotesFrame::OnToolTip>(TTN_NEEDTEXT, 0, 0xFFFFFFFF),
    };
    static const MessageMap map = {entries, &CFrameWnd::GetMessageMap()};
    return map;
}

void NotesFrame::PreCreateWindow(WindowCreation& creation) {
    CFrameWnd::PreCreateWindow(creation);
    creation.width = 620;
    creation.height = 420;
}

bool NotesFrame::OnCreateClient(CreateStruct&, CCreateContext* context) {
    const unsigned parts[] = {0, changed_indicator};
    if (!status_bar_.Create(*this) || !status_bar_.SetIndicators(parts) ||
        !buttons_.Create(*this, button_bar, CBRS_ALIGN_LEFT | CBRS_BORDER_RIGHT, button_bar))
        return false;
    buttons_.EnableToolTips();
    splitter_.CreateStatic(*this, 2, 1);
    splitter_.CreateView(0, 0, RuntimeClassOf<NoteList>(), {0, 180}, context);
    splitter_.CreateView(1, 0, RuntimeClassOf<NotePage>(), {0, 0}, context);
    splitter_.SetRowInfo(0, 180, 40);
    return true;
}

void NotesFrame::OnShowBar() {
    ShowControlBar(buttons_, !IsWindowVisible(buttons_), false);
}

void NotesFrame::OnUpdateShowBar(CCmdUI& state) {
    state.SetCheck(IsWindowVisible(buttons_));
}

void NotesFrame::OnAbout() {
    AfxMessageBox(LoadString(about_text).value_or(""), MB_ICONINFORMATION);
}

// A button's tip is the second line of the text that has its command's number.
void NotesFrame::OnToolTip(NotifyHeader& notice) {
    auto& tip = static_cast<ToolTipText&>(notice);
    const std::string text =
        LoadString(static_cast<unsigned>(GetDlgCtrlID(notice.id))).value_or("");
    const size_t line = text.find('\n');
    tip.text = line == std::string::npos ? "" : text.substr(line + 1);
}

} // namespace notes
