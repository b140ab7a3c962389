#include "Async/ParallelFor.h"
#include "Containers/BitArray.h"
#include "Engine/Engine.h"
#include "Engine/Level.h"
#include "Engine/World.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameMode.h"
#include "Framework/QPGameState.h"
#include "Framework/QPWorldSettings.h"
#include "HAL/IConsoleManager.h"
#include "HAL/PlatformTime.h"
#include "Misc/CoreGlobals.h"
#include "Misc/EngineVersion.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/ObjectArchiveProxies.h"
#include "Saving/QPSaveInterface.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "UObject/ObjectTable.h"
#include "UObject/Package.h"
#include "UObject/ReferenceCollector.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<bool> EnableParallelSerialize(TEXT("QP.SaveSession.EnableParallelSerialize"), true,
	TEXT("Whenever save data should be serialized in parallel. That tremendously decreases the saving time but might introduce "
		 "instability."));
static TAutoConsoleVariable<int32> ParallelSerializeChunkSize(TEXT("QP.SaveSession.ParallelSerializeChunkSize"), 200,
	TEXT("When parallel serialization is enabled, this determines the size of a single serialization chunk."));

static int32 GetGameVersion()
{
	return int32(FEngineVersion::Current().GetChangelist());
}

// The request.

void UQPSaveSession::SaveGame(const FString& saveName, const FOnSaveGameComplete& onComplete, void* userData)
{
	const bool isClient = GetWorld()->IsNetMode(NM_Client);
	UE_CLOG(isClient, LogSave, Warning, TEXT("Triggering world save on client, not supported, early exit"));
	if (isClient || mIsSaving || !UQPSaveSystem::IsValidSaveName(saveName))
	{
		onComplete.ExecuteIfBound(
			false, NSLOCTEXT("SaveSystem", "InvalidSaveName", "Failed to save game, game has a invalid filename"), userData);
		return;
	}
	mIsSaving = true;
	mOnSaveComplete = onComplete;
	mSaveUserData = userData;
	mPendingSaveName = saveName;
	mPendingSaveWorldHandle = FWorldDelegates::OnWorldPostActorTick.AddUObject(this, &ThisClass::SaveWorldEndOfFrame);
}

void UQPSaveSession::SaveWorldEndOfFrame(UWorld* world, ELevelTick, float)
{
	if (world != GetWorld())
	{
		return;
	}
	FWorldDelegates::OnWorldPostActorTick.Remove(mPendingSaveWorldHandle);
	mPendingSaveWorldHandle.Reset();
	SaveWorld(mPendingSaveName, true);
}

void UQPSaveSession::CompleteRequest(bool success, const FText& errorMessage)
{
	check(IsInGameThread());
	// Whoever is told may ask for the next save at once.
	const FOnSaveGameComplete onComplete = MoveTemp(mOnSaveComplete);
	mOnSaveComplete = FOnSaveGameComplete();
	void* const userData = Exchange(mSaveUserData, nullptr);
	const bool isAutosave = Exchange(mIsAutosave, false);
	mPendingSaveName.Empty();
	mIsSaving = false;
	AQPGameState* const gameState = GetWorld() ? GetWorld()->GetGameState<AQPGameState>() : nullptr;
	if (success && isAutosave && gameState)
	{
		gameState->BroadcastAutoSaveFinishedNotification();
	}
	onComplete.ExecuteIfBound(success, errorMessage, userData);
}

void UQPSaveSession::SaveWorldImplementation(const FString& saveName)
{
	SaveWorld(saveName, false);
}

void UQPSaveSession::BundledSaveWorldImplementation(const FString& saveName)
{
	UQPSaveSystem::SetUseBundledSaves(true);
	SaveWorld(saveName, false);
	UQPSaveSystem::SetUseBundledSaves(false);
}

// The world.

