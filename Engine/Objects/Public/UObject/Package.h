#pragma once

#include "Serialization/CustomVersion.h"
#include "UObject/Object.h"
#include "Package.generated.h"

/**
 * Outermost object. Every other object is inside a package. Examples are "/Game/Parts/Plate" for content, and "/Script/Varnholt" for the
 * types in a library.
 *
 * Each streamed level has its own package.
 */
UCLASS()
class ENGINE_API UPackage : public UObject
{
	GENERATED_BODY()
public:
	/** Returns true if the package comes from a file or from code. False if created at run time. */
	bool IsFullyLoaded() const { return bFullyLoaded; }
	/** Returns the data versions for which the content file was written. Null means the current versions. */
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
/** Returns null if there is no content with this name. Game thread only. */
ENGINE_API UPackage* LoadPackage(const TCHAR* name);
