#include "albumist/toolkit/menu_wnd.h"

#include "albumist/toolkit/decoration.h"
#include "albumist/toolkit/look/pictures.h"
#include "platform/base/path.h"
#include "platform/classes/command_ids.h"
#include "platform/windows/accessible.h"

using namespace platform;

namespace {

constexpr VQK_TextFormat menu_label_format = {.mnemonics = VQK_Mnemonics::underlined,
                                              .tabs = VQK_Tabs::removed};

} // namespace

VQK_MenuWnd::VQK_MenuWnd(const std::vector<MenuEntry>& entries, const VQK_MenuSkin& skin)
    : skin_(skin) {
    for (const MenuEntry& entry : entries)
        items_.push_back({.text = ShortenRecentFiles(entry),
                          .is_separator = entry.id == 0 && !entry.submenu,
                          .has_submenu = entry.submenu != 0});
}

const MessageMap& VQK_MenuWnd::GetMessageMap() const {
    static constexpr MessageEntry entries[] = {
        OnMessage<WM_PAINT, &VQK_MenuWnd::OnPaint>(),
        OnMessage<WM_PRINTCLIENT, &VQK_MenuWnd::OnPrint>(),
        OnMessage<WM_ERASEBKGND, &VQK_MenuWnd::OnEraseBkgnd>(),
        OnMessage<WM_GETOBJECT, &VQK_MenuWnd::OnGetObject>(),
        OnMessage<WM_SIZE, &VQK_MenuWnd::PlaceFrame>(),
    };
    static const MessageMap map = {entries, &CWnd::GetMessageMap()};
    return map;
}

// The menu underneath knows only that its items are drawn.
LResult VQK_MenuWnd::OnGetObject(WParam, LParam object) {
    const LResult result = Default();
    std::vector<Accessible>& parts = FromLParam<Accessible>(object)->parts;
    for (size_t i = 0; i < std::min(parts.size(), items_.size()); i++)
        SetLabel(parts[i], items_[i].text);
    return result;
}

std::string VQK_MenuWnd::ShortenRecentFiles(const MenuEntry& entry) {
    constexpr size_t longest_path = 39;
    const std::string& text = entry.text;
    const size_t number = VQK_FindMnemonic(text);
    if (entry.id < ID_FILE_MRU_FIRST || entry.id > ID_FILE_MRU_LAST || number == std::string::npos)
        return text;
    const size_t path = text.find_first_not_of(" \t", text.find_first_of(" \t", number));
    if (path == std::string::npos)
        return text;
    std::string letters; // Of the path, where each "&" stands twice.
    for (size_t at = path; at < text.size(); at += text.compare(at, 2, "&&") == 0 ? 2 : 1)
        letters += text[at];
    return text.substr(number, path - number) +
           WithPlainLetters(PathCompactPathEx(letters, longest_path));
}

void VQK_MenuWnd::PreSubclassWindow() {
    CreateDisplay(window());
    items_group_ = VWDX_Node::Group(GetDisplay());
    for (Item& item : items_)
        BuildItem(item);
    highlight_.emplace(GetDisplay(), *skin_.highlight);
    frame_skin_.emplace(GetDisplay(), *skin_.frame);
    frame_skin_->SetState(VQK_NORMAL);
    for (vwd_node* node : std::initializer_list<vwd_node*>{
             items_group_, highlight_->GetNode(), frame_skin_->GetNode(), GetChildrenGroup()})
        GetContent().AppendChild(node);
}

void VQK_MenuWnd::BuildItem(Item& item) {
    const auto add_picture = [&](std::optional<VQK_StateImageSet>& picture, int id) {
        picture.emplace(GetDisplay(), VQK_LoadPicture(id), !item.is_separator);
        items_group_.AppendChild(picture->GetNode(), false);
    };
    add_picture(item.mark, item.is_separator ? skin_.separator : skin_.check_mark);
    if (item.is_separator)
        return;
    if (item.has_submenu)
        add_picture(item.arrow, skin_.submenu_arrow);
    for (VQK_TextLeaf* text : {&item.label, &item.key}) {
        *text = VQK_TextLeaf(GetDisplay());
        items_group_.AppendChild(text->GetNode());
    }
}

