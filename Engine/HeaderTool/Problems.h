#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace HeaderTool
{
	/** Something wrong in a header: where, and in words that say what to write instead. */
	struct Problem
	{
		std::string File;
		int Line;
		std::string Text;

		/** "file:line: error: text", the form that editors jump to. */
		std::string ToString() const { return File + ":" + std::to_string(Line) + ": error: " + Text; }
		bool operator<(const Problem& other) const { return File != other.File ? File < other.File : Line < other.Line; }
	};

	using Problems = std::vector<Problem>;

	/** ", did you mean X?" for the candidate that is spelt most like the word, else nothing. */
	std::string Suggest(std::string_view word, const std::vector<std::string_view>& candidates);
}
