// The functions with which album scripts build, ask and change graphic objects. Their prefixes name
// what they work on: og_ any gob, ogob_ makes one, osg_ shapes, odg_ drawables, otg_ texts, oag_
// artwork, ora_ artwork that can be reshaped, opb_ page borders, opf_ photo frames, otf_ text
// frames.
#pragma once

void O_RegisterScriptFunctions();
