#include "albumist/export/texts.h"

#include "albumist/language/export.h"
#include "platform/base/text.h"
#include "platform/classes/usual_parent.h"
#include "platform/dialogs/message_box.h"
#include "platform/dialogs/resource_module.h"

namespace {

int ShowWarning(const std::string& text, platform::MessageBoxFlags buttons) {
    return platform::MessageBox(platform::UsualParent(), text,
                                platform::LoadText(IDS_EXPORT_CAPTION),
                                platform::MB_ICONWARNING | buttons);
}

} // namespace

std::string EW_Text(unsigned id, platform::MessageValue insert) {
    return platform::FormatInOrder(platform::LoadText(id), {&insert, 1});
}

void EW_Warn(const std::string& text) {
    ShowWarning(text, platform::MB_OK);
}

bool EW_Confirm(const std::string& question) {
    constexpr platform::MessageBoxFlags buttons = platform::MB_YESNO | platform::MB_DEFBUTTON2;
    return ShowWarning(question, buttons) == platform::IDYES;
}

std::string EW_Escape(std::string_view text) {
    constexpr std::u32string_view special = U"<>&\"'[]\\";
    std::string escaped;
    for (const char32_t character : platform::CodePoints(text)) {
        if (character < ' ' || character > 127 || special.find(character) != special.npos)
            escaped += "&#" + std::to_string(static_cast<uint32_t>(character)) + ";";
        else
            escaped += static_cast<char>(character);
    }
    return escaped;
}
