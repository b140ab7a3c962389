#pragma once

#include "Containers/String.h"

class FText;

/**
 * Where things are, and how paths are taken apart and put together.
 *
 * Folders end in "/", the only separator; "\" is understood. The project's folder is the nearest one above the program
 * that holds Config/DefaultEngine.ini, else the working folder; tests and hosts name others.
 */
class ENGINE_API FPaths
{
public:
	static FString EngineContentDir();
	static FString ProjectDir();
	static FString ProjectContentDir();
	static FString ProjectConfigDir();
	static FString ProjectPluginsDir();
	/** Everything that a run writes goes below here. */
	static FString ProjectSavedDir();
	/** The configuration files that are written; they lie over those in ProjectConfigDir. */
	static FString GeneratedConfigDir();
	static FString ProjectLogDir();
	static FString ProfilingDir();

	/** Moves a folder for this process; empty text moves it back. */
	static void SetProjectDir(const FString& folder);
	static void SetProjectSavedDir(const FString& folder);

	/** The text behind the last dot of the file's name. */
	static FString GetExtension(const FString& path, bool includeDot = false);
	/** The file's name with its extension. */
	static FString GetCleanFilename(const FString& path);
	/** The file's name without its extension; with the folders in front unless they are to go. */
	static FString GetBaseFilename(const FString& path, bool removePath = true);
	/** The folder, without a "/" at its end. */
	static FString GetPath(const FString& path);

	static bool FileExists(const FString& path);
	static bool DirectoryExists(const FString& path);

	/** Without "." and "..". Relative paths start at the base, by default the working folder. */
	static FString ConvertRelativePathToFull(const FString& path);
	static FString ConvertRelativePathToFull(const FString& base, const FString& path);
	/** Makes a path relative to the folder that another one lies in; "a/b/" is the folder itself. False without a common root. */
	static bool MakePathRelativeTo(FString& path, const TCHAR* relativeTo);

	/**
	 * Names travel between machines, so one set of characters is refused everywhere: control characters and " * : < > ? |,
	 * and in names also / and \.
	 */
	static bool ValidatePath(const FString& path, FText* outReason = nullptr);
	/** Drops what a file's name may not hold, or puts the replacement there. */
	static FString MakeValidFileName(const FString& name, TCHAR replacement = 0);

	/** Puts exactly one "/" between the parts. */
	template <typename... Parts>
	static FString Combine(FStringView first, const Parts&... rest)
	{
		FString path(first);
		((path /= FStringView(rest)), ...);
		return path;
	}
};
