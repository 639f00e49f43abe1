// Finds the misspelt names in album scripts, and in the C++ that calls them, without running them.
#include <filesystem>
#include <fstream>
#include <map>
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
// stand in the name's place in a call, whatever they look like. Each with its first line.
std::map<std::string, ptrdiff_t> NamesCalledIn(const std::filesystem::path& source) {
    static const std::regex forms[] = {
        std::regex(R"re(^"((?:ALB|alb|ART|EWFM|G2RX|PAR|PREF|SAVE|UTILS|TA|TX|CL)_[a-z]\w*)")re"),
        std::regex(R"re(^(?:script::call|CallScript)(?:<[^(]*>)?\(\s*"(\w+)"\s*[,)])re"),
        std::regex(R"re(^script::method(?:<[^(]*>)?\([^";]*?,\s*"(\w+)"\s*[,)])re"),
    };
    std::ifstream file(source);
    const std::string text(std::istreambuf_iterator<char>(file), {});
    std::map<std::string, ptrdiff_t> names;
    for (const char* start : {"\"", "script::", "CallScript"}) {
        for (size_t at = text.find(start); at != text.npos; at = text.find(start, at + 1)) {
            for (const std::regex& form : forms) {
                std::cmatch match;
                if (std::regex_search(&text[at], match, form,
                                      std::regex_constants::match_continuous))
                    names.emplace(match.str(1), 1 + std::count(text.data(), match[1].first, '\n'));
            }
        }
    }
    return names;
}

TEST_F(AlbumScripts, AllThatTheProgramCallsIsThere) {
    const std::set<std::string> methods = ici::check_scripts(Scripting()).methods;
    // The scripts that ask for a text's runs bring these along, and no album script asks.
    const std::set<std::string> brought_along = {"append_text_rule", "append_text_run"};
    std::set<std::string> found;
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(platform::SourcePath("albumist"))) {
        const std::string source = entry.path().string();
        if (!source.ends_with(".cpp") || source.ends_with("_test.cpp"))
            continue;
        for (const auto& [called, line] : NamesCalledIn(entry.path())) {
            found.insert(called);
            if (Scripting().fetch(Scripting().default_scope(), called).is_null() &&
                !methods.contains(called) && !brought_along.contains(called))
                ADD_FAILURE_AT(source.c_str(), static_cast<int>(line)) << called << " is undefined";
        }
    }
    EXPECT_THAT(found, testing::Contains("fix_moved_path")) << "The search misses plain names.";
}

TEST_F(AlbumScripts, AllKeysThatTheyReadAreGiven) {
    // By files, preferences and other scripts; the last one is put together.
    std::set<std::string> given = {"_user_photos_per_page", "check_art",          "doc", "mode",
                                   "thumbnail_size",        "page_number_color_L"};
    static const std::regex literal(R"re("(\w+)")re");
    for (const auto& entry :
         std::filesystem::recursive_directory_iterator(platform::SourcePath("albumist"))) {
        if (entry.path().extension() != ".cpp" && entry.path().extension() != ".h")
            continue;
        std::ifstream file(entry.path());
        const std::string text(std::istreambuf_iterator<char>(file), {});
        for (std::sregex_iterator at(text.begin(), text.end(), literal), end; at != end; ++at)
            given.insert(at->str(1));
    }
    for (const auto& [key, place] : ici::check_scripts(Scripting()).never_given)
        EXPECT_TRUE(given.contains(key)) << place << ": nobody gives the key \"" << key << '"';
}

} // namespace
