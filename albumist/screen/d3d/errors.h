// Failed calls of the device become the renderer's error 7400.
#pragma once

#include "albumist/screen/vwd_int.h"
#include "platform/d3d8/d3d8.h"

// Both do nothing for D3D_OK. The first answers whether it was that; the second throws vwd_failure.
bool vwd_d3d_report(vwd_context& context, platform::D3DRESULT result, const char* method);
void vwd_d3d_check(vwd_context& context, platform::D3DRESULT result, const char* method);
