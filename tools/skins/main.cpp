// Draws all pictures of the program's windows into one container:
//
//     make_skins OUTPUT.res PHOTO_FOLDER

#include <cstdio>
#include <fstream>

#include "platform/base/path.h"
#include "tools/skins/families.h"

int main(int argument_count, char** arguments) {
    if (argument_count != 3) {
        std::fprintf(stderr, "usage: make_skins OUTPUT.res PHOTO_FOLDER\n");
        return 2;
    }
    try {
        skins::Collection collection(platform::ProgramPath(arguments[2]));
        for (const auto add_family : skins::families)
            add_family(collection);
        std::ofstream file(arguments[1], std::ios::binary);
        if (!(file << collection.Contents()).flush())
            throw std::runtime_error(std::string(arguments[1]) + " cannot be written.");
    } catch (const std::exception& error) {
        std::fprintf(stderr, "%s\n", error.what());
        return 1;
    }
    return 0;
}
