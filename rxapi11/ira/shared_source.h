// A picture that stands on a page many times, as the particles of a frame do, is decoded once.
//
// All drawings of a page tell what they will read before the first of them reads. When those of one
// file together want more than the whole picture, it is decoded for all of them, as finely as the
// largest needs it; smaller ones read it halved, once or several times. Otherwise, and when the
// memory for that is used up, each drawing decodes its own part.
#pragma once

#include "rxapi11/ira/colours.h"
#include "rxapi11/ira/source.h"

struct Core;

// What the shared pictures of one thread may take together, in bytes.
inline constexpr int64_t img_sharing_budget = int64_t(256) << 20;

// Stands for `own`. Sources with equal keys and colours must have equal pixels.
Ref<img_source> img_new_shared_source(Core& core, Ref<img_source> own, std::string key,
                                      const img_given_colours& colours);
