#pragma once

#include "Declarations.h"
#include "Problems.h"

namespace HeaderTool
{
	/**
	 * Fills the types of a header from its text.
	 *
	 * Reads only declarations after reflection macros (UCLASS, UPROPERTY and so on) and skips everything else. Adds mistakes that can be
	 * seen in a single header to `problems`. Check finds those that involve several headers.
	 */
	void Parse(Header& header, Problems& problems);

	/** Returns true if the text contains a reflection macro. Other headers do not have to be parsed. */
	bool HasMarks(std::string_view text);
}