void UQPSaveSession::SaveWorld(const FString& saveName, bool isRequested)
{
	const double startTime = FPlatformTime::Seconds();
	UE_LOG(LogSave, Log, TEXT("SaveWorld"));
	if (!UQPSaveSystem::IsValidSaveName(saveName))
	{
		static const TCHAR* const message = TEXT("Failed to save game, invalid filename");
		GEngine->AddOnScreenDebugMessage(-1, 5.f, FColor::Red, message);
		UE_LOG(LogSave, Warning, TEXT("%s"), message);
		return;
	}

	UWorld* const world = GetWorld();
	FBufferArchive64 archive;
	archive.SetCustomVersion(FSaveCustomVersion::GUID, FSaveCustomVersion::LatestVersion, TEXT("SaveVersion"));
	archive.ArIsSaveGame = true;
	const FSaveHeader header = MakeHeader();
	WriteWorld(archive);

	const bool isInCommon = FQPSavePlatform::CheckSaveInCommon(world, saveName);
	const FString fileName = UQPSaveSystem::CreateAbsolutePath(world, saveName, isInCommon);
	UE_LOG(LogGame, Log, TEXT("World Serialization (save): %.03f seconds (game thread)"), FPlatformTime::Seconds() - startTime);
	StartBackgroundSave(fileName, MoveTemp(static_cast<TArray64<uint8>&>(archive)), header, isRequested);
}

FSaveHeader UQPSaveSession::MakeHeader() const
{
	constexpr int32 editorObjectVersion = 40;
	const UWorld* const world = GetWorld();
	const AQPGameMode* const gameMode = world->GetAuthGameMode<AQPGameMode>();
	checkf(gameMode, TEXT("gameMode"));
	const AQPGameState* const gameState = world->GetGameState<AQPGameState>();
	checkf(gameState, TEXT("gameState"));
	const UQPGameInstance* const game = world->GetGameInstance<UQPGameInstance>();
	const bool isModded = mSaveHeader.IsModdedSave || (game && game->IsModLoaderLoaded());
	return FSaveHeader(FSaveCustomVersion::LatestVersion, GetGameVersion(),
		UQPSaveSystem::SanitizeMapName(world->GetPackage()->GetName()), gameMode->GetCurrentOptions(),
		gameMode->GetSaveSessionName(), gameState->GetTotalPlayDuration(), FDateTime::UtcNow(), editorObjectVersion, mModMetadata,
		isModded, mSaveHeader.SaveIdentifier, world->IsPartitionedWorld(), gameState->IsCreativeModeEnabled());
}

void UQPSaveSession::WriteWorld(FArchive& archive)
{
	UWorld* const world = GetWorld();
	for (ULevel* const level : world->GetLevels())
	{
		if (!level->IsPersistentLevel() && !IsLODLevel(level) && !IsAlwaysLoadedLevel(level) &&
			!GetLevelSaveData(level).HasUnappliedState)
		{
			SaveLevelState(level, false);
		}
	}
	SaveLevelState(nullptr, true);

	FWPSaveDataMigrationContext::SaveValidationData(archive, *world);
	archive << mWorldSaveData;
	// Levels keep theirs: they may be gone by the next save.
	mWorldSaveData.PersistentAndRuntimeData = FPersistentAndRuntimeSaveData();
}

// One record.

TArray<AActor*> UQPSaveSession::GatherSaveActors(ULevel* level)
{
	const bool isStreaming = !level->IsPersistentLevel() && !IsAlwaysLoadedLevel(level);
	TArray<AActor*> actors;
	for (AActor* const actor : level->Actors)
	{
		if (IsValid(actor) && actor->Implements<UQPSaveInterface>() && !(isStreaming && actor->IsA<AQPWorldSettings>()))
		{
			actors.Add(actor);
		}
	}
	return actors;
}

