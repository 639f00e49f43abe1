#include "albumist/toolkit/files/file_system_path.h"
#include "albumist/toolkit/files/files_test.h"
#include "albumist/toolkit/files/path_facts.h"
#include "albumist/toolkit/files/typed_names.h"

using namespace platform;

namespace {

using Paths = FilesTest;

std::string Cleaned(const std::string& text, const std::string& folder) {
    try {
        return FD_FileSystemPath(text, true, folder).MakeAbsolute().Normalize().ToString();
    } catch (const FD_FileSystemPath::Error& error) {
        return "code " + std::to_string(static_cast<int>(error.code));
    }
}

TEST_F(Paths, NewNamesAreCleanedOrRefused) {
    const std::pair<std::string, std::string> cases[] = {
        {"C:/Photos/./a/../../../b. ", R"(C:\b)"},
        {"C:/Photos/./2004/../x.jpg", R"(C:\Photos\x.jpg)"},
        {R"(  ..\x.jpg )", R"(D:\Work\x.jpg)"},
        {R"(\x)", R"(D:\x)"},
        {"E:x", R"(E:\x)"},
        {R"(abc. \d\)", R"(D:\Work\New\abc\d\)"},
        {R"(\\server\a\..\..\b)", R"(\\server\b)"},
        {"COM10", R"(D:\Work\New\COM10)"},
        {"COMA", R"(D:\Work\New\COMA)"},
        {"*.jp?", R"(D:\Work\New\*.jp?)"},
        {R"(C:\a\\b)", "code 1"},
        {R"(AB:\a)", "code 1"},
        {std::string(256, 'a'), "code 3"},
        {".hidden", "code 4"},
        {R"(a\ . \b)", "code 4"},
        {"...", "code 4"},
        {"lpt9.doc", "code 5"},
        {R"(a\con.txt\b)", "code 5"},
        {"clock$", "code 5"},
        {R"(a?\b)", "code 6"},
        {"a\tb", "code 6"},
        {R"(\\a|b\c)", "code 6"},
    };
    for (const auto& [text, expected] : cases)
        EXPECT_EQ(Cleaned(text, R"(D:\Work\New)"), expected) << text;
    EXPECT_EQ(FD_FileSystemPath::Validate("*.jpg", false), FD_PathFault::bad_character);
}

TEST_F(Paths, WhatExistsIsNeitherRefusedNorTrimmed) {
    for (const std::string name : {"12:30", "say \"hi\"", "what?", "end.", " both ", "aux", ".dot",
                                   "caf\xE9", "a\\b", "...", "a|b"}) {
        Make({name + "/" + name});
        for (const std::string& typed : {name, name + "/" + name, name + "/new.album"}) {
            const auto paths = FD_TypedPaths(typed, Path("."));
            ASSERT_TRUE(paths && paths->size() == 1) << typed;
            EXPECT_EQ(Cleaned(paths->front(), Path(".")), Path(typed));
        }
    }
    EXPECT_EQ(Cleaned("aux\\nul", Path(".")), "code 5");
}

TEST_F(Paths, FactsTellFolderAndName) {
    Make({"Pictures/a.LNK", "Pictures/who?.jpg"});
    std::filesystem::current_path(System("Pictures"));
    const auto describe = [](const std::string& path) -> std::string {
        const auto facts = FD_ParsePath(path);
        if (!facts)
            return "none";
        const std::pair<bool, const char*> marks[] = {
            {facts->has_folder, " folder"},    {facts->folder_was_relative, " relative"},
            {facts->folder_exists, " there"},  {facts->has_extension, " extension"},
            {facts->is_shortcut, " shortcut"}, {facts->is_pattern, " pattern"},
            {facts->matches_all, " all"},      {facts->file_exists, " file"}};
        std::string text = std::string(PathStripPath(facts->folder)) + "|" + facts->name;
        for (const auto& [holds, mark] : marks)
            text += holds ? mark : "";
        return text;
    };
    const std::string long_name(250, 'n');
    EXPECT_EQ(describe(Path("Documents")), "Documents| folder there");
    EXPECT_EQ(describe("*.jpg"), "Pictures|*.jpg relative extension pattern");
    EXPECT_EQ(describe("*.*"), "Pictures|*.* relative extension pattern all");
    EXPECT_EQ(describe("a.LNK"), "Pictures|a.LNK relative extension shortcut file");
    EXPECT_EQ(describe("who?.jpg"), "Pictures|who?.jpg relative extension file");
    EXPECT_EQ(describe("gone\\b."), "gone|b. folder relative");
    EXPECT_EQ(describe(Path("gone/" + long_name)), "none");
    EXPECT_EQ(describe(Path("Pictures/" + long_name)), "Pictures|" + long_name + " folder there");
}

TEST_F(Paths, TypedTextsAreSplit) {
    EXPECT_EQ(FD_SplitNameList(R"("a b.jpg" "c.jpg")"), (Texts{"a b.jpg", "c.jpg"}));
    EXPECT_EQ(FD_SplitNameList(R"( " a ")"), Texts{"a"});
    EXPECT_EQ(FD_SplitNameList(" a b "), Texts{"a b"});
    EXPECT_EQ(FD_SplitNameList(" "), Texts());
    for (const char* bad : {R"("a"b)", R"("a)", R"("a" )", R"("")", R"(" ")", R"(a "b")"})
        EXPECT_FALSE(FD_SplitNameList(bad)) << bad;
    EXPECT_EQ(FD_SplitTokens("a|| b |", "|"), (Texts{"a", "b"}));
    EXPECT_EQ(FD_TypedPath("~/a.jpg"), Path("a.jpg"));
    EXPECT_EQ(FD_TypedPath("~a"), "~a");
    EXPECT_EQ(FD_TypedPath("C:/a/b"), R"(C:\a\b)");
}

TEST_F(Paths, FiltersGiveTheDefaultExtension) {
    FD_FileDialogParams params;
    params.AddAllFilesFilter();
    params.AddFilter("", ".none");
    params.AddFilter("Albums", ".album");
    params.AddFilter("Texts", ".txt");
    EXPECT_EQ(params.default_extension, ".album");
    EXPECT_THAT(params.SplitFilter(),
                testing::ElementsAre(testing::_, "*.*", "Albums", "*.album", "Texts", "*.txt"));
}

} // namespace
