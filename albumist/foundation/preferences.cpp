#include "albumist/foundation/preferences.h"

#include "albumist/foundation/exception.h"
#include "albumist/foundation/script_text.h"
#include "albumist/foundation/script_value.h"
#include "platform/base/locale.h"
#include "platform/base/registry.h"
#include "platform/base/set_aside.h"
#include "platform/dialogs/resource_module.h"
#include "platform/windows/system.h"

namespace {

// The values of the program's registry key.
constexpr std::string_view current = "preferences";
constexpr std::string_view damaged = "damaged preferences";

// Strings by which a language module may overrule the program. The English one has neither.
constexpr unsigned registry_key_string = 101;
constexpr unsigned uncorrected_photos_string = 25002;

constexpr int first_view_command = 33025;

// Null when they cannot be read.
ici::Value ParsePreferences(const std::string& text) {
    try {
        if (const ici::Value stored = UT_ParseScriptText(text); stored.is(ici::Kind::Struct))
            return stored;
    } catch (const ICI_Exception&) {
        // Answered below, like a text that holds something else.
    }
    return {};
}

// The member of a structure that is a structure itself, made when it is missing.
ici::Value Group(const ici::Value& structure, std::string_view name) {
    const ici::Value key = Scripting().make_string(name);
    ici::Value group = ICI_Fetch(structure, key);
    if (!group.is(ici::Kind::Struct)) {
        group = Scripting().make_struct();
        ICI_Assign(structure, key, group);
    }
    return group;
}

// What `after` has other than `before`, and what it no longer has. Groups of preferences are
// structures, too, of which another program may have changed another part.
void CopyChanges(const ici::Value& before, const ici::Value& after, const ici::Value& to,
                 bool have_groups = true) {
    ici::Interpreter& scripts = Scripting();
    ici::Value key, value;
    for (size_t position = 0; scripts.next(after, position, key, value);) {
        const ici::Value old = ICI_Fetch(before, key), newest = ICI_Fetch(to, key);
        if (ici::same(scripts.deep_atom(value), scripts.deep_atom(old)))
            continue;
        if (have_groups && value.is(ici::Kind::Struct) && old.is(ici::Kind::Struct) &&
            newest.is(ici::Kind::Struct))
            CopyChanges(old, value, newest, false);
        else
            ICI_Assign(to, key, value);
    }
    for (size_t position = 0; scripts.next(before, position, key, value);)
        if (ICI_Fetch(after, key).is_null())
            scripts.remove(to, key);
}

} // namespace

std::string APP_Prefs::RegistryKey(int major_version, int minor_version) {
    return "HKEY_CURRENT_USER\\" +
           platform::LoadString(registry_key_string).value_or("Software\\ORVANE\\Albumist\\") +
           std::to_string(major_version) + "." + std::to_string(minor_version) + "\\album_gui";
}

APP_Prefs::APP_Prefs(std::string registry_key)
    : registry_key_(std::move(registry_key)), structure_(ICI_Hold(Scripting().make_struct())),
      stored_(ICI_Hold(Scripting().make_struct())) {}

ici::Value APP_Prefs::ReadStored() const {
    const std::optional<std::string> text = platform::ReadRegistryText(registry_key_, current);
    const ici::Value stored = text ? ParsePreferences(*text) : ici::Value();
    return stored.is_null() ? Scripting().make_struct() : stored;
}

void APP_Prefs::Load(int mode) {
    if (mode != 0 && mode != 1)
        return;
    structure_ = ICI_Hold(ReadStored());
    stored_ = ICI_Hold(Scripting().deep_copy(structure_));
}

void APP_Prefs::Save() {
    const auto change = [this](platform::RegistryFile::Values& values) {
        platform::RegistryValue& stored = values[std::string(current)];
        const std::string* const text = std::get_if<std::string>(&stored);
        ici::Root newest = ICI_Hold(text ? ParsePreferences(*text) : ici::Value());
        if (newest->is_null()) {
            if (text && !text->empty())
                values[std::string(damaged)] = *text;
            newest = ICI_Hold(Scripting().deep_copy(stored_));
        }
        CopyChanges(stored_, structure_, newest);
        stored = UT_ScriptText(newest);
    };
    std::error_code error;
    if (!platform::UserRegistry().ChangeValues(registry_key_, change, error))
        ThrowAppError("The preferences cannot be saved: %s", error.message().c_str());
    stored_ = ICI_Hold(Scripting().deep_copy(structure_));
}

void APP_Prefs::RenewChoices() {
    const ici::Root newest = ICI_Hold(ReadStored());
    for (const std::string_view name :
         {"measurement_units", "camera_rotation_direction", "windows_image_selection",
          "photo_editor_path", "dont_print_pages_seperately"}) {
        const ici::Value key = Scripting().make_string(name);
        const ici::Value value = ICI_Fetch(newest, key);
        if (value.is_null() || ici::same(value, ICI_Fetch(stored_, key)))
            continue;
        ICI_Assign(structure_, key, value);
        ICI_Assign(stored_, key, value);
    }
}

// ---- Single preferences

ici::Value APP_Prefs::Get(std::string_view key) const {
    return ICI_Fetch(structure_, Scripting().make_string(key));
}

void APP_Prefs::Set(std::string_view key, const ici::Value& value) {
    ICI_Assign(structure_, Scripting().make_string(key), value);
}

bool APP_Prefs::GetInt(std::string_view key, int& value) const {
    const ici::Value found = Get(key);
    if (found.is(ici::Kind::Int))
        value = found.integer();
    return found.is(ici::Kind::Int);
}

