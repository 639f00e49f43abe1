// Nothing that the code names is missing, and nothing that a person sees is without its words.
#include <filesystem>
#include <fstream>
#include <gmock/gmock.h>
#include <regex>
#include <set>

#include "albumist/language/application.h"
#include "albumist/language/artwork.h"
#include "albumist/language/commands.h"
#include "albumist/language/files.h"
#include "albumist/language/panel.h"
#include "albumist/language/settings.h"
#include "albumist/language/toolkit.h"
#include "albumist/shell/testing/menu_commands.h"
#include "albumist/skins/container.h"
#include "albumist/skins/pictures.h"
#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/resource_records.h"
#include "platform/base/text.h"
#include "platform/dialogs/dialog.h"
#include "platform/testing/source_path.h"
#include "platform/windows/windows.h"

using namespace platform;

namespace {

// All files of these kinds below a folder, but for tests, in one text.
std::string TextOfFiles(const std::string& folder, const std::set<std::string>& extensions) {
    std::ostringstream text;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        const std::filesystem::path& path = entry.path();
        if (extensions.contains(path.extension()) && !path.stem().string().ends_with("_test"))
            text << std::ifstream(path).rdbuf() << '\n';
    }
    return text.str();
}

using NumbersByName = std::map<std::string, std::optional<unsigned>>;

// The names that begin so, each with the number that stands beside it somewhere.
NumbersByName FindNames(const std::string& text, std::string_view prefix) {
    static const std::regex name(R"((\w+)(?: ?= ?(0x[0-9A-F]+|\d+))?)");
    NumbersByName names;
    for (size_t at = 1; (at = text.find(prefix, at)) != text.npos; at++) {
        std::smatch found;
        if (std::isalnum(static_cast<unsigned char>(text[at - 1])) || text[at - 1] == '_' ||
            !std::regex_search(text.begin() + static_cast<ptrdiff_t>(at), text.end(), found, name))
            continue;
        std::optional<unsigned>& number = names[found[1]];
        if (found[2].matched)
            number = std::stoul(found[2], nullptr, 0);
    }
    return names;
}

std::unique_ptr<Resources> ResourcesOf(std::string_view module) {
    std::error_code error;
    auto resources = Resources::Load(GetProgramFolder() + std::string(module) + ".res", error);
    if (!resources)
        throw std::system_error(error, std::string(module));
    return resources;
}

std::string SourcesOf(std::string_view folder) {
    return TextOfFiles(SourcePath(folder), {".cpp", ".h", ".ici", ".txt"});
}

std::string HelpFiles(const std::string& extension) {
    return TextOfFiles(SystemPath(GetProgramFolder() + "help\\English"), {extension});
}

class LanguageModule : public testing::Test {
protected:
    std::map<unsigned, std::vector<MenuItem>> CommandsByMenu() const {
        std::map<unsigned, std::vector<MenuItem>> menus;
        for (const ResourceName& id : module->Ids(resource_type::menu))
            menus[id.number().value()] = CommandsIn(LoadMenu(*module, id).value());
        return menus;
    }

    std::map<unsigned, DialogTemplate> Dialogs() const {
        std::map<unsigned, DialogTemplate> dialogs;
        for (const ResourceName& id : module->Ids(resource_type::dialog))
            dialogs[id.number().value()] = LoadDialog(*module, id).value();
        return dialogs;
    }

    const std::unique_ptr<Resources> module = ResourcesOf("Albumist_9");
};

TEST(NamesInTheCode, AreTextsDialogsMenusAndKeysOfTheirModule) {
    const std::pair<std::string_view, std::string_view> programs[] = {
        {"albumist", "Albumist_9"}, {"printcom", "RxPrintCom"}, {"printserver", "RxPrintServer"}};
    const std::pair<std::string_view, unsigned> kinds[] = {{"IDS_", resource_type::string},
                                                           {"IDD_", resource_type::dialog},
                                                           {"IDM_", resource_type::menu},
                                                           {"IDA_", resource_type::accelerators}};
    for (const auto& [folder, module_name] : programs) {
        const std::string sources = SourcesOf(folder);
        const auto module = ResourcesOf(module_name);
        size_t count = 0;
        for (const auto& [prefix, type] : kinds)
            for (const auto& [name, number] : FindNames(sources, prefix)) {
                EXPECT_TRUE(name == prefix || (number && module->Find(type, *number))) << name;
                count++;
            }
        EXPECT_GT(count, 0u) << folder;
    }
}

