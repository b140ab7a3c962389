#pragma once

#include "Misc/Guid.h"

/** A reference by a lasting number instead of a path. Nothing here hands such numbers out: archives only carry them. */
struct FLazyObjectPtr
{
	FGuid UniqueID;

	bool operator==(const FLazyObjectPtr&) const = default;
};