void UQPSaveSession::GenerateRootSet(ULevel* level, TArray<UObject*>& out_rootSet)
{
	if (!Cast<AQPWorldSettings>(level->GetWorldSettings(false)))
	{
		return;
	}
	for (AActor* const actor : GatherSaveActors(level))
	{
		if (IQPSaveInterface::Execute_ShouldSave(actor))
		{
			out_rootSet.Add(actor);
		}
	}
}

void UQPSaveSession::CollectObjects(UWorld* world, ULevel* level, const TArray<UObject*>& rootSet, TArray<UObject*>& out_objects)
{
	const auto isWanted = [level](const UObject* object)
	{
		const ULevel* const ownLevel = FObjectReferenceDisc::FindOuterLevel(object);
		return ownLevel && (level ? ownLevel == level : ownLevel->IsPersistentLevel() || IsAlwaysLoadedLevel(ownLevel)) &&
			   IQPSaveInterface::Execute_ShouldSave(const_cast<UObject*>(object));
	};

	TBitArray<> visited(false, FObjectTable::Num());
	out_objects = rootSet;
	for (const UObject* const root : rootSet)
	{
		visited[FObjectTable::GetIndex(root)] = true;
	}
	TArray<UObject*> references;
	for (int32 index = 0; index < out_objects.Num(); ++index)
	{
		references.Reset();
		FReferenceFinder(references).FindReferences(out_objects[index]);
		for (UObject* const object : references)
		{
			const int32 slot = FObjectTable::GetIndex(object);
			if (IsValid(object) && !visited[slot])
			{
				visited[slot] = true;
				if (object->Implements<UQPSaveInterface>() && isWanted(object))
				{
					out_objects.Add(object);
				}
			}
		}
	}
}

namespace
{
	/** A piece of the two blobs. They keep their memory from one save to the next. */
	struct FChunk
	{
		TArray64<uint8> TOC;
		TArray64<uint8> Data;
	};

	/** Tells how long each phase took. */
	class FPhaseTimer
	{
	public:
		double Next()
		{
			const double now = FPlatformTime::Seconds();
			return now - Exchange(mStart, now);
		}

	private:
		double mStart = FPlatformTime::Seconds();
	};

	void SetUpWriter(FArchive& archive)
	{
		archive.SetCustomVersion(FSaveCustomVersion::GUID, FSaveCustomVersion::LatestVersion, TEXT("SaveVersion"));
		archive.ArIsSaveGame = true;
	}

	void WriteChunk(FChunk& chunk, UObject** begin, UObject** end)
	{
		chunk.TOC.Reset();
		chunk.Data.Reset();
		FMemoryWriter64 tocWriter(chunk.TOC);
		FMemoryWriter64 dataWriter(chunk.Data);
		SetUpWriter(tocWriter);
		SetUpWriter(dataWriter);
		FArchiveObjectTOCProxy toc(tocWriter, nullptr);
		FArchiveObjectDataProxy data(dataWriter, nullptr);
		for (UObject** object = begin; object != end; ++object)
		{
			toc << *object;
			data << *object;
		}
	}

	/** The number of objects, then the chunks: the same bytes as from one piece. */
	void JoinChunks(
		const TArray<FChunk>& chunks, int32 numChunks, TArray64<uint8> FChunk::*part, int32 numObjects, TArray64<uint8>& out_blob)
	{
		int64 size = sizeof(numObjects);
		for (int32 index = 0; index < numChunks; ++index)
		{
			size += (chunks[index].*part).Num();
		}
		out_blob.Empty(size);
		out_blob.Append(reinterpret_cast<const uint8*>(&numObjects), sizeof(numObjects));
		for (int32 index = 0; index < numChunks; ++index)
		{
			out_blob.Append(chunks[index].*part);
		}
	}
}

