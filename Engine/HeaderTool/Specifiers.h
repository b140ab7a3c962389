#pragma once

#include "Declarations.h"
#include "Problems.h"

namespace HeaderTool
{
	/** What may stand in the brackets of a mark, and what it turns into. */
	struct SpecifierRule
	{
		std::string_view Name;
		/** The run-time flags, as C++ text; empty for what only has to exist, or is dealt with elsewhere. */
		std::string_view Flags;
		/** Has to be followed by `= value`. */
		bool NeedsValue = false;
	};

	using SpecifierRules = std::vector<SpecifierRule>;
	extern const SpecifierRules ClassRules;
	extern const SpecifierRules StructRules;
	extern const SpecifierRules EnumRules;
	extern const SpecifierRules PropertyRules;
	extern const SpecifierRules FunctionRules;
	extern const SpecifierRules ParameterRules;

	/** Reports unknown specifiers with the nearest known one, and missing values. Metadata may hold anything. */
	void CheckSpecifiers(const std::vector<Specifier>& specifiers, const SpecifierRules& rules, std::string_view mark,
		const std::string& file, Problems& problems);

	/** The flags of all specifiers, joined by " | ", behind those given. */
	std::string JoinFlags(std::string flags, const std::vector<Specifier>& specifiers, const SpecifierRules& rules);
	/** Adds one more. */
	void AddFlag(std::string& flags, std::string_view flag);
}
