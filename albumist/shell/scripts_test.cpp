// Finds the misspelt names in album scripts, and in the C++ that calls them, without running them.
#include <filesystem>
#include <fstream>
#include <regex>

#include "albumist/shell/core.h"
#include "ici/check.h"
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

// Any text in the program's sources that looks like the name of a script's function or method.
TEST_F(AlbumScripts, AllThatTheProgramCallsIsThere) {
    const std::regex name(R"re("((ALB|alb|ART|G2RX|PAR|PREF|UTILS|TA|TX|CL)_\w+)")re");
    const std::set<std::string> methods = ici::check_scripts(Scripting()).methods;
    std::set<std::string> missing;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(ALBUMIST_SOURCES)) {
        if (entry.path().extension() != ".cpp" || entry.path().string().ends_with("_test.cpp"))
            continue;
        std::ifstream file(entry.path());
        for (std::string line; std::getline(file, line);) {
            if (line.find('"') == line.npos)
                continue;
            for (std::sregex_iterator match(line.begin(), line.end(), name), end; match != end;
                 ++match) {
                const std::string called = match->str(1);
                if (Scripting().fetch(Scripting().default_scope(), called).is_null() &&
                    !methods.contains(called))
                    missing.insert(entry.path().filename().string() + ": " + called);
            }
        }
    }
    EXPECT_THAT(missing, testing::IsEmpty());
}

} // namespace
