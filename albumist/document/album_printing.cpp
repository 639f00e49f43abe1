#include "albumist/document/album_printing.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_settings.h"
#include "albumist/document/album_shell.h"
#include "albumist/document/document_natives.h"
#include "albumist/document/print_client.h"
#include "albumist/foundation/script_call.h"
#include "albumist/foundation/text.h"
#include "albumist/language/document.h"
#include "albumist/language/printing.h"
#include "albumist/settings/print_selection.h"
#include "albumist/settings/printer/special_printer.h"
#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"
#include "platform/print/spooler.h"

namespace {

// NULL too when there is no struct.
ici::Value MemberOf(const ici::Value& settings, const ici::Value& key) {
    return settings.is(ici::Kind::Struct) ? ICI_Fetch(settings, key) : ici::Value();
}

} // namespace

AB_AlbumPrinting::AB_AlbumPrinting(AB_AlbumDoc& document)
    : document_(document), print_client_(GetAlbumShell().ConnectPrintClient()) {}

AB_AlbumPrinting::~AB_AlbumPrinting() = default;

bool AB_AlbumPrinting::ConfirmMissingPhotos() {
    ScriptFileWatch files;
    const auto list = script::call<std::string>("ALB_list_missing_photos", document_.album());
    if (files.gave_photos_up)
        return false;
    if (list.empty())
        return true;
    const std::string question =
        UT_SubstituteParams(platform::LoadText(IDS_GO_ON_WITHOUT_PHOTOS), list);
    return platform::AfxMessageBox(question, platform::MB_YESNO | platform::MB_ICONWARNING) ==
           platform::IDYES;
}

void AB_AlbumPrinting::NoteLostJob(const std::string& name, std::string_view reason) {
    print_result_.failed = true;
    lost_jobs_.Add(name, reason);
}

void AB_AlbumPrinting::TellOfLostJobs() {
    if (is_sending_ || IsPrinting() || lost_jobs_.names.empty())
        return;
    const platform::LostJobs told = std::exchange(lost_jobs_, {});
    RefusePrinting(IDS_PAGES_LOST, told.ListReasons(), ListJobs(told.names));
}

std::string AB_AlbumPrinting::ListJobs(const std::vector<std::string>& names) const {
    return platform::ListJobNames(names, cover_names_);
}

void AB_AlbumPrinting::NoteCovers(const std::string& title) {
    const std::string start = title + " - ";
    std::erase_if(cover_names_, [&](const auto& cover) { return cover.first.starts_with(start); });
    if (document_.stored_settings().GetFrontCoverState() == ASG_ItemState::on)
        cover_names_[start + "1"] = platform::LoadText(IDS_FRONT_COVER);
    if (document_.stored_settings().GetBackCoverState() == ASG_ItemState::on)
        cover_names_[start + std::to_string(GetNumPrintablePages())] =
            platform::LoadText(IDS_BACK_COVER);
}

int AB_AlbumPrinting::GetNumPrintablePages() {
    return script::call<int>("ALB_get_num_printable_pages", document_.album());
}

bool AB_AlbumPrinting::CanPrint() {
    return GetNumPrintablePages() > 0;
}

bool AB_AlbumPrinting::CanPrintNow() {
    return !GetAlbumShell().GetPrinter().GetDriverName().empty() && print_client_->IsConnected() &&
           CanPrint();
}

bool AB_AlbumPrinting::IsPrinting() {
    return print_client_->HasMyJobs();
}

bool AB_AlbumPrinting::IsUnderWay() {
    return IsPrinting() || platform::HasSentJobs();
}

void AB_AlbumPrinting::Stop() {
    print_client_->CancelMyJobs();
    platform::CancelSentJobs();
    TellOfLostJobs();
}

bool AB_AlbumPrinting::StandsStill() {
    constexpr std::chrono::seconds unusual(1);
    return IsPrinting() && std::chrono::steady_clock::now() - newest_progress_ > unusual;
}

ici::Root AB_AlbumPrinting::GetPrintScriptGobForPageIndex(int index) {
    return script::call<ici::Root>("ALB_get_print_igob_for_page_index", document_.album(), index);
}

ici::Root AB_AlbumPrinting::GetFixedPerforations() {
    return script::call<ici::Root>("ALB_get_fixed_perforations", document_.album());
}

RC_Ptr<PRT_RenderMap> AB_AlbumPrinting::GetRenderMap() {
    return ICI_GetHandle<PRT_RenderMap>(
        MemberOf(document_.stored_settings().GetBookletSettings(), "render_page_map_"_key));
}

void AB_AlbumPrinting::ApplyPerforationOffset(UT_Matrix& matrix) {
    constexpr int size_is_without_strips = 1;
    const ici::Root printer = document_.stored_settings().GetPrinterSettings();
    const ici::Value kind = MemberOf(printer, "paper_dimension_type"_key);
    if (!kind.is(ici::Kind::Int) || kind.integer() != size_is_without_strips)
        return;
    const ici::Value strips = MemberOf(printer, "perforation_breakoffs"_key);
    const ici::Value left = MemberOf(strips, "left"_key);
    const ici::Value bottom = MemberOf(strips, "bottom"_key);
    if (left.is(ici::Kind::Float) && bottom.is(ici::Kind::Float))
        matrix += UT_Point{-left.real(), -bottom.real()};
}
