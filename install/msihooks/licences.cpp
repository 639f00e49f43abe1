// A medium has a licence for each region where it is sold, in each language, or one for everybody.
#include "install/msihooks/helpers.h"
#include "platform/base/file.h"
#include "platform/base/text.h"

using namespace platform;

namespace {

constexpr const char* regions[] = {"JAPAN", "AMERICA", "EUROPE", "ASIA", "OCEANIA"};

// Adds rows that last as long as the installation. One that cannot be added is left out.
class LicenceDialog {
public:
    explicit LicenceDialog(MSIHANDLE installation)
        : database_(MsiGetActiveDatabase(installation)) {}
    LicenceDialog(const LicenceDialog&) = delete;
    ~LicenceDialog() { MsiCloseHandle(database_); }

    void AddRegion(const std::string& region, int order, const std::string& file) {
        Execute("INSERT INTO RadioButton (RadioButton.Property,`RadioButton`.`Order`,"
                "RadioButton.Value,RadioButton.X,RadioButton.Y,RadioButton.Width,"
                "RadioButton.Height,RadioButton.Text) VALUES ('AB_REGIONSELECTED'," +
                std::to_string(order) + ",'" + region + "',5," + std::to_string(20 * (order - 1)) +
                ",250,15,'[AB_RegionLabel" + region + "]') TEMPORARY");
        AddText(region, file);
        Execute("INSERT INTO ControlCondition ( ControlCondition.Dialog_, "
                "ControlCondition.Control_, ControlCondition.Action, ControlCondition.Condition) "
                "VALUES ( 'LicenseAgreementDlg', 'Text" +
                region + "', 'Show', 'AB_REGIONSELECTED=\"" + region + "\"') TEMPORARY");
    }

    void AddText(const std::string& region, const std::string& file) {
        const MSIHANDLE record = MsiCreateRecord(1);
        MsiRecordSetStringA(record, 1, SoundText(ReadTextFile(file)).c_str());
        Execute("INSERT INTO Control (Control.Dialog_, Control.Control, Control.Type, Control.X, "
                "Control.Y, Control.Width, Control.Height, Control.Attributes, Control.Text) "
                "VALUES ('LicenseAgreementDlg', 'Text" +
                    region + "', 'ScrollableText', 20, 60, 330, 120, 6, ?) TEMPORARY",
                record);
        MsiCloseHandle(record);
    }

private:
    void Execute(const std::string& sql, MSIHANDLE record = 0) {
        MSIHANDLE view = 0;
        MsiDatabaseOpenViewA(database_, sql.c_str(), &view);
        MsiViewExecute(view, record);
        MsiViewClose(view);
        MsiCloseHandle(view);
    }

    MSIHANDLE database_;
};

std::string LicenceFile(MSIHANDLE installation, const std::string& region) {
    const std::string language = GetInstallerProperty(installation, "AB_LicenseLanguage");
    return GetInstallerProperty(installation, "SourceDir") + "LICENSE" +
           (region.empty() ? "" : "_" + language + "_" + region) + ".RTF";
}

} // namespace

unsigned CA_LoadLicenses(MSIHANDLE installation) {
    if (GetInstallerProperty(installation, "SourceDir").empty() ||
        GetInstallerProperty(installation, "AB_LicenseLanguage").empty())
        return ERROR_INSTALL_FAILURE;
    LicenceDialog dialog(installation);
    int found = 0;
    const char* last = nullptr;
    for (const char* region : regions)
        if (const std::string file = LicenceFile(installation, region); FileExists(file))
            dialog.AddRegion(last = region, ++found, file);
    if (found > 1) {
        MsiSetPropertyA(installation, "AB_MultipleLicensesAvailable", "1");
        return ERROR_SUCCESS;
    }
    if (const std::string for_all = LicenceFile(installation, ""); found == 0) {
        if (!FileExists(for_all)) {
            MsiShowMessage(installation,
                           GetInstallerProperty(installation, "AB_NoLicenseText").c_str(),
                           "Setup Error");
            return ERROR_INSTALL_FAILURE;
        }
        dialog.AddText("DEFAULT", for_all);
    }
    MsiSetPropertyA(installation, "AB_REGIONSELECTED", last);
    return ERROR_SUCCESS;
}

unsigned CA_CopySelectedLicenseFile(MSIHANDLE installation) {
    const std::string root = GetInstallerProperty(installation, "DIR_ALBUMIST");
    if (root.empty() || GetInstallerProperty(installation, "SourceDir").empty())
        return ERROR_SUCCESS;
    std::error_code ignored;
    // The program has moved: no removal would look into its old folder again.
    if (const std::string old_root = GetInstallerProperty(installation, "Installed");
        !old_root.empty() && old_root != root) {
        DeleteFile(old_root + "license.rtf", ignored);
        RemoveDirectory(old_root, ignored); // Unless it holds something of the person's own.
    }
    CopyFile(LicenceFile(installation, GetInstallerProperty(installation, "AB_REGIONSELECTED")),
             root + "license.rtf", false, ignored);
    return ERROR_SUCCESS;
}
