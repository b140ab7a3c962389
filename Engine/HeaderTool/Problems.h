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
		/** What is unknown, when that is the reason: said once, however many places name it. */
		std::string Unknown = {};

		/** "file:line: error: text", the form that editors jump to. */
		std::string ToString() const { return File + ":" + std::to_string(Line) + ": error: " + Text; }
		bool operator<(const Problem& other) const { return File != other.File ? File < other.File : Line < other.Line; }
	};

	using Problems = std::vector<Problem>;

	/** Puts them in order of file and line, and leaves of those about one unknown thing only the first. */
	void Settle(Problems& problems);

	/** ", did you mean X?" for the candidate that is spelt most like the word, else nothing. */
	std::string Suggest(std::string_view word, const std::vector<std::string_view>& candidates);
}
