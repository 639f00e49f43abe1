// A picture in a file as something to draw.
#pragma once

#include "rxapi11/ira/colours.h"
#include "rxapi11/ira/picture.h"

// Without any given colours the file tells what they are.
Ref<img_source> img_new_file_source(Core& core, Ref<const img_picture> picture,
                                    const img_given_colours& colours = {});
