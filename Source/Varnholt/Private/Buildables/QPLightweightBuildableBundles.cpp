#include "Buildables/QPLightweightBuildableBundles.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableRepProxy.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Net/Replication.h"
#include "Recipes/QPRecipe.h"

// New buildings.

/** Most values are the same for nearly all buildings, and then take one bit. */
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
	map.SerializeObject(archive, UClass::StaticClass(), object);
	if (archive.IsLoading())
	{
		type = Cast<UClass>(object);
	}
}

bool FLightweightBuildableReplicationItem::NetSerialize(FArchive& archive, UPackageMap* map, bool& outSuccess)
{
	FVector location = Transform.GetLocation();
	FQuat rotation = Transform.GetRotation();
	FVector scale = Transform.GetScale3D();
	uint32 index = uint32(Index);
	archive.SerializeIntPacked(index);
	archive << location;
	SerializeUnlessDefault(archive, rotation, FQuat::Identity);
	SerializeUnlessDefault(archive, scale, FVector::OneVector);
	if (archive.IsLoading())
	{
		Index = int32(index);
		Transform = FTransform(rotation, location, scale);
	}

	SerializeClass(archive, *map, BuiltWithRecipe);
	SerializeClass(archive, *map, CustomizationData.SwatchDesc);
	SerializeClass(archive, *map, CustomizationData.PatternDesc);
	SerializeClass(archive, *map, CustomizationData.MaterialDesc);
	SerializeClass(archive, *map, CustomizationData.SkinDesc);
	SerializeClass(archive, *map, CustomizationData.OverrideColorData.PaintFinish);
	SerializeUnlessDefault(archive, CustomizationData.OverrideColorData.PrimaryColor, FLinearColor::Black);
	SerializeUnlessDefault(archive, CustomizationData.OverrideColorData.SecondaryColor, FLinearColor::Black);
	SerializeUnlessDefault(archive, CustomizationData.PatternRotation, uint8(0));
	SerializeUnlessDefault(archive, CustomizationData.ExtraData, TArray<float>());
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

// Buildings that were taken down or painted.

bool FLightweightBuildableRemovalArray::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	return FastArrayDeltaSerialize<FLightweightBuildableRemovalItem>(Items, info, *this);
}

void UQPLightweightBuildableRemovalBundle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPLightweightBuildableRemovalBundle, mBuildableClass, COND_InitialOnly);
	DOREPLIFETIME(UQPLightweightBuildableRemovalBundle, mLightweightBuildableRemovalArray);
	DOREPLIFETIME(UQPLightweightBuildableRemovalBundle, mFullSize);
}

void UQPLightweightBuildableRemovalBundle::OnRep_FullSize()
{
	AQPLightweightBuildableRepProxy* const proxy = Cast<AQPLightweightBuildableRepProxy>(GetOuter());
	AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(proxy);
	if (!subsystem || !mBuildableClass)
	{
		return;
	}
	for (const int32 item : mLightweightBuildableRemovalArray.NewItems)
	{
		subsystem->RemoveReplicated({mBuildableClass, mLightweightBuildableRemovalArray.Items[item].Index});
	}
	mLightweightBuildableRemovalArray.NewItems.Reset();
	proxy->Server_NotifyRemovalBundleReplicated(mFullSize, this);
}

bool FLightweightBuildableCustomizationArray::NetDeltaSerialize(FNetDeltaSerializeInfo& info)
{
	return FastArrayDeltaSerialize<FLightweightBuildableCustomizationItem>(Items, info, *this);
}

void UQPLightweightCustomizationBundle::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPLightweightCustomizationBundle, mBuildableClass, COND_InitialOnly);
	DOREPLIFETIME(UQPLightweightCustomizationBundle, mLightweightCustomizationArray);
	DOREPLIFETIME(UQPLightweightCustomizationBundle, mFullSize);
}

void UQPLightweightCustomizationBundle::OnRep_FullSize()
{
	AQPLightweightBuildableRepProxy* const proxy = Cast<AQPLightweightBuildableRepProxy>(GetOuter());
	AQPLightweightBuildableSubsystem* const subsystem = AQPLightweightBuildableSubsystem::Get(proxy);
	if (!subsystem || !mBuildableClass)
	{
		return;
	}
	for (const int32 index : mLightweightCustomizationArray.NewItems)
	{
		const FLightweightBuildableCustomizationItem& item = mLightweightCustomizationArray.Items[index];
		subsystem->CustomizeReplicated({mBuildableClass, item.Index}, item.CustomizationData);
	}
	mLightweightCustomizationArray.NewItems.Reset();
	proxy->Server_NotifyCustomizationBundleReplicated(mFullSize, this);
}
