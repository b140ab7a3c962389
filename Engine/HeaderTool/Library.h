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
		/** Contents of the `.types` files of all used libraries. Each file lists the reflected types of one library. */
		std::vector<std::string> Indexes;
		/** Number of source files for the generated code. Headers are assigned by path, so new headers do not move others. */
		int NumSources = 1;
	};

	/** Returns the names and contents of all generated files. After errors, returns nothing and lists them in `problems`. */
	std::map<std::string, std::string> Generate(Library& library, Problems& problems);
}
