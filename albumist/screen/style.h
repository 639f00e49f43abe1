// Comparing strokes, shared by the leaves that have some.
#pragma once

#include "albumist/screen/node.h"

vwd_pen vwd_make_pen(const vwd_stroke& stroke);
bool vwd_same_pen(const vwd_pen& a, const vwd_pen& b);
