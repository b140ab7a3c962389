#pragma once

#include "Containers/String.h"

class AQPBuildGun;
class AQPHologram;

/**
 * Returns what players should know about a preview before they click: where its inlets and outlets are, what it connects to, and what
 * the next click does. Warns if the building would be useless there.
 *
 * @param isHalfDone   true if the preview is placed and needs another click
 */
FString TellOfPreview(const AQPBuildGun& gun, const AQPHologram& preview, bool isHalfDone);
