#include "albumist/views/make_copies_dialog.h"

#include "albumist/language/views.h"
#include "albumist/toolkit/controls/edit.h"
#include "albumist/toolkit/controls/spin_button.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

constexpr int most_copies = 99;

} // namespace

AV_MakeCopiesDialog::AV_MakeCopiesDialog(WindowHandle parent, int& result)
    : VQK_FormDialog(IDD_MAKE_COPIES, parent), result_(result) {}

bool AV_MakeCopiesDialog::OnInitDialog() {
    const VQK_RedrawLock lock(*this);
    VQK_Dialog::OnInitDialog();
    SetSpinRange(GetDlgItem(window(), IDC_COPIES_SPIN), {1, most_copies});
    SkinControls();
    FitControls();
    return true;
}

void AV_MakeCopiesDialog::SkinControls() {
    const VQK_FontDesc font = GetUIFontDesc();
    SkinButtonRow();
    for (const unsigned label : {IDC_COPIES_QUESTION, IDC_COPIES_LABEL})
        VQK_SkinControl<VQK_Static>(*this, window(), label, font);
    VQK_SkinControl<VQK_Edit>(*this, window(), IDC_COPIES_COUNT, font, VQK_spin_edit);
    VQK_SkinControl<VQK_SpinButtonCtrl>(*this, window(), IDC_COPIES_SPIN);
    VQK_SkinControl<VQK_Static>(*this, window(), IDC_COPIES_LINE, font, VQK_separator);
}

void AV_MakeCopiesDialog::FitControls() {
    const auto add_spacer = [](CL_Container& container) { container.AddControl(0, {}, 1); };

    CL_Container root(CL_Kind::column, window());
    CL_Container& all = root.AddContainer(CL_Kind::column, 0, {15, 15, 15, 10});
    all.AddControl(Item(IDC_COPIES_QUESTION));

    CL_Container& number_row = all.AddContainer(CL_Kind::row, 0, {6, 10, 0, 0});
    CL_Container& label = number_row.AddContainer(CL_Kind::column, 0, {}, 1);
    add_spacer(label);
    label.AddControl(Item(IDC_COPIES_LABEL));
    add_spacer(label);
    CL_Container& number = number_row.AddContainer(CL_Kind::column, 0, {10, 0, 0, 0});
    add_spacer(number);
    CL_Container& field = number.AddContainer(CL_Kind::row);
    field.AddControl(Item(IDC_COPIES_COUNT));
    field.AddControl(Item(IDC_COPIES_SPIN));
    add_spacer(number);

    all.AddControl(Item(IDC_COPIES_LINE), {0, 12, 0, 0});
    AddButtonRow(all, {18, 10, 0, 0});
    CL_FitAndCentreDialog(root, window());
}

void AV_MakeCopiesDialog::DoDataExchange(DataExchange& data) {
    data.Integer(IDC_COPIES_COUNT, count_, 1, most_copies);
}

void AV_MakeCopiesDialog::OnOK() {
    if (!UpdateData())
        return;
    result_ = count_;
    EndDialog(IDOK);
}

void AV_MakeCopiesDialog::OnCancel() {
    result_ = 0;
    VQK_Dialog::OnCancel();
}
