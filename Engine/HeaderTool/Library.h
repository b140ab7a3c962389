#pragma once

#include "Declarations.h"
#include "Problems.h"

#include <map>

namespace HeaderTool
{
	/** Headers of one library, which are described together. */
	struct Library
	{
		/** Name of the script package: "Varnholt" becomes "/Script/Varnholt". */
		std::string Name;
		/** Each header needs its path, include path and text. Headers without reflection macros can be left out. */
		std::deque<Header> Headers;
		/** Contents of the `.types` files of all libraries that this library uses. Such a file lists the reflected types of one library. */
		std::vector<std::string> Indexes;
		/**
		 * Number of source files for the generated code. The path of a header decides to which of them the header is assigned, so new
		 * headers do not change the assignment of others.
		 */
		int NumSources = 1;
	};

	/**
	 * Returns the names and contents of all generated files. If there are errors, returns nothing, and `problems` contains them, sorted by
	 * file and line.
	 */
	std::map<std::string, std::string> Generate(Library& library, Problems& problems);
}
