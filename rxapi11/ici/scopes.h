// What the scripts of each kind of section see: the functions that make sense there, above the
// language's own. All of it is made once and never changes, so jobs share it.
#pragma once

#include "rxapi11/ici/script.h"
#include "rxapi11/ici/sections.h"

struct rx_section_scopes {
    explicit rx_section_scopes(Core& core);

    const ici::Value& of(job_section section) const;

    ici::Root globals; // seen everywhere
private:
    ici::Root device, device_class, document, page, unstructured;
};

// Built on first use.
const rx_section_scopes& rx_build_section_scopes(Core& core);
