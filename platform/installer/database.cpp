#include "platform/installer/database.h"

#include <algorithm>
#include <libgcab.h>
#include <libmsi.h>

#include "platform/base/number.h"
#include "platform/base/path.h"

namespace platform::installer {
namespace {

// Takes the reason that a call of the libraries may give.
class Reason {
public:
    ~Reason() { g_clear_error(&error_); }
    operator GError**() { return &error_; }
    bool given() const { return error_ != nullptr; }
    std::string text() const { return error_ ? error_->message : ""; }

private:
    GError* error_ = nullptr;
};

[[noreturn]] void FailAsDamaged() {
    throw Failure("The installation package is damaged. Get a new copy of it.");
}

template <class Read>
void ReadRecords(void* database, const std::string& sql, const Row& values, Read read) {
    Reason reason;
    const Owned<LibmsiRecord> given(libmsi_record_new(static_cast<guint>(values.size())));
    for (guint i = 0; i < values.size(); ++i)
        libmsi_record_set_string(given.get(), i + 1, values[i].c_str());
    const Owned<LibmsiQuery> query(
        libmsi_query_new(static_cast<LibmsiDatabase*>(database), sql.c_str(), reason));
    if (!query ||
        !libmsi_query_execute(query.get(), values.empty() ? nullptr : given.get(), reason))
        FailAsDamaged();
    while (sql.starts_with("SELECT")) {
        const Owned<LibmsiRecord> record(libmsi_query_fetch(query.get(), reason));
        if (!record)
            break;
        read(record.get());
    }
    if (reason.given())
        FailAsDamaged();
}

} // namespace

void Unref::operator()(void* object) const {
    g_object_unref(object);
}

Database::Database(const std::string& path)
    : database_(libmsi_database_new(SystemPath(path).c_str(), LIBMSI_DB_FLAGS_READONLY, nullptr,
                                    nullptr)) {
    if (!database_)
        throw Failure("Could not open the installation package " + DisplayPath(path) +
                      ". Get a new copy of it.");
}

std::vector<Row> Database::Query(const std::string& sql, const Row& values) const {
    std::vector<Row> rows;
    ReadRecords(database_.get(), sql, values, [&](LibmsiRecord* record) {
        Row& row = rows.emplace_back();
        for (guint field = 1; field <= libmsi_record_get_field_count(record); ++field) {
            const std::unique_ptr<gchar, decltype(&g_free)> text(
                libmsi_record_get_string(record, field), g_free);
            row.emplace_back(text ? text.get() : "");
        }
    });
    return rows;
}

std::string Database::Stream(const std::string& name) const {
    std::string bytes;
    ReadRecords(database_.get(), "SELECT `Data` FROM `_Streams` WHERE `Name` = ?", {name},
                [&](LibmsiRecord* record) {
                    const Owned<GInputStream> stream(libmsi_record_get_stream(record, 1));
                    std::vector<char> part(1 << 16);
                    gssize count = 0;
                    while (stream &&
                           (count = g_input_stream_read(stream.get(), part.data(), part.size(),
                                                        nullptr, nullptr)) > 0)
                        bytes.append(part.data(), static_cast<size_t>(count));
                });
    if (bytes.empty())
        FailAsDamaged();
    return bytes;
}

int Number(const std::string& field) {
    return static_cast<int>(
        std::clamp<long long>(ReadInteger(field).value_or(0), INT32_MIN, INT32_MAX));
}

bool IsPlainWord(std::string_view name) {
    return !name.empty() &&
           std::ranges::all_of(name, [](char c) { return g_ascii_isalnum(c) || c == '_'; });
}

void ExtractCabinet(const std::string& cabinet, const std::string& folder) {
    const Owned<GInputStream> bytes(g_memory_input_stream_new_from_data(
        cabinet.data(), static_cast<gssize>(cabinet.size()), nullptr));
    const Owned<GCabCabinet> files(gcab_cabinet_new());
    if (!gcab_cabinet_load(files.get(), bytes.get(), nullptr, nullptr))
        FailAsDamaged();
    const Owned<GFile> target(g_file_new_for_path(SystemPath(folder).c_str()));
    const auto wanted = [](GCabFile* file, gpointer) -> gboolean {
        return IsPlainWord(gcab_file_get_name(file));
    };
    if (Reason reason;
        !gcab_cabinet_extract_simple(files.get(), target.get(), wanted, nullptr, nullptr, reason))
        throw Failure("Could not unpack the program. " + reason.text());
}

} // namespace platform::installer
