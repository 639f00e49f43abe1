// The web album. Frames that were opened as files may not touch each other, so the frameset alone
// knows the page that is shown, and the others post their wishes to it.

#include <algorithm>

#include "albumist/document/album_doc.h"
#include "albumist/export/exporters.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/export.h"
#include "platform/base/path.h"
#include "platform/base/text.h"

namespace {

struct WebAlbumLevel {
    double width, height, thumbnail, photo_pixels;
    const char* columns;
};
constexpr WebAlbumLevel web_album_levels[] = {{312, 270, 78, 100000, "*,90,400,170,*"},
                                              {430, 295, 113, 200000, "*,90,540,200,*"},
                                              {650, 445, 140, 400000, "*,90,700,240,*"}};

constexpr char frame_head[] = R"(<!DOCTYPE html>
<meta charset="utf-8">
<style>
body { margin: 16px 0; font: 13px "Noto Sans", sans-serif; color: #4B6478; text-align: center }
a, button { color: inherit; font: inherit; text-decoration: none; cursor: pointer }
button { width: 80px; margin: 4px; padding: 5px 0; background: white; border: 1px solid #C5D0DC;
         border-radius: 6px }
button:hover { background: #2C6CBC; color: white }
img { display: block; margin: 8px auto; box-shadow: 0 1px 5px #9EACBA }
.shown img { outline: 3px solid #2C6CBC }
</style>
)";
constexpr char frameset_script[] = R"(var selected_page = 1;
onmessage = function (event) {
    var wish = event.data;
    if (wish.shown) {
        selected_page = wish.shown;
        frames[4].postMessage(selected_page, "*");
        return;
    }
    var page = {first: 1, prev: selected_page - 1, next: selected_page + 1, last: total_pages,
                advance: selected_page % total_pages + 1}[wish];
    if (page >= 1 && page <= total_pages)
        document.getElementsByName("pages")[0].src = "page_" + page + ".html";
};
</script>
)";
constexpr char arrows_body[] =
    R"html(<button onclick="parent.postMessage('first', '*')">First</button>
<button onclick="parent.postMessage('prev', '*')">Previous</button>
<button onclick="parent.postMessage('next', '*')">Next</button>
<button onclick="parent.postMessage('last', '*')">Last</button>
)html";
constexpr char thumbnails_script[] = R"(<script>
onmessage = function (event) {
    for (var link of document.links)
        link.className = link.id == event.data ? "shown" : "";
    document.getElementById(event.data).scrollIntoView({block: "nearest"});
};
</script>
)";
constexpr char slide_show[] = R"(<button id="show">Slide show</button>
<script>
var timer = 0;
document.getElementById("show").onclick = function () {
    timer = timer ? clearInterval(timer) : setInterval(() => parent.postMessage("advance", "*"), 5000);
    this.textContent = timer ? "Stop" : "Slide show";
};
</script>
)";

// A photo's name without what means something in a link or in a pattern of file names.
std::string SafePhotoName(std::string_view name) {
    constexpr std::u32string_view unsafe = U" #%\"'<>&?\uF05C\uF03A";
    std::string safe;
    for (const char32_t character : platform::CodePoints(name.substr(0, name.find('.'))))
        platform::AppendCharacter(
            safe, character < ' ' || unsafe.find(character) != unsafe.npos ? U'_' : character);
    return safe;
}

class EW_FrameExporter : public EW_Exporter {
    using EW_Exporter::EW_Exporter;

    std::vector<OwnFiles> GetOwnFiles() const override {
        return {{"", R"((spacer|arrows|thumbnails|topbar|main|page_\d+)\.html)"},
                {"pages", R"(page_\d+_\d+_(export|thumbnail)\.jpg)"},
                {"photos", R"(photo_\d+_.*_\d+_export\.jpg)"}};
    }

    std::vector<Step> PlanSteps() override {
        const WebAlbumLevel& level = web_album_levels[level_];
        const UT_Rect bounds = document_.GetAlbumRenderBounds();
        const double width = bounds.xmax - bounds.xmin, height = bounds.ymax - bounds.ymin;
        scale_ = std::min(level.width / width, level.height / height);
        std::vector<Step> steps = {
            PagesStep(scale_, "pages/" + PageImage("%s"), IDS_EXPORT_PAGE_STATUS),
            PagesStep(level.thumbnail / std::max(width, height),
                      "pages/" + PageImage("%s", "thumbnail"), IDS_EXPORT_THUMBNAIL_STATUS)};
        const ici::Root pages = document_.GetPages();
        maps_.assign(pages.get().size(), "");
        int number = 0;
        for (size_t page = 0; page < maps_.size(); page++) {
            const ici::Root photos = document_.PagePhotos(pages.get().at(page));
            for (size_t index = 0; index < photos.get().size(); index++) {
                const auto photo = std::make_shared<ici::Root>(ICI_Hold(photos.get().at(index)));
                const std::string name(
                    platform::PathStripPath(document_.PhotoGetImagePath(photo->get())));
                const std::string file = "photos/photo_" + std::to_string(++number) + "_" +
                                         SafePhotoName(name) + "_" + stamp_ + "_export.jpg";
                maps_[page] += "<area shape=\"poly\" target=\"photoWindow\" coords=\"" +
                               Corners(pages.get().at(page), photo->get(), bounds) + "\" href=\"" +
                               EW_Escape(file) + "\" title=\"" +
                               EW_Escape(platform::DisplayPath(name)) + "\">\n";
                const auto job = [this, photo, file, pixels = level.photo_pixels] {
                    return document_.GetPhotoScriptForRender(pixels, folder_ + file, photo->get());
                };
                steps.push_back({job, IDS_EXPORT_PHOTO_STATUS, number});
            }
        }
        return steps;
    }

