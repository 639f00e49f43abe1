// The interpreter of a core: the script language with everything that pages are made of.
//
// It is started by the first job or clip-art and lives as long as its core. Scripts reach files
// through the library's own file systems.
#pragma once

#include "ici/ici.h"
#include "rxapi11/general/core.h"

class rx_script final : public ici::Interpreter {
public:
    explicit rx_script(::Core& library);

    ::Core& library;

    // Scripts that came with clip-art must not write the system's files. Nothing tells whose
    // function runs once a page has loaded one, so from then on no script of the job writes any.
    bool may_write_files = true;

    // Keys that are used all the time, as the strings they are in scripts.
    struct Keys {
        explicit Keys(ici::Interpreter& ici);
        ici::Root a, b, c, d, tx, ty;
    };
    const Keys keys;

    // Frees what scripts do not use any more.
    void collect_memory() { collect(); }

private:
    void define_variables();
};

// Started on first use.
rx_script& rx_script_of(Core& core);

// Makes the library's pending error the error of the script that runs.
[[noreturn]] void rx_fail(Core& core);

template <typename... Args>
[[noreturn]] void rx_fail(Core& core, int32_t number, Args&&... args) {
    error_issue(core, number, std::forward<Args>(args)...);
    rx_fail(core);
}
