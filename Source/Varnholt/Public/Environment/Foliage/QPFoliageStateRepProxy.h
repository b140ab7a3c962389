#pragma once

#include "Containers/Map.h"
#include "Math/IntVector.h"
#include "Net/Serialization/FastArraySerializer.h"
#include "Online/QPBundleRepProxy.h"
#include "QPFoliageStateRepProxy.generated.h"

class AQPFoliageRemovalSubsystem;
class UFoliageType;

/** A removed plant, identified by the hash of its location. */
USTRUCT()
struct FFoliageLocationHash : public FFastArraySerializerItem
{
	GENERATED_BODY()

	UPROPERTY()
	uint32 Hash = 0;
};

/** Hashes of removed plants. Never changes after it was sent: later removals are sent in a new array. */
USTRUCT()
struct VARNHOLT_API FFoliageRemovalHashArray : public FFastArraySerializer
{
	GENERATED_BODY()

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	UPROPERTY()
	TArray<FFoliageLocationHash> Items;
	/** Called on the client with the added indices and the new size. */
	TDelegate<void(const TArrayView<int32>& /* addedIndices */, int32 /* finalSize */)> OnHashesAdded;
};

template <>
struct TStructOpsTypeTraits<FFoliageRemovalHashArray> : TStructOpsTypeTraitsBase2<FFoliageRemovalHashArray>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};

/** Removed plants of one type in one cell. The server drops the bundle as soon as the client has confirmed it. */
UCLASS()
class VARNHOLT_API UQPFoliageRemovalBundle : public UObject
{
	GENERATED_BODY()
public:
	bool IsSupportedForNetworking() const override { return true; }
	void PostInitProperties() override;
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(Replicated)
	FFoliageRemovalHashArray ReplicationBuffer;
	UPROPERTY(Replicated)
	TObjectPtr<UFoliageType> FoliageType;
	UPROPERTY(Replicated)
	FIntVector FoliageCell = FIntVector::ZeroValue;
	UPROPERTY(Replicated)
	int32 NumHashes = -1;

private:
	void OnHashesAdded(const TArrayView<int32>& addedIndices, int32 finalSize);
};

/** Tells one remote player which nearby plants were removed. Sends them gradually, so that other messages are not delayed. */
UCLASS()
class VARNHOLT_API AQPFoliageStateRepProxy : public AQPBundleRepProxy
{
	GENERATED_BODY()
public:
	AQPFoliageStateRepProxy();
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	void BeginPlay() override;
	void Tick(float dt) override;

	UFUNCTION(Server, Reliable)
	void Server_ConfirmFullyReplicated(UQPFoliageRemovalBundle* bundle);
	/** Server only. Returns true if the client has received all removed plants around the player. */
	bool IsUpToDate() const;

private:
	/** Range of cells around the player. */
	struct FReach
	{
		bool Contains(const FIntVector& cell) const;

		FIntVector Min;
		FIntVector Max;
	};

	void OnFoliageBucketRemoved(const FIntVector& cell, const UFoliageType* type, int32 bucketId);
	void FollowPlayer();
	FReach GetReach() const;
	/** Sends the removed plants in bundles, until `maxPending` bundles are unconfirmed. Returns true if all plants have been sent. */
	bool SendNext(const FIntVector& cell, const UFoliageType* type, int32& firstUnsent, int32 maxPending);

	/** For each cell and foliage type with unsent removals: the first index in RemovedLocations that was not sent. */
	TMap<FIntVector, TMap<const UFoliageType*, int32>> mUnsentPerCell;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPFoliageRemovalBundle>> mPendingBundles;
	/** Half the edge length of a box around the player. Removed plants are sent for cells that touch this box. */
	UPROPERTY(EditDefaultsOnly)
	float mReplicationRadius = 102400.f;
	/** Maximum number of bundles that the client has not confirmed yet. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxPendingBundles = 24;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxHashesPerBundle = 4096;
	UPROPERTY()
	TObjectPtr<AQPFoliageRemovalSubsystem> mSubsystem;
};
