#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class FText;

/**
 * Names of content and the files behind them: "/Game/Maps/Flat" lies at Maps/Flat below the folder that is mounted as "/Game/".
 *
 * Plugins mount their content under a name of their own. Any thread may ask.
 */
class ENGINE_API FPackageName
{
public:
	/** The last part of a package's name. */
	static FString GetShortName(const FString& packageName);
	/** The folder of a package, without a "/" at its end. */
	static FString GetLongPackagePath(const FString& packageName);
	static bool IsShortPackageName(const FString& name);

	/** Whether it begins with a mounted root and holds no character that a package's name may not hold. */
	static bool IsValidLongPackageName(const FString& name, bool includeReadOnlyRoots = false, FText* outReason = nullptr);
	/** Whether it names an object in a package: "/Root/Package.Object". */
	static bool IsValidObjectPath(const FString& objectPath, FText* outReason = nullptr);

	/** "/Engine/", "/Game/" and those of plugins; with the read-only ones also "/Script/", where native classes live. */
	static void QueryRootContentPaths(TArray<FString>& outRoots, bool includeReadOnlyRoots = false);
	static void RegisterMountPoint(const FString& root, const FString& contentFolder);
	static void UnRegisterMountPoint(const FString& root, const FString& contentFolder);

	/** The file of a package, without an extension unless one is given. False when no root is mounted for it. */
	static bool TryConvertLongPackageNameToFilename(const FString& name, FString& outPath, const FString& extension = FString());
	static bool TryConvertFilenameToLongPackageName(const FString& path, FString& outName);
};
