// Saving and loading of lightweight buildings
//
//	actor data         of the subsystem, as for every actor
//	int32              number of classes. This and everything below exist only in saved games
//	for each class:
//	  reference        the class
//	  int32            number of records
//	  records          in the order of their indices, including empty ones: see operator<<
//
// Version 1 ("RuntimeBuildableInstanceVersion") is the only one.

#include "Blueprints/QPBlueprintProxy.h"
#include "Buildables/QPBuildable.h"
#include "Buildables/QPLightweightBuildableSubsystem.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Engine/World.h"
#include "HAL/PlatformTime.h"
#include "ProxmeshInstanceData.h"
#include "ProxmeshManager.h"
#include "Recipes/QPRecipe.h"
#include "Saving/SaveErrors.h"
#include "Serialization/Archive.h"
#include "VarnholtLog.h"

static const FGuid RuntimeBuildableInstanceVersion(0xBA00F45E, 0x573F0061, 0x5AE8F571, 0x694B8FF1);
static const FCustomVersionRegistration VersionRegistration(
	RuntimeBuildableInstanceVersion, 1, TEXT("RuntimeBuildableInstanceVersion"));

/** Reads null if the class no longer exists or has another base class. */
template <typename T>
static void SerializeClass(FArchive& archive, TSubclassOf<T>& type)
{
	UObject* object = type.Get();
	archive << object;
	if (archive.IsLoading())
	{
		type = Cast<UClass>(object);
	}
}

FArchive& operator<<(FArchive& archive, FRuntimeBuildableInstanceData& record)
{
	FFactoryCustomizationData& customization = record.CustomizationData;
	archive << record.Transform;
	SerializeClass(archive, customization.SwatchDesc);
	SerializeClass(archive, customization.MaterialDesc);
	SerializeClass(archive, customization.PatternDesc);
	SerializeClass(archive, customization.SkinDesc);
	archive << customization.OverrideColorData.PrimaryColor << customization.OverrideColorData.SecondaryColor;
	SerializeClass(archive, customization.OverrideColorData.PaintFinish);
	archive << customization.PatternRotation;
	SerializeClass(archive, record.BuiltWithRecipe);
	UObject* proxy = record.BlueprintProxy.Get();
	archive << proxy;
	if (archive.IsLoading())
	{
		record.BlueprintProxy = Cast<AQPBlueprintProxy>(proxy);
	}
	return archive;
}

void FRuntimeBuildableInstanceData::ConfigureBuilding(AQPBuildable& building) const
{
	building.SetBuiltWithRecipe(BuiltWithRecipe);
	// Stores the class that the recipe builds, because `building` may be a variant of it.
	building.SetOriginalBuildableVariant(AQPBuildable::GetBuildableClassFromRecipe(BuiltWithRecipe));
	building.SetBlueprintProxy(BlueprintProxy.Get());
	building.SetCustomizationData_Native(CustomizationData, true);
}

/** Returns false for the empty record of a dismantled building, and for records with an unknown recipe or an invalid transform. */
static bool IsUsable(const FRuntimeBuildableInstanceData& record)
{
	constexpr double farthest = 1e8;
	return record.BuiltWithRecipe && record.Transform.IsValid() && record.Transform.GetLocation().GetAbsMax() < farthest &&
		   record.Transform.GetScale3D().GetAbsMax() < farthest;
}

/** Reads the records up to the first damaged one. */
static TArray<FRuntimeBuildableInstanceData> ReadRecords(FArchive& archive)
{
	TArray<FRuntimeBuildableInstanceData> records;
	int32 count = 0;
	archive << count;
	for (int32 index = 0; index < count && !archive.IsError(); ++index)
	{
		FRuntimeBuildableInstanceData record;
		archive << record;
		if (!archive.IsError() && IsUsable(record))
		{
			records.Add(MoveTemp(record));
		}
	}
	return records;
}

