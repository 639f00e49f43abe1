// Where effect files live, and how they are read.
//
// An effect file is plain XML, or stored: the eight bytes of `L4A_stored_effect_head`, then the XML
// packed with zlib.
#pragma once

#include <optional>
#include <string>
#include <string_view>

class LFX_EffectDocument;

constexpr std::string_view L4A_stored_effect_head = "ALBEFF\x1a\x01";

std::string L4A_GetEffectsRoot();
// The folder for particles that were rendered. Each process has one to itself, and may empty it
// when it starts: albums name only the files, and what is missing is rendered again.
std::string L4A_GetParticleTempPath();

// The XML in a file's bytes. Nothing when a stored file is damaged or absurdly large.
std::optional<std::string> L4A_UnpackEffect(std::string bytes);
// The name counts from the effects root; one that is not found there is opened as it stands.
bool L4A_ReadEffectFile(const std::string& name, LFX_EffectDocument& document);
// For storing: a path below the effects root loses the root, so that the art folder may move.
std::string L4A_PathFromEffectsRoot(const std::string& path);
