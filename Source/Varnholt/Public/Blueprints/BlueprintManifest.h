#pragma once

#include "CoreMinimal.h"
#include "Net/Serialization/FastArraySerializer.h"
#include "BlueprintManifest.generated.h"

/** Name and hash of one blueprint file */
USTRUCT()
struct FBlueprintNameAndHash : public FFastArraySerializerItem
{
	GENERATED_BODY()

	FBlueprintNameAndHash() = default;
	FBlueprintNameAndHash(const FString& name, const FString& hash) : BlueprintName(name), Hash(hash) {}

	UPROPERTY()
	FString BlueprintName;
	/** MD5 of the whole ".qbp" file, as 32 lower-case hex digits */
	UPROPERTY()
	FString Hash;
};

/** Blueprint files of the server or of one client. Names are unique. Only changes are replicated to clients. */
USTRUCT()
struct VARNHOLT_API FBlueprintManifest : public FFastArraySerializer
{
	GENERATED_BODY()

	const FBlueprintNameAndHash* Find(const FString& name) const;
	void AddOrModify(const FString& name, const FString& hash);
	void Remove(const FString& name);
	void Reset();
	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	UPROPERTY()
	TArray<FBlueprintNameAndHash> Entries;
};

template <>
struct TStructOpsTypeTraits<FBlueprintManifest> : TStructOpsTypeTraitsBase2<FBlueprintManifest>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};

/** Blueprint file that the server keeps in memory while clients download it */
struct FFileNameToRawFileData
{
	FString FileName;
	TArray<uint8> RawData;
	/** World time of the latest request, in seconds. Old files are removed, because clients may leave during a download. */
	double LastRequestTime = 0;
};
