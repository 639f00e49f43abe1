#include <gtest/gtest.h>

#include <unistd.h>

#include "platform/base/path.h"
#include "platform/base/registry.h"
#include "platform/base/test_folder.h"
#include "platform/shell/execute.h"
#include "platform/shell/file_association.h"
#include "platform/shell/file_type.h"
#include "platform/shell/recent_documents.h"
#include "platform/shell/shell_folder.h"
#include "platform/shell/shortcut.h"
#include "platform/shell/shortcut_test.h"
#include "platform/shell/system_icons.h"
#include "platform/shell/uri.h"
#include "platform/testing/window_test.h"

namespace platform {
namespace {

// A person with a home folder of their own, whose pictures have a German name.
class Shell : public WindowTest {
protected:
    Shell() {
        setenv("HOME", home.system().c_str(), 1);
        setenv("XDG_CONFIG_HOME", (home.system() + "/.config").c_str(), 1);
        setenv("XDG_DATA_HOME", (home.system() + "/.local/share").c_str(), 1);
        Write(".config\\user-dirs.dirs",
              "# mine\nXDG_DESKTOP_DIR=\"$HOME/Desk\"\nXDG_PICTURES_DIR=\"$HOME/Bilder/\"\n");
        Write("Bilder\\Summer\\Beach\\a.jpg", "x");
        Write("Bilder\\Summer\\b.JPG", std::string(1025, 'x'));
        Write("Documents\\letter.txt", "");
        Write("Desk\\.hidden", "");
        Write("Desk\\zebra.txt", "");
        Write("Desk\\New folder\\c.png", "");
    }
    void Write(const std::string& name, std::string_view contents) {
        std::error_code error;
        const std::string path = home.path() + name;
        ASSERT_TRUE(CreateDirectories(PathRemoveFileSpec(path), error)) << error.message();
        ASSERT_TRUE(WriteFile(path, contents, error)) << error.message();
    }
    static std::vector<std::string> Names(const ShellFolder& folder, uint32_t contents) {
        std::error_code error;
        std::vector<std::string> names;
        for (const ItemIdList& child : folder.EnumObjects(contents, error))
            names.push_back(folder.GetDisplayNameOf(child, ShellName::normal));
        EXPECT_FALSE(error) << error.message();
        return names;
    }

