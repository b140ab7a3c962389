#include "Problems.h"

#include <algorithm>
#include <map>

namespace HeaderTool
{
	namespace
	{
		/** Returns how many letters have to be added, removed or changed to turn one word into the other. Ignores case. */
		int Distance(std::string_view a, std::string_view b)
		{
			std::vector<int> row(b.size() + 1);
			for (size_t j = 0; j <= b.size(); ++j)
			{
				row[j] = int(j);
			}
			for (size_t i = 1; i <= a.size(); ++i)
			{
				int diagonal = row[0];
				row[0] = int(i);
				for (size_t j = 1; j <= b.size(); ++j)
				{
					const int change = diagonal + (std::tolower(a[i - 1]) != std::tolower(b[j - 1]));
					diagonal = row[j];
					row[j] = std::min({row[j] + 1, row[j - 1] + 1, change});
				}
			}
			return row.back();
		}
	}

	void Settle(Problems& problems)
	{
		std::stable_sort(problems.begin(), problems.end());
		std::map<std::string, size_t> places;
		Problems settled;
		for (Problem& problem : problems)
		{
			if (problem.Unknown.empty() || places[problem.Unknown]++ == 0)
			{
				settled.push_back(std::move(problem));
			}
		}
		for (Problem& problem : settled)
		{
			const size_t others = problem.Unknown.empty() ? 0 : places[problem.Unknown] - 1;
			problem.Text +=
				others ? " (" + std::to_string(others) + (others > 1 ? " other places" : " other place") + " too)" : "";
		}
		problems = std::move(settled);
	}

	std::string Suggest(std::string_view word, const std::vector<std::string_view>& candidates)
	{
		int best = 1 + int(word.size()) / 3;
		std::string_view nearest;
		for (std::string_view candidate : candidates)
		{
			const int distance = Distance(word, candidate);
			if (distance < best || (distance == best && nearest.empty()))
			{
				best = distance;
				nearest = candidate;
			}
		}
		return nearest.empty() ? "" : ", did you mean " + std::string(nearest) + "?";
	}
}
