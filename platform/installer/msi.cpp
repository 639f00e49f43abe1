#include "platform/installer/msi.h"

#include <mutex>
#include <variant>

#include "platform/base/text.h"
#include "platform/installer/session.h"

using namespace platform::installer;

namespace {

struct View {
    const Database* database;
    std::string sql;
};
using Handled = std::variant<Session*, const Database*, View, Row>;

std::mutex handles_mutex;
std::map<MSIHANDLE, Handled> handles;
MSIHANDLE last_handle = 0;
int interface_level = INSTALLUILEVEL_NONE;

MSIHANDLE MakeHandle(Handled thing) {
    const std::lock_guard lock(handles_mutex);
    handles.emplace(++last_handle, std::move(thing));
    return last_handle;
}

template <class T>
T* Behind(MSIHANDLE handle) {
    const std::lock_guard lock(handles_mutex);
    const auto found = handles.find(handle);
    return found == handles.end() ? nullptr : std::get_if<T>(&found->second);
}

} // namespace

SessionHandle::SessionHandle(Session& session) : handle_(MakeHandle(&session)) {}

int DllGetVersion(DLLVERSIONINFO* version) {
    version->major = 2;
    return 0;
}

void MsiSetInternalUI(int level) {
    interface_level = level;
}

unsigned MsiInstallProductA(const char* package, const char* properties) {
    const bool with_dialogs = interface_level == INSTALLUILEVEL_FULL;
    MsiResult when_failing = ERROR_INVALID_COMMAND_LINE;
    try {
        const Properties given = ReadPropertyText(properties);
        when_failing = ERROR_INSTALL_PACKAGE_INVALID;
        Session session(package, given, with_dialogs);
        return RunInstallation(session);
    } catch (const Failure& failure) {
        ReportFailure(failure.what(), with_dialogs);
        return when_failing;
    }
}

unsigned MsiGetPropertyA(MSIHANDLE installation, const char* name, char* buffer, uint32_t* count) {
    Session** session = Behind<Session*>(installation);
    if (!session)
        return ERROR_INVALID_HANDLE;
    const std::string value = (*session)->Get(name);
    const bool fits = value.size() < *count;
    if (fits)
        platform::CopyText(buffer, *count, value);
    *count = static_cast<uint32_t>(value.size());
    return fits ? ERROR_SUCCESS : ERROR_MORE_DATA;
}

unsigned MsiSetPropertyA(MSIHANDLE installation, const char* name, const char* value) {
    Session** session = Behind<Session*>(installation);
    if (!session)
        return ERROR_INVALID_HANDLE;
    (*session)->Set(name, value ? value : "");
    return ERROR_SUCCESS;
}

int MsiGetMode(MSIHANDLE, int) {
    return 0;
}

void MsiShowMessage(MSIHANDLE installation, const char* text, const char* caption) {
    if (Session** session = Behind<Session*>(installation))
        ReportFailure(text, (*session)->has_dialogs, caption);
}

MSIHANDLE MsiGetActiveDatabase(MSIHANDLE installation) {
    Session** session = Behind<Session*>(installation);
    return session ? MakeHandle(&(*session)->database) : 0;
}

unsigned MsiDatabaseOpenViewA(MSIHANDLE database, const char* sql, MSIHANDLE* view) {
    const Database** tables = Behind<const Database*>(database);
    *view = tables ? MakeHandle(View{*tables, sql}) : 0;
    return tables ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
}

unsigned MsiViewExecute(MSIHANDLE view, MSIHANDLE record) {
    const View* statement = Behind<View>(view);
    const Row* values = Behind<Row>(record);
    if (!statement || (record && !values))
        return ERROR_INVALID_HANDLE;
    try {
        statement->database->Query(statement->sql, values ? *values : Row());
        return ERROR_SUCCESS;
    } catch (const Failure&) {
        return ERROR_BAD_QUERY_SYNTAX;
    }
}

unsigned MsiViewClose(MSIHANDLE view) {
    return Behind<View>(view) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
}

MSIHANDLE MsiCreateRecord(unsigned fields) {
    return MakeHandle(Row(fields));
}

unsigned MsiRecordSetStringA(MSIHANDLE record, unsigned field, const char* text) {
    Row* values = Behind<Row>(record);
    if (!values || field == 0 || field > values->size())
        return ERROR_INVALID_HANDLE;
    (*values)[field - 1] = text;
    return ERROR_SUCCESS;
}

unsigned MsiCloseHandle(MSIHANDLE handle) {
    const std::lock_guard lock(handles_mutex);
    return handles.erase(handle) ? ERROR_SUCCESS : ERROR_INVALID_HANDLE;
}
