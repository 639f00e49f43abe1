// What the component asks and tells the person, with the texts of texts.txt.
#pragma once

#include <string>
#include <string_view>

bool RXPC_AskYesNo(unsigned text_id);
// Shows a text with its inserts, and answers it.
std::string RXPC_Tell(unsigned text_id, std::string_view job_name, std::string_view reason = {});
