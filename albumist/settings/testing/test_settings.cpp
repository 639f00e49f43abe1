#include "albumist/settings/testing/test_settings.h"

#include <algorithm>
#include <sstream>

#include "albumist/foundation/script_text.h"
#include "albumist/settings/printer/data_files.h"
#include "platform/base/file.h"
#include "platform/base/module.h"
#include "platform/dialogs/resource_module.h"
#include "platform/testing/source_path.h"

// ---- The album

bool ASG_TestAlbum::Set(std::string_view key, const ici::Value& value) {
    if (key == failing_key)
        return false;
    const ASG_Record before = (*this)[key];
    const auto* old_map = ICI_GetHandle<PRT_RenderMap>(before["render_page_map_"]);
    const auto* new_map = ICI_GetHandle<PRT_RenderMap>(ASG_Record(value)["render_page_map_"]);
    if (UT_ScriptText(value) != UT_ScriptText(before.ToScript()) ||
        (old_map && new_map && !old_map->Equals(*new_map)))
        changed.emplace_back(key);
    ASG_Record(root_).Set(key, value);
    return true;
}

ASG_ItemState ASG_TestAlbum::State(std::string_view key) const {
    const std::optional<int> value = ASG_Record(root_).Int(key);
    return !value ? ASG_ItemState::none : *value ? ASG_ItemState::on : ASG_ItemState::off;
}

void ASG_TestAlbum::SetState(std::string_view key, ASG_ItemState state) {
    Set(key, state == ASG_ItemState::none ? ici::Value()
                                          : ici::Value(state == ASG_ItemState::on ? 1 : 0));
}

void ASG_TestAlbum::SetCovers(ASG_ItemState front, ASG_ItemState back) {
    SetState("front_cover", front);
    SetState("back_cover", back);
}

std::string ASG_TestAlbum::Save() const {
    return UT_ScriptText(root_);
}

void ASG_TestAlbum::Load(std::string_view text) {
    root_ = ICI_Hold(Scripting().deep_copy(UT_ParseScriptText(text)));
    changed.clear();
}

// ---- Around it

ASG_TestSurroundings::ASG_TestSurroundings() {
    setenv("LC_MEASUREMENT", "C", 1); // A4 and millimetres, wherever the tests run.
    StartScripting();
    std::error_code error;
    const std::string program = platform::GetProgramFolder();
    platform::SetResourceModule(platform::Resources::Load(program + "Albumist_9.res", error));
    for (const char* name : {"perf.ici", "phsz.ici"})
        WriteDataFile(name, platform::ReadFile(program + name, error).value());
    WriteDataFile("special_printers.ici",
                  platform::ReadFile(platform::ProgramPath(platform::SourcePath(
                                         "albumist/settings/testing/special_printers.ici")),
                                     error)
                      .value());
}

ASG_TestSurroundings::~ASG_TestSurroundings() {
    ASG_SetDataFiles({});
    StopScripting();
}

void ASG_TestSurroundings::WriteDataFile(const std::string& name, std::string_view text) {
    std::error_code error;
    if (!platform::WriteFile(data_folder_.path() + name, text, error))
        throw std::system_error(error);
    ASG_SetDataFiles({data_folder_.path()});
}

void ASG_TestApplication::Begin(std::string_view text, bool at_start_up) {
    if (at_start_up)
        printer = {};
    album.Load(text);
    settings.Init(album, printer, preferences);
}

bool ASG_TestApplication::NewAlbum(bool at_start_up) {
    Begin("[struct]", at_start_up);
    return settings.Reset(at_start_up);
}

bool ASG_TestApplication::OpenAlbum(std::string_view text, bool at_start_up) {
    Begin(text, at_start_up);
    return settings.ReloadFromAlbum(at_start_up);
}

namespace {

int PlaceOfName(const ASG_Names& names, std::string_view name) {
    const auto found = std::ranges::find(names, name);
    if (found == names.end())
        throw std::invalid_argument(std::string(name) + " is not offered");
    return static_cast<int>(found - names.begin());
}

} // namespace

void ASG_TestApplication::ChoosePrinter(std::string_view name) {
    settings.SetPrinterIndex(PlaceOfName(settings.GetPrinterNames(), name));
    settings.CommitSettings();
}

void ASG_TestApplication::ChoosePaper(std::string_view name) {
    settings.SetPhysSizeIndex(PlaceOfName(settings.GetPhysSizeNames(), name));
    settings.CommitSettings();
}

ASG_Record ASG_TestApplication::Preferences() const {
    return ASG_Record(preferences.GetStructure()).Record("album_settings");
}

// ---- The panel

void ASG_TestPanel::OnSettingsChanged(STG_Orchestrator* orchestrator) {
    ASG_Orchestrator& s = static_cast<ASG_Orchestrator&>(*orchestrator);
    std::ostringstream out;
    const auto list = [&](const auto& entries, int chosen = -1) {
        for (int i = 0; i < std::ssize(entries); i++)
            out << (i == chosen ? "*" : "") << entries[i] << ", ";
        out << '\n';
    };
    list(s.GetPrinterNames(), s.GetPrinterIndex());
    list(s.GetCartridgeNames(), s.GetCartridgeChoice());
    list(s.GetMediaTypeNames(), s.GetMediaTypeChoice());
    list(s.GetPaperSourceNames(), s.GetPaperSourceIndex());
    list(s.GetPhysSizeNames(), s.GetPhysSizeIndex());
    list(s.GetLayoutNames(), s.GetLayoutIndex());
    list(s.GetPagesPerSideList(), s.GetPagesPerSideIndex());
    for (const ASG_AlbumTypeName& type : s.GetAlbumTypeNames())
        out << type.name << ", ";
    for (ASG_Binding binding : s.GetBindingList())
        out << static_cast<int>(binding) << ", ";
    list(std::vector{s.GetAlbumTypeIndex(), static_cast<int>(s.GetOrientation()), s.GetQuality(),
                     s.GetCopies(), static_cast<int>(s.GetBookletBinding())});
    list(std::vector{s.IsBorderlessAllowed(), s.IsBorderlessOn(), s.IsDuplexAvailable(),
                     s.IsDuplexOn(), s.IsDuplexUnitUsable(), s.IsDuplexUnitOn(),
                     s.HasFrontCover()});
    list(std::vector{s.GetPageSize().height, s.GetPageSize().width});
    list(s.GetPrinterMargins());
    list(s.GetMargins());
    list(s.GetMaxMargins());
    if (s.GetAlbumType() == ASG_AlbumType::photo_size) {
        list(s.GetPhotoSizeNames(), s.GetPhotoSizeIndex());
        list(std::vector{s.GetMaxPhotoSize().height, s.GetMaxPhotoSize().width});
    }
    shown = out.str();
    refreshes++;
}
