// Script values as script text, `[struct width = 210.0, pages = [array 1, 2]]`, for settings that
// outlive the program.
#pragma once

#include <string>
#include <string_view>

#include "ici/ici.h"

// Reading the text gives an equal value. Members that only mean something in this process, such as
// functions and handles, are left out. Throws an AB_Exception when the value contains itself.
std::string UT_ScriptText(const ici::Value& value);

// The value of such a text, read as data: it can call nothing. Throws an ICI_Exception when it is
// damaged.
ici::Value UT_ParseScriptText(std::string_view text);
