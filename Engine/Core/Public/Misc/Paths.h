#pragma once

#include "Containers/String.h"

class FText;

/**
 * Folders of the project, and functions for paths.
 *
 * Paths of folders end in "/". This is the only separator in results, but arguments may also contain "\". The project's folder is the
 * nearest folder above the program that contains Config/DefaultEngine.ini. If there is none, it is the working directory. Tests and hosts
 * may set another folder.
 */
class ENGINE_API FPaths
{
public:
	static FString EngineContentDir();
	static FString ProjectDir();
	static FString ProjectContentDir();
	static FString ProjectConfigDir();
	static FString ProjectPluginsDir();
	/** Folder for everything that the program writes. */
	static FString ProjectSavedDir();
	/** Folder for configuration files that the program writes. They override the files in ProjectConfigDir. */
	static FString GeneratedConfigDir();
	static FString ProjectLogDir();
	static FString ProfilingDir();

	/** Set another folder for this process. If `folder` is empty, the default is restored. */
	static void SetProjectDir(const FString& folder);
	static void SetProjectSavedDir(const FString& folder);

	static FString GetExtension(const FString& path, bool includeDot = false);
	/** Returns the file name with its extension. */
	static FString GetCleanFilename(const FString& path);
	/** Returns the file name without its extension. The folders are kept if `removePath` is false. */
	static FString GetBaseFilename(const FString& path, bool removePath = true);
	/** Returns the folder, without a "/" at its end. */
	static FString GetPath(const FString& path);

	static bool FileExists(const FString& path);
	static bool DirectoryExists(const FString& path);

	/** Return the full path without "." and "..". Relative paths start at `base`, or at the working directory. */
	static FString ConvertRelativePathToFull(const FString& path);
	static FString ConvertRelativePathToFull(const FString& base, const FString& path);
	/** Makes `path` relative to a file's folder, or to a folder that ends in "/". Returns false without a common root. */
	static bool MakePathRelativeTo(FString& path, const TCHAR* relativeTo);

	/**
	 * Returns false if the path is empty, or contains a control character, a quotation mark or one of * : < > ? |. The rules are the same
	 * on every system, because server and clients exchange names.
	 */
	static bool ValidatePath(const FString& path, FText* outReason = nullptr);
	/** Replaces the characters that are invalid in file names with `replacement`. If `replacement` is 0, removes them. */
	static FString MakeValidFileName(const FString& name, TCHAR replacement = 0);

	/** Joins the parts with exactly one "/" between them. */
	template <typename... Parts>
	static FString Combine(FStringView first, const Parts&... rest)
	{
		FString path(first);
		((path /= FStringView(rest)), ...);
		return path;
	}
};
