#include "install/setup/launcher.h"

#include <algorithm>
#include <cstdio>

#include "platform/base/module.h"
#include "platform/base/path.h"
#include "platform/base/text.h"
#include "platform/dialogs/message_box.h"
#include "platform/installer/msi.h"

using namespace platform;

namespace {

constexpr LanguageId english = 9, chinese = 4;

struct SetupLanguage {
    LanguageId primary;
    const char* transform;
    const char* no_installer;
    const char* caption;
};

constexpr SetupLanguage languages[] = {
    {english, "",
     "Failed to install Windows Installer. Please install Windows Installer yourself before "
     "installing Albumist.",
     "Error"},
    {7, ":german",
     "Windows Installer konnte nicht installiert werden. Installieren Sie Windows Installer "
     "manuell, bevor Sie Albumist installieren.",
     "Fehler"},
    {10, ":spanish",
     "No se ha podido instalar Windows Installer. Instálelo usted mismo antes de instalar "
     "Albumist.",
     "Error"},
    {12, ":french",
     "Échec de l'installation de Windows Installer. Installez-le manuellement avant d'installer "
     "Albumist.",
     "Erreur"},
    {16, ":italian",
     "Installazione di Windows Installer non riuscita. Prima di Albumist è necessario installare "
     "Windows Installer.",
     "Errore"},
    {17, ":japanese",
     "Windows Installerサービスのインストールに失敗しました。\nAlbumistのインストールの前にWindows "
     "Installerサービスのインストールが必要です。",
     "エラー"},
    {chinese, ":schinese",
     "无法安装 Windows Installer。请先自行安装 Windows Installer，然后再安装 Albumist。", "错误"},
};

const SetupLanguage& LanguageOf(LanguageId language) {
    const auto found =
        std::ranges::find(languages, PrimaryLanguage(language), &SetupLanguage::primary);
    return found == std::end(languages) ? languages[0] : *found;
}

std::string NormaliseLongPath(const std::string& path) {
    return path.empty() ? path : GetFullPathName(ProgramPath(path));
}

// A quote in it must not end the value and begin another property.
std::string Quoted(const std::string& value) {
    std::string text = "\"";
    for (const char c : value)
        text.append(c == '"' ? 2 : 1, c);
    return text + "\"";
}

std::unique_ptr<Module> LoadInstaller() {
    constexpr const char* name = "platform_installer.dll";
    std::error_code error;
    auto beside = Module::Load(PathAppend(PathRemoveFileSpec(GetModuleFileName()), name), error);
    return beside ? std::move(beside) : Module::Load(name, error);
}

template <auto function>
auto Find(const Module* library, const char* name) {
    return reinterpret_cast<decltype(function)>(library ? library->Symbol(name) : nullptr);
}

} // namespace

std::optional<std::string> FindOptionValue(const std::vector<std::string>& arguments,
                                           std::string_view option) {
    auto argument = std::ranges::find(arguments, option);
    if (argument == arguments.end())
        return std::nullopt;
    const bool has_value = ++argument != arguments.end() && !argument->starts_with('-') &&
                           !argument->starts_with('\\');
    return has_value ? *argument : "";
}

SetupOptions ReadSetupOptions(const std::vector<std::string>& arguments) {
    if (!arguments.empty() && StartsWithNoCase(arguments[0], "Software\\Halvex\\"))
        return {true, arguments.size() > 1 ? NormaliseLongPath(arguments[1]) : "", "",
                arguments[0]};
    if (arguments.empty() || arguments[0] != "--quiet")
        return {};
    return {true, NormaliseLongPath(FindOptionValue(arguments, "--quiet").value_or("")),
            NormaliseLongPath(FindOptionValue(arguments, "--folder").value_or("")), ""};
}

LanguageId GetSetupLanguage(LanguageId of_user) {
    const bool traditional =
        PrimaryLanguage(of_user) == chinese && (of_user < 0x0800 || of_user > 0x0BFF);
    return !traditional && LanguageOf(of_user).primary == PrimaryLanguage(of_user) ? of_user
                                                                                   : english;
}

std::string MakePropertyText(const SetupOptions& options, LanguageId language) {
    const auto folder = [](const char* name, const std::string& path) {
        return path.empty() ? "" : name + Quoted(path) + " ";
    };
    const auto word = [](const char* name, const std::string& value) {
        return value.empty()
                   ? ""
                   : name + (value.find_first_of(" \"") == value.npos ? value : Quoted(value));
    };
    return folder("INSTALLDIR=", options.folder) + " " +
           word("CAMVEX=", options.by_program ? "1" : "") + " " +
           folder("MENUDIR=", options.menu_folder) + " " +
           word("IPRINTERKEY=", options.parent_key) + " " +
           word("REBOOT=", options.by_program ? "S" : "") + " " +
           word("TRANSFORMS=", LanguageOf(language).transform) + " ";
}

unsigned RunSetup(const std::string& folder, const SetupOptions& options, bool with_dialogs) {
    const LanguageId language = GetSetupLanguage();
    // It stays loaded: the libraries below it cannot be taken out of a process again.
    static const Module* const installer = LoadInstaller().release();
    const auto get_version = Find<&DllGetVersion>(installer, "DllGetVersion");
    const auto set_interface = Find<&MsiSetInternalUI>(installer, "MsiSetInternalUI");
    const auto install = Find<&MsiInstallProductA>(installer, "MsiInstallProductA");
    if (DLLVERSIONINFO version; !get_version || get_version(&version) < 0 || version.major < 2) {
        const SetupLanguage& texts = LanguageOf(language);
        const std::string text = texts.no_installer + std::string("\n\n(libmsi, libgcab)");
        with_dialogs ? MessageBox(0, text, texts.caption)
                     : std::fprintf(stderr, "%s\n", text.c_str());
        return ERROR_DLL_NOT_FOUND;
    }
    if (!set_interface || !install)
        return ERROR_DLL_NOT_FOUND;
    set_interface(with_dialogs ? INSTALLUILEVEL_FULL : INSTALLUILEVEL_NONE);
    return install(PathAppend(folder, "ab.msi").c_str(),
                   MakePropertyText(options, language).c_str());
}
