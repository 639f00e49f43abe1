// The user's preferences: one script structure that C++ code and album scripts share, kept in the
// registry between runs of the program.
//
// A preference that was never set, or holds something of another kind, is not there; the functions
// with a name of their own then answer the program's default.
#pragma once

#include <map>
#include <string>
#include <string_view>

#include "ici/ici.h"
#include "platform/windows/window.h"

class APP_Prefs {
public:
    // The key of this program version, under the name that the language module gives (text 101).
    static std::string RegistryKey(int major_version, int minor_version);

    explicit APP_Prefs(std::string registry_key);

    // Modes 0 and 1 read the registry, others start with nothing. For preferences that cannot be
    // read the defaults hold.
    void Load(int mode = 0);
    // Writes those that have changed here since, in one step: the programs of several displays
    // share the others, and may end in the same moment. What could not be read stays beside them.
    // Throws an AB_Exception when they cannot be written.
    void Save();
    // Takes what a person has chosen meanwhile in the preferences dialog of another program. All
    // else is what each program has used last.
    void RenewChoices();
    // What the scripts get as APP_preferences().
    const ici::Value& GetStructure() const { return structure_.get(); }

    // False, with `value` unchanged, when there is no such preference.
    bool GetInt(std::string_view key, int& value) const;
    bool GetString(std::string_view key, std::string& value) const;
    bool GetBool(std::string_view key) const; // Anything but NULL and 0.
    void SetInt(std::string_view key, int value);
    void SetString(std::string_view key, std::string_view value);
    void SetBool(std::string_view key, bool value) { SetInt(key, value); }

    // ---- Importing photos
    std::string GetAlbumDir() const;
    void SetAlbumDir(std::string_view folder) { SetString("album_dir", folder); }
    std::string GetPhotoDir() const; // Where photos were last chosen.
    void SetPhotoDir(std::string_view folder) { SetString("fetch_dir", folder); }
    int GetFetchNumPhotos(int otherwise) const;
    void SetFetchNumPhotos(int count) { SetInt("fetch_num_photos", count); }
    int GetFetchViewStyle() const; // A command of the view's menu.
    void SetFetchViewStyle(int command);
    bool GetWindowsImageSelection() const { return GetBool("windows_image_selection"); }
    std::string GetPhotoEditorPath() const;
    void SetPhotoEditorPath(std::string_view path) { SetString("photo_editor_path", path); }
    std::string GetDragAndDropLogPath() const; // Empty when nobody wants one.

    // ---- Correcting new photos. The language module says what holds at first (text 25002).
    bool GetNewPhotosAutoCorrectOff() const;
    void SetNewPhotosAutoCorrectOff(bool off) { SetBool("new_photos_pzpo_off", off); }
    bool GetUseExifPrintOnly() const { return !GetBool("dont_use_exif_print_only"); }
    void SetUseExifPrintOnly(bool use) { SetBool("dont_use_exif_print_only", !use); }

    // ---- Laying out
    bool GetAffectPhotoLayout() const { return GetBool("affect_photo_layout"); }
    void SetAffectPhotoLayout(bool affect) { SetBool("affect_photo_layout", affect); }
    bool GetPreserveManualChanges() const { return GetBool("preserve_manual_changes"); }
    void SetPreserveManualChanges(bool keep) { SetBool("preserve_manual_changes", keep); }
    int GetCameraRotationDirection() const; // 1 or 0: which way a photo turns to fit its place.
    int GetMeasurementUnits() const;        // 1 for inches, 0 for millimetres.
    void SetMeasurementUnits(int units) { SetInt("measurement_units", units); }

    // ---- Printing
    bool GetPrintPagesSeparately() const { return !GetBool("dont_print_pages_seperately"); }
    void SetPrintPagesSeparately(bool each) { SetBool("dont_print_pages_seperately", !each); }
    int GetEdgeToEdgeOverprint() const; // 0 to 3
    void SetEdgeToEdgeOverprint(int distance) { SetInt("e2e_overprint_distance", distance); }

    // ---- Copies of albums that could not be saved, by a name for each. These are written at once,
    // and one by one: the programs of several displays have to note theirs in the same moment.
    std::map<std::string, std::string> GetKeptCopies() const;
    void NoteKeptCopy(std::string_view name, std::string_view path) const;
    void ForgetKeptCopy(std::string_view name) const;
    // Earlier versions had only one, and did not say whose it was. False when there is none.
    bool NoteEarlierKeptCopy();

    // ---- Where windows stood. Restoring answers false when the place is off the screen by now.
    void SaveWindowPlacement(std::string_view group, platform::WindowHandle window);
    bool RestoreWindowPlacement(std::string_view group, platform::WindowCreation& creation) const;

private:
    ici::Value ReadStored() const;
    ici::Value Get(std::string_view key) const;
    void Set(std::string_view key, const ici::Value& value);
    std::string GetStringOr(std::string_view key, std::string otherwise = {}) const;

    std::string KeyOfCopies() const;

    std::string registry_key_;
    ici::Root structure_;
    ici::Root stored_; // As they were when they were last read or written here.
};
