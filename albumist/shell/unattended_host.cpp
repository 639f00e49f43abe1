#include "albumist/shell/unattended_host.h"

#include "platform/dialogs/message_box.h"

UnattendedHost& UnattendedHost::Install() {
    constexpr platform::Size screen{1280, 1024};
    MemoryHost::Install(screen); // Sets the keyboard and the density as for any display in memory.
    const auto host = std::make_shared<UnattendedHost>(screen);
    platform::SetHost(host);
    return *host;
}

std::optional<int> UnattendedHost::AnswerMessageBox(const std::string& text,
                                                    const std::string& caption, uint32_t flags) {
    using namespace platform;
    // By the kind of box, from MB_OK to MB_RETRYCANCEL.
    constexpr int buttons[][3] = {{IDOK, IDOK, IDOK},           {IDOK, IDCANCEL, IDOK},
                                  {IDABORT, IDRETRY, IDIGNORE}, {IDYES, IDNO, IDCANCEL},
                                  {IDYES, IDNO, IDYES},         {IDRETRY, IDCANCEL, IDRETRY}};
    constexpr uint32_t kind_of_box = 0xF;
    MemoryHost::AnswerMessageBox(text, caption, flags);
    const size_t place = flags & MB_DEFBUTTON3 ? 2 : flags & MB_DEFBUTTON2 ? 1 : 0;
    return buttons[(flags & kind_of_box) % std::size(buttons)][place];
}
