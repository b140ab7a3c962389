#pragma once

#include "Misc/Guid.h"

/** Reference by a permanent id instead of a path. No code here creates such ids. Archives only store them. */
struct FLazyObjectPtr
{
	FGuid UniqueID;

	bool operator==(const FLazyObjectPtr&) const = default;
};
