#include "HAL/FileLookup.h"

#include "Containers/StringConv.h"
#include "Misc/Char.h"

#include <algorithm>
#include <dirent.h>
#include <unistd.h>

static bool EqualsIgnoringCase(const std::string& a, const std::string& b)
{
	return std::equal(a.begin(), a.end(), b.begin(), b.end(),
		[](char x, char y) { return FChar::ToLower(uint8(x)) == FChar::ToLower(uint8(y)); });
}

/** Finds an entry of a folder, ignoring letter case. */
static std::string FindEntry(const std::string& folder, const std::string& name)
{
	std::string found;
	if (DIR* const entries = opendir(folder.empty() ? "." : folder.c_str()))
	{
		while (const dirent* entry = readdir(entries))
		{
			const std::string candidate = entry->d_name;
			if (EqualsIgnoringCase(candidate, name) && (found.empty() || candidate < found))
			{
				found = candidate;
			}
		}
		closedir(entries);
	}
	return found;
}

std::string FindFile(const TCHAR* path)
{
	std::string wanted = FTCHARToUTF8(path).Get();
	std::replace(wanted.begin(), wanted.end(), '\\', '/');
	if (access(wanted.c_str(), F_OK) == 0)
	{
		return wanted;
	}

	std::string found;
	for (size_t start = 0; start < wanted.size();)
	{
		const size_t end = std::min(wanted.find('/', start), wanted.size());
		std::string name = wanted.substr(start, end - start);
		if (!name.empty() && access((found + name).c_str(), F_OK) != 0)
		{
			name = FindEntry(found, name);
			if (name.empty())
			{
				return found + wanted.substr(start);
			}
		}
		found += name;
		if (end < wanted.size())
		{
			found += '/';
		}
		start = end + 1;
	}
	return found;
}
