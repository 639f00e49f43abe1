#include "albumist/shell/application/start_turn.h"

#include "albumist/shell/application/hand_over.h"
#include "platform/base/temporary.h"

std::string AB_StartTurn::MutexName() {
    return platform::OnThisDisplay("Albumist_Initialising");
}

void AB_StartTurn::WaitForIt() {
    const WaitingSign sign;
    if (!mutex_.emplace(MutexName()).Lock())
        mutex_.reset();
}
