#include "Library.h"

#include "Check.h"
#include "Parser.h"
#include "TypeTable.h"
#include "Writer.h"

#include <algorithm>
#include <cstdint>

namespace HeaderTool
{
	namespace
	{
		/** Assigns a text to a number from 0 to `count` - 1. If `count` grows by one, most texts keep their number. */
		int Distribute(std::string_view text, int count)
		{
			uint64_t key = 14695981039346656037u;
			for (char c : text)
			{
				key = (key ^ static_cast<unsigned char>(c)) * 1099511628211u;
			}
			int64_t chosen = 0;
			for (int64_t next = 0; next < count;)
			{
				chosen = next;
				key = key * 2862933555777941757u + 1;
				next = int64_t(double(chosen + 1) * (double(1ll << 31) / double((key >> 33) + 1)));
			}
			return int(chosen);
		}

		std::string GetFileName(const Header& header)
		{
			return header.Path.substr(header.Path.rfind('/') + 1);
		}

		std::string GetGeneratedName(const Header& header)
		{
			const std::string file = GetFileName(header);
			return file.substr(0, file.rfind('.')) + ".generated.h";
		}
	}

	std::map<std::string, std::string> Generate(Library& library, Problems& problems)
	{
		TypeTable types;
		for (const std::string& index : library.Indexes)
		{
			types.AddIndex(index);
		}
		std::vector<const Header*> headers;
		for (Header& header : library.Headers)
		{
			Parse(header, problems);
			types.AddHeader(header, problems);
			headers.push_back(&header);
		}
		for (const Header* header : headers)
		{
			Check(*header, types, problems);
		}

		std::map<std::string, std::string> files;
		std::vector<std::vector<const Header*>> sources(library.NumSources);
		for (const Header* header : headers)
		{
			if (header->Types.empty())
			{
				continue;
			}
			if (const std::string_view other = types.FindHeader(GetFileName(*header)); !other.empty())
			{
				problems.push_back(
					{header->Path, 1, "a library below has " + std::string(other) + "; give this header another file name"});
			}
			const auto [file, isNew] = files.emplace(GetGeneratedName(*header), std::string());
			if (!isNew)
			{
				problems.push_back({header->Path, 1, "another header of the library has the same file name; rename one of them"});
			}
			file->second = WriteGeneratedHeader(*header, library.Name);
			sources[Distribute(header->IncludePath, library.NumSources)].push_back(header);
		}
		if (!problems.empty())
		{
			Settle(problems);
			return {};
		}

		for (int source = 0; source < library.NumSources; ++source)
		{
			files[library.Name + "." + std::to_string(source + 1) + ".gen.cpp"] =
				WriteGeneratedCode(sources[source], library.Name, types);
		}
		files[library.Name + ".types"] = types.WriteIndex(headers);
		return files;
	}
}