void UQPSaveSession::SaveLevelState(ULevel* level, bool isSavedOnRemoval)
{
	const double startTime = FPlatformTime::Seconds();
	UE_LOG(LogSave, Log, TEXT("Saving Level to Blob: %s"), level ? *level->GetFullName() : TEXT("Persistent And Runtime"));
	UWorld* const world = GetWorld();
	TArray<UObject*> rootSet;
	FPerStreamingLevelSaveData* const record = level ? &GetLevelSaveData(level) : nullptr;
	FPersistentAndRuntimeSaveData& persistentData = mWorldSaveData.PersistentAndRuntimeData;
	if (level)
	{
		record->SaveVersion = FSaveCustomVersion::LatestVersion;
		record->HasUnappliedState |= isSavedOnRemoval;
		GenerateRootSet(level, rootSet);
	}
	else
	{
		persistentData.LevelToDestroyedActors.Reset();
		for (ULevel* const always : world->GetLevels())
		{
			if (always->IsPersistentLevel() || IsAlwaysLoadedLevel(always))
			{
				GenerateRootSet(always, rootSet);
				persistentData.LevelToDestroyedActors.Add(always->GetFullName(), GetLevelSaveData(always).DestroyedActors);
			}
		}
	}

	FPhaseTimer timer;
	TArray<UObject*> objects;
	CollectObjects(world, level, rootSet, objects);
	UE_LOG(LogSave, Log, TEXT("CollectObjects Complete: Took %.2f seconds"), timer.Next());
	for (UObject* const object : objects)
	{
		IQPSaveInterface::Execute_PreSaveGame(object, FSaveCustomVersion::LatestVersion, GetGameVersion());
	}
	UE_LOG(LogSave, Log, TEXT("PreSaveGame Complete: Took %.2f seconds"), timer.Next());

	static TArray<FChunk> chunks;
	const int32 chunkSize = FMath::Max(ParallelSerializeChunkSize.GetValueOnGameThread(), 1);
	const int32 numChunks = FMath::DivideAndRoundUp(objects.Num(), chunkSize);
	chunks.SetNum(FMath::Max(chunks.Num(), numChunks));
	ParallelFor(
		TEXT("ParallelFor Task"), numChunks, 1,
		[&](int32 index)
		{
			UObject** const begin = objects.GetData() + index * chunkSize;
			WriteChunk(chunks[index], begin, begin + FMath::Min(chunkSize, objects.Num() - index * chunkSize));
		},
		EnableParallelSerialize.GetValueOnGameThread() ? EParallelForFlags::Unbalanced : EParallelForFlags::ForceSingleThread);
	UE_LOG(LogSave, Log, TEXT("ObjectSerialize Complete: Took %.2f seconds"), timer.Next());

	TArray64<uint8>& tocBlob = record ? record->TOCBlob64 : persistentData.TOCBlob64;
	TArray64<uint8>& dataBlob = record ? record->DataBlob64 : persistentData.DataBlob64;
	JoinChunks(chunks, numChunks, &FChunk::TOC, objects.Num(), tocBlob);
	JoinChunks(chunks, numChunks, &FChunk::Data, objects.Num(), dataBlob);
	FMemoryWriter64 tocWriter(tocBlob, false, true);
	if (record)
	{
		tocWriter << record->DestroyedActors;
	}
	else
	{
		tocWriter << persistentData.LevelToDestroyedActors;
	}
	UE_LOG(LogSave, Log, TEXT("ConcatChunkData Complete: Took %.2f seconds (Chunks: %d)"), timer.Next(), numChunks);

	for (UObject* const object : objects)
	{
		IQPSaveInterface::Execute_PostSaveGame(object, FSaveCustomVersion::LatestVersion, GetGameVersion());
	}
	UE_LOG(LogSave, Log, TEXT("PostSaveGame Complete: Took %.2f seconds"), timer.Next());
	UE_LOG(LogSave, Log, TEXT("Saving level '%s' took %.2f seconds total"),
		level ? *level->GetPathName() : TEXT("Persistent Level"), FPlatformTime::Seconds() - startTime);
}
