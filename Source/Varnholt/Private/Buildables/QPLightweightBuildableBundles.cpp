#include "Buildables/QPLightweightBuildableBundles.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Buildables/QPLightweightBuildableRepProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipe.h"

// New buildings

/** Writes only one bit if the value is the default, which is the case for most buildings. */
template <typename T>
static void SerializeUnlessDefault(FArchive& archive, T& value, const T& usual)
{
	uint8 differs = archive.IsLoading() ? 0 : value != usual;
	archive.SerializeBits(&differs, 1);
	if (differs)
	{
		archive << value;
	}
	else if (archive.IsLoading())
	{
		value = usual;
	}
}

template <typename T>
static void SerializeClass(FArchive& archive, UPackageMap& map, TSubclassOf<T>& type)
{
	UObject* object = type.Get();
	uint8 isSet = archive.IsLoading() ? 0 : object != nullptr;
	archive.SerializeBits(&isSet, 1);
	if (isSet)
	{
		map.SerializeObject(archive, UClass::StaticClass(), object);
	}
	if (archive.IsLoading())
	{
		type = Cast<UClass>(object);
	}
}

static void SerializeItem(FArchive& archive, UPackageMap& map, int32& index, FRuntimeBuildableInstanceData& record)
{
	FVector location = record.Transform.GetLocation();
	FQuat rotation = record.Transform.GetRotation();
	FVector scale = record.Transform.GetScale3D();
	uint32 packedIndex = uint32(index);
	archive.SerializeIntPacked(packedIndex);
	archive << location;
	SerializeUnlessDefault(archive, rotation, FQuat::Identity);
	SerializeUnlessDefault(archive, scale, FVector::OneVector);
	if (archive.IsLoading())
	{
		index = int32(packedIndex);
		record.Transform = FTransform(rotation, location, scale);
	}

	FFactoryCustomizationData& customization = record.CustomizationData;
	SerializeClass(archive, map, record.BuiltWithRecipe);
	SerializeClass(archive, map, customization.SwatchDesc);
	SerializeClass(archive, map, customization.PatternDesc);
	SerializeClass(archive, map, customization.MaterialDesc);
	SerializeClass(archive, map, customization.SkinDesc);
	SerializeClass(archive, map, customization.OverrideColorData.PaintFinish);
	SerializeUnlessDefault(archive, customization.OverrideColorData.PrimaryColor, FLinearColor::Black);
	SerializeUnlessDefault(archive, customization.OverrideColorData.SecondaryColor, FLinearColor::Black);
	SerializeUnlessDefault(archive, customization.PatternRotation, uint8(0));
	SerializeUnlessDefault(archive, customization.ExtraData, TArray<float>());
}

bool FLightweightBuildableReplicationItems::NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess)
{
	/** Minimum size of an item in bytes, rounded down: 24 for the location, 1 for the index, 1.5 for the rest */
	constexpr int32 smallestItem = 26;
	int32 count = 0;
	for (int32 index = FirstIndex; index < EndIndex; ++index)
	{
		count += Records[index].IsValid();
	}
	archive << count;
	if (archive.IsLoading())
	{
		Items.SetNum(archive.AcceptCount(count, smallestItem, sizeof(FLightweightBuildableReplicationItem)) ? count : 0);
		for (FLightweightBuildableReplicationItem& item : Items)
		{
			SerializeItem(archive, *map, item.Index, item.Record);
		}
	}
	for (int32 index = FirstIndex; index < EndIndex; ++index)
	{
		if (Records[index].IsValid())
		{
			// Serialization needs a mutable reference, but a saving archive only reads it.
			int32 sent = index;
			SerializeItem(archive, *map, sent, const_cast<FRuntimeBuildableInstanceData&>(Records[index]));
		}
	}
	return outSuccess = !archive.IsError();
}

void UQPLightweightBuildableConstructionBundle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPLightweightBuildableConstructionBundle, mBuildableClass, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(UQPLightweightBuildableConstructionBundle, mMaxSize, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(UQPLightweightBuildableConstructionBundle, mBlueprintBuildEffectIndex, COND_InitialOnly);
	DOREPLIFETIME_CONDITION(UQPLightweightBuildableConstructionBundle, mConstructionInstigator, COND_InitialOnly);
	DOREPLIFETIME(UQPLightweightBuildableConstructionBundle, mIncomingNetConstructIds);
}

void UQPLightweightBuildableConstructionBundle::OnRep_BuildableClass()
{
	if (AQPLightweightBuildableRepProxy* const proxy = Cast<AQPLightweightBuildableRepProxy>(GetOuter()))
	{
		proxy->NotifyConstructBundleInitialRepReceived(this);
	}
}

void UQPLightweightBuildableConstructionBundle::OnRep_IncomingNetConstructIds()
{
	if (AQPBuildableSubsystem* const buildables = AQPBuildableSubsystem::Get(GetOuter()))
	{
		for (const uint16 clientID : mIncomingNetConstructIds)
		{
			buildables->RemovePendingConstructionHologramForLightweight(clientID);
		}
	}
}

// Dismantled and painted buildings

void UQPLightweightBuildableChangeBundle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPLightweightBuildableChangeBundle, mBuildableClass, COND_InitialOnly);
}

void UQPLightweightBuildableChangeBundle::OnRep_Changes()
{
	AQPLightweightBuildableRepProxy* const proxy = Cast<AQPLightweightBuildableRepProxy>(GetOuter());
	AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(proxy);
	if (subsystem && mBuildableClass)
	{
		Apply(*subsystem, *proxy);
	}
}

bool FLightweightBuildableRemovalArray::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	return FastArrayDeltaSerialize<FLightweightBuildableRemovalItem>(Items, info, *this);
}

void UQPLightweightBuildableRemovalBundle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPLightweightBuildableRemovalBundle, mLightweightBuildableRemovalArray);
}

void UQPLightweightBuildableRemovalBundle::Apply(
	AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy)
{
	for (const int32 item : Exchange(mLightweightBuildableRemovalArray.NewItems, {}))
	{
		subsystem.RemoveReplicated({mBuildableClass, mLightweightBuildableRemovalArray.Items[item].Index});
	}
	proxy.Server_NotifyRemovalBundleReplicated(mLightweightBuildableRemovalArray.Items.Num(), this);
}

bool FLightweightBuildableCustomizationArray::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	return FastArrayDeltaSerialize<FLightweightBuildableCustomizationItem>(Items, info, *this);
}

void UQPLightweightCustomizationBundle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPLightweightCustomizationBundle, mLightweightCustomizationArray);
}

void UQPLightweightCustomizationBundle::Apply(AQPLightweightBuildableSubsystem& subsystem, AQPLightweightBuildableRepProxy& proxy)
{
	for (const int32 index : Exchange(mLightweightCustomizationArray.NewItems, {}))
	{
		const FLightweightBuildableCustomizationItem& item = mLightweightCustomizationArray.Items[index];
		subsystem.CustomizeReplicated({mBuildableClass, item.Index}, item.CustomizationData);
	}
	int32 numChanges = 0;
	for (const FLightweightBuildableCustomizationItem& item : mLightweightCustomizationArray.Items)
	{
		numChanges += item.NumChanges;
	}
	proxy.Server_NotifyCustomizationBundleReplicated(numChanges, this);
}
