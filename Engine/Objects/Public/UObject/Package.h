#pragma once

#include "Serialization/CustomVersion.h"
#include "UObject/Object.h"
#include "Package.generated.h"

/**
 * Outermost outer of every object: "/Game/Parts/Plate" for content, "/Script/Varnholt" for the types of a library.
 *
 * Each streamed level has its own package.
 */
UCLASS()
class ENGINE_API UPackage : public UObject
{
	GENERATED_BODY()
public:
	/** Returns true if the package contains content from disk or from a declaration, and false if it was created at run time. */
	bool IsFullyLoaded() const { return bFullyLoaded; }
	/** Returns the versions with which the content was written. Null if it does not state any and therefore has the newest. */
	const FCustomVersionArray* GetStoredVersions() const { return StoredVersions.IsEmpty() ? nullptr : &StoredVersions; }

private:
	friend class FContentLoader;
	FCustomVersionArray StoredVersions;
	bool bFullyLoaded = false;
};

/** Returns the package with this name, and creates it if necessary. */
ENGINE_API UPackage* CreatePackage(const TCHAR* name);
/** Finds a package that is in memory. Never loads one. */
ENGINE_API UPackage* FindPackage(const TCHAR* name);
/** Returns null if there is no such content. Game thread only. */
ENGINE_API UPackage* LoadPackage(const TCHAR* name);
