#include "Saving/ObjectArchiveProxies.h"

#include "Async/AsyncWork.h"
#include "Async/ParallelFor.h"
#include "Buildables/QPBuildable.h"
#include "Common/QPSaveInterface.h"
#include "Components/ActorComponent.h"
#include "Containers/BitArray.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameState.h"
#include "GameFramework/WorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "Kismet/GameplayStatics.h"
#include "Misc/EngineVersion.h"
#include "Saving/ObjectArchivesFName.h"
#include "Saving/QPSaveSession.h"
#include "UObject/ObjectTable.h"
#include "VarnholtLog.h"

FArchive& WithPackageVersion(FArchive& archive)
{
	if (archive.CustomVer(FSaveCustomVersion::GUID) < FirstSaveWithPackageVersion)
	{
		archive.SetUEVer(OldSavePackageVersion);
	}
	return archive;
}

// Table of contents of a save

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
	// Static, so that their memory is reused for the next object.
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
	// Missing objects are not reported, because they will be created.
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

/** Returns true if loading may use worker threads. */
static bool IsWorkShared()
{
	static IConsoleVariable* const variable =
		IConsoleManager::Get().FindConsoleVariable(TEXT("QP.SaveSession.EnableParallelSerialize"));
	return variable->GetBool();
}

/** Returns the flags for reading in parallel. A small world is read faster without worker threads. */
static EParallelForFlags GetPassFlags(int32 count)
{
	constexpr int32 few = 64;
	return count > few ? EParallelForFlags::None : EParallelForFlags::ForceSingleThread;
}

namespace
{
	/**
	 * Reads an array from a save in batches. A worker thread reads the next batch while the game thread uses one.
	 *
	 * Other code must not use the archive until Next() returns an empty view, or the reader is destroyed.
	 */
	template <typename EntryType>
	class TEntryReader
	{
	public:
		TEntryReader(FArchive& archive, int32 count, bool isShared)
			: Batches{FAsyncTask<FBatch>(archive), FAsyncTask<FBatch>(archive)}, NumLeft(count), IsShared(isShared)
		{
			ReadNext(FirstBatchSize);
		}
		~TEntryReader()
		{
			for (FAsyncTask<FBatch>& batch : Batches)
			{
				batch.Cancel();
				batch.EnsureCompletion();
			}
		}

		/** Returns the next entries, valid until the next call. Empty after the last entry, or if the archive is damaged. */
		TArrayView<EntryType> Next()
		{
			FAsyncTask<FBatch>& ready = Batches[Current];
			ready.EnsureCompletion();
			FBatch& batch = ready.GetTask();
			Current = 1 - Current;
			ReadNext(batch.Archive.IsError() ? 0 : BatchSize);
			return TArrayView<EntryType>(batch.Entries.GetData(), batch.NumRead);
		}

	private:
		/** Small, because the calling thread reads the first batch itself. */
		static constexpr int32 FirstBatchSize = 64;
		static constexpr int32 BatchSize = 2048;

		struct FBatch : FNonAbandonableTask
		{
			FBatch(FArchive& archive) : Archive(archive) {}
			void DoWork()
			{
				for (NumRead = 0; NumRead < NumWanted; ++NumRead)
				{
					Archive << Entries[NumRead];
					if (Archive.IsError())
					{
						break;
					}
				}
			}

			FArchive& Archive;
			/** Not emptied between batches, so that the memory of the entries is reused. */
			TArray<EntryType> Entries;
			int32 NumWanted = 0;
			int32 NumRead = 0;
		};

		void ReadNext(int32 most)
		{
			FBatch& batch = Batches[Current].GetTask();
			batch.NumWanted = FMath::Min(most, NumLeft);
			batch.NumRead = 0;
			batch.Entries.SetNum(FMath::Max(batch.Entries.Num(), batch.NumWanted));
			NumLeft -= batch.NumWanted;
			if (IsShared && batch.NumWanted > FirstBatchSize)
			{
				Batches[Current].StartBackgroundTask();
			}
			else
			{
				batch.DoWork();
			}
		}

		FAsyncTask<FBatch> Batches[2];
		/** Index of the batch that the next call of Next() returns. */
		int32 Current = 0;
		int32 NumLeft;
		const bool IsShared;
	};
}

