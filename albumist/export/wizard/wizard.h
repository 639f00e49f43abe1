// Asks for the kind of export, its folder and its quality, and then shows how far it is.
#pragma once

class AB_AlbumDoc;

void EW_RunWizard(AB_AlbumDoc& document);
