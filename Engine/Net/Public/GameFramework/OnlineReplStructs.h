#pragma once

#include "CoreMinimal.h"
#include "UObject/ObjectMacros.h"
#include "OnlineReplStructs.generated.h"

class FArchive;
class UPackageMap;

/** Who a player is: nobody, or the bytes by which one service knows an account. Travels whole. */
USTRUCT()
struct ENGINE_API FUniqueNetIdRepl
{
	GENERATED_BODY()

	FUniqueNetIdRepl() = default;
	FUniqueNetIdRepl(uint8 service, TArray<uint8> replicationData) : Service(service), ReplicationData(MoveTemp(replicationData))
	{
	}

	bool IsValid() const { return ReplicationData.Num() > 0; }
	FString ToString() const;
	bool operator==(const FUniqueNetIdRepl& other) const
	{
		return Service == other.Service && ReplicationData == other.ReplicationData;
	}
	friend uint32 GetTypeHash(const FUniqueNetIdRepl& id);
	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	UPROPERTY()
	uint8 Service = 0;
	UPROPERTY()
	TArray<uint8> ReplicationData;
};
