#pragma once

#include "CoreMinimal.h"
#include "Net/Serialization/FastArraySerializer.h"
#include "BlueprintManifest.generated.h"

/** One blueprint file, and what is in it. */
USTRUCT()
struct FBlueprintNameAndHash : public FFastArraySerializerItem
{
	GENERATED_BODY()

	FBlueprintNameAndHash() = default;
	FBlueprintNameAndHash(const FString& name, const FString& hash) : BlueprintName(name), Hash(hash) {}

	UPROPERTY()
	FString BlueprintName;
	/** MD5 of the whole ".qbp" file, as 32 lower-case digits. */
	UPROPERTY()
	FString Hash;
};

/** The blueprint files of one machine, each name once. Guests hear only of what changes. */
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

/** A file that the server reads once for all who ask for pieces of it. */
struct FFileNameToRawFileData
{
	FString FileName;
	TArray<uint8> RawData;
	/** When a piece was last asked for, in seconds of the world. Whoever asked may have left. */
	double LastRequestTime = 0;
};
