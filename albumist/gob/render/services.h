// Everything that makes pictures in the background, started and ended in the right order. The
// application object holds one, and so does a test that needs pictures. While it lives, the others
// find its parts through their `Current()`.
#pragma once

#include "albumist/gob/render/image_info.h"
#include "albumist/gob/render/image_worker.h"
#include "albumist/gob/render/manager.h"

// As many as there are cores, but one: that is left to the person's gestures.
int BGD_RenderThreads();

class BGD_Services {
public:
    // Starts the composition library and registers the screen device. When scripts run already
    // (StartScripting), they get the functions of both services.
    explicit BGD_Services(int threads = BGD_RenderThreads());
    ~BGD_Services(); // Stops what is being rendered and drops the rest.

    BGD_PixreadHandler image_worker;
    ImageInfoDealer image_info{image_worker};
    GOD_BackgroundRenderer renderer;
    GOD_Manager manager{renderer};
};
