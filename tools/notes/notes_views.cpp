#include "tools/notes/notes_views.h"

#include "platform/dialogs/dialogs.h"

using namespace platform;

namespace notes {
namespace {

constexpr int row_height = 22;

} // namespace

const MessageMap& NoteList::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_LBUTTONDOWN, &NoteList::OnLButtonDown>(),
        OnMessage<WM_LBUTTONDBLCLK, &NoteList::OnLButtonDblClk>(),
        OnMessage<WM_KEYDOWN, &NoteList::OnKeyDown>(),
        OnMessage<WM_CONTEXTMENU, &NoteList::OnContextMenu>(),
    };
    static const MessageMap map = {entries, &CScrollView::GetMessageMap()};
    return map;
}

void NoteList::OnUpdate(CView* sender, LParam hint, CObject* object) {
    const int height = static_cast<int>(document().notes().size()) * row_height;
    SetScrollSizes({200, height}, {0, 5 * row_height}, {0, row_height});
    CScrollView::OnUpdate(sender, hint, object);
}

void NoteList::OnDraw(DeviceContext& context) {
    context.SetTransparent(true);
    const int width = std::max(GetClientRect(*this).width(), total_size().width);
    Rect row = {0, 0, width, row_height};
    for (const Note& note : document().notes()) {
        const bool selected = &note == document().SelectedNote();
        if (selected)
            context.FillRect(row, GetSysColor(COLOR_HIGHLIGHT));
        context.FillRect({6, row.top + 6, 16, row.top + 16}, note.colour);
        context.SetTextColor(GetSysColor(selected          ? COLOR_HIGHLIGHTTEXT
                                         : note.state == 2 ? COLOR_GRAYTEXT
                                                           : COLOR_WINDOWTEXT));
        context.DrawText(note.text, {24, row.top, width - 30, row.bottom},
                         DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
        context.DrawText(std::to_string(note.importance),
                         {width - 26, row.top, width - 8, row.bottom},
                         DT_SINGLELINE | DT_VCENTER | DT_RIGHT);
        row = Move(row, {0, row_height});
    }
}

void NoteList::OnLButtonDown(uint32_t, Point point) {
    const int index = (point.y + GetScrollPosition().y) / row_height;
    document().Select(index < static_cast<int>(document().notes().size()) ? index : -1);
}

void NoteList::OnLButtonDblClk() {
    if (document().SelectedNote())
        CFrameWnd::Around(*this)->SendMessage(WM_COMMAND, 32002);
}

void NoteList::OnKeyDown(uint32_t key, uint32_t, uint32_t) {
    if (key == VK_UP || key == VK_DOWN)
        document().Select(std::max(0, document().selected() + (key == VK_DOWN ? 1 : -1)));
    else
        Default();
}

void NoteList::OnContextMenu(WindowHandle, Point point) {
    const CFrameWnd* frame = CFrameWnd::Around(*this);
    if (point.x < 0) // From the keyboard.
        point = ClientToScreen(*this, Point{24, row_height});
    TrackPopupMenu(GetSubMenu(GetMenu(*frame), 1), 0, point, *frame);
}

void NotePage::OnDraw(DeviceContext& context) {
    const auto& document = static_cast<NotesDocument&>(*GetDocument());
    const Note* note = document.SelectedNote();
    LogFont font = *GetDefaultGuiFont();
    font.height = -26;
    context.SelectFont(CreateFontIndirect(font));
    context.SetTransparent(true);
    context.SetTextColor(note ? note->colour : GetSysColor(COLOR_GRAYTEXT));
    context.DrawText(note ? note->text : "No note is selected.",
                     Inflate(GetClientRect(*this), -16, -12), DT_WORDBREAK | DT_NOPREFIX);
}

} // namespace notes
