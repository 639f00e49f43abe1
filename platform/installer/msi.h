// The installer as launchers and custom actions see it. A launcher loads it by name, so that it can
// say so when the installer's own libraries are missing. A custom action is an exported function
// that gets the handle of the running installation.
#pragma once

#include <cstdint>

using MSIHANDLE = uint32_t; // 0 is none.

enum MsiResult : unsigned {
    ERROR_SUCCESS = 0,
    ERROR_INVALID_HANDLE = 6,
    ERROR_MORE_DATA = 234,
    ERROR_DLL_NOT_FOUND = 1157,
    ERROR_INSTALL_USEREXIT = 1602,
    ERROR_INSTALL_FAILURE = 1603,
    ERROR_BAD_QUERY_SYNTAX = 1615,
    ERROR_INSTALL_PACKAGE_INVALID = 1620,
    ERROR_INVALID_COMMAND_LINE = 1639,
};

constexpr int MSIRUNMODE_REBOOTATEND = 6;
constexpr int INSTALLUILEVEL_NONE = 2; // No dialogs; failures go to the error output.
constexpr int INSTALLUILEVEL_FULL = 5;

struct DLLVERSIONINFO {
    uint32_t size = sizeof(DLLVERSIONINFO), major = 0, minor = 0, build = 0, platform = 0;
};

extern "C" {

// ---- For launchers

int DllGetVersion(DLLVERSIONINFO* version);
void MsiSetInternalUI(int level);
// `properties` reads `NAME=word OTHER="two words"`; a quote within quotes is written twice.
unsigned MsiInstallProductA(const char* package, const char* properties);

// ---- For custom actions

// `count` comes with the buffer's size and leaves with the value's length. A property that is not
// set is empty.
unsigned MsiGetPropertyA(MSIHANDLE installation, const char* name, char* buffer, uint32_t* count);
unsigned MsiSetPropertyA(MSIHANDLE installation, const char* name, const char* value);
int MsiGetMode(MSIHANDLE installation, int mode); // This system never has to be restarted.
// In a box, or on the error output of an installation without dialogs.
void MsiShowMessage(MSIHANDLE installation, const char* text, const char* caption);

MSIHANDLE MsiGetActiveDatabase(MSIHANDLE installation);
unsigned MsiDatabaseOpenViewA(MSIHANDLE database, const char* sql, MSIHANDLE* view);
unsigned MsiViewExecute(MSIHANDLE view, MSIHANDLE record); // The record's fields fill each "?".
unsigned MsiViewClose(MSIHANDLE view);
MSIHANDLE MsiCreateRecord(unsigned fields);
unsigned MsiRecordSetStringA(MSIHANDLE record, unsigned field, const char* text); // From 1.
unsigned MsiCloseHandle(MSIHANDLE handle);
}
