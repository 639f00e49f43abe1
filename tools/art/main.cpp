// make_art FOLDER: writes the kits, themes and effects of the art folder.
#include <algorithm>
#include <filesystem>
#include <fstream>
#include <iostream>

#include "tools/art/effects.h"
#include "tools/art/paper.h"
#include "tools/art/theme.h"

namespace {

void Write(const std::filesystem::path& folder, std::string name, const std::string& text) {
    std::ranges::replace(name, '\\', '/');
    std::filesystem::create_directories((folder / name).parent_path());
    std::ofstream file(folder / name, std::ios::binary);
    if (!(file << text).flush())
        throw std::runtime_error("cannot write " + (folder / name).string());
}

void WriteArt(const std::filesystem::path& folder) {
    using namespace art;
    const auto write_group = [&](const std::string& group, const Kits& kits) {
        for (const Kit& kit : kits)
            Write(folder, KitPath(kit, group), KitFile(kit, group));
    };
    std::string themes = "auto doc=[struct\n";
    for (const auto make : all_themes) {
        const Theme theme = make();
        write_group(theme.name, ThemeKits(theme));
        themes += ThemeEntry(theme);
    }
    Write(folder, "themes\\themes.ici", themes + "];\n");
    write_group("Classic", LooseBorders());
    write_group("Classic", LooseFrames());
    write_group("Classic", LooseTextFrames());
    write_group("Classic", LooseClipArt());
    write_group("mask", Masks());
    write_group("Classic", ParticleArt());
    Write(folder, "borders\\classic\\paper.jpg", PaperPicture());
    for (const auto& [path, bytes] : EffectFiles())
        Write(folder, "lustra\\" + path, bytes);
}

} // namespace

int main(int argc, char** argv) {
    if (argc != 2) {
        std::cerr << "usage: make_art FOLDER\n";
        return 2;
    }
    try {
        WriteArt(argv[1]);
    } catch (const std::exception& error) {
        std::cerr << "make_art: " << error.what() << "\n";
        return 1;
    }
}
