#include "albumist/toolkit/files/params.h"

#include <cctype>

#include "albumist/toolkit/files/typed_names.h"
#include "platform/base/path.h"
#include "platform/classes/document_template.h"
#include "platform/dialogs/resource_module.h"

using namespace platform;

void FD_FileDialogParams::AddFilter(std::string_view name, std::string_view extension) {
    if (name.empty() || extension.empty())
        return;
    const std::string_view last = PathFindExtension(extension);
    if (default_extension.empty() && last.size() > 1 &&
        std::isalnum(static_cast<unsigned char>(last[1])))
        default_extension = last;
    filter += std::string(name) + "|*" + std::string(extension) + "|";
}

void FD_FileDialogParams::AddTemplateFilter(const CDocTemplate& kind) {
    AddFilter(kind.GetDocString(DocString::filter_name),
              kind.GetDocString(DocString::filter_extension));
}

void FD_FileDialogParams::AddAllFilesFilter() {
    AddFilter(LoadStandardText(text_all_files), ".*");
}

std::vector<std::string> FD_FileDialogParams::SplitFilter() const {
    return FD_SplitTokens(filter, "|");
}
