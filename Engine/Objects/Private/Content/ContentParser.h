#pragma once

#include "Content/ContentValue.h"

/** Reads the text of a content file: JSON, with comments and trailing commas allowed. Mistakes are told and give a null value. */
FContentValue ParseContentText(const TArray<uint8>& utf8, FContentErrors& errors);
