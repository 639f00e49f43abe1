// What the tokens of the web album's templates stand for: one table from name to function.

#include <functional>
#include <map>

#include "albumist/document/album_doc.h"
#include "albumist/document/album_pages.h"
#include "albumist/document/album_photos.h"
#include "albumist/export/frame_files.h"
#include "albumist/export/frame_maker.h"
#include "albumist/export/qualities.h"
#include "albumist/export/texts.h"
#include "albumist/foundation/files.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/export.h"
#include "platform/base/path.h"
#include "platform/dialogs/resource_module.h"

struct EW_FrameMaker::Tokens {
    using Maker = EW_FrameMaker;
    using Expansion = std::function<std::string(Maker&)>;
    using Table = std::map<std::string_view, Expansion>;

    // ---- Kinds of tokens

    static Expansion Fixed(std::string text) {
        return [text](Maker&) { return text; };
    }
    static Expansion ByQuality(const char* EW_Quality::*text) {
        return [text](Maker& maker) { return EW_qualities[maker.level_].*text; };
    }
    static Expansion Number(int Maker::*number) {
        return [number](Maker& maker) { return std::to_string(maker.*number); };
    }
    static Expansion Words(unsigned id) {
        return [id](Maker&) { return HtmlText(id); };
    }
    static Expansion ArrowLabel(unsigned id) {
        return [id](Maker&) { return HtmlText(IDS_WEB_GO_TO) + "<BR>" + HtmlText(id); };
    }
    static Expansion IndicatorName(const char* corner) {
        return [corner](Maker& maker) {
            return "indicator_" + std::to_string(maker.thumbnail_index_) + "_" + corner;
        };
    }

    static std::string HtmlText(unsigned id) { return EW_Escape(platform::LoadText(id)); }
    static std::string OutOfAll(int number, const Maker& maker) {
        return " " + std::to_string(number) + "/" + std::to_string(maker.page_count_);
    }

    // ---- The album and its pages

    static std::string SiteTitle(Maker& maker) {
        std::string title;
        if (!maker.document_.GetTitleWithoutExtension(title) || title.empty())
            return HtmlText(IDS_WEB_CAPTION);
        return EW_Escape(title);
    }
    static std::string PageTitle(Maker& maker) {
        return HtmlText(IDS_WEB_PAGE) + " " + std::to_string(maker.page_number_);
    }
    static std::string PageOutOfAll(Maker& maker) {
        return HtmlText(IDS_WEB_PAGE) + OutOfAll(maker.page_number_, maker);
    }
    static std::string PageImage(Maker& maker) {
        return EW_pages_folder + EW_PageImage(maker.page_number_, maker.stamp_);
    }

    // ---- The photos of a page

    static std::string PageMap(Maker& maker) {
        const ici::Root photos = maker.document_.pages().PagePhotos(maker.page_.get());
        std::string map;
        for (size_t index = 0; index < photos->size(); index++, maker.photo_number_++) {
            maker.photo_ = ICI_Hold(photos->at(index));
            map += script::call<std::string>("alb_ewfm_gen_map", maker);
        }
        return map;
    }
    static std::string PhotoCorners(Maker& maker) {
        const auto numbers =
            script::call<ici::Value>("alb_ewfm_get_photo_extents", maker.page_, maker.photo_,
                                     maker.page_scale_, maker.bounds_);
        std::string text;
        for (size_t index = 0; index < numbers.size(); index++)
            text += (index == 0 ? "" : ",") + std::to_string(ICI_2int(numbers.at(index)));
        return text;
    }
    static std::string PhotoFileName(Maker& maker) {
        const std::string path = maker.document_.photos().PhotoGetImagePath(maker.photo_.get());
        const std::string_view name = UT_PathFileName(path);
        if (name.empty() || name == path)
            ThrowAppError("A photo has no file.");
        return std::string(name);
    }
    static std::string PhotoImage(Maker& maker) {
        return EW_Escape(EW_photos_folder +
                         EW_PhotoImage(maker.photo_number_, PhotoFileName(maker), maker.stamp_));
    }
    static std::string PhotoName(Maker& maker) {
        std::string name = platform::DisplayPath(PhotoFileName(maker));
        std::erase(name, '\'');
        return EW_Escape(name);
    }

    // ---- Thumbnails

    static std::string AllThumbnails(Maker& maker) {
        std::string blocks;
        for (int& index = maker.thumbnail_index_ = 1; index <= maker.page_count_; index++)
            blocks += script::call<std::string>("alb_ewfm_gen_thumbnails_body", maker);
        return blocks;
    }
    static std::string ThumbnailPage(Maker& maker) { return EW_PageFile(maker.thumbnail_index_); }
    static std::string ThumbnailImage(Maker& maker) {
        return EW_pages_folder + EW_Thumbnail(maker.thumbnail_index_, maker.stamp_);
    }
    static std::string ThumbnailOutOfAll(Maker& maker) {
        return OutOfAll(maker.thumbnail_index_, maker);
    }

