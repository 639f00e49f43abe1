// What the component asks and tells the person, with the texts of texts.txt.
#pragma once

#include <string>
#include <string_view>

bool RXPC_AskYesNo(unsigned text_id);
std::string RXPC_FailureText(unsigned text_id, std::string_view job_name,
                             std::string_view reason = {});
void RXPC_Tell(const std::string& failure);