bool APP_Prefs::GetString(std::string_view key, std::string& value) const {
    const ici::Value found = Get(key);
    if (found.is(ici::Kind::String))
        value = found.text();
    return found.is(ici::Kind::String);
}

bool APP_Prefs::GetBool(std::string_view key) const {
    return ICI_IsTrue(Get(key));
}

void APP_Prefs::SetInt(std::string_view key, int value) {
    Set(key, value);
}

void APP_Prefs::SetString(std::string_view key, std::string_view value) {
    Set(key, Scripting().make_string(value));
}

std::string APP_Prefs::GetStringOr(std::string_view key, std::string otherwise) const {
    GetString(key, otherwise);
    return otherwise;
}

// ---- Those with a default

std::string APP_Prefs::GetAlbumDir() const {
    return GetStringOr("album_dir");
}
std::string APP_Prefs::GetPhotoDir() const {
    return GetStringOr("fetch_dir");
}
std::string APP_Prefs::GetPhotoEditorPath() const {
    return GetStringOr("photo_editor_path");
}
std::string APP_Prefs::GetDragAndDropLogPath() const {
    return GetStringOr("log_drag_and_drop_to_file");
}

int APP_Prefs::GetFetchNumPhotos(int otherwise) const {
    GetInt("fetch_num_photos", otherwise);
    return otherwise;
}

int APP_Prefs::GetFetchViewStyle() const {
    int style = 1;
    GetInt("fetch_view_style", style);
    return first_view_command + style;
}

void APP_Prefs::SetFetchViewStyle(int command) {
    SetInt("fetch_view_style", command - first_view_command);
}

bool APP_Prefs::GetNewPhotosAutoCorrectOff() const {
    const ici::Value off = Get("new_photos_pzpo_off");
    return off.is_null() ? platform::LoadString(uncorrected_photos_string) == "1" : ICI_IsTrue(off);
}

int APP_Prefs::GetCameraRotationDirection() const {
    int direction = 1;
    GetInt("camera_rotation_direction", direction);
    return direction != 0;
}

int APP_Prefs::GetMeasurementUnits() const {
    int units = -1;
    GetInt("measurement_units", units);
    return units == 0 || units == 1 ? units : platform::GetUserLocale().us_measures;
}

int APP_Prefs::GetEdgeToEdgeOverprint() const {
    int distance = 3;
    GetInt("e2e_overprint_distance", distance);
    return distance >= 0 && distance <= 2 ? distance : 3;
}

// ---- Copies

std::string APP_Prefs::KeyOfCopies() const {
    return registry_key_ + "\\kept copies";
}

std::map<std::string, std::string> APP_Prefs::GetKeptCopies() const {
    std::map<std::string, std::string> copies;
    for (const std::string& name : platform::UserRegistry().ValueNames(KeyOfCopies()))
        copies[name] = platform::ReadRegistryText(KeyOfCopies(), name).value_or("");
    return copies;
}

void APP_Prefs::NoteKeptCopy(std::string_view name, std::string_view path) const {
    std::error_code ignored; // The copy lies beside the albums all the same.
    platform::UserRegistry().Write(KeyOfCopies(), name, std::string(path), ignored);
}

void APP_Prefs::ForgetKeptCopy(std::string_view name) const {
    std::error_code ignored; // Then it is offered, or found to be gone.
    platform::UserRegistry().RemoveValue(KeyOfCopies(), name, ignored);
}

bool APP_Prefs::NoteEarlierKeptCopy() {
    constexpr std::string_view earlier = "kept_copy";
    const std::string path = GetStringOr(earlier);
    if (path.empty())
        return false;
    NoteKeptCopy(platform::OwnEnding().text(), path);
    SetString(earlier, "");
    return true;
}

// ---- Windows

void APP_Prefs::SaveWindowPlacement(std::string_view group, platform::WindowHandle window) {
    if (!window)
        return;
    const platform::Rect place = platform::GetWindowPlacement(window).normal_position;
    const ici::Value saved = Group(Group(structure_, "windows"), group);
    ICI_Assign(saved, "left"_key, place.left);
    ICI_Assign(saved, "top"_key, place.top);
    ICI_Assign(saved, "right"_key, place.right);
    ICI_Assign(saved, "bottom"_key, place.bottom);
    ICI_Assign(saved, "is_maximised"_key,
               platform::IsZoomed(window) ? ici::Value(1) : ici::Value());
}

bool APP_Prefs::RestoreWindowPlacement(std::string_view group,
                                       platform::WindowCreation& creation) const {
    const ici::Value windows = Get("windows");
    if (!windows.is(ici::Kind::Struct))
        return false;
    const ici::Value saved = ICI_Fetch(windows, Scripting().make_string(group));
    if (!saved.is(ici::Kind::Struct))
        return false;
    int sides[4];
    const ici::Value* const keys[] = {&"left"_key, &"top"_key, &"right"_key, &"bottom"_key};
    for (int i = 0; i < 4; i++) {
        const ici::Value side = ICI_Fetch(saved, *keys[i]);
        if (!side.is(ici::Kind::Int))
            return false;
        sides[i] = side.integer();
    }
    const platform::Rect place = {sides[0], sides[1], sides[2], sides[3]};
    // Enough of it must be in sight to be taken hold of.
    const platform::Rect work = platform::GetWorkArea();
    if (place.left + 10 >= work.right || place.top + 10 >= work.bottom ||
        work.left >= place.right - 10 || work.top >= place.bottom - 10)
        return false;
    creation.x = place.left;
    creation.y = place.top;
    creation.width = place.width();
    creation.height = place.height();
    if (ICI_IsTrue(ICI_Fetch(saved, "is_maximised"_key)))
        creation.style |= platform::WS_MAXIMIZE;
    return true;
}
