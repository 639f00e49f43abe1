#include "albumist/export/web_exporter.h"

#include "albumist/document/album_doc.h"
#include "albumist/export/texts.h"
#include "albumist/export/writing.h"
#include "albumist/language/export.h"
#include "platform/dialogs/resource_module.h"

namespace {

struct LinkPicture {
    unsigned file_name;
    const char* resource;
};
constexpr LinkPicture link_pictures[] = {
    {IDS_EXPORT_FIRST_LINK, "EW_FIRST_LINK"},
    {IDS_EXPORT_LAST_LINK, "EW_LAST_LINK"},
    {IDS_EXPORT_PREV_LINK, "EW_PREV_LINK"},
    {IDS_EXPORT_NEXT_LINK, "EW_NEXT_LINK"},
};

constexpr char web_page_form[] =
    "<HTML>\n"
    "<HEAD>\n"
    "\t<TITLE>%s</TITLE>\n"
    "</HEAD>\n"
    "<BODY BGCOLOR=WHITE>\n"
    "<CENTER>\n"
    "\t<TABLE COLS=1 WIDTH=%d CELLPADDING=0 CELLSPACING=0 BORDER=0>\n"
    "\t\t<TR>\n"
    "\t\t\t<TD>\n"
    "\t\t\t\t<TABLE CELLPADDING=0 CELLSPACING=0 BORDER=0 WIDTH=100%%>\n"
    "\t\t\t\t\t<TR>\n"
    "\t\t\t\t\t\t<TD ALIGN=LEFT VALIGN=CENTER WIDTH=100>%s</TD>\n"
    "\t\t\t\t\t\t<TD ALIGN=CENTER VALIGN=CENTER><B>Page %d of %d</B></TD>\n"
    "\t\t\t\t\t\t<TD ALIGN=RIGHT VALIGN=CENTER WIDTH=100>%s</TD>\n"
    "\t\t\t\t</TABLE>\n"
    "\t\t\t</TD>\n"
    "\t\t</TR>\n"
    "\t\t<TR>\n"
    "\t\t\t<TD>\n"
    "\t\t\t\t<font size=\"-2\">&nbsp;</font>\t\t\t</TD>\n"
    "\t\t</TR>\n"
    "\t\t<TR>\n"
    "\t\t\t<TD>\n"
    "\t\t\t\t<TABLE CELLPADDING=0 CELLSPACING=0 BORDER=1><TR><TD>"
    "<IMG SRC=\"%s\" BORDER=0></TD></TR></TABLE>\n"
    "\t\t\t</TD>\n"
    "\t\t</TR>\n"
    "\t</TABLE>\n"
    "</CENTER>\n"
    "</BODY>\n"
    "</HTML>\n";

std::vector<EW_FilePattern> FilesOfWebPages() {
    std::vector<EW_FilePattern> files = {{EW_pages_folder, EW_page_image_pattern},
                                         {"", EW_page_file_pattern}};
    for (const LinkPicture& picture : link_pictures)
        files.push_back({"", EW_PatternOfName(platform::LoadText(picture.file_name))});
    return files;
}

std::string LinkTo(int page, unsigned picture) {
    return "<A HREF=\"" + EW_PageFile(page) + "\"><IMG SRC=\"" +
           EW_Escape(platform::LoadText(picture)) + "\" BORDER=0></A>";
}

} // namespace

EW_WebExporter::EW_WebExporter(AB_AlbumDoc& document, EW_ExporterProgressClient& client)
    : EW_SingleExporter(document, client, FilesOfWebPages()) {}

std::string EW_WebExporter::GetPageFile(int page) const {
    return EW_pages_folder + EW_PageImage(page, stamp_);
}

std::string EW_WebExporter::GetResultPath() const {
    return folder_ + EW_PageFile(1);
}

std::vector<EW_SmallFile> EW_WebExporter::MakeWebPages() const {
    std::vector<EW_SmallFile> files;
    const UT_Rect bounds = document_.GetAlbumRenderBounds();
    const int width = static_cast<int>(bounds.xmax - bounds.xmin);
    for (int page = 1; page <= page_count_; page++)
        files.push_back({folder_ + EW_PageFile(page), GetPageText(page, width)});
    if (page_count_ > 1)
        for (const LinkPicture& picture : link_pictures)
            files.push_back(
                EW_MakePicture(folder_ + platform::LoadText(picture.file_name), picture.resource));
    return files;
}

std::string EW_WebExporter::GetPageText(int page, int width) const {
    std::string back, onward;
    if (page > 1)
        back = LinkTo(1, IDS_EXPORT_FIRST_LINK) + LinkTo(page - 1, IDS_EXPORT_PREV_LINK);
    if (page < page_count_)
        onward = LinkTo(page + 1, IDS_EXPORT_NEXT_LINK) + LinkTo(page_count_, IDS_EXPORT_LAST_LINK);
    const std::string title = EW_Escape(EW_Text(IDS_EXPORT_PAGE_TITLE, page));
    const std::string image = GetPageFile(page);
    const platform::MessageValue values[] = {title, width, back, page, page_count_, onward, image};
    return platform::FormatInOrder(web_page_form, values);
}
