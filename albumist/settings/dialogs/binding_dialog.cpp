#include "albumist/settings/dialogs/binding_dialog.h"

#include <algorithm>

#include "albumist/foundation/exception.h"
#include "albumist/language/settings.h"
#include "albumist/settings/orchestrator.h"
#include "albumist/settings/printer/texts.h"
#include "albumist/skins/bindings.h"
#include "albumist/toolkit/controls/button.h"
#include "albumist/toolkit/layout.h"
#include "albumist/toolkit/look/jpeg_pictures.h"
#include "albumist/toolkit/statics/jpeg_static.h"
#include "albumist/toolkit/statics/static.h"
#include "platform/controls/calls.h"

using namespace platform;

namespace {

constexpr Size binding_picture_size = {118, 108};

// A button with a picture, and the label under it.
struct PictureChoice {
    unsigned button;
    unsigned label;
    skins::BindingPictures::Pair skins::BindingPictures::*pictures;
};
// In the order of ASG_Binding.
constexpr PictureChoice edge_choices[] = {
    {IDC_BINDING_NONE, IDC_BINDING_NONE_LABEL, &skins::BindingPictures::none},
    {IDC_BINDING_LEFT, IDC_BINDING_LEFT_LABEL, &skins::BindingPictures::left},
    {IDC_BINDING_TOP, IDC_BINDING_TOP_LABEL, &skins::BindingPictures::top},
};
constexpr PictureChoice page_choices[] = {
    {IDC_ONE_PAGE_A_SIDE, IDC_ONE_PAGE_A_SIDE_LABEL, &skins::BindingPictures::one_page},
    {IDC_TWO_PAGES_A_SIDE, IDC_TWO_PAGES_A_SIDE_LABEL, &skins::BindingPictures::two_pages},
};
constexpr PictureChoice folding_choices[] = {
    {IDC_FOLDING_SEQUENTIAL, IDC_FOLDING_SEQUENTIAL_LABEL, &skins::BindingPictures::sequential},
    {IDC_FOLDING_INTERLEAVED, IDC_FOLDING_INTERLEAVED_LABEL, &skins::BindingPictures::interleaved},
};
using PictureChoices = std::span<const PictureChoice>;

constexpr unsigned summary_lines[] = {IDC_SUMMARY_BINDING, IDC_SUMMARY_PAGES, IDC_SUMMARY_SIDES,
                                      IDC_SUMMARY_ORIENTATION};

ASG_Binding EdgeOf(ASG_Binding binding) {
    if (binding == ASG_Binding::none)
        return binding;
    return ASG_IsBoundLeft(binding) ? ASG_Binding::left : ASG_Binding::top;
}

template <class List, class T>
int PlaceIn(const List& list, const T& value) {
    const auto found = std::ranges::find(list, value);
    return found == list.end() ? -1 : static_cast<int>(found - list.begin());
}

// Such as "BIND_DUPLEX_PORTRAIT_2PG_SEQ".
std::string BindingPictureName(const PRT_RenderMap::Booklet& booklet) {
    std::string name = booklet.two_sided ? "BIND_DUPLEX_" : "BIND_SIMPLEX_";
    name += booklet.orientation == PP_Orientation::portrait ? "PORTRAIT_" : "LANDSCAPE_";
    name += std::to_string(booklet.pages_per_side) + "PG_";
    const bool folded = booklet.pages_per_side > 1;
    if (folded && booklet.two_sided)
        return name + (ASG_IsInterleaved(booklet.binding) ? "INTLV" : "SEQ");
    if (booklet.binding == ASG_Binding::top)
        return name + "TOP";
    return name + (folded || booklet.binding == ASG_Binding::left ? "LEFT" : "NONE");
}

// The summary's lines for a booklet.
std::array<std::string, 4> Summary(WindowHandle dialog, const PRT_RenderMap::Booklet& booklet) {
    const auto text = [&](unsigned id) { return GetWindowText(GetDlgItem(dialog, id)); };
    const auto line = [](const std::string& heading, const std::string& option) {
        return heading + ": " + option;
    };
    const bool portrait = booklet.orientation == PP_Orientation::portrait;
    return {
        line(text(IDC_BINDING_HEADING),
             text(edge_choices[static_cast<int>(EdgeOf(booklet.binding))].label)),
        line(text(IDC_PAGES_A_SIDE_HEADING), text(page_choices[booklet.pages_per_side > 1].label)),
        line(text(IDC_BOTH_SIDES_HEADING),
             ASG_Text(booklet.two_sided ? IDS_SUMMARY_BOTH_SIDES_ON : IDS_SUMMARY_BOTH_SIDES_OFF)),
        line(ASG_Text(IDS_SUMMARY_ORIENTATION),
             ASG_Text(portrait ? IDS_SUMMARY_PORTRAIT : IDS_SUMMARY_LANDSCAPE)),
    };
}

} // namespace

