#include "Templates.h"

namespace HeaderTool
{
	std::string Fill(std::string_view pattern, std::initializer_list<std::string_view> values)
	{
		if (!pattern.empty() && pattern[0] == '\n')
		{
			pattern.remove_prefix(1);
		}
		std::string filled;
		filled.reserve(pattern.size() * 2);
		for (size_t at = pattern.find('$'); at != pattern.npos; at = pattern.find('$'))
		{
			filled += pattern.substr(0, at);
			filled += values.begin()[pattern[at + 1] - '0'];
			pattern.remove_prefix(at + 2);
		}
		filled += pattern;
		return filled;
	}
}
