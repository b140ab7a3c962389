// HeaderTool LIBRARY OUTPUT SOURCES DEPFILE [-uses INDEX]... FOLDER...
//
// Describes the reflected types in all headers below the folders. Writes these files to the folder OUTPUT, if they have changed:
// NAME.generated.h for each header with reflection macros, LIBRARY.1.gen.cpp and so on up to SOURCES, and LIBRARY.types, the index for
// libraries that use this one. DEPFILE tells the build when to run this tool again.

#include "Library.h"
#include "Parser.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace
{
	namespace fs = std::filesystem;

	std::string ReadFile(const fs::path& path)
	{
		std::string text;
		if (FILE* const file = fopen(path.c_str(), "rb"))
		{
			fseek(file, 0, SEEK_END);
			text.resize(size_t(std::max(ftell(file), 0l)));
			rewind(file);
			text.resize(fread(text.data(), 1, text.size(), file));
			fclose(file);
		}
		return text;
	}

	bool WriteChangedFile(const fs::path& path, const std::string& text)
	{
		std::error_code error;
		if (fs::file_size(path, error) == text.size() && ReadFile(path) == text)
		{
			return true;
		}
		std::ofstream file(path, std::ios::binary);
		file << text;
		return bool(file.flush());
	}

	/** Returns the path below Public or Private, for example "GameFramework/Actor.h". Files elsewhere get the path below `folder`. */
	std::string GetIncludePath(const fs::path& file, const fs::path& folder)
	{
		const std::string path = fs::relative(file, folder).generic_string();
		for (const char* root : {"Public/", "Private/"})
		{
			if (path.compare(0, strlen(root), root) == 0)
			{
				return path.substr(strlen(root));
			}
		}
		return path;
	}

	/**
	 * Adds all headers with reflection macros to the library. `dependencies` receives the files and folders that the build has to watch.
	 */
	void ReadFolder(const fs::path& folder, HeaderTool::Library& library, std::vector<std::string>& dependencies)
	{
		if (!fs::exists(folder))
		{
			dependencies.push_back(folder.parent_path().string());
			return;
		}
		std::vector<fs::path> files;
		dependencies.push_back(folder.string());
		for (const fs::directory_entry& entry : fs::recursive_directory_iterator(folder))
		{
			if (entry.is_directory())
			{
				dependencies.push_back(entry.path().string());
			}
			else if (entry.path().extension() == ".h")
			{
				files.push_back(entry.path());
				dependencies.push_back(entry.path().string());
			}
		}
		std::sort(files.begin(), files.end());
		for (const fs::path& file : files)
		{
			std::string text = ReadFile(file);
			if (HeaderTool::HasMarks(text))
			{
				HeaderTool::Header& header = library.Headers.emplace_back();
				header.Path = file.string();
				header.IncludePath = GetIncludePath(file, folder);
				header.Text = std::move(text);
			}
		}
	}

	/** Removes the generated files of headers that no longer exist, so that nothing can include them. */
	void RemoveStaleFiles(const fs::path& output, const std::map<std::string, std::string>& files)
	{
		for (const fs::directory_entry& entry : fs::directory_iterator(output))
		{
			const std::string name = entry.path().filename().string();
			if (name.find(".generated.h") != name.npos && !files.count(name))
			{
				fs::remove(entry.path());
			}
		}
	}
}

int main(int argc, char** argv)
{
	if (argc < 6)
	{
		fprintf(stderr, "usage: HeaderTool LIBRARY OUTPUT SOURCES DEPFILE [-uses INDEX]... FOLDER...\n");
		return 2;
	}
	HeaderTool::Library library;
	library.Name = argv[1];
	const fs::path output = argv[2];
	library.NumSources = std::max(atoi(argv[3]), 1);
	std::vector<std::string> dependencies;
	for (int argument = 5; argument < argc; ++argument)
	{
		if (strcmp(argv[argument], "-uses") == 0 && argument + 1 < argc)
		{
			library.Indexes.push_back(ReadFile(argv[++argument]));
			dependencies.push_back(argv[argument]);
		}
		else
		{
			ReadFolder(argv[argument], library, dependencies);
		}
	}

	HeaderTool::Problems problems;
	const std::map<std::string, std::string> files = HeaderTool::Generate(library, problems);
	for (const HeaderTool::Problem& problem : problems)
	{
		fprintf(stderr, "%s\n", problem.ToString().c_str());
	}
	if (!problems.empty())
	{
		return 1;
	}

	fs::create_directories(output);
	for (const auto& [name, text] : files)
	{
		if (!WriteChangedFile(output / name, text))
		{
			fprintf(stderr, "%s: error: cannot be written\n", (output / name).c_str());
			return 1;
		}
	}
	RemoveStaleFiles(output, files);

	std::string rule = (output / (library.Name + ".types")).string() + ":";
	for (const std::string& dependency : dependencies)
	{
		rule += " \\\n  " + dependency;
	}
	return WriteChangedFile(argv[4], rule + "\n") ? 0 : 1;
}