ASG_Binding DLG_BindingFolded(bool interleaved, ASG_Binding current) {
    if (!interleaved || current == ASG_Binding::none)
        return EdgeOf(current);
    return ASG_IsBoundLeft(current) ? ASG_Binding::left_interleaved : ASG_Binding::top_interleaved;
}

ASG_Binding DLG_BindingAtEdge(ASG_Binding edge, ASG_Binding current,
                              const std::vector<ASG_Binding>& offered) {
    if (current != ASG_Binding::none)
        return DLG_BindingFolded(ASG_IsInterleaved(current), edge);
    const auto first = std::ranges::find(offered, edge, EdgeOf);
    return first == offered.end() ? ASG_Binding::none : *first;
}

RC_Ptr<VWDC_Image> DLG_BindingPicture(const PRT_RenderMap::Booklet& booklet) {
    try {
        return VQK_LoadJpegResource(BindingPictureName(booklet));
    } catch (const AB_Exception&) {
        return nullptr;
    }
}

DLG_BindingOptionsDlg::DLG_BindingOptionsDlg(ASG_Orchestrator& settings, WindowHandle parent)
    : DLG_SettingsDialog(IDD_BINDING, settings, parent) {}

const MessageMap& DLG_BindingOptionsDlg::GetMessageMap() const {
    using Dialog = DLG_BindingOptionsDlg;
    static constexpr MessageEntry entries[] = {
        OnCommand<&Dialog::OnEdge>(IDC_BINDING_NONE, IDC_BINDING_TOP),
        OnCommand<&Dialog::OnPagesPerSide>(IDC_ONE_PAGE_A_SIDE, IDC_TWO_PAGES_A_SIDE),
        OnCommand<&Dialog::OnFolding>(IDC_FOLDING_SEQUENTIAL, IDC_FOLDING_INTERLEAVED),
        OnNotify<&Dialog::OnToolTipText>(TTN_NEEDTEXT, 0, UINT32_MAX),
    };
    static const MessageMap map = {entries, &DLG_SettingsDialog::GetMessageMap()};
    return map;
}

// ---- Making it

void DLG_BindingOptionsDlg::SkinControls() {
    // No printer offers a choice of folding, and the last lends only its text to the summary.
    for (unsigned id :
         {IDC_FOLDING_HEADING, IDC_FOLDING_SEQUENTIAL, IDC_FOLDING_INTERLEAVED,
          IDC_FOLDING_SEQUENTIAL_LABEL, IDC_FOLDING_INTERLEAVED_LABEL, IDC_BOTH_SIDES_HEADING})
        platform::ShowWindow(Item(id), SW_HIDE);
    SkinChoices();
    SkinLabels(
        {IDC_BINDING_HEADING, IDC_PAGES_A_SIDE_HEADING, IDC_FOLDING_HEADING, IDC_SUMMARY_HEADING});
    SkinNotes({IDC_FOLDING_NOTE, IDC_BINDING_NOTE});
    fold_each_sheet_ = GetWindowText(Item(IDC_FOLDING_NOTE));
    picture_ = VQK_SkinControl<VQK_JpegStatic>(*this, window(), IDC_BINDING_PICTURE);
    picture_->SetSizeHint({.minimum = binding_picture_size});

    const VQK_StaticLook summary = {.hint = {.minimum = MeasureSummary()}};
    for (unsigned id : summary_lines)
        VQK_SkinControl<VQK_Static>(*this, window(), id, GetUIFontDesc(), summary);
}

void DLG_BindingOptionsDlg::SkinChoices() {
    const skins::BindingPictures& all = settings_.GetOrientation() == PP_Orientation::portrait
                                            ? skins::portrait_bindings
                                            : skins::landscape_bindings;
    for (PictureChoices choices :
         std::initializer_list<PictureChoices>{edge_choices, page_choices, folding_choices}) {
        for (const PictureChoice& choice : choices) {
            VQK_StateIds pictures = skins::Always((all.*choice.pictures).usual);
            pictures[VQK_DISABLED] = (all.*choice.pictures).disabled;
            const VQK_ButtonLook look = {.frame = &skins::choice_frame,
                                         .pictures = &pictures,
                                         .horizontal = VQK_Align::centre};
            VQK_SkinControl<VQK_Button>(*this, window(), choice.button, GetUIFontDesc(), look);
            SkinLabels({choice.label});
        }
    }
}

// Room for whatever a line may come to say, so that the dialog keeps its size.
Size DLG_BindingOptionsDlg::MeasureSummary() const {
    constexpr int spare_width = 6;
    constexpr PRT_RenderMap::Booklet every_option[] = {
        {1, false, PP_Orientation::portrait, ASG_Binding::none},
        {2, true, PP_Orientation::landscape, ASG_Binding::left},
        {2, true, PP_Orientation::landscape, ASG_Binding::top},
    };
    Size most;
    for (const PRT_RenderMap::Booklet& booklet : every_option) {
        for (const std::string& line : Summary(window(), booklet)) {
            const Size size = CL_TextExtent(Item(IDC_SUMMARY_HEADING), line);
            most = {std::max(most.width, size.width + spare_width),
                    std::max(most.height, size.height)};
        }
    }
    return most;
}

