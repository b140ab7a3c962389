#include "Misc/PackageName.h"

#include "HAL/FileManager.h"
#include "Internationalization/Text.h"
#include "Misc/CString.h"
#include "Misc/Paths.h"
#include "Misc/ScopeRWLock.h"

namespace
{
	struct FMountPoint
	{
		/** Root of the package names. Begins and ends with "/". */
		FString Root;
		FString Folder;
		/**
		 * Returns the folder of "/Engine/" or "/Game/", which is inside the current project folder. Null for other roots, which use Folder.
		 */
		FString (*ProjectFolder)() = nullptr;

		/** Returns the path of the mounted folder, which ends with "/". Empty for "/Script/", which contains C++ types instead of files. */
		FString GetFolder() const { return ProjectFolder ? ProjectFolder() : Folder; }
		bool IsReadOnly() const { return GetFolder().IsEmpty(); }
	};

	struct FMountPoints
	{
		FRWLock Lock;
		TArray<FMountPoint> Points;
	};

	FMountPoints& GetMountPoints()
	{
		static FMountPoints* const mounted = []
		{
			FMountPoints* const points = new FMountPoints;
			points->Points = {{TEXT("/Engine/"), FString(), &FPaths::EngineContentDir},
				{TEXT("/Game/"), FString(), &FPaths::ProjectContentDir}, {TEXT("/Script/")}};
			return points;
		}();
		return *mounted;
	}

	FMountPoint MakeMountPoint(const FString& root, const FString& folder)
	{
		return {FPaths::Combine(TEXT("/"), root, TEXT("")), FPaths::Combine(FPaths::ConvertRelativePathToFull(folder), TEXT(""))};
	}

	bool Refuse(FText* outReason, const TCHAR* reason)
	{
		if (outReason)
		{
			*outReason = FText::FromString(reason);
		}
		return false;
	}
}

FString FPackageName::GetShortName(const FString& packageName)
{
	return FPaths::GetCleanFilename(packageName);
}

FString FPackageName::GetLongPackagePath(const FString& packageName)
{
	return FPaths::GetPath(packageName);
}

bool FPackageName::IsShortPackageName(const FString& name)
{
	return !name.Contains(TEXT("/"));
}

bool FPackageName::IsValidLongPackageName(const FString& name, bool includeReadOnlyRoots, FText* outReason)
{
	for (const TCHAR c : name)
	{
		if (c < 32 || FCString::Strchr(TEXT("\\:*?\"<>|' ,.&!~@#"), c))
		{
			return Refuse(outReason, TEXT("The name holds a character that packages may not have."));
		}
	}
	if (name.EndsWith(TEXT("/")) || name.Contains(TEXT("//")))
	{
		return Refuse(outReason, TEXT("The name has an empty part."));
	}
	TArray<FString> roots;
	QueryRootContentPaths(roots, includeReadOnlyRoots);
	const bool isMounted = roots.ContainsByPredicate([&](const FString& root) { return name.StartsWith(root); });
	return isMounted || Refuse(outReason, TEXT("No content is mounted where the name begins."));
}

bool FPackageName::IsValidObjectPath(const FString& objectPath, FText* outReason)
{
	int32 dot;
	if (!objectPath.FindChar(TEXT('.'), dot) || dot == objectPath.Len() - 1)
	{
		return Refuse(outReason, TEXT("The path names no object in its package."));
	}
	return IsValidLongPackageName(objectPath.Left(dot), true, outReason);
}

void FPackageName::QueryRootContentPaths(TArray<FString>& outRoots, bool includeReadOnlyRoots)
{
	FMountPoints& mounted = GetMountPoints();
	FReadScopeLock lock(mounted.Lock);
	for (const FMountPoint& point : mounted.Points)
	{
		if (!point.IsReadOnly() || includeReadOnlyRoots)
		{
			outRoots.AddUnique(point.Root);
		}
	}
}

void FPackageName::RegisterMountPoint(const FString& root, const FString& contentFolder)
{
	FMountPoints& mounted = GetMountPoints();
	FWriteScopeLock lock(mounted.Lock);
	mounted.Points.Add(MakeMountPoint(root, contentFolder));
}

void FPackageName::UnRegisterMountPoint(const FString& root, const FString& contentFolder)
{
	const FMountPoint wanted = MakeMountPoint(root, contentFolder);
	FMountPoints& mounted = GetMountPoints();
	FWriteScopeLock lock(mounted.Lock);
	mounted.Points.RemoveAll(
		[&](const FMountPoint& point) { return point.Root == wanted.Root && point.Folder == wanted.Folder; });
}

bool FPackageName::TryConvertLongPackageNameToFilename(const FString& name, FString& outPath, const FString& extension)
{
	FMountPoints& mounted = GetMountPoints();
	FReadScopeLock lock(mounted.Lock);
	// Starts with the folder that was mounted last, because the content of plugins may be mounted over folders of the game.
	for (int32 i = mounted.Points.Num() - 1; i >= 0; --i)
	{
		const FMountPoint& point = mounted.Points[i];
		const FString folder = point.GetFolder();
		if (!folder.IsEmpty() && name.StartsWith(point.Root))
		{
			outPath = folder + name.Mid(point.Root.Len()) + extension;
			return true;
		}
	}
	return false;
}

bool FPackageName::TryConvertFilenameToLongPackageName(const FString& path, FString& outName)
{
	const FString full = FPaths::ConvertRelativePathToFull(path);
	FMountPoints& mounted = GetMountPoints();
	FReadScopeLock lock(mounted.Lock);
	for (int32 i = mounted.Points.Num() - 1; i >= 0; --i)
	{
		const FMountPoint& point = mounted.Points[i];
		const FString folder = point.GetFolder();
		if (!folder.IsEmpty() && full.StartsWith(folder))
		{
			outName = point.Root + FPaths::GetBaseFilename(full.Mid(folder.Len()), false);
			return true;
		}
	}
	return false;
}
