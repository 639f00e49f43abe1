// C libraries that report errors by not returning from their function. Such functions are called
// inside `attempt`, which answers false then; between it and the library there must be nothing that
// has to be destroyed.
#pragma once

#include <csetjmp>

class c_library_errors {
public:
    template <typename Call>
    [[gnu::noinline]] bool attempt(Call call) {
        if (setjmp(way_out))
            return false;
        call();
        return true;
    }

protected:
    jmp_buf way_out; // for longjmp, from what the library calls with its error
};