void VQK_MenuWnd::PlaceFrame() {
    const Rect all = MakeRect({}, GetWindowRect(window()).size());
    VQK_RoundWindow(window(), skin_.corner_size);
    SetRect(all);
    frame_skin_->Place(all);
    UpdateOutputArea();
}

FontHandle VQK_MenuWnd::Font(bool is_default) const {
    VQK_FontDesc font = skin_.font;
    if (is_default)
        font.weight = 700;
    return VQK_CreateFont(GetMenuFont(), font);
}

void VQK_MenuWnd::MeasureItem(platform::MeasureItem& measured) {
    const Item& item = items_.at(measured.data);
    if (item.is_separator) {
        measured.width = 0;
        measured.height = item.mark->GetSize().height;
        return;
    }
    const VQK_TextRun run = VQK_LayoutText(GetDisplay(), item.text, *Font(false), skin_.text_colour,
                                           menu_label_format, {0, 0, 1, 1});
    measured.width = 2 * system_metrics.menu_width;
    for (const vwd_char& character : run.characters)
        measured.width += static_cast<int>(character.advance.x);
    measured.height = system_metrics.menu_height;
}

void VQK_MenuWnd::DrawItem(const platform::DrawItem& drawn) {
    Item& item = items_.at(drawn.data);
    const Rect rect = Move(ClientToScreen(window(), drawn.rect), -GetWindowRect(window()).corner());
    if (item.is_separator) {
        item.mark->Place(MakeRect(rect.corner(), {rect.width(), item.mark->GetSize().height}));
        item.mark->SetState(VQK_NORMAL);
    } else {
        DrawCommand(item, rect, drawn.state);
    }
    if (drawn.state & ODS_SELECTED) {
        highlight_->Place(rect);
        highlight_->SetState(VQK_HOVER);
    } else if (drawn.action & ODA_SELECT) {
        highlight_->SetState(VQK_HIDDEN);
    }
    Redraw();
}

void VQK_MenuWnd::DrawCommand(Item& item, const Rect& rect, uint32_t state) {
    item.mark->PlaceAligned(rect, VQK_Align::start, VQK_Align::centre);
    item.mark->SetState(state & ODS_CHECKED ? VQK_NORMAL : VQK_HIDDEN);
    if (item.arrow) {
        item.arrow->PlaceAligned({rect.left, rect.top, rect.right, rect.bottom + 1}, VQK_Align::end,
                                 VQK_Align::centre);
        item.arrow->SetState(VQK_NORMAL);
    }
    const FontHandle font = Font(state & ODS_DEFAULT);
    const Colour colour =
        state & (ODS_GRAYED | ODS_DISABLED) ? skin_.disabled_text_colour : skin_.text_colour;
    const std::string_view text = item.text;
    const size_t tab = std::min(text.find('\t'), text.size());
    const Point indent = {system_metrics.menu_width, 0};
    VQK_TextFormat format = menu_label_format;
    item.label.Set(text.substr(0, tab), font, colour, format, Move(rect, indent));
    format.horizontal = VQK_Align::end;
    item.key.Set(text.substr(tab), font, colour, format, Move(rect, -indent));
}

// The plain window's painting is what asks for the items. The scene then covers all it painted.
void VQK_MenuWnd::OnPaint() {
    {
        const VQK_RedrawLock lock(*this);
        Default();
    }
    Expose();
}

LResult VQK_MenuWnd::OnPrint(WParam context, LParam) {
    const LResult result = Default();
    Expose(nullptr, reinterpret_cast<DeviceContext*>(context));
    return result;
}
