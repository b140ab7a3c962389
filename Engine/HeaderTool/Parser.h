#pragma once

#include "Declarations.h"
#include "Problems.h"

namespace HeaderTool
{
	/**
	 * Fills a header's types from its text.
	 *
	 * Reads only what stands under the marks (UCLASS, UPROPERTY and so on) and skips the rest without understanding it.
	 * Whatever one header shows to be wrong is added to the problems; what takes several headers is for Check.
	 */
	void Parse(Header& header, Problems& problems);

	/** False for headers without any marks, which are most. Costs a search through the text. */
	bool HasMarks(std::string_view text);
}
