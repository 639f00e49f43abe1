#include "albumist/shell/testing/read_out.h"

#include <algorithm>

#include "albumist/toolkit/scene/root.h"
#include "platform/classes/window_object.h"
#include "platform/windows/accessible.h"
#include "platform/windows/painting.h"

using namespace platform;

namespace {

// Lines are broken where there is room.
std::string WithoutBlanks(std::string text) {
    std::erase_if(text, [](char c) { return c == ' ' || c == '\n' || c == '\r' || c == '\t'; });
    return text;
}

void AddTold(const Accessible& object, std::vector<std::string>& told) {
    for (const std::string& text : {object.name, object.value, object.key})
        told.push_back(WithoutBlanks(text));
    for (const Accessible& part : object.parts)
        AddTold(part, told);
}

} // namespace

std::vector<std::string> FindTextsNotReadOut() {
    std::vector<std::string> told, shown;
    // Asked first: of what a scene shows later by itself, a screen reader does not hear.
    for (const Accessible& window : DescribeWindows())
        AddTold(window, told);
    for (const WindowHandle top : EnumWindows()) {
        if (!IsWindowVisible(top))
            continue;
        if (auto* root = dynamic_cast<VQK_Root*>(CWnd::FromHandle(top)))
            for (const vwd_seen_text& seen : vwd_find_texts(root->GetDisplay(), root->GetNode()))
                shown.push_back(seen.text);
        std::vector<WindowHandle> windows = GetDescendants(top);
        windows.push_back(top);
        for (const WindowHandle window : windows)
            if (IsWindowVisible(window))
                for (const WrittenText& written : GetWrittenTexts(window))
                    shown.push_back(written.text);
    }
    std::erase_if(shown, [&](const std::string& text) {
        return std::ranges::any_of(told, [&](const std::string& one) {
            return one.find(WithoutBlanks(text)) != std::string::npos;
        });
    });
    return shown;
}
