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

bool AQPBlueprintSubsystem::MakeStoredObjects(
	UWorld* world, const FTransform& transform, AQPBuildableBlueprintDesigner* designer, TArray<UObject*>& out_objects)
{
	// Several times as many as fit into a designer. A small file could otherwise contain millions of buildings.
	constexpr int32 MaxBuildings = 50000;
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
	TArray<UObject*>& objects = out_objects;
	objects.Reset();
	int32 numBuildings = 0;
	const int32 numObjects = int32(tocReader.SerializeCount(0, false, sizeof(int32), sizeof(UObject*)));
	while (objects.Num() < numObjects && !toc.IsError() && numBuildings <= MaxBuildings)
	{
		objects.Add(nullptr);
		toc << objects.Last();
		numBuildings += objects.Last() && objects.Last()->IsA<AActor>();
	}
	if (toc.IsError() || numBuildings > MaxBuildings)
	{
		for (UObject* const object : objects)
		{
			if (AActor* const building = Cast<AActor>(object))
			{
				building->Destroy();
			}
		}
		objects.Reset();
		return false;
	}
	FBlueprintArchiveObjectDataProxy data(dataReader, world);
	int32 count = 0;
	dataReader << count;
	for (int32 index = 0; index < FMath::Min(count, objects.Num()); ++index)
	{
		data << objects[index];
	}
	UE_CLOG(data.IsError() || count != objects.Num(), LogFactoryBlueprint, Warning, TEXT("Parts of the blueprint %s are damaged"),
		*header.BlueprintName);
	objects.Remove(nullptr);
	for (UObject* const object : objects)
	{
		IQPSaveInterface::Execute_PostLoadGame(object, header.SaveVersion, header.BuildVersion);
	}
	return true;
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
	TArray<UObject*> objects;
	if (!MakeStoredObjects(intoBlueprintWorld ? mBlueprintWorld.Get() : GetWorld(), transform, designer, objects))
	{
		mDamagedHashes.Add(mStoredHash);
		UE_LOG(LogFactoryBlueprint, Warning,
			TEXT("The blueprint %s cannot be built: its list of buildings is damaged or too long"),
			*mStoredBlueprintData.Header.BlueprintName);
		return false;
	}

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
