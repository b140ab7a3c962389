#pragma once

#include "Declarations.h"
#include "Problems.h"

#include <map>

namespace HeaderTool
{
	/** One library's headers, to be described together. */
	struct Library
	{
		/** Names the script package: "Varnholt" becomes "/Script/Varnholt". */
		std::string Name;
		/** Path, include path and text filled in. Those without marks may be left out. */
		std::deque<Header> Headers;
		/** What this tool wrote of the libraries below: see Generate. */
		std::vector<std::string> Indexes;
		/** Over how many source files the code is spread. A header stays in its file, whatever else is added. */
		int NumSources = 1;
	};

	/** Writes everything: file names with their texts. Nothing when there are problems, which come in order of file and line. */
	std::map<std::string, std::string> Generate(Library& library, Problems& problems);
}
