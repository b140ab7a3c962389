#pragma once

#include "Containers/Array.h"
#include "Misc/Guid.h"
#include "UObject/NameTypes.h"

/** The version of one module's data in an archive. */
struct FCustomVersion
{
	FGuid Key;
	int32 Version = 0;
	/** Readable name for tables of versions. */
	FName FriendlyName;
};

/** Versions by key. A list is enough, because there are only a few. Up to two need no allocation. */
using FCustomVersionArray = TArray<FCustomVersion, TInlineAllocator<2>>;

/**
 * Registers a key with its newest version. Define it as a global object in the module that owns the data.
 *
 * Find takes no lock, because serialization code calls it for every item on many threads.
 */
class ENGINE_API FCustomVersionRegistration
{
public:
	FCustomVersionRegistration(const FGuid& key, int32 latestVersion, const TCHAR* friendlyName);
	~FCustomVersionRegistration();
	FCustomVersionRegistration(const FCustomVersionRegistration&) = delete;
	FCustomVersionRegistration& operator=(const FCustomVersionRegistration&) = delete;

	/** Returns the registration of a key, or null. If there are several, returns the one with the newest version. */
	static const FCustomVersionRegistration* Find(const FGuid& key);

	const FGuid& GetKey() const { return Key; }
	int32 GetLatestVersion() const { return LatestVersion; }
	FName GetFriendlyName() const { return FriendlyName; }

private:
	const FGuid Key;
	const int32 LatestVersion;
	const FName FriendlyName;
	FCustomVersionRegistration* Next = nullptr;
};
