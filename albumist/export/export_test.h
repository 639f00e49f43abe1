// The fixture of the export's tests: a real album without windows, and a job that exports it.
#pragma once

#include <filesystem>
#include <fstream>
#include <regex>

#include "albumist/export/orchestrator.h"
#include "albumist/export/texts.h"
#include "albumist/foundation/script_call.h"
#include "albumist/language/export.h"
#include "albumist/shell/unattended_album.h"
#include "platform/base/path.h"
#include "platform/print/testing/test_printers.h"
#include "platform/testing/source_path.h"
#include "platform/testing/window_test.h"

class ExportTest : public platform::WindowTest {
protected:
    using Path = std::filesystem::path;
    using Texts = std::vector<std::string>;
    using enum EW_Orchestrator::Kind;

    ExportTest() { job.SetFolder(Inside(folder)); }

    static std::string Inside(const Path& path) { return platform::ProgramPath(path.string()); }
    static void Put(const Path& path, const std::string& text = "mine") {
        std::filesystem::create_directories(path.parent_path());
        std::ofstream(path) << text;
    }
    std::string Read(const std::string& name) const {
        std::ifstream file(folder / name);
        return {std::istreambuf_iterator<char>(file), {}};
    }

    // Copies of the samples under these names, in the home folder.
    void AddPhotos(const Texts& names) {
        constexpr const char* samples[] = {"alps", "dawn", "dunes", "evening", "fjord", "poppies"};
        std::vector<AB_PhotoToAdd> photos;
        for (const std::string& name : names) {
            const std::string sample = samples[photos.size() % std::size(samples)];
            std::filesystem::copy(platform::SourcePath("data/samples/photos/" + sample + ".jpg"),
                                  home / name);
            photos.push_back({Inside(home) + "\\" + platform::ProgramName(name)});
        }
        document.AddPhoto(photos);
        program.Settle();
    }

    void AwaitEnd() {
        while (job.IsStarted())
            program.Settle();
    }
    void Export(EW_Orchestrator::Kind kind) {
        job.SetExporterIndex(kind);
        ASSERT_TRUE(job.StartExport());
        AwaitEnd();
    }

    // All files in the export's folder and below, sorted, with an S for each stamp.
    Texts Files() const;
    Texts Messages() const {
        Texts texts;
        for (const auto& box : host.message_boxes)
            texts.push_back(box.text);
        return texts;
    }

    platform::TestPrinters printers;
    UnattendedAlbum program;
    AB_AlbumDoc& document = program.document();
    EW_Orchestrator job{document};
    const Path home = platform::SystemPath(folders.home());
    const Path folder = home / "trips" / "north";
};

inline std::string WithoutStamps(const std::string& text) {
    static const std::regex stamp(R"(_\d{5,10}_(export|thumbnail))");
    return std::regex_replace(text, stamp, "_S_$1");
}

inline ExportTest::Texts ExportTest::Files() const {
    Texts names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder))
        if (!entry.is_directory())
            names.push_back(WithoutStamps(entry.path().lexically_relative(folder).string()));
    std::ranges::sort(names);
    return names;
}
