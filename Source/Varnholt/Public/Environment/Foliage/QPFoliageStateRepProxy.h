#pragma once

#include "Containers/Map.h"
#include "Math/IntVector.h"
#include "Net/Serialization/FastArraySerializer.h"
#include "Online/QPBundleRepProxy.h"
#include "QPFoliageStateRepProxy.generated.h"

class AQPFoliageRemovalSubsystem;
class UFoliageType;

/** A plant that is gone, by the hash of its place. */
USTRUCT()
struct FFoliageLocationHash : public FFastArraySerializerItem
{
	GENERATED_BODY()

	UPROPERTY()
	uint32 Hash = 0;
};

/** Goes out once and whole, four bytes for each: a world may lack a million plants. */
USTRUCT()
struct VARNHOLT_API FFoliageRemovalHashArray : public FFastArraySerializer
{
	GENERATED_BODY()

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	UPROPERTY()
	TArray<FFoliageLocationHash> Items;
	/** Client: the new ones, and how many there are now. */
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

/** Plants of one type that are gone from one cell. AQPFoliageStateRepProxy makes it, and drops it when its player has confirmed it. */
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

/**
 * Tells one remote player which plants are gone around them. Few bundles are under way at a time, none of them large, so that other
 * messages get through between them. Cells far away wait until the player comes near.
 */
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
	/** Server: whether the player knows of all that is gone around them. */
	bool IsUpToDate() const;

private:
	/** The cells around the player, from corner to corner. */
	struct FReach
	{
		bool Contains(const FIntVector& cell) const;

		FIntVector Min;
		FIntVector Max;
	};

	void OnFoliageBucketRemoved(const FIntVector& cell, const UFoliageType* type, int32 bucketId);
	void FollowPlayer();
	FReach GetReach() const;
	/** True when nothing of them is left. */
	bool SendNext(const FIntVector& cell, const UFoliageType* type, int32& firstUnsent, int32 maxPending);

	/** What the player lacks: for each cell and type the first place of the subsystem's record that was not sent. */
	TMap<FIntVector, TMap<const UFoliageType*, int32>> mUnsentPerCell;
	UPROPERTY(Replicated)
	TArray<TObjectPtr<UQPFoliageRemovalBundle>> mPendingBundles;
	/** From the player to the sides of a box. Cells that it touches count. */
	UPROPERTY(EditDefaultsOnly)
	float mReplicationRadius = 102400.f;
	/** How many may be under way. */
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxPendingBundles = 24;
	UPROPERTY(EditDefaultsOnly)
	int32 mMaxHashesPerBundle = 4096;
	UPROPERTY()
	TObjectPtr<AQPFoliageRemovalSubsystem> mSubsystem;
};
