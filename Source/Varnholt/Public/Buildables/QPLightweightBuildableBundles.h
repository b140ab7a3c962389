#pragma once

#include "Buildables/QPRuntimeBuildableInstanceData.h"
#include "Net/Serialization/FastArraySerializer.h"
#include "UObject/Object.h"
#include "QPLightweightBuildableBundles.generated.h"

class AActor;
class AQPBuildable;
class AQPLightweightBuildableRepProxy;
class AQPLightweightBuildableSubsystem;

/**
 * What one player still has to hear about buildings without actors, class by class. AQPLightweightBuildableRepProxy makes the bundles
 * and drops each when its player has confirmed it.
 */

/** One new building, as a client gets it. */
struct FLightweightBuildableReplicationItem
{
	int32 Index = INDEX_NONE;
	FRuntimeBuildableInstanceData Record;
};

/**
 * What one call carries of them. The server writes them straight from its records, without a copy: there may be thousands, and the
 * frame does not wait.
 */
USTRUCT()
struct VARNHOLT_API FLightweightBuildableReplicationItems
{
	GENERATED_BODY()

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	/** Server: all records of the class, and which of them to send. Empty ones are left out. */
	TArrayView<const FRuntimeBuildableInstanceData> Records;
	int32 FirstIndex = 0;
	int32 EndIndex = 0;
	/** Client. */
	TArray<FLightweightBuildableReplicationItem> Items;
};

template <>
struct TStructOpsTypeTraits<FLightweightBuildableReplicationItems>
	: TStructOpsTypeTraitsBase2<FLightweightBuildableReplicationItems>
{
	enum
	{
		WithNetSerializer = true
	};
};

/**
 * New buildings: those that were there before the player, or those that somebody builds.
 *
 * They are a range of the server's records, and read when it is their turn. So whatever happens to one before that needs no telling.
 */
UCLASS()
class VARNHOLT_API UQPLightweightBuildableConstructionBundle : public UObject
{
	GENERATED_BODY()
public:
	bool IsSupportedForNetworking() const override { return true; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsSent() const { return mCurrentRepIndex == mEndRepIndex; }
	/** Whether the record still has to be sent. */
	bool IsAwaiting(int32 index) const { return index >= mCurrentRepIndex && index < mEndRepIndex; }

	UPROPERTY(ReplicatedUsing = OnRep_BuildableClass)
	TSubclassOf<AQPBuildable> mBuildableClass;
	/** How many records of the class there were when the bundle was made. */
	UPROPERTY(Replicated)
	int32 mMaxSize = 0;
	/** Of the effect that all buildings of a blueprint share; -1 without one. */
	UPROPERTY(Replicated)
	int32 mBlueprintBuildEffectIndex = INDEX_NONE;
	/** Who builds, and lets them appear. */
	UPROPERTY(Replicated)
	TObjectPtr<AActor> mConstructionInstigator;
	/** The player's own previews that they replace. */
	UPROPERTY(ReplicatedUsing = OnRep_IncomingNetConstructIds)
	TArray<uint16> mIncomingNetConstructIds;

	// Server.

	int32 mCurrentRepIndex = 0;
	int32 mEndRepIndex = 0;
	/** The player's machine knows the bundle, and can take what is in it. */
	bool mClientHasReceivedInitial = false;

private:
	UFUNCTION()
	void OnRep_BuildableClass();
	UFUNCTION()
	void OnRep_IncomingNetConstructIds();
};

/** What was done to buildings of one class after their player had got them. */
UCLASS(Abstract)
class VARNHOLT_API UQPLightweightBuildableChangeBundle : public UObject
{
	GENERATED_BODY()
public:
	bool IsSupportedForNetworking() const override { return true; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(ReplicatedUsing = OnRep_FullSize)
	TSubclassOf<AQPBuildable> mBuildableClass;
	/** Counts what the server has put in or changed. */
	UPROPERTY(ReplicatedUsing = OnRep_FullSize)
	int32 mFullSize = 0;

protected:
	/** Client: does what is new, and confirms it. */
	virtual void Apply(AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy) {}

private:
	/** Everything up to that count is there. */
	UFUNCTION()
	void OnRep_FullSize();
};

USTRUCT()
struct VARNHOLT_API FLightweightBuildableChangeArray : public FFastArraySerializer
{
	GENERATED_BODY()

	void PostReplicatedAdd(const TArrayView<int32>& addedIndices, int32 finalSize) { NewItems.Append(addedIndices); }
	void PostReplicatedChange(const TArrayView<int32>& changedIndices, int32 finalSize) { NewItems.Append(changedIndices); }

	/** Client: not seen to yet. */
	TArray<int32> NewItems;
};

// Buildings that were taken down.

USTRUCT()
struct FLightweightBuildableRemovalItem : public FFastArraySerializerItem
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Index = INDEX_NONE;
};

USTRUCT()
struct VARNHOLT_API FLightweightBuildableRemovalArray : public FLightweightBuildableChangeArray
{
	GENERATED_BODY()

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	UPROPERTY()
	TArray<FLightweightBuildableRemovalItem> Items;
};

template <>
struct TStructOpsTypeTraits<FLightweightBuildableRemovalArray> : TStructOpsTypeTraitsBase2<FLightweightBuildableRemovalArray>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};

UCLASS()
class VARNHOLT_API UQPLightweightBuildableRemovalBundle : public UQPLightweightBuildableChangeBundle
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(Replicated)
	FLightweightBuildableRemovalArray mLightweightBuildableRemovalArray;

protected:
	void Apply(AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy) override;
};

// Buildings that were painted: each with its last colours only.

USTRUCT()
struct FLightweightBuildableCustomizationItem : public FFastArraySerializerItem
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Index = 0;
	UPROPERTY()
	FFactoryCustomizationData CustomizationData;
};

USTRUCT()
struct VARNHOLT_API FLightweightBuildableCustomizationArray : public FLightweightBuildableChangeArray
{
	GENERATED_BODY()

	bool NetDeltaSerialize(FNetDeltaSerializeInfo& info);

	UPROPERTY()
	TArray<FLightweightBuildableCustomizationItem> Items;
};

template <>
struct TStructOpsTypeTraits<FLightweightBuildableCustomizationArray>
	: TStructOpsTypeTraitsBase2<FLightweightBuildableCustomizationArray>
{
	enum
	{
		WithNetDeltaSerializer = true
	};
};

UCLASS()
class VARNHOLT_API UQPLightweightCustomizationBundle : public UQPLightweightBuildableChangeBundle
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(Replicated)
	FLightweightBuildableCustomizationArray mLightweightCustomizationArray;

	/** Server: where the item of a building is. */
	TMap<int32, int32> mItemOfIndex;

protected:
	void Apply(AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy) override;
};