TEST(NamesInTheCode, ArePicturesOfTheSkins) {
    const auto pictures = ResourcesOf("Skins");
    const NumbersByName names = FindNames(SourcesOf("albumist"), "IDB_");
    ASSERT_FALSE(names.empty());
    for (const auto& [name, number] : names)
        for (const int density : skins::densities) {
            const ResourceName types[] = {skins::PictureType(density), skins::JfifType(density),
                                          skins::icon_type, "GIF"};
            const bool is_menu = name == "IDB_CONTROL_MENU";
            // Some frames lack their first pieces, but none its centre.
            const auto has_it = [&, id = number](const ResourceName& type) {
                constexpr unsigned centre = 4;
                return id ? pictures->Find(type, *id) || pictures->Find(type, *id + centre)
                          : is_menu && pictures->Find(type, IDB_CONTROL_MENU);
            };
            EXPECT_TRUE(std::ranges::any_of(types, has_it)) << name << ", density " << density;
        }
}

TEST_F(LanguageModule, EveryHelpContextHasItsPageAndNoOtherHasOne) {
    std::set<unsigned> asked = {ID_HELP_FIRST_STEPS, ID_HELP_KEYS, IDD_START_PAGE, IDD_ALBUM_PAGE,
                                IDD_PAPER_PAGE,      IDD_ART_PAGE, IDD_TEXT_PAGE,  IDD_PRINT_PAGE};
    const std::string sources = SourcesOf("albumist");
    for (const std::string_view prefix : {"HID_", "AV_help_"})
        for (const auto& [name, number] : FindNames(sources, prefix))
            asked.insert(number.value());
    for (const auto& [id, dialog] : Dialogs())
        if (!(dialog.style & WS_CHILD))
            asked.insert(id);
    // Four have nothing to explain, and the file dialog asks by what it is opened for.
    for (const unsigned id :
         {IDD_SPLASH, IDD_ABOUT, IDD_ART_CACHE, IDD_WAITING_FOR_OTHER, IDD_FILES})
        asked.erase(id);

    std::set<unsigned> listed;
    std::istringstream lines(HelpFiles(".txt"));
    for (std::string line; std::getline(lines, line);)
        if (!line.empty() && !line.starts_with('#'))
            listed.insert(static_cast<unsigned>(std::stoul(line)));
    EXPECT_THAT(listed, testing::ContainerEq(asked));
}

TEST_F(LanguageModule, EveryMenuItemHasAHintForTheStatusLine) {
    auto menus = CommandsByMenu();
    for (const unsigned of_a_dialog : {IDM_FILE_VIEWS, IDM_KINDS_OF_PARTICLE})
        menus.erase(of_a_dialog);
    for (const auto& [id, commands] : menus)
        for (const MenuItem& item : commands)
            EXPECT_TRUE(module->FindString(item.id)) << item.text;
}

TEST_F(LanguageModule, EveryButtonHasWordsOrATip) {
    auto dialogs = Dialogs();
    // These give their buttons words, tips or labels themselves.
    for (const unsigned id :
         {IDD_FIXED_LAYOUT_OPTIONS, IDD_EFFECT_SETTINGS, IDD_BINDING, IDD_FILES, IDD_CHOOSE_FOLDER})
        dialogs.erase(id);
    for (const auto& [id, dialog] : dialogs)
        for (const DialogControl& control : dialog.controls) {
            const bool has_words = control.text.find_first_not_of(' ') != std::string::npos;
            EXPECT_TRUE(control.window_class != "Button" || has_words ||
                        module->FindString(control.id))
                << control.id << " in the dialog " << id;
        }
}

TEST_F(LanguageModule, TheHelpSpeaksOfEveryMenuItemAndEveryButton) {
    const std::string help =
        LowerCase(std::regex_replace(HelpFiles(".html"), std::regex("\\s+"), " "));
    const auto expect_in_help = [&](std::string words) {
        std::erase(words, '&');
        words.resize(std::min(words.find_first_of("\t\n"), words.size()));
        words.resize(words.find_last_not_of(". ") + 1);
        EXPECT_TRUE(help.find(LowerCase(words)) != help.npos) << words;
    };
    for (const auto& [id, commands] : CommandsByMenu())
        for (const MenuItem& item : commands)
            expect_in_help(item.text);
    for (const auto& [id, dialog] : Dialogs())
        for (const DialogControl& control : dialog.controls)
            if (control.window_class == "Button" && control.id > IDHELP)
                expect_in_help(control.text);
}

} // namespace
