#pragma once

#include "Serialization/CustomVersion.h"
#include "UObject/Object.h"
#include "Package.generated.h"

/**
 * The outermost outer: "/Game/Parts/Plate" for content, "/Script/Varnholt" for the types of a library.
 *
 * A streamed level has one of its own.
 */
UCLASS()
class ENGINE_API UPackage : public UObject
{
	GENERATED_BODY()
public:
	/** Taken from content that exists on disk or was declared, not made at run time. */
	bool IsFullyLoaded() const { return bFullyLoaded; }
	/** The versions that the content was written with. Null where it does not say: then they are the newest. */
	const FCustomVersionArray* GetStoredVersions() const { return StoredVersions.IsEmpty() ? nullptr : &StoredVersions; }

private:
	friend class FContentLoader;
	FCustomVersionArray StoredVersions;
	bool bFullyLoaded = false;
};

/** Makes the package, or gives the one that there is. */
ENGINE_API UPackage* CreatePackage(const TCHAR* name);
/** Memory only. */
ENGINE_API UPackage* FindPackage(const TCHAR* name);
/** Null when there is no such content. Game thread. */
ENGINE_API UPackage* LoadPackage(const TCHAR* name);
