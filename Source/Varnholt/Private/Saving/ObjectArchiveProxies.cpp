#include "Saving/ObjectArchiveProxies.h"

#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameState.h"
#include "Kismet/GameplayStatics.h"
#include "Misc/EngineVersion.h"
#include "Saving/ObjectArchivesFName.h"
#include "Saving/QPSaveInterface.h"
#include "Saving/QPSaveSession.h"
#include "VarnholtLog.h"

FArchive& WithPackageVersion(FArchive& archive)
{
	if (archive.CustomVer(FSaveCustomVersion::GUID) < FirstSaveWithPackageVersion)
	{
		archive.SetUEVer(OldSavePackageVersion);
	}
	return archive;
}

// Tables of contents.

FArchiveObjectTOCProxy::FArchiveObjectTOCProxy(FArchive& innerArchive, UWorld* world)
	: FArchiveProxy(WithPackageVersion(innerArchive)), mWorld(world)
{
}

FArchive& FArchiveObjectTOCProxy::operator<<(UObject*& object)
{
	if (IsLoading())
	{
		object = ReadObject();
		return *this;
	}
	// They keep their memory from one object to the next.
	static thread_local FAnySaveHeader actorHeader{TInPlaceType<FActorSaveHeader>()};
	static thread_local FAnySaveHeader objectHeader{TInPlaceType<FObjectSaveHeader>()};
	const bool isActor = actorHeader.Get<FActorSaveHeader>().Set(object);
	if (!isActor)
	{
		objectHeader.Get<FObjectSaveHeader>().Set(object);
	}
	InnerArchive << (isActor ? actorHeader : objectHeader);
	return *this;
}

UObject* FArchiveObjectTOCProxy::ReadObject()
{
	FAnySaveHeader anyHeader;
	InnerArchive << anyHeader;
	if (IsError())
	{
		return nullptr;
	}
	FActorSaveHeader* const actorHeader = anyHeader.TryGet<FActorSaveHeader>();
	const FObjectSaveHeader* const objectHeader = anyHeader.TryGet<FObjectSaveHeader>();
	const FObjectBaseSaveHeader& header = *(actorHeader ? actorHeader : static_cast<const FObjectBaseSaveHeader*>(objectHeader));
	const FObjectReferenceDisc& reference = header.Reference;
	const FString outerPath = objectHeader ? objectHeader->OuterPathName : FString();
	FString problem;
	UClass* const type = header.ResolveSavedClass(problem);
	if (!type)
	{
		UE_CLOG(!problem.IsEmpty(), LogSave, Warning, TEXT("%s"), *problem);
		return nullptr;
	}
	if (actorHeader)
	{
		RedirectSingleton(*actorHeader, type);
	}

	UObject* object = nullptr;
	UObject* outer = nullptr;
	GSuppressSaveReferenceErrors = true;
	const bool isResolved = reference.ResolveWithRedirect(mWorld, outerPath, object, outer);
	GSuppressSaveReferenceErrors = false;
	if (!isResolved)
	{
		UE_LOG(LogSave, Warning, TEXT("Resolve With Redirect Failed. objectHeader.OuterPathName == %s"), *outerPath);
		return nullptr;
	}

	if (IsValid(object))
	{
		UE_LOG(LogSave, Verbose, TEXT("(%s) already created %s"), *object->GetFullName(), *reference.PathName);
		AActor* const actor = Cast<AActor>(object);
		if ((actorHeader != nullptr) != (actor != nullptr) || !object->Implements<UQPSaveInterface>())
		{
			UE_LOG(LogSave, Warning, TEXT("Got object [%s] of class [%s], but something else has that name, discarding"),
				*reference.ToString(), *header.ClassName);
			return nullptr;
		}
		if (actor && actorHeader->NeedTransform)
		{
			actorHeader->RepairTransform();
			actor->SetActorTransform(FTransform(actorHeader->Transform), false, nullptr, ETeleportType::TeleportPhysics);
		}
		return object;
	}
	if (actorHeader && actorHeader->WasPlacedInLevel)
	{
		UE_LOG(LogSave, Log, TEXT("Missing Actor. Deleted or Moved to a new level by Designer [%s]"), *reference.ToString());
		return nullptr;
	}
	if (actorHeader)
	{
		object = SpawnActor(*actorHeader, type, outer, object != nullptr);
	}
	else if (IsValid(outer))
	{
		object = MakeSavedObject(*objectHeader, type, outer);
	}
	else
	{
		UE_LOG(LogSave, Log, TEXT("Found Object [%s] whose outer (%s) was probably deleted by Level Designer"),
			*reference.ToString(), *outerPath);
		return nullptr;
	}
	UE_CLOG(object, LogSave, Verbose, TEXT("Spawned new object (%s) with outer/owner (%s)"), *GetFullNameSafe(object),
		outer ? *outer->GetPathName() : TEXT("nullptr"));
	return object;
}

void FArchiveObjectTOCProxy::RedirectSingleton(const FActorSaveHeader& header, const UClass* type) const
{
	const bool isMode = type->IsChildOf<AGameModeBase>();
	if ((!isMode && !type->IsChildOf<AGameState>()) || UQPSaveSession::mRedirectedSingletonCount >= 2)
	{
		return;
	}
	++UQPSaveSession::mRedirectedSingletonCount;
	const AActor* const actor =
		UGameplayStatics::GetActorOfClass(mWorld, isMode ? AGameModeBase::StaticClass() : AGameState::StaticClass());
	FString path;
	FObjectReferenceDisc::GetRelativePath(actor, path);
	if (actor && path != header.Reference.PathName)
	{
		UE_LOG(LogSave, Log, TEXT("Adding Redirect: OLDPathName %s. NewPathName %s."), *header.Reference.PathName, *path);
		FObjectReferenceDisc::AddRedirector(header.Reference.PathName, path);
	}
}

