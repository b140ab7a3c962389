#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace HeaderTool
{
	/** Mistake in a header: its location, and a text that says what to write instead. */
	struct Problem
	{
		std::string File;
		int Line;
		std::string Text;
		/** Unknown name that caused the problem, or empty. Only the first problem for each unknown name is reported. */
		std::string Unknown = {};

		/** Returns "file:line: error: text", a format that editors recognize. */
		std::string ToString() const { return File + ":" + std::to_string(Line) + ": error: " + Text; }
		bool operator<(const Problem& other) const { return File != other.File ? File < other.File : Line < other.Line; }
	};

	using Problems = std::vector<Problem>;

	/** Sorts the problems by file and line. Reports each unknown name only once. */
	void Settle(Problems& problems);

	/** Returns ", did you mean X?" with the candidate that is most similar to the word, or an empty string. */
	std::string Suggest(std::string_view word, const std::vector<std::string_view>& candidates);
}
