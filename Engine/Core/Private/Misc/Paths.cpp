#include "Misc/Paths.h"

#include "Containers/StringConv.h"
#include "HAL/FileManager.h"
#include "HAL/PlatformProcess.h"
#include "Internationalization/Text.h"
#include "Misc/CoreGlobals.h"
#include "Misc/CString.h"

#include <limits.h>
#include <unistd.h>

namespace
{
	struct FFolders
	{
		/** Folder that was found when the program started. Used again if SetProjectDir is called with an empty path. */
		FString DefaultProjectDir;
		FString ProjectDir;
		/** Folder for written files. If empty, the folder "Saved" in ProjectDir is used. */
		FString SavedDir;
	};

	FString FindProjectDir()
	{
		char program[PATH_MAX] = {};
		if (readlink("/proc/self/exe", program, sizeof(program) - 1) > 0)
		{
			for (FString folder = FPaths::GetPath(FString(program)); !folder.IsEmpty(); folder = FPaths::GetPath(folder))
			{
				if (FPaths::FileExists(folder / TEXT("Config/DefaultEngine.ini")))
				{
					return folder + TEXT("/");
				}
			}
		}
		return FPaths::ConvertRelativePathToFull(TEXT("./"));
	}

	FFolders& GetFolders()
	{
		static FFolders folders = []
		{
			FFolders found;
			found.DefaultProjectDir = found.ProjectDir = FindProjectDir();
			return found;
		}();
		return folders;
	}

	FString AsFolder(const FString& path)
	{
		return path.IsEmpty() ? path : FPaths::Combine(FPaths::ConvertRelativePathToFull(path), TEXT(""));
	}

	bool IsSeparator(TCHAR c)
	{
		return c == TEXT('/') || c == TEXT('\\');
	}

	bool IsRelative(const FString& path)
	{
		const bool hasDrive = path.Len() >= 2 && path[1] == TEXT(':');
		return !hasDrive && (path.IsEmpty() || !IsSeparator(path[0]));
	}

	int32 FindNameStart(const FString& path)
	{
		int32 start = path.Len();
		while (start > 0 && !IsSeparator(path[start - 1]))
		{
			--start;
		}
		return start;
	}

	/** Returns INDEX_NONE if there is no extension. */
	int32 FindExtensionDot(const FString& path)
	{
		int32 dot;
		return path.FindLastChar(TEXT('.'), dot) && dot >= FindNameStart(path) ? dot : INDEX_NONE;
	}

	bool IsInvalidInNames(TCHAR c)
	{
		return c < 32 || c == 127 || FCString::Strchr(TEXT("\"*/:<>?\\|"), c);
	}
}

// clang-format off
FString FPaths::ProjectDir() { return GetFolders().ProjectDir; }
FString FPaths::EngineContentDir() { return ProjectDir() + TEXT("Engine/Content/"); }
FString FPaths::ProjectContentDir() { return ProjectDir() + TEXT("Content/"); }
FString FPaths::ProjectConfigDir() { return ProjectDir() + TEXT("Config/"); }
FString FPaths::ProjectPluginsDir() { return ProjectDir() + TEXT("Plugins/"); }
FString FPaths::ProjectLogDir() { return ProjectSavedDir() + TEXT("Logs/"); }
FString FPaths::ProfilingDir() { return ProjectSavedDir() + TEXT("Profiling/"); }
// clang-format on

FString FPaths::GeneratedConfigDir()
{
	// The settings are in the user's folder, like saved games, because they must not affect other users of this computer.
	const FString& saved = GetFolders().SavedDir;
	return (saved.IsEmpty() ? FPlatformProcess::UserSettingsDir() / GInternalProjectName / TEXT("Saved") : saved) /
		   TEXT("Config/");
}

FString FPaths::ProjectSavedDir()
{
	const FFolders& folders = GetFolders();
	return folders.SavedDir.IsEmpty() ? folders.ProjectDir + TEXT("Saved/") : folders.SavedDir;
}

void FPaths::SetProjectDir(const FString& folder)
{
	FFolders& folders = GetFolders();
	folders.ProjectDir = folder.IsEmpty() ? folders.DefaultProjectDir : AsFolder(folder);
}

