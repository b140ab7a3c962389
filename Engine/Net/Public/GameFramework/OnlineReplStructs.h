#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "UObject/StructTraits.h"
#include "OnlineReplStructs.generated.h"

class FArchive;
class UPackageMap;

namespace UE::Online
{
	class FAccountId;
}

/** Id of a player: the bytes that identify the account, or empty. `Type` names the online service in ids from older versions. */
USTRUCT()
struct ENGINE_API FUniqueNetIdRepl
{
	GENERATED_BODY()

	FUniqueNetIdRepl() = default;
	FUniqueNetIdRepl(uint8 service, TArray<uint8> replicationData) : Service(service), ReplicationData(MoveTemp(replicationData))
	{
	}
	FUniqueNetIdRepl(const UE::Online::FAccountId& account);
	/** Creates an id in the older format. `replicationData` is the account id as the online service writes it, in UTF-8. */
	FUniqueNetIdRepl(FName type, TArray<uint8> replicationData) : Type(type), ReplicationData(MoveTemp(replicationData)) {}

	bool IsValid() const { return ReplicationData.Num() > 0; }
	bool IsV1() const { return IsValid() && !Type.IsNone(); }
	/** Returns true if the id contains an account id, and does not have the older format. */
	bool IsV2() const { return IsValid() && Type.IsNone(); }
	/** Returns an invalid id if this id has the older format. */
	UE::Online::FAccountId GetV2() const;
	/** Returns the online service that is named in an id of the older format. */
	FName GetType() const { return Type; }
	/** Returns the account id as the online service writes it. Must not be logged. */
	FString ToString() const;

	bool operator==(const FUniqueNetIdRepl& other) const = default;
	friend ENGINE_API uint32 GetTypeHash(const FUniqueNetIdRepl& id);
	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	UPROPERTY()
	FName Type;
	UPROPERTY()
	uint8 Service = 0;
	UPROPERTY()
	TArray<uint8> ReplicationData;
};

template <>
struct TStructOpsTypeTraits<FUniqueNetIdRepl> : TStructOpsTypeTraitsBase2<FUniqueNetIdRepl>
{
	enum
	{
		WithNetSerializer = true
	};
};
