#pragma once

#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

// Functions that write C++ text from patterns that look like the result

namespace HeaderTool
{
	/** Returns the pattern with `$0` to `$9` replaced by the values. A line break at its beginning is removed. */
	std::string Fill(std::string_view pattern, std::initializer_list<std::string_view> values);

	/** Joins the texts that `toText` returns for the elements, with ", " between them. */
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
