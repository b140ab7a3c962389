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

/**
 * Who a player is: nobody, or the bytes by which one service knows an account.
 *
 * Ids from before there were accounts name their service by its type and are kept as they are.
 */
USTRUCT()
struct ENGINE_API FUniqueNetIdRepl
{
	GENERATED_BODY()

	FUniqueNetIdRepl() = default;
	FUniqueNetIdRepl(uint8 service, TArray<uint8> replicationData) : Service(service), ReplicationData(MoveTemp(replicationData))
	{
	}
	FUniqueNetIdRepl(const UE::Online::FAccountId& account);
	/** An id of the older kind: the account as its service writes it, in UTF-8. */
	FUniqueNetIdRepl(FName type, TArray<uint8> replicationData) : Type(type), ReplicationData(MoveTemp(replicationData)) {}

	bool IsValid() const { return ReplicationData.Num() > 0; }
	bool IsV1() const { return IsValid() && !Type.IsNone(); }
	/** Of the account kind. */
	bool IsV2() const { return IsValid() && Type.IsNone(); }
	/** Invalid for ids that are not of the account kind. */
	UE::Online::FAccountId GetV2() const;
	/** The service of an id of the older kind. */
	FName GetType() const { return Type; }
	/** The account as its service writes it. Not for logs. */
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