    // Of the photo's frame, in pixels of the page's picture.
    std::string Corners(const ici::Value& page, const ici::Value& photo, const UT_Rect& bounds) {
        const ici::Root info = document_.PhotoGetInfo(photo);
        const auto corners =
            script::call<ici::Root>("usqmx_to_coords", ICI_Fetch(info.get(), "frame_usqmx"_key));
        const double bottom = ICI_FetchFloat(page, "height"_key) - bounds.ymax;
        std::string text;
        for (size_t index = 0; index < corners.get().size(); index++) {
            const ici::Value& corner = corners.get().at(index);
            const double x = ICI_2float(corner.at(0)) - bounds.xmin;
            const double y = bounds.ymax - bounds.ymin - (ICI_2float(corner.at(1)) - bottom);
            text += (index ? "," : "") + std::to_string(static_cast<int>(scale_ * x)) + "," +
                    std::to_string(static_cast<int>(scale_ * y));
        }
        return text;
    }

    std::string Finalise() override {
        const std::string head = frame_head, total = std::to_string(page_count_);
        std::string title, thumbnails;
        document_.GetTitleWithoutExtension(title);
        title = EW_Escape(title);
        for (size_t page = 0; page < std::min(maps_.size(), static_cast<size_t>(page_count_));
             page++) {
            const std::string number = std::to_string(page + 1), file = "page_" + number + ".html";
            Write(file, head + "<img usemap=\"#map1\" src=\"pages/" + PageImage(number) + "\">\n" +
                            EW_Escape(EW_Text(IDS_EXPORT_PAGE_TITLE, number)) + "/" + total +
                            "\n<map name=\"map1\">\n" + maps_[page] +
                            "</map>\n<script>parent.postMessage({shown: " + number +
                            "}, \"*\")</script>\n");
            thumbnails += "<a id=\"" + number + "\" target=\"pages\" href=\"" + file +
                          (page ? "\"" : "\" class=\"shown\"") + "><img src=\"pages/" +
                          PageImage(number, "thumbnail") + "\">" + number + "/" + total + "</a>\n";
        }
        Write("spacer.html", head + "<title>Spacer</title><br><br>\n");
        Write("arrows.html", head + arrows_body);
        Write("thumbnails.html", head + thumbnails + thumbnails_script);
        Write("topbar.html",
              head +
                  "<body style=\"background: #E3EAF2; margin: 20px\">\n"
                  "<a href=\"main.html\" target=\"_top\" style=\"font-size: 20px; margin: 16px\">" +
                  title + "</a>\n" + slide_show);
        Write("main.html",
              "<!DOCTYPE html>\n<title>" + title +
                  "</title>\n<script>\nvar total_pages = " + total + ";\n" + frameset_script +
                  "<frameset rows=\"80,*\" border=\"0\">\n<frame name=\"topbar\" "
                  "src=\"topbar.html\" scrolling=\"no\">\n"
                  "<frameset border=\"0\" cols=\"" +
                  web_album_levels[level_].columns +
                  "\">\n"
                  "<frame name=\"l_space\" src=\"spacer.html\">\n<frame name=\"arrows\" "
                  "src=\"arrows.html\">\n"
                  "<frame name=\"pages\" src=\"page_1.html\">\n<frame name=\"thumbnails\" "
                  "src=\"thumbnails.html\">\n"
                  "<frame name=\"r_space\" src=\"spacer.html\">\n</frameset>\n</frameset>\n");
        return folder_ + "main.html";
    }

    double scale_ = 1;
    std::vector<std::string> maps_; // The links to the photos of each page.
};

} // namespace

std::unique_ptr<EW_Exporter> EW_MakeFrameExporter(AB_AlbumDoc& document,
                                                  EW_ExporterProgressClient& client) {
    return std::make_unique<EW_FrameExporter>(document, client);
}
