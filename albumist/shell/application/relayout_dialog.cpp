#include "albumist/shell/application/relayout_dialog.h"

#include "albumist/language/album_commands.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/controls/spin_button.h"
#include "albumist/toolkit/layout.h"
#include "platform/controls/up_down.h"

using namespace platform;

namespace {

constexpr int fewest_on_page = 1;
constexpr int most_on_page = 99;

} // namespace

AD_RelayoutDialog::AD_RelayoutDialog(WindowHandle parent, int& count)
    : AB_FormDialog(IDD_PHOTOS_PER_PAGE, parent), count_(count) {}

void AD_RelayoutDialog::AddControls(CL_Container& column) {
    auto* const spin = VQK_SkinControl<VQK_SpinButtonCtrl>(*this, window(), IDC_PER_PAGE_SPIN);
    spin->SetRange(fewest_on_page, most_on_page);

    column.AddControl(Skin<VQK_Static>(IDC_PER_PAGE_HEADING));
    CL_Container& row = column.AddContainer(CL_Kind::row, 0, {.top = 10, .bottom = 10});
    row.AddControl(Skin<VQK_Static>(IDC_PER_PAGE_LABEL), {.top = 3, .right = 8});
    row.AddControl(Skin<VQK_Edit>(IDC_PER_PAGE_COUNT, VQK_spin_edit));
    row.AddControl(*spin);
    row.AddControl(0, {}, 1);
    column.AddControl(SkinNote(IDC_PER_PAGE_NOTE));
}

void AD_RelayoutDialog::DoDataExchange(DataExchange& data) {
    int value = count_;
    data.Integer(IDC_PER_PAGE_COUNT, value, fewest_on_page, most_on_page);
    count_ = value;
}