void FPaths::SetProjectSavedDir(const FString& folder)
{
	GetFolders().SavedDir = AsFolder(folder);
}

FString FPaths::GetExtension(const FString& path, bool includeDot)
{
	const int32 dot = FindExtensionDot(path);
	return dot == INDEX_NONE ? FString() : path.Mid(includeDot ? dot : dot + 1);
}

FString FPaths::GetCleanFilename(const FString& path)
{
	return path.Mid(FindNameStart(path));
}

FString FPaths::GetBaseFilename(const FString& path, bool removePath)
{
	const int32 dot = FindExtensionDot(path);
	const FString whole = dot == INDEX_NONE ? path : path.Left(dot);
	return removePath ? GetCleanFilename(whole) : whole;
}

FString FPaths::GetPath(const FString& path)
{
	return path.Left(FindNameStart(path) - 1);
}

bool FPaths::FileExists(const FString& path)
{
	return IFileManager::Get().FileExists(*path);
}

bool FPaths::DirectoryExists(const FString& path)
{
	return IFileManager::Get().DirectoryExists(*path);
}

FString FPaths::ConvertRelativePathToFull(const FString& path)
{
	return ConvertRelativePathToFull(FString(), path);
}

FString FPaths::ConvertRelativePathToFull(const FString& base, const FString& path)
{
	FString full = IsRelative(path) ? base / path : path;
	char folder[PATH_MAX] = {};
	if (IsRelative(full) && getcwd(folder, sizeof(folder)))
	{
		full = FString(folder) / full;
	}
	full.ReplaceInline(TEXT("\\"), TEXT("/"));
	TArray<FString> parts;
	full.ParseIntoArray(parts, TEXT("/"), false);
	// The part before the first slash is empty or a drive letter. ".." cannot remove it.
	TArray<FString> kept = {parts[0]};
	for (int32 i = 1; i < parts.Num(); ++i)
	{
		const bool isUp = parts[i] == TEXT("..");
		if (!isUp && parts[i] != TEXT(".") && !parts[i].IsEmpty())
		{
			kept.Add(parts[i]);
			continue;
		}
		if (isUp && kept.Num() > 1)
		{
			kept.Pop();
		}
		if (i == parts.Num() - 1)
		{
			// The path ended in "/", "/." or "/..", so it is a folder. The result has to end in "/", too.
			kept.Add(FString());
		}
	}
	return FString::Join(kept, TEXT("/"));
}

bool FPaths::MakePathRelativeTo(FString& path, const TCHAR* relativeTo)
{
	// The first element of each array is the drive letter, or empty if there is no drive.
	TArray<FString> target;
	TArray<FString> source;
	ConvertRelativePathToFull(path).ParseIntoArray(target, TEXT("/"), false);
	GetPath(ConvertRelativePathToFull(relativeTo)).ParseIntoArray(source, TEXT("/"), false);
	int32 common = 0;
	while (common < source.Num() && common < target.Num() && source[common] == target[common])
	{
		++common;
	}
	if (common == 0)
	{
		return false;
	}
	target.RemoveAt(0, common);
	path = FString();
	for (int32 i = common; i < source.Num(); ++i)
	{
		path += TEXT("../");
	}
	path += FString::Join(target, TEXT("/"));
	return true;
}

bool FPaths::ValidatePath(const FString& path, FText* outReason)
{
	for (const TCHAR c : path)
	{
		if (IsInvalidInNames(c) && !IsSeparator(c))
		{
			if (outReason)
			{
				*outReason =
					FText::FromString(FString::Printf(TEXT("A path may not hold the character '%s'."), *FString::Chr(c)));
			}
			return false;
		}
	}
	if (path.IsEmpty() && outReason)
	{
		*outReason = FText::FromString(TEXT("The path is empty."));
	}
	return !path.IsEmpty();
}

FString FPaths::MakeValidFileName(const FString& name, TCHAR replacement)
{
	FString result;
	for (const TCHAR c : name)
	{
		if (!IsInvalidInNames(c))
		{
			result += c;
		}
		else if (replacement)
		{
			result += replacement;
		}
	}
	// "." and ".." are not valid names, because they lead to other folders.
	return result == TEXT(".") || result == TEXT("..") ? FString() : result;
}
