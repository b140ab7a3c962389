#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

// Small means to write C++ text that reads like what it becomes.

namespace HeaderTool
{
	/** The pattern with `$0` to `$9` replaced by the values. A line break right at its start is left out. */
	std::string Fill(std::string_view pattern, std::initializer_list<std::string_view> values);

	/** The text of each element, with ", " between them. */
	template <typename Range, typename Function>
	std::string Join(const Range& range, Function&& toText)
	{
		std::string joined;
		for (const auto& element : range)
		{
			joined += joined.empty() ? "" : ", ";
			joined += toText(element);
		}
		return joined;
	}

	inline std::string Quoted(std::string_view text)
	{
		return '"' + std::string(text) + '"';
	}
}
