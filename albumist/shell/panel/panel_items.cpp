#include "albumist/shell/panel/panel_items.h"

#include "albumist/shell/panel/panel_controls.h"
#include "albumist/shell/panel/panel_page.h"
#include "albumist/toolkit/controls/combo_box.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/controls/spin_button.h"
#include "albumist/toolkit/statics/static.h"

using namespace platform;

namespace {

constexpr VQK_StaticLook select_first_icon = {.pictures = &skins::select_first_pictures,
                                              .horizontal = VQK_Align::centre,
                                              .vertical = VQK_Align::centre};

void SkinPanelItem(VQK_Root& root, WindowHandle dialog, const PanelItem& item) {
    using Kind = PanelLook::Kind;
    const VQK_FontDesc font =
        item.look.kind == Kind::bold_button ? GetUIBoldFontDesc() : GetUIFontDesc();
    switch (item.look.kind) {
    case Kind::own:
        break;
    case Kind::button:
    case Kind::bold_button:
        VQK_SkinControl<VQK_Button>(root, dialog, item.id, font, item.look.button);
        break;
    case Kind::label:
        VQK_SkinControl<VQK_Static>(root, dialog, item.id, font);
        break;
    case Kind::separator:
        VQK_SkinControl<VQK_Static>(root, dialog, item.id, font, VQK_separator);
        break;
    case Kind::hint_icon:
        VQK_SkinControl<VQK_Static>(root, dialog, item.id, font, select_first_icon);
        break;
    case Kind::combo:
        VQK_SkinControl<VQK_ComboBox>(root, dialog, item.id, font);
        break;
    case Kind::edit:
        VQK_SkinControl<VQK_Edit>(root, dialog, item.id, font);
        break;
    case Kind::spin_edit:
        VQK_SkinControl<VQK_Edit>(root, dialog, item.id, font, VQK_spin_edit);
        break;
    case Kind::spin:
        VQK_SkinControl<VQK_SpinButtonCtrl>(root, dialog, item.id);
        break;
    }
}

} // namespace

void SkinPanelItems(VQK_Root& root, WindowHandle dialog, PanelItems items) {
    for (const PanelItem& item : items) {
        if (item.container)
            SkinPanelItems(root, dialog, {item.children, item.child_count});
        else
            SkinPanelItem(root, dialog, item);
    }
}

WindowHandle OrderPanelItems(WindowHandle dialog, PanelItems items, WindowHandle before) {
    for (const PanelItem& item : items) {
        if (item.container)
            before = OrderPanelItems(dialog, {item.children, item.child_count}, before);
        const WindowHandle control = item.id ? GetDlgItem(dialog, item.id) : 0;
        if (!control)
            continue;
        if (before && item.look.kind == PanelLook::Kind::own)
            SetWindowPos(control, before, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
        before = control;
    }
    return before;
}

void AddPanelItems(CL_Container& container, WindowHandle dialog, PanelItems items,
                   PanelParts parts) {
    for (const PanelItem& item : items) {
        if (!item.container) {
            const WindowHandle control = item.id ? GetDlgItem(dialog, item.id) : 0;
            if (!control || item.keeps_room_when_hidden || IsShown(control))
                container.AddControl(control, item.margins, item.weight);
            continue;
        }
        CL_Container& inner = container.AddContainer(*item.container, 0, item.margins, item.weight);
        if (item.children)
            AddPanelItems(inner, dialog, {item.children, item.child_count}, parts);
        else
            for (const AB_PanelPage* part : parts)
                part->AddToLayout(inner);
    }
}