TArray<UObject*> FArchiveObjectTOCProxy::ReadObjects()
{
	// Most components of a save exist already, because they were created together with their actors. Worker threads search for them.
	constexpr int32 leastForThread = 64;
	const int32 count = int32(SerializeCount(0, false, sizeof(int32), sizeof(UObject*)));
	const bool isShared = IsWorkShared();
	TArray<UObject*> objects;
	TArray<UObject*> parts;
	TEntryReader<FAnySaveHeader> reader(InnerArchive, count, isShared);
	for (TArrayView<FAnySaveHeader> headers = reader.Next(); !headers.IsEmpty(); headers = reader.Next())
	{
		parts.Reset();
		parts.SetNumZeroed(headers.Num());
		ParallelFor(
			TEXT("FindParts"), headers.Num(), leastForThread,
			[&](int32 index)
			{
				const FObjectSaveHeader* const part = headers[index].TryGet<FObjectSaveHeader>();
				parts[index] = part && isShared ? part->Reference.FindInMemory(mWorld) : nullptr;
			},
			GetPassFlags(headers.Num()));
		for (int32 index = 0; index < headers.Num(); ++index)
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
			actor->SetActorTransform(actorHeader->GetTransform(), false, nullptr, ETeleportType::TeleportPhysics);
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
	// These actors exist already. Others would create the subsystems of the world again.
	const bool isSingleton =
		type->IsChildOf<AGameModeBase>() || type->IsChildOf<AGameStateBase>() || type->IsChildOf<AWorldSettings>();
	if (!type->IsChildOf<AActor>() || type->HasAnyClassFlags(CLASS_Abstract) || isSingleton || (outer && !outer->IsA<ULevel>()))
	{
		UE_LOG(LogSave, Warning, TEXT("Got actor [%s] of class [%s] that cannot be spawned, discarding"),
			*header.Reference.ToString(), *header.ClassName);
		return nullptr;
	}
	header.RepairTransform();
	const FTransform transform = header.GetTransform();
	FActorSpawnParameters parameters;
	parameters.Name = FName(*name);
	// If another object has the saved name by now, the actor gets a new name.
	parameters.NameMode = FActorSpawnParameters::ESpawnActorNameMode::Requested;
	parameters.OverrideLevel = static_cast<ULevel*>(outer);
	parameters.SpawnCollisionHandlingOverride = ESpawnActorCollisionHandlingMethod::AlwaysSpawn;
	parameters.TransformScaleMethod = ESpawnActorScaleMethod::OverrideRootScale;
	// If the world has begun play, the actor begins play after its data was read.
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

// Saved members of objects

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
	// Moved to a local variable, because reading one object may load others, which overwrites the static variable `data`.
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

/** Returns true if a worker thread can load the data without affecting other objects. */
static bool IsReadAlone(const UObject* object, const FObjectSaveData& data)
{
	const UActorComponent* const component = Cast<UActorComponent>(object);
	const AQPBuildable* const building = Cast<AQPBuildable>(component ? component->GetOwner() : object);
	return building && !building->HasActorBegunPlay() && !data.NeedsPartitionedWorldFixup;
}

void FArchiveObjectDataProxy::ReadObjects(const TArray<UObject*>& objects)
{
	// Worker threads read the objects for which IsReadAlone returns true. Then the game thread reads all that remain.
	enum class EState : uint8
	{
		IsToRead,
		IsAnnounced,
		IsRead
	};
	constexpr int32 leastForThread = 32;
	TArray<EState> states;
	// Only worker threads that read different objects can do so at the same time. A save might contain an object twice.
	TBitArray<> seen(false, FObjectTable::Num());
	const bool isShared = IsWorkShared();
	TEntryReader<FObjectSaveData> reader(InnerArchive, objects.Num(), isShared);
	int32 begin = 0;
	for (TArrayView<FObjectSaveData> batch = reader.Next(); !batch.IsEmpty(); begin += batch.Num(), batch = reader.Next())
	{
		states.Reset();
		for (const FObjectSaveData& data : batch)
		{
			UObject* const object = objects[begin + states.Num()];
			const bool isAlone = isShared && IsReadAlone(object, data) && !seen[FObjectTable::GetIndex(object)];
			states.Add(isAlone ? EState::IsAnnounced : EState::IsToRead);
			if (isAlone)
			{
				seen[FObjectTable::GetIndex(object)] = true;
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
