// Records for scripts, which hold them as values of the type "gob":
//
//     record = GOD_add_rendrix(page_script, xmin, ymin, xmax, ymax);
#pragma once

#include "ici/ici.h"

class GOD_Gob;

void GOD_RegisterScriptFunctions();
void GOD_EndScripting();

// The record in a script value; null when it is something else.
GOD_Gob* GOD_GetGob(const ici::Value& value);
