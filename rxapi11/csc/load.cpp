#include "rxapi11/icc/load.h"
#include "rxapi11/csc/build.h"
#include "rxapi11/csc/table_text.h"
#include "rxapi11/general/stream.h"

Ref<csc_map> csc_load_map_select(Core& core, std::string_view file, uint32_t selection,
                                 bool& exact) {
    const bool pending = error_pending(core);
    icc_outcome outcome;
    auto map = icc_load_profile(core, file, 0, selection, outcome);
    exact = outcome.exact;
    if (map || outcome.is_profile)
        return map;
    if (!pending)
        error_clear(core);

    exact = selection != 0;
    const auto text = stream_load(core, file);
    if (!text) {
        error_issue(core, 601010, file);
        return nullptr;
    }
    return csc_read_csc(core, file, {reinterpret_cast<const char*>(text->data()), text->size()});
}

Ref<csc_map> csc_load_map(Core& core, std::string_view file) {
    bool exact;
    return csc_load_map_select(core, file, 0, exact);
}
