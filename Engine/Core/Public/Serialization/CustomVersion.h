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

using FCustomVersionArray = TArray<FCustomVersion, TInlineAllocator<2>>;

/**
 * Registers the newest version of a data format. Has to be a global object in the module that owns the data.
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

	/** Returns the registration with the newest version for a key, or null if there is none. */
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