    static Table MakeTable();
};

EW_FrameMaker::Tokens::Table EW_FrameMaker::Tokens::MakeTable() {
    using namespace frame_files;
    const Expansion bar_width = ByQuality(&EW_Quality::bar_width);
    Table table = {
        {"ewfm_main_site_title", SiteTitle},
        {"ewfm_main_total_pages", Number(&Maker::page_count_)},
        {"ewfm_main_initial_selected_page", Fixed("1")},
        {"ewfm_main_frameset_cols", ByQuality(&EW_Quality::frame_columns)},
        {"ewfm_noframes_message", Words(IDS_WEB_NO_FRAMES)},
        {"ewfm_spacer_source", Fixed(spacer)},
        {"ewfm_arrows_source", Fixed(arrows)},
        {"ewfm_first_page_source", Fixed(EW_PageFile(1))},
        {"ewfm_thumbnails_source", Fixed(thumbnails)},
        {"ewfm_topbar_source", Fixed(topbar)},

        {"ewfm_page_title", PageTitle},
        {"ewfm_page_bg_colour", Fixed("#E3EAF2")},
        {"ewfm_page_map", PageMap},
        {"ewfm_page_image_source", PageImage},
        {"ewfm_page_n_of_m", PageOutOfAll},
        {"ewfm_page_n_of_m_size", ByQuality(&EW_Quality::page_number_size)},
        {"ewfm_page_javascript_source", Fixed("utils.js")},
        {"ewfm_page_javascript_off_warning", Words(IDS_WEB_NO_SCRIPTS)},
        {"ewfm_copyright", Words(IDS_WEB_MADE_WITH)},

        {"ewfm_photo_map_coordinates", PhotoCorners},
        {"ewfm_photo_map_photo_source", PhotoImage},
        {"ewfm_photo_map_mouseover", PhotoName},

        {"ewfm_thumbnails_body", AllThumbnails},
        {"ewfm_tn_top_left_indicator_name", IndicatorName("top_left")},
        {"ewfm_tn_top_right_indicator_name", IndicatorName("top_right")},
        {"ewfm_tn_bottom_left_indicator_name", IndicatorName("bottom_left")},
        {"ewfm_tn_bottom_right_indicator_name", IndicatorName("bottom_right")},
        {"ewfm_tn_thumb_left", Fixed("-3px")}, // A little below the indicators.
        {"ewfm_tn_thumb_anchor", Number(&Maker::thumbnail_index_)},
        {"ewfm_tn_thumb_to_select", Number(&Maker::thumbnail_index_)},
        {"ewfm_tn_thumb_page_to_load", ThumbnailPage},
        {"ewfm_tn_thumb_source", ThumbnailImage},
        {"ewfm_tn_thumb_n_of_m", ThumbnailOutOfAll},

        {"ewfm_ar_page_prefix", Fixed("page")},
        {"ewfm_ar_page_postfix", Fixed(".html")},
        {"ewfm_ar_thumbnails_source", Fixed(std::string(thumbnails) + "#")},
        {"ewfm_ar_first_arrow_label", ArrowLabel(IDS_WEB_FIRST_PAGE)},
        {"ewfm_ar_prev_arrow_label", ArrowLabel(IDS_WEB_PREVIOUS_PAGE)},
        {"ewfm_ar_next_arrow_label", ArrowLabel(IDS_WEB_NEXT_PAGE)},
        {"ewfm_ar_last_arrow_label", ArrowLabel(IDS_WEB_LAST_PAGE)},
        {"ewfm_ar_vertical_spacer", ByQuality(&EW_Quality::arrow_distance)},

        {"ewfm_tb_topbar_width", bar_width},
        {"ewfm_tb_support_width", bar_width},
        {"ewfm_tb_topbar_caption", Words(IDS_WEB_CAPTION)},
        {"ewfm_tb_topbar_caption_size", ByQuality(&EW_Quality::bar_caption_size)},
        {"ewfm_tb_slideshow_interval", Fixed("5000")},
        {"ewfm_tb_slideshow_caption", Words(IDS_WEB_SLIDE_SHOW)},
        {"ewfm_tb_slideshow_page_source_1", Fixed("page_")},
        {"ewfm_tb_slideshow_page_source_2", Fixed(".html")},
        {"ewfm_tb_slideshow_thumbnail_source", Fixed(thumbnails)},
        {"ewfm_tb_webpage_link", Fixed(main_page)},
        {"ewfm_tb_webpage_link_caption", Words(IDS_WEB_START)},
    };
    for (const Artwork& picture : artwork)
        table.emplace(picture.token, Fixed(std::string(EW_artwork_folder) + picture.file));
    return table;
}

std::string EW_FrameMaker::ExpandToken(std::string_view name) {
    static const Tokens::Table table = Tokens::MakeTable();
    const auto token = table.find(name);
    return token == table.end() ? "default handler result" : token->second(*this);
}
