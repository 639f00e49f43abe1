// Addresses on the web, which stand in the language module by number.
#pragma once

#include <optional>
#include <string>

// Nothing without such a text. One that ends in "?" gets the program's name, language and version.
std::optional<std::string> BuildWebLink(unsigned id);
// In the person's browser, or says that there is none.
void OpenWebLink(unsigned id);