void DLG_BindingOptionsDlg::AddToLayout(CL_Container& column) {
    const auto add_section = [&](unsigned heading, PictureChoices choices) {
        column.AddControl(Item(heading));
        CL_Container& grid = column.AddContainer(CL_Kind::grid, 0, {.left = 6});
        CL_Container& buttons = grid.AddContainer(CL_Kind::row);
        CL_Container& labels = grid.AddContainer(CL_Kind::row);
        for (const PictureChoice& choice : choices) {
            buttons.AddControl(Item(choice.button), {0, 6, 9, 3});
            labels.AddControl(Item(choice.label), {0, 0, 9, 6});
        }
    };
    add_section(IDC_BINDING_HEADING, edge_choices);
    add_section(IDC_PAGES_A_SIDE_HEADING, page_choices);

    column.AddControl(Item(IDC_SUMMARY_HEADING), {.bottom = 6});
    CL_Container& summary = column.AddContainer(CL_Kind::row);
    summary.AddControl(Item(IDC_BINDING_PICTURE), {.left = 6});
    CL_Container& lines = summary.AddContainer(CL_Kind::column);
    for (unsigned id : summary_lines)
        lines.AddControl(Item(id), {.left = 12, .top = 3});
    column.AddControl(Item(IDC_FOLDING_NOTE), {.top = 12});
    column.AddControl(Item(IDC_BINDING_NOTE), {.top = 3});
}

// ---- Showing and choosing

void DLG_BindingOptionsDlg::ShowChoice(unsigned button, unsigned label, bool offered, bool chosen) {
    platform::EnableWindow(Item(button), offered);
    platform::EnableWindow(Item(label), offered);
    SetButtonCheck(Item(button), chosen);
}

void DLG_BindingOptionsDlg::ShowSettings() {
    const PRT_RenderMap::Booklet booklet{settings_.GetPagesPerSide(), settings_.IsDuplexOn(),
                                         settings_.GetOrientation(), settings_.GetBookletBinding()};
    for (ASG_Binding edge : {ASG_Binding::none, ASG_Binding::left, ASG_Binding::top}) {
        const PictureChoice& choice = edge_choices[static_cast<int>(edge)];
        const bool offered = std::ranges::count(settings_.GetBindingList(), edge, EdgeOf) > 0;
        ShowChoice(choice.button, choice.label, offered, edge == EdgeOf(booklet.binding));
    }
    for (int pages : {1, 2}) {
        const PictureChoice& choice = page_choices[pages - 1];
        const int index = PlaceIn(settings_.GetPagesPerSideList(), pages);
        ShowChoice(choice.button, choice.label, index >= 0,
                   index == settings_.GetPagesPerSideIndex());
    }

    picture_->ShowJpeg(DLG_BindingPicture(booklet), false);
    const std::array<std::string, 4> lines = Summary(window(), booklet);
    for (size_t i = 0; i < lines.size(); i++)
        ShowText(summary_lines[i], lines[i]);
    ShowText(IDC_FOLDING_NOTE, ASG_IsInterleaved(booklet.binding)
                                   ? ASG_Text(IDS_FOLD_ALL_SHEETS_TOGETHER)
                                   : fold_each_sheet_);
    // It keeps its room, which is measured only once.
    platform::ShowWindow(Item(IDC_FOLDING_NOTE), booklet.pages_per_side == 1 ? SW_HIDE : SW_SHOW);
}

// A screen reader asks so for the name of a button without a text. The label below has it.
void DLG_BindingOptionsDlg::OnToolTipText(NotifyHeader& notice) {
    for (PictureChoices choices : std::initializer_list<PictureChoices>{edge_choices, page_choices})
        for (const PictureChoice& choice : choices)
            if (notice.id == Item(choice.button))
                static_cast<ToolTipText&>(notice).text = GetWindowText(Item(choice.label));
}

void DLG_BindingOptionsDlg::ChooseBinding(ASG_Binding binding) {
    settings_.SetBindingIndex(PlaceIn(settings_.GetBindingList(), binding));
}

void DLG_BindingOptionsDlg::OnEdge(uint32_t button) {
    const auto edge = static_cast<ASG_Binding>(button - IDC_BINDING_NONE);
    ChooseBinding(
        DLG_BindingAtEdge(edge, settings_.GetBookletBinding(), settings_.GetBindingList()));
}

void DLG_BindingOptionsDlg::OnFolding(uint32_t button) {
    ChooseBinding(
        DLG_BindingFolded(button == IDC_FOLDING_INTERLEAVED, settings_.GetBookletBinding()));
}

void DLG_BindingOptionsDlg::OnPagesPerSide(uint32_t button) {
    const int pages = button == IDC_ONE_PAGE_A_SIDE ? 1 : 2;
    settings_.SetPagesPerSideIndex(PlaceIn(settings_.GetPagesPerSideList(), pages));
}
