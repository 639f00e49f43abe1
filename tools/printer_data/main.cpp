// make_printer_data FOLDER
#include <cstdio>
#include <fstream>

#include "tools/printer_data/printer_data.h"

int main(int count, char** arguments) {
    if (count != 2) {
        std::fputs("Usage: make_printer_data FOLDER\n", stderr);
        return 2;
    }
    Files files;
    AddScreenSets(files);
    AddPhotoPrinter(files);
    for (const auto& [name, bytes] : files) {
        const std::string path = std::string(arguments[1]) + "/" + name;
        if (!(std::ofstream(path, std::ios::binary) << bytes << std::flush)) {
            std::perror(path.c_str());
            return 1;
        }
    }
    return 0;
}
