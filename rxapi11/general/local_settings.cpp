#include "rxapi11/general/local_settings.h"

#include "platform/base/locale.h"
#include "platform/base/profile.h"
#include "platform/base/text.h"

std::string default_screen_file(int index) {
    constexpr const char* built_in[] = {"[rxn]stoc.ss", "[rxn]trad.ss"};
    std::string file = platform::GetProfileString("Rendrix RIP", "SCREEN_" + std::to_string(index),
                                                  built_in[index]);
    return std::string(platform::CutText(file, 31));
}

int encoding_of_code_page(unsigned code_page) {
    constexpr struct {
        unsigned code_page;
        int encoding;
    } known[] = {{874, 34}, {932, 10}, {936, 32}, {949, 33}, {950, 11}, {1250, 2}, {1251, 3},
                 {1253, 5}, {1254, 6}, {1255, 7}, {1256, 8}, {1257, 9}, {65001, 1}};
    for (auto& row : known)
        if (row.code_page == code_page)
            return row.encoding;
    return 4; // code page 1252
}

int local_encoding() {
    return encoding_of_code_page(platform::GetACP());
}
