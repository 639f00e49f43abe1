#include "rxapi11/ici/clipart.h"

#include "platform/base/scoped_value.h"
#include "rxapi11/ici/clipart_header.h"
#include "rxapi11/ici/scopes.h"
#include "rxapi11/ici/types.h"
#include "rxapi11/lr/tile_page.h"
#include "rxapi11/rip/device.h"

namespace {

using ici::Value;

// The file as the language's own fopen() opens it, which also knows the job's files.
Value open_source(rx_script& script, const std::string& path) {
    auto stream = script.options().open(path, "r");
    return stream ? script.make_file(std::move(stream), path) : Value();
}

// The matrix and the graphics state are put back at the end.
class OwnState {
public:
    explicit OwnState(Core& core)
        : core(core), devices(rip_current_pages(core).devices.size()), own(core) {
        rip_save_matrix(core);
        rip_gc_save(core);
        rip_gc_default(core, 0);
    }
    ~OwnState() {
        // What went wrong in the script is what counts.
        const ErrorsAside aside(core);
        // A tile that was begun and never rendered would swallow the pages that follow.
        while (rip_current_pages(core).devices.size() > devices)
            rx_end_tile(core, nullptr);
    }

private:
    Core& core;
    const size_t devices;
    const rip_own_state own;
};

} // namespace

std::unique_ptr<rx_clipart> clipart_load(Core& core, const std::string& path,
                                         const rx_file_finder& find) {
    rx_script& script = rx_script_of(core);
    const rx_section_scopes& scopes = rx_build_section_scopes(core);
    const platform::ScopedValue only_reads(script.may_write_files, false);
    auto clipart = std::make_unique<rx_clipart>();
    const ici::Root file(script, open_source(script, path));
    if (file->is_null()) {
        error_issue(core, 601012, path);
        return nullptr;
    }
    bool complete = false;
    try {
        clipart->scope = {script, script.make_struct(scopes.globals)};
        if (clipart_read_header(core, file->file(), path, find, *clipart)) {
            script.run(file, script.make_struct(clipart->scope));
            // From now on the functions of the script see those that draw.
            script.set_super(clipart->scope, scopes.of(job_section::page));
            complete = true;
        }
    } catch (const ici::Error& error) {
        error_issue(core, 801000, error.text);
    }
    file->file().close();
    return complete ? std::move(clipart) : nullptr;
}

rip_node_ref clipart_draw(Core& core, const rx_clipart& clipart,
                          std::span<const ici::Value> arguments) {
    rx_script& script = rx_script_of(core);
    const Value function = script.fetch(clipart.scope, "clipart");
    if (!function.is(ici::Kind::Function)) {
        error_issue(core, function.is_null() ? 1301044 : 1301045);
        return nullptr;
    }
    const platform::ScopedValue only_reads(script.may_write_files, false);
    try {
        Value drawn;
        {
            const OwnState state(core);
            drawn = script.call(function, arguments);
        }
        return rx_object_to_gob(script, drawn);
    } catch (const ici::Error& error) {
        error_issue(core, 801000, error.text);
        return nullptr;
    }
}
