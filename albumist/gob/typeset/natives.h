// What album scripts can ask of the typesetter: set_text_runs_and_rules, is_dbcs_lead_byte and
// get_encoding.
#pragma once

bool Typeset_RegisterScriptFunctions(); // False when the interpreter refuses them.
