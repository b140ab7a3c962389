#include "Saving/ObjectArchiveProxies.h"

#include "Async/ParallelFor.h"
#include "Buildables/QPBuildable.h"
#include "Components/ActorComponent.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameState.h"
#include "HAL/IConsoleManager.h"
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
		FAnySaveHeader header;
		InnerArchive << header;
		object = IsError() ? nullptr : GetObject(header);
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

FSavedEntry::FSavedEntry(FAnySaveHeader& header, UWorld* world, const FPrepare& prepare)
	: Actor(header.TryGet<FActorSaveHeader>()), Part(header.TryGet<FObjectSaveHeader>())
{
	Class = GetBase().ResolveSavedClass(Problem);
	if (!Class)
	{
		return;
	}
	// Whatever is not there will be made.
	const TGuardValue<bool> quiet(GSuppressSaveReferenceErrors, true);
	static const FString noPath;
	const FString& outerPath = Part ? Part->OuterPathName : noPath;
	Object = prepare(*this);
	if (!Object && !GetBase().Reference.ResolveWithRedirect(world, outerPath, Object, Outer))
	{
		Problem = FString::Printf(TEXT("Resolve With Redirect Failed. objectHeader.OuterPathName == %s"), *outerPath);
		Class = nullptr;
	}
}

/** As for saving. */
static bool IsWorkShared()
{
	static IConsoleVariable* const variable =
		IConsoleManager::Get().FindConsoleVariable(TEXT("QP.SaveSession.EnableParallelSerialize"));
	return variable->GetBool();
}

/** Nobody has to wake up for a small world. */
static EParallelForFlags GetPassFlags(int32 count)
{
	constexpr int32 few = 64;
	return count > few ? EParallelForFlags::None : EParallelForFlags::ForceSingleThread;
}

TArray<UObject*> FArchiveObjectTOCProxy::ReadObjects()
{
	// The actors of a save come first, and bring most of their parts along: all cores look for these.
	constexpr int32 batchSize = 8192;
	constexpr int32 leastForThread = 64;
	const int32 count = int32(SerializeCount(0, false, sizeof(int32), sizeof(UObject*)));
	TArray<UObject*> objects;
	TArray<FAnySaveHeader> headers;
	TArray<UObject*> parts;
	const bool isShared = IsWorkShared();
	while (objects.Num() < count && !IsError())
	{
		headers.SetNum(FMath::Min(batchSize, count - objects.Num()));
		int32 numRead = 0;
		for (FAnySaveHeader& header : headers)
		{
			InnerArchive << header;
			if (IsError())
			{
				break;
			}
			++numRead;
		}
		parts.Reset();
		parts.SetNumZeroed(numRead);
		ParallelFor(
			TEXT("FindParts"), numRead, leastForThread,
			[&](int32 index)
			{
				const FObjectSaveHeader* const part = headers[index].TryGet<FObjectSaveHeader>();
				parts[index] = part && isShared ? part->Reference.FindInMemory(mWorld) : nullptr;
			},
			GetPassFlags(numRead));
		for (int32 index = 0; index < numRead; ++index)
		{
			objects.Add(GetObject(headers[index], parts[index]));
		}
	}
	if (IsError())
	{
		objects.Empty();
	}
	return objects;
}

UObject* FArchiveObjectTOCProxy::GetObject(FAnySaveHeader& anyHeader, UObject* known)
{
	FSavedEntry entry(anyHeader, mWorld,
		[&](FSavedEntry& read)
		{
			if (read.Actor)
			{
				RedirectSingleton(*read.Actor, read.Class);
			}
			return IsValid(known) ? known : nullptr;
		});
	if (!entry.Class)
	{
		UE_CLOG(!entry.Problem.IsEmpty(), LogSave, Warning, TEXT("%s"), *entry.Problem);
		return nullptr;
	}
	FActorSaveHeader* const actorHeader = entry.Actor;
	const FObjectBaseSaveHeader& header = entry.GetBase();
	const FObjectReferenceDisc& reference = header.Reference;
	UObject* object = entry.Object;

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
		object = SpawnActor(*actorHeader, entry.Class, entry.Outer, object != nullptr);
	}
	else if (IsValid(entry.Outer))
	{
		object = MakeSavedObject(*entry.Part, entry.Class, entry.Outer);
	}
	else
	{
		UE_LOG(LogSave, Log, TEXT("Found Object [%s] whose outer (%s) was probably deleted by Level Designer"),
			*reference.ToString(), *entry.Part->OuterPathName);
		return nullptr;
	}
	UE_CLOG(object, LogSave, Verbose, TEXT("Spawned new object (%s) with outer/owner (%s)"), *GetFullNameSafe(object),
		entry.Outer ? *entry.Outer->GetPathName() : TEXT("nullptr"));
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
	if (IsError())
	{
		return *this;
	}
	// Reading one object may bring in others, and their data.
	const FObjectSaveData own = MoveTemp(data);
	Announce(object, own);
	Apply(object, own);
	return *this;
}

