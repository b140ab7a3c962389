#pragma once

#include "Containers/Array.h"
#include "Misc/Guid.h"
#include "UObject/NameTypes.h"

/** The version of one module's data in an archive. */
struct FCustomVersion
{
	FGuid Key;
	int32 Version = 0;
	/** For people who read a table of versions. */
	FName FriendlyName;
};

/** Versions by key. Few at a time, so a list; the usual one or two need no memory of their own. */
using FCustomVersionArray = TArray<FCustomVersion, TInlineAllocator<2>>;

/**
 * Announces a key with its newest version, as a global object of the module that owns the data.
 *
 * Asking is free of locks: serialisers do so for each item, on many threads.
 */
class ENGINE_API FCustomVersionRegistration
{
public:
	FCustomVersionRegistration(const FGuid& key, int32 latestVersion, const TCHAR* friendlyName);
	~FCustomVersionRegistration();
	FCustomVersionRegistration(const FCustomVersionRegistration&) = delete;
	FCustomVersionRegistration& operator=(const FCustomVersionRegistration&) = delete;

	/** The registration of a key, or null. Where several claim one key, the newest version. */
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
