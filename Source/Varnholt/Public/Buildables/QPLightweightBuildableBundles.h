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
 * A bundle is a group of changes that the server still has to send to one client. All changes in a bundle concern lightweight buildings of
 * the same class. AQPLightweightBuildableRepProxy creates the bundles, and removes each of them when the client has confirmed it.
 */

/** Data of a new building that is sent to a client */
struct FLightweightBuildableReplicationItem
{
	int32 Index = INDEX_NONE;
	FRuntimeBuildableInstanceData Record;
};

/**
 * New buildings that one remote call sends to a client. Written directly from the server's records, because copying would delay the frame.
 */
USTRUCT()
struct VARNHOLT_API FLightweightBuildableReplicationItems
{
	GENERATED_BODY()

	bool NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess);

	/** Server: one record for each building of the class. Invalid records belong to dismantled buildings, and are not sent. */
	TArrayView<const FRuntimeBuildableInstanceData> Records;
	/** Server: index of the first record to send */
	int32 FirstIndex = 0;
	/** Server: index after the last record to send */
	int32 EndIndex = 0;
	/** Client: received buildings */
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
 * Bundle of buildings that the client does not have yet.
 *
 * The server reads the buildings' records only when it sends them. So the bundle includes all changes until then.
 */
UCLASS()
class VARNHOLT_API UQPLightweightBuildableConstructionBundle : public UObject
{
	GENERATED_BODY()
public:
	bool IsSupportedForNetworking() const override { return true; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;
	bool IsSent() const { return mCurrentRepIndex == mEndRepIndex; }
	/** Returns true if the building with this index still has to be sent. */
	bool IsAwaiting(int32 index) const { return index >= mCurrentRepIndex && index < mEndRepIndex; }

	UPROPERTY(ReplicatedUsing = OnRep_BuildableClass)
	TSubclassOf<AQPBuildable> mBuildableClass;
	/** Size of the server's list of buildings of this class at the time when this bundle was created */
	UPROPERTY(Replicated)
	int32 mMaxSize = 0;
	/** ID of the build effect that all buildings of a blueprint share. -1 if there is none. */
	UPROPERTY(Replicated)
	int32 mBlueprintBuildEffectIndex = INDEX_NONE;
	/** Player who builds. Needed for the build effect. */
	UPROPERTY(Replicated)
	TObjectPtr<AActor> mConstructionInstigator;
	/**
	 * IDs (FNetConstructionID::Client_ID) of pending previews. The client removes these previews when the buildings of this bundle arrive.
	 */
	UPROPERTY(ReplicatedUsing = OnRep_IncomingNetConstructIds)
	TArray<uint16> mIncomingNetConstructIds;

	// Used only on the server

	int32 mCurrentRepIndex = 0;
	int32 mEndRepIndex = 0;
	/** True once the client has received this object. Only then can the server send the buildings. */
	bool mClientHasReceivedInitial = false;
	/** Value of GFrameCounter when the server created this object. */
	uint64 mCreatedFrame = 0;

private:
	UFUNCTION()
	void OnRep_BuildableClass();
	UFUNCTION()
	void OnRep_IncomingNetConstructIds();
};

/** Changes to buildings that the client already has. All buildings in one bundle are of the same class. */
UCLASS(Abstract)
class VARNHOLT_API UQPLightweightBuildableChangeBundle : public UObject
{
	GENERATED_BODY()
public:
	bool IsSupportedForNetworking() const override { return true; }
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UPROPERTY(ReplicatedUsing = OnRep_Changes)
	TSubclassOf<AQPBuildable> mBuildableClass;
	/** Server: number of changes that were added to this bundle */
	int32 mFullSize = 0;

protected:
	/**
	 * Client: overridden to apply the changes that have arrived, and to tell the server their number. Earlier changes may still be missing,
	 * because updates can get lost.
	 */
	virtual void Apply(AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy) {}

private:
	/** Client: applies the changes that the server has added to the bundle. */
	UFUNCTION()
	void OnRep_Changes();
};

USTRUCT()
struct VARNHOLT_API FLightweightBuildableChangeArray : public FFastArraySerializer
{
	GENERATED_BODY()

	void PostReplicatedAdd(const TArrayView<int32>& addedIndices, int32 finalSize) { NewItems.Append(addedIndices); }
	void PostReplicatedChange(const TArrayView<int32>& changedIndices, int32 finalSize) { NewItems.Append(changedIndices); }

	/** Client: indices of received changes that were not applied to the buildings yet */
	TArray<int32> NewItems;
};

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

	UPROPERTY(ReplicatedUsing = OnRep_Changes)
	FLightweightBuildableRemovalArray mLightweightBuildableRemovalArray;

protected:
	void Apply(AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy) override;
};

// Painted buildings. If a building is painted again before the change was sent, only the latest colors are sent

USTRUCT()
struct FLightweightBuildableCustomizationItem : public FFastArraySerializerItem
{
	GENERATED_BODY()

	UPROPERTY()
	int32 Index = 0;
	UPROPERTY()
	FFactoryCustomizationData CustomizationData;
	/** How often the building was painted since the bundle was created */
	UPROPERTY()
	int32 NumChanges = 0;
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

	UPROPERTY(ReplicatedUsing = OnRep_Changes)
	FLightweightBuildableCustomizationArray mLightweightCustomizationArray;

	/** Server: maps the index of a building to the index of its item in mLightweightCustomizationArray. */
	TMap<int32, int32> mItemOfIndex;

protected:
	void Apply(AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy) override;
};
