#include "albumist/document/layout_natives.h"

#include "albumist/document/layout/layout.h"
#include "albumist/foundation/geometry.h"
#include "albumist/foundation/preferences.h"
#include "albumist/foundation/script_native.h"

namespace {

const APP_Prefs* preferences = nullptr;

// ---- Reading

void ReadFixedSettings(const ici::Value& settings, AL_FixedSettings& fixed) {
    fixed.photoWidth = ICI_FetchFloat(settings, "photo_width"_key);
    fixed.photoHeight = ICI_FetchFloat(settings, "photo_height"_key);
    const ici::Value special = ICI_Fetch(settings, "special_desc"_key);
    if (special.is(ici::Kind::Struct))
        fixed.specialType = ICI_2string(ICI_Fetch(special, "type"_key));
    const ici::Value centres = ICI_Fetch(settings, "photo_centres"_key);
    if (!centres.is(ici::Kind::Array))
        ThrowAppError("settings passed to AL_fixed_layout_pages contains no positions");
    for (size_t i = 0; i < centres.size(); i++) {
        const UT_Point centre = UT_Point::FromScript(centres.at(i));
        fixed.centres.push_back({centre.x, centre.y});
    }
}

AL_PageArea ReadPageArea(const ici::Value& structure) {
    AL_PageArea area;
    area.width = ICI_FetchFloat(structure, "pa_Width"_key);
    area.height = ICI_FetchFloat(structure, "pa_Height"_key);
    area.layoutType = ICI_FetchInt(structure, "pa_Layout"_key);
    area.variation = ICI_FetchInt(structure, "pa_Variation"_key);
    area.variationChanged = ICI_FetchFlag(structure, "pa_VariationChanged"_key);
    area.sizeFactor = ICI_FetchFloat(structure, "pa_SizeFactor"_key);
    area.useAssisted = ICI_FetchFlag(structure, "pa_UseAssisted"_key);
    const ici::Value distribution = ICI_Fetch(structure, "pa_Distribution"_key);
    if (distribution.is(ici::Kind::Array))
        for (size_t i = 0; i < distribution.size(); i++)
            area.distribution.push_back(ICI_2int(distribution.at(i)));
    const ici::Value settings = ICI_Fetch(structure, "pa_FixedSettings"_key);
    if (settings.is(ici::Kind::Struct))
        area.fixed.emplace();
    // A wrong layout type is told before anything that is wrong inside the settings.
    AL_check_page_area(area);
    if (area.fixed)
        ReadFixedSettings(settings, *area.fixed);
    return area;
}

AL_Rect ReadRect(const ici::Value& structure) {
    AL_Rect rect;
    rect.width = ICI_FetchFloat(structure, "rect_Width"_key);
    rect.height = ICI_FetchFloat(structure, "rect_Height"_key);
    rect.x = ICI_FetchFloat(structure, "rect_XMid"_key);
    rect.y = ICI_FetchFloat(structure, "rect_YMid"_key);
    rect.rotation = ICI_FetchFloat(structure, "rect_RotateRadians"_key);
    rect.locked = ICI_FetchFlag(structure, "rect_IsPositionLocked"_key);
    rect.newness = ICI_FetchInt(structure, "rect_NewPhoto"_key);
    return rect;
}

// ---- Answering

ici::Value MakeRect(const AL_Rect& rect) {
    const ici::Value structure = Scripting().make_struct();
    ICI_Assign(structure, "rect_XMid"_key, rect.x);
    ICI_Assign(structure, "rect_YMid"_key, rect.y);
    ICI_Assign(structure, "rect_Width"_key, rect.width);
    ICI_Assign(structure, "rect_Height"_key, rect.height);
    ICI_Assign(structure, "rect_RotateRadians"_key, rect.rotation);
    ICI_Assign(structure, "rect_IsPositionLocked"_key, rect.locked ? 1 : 0);
    ICI_Assign(structure, "rect_NewPhoto"_key, rect.newness);
    return structure;
}

// The layouts' own errors are the program's.
template <class Work>
auto WithAppErrors(Work work) {
    try {
        return work();
    } catch (const AL_LayoutError& error) {
        throw AB_Exception(error.what());
    }
}

ici::Value LayoutPage(ici::Value page, script::Array photos) {
    if (!page.is(ici::Kind::Struct))
        ThrowAppError("Layout requires a full page layout info structure");
    return WithAppErrors([&] {
        const AL_PageArea area = ReadPageArea(page);
        std::vector<AL_Rect> rects;
        for (size_t i = 0; i < photos.size(); i++)
            rects.push_back(ReadRect(photos.at(i)));
        const CameraTurn turn = preferences->GetCameraRotationDirection()
                                    ? CameraTurn::clockwise
                                    : CameraTurn::counterClockwise;
        const int variation = AL_layout_page(area, turn, rects);
        const ici::Value result = Scripting().make_array(rects.size() + 1);
        for (const AL_Rect& rect : rects)
            Scripting().push(result, MakeRect(rect));
        Scripting().push(result, variation);
        return result;
    });
}

ici::Value GetFixedOptions(ici::Call& call) {
    int type = 0, variation = 0;
    double width = 0, height = 0;
    std::optional<ContactSheetSettings> sheet;
    if (call.count() == 4) {
        call.take("iffi", type, width, height, variation);
    } else {
        ici::Value information;
        sheet.emplace();
        call.take("iffiiio", type, width, height, variation, sheet->rows, sheet->columns,
                  information);
        sheet->withInformation = !information.is_null();
    }
    const AL_FixedOptionsResult options = WithAppErrors([&] {
        return AL_get_fixed_options(type, static_cast<float>(width), static_cast<float>(height),
                                    variation, sheet);
    });
    const ici::Value centres = Scripting().make_array(options.centres.size());
    for (const AL_Point& centre : options.centres)
        Scripting().push(centres, UT_Point{centre.x, centre.y}.ToScript());
    const ici::Value result = Scripting().make_struct();
    ICI_Assign(result, "photo_width"_key, options.photoWidth);
    ICI_Assign(result, "photo_height"_key, options.photoHeight);
    ICI_Assign(result, "photo_centres"_key, centres);
    if (options.autoclip)
        ICI_Assign(result, "autoclip"_key, "true"_key);
    ICI_Assign(result, "can_rotate"_key, "true"_key);
    return result;
}

int GetFixedNumber(int type) {
    return WithAppErrors([&] { return AL_get_fixed_number(type); });
}

// What goes wrong here is for whoever asked for the layout, not for the scripts in between.
constexpr ici::Native table[] = {
    script::ThrowingNative<LayoutPage>("AL_layout_page"),
    script::ThrowingNative<GetFixedOptions>("AL_get_fixed_options"),
    script::ThrowingNative<GetFixedNumber>("AL_get_fixed_number"),
};

} // namespace

void RegisterLayoutNatives(const APP_Prefs& user_preferences) {
    preferences = &user_preferences;
    RegisterNatives(table);
}
