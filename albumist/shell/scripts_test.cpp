// Finds the misspelt names in album scripts, and in the C++ that calls them, without running them.
#include <filesystem>
#include <fstream>
#include <regex>

#include "albumist/shell/core.h"
#include "ici/check.h"
#include "platform/testing/source_path.h"
#include "platform/testing/window_test.h"

namespace {

class AlbumScripts : public platform::WindowTest {
protected:
    AB_Core core{{}};
};

TEST_F(AlbumScripts, AllNamesAreDefinedOnce) {
    for (const std::string& mistake : ici::check_scripts(Scripting()).mistakes)
        ADD_FAILURE() << mistake;
}

// The texts of a source that look like the name of a script's function or method, and those that
// stand in the name's place in a call, whatever they look like.
std::set<std::string> NamesCalledIn(const std::filesystem::path& source) {
    static const std::regex forms[] = {
        std::regex(R"re(^"((?:ALB|alb|ART|G2RX|PAR|PREF|UTILS|TA|TX|CL)_\w+)")re"),
        std::regex(R"re(^(?:script::call|CallScript)(?:<[^(]*>)?\(\s*"(\w+)"\s*[,)])re"),
        std::regex(R"re(^script::method(?:<[^(]*>)?\([^";]*?,\s*"(\w+)"\s*[,)])re"),
    };
    std::ifstream file(source);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    std::set<std::string> names;
    for (const char* start : {"\"", "script::", "CallScript"}) {
        for (size_t at = text.find(start); at != text.npos; at = text.find(start, at + 1)) {
            for (const std::regex& form : forms) {
                std::cmatch match;
                if (std::regex_search(&text[at], match, form,
                                      std::regex_constants::match_continuous))
                    names.insert(match.str(1));
            }
        }
    }
    return names;
}

TEST_F(AlbumScripts, AllThatTheProgramCallsIsThere) {
    const std::set<std::string> methods = ici::check_scripts(Scripting()).methods;
    std::set<std::string> found, missing;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(platform::SourcePath("albumist"))) {
        if (entry.path().extension() != ".cpp" || entry.path().string().ends_with("_test.cpp"))
            continue;
        for (const std::string& called : NamesCalledIn(entry.path())) {
            if (Scripting().fetch(Scripting().default_scope(), called).is_null() &&
                !methods.contains(called))
                missing.insert(entry.path().filename().string() + ": " + called);
            else
                found.insert(called);
        }
    }
    EXPECT_THAT(found, testing::Contains("fix_moved_path")) << "The search misses plain names.";
    // These two are defined by whoever asks for a text's runs, which no album script does.
    EXPECT_THAT(missing, testing::ElementsAre("natives.cpp: append_text_rule",
                                              "natives.cpp: append_text_run"));
}

} // namespace
