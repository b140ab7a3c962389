#pragma once

#include "TypeTable.h"

namespace HeaderTool
{
	/** "Actor.generated.h": what GENERATED_BODY stands for. Follows from the header alone, so it changes only with it. */
	std::string WriteGeneratedHeader(const Header& header, std::string_view library);

	/** The code behind several headers: tables that describe the types, and the bodies of events and remote calls. */
	std::string WriteGeneratedCode(const std::vector<const Header*>& headers, std::string_view library, const TypeTable& types);
}