void AQPLightweightBuildableSubsystem::Serialize(FArchive& archive)
{
	Super::Serialize(archive);
	if (!archive.IsSaveGame())
	{
		return;
	}
	archive.UsingCustomVersion(RuntimeBuildableInstanceVersion);
	int32 classCount = mBuildableClassToRuntimeData.Num();
	archive << classCount;
	if (!archive.IsLoading())
	{
		for (auto& [buildableClass, records] : mBuildableClassToRuntimeData)
		{
			TSubclassOf<AQPBuildable> type = buildableClass;
			SerializeClass(archive, type);
			archive << records;
		}
		return;
	}
	for (int32 index = 0; index < classCount && !archive.IsError(); ++index)
	{
		TSubclassOf<AQPBuildable> type;
		SerializeClass(archive, type);
		TArray<FRuntimeBuildableInstanceData> records = ReadRecords(archive);
		if (type && type->HasAnyClassFlags(CLASS_Abstract))
		{
			// Reported like a class that no longer exists, so that the loaded save is kept.
			FSaveErrors::AddUnknownClass(type->GetPathName());
		}
		else if (type)
		{
			mBuildableClassToRuntimeData.Add(type, MoveTemp(records));
		}
	}
	UE_CLOG(archive.IsError(), LogSave, Error, TEXT("The save is damaged: floors, walls and their like are missing"));
}

void AQPLightweightBuildableSubsystem::ApplyLoadedRecords()
{
	const double start = FPlatformTime::Seconds();
	for (const TSubclassOf<AQPBuildable>& type : GetBuildableClasses())
	{
		const AQPBuildable* const defaults = type.GetDefaultObject();
		const UProxmeshDataObject* const meshes = defaults->GetLightweightInstanceData();
		if (defaults->ManagedByLightweightBuildableSubsystem() && meshes && !meshes->GetInstanceData().IsEmpty())
		{
			ShowLoadedRecords(type);
			continue;
		}
		TArray<FRuntimeBuildableInstanceData> records;
		mBuildableClassToRuntimeData.RemoveAndCopyValue(type, records);
		for (const FRuntimeBuildableInstanceData& record : records)
		{
			RevertToBuildable(type, record);
		}
		UE_LOG(LogGame, Log, TEXT("%s Class reverted from lightweight back to full buildable actor."), *type->GetName());
	}
	UE_LOG(LogGame, Log, TEXT("Apply Lightweight Instances from Load took: %.06f seconds"), FPlatformTime::Seconds() - start);
}

void AQPLightweightBuildableSubsystem::ShowLoadedRecords(TSubclassOf<AQPBuildable> buildableClass)
{
	TArray<FRuntimeBuildableInstanceData>& records = mBuildableClassToRuntimeData[buildableClass];
	TArray<FTransform> places;
	places.Reserve(records.Num());
	for (const FRuntimeBuildableInstanceData& record : records)
	{
		places.Add(record.Transform);
	}
	TArray<FInstanceHandle*> handles;
	AProxmeshManager::SetInstancedStaticInBulk(
		this, places, buildableClass.GetDefaultObject()->GetLightweightInstanceData(), handles, false, buildableClass);
	const int32 handlesEach = handles.Num() / FMath::Max(records.Num(), 1);
	for (int32 index = 0; index < records.Num(); ++index)
	{
		FRuntimeBuildableInstanceData& record = records[index];
		record.Handles = TArray<FInstanceHandle*>(&handles[index * handlesEach], handlesEach);
		EnterRecord({buildableClass, index}, record);
		if (record.BlueprintProxy.IsValid())
		{
			record.BlueprintProxy->RegisterLightweightInstance(buildableClass, index);
		}
	}
}

void AQPLightweightBuildableSubsystem::RevertToBuildable(
	TSubclassOf<AQPBuildable> buildableClass, const FRuntimeBuildableInstanceData& record)
{
	FActorSpawnParameters parameters;
	parameters.Owner = this;
	parameters.bDeferConstruction = true;
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	AQPBuildable* const buildable =
		CastChecked<AQPBuildable>(GetWorld()->SpawnActor(buildableClass, &record.Transform, parameters));
	record.ConfigureBuilding(*buildable);
	buildable->FinishSpawning(record.Transform);
}