    TestFolder home;
};

using Texts = std::vector<std::string>;

TEST_F(Shell, TheDesktopShowsTheUsersFoldersFirst) {
    const ShellFolder desktop;
    EXPECT_EQ(Names(desktop, SHCONTF_FOLDERS | SHCONTF_NONFOLDERS),
              (Texts{"Home", "Documents", "Bilder", "Computer", "New folder", "zebra.txt"}));
    EXPECT_EQ(Names(desktop, SHCONTF_NONFOLDERS), (Texts{"zebra.txt"}));
    EXPECT_EQ(SHGetPathFromIDList({}), home.path() + "Desk");

    const ItemIdList pictures = SHGetSpecialFolderLocation(SpecialFolder::pictures);
    EXPECT_EQ(SHGetPathFromIDList(pictures), home.path() + "Bilder");
    const auto summer = ShellFolder(pictures).ParseDisplayName("summer");
    ASSERT_TRUE(summer);
    EXPECT_EQ(*summer, ItemIdList{"Summer\\"}); // As it is spelled on the disk.
    const auto folder = ShellFolder(pictures).BindToObject(*summer);
    ASSERT_TRUE(folder);
    EXPECT_EQ(Names(*folder, SHCONTF_FOLDERS | SHCONTF_NONFOLDERS), (Texts{"Beach", "b.JPG"}));
    EXPECT_LT(folder->CompareIDs({"Beach\\"}, {"b.JPG"}), 0);
    EXPECT_GT(folder->CompareIDs({"b.JPG"}, {"Beach\\"}), 0);
    EXPECT_EQ(folder->CompareIDs({"Beach\\", "a.jpg"}, {"Beach\\", "a.jpg"}), 0);
    EXPECT_EQ(folder->GetDisplayNameOf({"b.JPG"}, ShellName::parsing),
              home.path() + "Bilder\\Summer\\b.JPG");
    EXPECT_FALSE(folder->ParseDisplayName("nobody"));
    EXPECT_FALSE(folder->BindToObject({"b.JPG"}));
    EXPECT_TRUE(folder->GetInfoTip({"b.JPG"}).find("Size: 2 KB\n") != std::string::npos);

    // Any other path lies below the computer.
    const auto ids = ILCreateFromPath(home.path() + "BILDER\\summer");
    ASSERT_TRUE(ids);
    EXPECT_EQ(SHGetPathFromIDList(*ids), home.path() + "Bilder\\Summer");
    EXPECT_EQ(desktop.GetDisplayNameOf({(*ids)[0]}, ShellName::normal), "Computer");
    EXPECT_FALSE(SHGetPathFromIDList({(*ids)[0]}));
    EXPECT_EQ(SHGetPathFromIDList({(*ids)[0], "C:\\"}), "C:\\");
}

TEST_F(Shell, AttributesSayWhatAnItemIs) {
    const uint32_t all = ~0u;
    const ShellFolder pictures(SHGetSpecialFolderLocation(SpecialFolder::pictures));
    EXPECT_EQ(pictures.GetAttributesOf({"Summer\\"}, all),
              SFGAO_FILESYSTEM | SFGAO_FILESYSANCESTOR | SFGAO_FOLDER | SFGAO_HASSUBFOLDER);
    EXPECT_EQ(pictures.GetAttributesOf({"Summer\\", "Beach\\"}, all),
              SFGAO_FILESYSTEM | SFGAO_FILESYSANCESTOR | SFGAO_FOLDER);
    EXPECT_EQ(pictures.GetAttributesOf({"Summer\\", "b.JPG"}, all), SFGAO_FILESYSTEM);
    EXPECT_EQ(pictures.GetAttributesOf({"Summer\\"}, SFGAO_LINK), 0u);
    EXPECT_EQ(pictures.GetAttributesOf({"gone"}, all), 0u);
    EXPECT_EQ(pictures.GetIconIndex({"Summer\\"}, true), icon_open_folder);
    EXPECT_EQ(pictures.GetIconIndex({"Summer\\", "b.JPG"}), icon_picture);
    EXPECT_EQ(GetSystemImageList(true)->count(), system_icon_count);
    EXPECT_EQ(TypeNameOf("x-test/nothing", ".abc"), "ABC file");
}

TEST_F(Shell, ShortcutsTellTheirTarget) {
    const std::string target = home.path() + "Desk\\zebra.txt";
    Write("Desk\\a.lnk", MakeShortcut(target, "..\\Documents\\letter.txt"));
    EXPECT_EQ(ResolveShortcut(home.path() + "Desk\\a.lnk"), target);
    Write("Desk\\b.lnk", MakeShortcut("D:\\Photos\\x.txt", "..\\Documents\\letter.txt"));
    EXPECT_EQ(ResolveShortcut(home.path() + "Desk\\b.lnk"), home.path() + "Documents\\letter.txt");
    Write("Desk\\c.lnk", MakeShortcut("D:\\Photos\\x.txt", "gone.txt"));
    EXPECT_EQ(ResolveShortcut(home.path() + "Desk\\c.lnk"), "D:\\Photos\\x.txt");
    EXPECT_FALSE(ResolveShortcut(target));

    // Damaged ones answer something or nothing, but never read beyond their end.
    const std::string whole = MakeShortcut("C:\\a", "b");
    for (size_t length = 0; length < whole.size(); length++)
        EXPECT_FALSE(ReadShortcut(std::string(whole, 0, length))) << length;
    for (size_t at = 20; at < whole.size(); at++) {
        std::string damaged = whole;
        damaged[at] = '\xFF';
        ReadShortcut(damaged);
    }
}

TEST_F(Shell, RecentDocumentsAreTheDesktopsOwnList) {
    const std::string a = home.path() + "Desk\\zebra.txt",
                      b = home.path() + "Bilder\\R&D's 50%.txt";
    std::error_code error;
    for (const std::string& path : {a, b, a})
        ASSERT_TRUE(SHAddToRecentDocs(path, error)) << error.message();
    EXPECT_EQ(GetRecentDocuments(), (Texts{a, b}));

    Write(".local\\share\\recently-used.xbel", "something else");
    EXPECT_FALSE(SHAddToRecentDocs(a, error));
    EXPECT_EQ(ReadFile(home.path() + ".local\\share\\recently-used.xbel", error), "something else");
}

TEST_F(Shell, TheDesktopLearnsTheProgramsFileTypes) {
    RegistryFile& registry = UserRegistry();
    std::error_code error;
    const std::string root = "HKEY_CLASSES_ROOT\\";
    for (const auto& [key, text] :
         {std::pair(".tst", "Test.Album"), std::pair("Test.Album", "Test album"),
          std::pair("Test.Album\\shell\\open\\command", "\"C:\\opt\\my\" $album\" \"%1\""),
          std::pair(".pln", "Test.Plain"),
          std::pair("Test.Plain\\shell\\open\\command", "\"C:\\opt\\100%\" \"%1\"")})
        ASSERT_TRUE(registry.Write(root + key, "", text, error));
    // The system's program of that name knows the type, but the person's own one hides it.
    setenv("XDG_DATA_DIRS", (home.system() + "/system").c_str(), 1);
    Write("system\\applications\\100%.desktop", "MimeType=application/x-albumist-pln;");
    Write(".local\\share\\applications\\100%.desktop", "");
    // One that was only copied there knows its type, but nobody has told the desktop.
    Write(".local\\share\\applications\\my\" $album.desktop",
          "MimeType=application/x-albumist-tst;");
    ASSERT_TRUE(NotifyAssociationsChanged(error)) << error.message();
    const std::string data = home.path() + ".local\\share\\";
    const std::string entry = data + "applications\\albumist-tst.desktop";
    EXPECT_NE(ReadFile(entry, error)->find("Exec=\"/opt/my\\\\\" \\\\$album\" %F\n"),
              std::string::npos);
    EXPECT_NE(ReadFile(data + "applications\\albumist-pln.desktop", error)
                  ->find("Exec=env /opt/100%% %F\n"),
              std::string::npos);
    // The desktop's own tools take the type in; these are the last files that they write.
    const auto wait_for = [&](const std::string& file) {
        for (int i = 0; i < 1000 && !PathFileExists(data + file); i++)
            usleep(10000);
    };
    wait_for("mime\\version");
    if (PathFileExists("C:\\usr\\bin\\update-desktop-database"))
        wait_for("applications\\mimeinfo.cache");
    EXPECT_NE(ReadFile(data + "mime\\globs2", error).value_or("").find("*.tst"), std::string::npos);

    const auto before = GetFileInfo(entry);
    ASSERT_TRUE(NotifyAssociationsChanged(error));
    EXPECT_EQ(GetFileInfo(entry)->identity, before->identity);
}

// A desktop's own list settles nothing for another one, nor does a viewer that has gone.
TEST_F(Shell, AMenuEntryOffersThePhotosThatKeepTheirViewer) {
    setenv("XDG_CONFIG_DIRS", (home.system() + "/xdg").c_str(), 1);
    setenv("XDG_DATA_DIRS", (home.system() + "/system").c_str(), 1);
    Write("system\\applications\\viewer.desktop", "[Desktop Entry]\nExec=sh %F\n");
    Write("system\\applications\\dead.desktop", "[Desktop Entry]\nExec=\"/opt/my viewer\" %F\n");
    Write("system\\applications\\gnome-mimeapps.list",
          "[Default Applications]\nimage/png=viewer.desktop\n");
    Write(".config\\mimeapps.list", "[Default Applications]\nimage/jpeg=viewer.desktop;b.desktop\n"
                                    "image/bmp=gone.desktop\nimage/tiff=dead.desktop\n");
    const auto expect = [](const std::string& types) {
        const std::string entry = MenuEntry({"Albumist", "/opt/albumist", "", ""});
        EXPECT_NE(entry.find("\nMimeType=" + types + "\n"), std::string::npos) << entry;
    };
    setenv("XDG_CURRENT_DESKTOP", "i3", 1);
    expect("image/jpeg;");
    setenv("XDG_CURRENT_DESKTOP", "ubuntu:GNOME", 1);
    Write("system\\xsessions\\a.desktop", "[Desktop Entry]\nDesktopNames=GNOME-Classic;GNOME;\n");
    expect("image/jpeg;image/png;");
    Write("system\\wayland-sessions\\b.desktop", "[Desktop Entry]\n");
    expect("image/jpeg;");
}

TEST_F(Shell, OpensFilesLinksAndHelp) {
    const std::string file = home.path() + "Desk\\zebra.txt";
    EXPECT_GT(ShellExecute(file), 32);
    EXPECT_GT(ShellExecute("https://example.org/?a=b&c"), 32);
    EXPECT_GT(ShellExecute(file, {"a b", "\"; rm"}), 32);
    EXPECT_EQ(ShellExecute(home.path() + "gone"), SE_ERR_FNF);
    ASSERT_EQ(host.opened.size(), 3u);
    EXPECT_EQ(host.opened[0].target, file);
    EXPECT_EQ(host.opened[1].target, "https://example.org/?a=b&c");
    EXPECT_EQ(host.opened[2].arguments, (Texts{"a b", "\"; rm"}));

    host.opened.clear();
    Write("help\\Albumist\\index.html", "");
    Write("help\\Albumist\\my photos.html", "");
    Write("help\\Albumist\\contexts.txt", "500 index.html\n504 my photos.html#top\r\n");
    const std::string help = home.path() + "help\\Albumist.chm";
    EXPECT_TRUE(HtmlHelp(help + ">Context", HH_HELP_CONTEXT, 504));
    EXPECT_TRUE(HtmlHelp(help, HH_HELP_CONTEXT, 12345));
    EXPECT_TRUE(HtmlHelp(help, HH_DISPLAY_TOC, 0));
    EXPECT_FALSE(HtmlHelp(home.path() + "Other.chm", HH_DISPLAY_TOC, 0));
    ASSERT_EQ(host.opened.size(), 3u);
    const std::string folder = "file://" + home.system() + "/help/Albumist/";
    EXPECT_EQ(host.opened[0].target, folder + "my%20photos.html#top");
    EXPECT_EQ(host.opened[1].target, folder + "index.html");
    EXPECT_EQ(host.opened[2].target, folder + "index.html");
}

} // namespace
} // namespace platform
