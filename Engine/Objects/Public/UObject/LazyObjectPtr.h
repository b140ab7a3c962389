#pragma once

#include "Misc/Guid.h"

/**
 * Reference that identifies an object by a permanent id instead of its path. This engine never creates such ids. The class only exists to
 * load and save them.
 */
struct FLazyObjectPtr
{
	FGuid UniqueID;

	bool operator==(const FLazyObjectPtr&) const = default;
};
