#pragma once

#include "TypeTable.h"

namespace HeaderTool
{
	/** Reports mistakes in the types of a header that can only be found when all other types are known. */
	void Check(const Header& header, const TypeTable& types, Problems& problems);
}
