// Building a stored blueprint: in the world, in a blueprint designer, or in a separate world for previews

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "Buildables/QPBuildable.h"
#include "Common/QPSaveInterface.h"
#include "Engine/World.h"
#include "GameFramework/Pawn.h"
#include "Saving/BlueprintArchiveProxies.h"
#include "Saving/SaveCustomVersion.h"
#include "Serialization/MemoryReader.h"
#include "VarnholtLog.h"

/** While this struct exists, references in a blueprint file lead to the new objects instead of the original ones. */
struct FScopedBlueprintRedirects
{
	FScopedBlueprintRedirects()
	{
		FObjectReferenceDisc::ClearRedirects();
		FObjectReferenceDisc::ForceUseRedirects = true;
	}
	~FScopedBlueprintRedirects()
	{
		FObjectReferenceDisc::ClearRedirects();
		FObjectReferenceDisc::ForceUseRedirects = false;
		GSuppressSaveReferenceErrors = false;
	}
	FScopedBlueprintRedirects(const FScopedBlueprintRedirects&) = delete;
	FScopedBlueprintRedirects& operator=(const FScopedBlueprintRedirects&) = delete;
};

static void SetUpReader(FArchive& archive, int32 saveVersion)
{
	constexpr int32 FirstWithPackageVersion = 37;
	archive.ArIsSaveGame = true;
	archive.SetCustomVersion(FSaveCustomVersion::GUID, saveVersion, TEXT("SaveVersion"));
	if (saveVersion < FirstWithPackageVersion)
	{
		archive.SetUEVer(FPackageFileVersion(522, 1000));
	}
}

TArray<UObject*> AQPBlueprintSubsystem::MakeStoredObjects(
	UWorld* world, const FTransform& transform, AQPBuildableBlueprintDesigner* designer)
{
	const FScopedBlueprintRedirects redirects;
	const FBlueprintHeader& header = mStoredBlueprintData.Header;
	FMemoryReader tocReader(mStoredBlueprintData.TOCBlob, true);
	FMemoryReader dataReader(mStoredBlueprintData.DataBlob, true);
	SetUpReader(tocReader, header.SaveVersion);
	SetUpReader(dataReader, header.SaveVersion);
	FBlueprintArchiveObjectTOCProxy toc(tocReader, world, transform);
	toc.SetBuildablesBlueprintDesigner(designer);
	// Skips classes that players cannot save in a designer. Only an edited file can contain them.
	toc.SetIsAllowed([this](const UClass* type)
		{ return IsAllowedInBlueprintDesigner(type) && !type->IsChildOf<AQPBuildableBlueprintDesigner>(); });
	TArray<UObject*> objects;
	toc << objects;
	FBlueprintArchiveObjectDataProxy data(dataReader, world);
	int32 count = 0;
	dataReader << count;
	for (int32 index = 0; index < FMath::Min(count, objects.Num()); ++index)
	{
		data << objects[index];
	}
	UE_CLOG(toc.IsError() || data.IsError() || count != objects.Num(), LogFactoryBlueprint, Warning,
		TEXT("Parts of the blueprint %s are damaged"), *header.BlueprintName);
	objects.Remove(nullptr);
	for (UObject* const object : objects)
	{
		IQPSaveInterface::Execute_PostLoadGame(object, header.SaveVersion, header.BuildVersion);
	}
	return objects;
}

bool AQPBlueprintSubsystem::LoadStoredBlueprint(UQPBlueprintDescriptor* descriptor, const FTransform& transform,
	TArray<AQPBuildable*>& buildables, bool intoBlueprintWorld, AQPBuildableBlueprintDesigner* designer, APawn* instigator,
	const TFunction<void(AQPBuildable*)>& onSpawned, AQPBlueprintProxy* proxy)
{
	// Refuses the descriptor of a deleted blueprint, because a new blueprint may have the same file name.
	if (!IsStored(descriptor) || !ReadBlueprintFromDisc(descriptor->GetBlueprintNameAsString()))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Could Not load file blueprint, aborting"));
		return false;
	}
	if (intoBlueprintWorld)
	{
		ClearBlueprintWorld();
		CreateBlueprintWorld();
	}
	const TArray<UObject*> objects =
		MakeStoredObjects(intoBlueprintWorld ? mBlueprintWorld.Get() : GetWorld(), transform, designer);

	FBlueprintBuildEffectData effect;
	effect.Transform = transform;
	effect.ID = intoBlueprintWorld ? INDEX_NONE : GetUniqueBlueprintBuildEffectID();
	effect.Instigator = instigator;
	TArray<AQPBuildable*> built;
	for (UObject* const object : objects)
	{
		AQPBuildable* const buildable = Cast<AQPBuildable>(object);
		if (!buildable)
		{
			continue;
		}
		buildable->PostSerializedFromBlueprint(intoBlueprintWorld);
		buildable->SetBlueprintBuildEffectID(effect.ID);
		if (proxy)
		{
			// In its BeginPlay, the building registers itself with this proxy.
			buildable->SetBlueprintProxy(proxy);
		}
		if (onSpawned)
		{
			onSpawned(buildable);
		}
		built.Add(buildable);
	}
	buildables.Append(built);
	if (intoBlueprintWorld)
	{
		mBlueprintWorldBuildables = TArray<TObjectPtr<AQPBuildable>>(built);
		return true;
	}
	for (AQPBuildable* const buildable : built)
	{
		buildable->DeferredBeginPlay();
	}
	effect.NumBuildables = built.Num();
	if (!built.IsEmpty())
	{
		Multicast_AddBlueprintBuildEffectData(effect);
	}
	return true;
}

// Previews

void AQPBlueprintSubsystem::CreateBlueprintWorld()
{
	if (!mBlueprintWorld)
	{
		mBlueprintWorld = UWorld::CreateWorld(EWorldType::None, false, TEXT("FactoryBlueprintWorld"));
	}
}

void AQPBlueprintSubsystem::ClearBlueprintWorld()
{
	for (AQPBuildable* const buildable : mBlueprintWorldBuildables)
	{
		if (IsValid(buildable))
		{
			buildable->Destroy();
		}
	}
	mBlueprintWorldBuildables.Reset();
}
