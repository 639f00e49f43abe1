// The texts of the settings, from the language module.
#pragma once

#include <initializer_list>
#include <string>
#include <vector>

#include "platform/base/message.h"

// A missing one throws a W32_Exception.
std::string ASG_Text(unsigned id);
// Of a text with "%d" and "%s" in the order of the values.
std::string ASG_Text(unsigned id, std::initializer_list<platform::MessageValue> values);

// Tells the person which settings could not be kept; nothing when all lines are empty.
void ASG_ReportAdjustments(const std::vector<std::string>& lines);

bool ASG_HasAllTexts();
