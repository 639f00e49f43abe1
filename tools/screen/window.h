// The page in a window of the desktop.
#pragma once

// Until the window is closed or the time is over; 0 seconds have no end. Answers the exit code.
int ShowPage(double seconds);
