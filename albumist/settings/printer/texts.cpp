#include "albumist/settings/printer/texts.h"

#include <algorithm>
#include <cerrno>

#include "albumist/foundation/exception.h"
#include "albumist/language/settings.h"
#include "platform/classes/application.h"
#include "platform/dialogs/resource_module.h"

std::string ASG_Text(unsigned id) {
    std::optional<std::string> text = platform::LoadString(id);
    if (!text)
        ThrowWin32Error(nullptr, ENOENT);
    return std::move(*text);
}

std::string ASG_Text(unsigned id, std::initializer_list<platform::MessageValue> values) {
    return platform::FormatInOrder(ASG_Text(id), {values.begin(), values.size()});
}

void ASG_ReportAdjustments(const std::vector<std::string>& lines) {
    std::string text;
    for (const std::string& line : lines) {
        if (!line.empty())
            text += "\n" + line;
    }
    if (!text.empty())
        platform::AfxMessageBox(ASG_Text(IDS_SETTINGS_ADJUSTED) + text, platform::MB_ICONWARNING);
}

bool ASG_HasAllTexts() {
    constexpr unsigned needed[] = {IDS_TYPE_FREE_LAYOUT,
                                   IDS_TYPE_CONTACT_SHEET,
                                   IDS_TYPE_PHOTO_SIZE,
                                   IDS_TYPE_ROWS_AND_COLUMNS,
                                   IDS_TYPE_ONE_PHOTO,
                                   IDS_TYPE_ONE_PHOTO_SPECIAL,
                                   IDS_BOUND_LEFT,
                                   IDS_BOUND_TOP,
                                   IDS_BOUND_LEFT_INTERLEAVED,
                                   IDS_BOUND_TOP_INTERLEAVED,
                                   IDS_DETAILS_NONE,
                                   IDS_DETAILS_FEW,
                                   IDS_DETAILS_SOME,
                                   IDS_DETAILS_ALL,
                                   IDS_MILLIMETRES,
                                   IDS_CUSTOM_PHOTO_SIZE,
                                   IDS_PHOTOS_IN_ROWS,
                                   IDS_PHOTOS_IN_ONE_ROW,
                                   IDS_PRINTER_FAILED,
                                   IDS_ALBUM_TYPE_UNUSABLE,
                                   IDS_NO_USABLE_PRINTER};
    return std::ranges::all_of(needed,
                               [](unsigned id) { return platform::LoadString(id).has_value(); });
}
