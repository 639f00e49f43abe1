// One maker of maps for each class of profiles.
#pragma once

#include "rxapi11/icc/steps.h"

Ref<csc_map> icc_abstract_profile(const icc_request& request);
Ref<csc_map> icc_colour_space_profile(const icc_request& request);
Ref<csc_map> icc_input_profile(const icc_request& request);
Ref<csc_map> icc_display_profile(const icc_request& request);
Ref<csc_map> icc_output_profile(const icc_request& request);