void FArchiveObjectDataProxy::Announce(UObject* object, const FObjectSaveData& data)
{
	if (object)
	{
		IQPSaveInterface::Execute_PreLoadGame(object, data.SaveVersion, int32(FEngineVersion::Current().GetChangelist()));
		if (data.SaveVersion != FSaveCustomVersion::LatestVersion)
		{
			UQPSaveSession::mObjectToSerailizedVersion.Add(object, data.SaveVersion);
		}
	}
}

bool FArchiveObjectDataProxy::Read(UObject* object, const FObjectSaveData& data) const
{
	return !FObjectReaderFName(object, data.Bytes, data.SaveVersion, mWorld, UEVer(), data.NeedsPartitionedWorldFixup).IsError();
}

void FArchiveObjectDataProxy::Apply(UObject* object, const FObjectSaveData& data) const
{
	if (!object)
	{
		UE_LOG(LogSave, Verbose, TEXT("ObjectDataProxy could not transplant Res (nullptr)"));
		return;
	}
	const bool isSound = Read(object, data);
	UE_CLOG(!isSound, LogSave, Warning, TEXT("The data of %s are damaged"), *object->GetFullName());
	UE_LOG(LogSave, Verbose, TEXT("ObjectDataProxy transplanted(applied) to %s"), *object->GetFullName());
}

/** Buildings that do not play yet, and their components: reading them touches nobody else. */
static bool IsReadAlone(const UObject* object, const FObjectSaveData& data)
{
	const UActorComponent* const component = Cast<UActorComponent>(object);
	const AQPBuildable* const building = Cast<AQPBuildable>(component ? component->GetOwner() : object);
	return building && !building->HasActorBegunPlay() && !data.NeedsPartitionedWorldFixup;
}

void FArchiveObjectDataProxy::ReadObjects(const TArray<UObject*>& objects)
{
	// All cores read what touches nobody else. The rest is for the game thread, and so is whatever names something that is not in memory
	// yet. The first batch is small: most of that comes with it.
	enum class EState : uint8
	{
		IsToRead,
		IsAnnounced,
		IsRead
	};
	constexpr int32 firstBatchSize = 64;
	constexpr int32 batchSize = 8192;
	constexpr int32 leastForThread = 32;
	TArray<FObjectSaveData> batch;
	TArray<EState> states;
	const bool isShared = IsWorkShared();
	for (int32 begin = 0; begin < objects.Num() && !IsError(); begin += batch.Num())
	{
		batch.SetNum(FMath::Min(begin == 0 ? firstBatchSize : batchSize, objects.Num() - begin));
		states.Reset();
		for (FObjectSaveData& data : batch)
		{
			data.NeedsPartitionedWorldFixup = false;
			InnerArchive << data;
			if (IsError())
			{
				break;
			}
			UObject* const object = objects[begin + states.Num()];
			const bool isAlone = isShared && IsReadAlone(object, data);
			states.Add(isAlone ? EState::IsAnnounced : EState::IsToRead);
			if (isAlone)
			{
				Announce(object, data);
			}
		}
		ParallelFor(
			TEXT("ReadObjects"), states.Num(), leastForThread,
			[&](int32 index)
			{
				if (states[index] == EState::IsAnnounced && Read(objects[begin + index], batch[index]))
				{
					states[index] = EState::IsRead;
				}
			},
			GetPassFlags(states.Num()));
		for (int32 index = 0; index < states.Num(); ++index)
		{
			if (states[index] == EState::IsToRead)
			{
				Announce(objects[begin + index], batch[index]);
			}
			if (states[index] != EState::IsRead)
			{
				Apply(objects[begin + index], batch[index]);
			}
		}
	}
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
		ReadObjects(objects);
	}
}
