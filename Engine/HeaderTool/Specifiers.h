#pragma once

#include "Declarations.h"
#include "Problems.h"

namespace HeaderTool
{
	/** A specifier that a reflection macro may have, and its effect. */
	struct SpecifierRule
	{
		std::string_view Name;
		/** Run-time flags as C++ text. Empty if the specifier has no effect, or if other code handles it. */
		std::string_view Flags;
		/** True if `= value` has to follow. */
		bool NeedsValue = false;
	};

	using SpecifierRules = std::vector<SpecifierRule>;
	extern const SpecifierRules ClassRules;
	extern const SpecifierRules StructRules;
	extern const SpecifierRules EnumRules;
	extern const SpecifierRules PropertyRules;
	extern const SpecifierRules FunctionRules;
	extern const SpecifierRules ParameterRules;

	/** Reports specifiers that are unknown or lack a value. Does not check the content of `meta = (...)`. */
	void CheckSpecifiers(const std::vector<Specifier>& specifiers, const SpecifierRules& rules, std::string_view mark,
		const std::string& file, Problems& problems);

	/** Returns `flags`, followed by the flags of all specifiers, joined by " | ". */
	std::string JoinFlags(std::string flags, const std::vector<Specifier>& specifiers, const SpecifierRules& rules);
	void AddFlag(std::string& flags, std::string_view flag);
}
