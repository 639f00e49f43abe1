// This program's side of supply_interfaces.h: its classes, and who is told of them.
#pragma once

#include <memory>
#include <vector>

#include "platform/objects/create.h"

// In the registry, so that asking for a class starts the program. Throws when that fails.
void RegisterAutomationClasses();
void UnregisterAutomationClasses();

using OfferedClasses = std::vector<std::unique_ptr<platform::ClassRegistration>>;
OfferedClasses OfferClassesOfRunningInstance(); // For later starts.
OfferedClasses OfferClassesForClients();        // By a program that was started for them.

// Answers calls until all objects of these classes are released, or their clients have died.
void WaitForSupplyObjects();

void BringMainWindowToFront();
