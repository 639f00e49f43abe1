#include "albumist/export/frame_maker.h"

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_printing.h"
#include "albumist/export/frame_files.h"
#include "albumist/export/qualities.h"
#include "albumist/export/writing.h"
#include "albumist/foundation/script_native.h"
#include "albumist/language/export.h"
#include "platform/base/scoped_value.h"
#include "platform/dialogs/resource_module.h"

namespace {

// Any script can make a memory block, so only that of the maker which is at work is believed.
EW_FrameMaker* working_maker = nullptr;

std::string GenerateToken(ici::Call& call, script::Memory maker, std::string_view name) {
    if (!working_maker || maker.bytes().data() != static_cast<void*>(working_maker))
        call.bad_argument(0);
    try {
        return working_maker->ExpandToken(name);
    } catch (const platform::CException&) {
        throw std::runtime_error("EWFM_generate_token failure");
    }
}

void AddFileOfScript(std::string_view path, std::string_view contents) {
    if (!working_maker)
        throw std::runtime_error("no web album is being made");
    working_maker->AddFile({std::string(path), std::string(contents)});
}

constexpr ici::Native export_natives[] = {
    script::Native<GenerateToken>("EWFM_generate_token"),
    script::Native<AddFileOfScript>("EWFM_add_file"),
};

} // namespace

void EWFM_RegisterScriptFunctions() {
    RegisterNatives(export_natives);
}

// A block without length: scripts can hand it back, but not look into it.
ici::Value EW_FrameMaker::ToScript() const {
    return Scripting().make_memory(const_cast<EW_FrameMaker*>(this), 0, 1, nullptr);
}

void EW_FrameMaker::Setup(const std::string& folder, const std::string& stamp, int level,
                          double page_scale, const UT_Rect& bounds) {
    root_ = folder;
    stamp_ = stamp;
    level_ = level;
    page_scale_ = page_scale;
    bounds_ = bounds;
    page_count_ = document_.printing().GetNumPrintablePages();
    page_number_ = 0;
    photo_number_ = 1;
    files_.clear();
}

std::vector<EW_FilePattern> EW_FrameMaker::BuildFileLists() {
    using namespace frame_files;
    std::vector<EW_FilePattern> files = {{"", EW_page_file_pattern}};
    for (const char* name : {main_page, spacer, arrows, thumbnails, topbar})
        files.push_back({"", EW_PatternOfName(name)});
    for (const Artwork& picture : artwork)
        files.push_back({EW_artwork_folder, EW_PatternOfName(picture.file)});
    return files;
}

bool EW_FrameMaker::GenerateNext() {
    const platform::ScopedValue at_work(working_maker, this);
    try {
        if (page_number_ == 0)
            MakeFrameset();
        else if (page_number_ <= page_count_)
            MakeAlbumPage();
        else
            MakeFrames();
    } catch (const platform::CInternalException& failure) {
        failure.Log();
        throw platform::CException(platform::LoadText(IDS_EXPORT_NO_WEB_PAGES));
    }
    return page_number_++ <= page_count_;
}

std::string EW_FrameMaker::GetMainPagePath() const {
    return root_ + frame_files::main_page;
}

void EW_FrameMaker::MakeFrameset() {
    for (const frame_files::Artwork& picture : frame_files::artwork)
        AddFile(EW_MakePicture(root_ + EW_artwork_folder + picture.file, picture.resource));
    script::call("alb_ewfm_write_common_file", "ici/ewfm_spacer_html", root_ + frame_files::spacer);
    script::call("alb_ewfm_generate_main_page", *this, GetMainPagePath());
}

void EW_FrameMaker::MakeAlbumPage() {
    page_ = ICI_Hold(document_.pages().GetPages()->at(static_cast<size_t>(page_number_ - 1)));
    script::call("alb_ewfm_gen_page", *this, EW_qualities[level_].script_name,
                 root_ + EW_PageFile(page_number_));
}

void EW_FrameMaker::MakeFrames() {
    script::call("alb_ewfm_generate_arrows_page", *this, root_ + frame_files::arrows);
    script::call("alb_ewfm_generate_thumbnail_page", *this, root_ + frame_files::thumbnails);
    script::call("alb_ewfm_generate_topbar_page", *this, root_ + frame_files::topbar);
}
