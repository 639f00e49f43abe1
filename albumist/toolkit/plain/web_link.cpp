#include "albumist/toolkit/plain/web_link.h"

#include "albumist/language/application.h"
#include "albumist/language/toolkit.h"
#include "albumist/toolkit/look/services.h"
#include "albumist/toolkit/plain/message_boxes.h"
#include "platform/dialogs/resource_module.h"
#include "platform/shell/execute.h"

using namespace platform;

std::optional<std::string> BuildWebLink(unsigned id) {
    const std::optional<std::string> address = LoadString(id);
    if (!address || !address->ends_with('?'))
        return address;
    const std::string product = LoadText(IDS_LINK_PRODUCT);
    const std::string language = LoadText(IDS_LINK_LANGUAGE);
    std::vector<MessageValue> values = {std::string_view(product), std::string_view(language)};
    for (const int number : VQK_GetServices().GetProgramVersion())
        values.emplace_back(number);
    return *address + FormatInOrder(LoadText(IDS_LINK_QUERY), values);
}

void OpenWebLink(unsigned id) {
    const std::optional<std::string> address = BuildWebLink(id);
    if (address && ShellExecute(*address) < shell_opened)
        ShowErrorMessage(IDS_NO_BROWSER);
}
