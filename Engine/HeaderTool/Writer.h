#pragma once

#include "TypeTable.h"

namespace HeaderTool
{
	/** Returns the content of "Actor.generated.h", which defines GENERATED_BODY. It depends only on the header itself. */
	std::string WriteGeneratedHeader(const Header& header, std::string_view library);

	/** Returns the source code for several headers: tables that describe the types, and the bodies of events and remote calls. */
	std::string WriteGeneratedCode(const std::vector<const Header*>& headers, std::string_view library, const TypeTable& types);
}
