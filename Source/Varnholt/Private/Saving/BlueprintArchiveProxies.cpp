#include "Saving/BlueprintArchiveProxies.h"

#include "Buildables/QPBuildable.h"
#include "Buildables/QPConnectionComponent.h"
#include "Common/QPSaveInterface.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "Misc/EngineVersion.h"
#include "Saving/ObjectArchiveProxies.h"
#include "VarnholtLog.h"

// Tables of contents

FBlueprintArchiveObjectTOCProxy::FBlueprintArchiveObjectTOCProxy(
	FArchive& innerArchive, UWorld* world, const FTransform& blueprintTransform)
	: FArchiveProxy(WithPackageVersion(innerArchive)), mWorld(world), mBlueprintTransform(blueprintTransform)
{
}

FArchive& FBlueprintArchiveObjectTOCProxy::operator<<(UObject*& object)
{
	if (IsLoading())
	{
		object = ReadObject();
	}
	else
	{
		Write(object);
	}
	return *this;
}

void FBlueprintArchiveObjectTOCProxy::Write(UObject* object)
{
	const AActor* const actor = Cast<AActor>(object);
	FAnySaveHeader header =
		actor ? FAnySaveHeader(TInPlaceType<FActorSaveHeader>()) : FAnySaveHeader(TInPlaceType<FObjectSaveHeader>());
	if (actor)
	{
		const FTransform place = actor->GetTransform();
		header.Get<FActorSaveHeader>().Set(object, FTransform(mBlueprintTransform.InverseTransformRotation(place.GetRotation()),
													   mBlueprintTransform.InverseTransformPosition(place.GetTranslation())));
	}
	else
	{
		header.Get<FObjectSaveHeader>().Set(object);
	}
	InnerArchive << header;
}

bool FBlueprintArchiveObjectTOCProxy::IsPartOfBlueprint(const UObject* object) const
{
	const AActor* const actor = Cast<const AActor>(object);
	return mSpawnedActors.Contains(actor ? actor : object->GetTypedOuter<AActor>());
}

UObject* FBlueprintArchiveObjectTOCProxy::ReadObject()
{
	FAnySaveHeader header;
	InnerArchive << header;
	if (IsError())
	{
		return nullptr;
	}
	FString storedPath;
	FSavedEntry entry(header, mWorld,
		[&](FSavedEntry& read)
		{
			FObjectReferenceDisc& reference = read.GetBase().Reference;
			storedPath = reference.PathName;
			reference.BlueprintAttemptAutomaticRedirect();
			reference.LevelName = mWorld->GetName();
			return reference.Resolve(mWorld);
		});
	GSuppressSaveReferenceErrors = mSuppressSaveWarnings;
	if (!entry.Class)
	{
		UE_CLOG(!entry.Problem.IsEmpty(), LogFactoryBlueprint, Warning, TEXT("%s"), *entry.Problem);
		return nullptr;
	}
	FActorSaveHeader* const actorHeader = entry.Actor;
	FObjectReferenceDisc& reference = entry.GetBase().Reference;
	UObject* const found = entry.Object;

	UObject* object = nullptr;
	if (IsValid(found) && IsPartOfBlueprint(found) && !found->IsA<AActor>())
	{
		FString newPath;
		FObjectReferenceDisc::GetRelativePath(found, newPath);
		FObjectReferenceDisc::AddRedirector(storedPath, newPath);
		UE_LOG(LogFactoryBlueprint, Log, TEXT("2) redirect subobj %s -> %s"), *storedPath, *newPath);
		object = found;
	}
	else if (actorHeader && (IsValid(found) ? found->IsA<AQPBuildable>() : !actorHeader->WasPlacedInLevel))
	{
		reference.PathName = storedPath;
		object = SpawnActor(*actorHeader, entry.Class);
	}
	else if (entry.Part && !IsValid(found))
	{
		object = MakeObject(*entry.Part, entry.Class, entry.Outer, storedPath);
	}
	else
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("[%s] is no part of the blueprint, discarding"), *reference.ToString());
	}
	if (object)
	{
		IQPSaveInterface::Execute_PreLoadGame(
			object, CustomVer(FSaveCustomVersion::GUID), int32(FEngineVersion::Current().GetChangelist()));
	}
	return object;
}

