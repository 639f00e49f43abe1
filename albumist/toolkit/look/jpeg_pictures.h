// JPEG pictures as something that a leaf can show. Each is null when it cannot be read.
#pragma once

#include <span>
#include <string>

#include "albumist/screen/bridge/picture.h"
#include "albumist/skins/container.h"

RC_Ptr<VWDC_Image> VQK_ReadJpegFile(const std::string& path);
RC_Ptr<VWDC_Image> VQK_DecodeJpeg(std::span<const uint8_t> bytes, int density = 1);

// One of the program's own, as dense as the screen. One that is missing throws.
RC_Ptr<VWDC_Image> VQK_LoadJpegResource(const platform::ResourceName& id,
                                        platform::ResourceName (*type)(int) = skins::PictureType);
