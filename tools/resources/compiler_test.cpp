#include "tools/resources/compiler.h"

#include <gtest/gtest.h>

#include "platform/base/file.h"
#include "platform/base/temporary.h"

using namespace platform;

namespace {

std::unique_ptr<Resources> Build(std::string_view text) {
    resources::Compiler compiler;
    resources::Source source("test.txt", text);
    compiler.ReadNames(source);
    compiler.Compile(source, GetTempPath());
    std::error_code error;
    return Resources::FromMemory(compiler.Contents(), error);
}

std::string Complaint(std::string_view text) {
    try {
        Build(text);
    } catch (const resources::SourceError& error) {
        return error.what();
    }
    return "none";
}

TEST(ResourceCompiler, BuildsWhatTheSourceSays) {
    std::error_code error;
    std::string file = GetTempFileName("res", error);
    ASSERT_TRUE(WriteFile(file, std::string_view("a\0b", 3), error));
    std::string name = file.substr(file.rfind('\\') + 1);
    auto built = Build(R"(# A comment
name left = 1011
string 176 "Über \"%1\"\n"   # and one here

           "goes on"
menu 134 {
    popup "&File" {
        item left "&Open...\tCtrl+O" grayed checked
        separator
    }
}
accelerators 128 {
    Ctrl+Shift+S left
    F12 2
}
dialog "page" "Margins" 1 2 180 60 child {
    font "Sans" 8
    label "&Left:" 7 9 50 8
    edit left 60 7 40 12 number hidden
    button 1 "OK" 120 7 50 14 default
}
file "ici" "ici/album.ici" ")" +
                       name + "\"");
    DeleteFile(file, error);
    ASSERT_TRUE(built);

    EXPECT_EQ(built->FindString(176), "Über \"%1\"\ngoes on");
    EXPECT_FALSE(built->FindString(177));
    EXPECT_EQ(built->Find("ICI", "ICI/Album.ici")->size(), 3u);

    auto menu = LoadMenu(*built, 134);
    ASSERT_TRUE(menu);
    ASSERT_EQ(menu->at(0).items.size(), 2u);
    EXPECT_EQ(menu->at(0).items[0].id, 1011u);
    EXPECT_EQ(menu->at(0).items[0].state, menu_grayed | menu_checked);
    EXPECT_EQ(menu->at(0).items[1].state, menu_separator);

    auto keys = LoadAccelerators(*built, 128);
    ASSERT_TRUE(keys);
    EXPECT_EQ(keys->at(0).key, 'S');
    EXPECT_EQ(keys->at(0).modifiers,
              Accelerator::virtual_key | Accelerator::control | Accelerator::shift);
    EXPECT_EQ(keys->at(1).key, 0x7Bu);

    auto dialog = LoadDialog(*built, "PAGE");
    ASSERT_TRUE(dialog);
    EXPECT_EQ(dialog->place.width, 180);
    ASSERT_EQ(dialog->controls.size(), 3u);
    EXPECT_EQ(dialog->controls[1].window_class, "Edit");
    EXPECT_EQ(dialog->controls[1].style, 0x40012080u);
    EXPECT_EQ(dialog->controls[2].text, "OK");
}

TEST(ResourceCompiler, RefusesMistakesAndSaysWhere) {
    const char* cases[][2] = {
        {"string 1 \"a\"\nstring 1 \"b\"", "test.txt:2: The id #1 is used twice"},
        {"name a = 1\nname a = 2", "test.txt:2: The name a is defined twice"},
        {"string missing \"a\"", "test.txt:1: Unknown name missing"},
        {"dialog 1 \"\" 0 0 1 1 {\nedit 5 0 0 1 1\nedit 5 0 0 1 1\n}",
         "test.txt:3: The dialog has two controls with the id 5"},
        {"dialog 1 \"\" 0 0 1 1 {\nedit 5 0 0 1 1 fancy\n}", "test.txt:2: Unknown style fancy"},
        {"accelerators 1 {\nCtrl+Q 1\nCtrl+Q 2\n}", "test.txt:3: The key Ctrl+Q is used twice"},
        {"string 1 \"a", "test.txt:1: The text has no closing quote"},
        {"menu 1 {\nitem 1 \"a\"", "test.txt:2: Expected a word at the start of the line"},
    };
    for (auto& [text, complaint] : cases) {
        EXPECT_EQ(Complaint(text), complaint) << text;
    }
}

TEST(ResourceCompiler, WritesAHeaderOfTheNamesThatASourceGives) {
    resources::Compiler compiler;
    const std::string header = compiler.ReadNames({"first.txt", R"(name ID_ADD=32998
string IDS_SUM=153 "IDS_QUOTED=1" # IDS_REMARK=2
)"});
    for (const char* part : {"#pragma once", " ID_ADD = 32998;", " IDS_SUM = 153;"})
        EXPECT_NE(header.find(part), header.npos) << part << " in " << header;
    for (const char* part : {"IDS_QUOTED", "IDS_REMARK"})
        EXPECT_EQ(header.find(part), header.npos) << part << " in " << header;

    const std::string other = compiler.ReadNames({"second.txt", "string ID_ADD \"Adds\"\n"});
    EXPECT_EQ(other.find("ID_ADD"), other.npos);
    EXPECT_THROW(compiler.ReadNames({"third.txt", "name ID_ADD=7\n"}), resources::SourceError);
}

} // namespace
