#pragma once

#include "CoreTypes.h"

/** Version of this build: the number of the version control change from which it was made. */
class FEngineVersion
{
public:
	static ENGINE_API const FEngineVersion& Current();

	/** Returns the number of the version control change. 0 for a build outside version control. */
	ENGINE_API uint32 GetChangelist() const;
};
