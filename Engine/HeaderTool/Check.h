#pragma once

#include "TypeTable.h"

namespace HeaderTool
{
	/** Reports what is wrong in a header's types now that all others are known. */
	void Check(const Header& header, const TypeTable& types, Problems& problems);
}
