// The exports that need one job only.

#include "albumist/document/album_doc.h"
#include "albumist/export/exporters.h"
#include "albumist/language/export.h"

namespace {

constexpr char page_pictures[] = R"(page_\d+_\d+_export\.jpg)";

class EW_ImageExporter : public EW_Exporter {
    using EW_Exporter::EW_Exporter;
    std::vector<OwnFiles> GetOwnFiles() const override { return {{"", page_pictures}}; }
    std::vector<Step> PlanSteps() override {
        return {PagesStep(GetResolution(), PageImage("%s"), IDS_EXPORT_PAGE_STATUS)};
    }
    std::string Finalise() override { return folder_; }
};

class EW_WebExporter : public EW_Exporter {
    using EW_Exporter::EW_Exporter;
    static constexpr std::pair<unsigned, const char*> links[] = {
        {IDS_EXPORT_FIRST_LINK, "EW_FIRST_LINK"},
        {IDS_EXPORT_LAST_LINK, "EW_LAST_LINK"},
        {IDS_EXPORT_PREV_LINK, "EW_PREV_LINK"},
        {IDS_EXPORT_NEXT_LINK, "EW_NEXT_LINK"}};

    std::vector<OwnFiles> GetOwnFiles() const override {
        std::vector<OwnFiles> own = {{"pages", page_pictures}, {"", R"(page_\d+\.html)"}};
        for (const auto& link : links) {
            std::string name = EW_Text(link.first);
            own.push_back({"", name.insert(name.rfind('.'), "\\")});
        }
        return own;
    }
    std::vector<Step> PlanSteps() override {
        return {PagesStep(GetResolution(), "pages/" + PageImage("%s"), IDS_EXPORT_PAGE_STATUS)};
    }
    std::string Finalise() override {
        for (int page = 1; page <= page_count_; page++)
            Write(PageFile(page), PageText(page));
        if (page_count_ > 1)
            for (const auto& [name, resource] : links)
                WritePicture(EW_Text(name), resource);
        return folder_ + PageFile(1);
    }

    static std::string PageFile(int page) { return "page_" + std::to_string(page) + ".html"; }
    static std::string Link(int page, unsigned picture) {
        return "<A HREF=\"" + PageFile(page) + "\"><IMG SRC=\"" + EW_Text(picture) +
               "\" BORDER=0></A>";
    }
    std::string PageText(int page) const {
        std::string left, right;
        if (page > 1)
            left = Link(1, IDS_EXPORT_FIRST_LINK) + Link(page - 1, IDS_EXPORT_PREV_LINK);
        if (page < page_count_)
            right = Link(page + 1, IDS_EXPORT_NEXT_LINK) + Link(page_count_, IDS_EXPORT_LAST_LINK);
        const UT_Rect bounds = document_.GetAlbumRenderBounds();
        const std::string number = std::to_string(page);
        return "<HTML>\n<HEAD>\n\t<TITLE>" + EW_Escape(EW_Text(IDS_EXPORT_PAGE_TITLE, number)) +
               "</TITLE>\n</HEAD>\n<BODY BGCOLOR=WHITE>\n<CENTER>\n\t<TABLE COLS=1 WIDTH=" +
               std::to_string(static_cast<int>(bounds.xmax - bounds.xmin)) +
               " CELLPADDING=0 CELLSPACING=0 BORDER=0>\n\t\t<TR>\n\t\t\t<TD>\n"
               "\t\t\t\t<TABLE CELLPADDING=0 CELLSPACING=0 BORDER=0 WIDTH=100%>\n\t\t\t\t\t<TR>\n"
               "\t\t\t\t\t\t<TD ALIGN=LEFT VALIGN=CENTER WIDTH=100>" +
               left + "</TD>\n\t\t\t\t\t\t<TD ALIGN=CENTER VALIGN=CENTER><B>Page " + number +
               " of " + std::to_string(page_count_) +
               "</B></TD>\n\t\t\t\t\t\t<TD ALIGN=RIGHT VALIGN=CENTER WIDTH=100>" + right +
               "</TD>\n\t\t\t\t</TABLE>\n\t\t\t</TD>\n\t\t</TR>\n"
               "\t\t<TR>\n\t\t\t<TD>\n\t\t\t\t<font "
               "size=\"-2\">&nbsp;</font>\t\t\t</TD>\n\t\t</TR>\n"
               "\t\t<TR>\n\t\t\t<TD>\n\t\t\t\t<TABLE CELLPADDING=0 CELLSPACING=0 BORDER=1><TR><TD>"
               "<IMG SRC=\"pages/" +
               PageImage(number) +
               "\" BORDER=0></TD></TR></TABLE>\n\t\t\t</TD>\n\t\t</TR>\n"
               "\t</TABLE>\n</CENTER>\n</BODY>\n</HTML>\n";
    }
};

} // namespace

std::unique_ptr<EW_Exporter> EW_MakeImageExporter(AB_AlbumDoc& document,
                                                  EW_ExporterProgressClient& client) {
    return std::make_unique<EW_ImageExporter>(document, client);
}

std::unique_ptr<EW_Exporter> EW_MakeWebExporter(AB_AlbumDoc& document,
                                                EW_ExporterProgressClient& client) {
    return std::make_unique<EW_WebExporter>(document, client);
}
