#pragma once

#include "Containers/Array.h"
#include "Misc/Guid.h"
#include "UObject/NameTypes.h"

/** The version of one module's data in an archive. */
struct FCustomVersion
{
	FGuid Key;
	int32 Version = 0;
	/** Readable name of the module's data, for messages. */
	FName FriendlyName;
};

/** Versions by key. An array is sufficient, because there are only a few keys. Up to two versions need no allocated memory. */
using FCustomVersionArray = TArray<FCustomVersion, TInlineAllocator<2>>;

/**
 * Registers the newest version of a module's data format. The key identifies the format. Has to be a global object in the module that owns
 * the data.
 *
 * Any thread may call Find.
 */
class ENGINE_API FCustomVersionRegistration
{
public:
	FCustomVersionRegistration(const FGuid& key, int32 latestVersion, const TCHAR* friendlyName);
	~FCustomVersionRegistration();
	FCustomVersionRegistration(const FCustomVersionRegistration&) = delete;
	FCustomVersionRegistration& operator=(const FCustomVersionRegistration&) = delete;

	/**
	 * Returns the registration of a key, or null if there is none. If the key was registered several times, returns the registration with
	 * the newest version.
	 */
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
