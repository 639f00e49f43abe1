// Running a job: its sections choose the device and draw the pages, their texts are scripts.
#pragma once

#include "rxapi11/general/stream.h"

// Runs one job, or all that follow each other in the text. False with an error pending.
bool rx_parse_stream(Core& core, stream& text, bool several_jobs);
