#include "rxapi11/general/local_settings.h"

#include "platform/base/profile.h"
#include "platform/base/text.h"

std::string default_screen_file(int index) {
    constexpr const char* built_in[] = {"[rxn]stoc.ss", "[rxn]trad.ss"};
    std::string file = platform::GetProfileString("Rendrix RIP", "SCREEN_" + std::to_string(index),
                                                  built_in[index]);
    return std::string(platform::CutText(file, 31));
}
