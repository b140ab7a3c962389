#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"

class FText;

/**
 * Converts between the names of packages and the paths of files. For example, "/Game/Maps/Flat" is the file Maps/Flat in the folder that is
 * mounted as "/Game/".
 *
 * The content of a plugin is mounted under the plugin's name. Any thread may use this class.
 */
class ENGINE_API FPackageName
{
public:
	/** Returns the last part of a package name. */
	static FString GetShortName(const FString& packageName);
	/** Returns the folder of a package, without a "/" at its end. */
	static FString GetLongPackagePath(const FString& packageName);
	static bool IsShortPackageName(const FString& name);

	/** Returns true if the name is valid and begins with a mounted root, such as "/Game/". */
	static bool IsValidLongPackageName(const FString& name, bool includeReadOnlyRoots = false, FText* outReason = nullptr);
	/** Returns true if the path names an object in a package: "/Root/Package.Object". */
	static bool IsValidObjectPath(const FString& objectPath, FText* outReason = nullptr);

	/**
	 * Returns the mounted roots: "/Engine/", "/Game/" and the roots of plugins. With includeReadOnlyRoots, also returns "/Script/", which
	 * contains the native classes.
	 */
	static void QueryRootContentPaths(TArray<FString>& outRoots, bool includeReadOnlyRoots = false);
	static void RegisterMountPoint(const FString& root, const FString& contentFolder);
	static void UnRegisterMountPoint(const FString& root, const FString& contentFolder);

	/** Sets `outPath` to the path of the package's file. Returns false if the package's root is not mounted. */
	static bool TryConvertLongPackageNameToFilename(const FString& name, FString& outPath, const FString& extension = FString());
	static bool TryConvertFilenameToLongPackageName(const FString& path, FString& outName);
};
