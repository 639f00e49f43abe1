// Each action answers ERROR_SUCCESS, or ERROR_INSTALL_FAILURE to end the installation.
#pragma once

#include "platform/installer/msi.h"

#pragma GCC visibility push(default)
extern "C" {

// Gives the licence dialog a text, and a button, for each region whose licence lies on the medium.
unsigned CA_LoadLicenses(MSIHANDLE installation);
unsigned CA_CopySelectedLicenseFile(MSIHANDLE installation);

// Unregisters the program, and removes the licence and the artwork that came with the package.
unsigned CA_DeleteArtwork(MSIHANDLE installation);
// Removes the artwork that the medium's "art_upgraded.txt" names.
unsigned CA_DeleteListedFiles(MSIHANDLE installation);
unsigned CA_CopyArtworkFromOtherInstall(MSIHANDLE installation);

// What older versions have left.
unsigned CA_UnInstall_1_0(MSIHANDLE installation);
unsigned CA_CheckPreviousLogFilePath(MSIHANDLE installation);
unsigned CA_SetUnInstExePath(MSIHANDLE installation);

// Tell a parent setup, through the registry, how things stand.
unsigned CA_CAMVEXXStart(MSIHANDLE installation);
unsigned CA_CAMVEXXCancel(MSIHANDLE installation);
unsigned CA_CAMVEXXError(MSIHANDLE installation);
unsigned CA_CAMVEXXFinish(MSIHANDLE installation);
}
#pragma GCC visibility pop