UObject* FArchiveObjectTOCProxy::SpawnActor(FActorSaveHeader& header, UClass* type, UObject* outer, bool wasGarbageFound) const
{
	FString name;
	header.ParseObjectName(name);
	UE_CLOG(wasGarbageFound, LogSave, Warning,
		TEXT("TOC: Spawn Actor %s: Actor Pending Kill or GC was found. Spawning a new actor. SaveVersion: %i :: SaveVersion: %i"),
		*name, CustomVer(FSaveCustomVersion::GUID), FSaveCustomVersion::LatestVersion);
	if (!type->IsChildOf<AActor>() || type->HasAnyClassFlags(CLASS_Abstract) || (outer && !outer->IsA<ULevel>()))
	{
		UE_LOG(LogSave, Warning, TEXT("Got actor [%s] of class [%s] that cannot be spawned, discarding"),
			*header.Reference.ToString(), *header.ClassName);
		return nullptr;
	}
	header.RepairTransform();
	const FTransform transform(header.Transform);
	FActorSpawnParameters parameters;
	parameters.Name = FName(*name);
	// Something else may have taken the name meanwhile.
	parameters.NameMode = FActorSpawnParameters::ESpawnActorNameMode::Requested;
	parameters.OverrideLevel = static_cast<ULevel*>(outer);
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	parameters.TransformScaleMethod = ESpawnActorScaleMethod::OverrideRootScale;
	// In a world that plays already, play begins when the actor has its data and was told so.
	parameters.bDeferBeginPlay = mWorld->HasBegunPlay();
	AActor* const actor = mWorld->SpawnActor(type, &transform, parameters);
	if (actor && !actor->GetRootComponent())
	{
		actor->CachedActorTransform = transform;
		actor->OnRep_CachedActorTransform();
	}
	if (actor && actor->GetFName() != parameters.Name)
	{
		FString path;
		FObjectReferenceDisc::GetRelativePath(actor, path);
		FObjectReferenceDisc::AddRedirector(header.Reference.PathName, path);
	}
	return actor;
}

UObject* MakeSavedObject(const FObjectSaveHeader& header, UClass* type, UObject* outer)
{
	const bool fits = !type->ClassWithin || outer->IsA(type->ClassWithin);
	if (type->IsChildOf<AActor>() || type->HasAnyClassFlags(CLASS_Abstract) || !fits)
	{
		UE_LOG(LogSave, Warning, TEXT("Got object [%s] of class [%s] that cannot be made, discarding"),
			*header.Reference.ToString(), *header.ClassName);
		return nullptr;
	}
	FString name;
	header.Reference.ParseObjectName(name);
	return NewObject<UObject>(outer, type, FName(*name));
}

// Data.

FArchiveObjectDataProxy::FArchiveObjectDataProxy(FArchive& innerArchive, UWorld* world, bool)
	: FArchiveProxy(WithPackageVersion(innerArchive)), mWorld(world)
{
}

FArchive& FArchiveObjectDataProxy::operator<<(UObject*& object)
{
	static thread_local FObjectSaveData data;
	data.Bytes.Reset();
	if (!IsLoading())
	{
		FObjectWriterFName(object, data.Bytes, CustomVer(FSaveCustomVersion::GUID));
		data.SaveVersion = FSaveCustomVersion::LatestVersion;
		data.NeedsPartitionedWorldFixup = false;
		UE_LOG(LogSave, Verbose, TEXT("DataProxy write %s"), *GetFullNameSafe(object));
		InnerArchive << data;
		return *this;
	}

	data.NeedsPartitionedWorldFixup = false;
	InnerArchive << data;
	if (!object || IsError())
	{
		UE_LOG(LogSave, Verbose, TEXT("ObjectDataProxy could not transplant Res (nullptr)"));
		return *this;
	}
	// Reading one object may bring in others, and their data.
	const FObjectSaveData own = MoveTemp(data);
	IQPSaveInterface::Execute_PreLoadGame(object, own.SaveVersion, int32(FEngineVersion::Current().GetChangelist()));
	UQPSaveSession::mObjectToSerailizedVersion.Add(object, own.SaveVersion);
	const FObjectReaderFName reader(object, own.Bytes, own.SaveVersion, mWorld, UEVer(), own.NeedsPartitionedWorldFixup);
	UE_CLOG(reader.IsError(), LogSave, Warning, TEXT("The data of %s are damaged"), *object->GetFullName());
	UE_LOG(LogSave, Verbose, TEXT("ObjectDataProxy transplanted(applied) to %s"), *object->GetFullName());
	return *this;
}

void FArchiveObjectDataProxy::SerializeObjects(TArray<UObject*>& objects)
{
	int32 count = objects.Num();
	*this << count;
	UE_CLOG(count != objects.Num(), LogSave, Warning, TEXT("There are %i objects, but data of %i: they get none"), objects.Num(),
		count);
	if (count == 0)
	{
		objects.Empty();
	}
	else if (count < 0 || IsError())
	{
		SetError();
	}
	else if (count == objects.Num())
	{
		for (int32 index = 0; index < count && !IsError(); ++index)
		{
			*this << objects[index];
		}
	}
}