UObject* FBlueprintArchiveObjectTOCProxy::SpawnActor(FActorSaveHeader& header, UClass* type)
{
	if (!type->IsChildOf<AQPBuildable>() || type->HasAnyClassFlags(CLASS_Abstract) || (mIsAllowed && !mIsAllowed(type)))
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("Got actor [%s] of class [%s] that cannot be spawned, discarding"),
			*header.Reference.ToString(), *header.ClassName);
		return nullptr;
	}
	header.RepairTransform();
	const FTransform relative = header.GetTransform();
	// No designer is nearly as large. Buildings at extreme locations would stop the game.
	constexpr double Farthest = 1e6;
	if (relative.GetLocation().GetAbsMax() > Farthest)
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("[%s] is too far away from the blueprint, discarding"),
			*header.Reference.ToString());
		return nullptr;
	}
	const FTransform place(mBlueprintTransform.TransformRotation(relative.GetRotation()),
		mBlueprintTransform.TransformPosition(relative.GetTranslation()));
	AActor* const actor = mWorld->SpawnActorDeferred<AActor>(type, place, nullptr, nullptr,
		ESpawnActorCollisionHandlingMethod::AlwaysSpawn, ESpawnActorScaleMethod::OverrideRootScale);
	if (!actor)
	{
		return nullptr;
	}
	mSpawnedActors.Add(actor);
	actor->bDeferBeginPlay = true;
	actor->CachedActorTransform = place;
	actor->OnRep_CachedActorTransform();
	AQPBuildable* const building = Cast<AQPBuildable>(actor);
	if (building && mBlueprintDesigner)
	{
		building->SetInsideBlueprintDesigner(mBlueprintDesigner);
	}
	actor->FinishSpawning(place);

	FString newPath;
	FObjectReferenceDisc::GetRelativePath(actor, newPath);
	UE_LOG(
		LogFactoryBlueprint, Log, TEXT("Adding Redirect: OLDPathName %s. NewPathName %s."), *header.Reference.PathName, *newPath);
	FObjectReferenceDisc::AddRedirector(header.Reference.PathName, newPath);
	return actor;
}

UObject* FBlueprintArchiveObjectTOCProxy::MakeObject(
	const FObjectSaveHeader& header, UClass* type, UObject* outer, const FString& storedPath) const
{
	// The code of buildings relies on the number of their connections.
	if (type->IsChildOf<UQPConnectionComponent>())
	{
		UE_LOG(LogFactoryBlueprint, Warning, TEXT("[%s] is no connection of its building, discarding"),
			*header.Reference.ToString());
		return nullptr;
	}
	if (!IsValid(outer) || !IsPartOfBlueprint(outer))
	{
		UE_LOG(LogFactoryBlueprint, Log, TEXT("Found Object [%s] whose outer (%s) was probably deleted by Level Designer"),
			*header.Reference.ToString(), *header.OuterPathName);
		return nullptr;
	}
	UObject* const object = MakeSavedObject(header, type, outer);
	if (object)
	{
		FString newPath;
		FObjectReferenceDisc::GetRelativePath(object, newPath);
		FObjectReferenceDisc::AddRedirector(storedPath, newPath);
		UE_LOG(LogFactoryBlueprint, Verbose, TEXT("1) redirect subobj %s -> %s"), *storedPath, *newPath);
	}
	return object;
}

// Saved properties of the objects in a blueprint

FBlueprintArchiveObjectDataProxy::FBlueprintArchiveObjectDataProxy(FArchive& innerArchive, UWorld* world)
	: FArchiveProxy(WithPackageVersion(innerArchive)), mWorld(world)
{
}

FArchive& FBlueprintArchiveObjectDataProxy::operator<<(UObject*& object)
{
	TArray<uint8> bytes;
	const int32 saveVersion = CustomVer(FSaveCustomVersion::GUID);
	if (!IsLoading())
	{
		FObjectWriterFName(object, bytes, saveVersion);
	}
	InnerArchive << bytes;
	if (IsLoading() && object && !IsError())
	{
		const FBlueprintObjectReaderFName reader(object, bytes, saveVersion, mWorld, UEVer());
		UE_CLOG(reader.IsError(), LogFactoryBlueprint, Warning, TEXT("The data of %s are damaged"), *object->GetFullName());
	}
	return *this;
}

FBlueprintObjectReaderFName::FBlueprintObjectReaderFName(
	UObject* object, const TArray<uint8>& bytes, int32 saveVersion, UWorld* world, const FPackageFileVersion& packageVersion)
	: FObjectReaderFName(*object, bytes, saveVersion, world, packageVersion)
{
	// No array of a building needs much more memory than its data. In an edited file, a few kilobytes could otherwise become gigabytes of
	// empty elements.
	constexpr int64 SmallArray = 4096;
	constexpr int64 Growth = 8;
	ArMaxSerializeSize = SmallArray + Growth * bytes.Num();
	object->Serialize(*this);
}

FArchive& FBlueprintObjectReaderFName::operator<<(UObject*& value)
{
	FObjectReferenceDisc reference;
	*this << reference;
	UObject* found = reference.IsProbablyClass() ? reference.Resolve(mWorld) : nullptr;
	if (!found)
	{
		const bool isCopied = reference.BlueprintAttemptAutomaticRedirect();
		if (reference.IsInLevel())
		{
			if (!isCopied)
			{
				// Skips references to objects outside the blueprint, because another object in this world may have the same path.
				return *this;
			}
			reference.LevelName = mWorld->GetName();
		}
		found = reference.Valid() ? reference.Resolve(mWorld) : nullptr;
		UE_CLOG(!found && reference.Valid(), LogFactoryBlueprint, Log, TEXT("FINAL FAILED: using second pass of resolve %s"),
			*reference.PathName);
	}
	if (found)
	{
		Replace(value, found);
	}
	return *this;
}
