#pragma once

#include "CoreTypes.h"

/** The version of this build: the number of the change it was made from. */
class FEngineVersion
{
public:
	static ENGINE_API const FEngineVersion& Current();

	/** 0 for a build outside version control. */
	ENGINE_API uint32 GetChangelist() const;
};
