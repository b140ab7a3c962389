#include "Async/ParallelFor.h"
#include "Common/QPSaveInterface.h"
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
#include "Saving/CompressedArchives64.h"
#include "Saving/MemoryArchives64.h"
#include "Saving/ObjectArchiveProxies.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Saving/WPSaveDataMigrationContext.h"
#include "UObject/ObjectTable.h"
#include "UObject/Package.h"
#include "UObject/ReferenceCollector.h"
#include "VarnholtLog.h"

#include <utility>

static TAutoConsoleVariable<bool> EnableParallelSerialize(TEXT("QP.SaveSession.EnableParallelSerialize"), true,
	TEXT("Whenever save data should be serialized in parallel. That tremendously decreases the saving time but might introduce "
		 "instability."));
static TAutoConsoleVariable<int32> ParallelSerializeChunkSize(TEXT("QP.SaveSession.ParallelSerializeChunkSize"), 200,
	TEXT("When parallel serialization is enabled, this determines the size of a single serialization chunk."));

static TAutoConsoleVariable<int32> UseParallelObjectCollection(TEXT("t.SaveUseParallelObjectCollection"), 1,
	TEXT("Enable / Disable Save Gathering Parallelization\n"), ECVF_Scalability | ECVF_RenderThreadSafe);
/** Maximum number of threads that search for objects at the same time. */
static TAutoConsoleVariable<int32> ThreadCountForObjectCollection(TEXT("t.SaveThreadCountForObjectCollection"), 255,
	TEXT("Enable / Disable Save Gathering Parallelization\n"), ECVF_Scalability | ECVF_RenderThreadSafe);

/** Visits objects that are spread over the memory. Prefetches the next objects to hide most of the latency. */
template <typename ArrayType, typename VisitType>
static void VisitInOrder(const ArrayType& objects, VisitType&& visit)
{
	constexpr int32 distance = 16;
	for (int32 index = 0; index < objects.Num(); ++index)
	{
		if (index + distance < objects.Num())
		{
			const UObject* const far = objects[index + distance];
			UObject* const near = objects[index + distance / 2];
			__builtin_prefetch(far);
			__builtin_prefetch(Cast<IQPSaveInterface>(near));
		}
		visit(objects[index]);
	}
}

static int32 GetGameVersion()
{
	return int32(FEngineVersion::Current().GetChangelist());
}

/** Returns the flags for a ParallelFor that writes pieces of a save. A single piece does not need worker threads. */
static EParallelForFlags GetPassFlags(bool isParallel, int32 numPieces)
{
	return isParallel && numPieces > 1 ? EParallelForFlags::Unbalanced : EParallelForFlags::ForceSingleThread;
}

// Requests to save the world

void UQPSaveSession::SaveGame(const FString& saveName, const FOnSaveGameComplete& onComplete, void* userData, ESaveKind kind)
{
	const bool isClient = GetWorld()->IsNetMode(NM_Client);
	UE_CLOG(isClient, LogSave, Warning, TEXT("Triggering world save on client, not supported, early exit"));
	const FText refusal = isClient ? NSLOCTEXT("SaveSystem", "NotTheHost", "Failed to save game, only its host can do that")
						  : !UQPSaveSystem::IsValidSaveName(saveName)
							  ? NSLOCTEXT("SaveSystem", "InvalidSaveName", "Failed to save game, game has a invalid filename")
						  : mIsSaving
							  ? NSLOCTEXT("SaveSystem", "SaveInProgress", "Another save is being written. Try again in a moment")
							  : FText();
	if (!refusal.IsEmpty())
	{
		onComplete.ExecuteIfBound(false, refusal, userData);
		return;
	}
	mIsSaving = true;
	mOnSaveComplete = onComplete;
	mSaveUserData = userData;
	mPendingKind = kind;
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
	SaveWorld(mPendingSaveName, mPendingKind, true);
}

void UQPSaveSession::CompleteRequest(bool success, const FText& errorMessage)
{
	check(IsInGameThread());
	// Resets mOnSaveComplete before the callback is called, because the callback may request the next save immediately.
	const FOnSaveGameComplete onComplete = MoveTemp(mOnSaveComplete);
	mOnSaveComplete = FOnSaveGameComplete();
	void* const userData = Exchange(mSaveUserData, nullptr);
	const bool isAutosave = mPendingKind == ESaveKind::Autosave;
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
	SaveWorld(saveName, ESaveKind::Manual, false);
}

void UQPSaveSession::BundledSaveWorldImplementation(const FString& saveName)
{
	const auto guard = UQPSaveSystem::UseBundledSavesMeanwhile();
	SaveWorld(saveName, ESaveKind::Manual, false);
}

// Writing a save

void UQPSaveSession::SaveWorld(const FString& wantedName, ESaveKind kind, bool isRequested, const FString& nextSave)
{
	const double startTime = FPlatformTime::Seconds();
	UE_LOG(LogSave, Log, TEXT("SaveWorld"));
	if (!UQPSaveSystem::IsValidSaveName(wantedName))
	{
		static const TCHAR* const message = TEXT("Failed to save game, invalid filename");
		GEngine->AddOnScreenDebugMessage(-1, 5.f, FColor::Red, message);
		UE_LOG(LogSave, Warning, TEXT("%s"), message);
		return;
	}

	UWorld* const world = GetWorld();
	const FSaveHeader header = MakeHeader();
	TArray<FCompressedPiece> bytes = WriteWorld();
	TArray<FString> fileNames;
	for (const FString& saveName :
		kind == ESaveKind::Autosave ? GetAutosaveNames(wantedName, nextSave) : TArray<FString>{wantedName})
	{
		const bool isInCommon = FQPSavePlatform::CheckSaveInCommon(world, saveName);
		fileNames.Add(UQPSaveSystem::CreateAbsolutePath(world, saveName, isInCommon));
	}
	mRestartSaveName = kind == ESaveKind::Restart ? wantedName : FString();
	UE_LOG(LogGame, Log, TEXT("World Serialization (save): %.03f seconds (game thread)"), FPlatformTime::Seconds() - startTime);
	StartBackgroundSave(MoveTemp(fileNames), MoveTemp(bytes), header, kind, isRequested);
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

// Worker threads write the world in pieces. Each piece is compressed while it is still in the processor's cache.

/**
 * Returns the data that `write` writes. PieceType is a byte array or a compressed piece.
 *
 * `write` must not call WritePiece() itself, because the buffer is thread-local.
 */
template <typename PieceType, typename WriteType>
static PieceType WritePiece(WriteType&& write)
{
	const auto writeTo = [&write](FArchive& archive)
	{
		archive.SetCustomVersion(FSaveCustomVersion::GUID, FSaveCustomVersion::LatestVersion, TEXT("SaveVersion"));
		archive.ArIsSaveGame = true;
		write(archive);
	};
	if constexpr (std::is_same_v<PieceType, FCompressedPiece>)
	{
		FCompressedPiece compressed;
		FArchiveSaveCompressedProxy64 archive(compressed.Blocks);
		writeTo(archive);
		archive.Flush();
		compressed.NumBytes = archive.Tell();
		compressed.Seconds = archive.GetSeconds();
		return compressed;
	}
	else
	{
		static thread_local TArray64<uint8> buffer;
		buffer.Reset();
		FMemoryWriter64 archive(buffer);
		writeTo(archive);
		PieceType piece(buffer);
		constexpr int64 mostToKeep = 16 << 20;
		if (buffer.Num() > mostToKeep)
		{
			buffer.Empty();
		}
		return piece;
	}
}

/** Writes table of contents and data of the objects in `rootSet`. The caller has to add the list of destroyed actors. */
template <typename PieceType>
static void WriteObjects(
	const TArray<ULevel*>& levels, const TArray<UObject*>& rootSet, TArray<PieceType>& out_toc, TArray<PieceType>& out_data);

TArray<FCompressedPiece> UQPSaveSession::WriteWorld()
{
	TArray<ULevel*> alwaysLoaded;
	for (ULevel* const level : GetWorld()->GetLevels())
	{
		if (level->IsPersistentLevel() || IsAlwaysLoadedLevel(level))
		{
			alwaysLoaded.Add(level);
		}
		else if (!IsLODLevel(level) && !GetLevelSaveData(level).HasUnappliedState)
		{
			SaveLevelState(level, false);
		}
	}

	const double startTime = FPlatformTime::Seconds();
	UE_LOG(LogSave, Log, TEXT("Saving Level to Blob: Persistent And Runtime"));
	TArray<UObject*> alwaysThere;
	TMap<FString, TArray<FObjectReferenceDisc>> levelToDestroyedActors;
	for (ULevel* const level : alwaysLoaded)
	{
		GenerateRootSet(level, alwaysThere);
		levelToDestroyedActors.Add(level->GetFullName(), GetLevelSaveData(level).DestroyedActors);
	}
	using FPiece = FCompressedPiece;
	TArray<FPiece> toc;
	TArray<FPiece> data;
	WriteObjects(alwaysLoaded, alwaysThere, toc, data);
	toc.Add(WritePiece<FPiece>([&](FArchive& archive) { archive << levelToDestroyedActors; }));
	UE_LOG(LogSave, Log, TEXT("Saving level 'Persistent Level' took %.2f seconds total"), FPlatformTime::Seconds() - startTime);

	// Writes the same bytes as serializing an FWorldSaveData, but in pieces, because the data may have gigabytes.
	TArray<FPiece> world;
	world.Add(WritePiece<FPiece>(
		[&](FArchive& archive)
		{
			FWPSaveDataMigrationContext::SaveValidationData(archive, *GetWorld());
			SerializeLevelRecords(archive, mWorldSaveData.PerLevelDataMap);
		}));
	for (TArray<FPiece>* const blob : {&toc, &data})
	{
		int64 numBytes = 0;
		for (const FPiece& piece : *blob)
		{
			numBytes += piece.NumBytes;
		}
		world.Add(WritePiece<FPiece>([&](FArchive& archive) { archive << numBytes; }));
		world.Append(MoveTemp(*blob));
	}
	world.Add(WritePiece<FPiece>(
		[&](FArchive& archive) { archive << levelToDestroyedActors << mWorldSaveData.UnresolvedWorldSaveData.DestroyedActors; }));
	return world;
}

// Objects that are saved

TArray<AActor*> UQPSaveSession::GatherSaveActors(ULevel* level)
{
	const bool isStreaming = !level->IsPersistentLevel() && !IsAlwaysLoadedLevel(level);
	TArray<AActor*> actors;
	VisitInOrder(level->Actors,
		[&](AActor* actor)
		{
			if (IsValid(actor) && actor->Implements<UQPSaveInterface>() && !(isStreaming && actor->IsA<AQPWorldSettings>()))
			{
				actors.Add(actor);
			}
		});
	return actors;
}

void UQPSaveSession::GenerateRootSet(ULevel* level, TArray<UObject*>& out_rootSet)
{
	if (!Cast<AQPWorldSettings>(level->GetWorldSettings(false)))
	{
		return;
	}
	VisitInOrder(GatherSaveActors(level),
		[&](AActor* actor)
		{
			if (IQPSaveInterface::Execute_ShouldSave(actor))
			{
				out_rootSet.Add(actor);
			}
		});
}

void UQPSaveSession::CollectObjects(const TArray<ULevel*>& levels, const TArray<UClass*>& excludedClasses,
	const TArray<UObject*>& rootSet, TArray<UObject*>& out_objects)
{
	const auto isWanted = [&](const UObject* object)
	{
		return object->Implements<UQPSaveInterface>() && levels.Contains(FObjectReferenceDisc::FindOuterLevel(object)) &&
			   !excludedClasses.ContainsByPredicate([object](const UClass* type) { return object->IsA(type); });
	};

	// Breadth-first search. Worker threads collect references, and their results are merged in a fixed order.
	constexpr int32 smallestBatch = 256;
	const int32 numThreads = FMath::Max(ThreadCountForObjectCollection.GetValueOnGameThread(), 1);
	TBitArray<> visited(false, FObjectTable::Num());
	out_objects = rootSet;
	for (const UObject* const root : rootSet)
	{
		visited[FObjectTable::GetIndex(root)] = true;
	}
	TArray<TArray<UObject*>> batches;
	for (int32 begin = 0, end = out_objects.Num(); begin != end; begin = end, end = out_objects.Num())
	{
		const int32 batchSize = FMath::Max(FMath::DivideAndRoundUp(end - begin, numThreads), smallestBatch);
		batches.SetNum(FMath::DivideAndRoundUp(end - begin, batchSize));
		ParallelFor(
			TEXT("CollectObjects"), batches.Num(), 1,
			[&](int32 batch)
			{
				TArray<UObject*> references;
				batches[batch].Reset();
				const int32 first = begin + batch * batchSize;
				for (int32 index = first; index < FMath::Min(first + batchSize, end); ++index)
				{
					references.Reset();
					FReferenceFinder(references).FindReferences(out_objects[index]);
					for (UObject* const object : references)
					{
						if (IsValid(object) && !std::as_const(visited)[FObjectTable::GetIndex(object)] && isWanted(object))
						{
							batches[batch].Add(object);
						}
					}
				}
			},
			GetPassFlags(UseParallelObjectCollection.GetValueOnGameThread(), batches.Num()));
		for (const TArray<UObject*>& batch : batches)
		{
			VisitInOrder(batch,
				[&](UObject* object)
				{
					const int32 slot = FObjectTable::GetIndex(object);
					if (!visited[slot])
					{
						visited[slot] = true;
						if (IQPSaveInterface::Execute_ShouldSave(object))
						{
							out_objects.Add(object);
						}
					}
				});
		}
	}
}

template <typename PieceType>
static void WriteObjects(
	const TArray<ULevel*>& levels, const TArray<UObject*>& rootSet, TArray<PieceType>& out_toc, TArray<PieceType>& out_data)
{
	double phaseStart = FPlatformTime::Seconds();
	const auto logPhase = [&phaseStart](const TCHAR* name)
	{
		const double now = FPlatformTime::Seconds();
		UE_LOG(LogSave, Log, TEXT("%s Complete: Took %.2f seconds"), name, now - Exchange(phaseStart, now));
	};
	TArray<UObject*> objects;
	UQPSaveSession::CollectObjects(levels, {}, rootSet, objects);
	logPhase(TEXT("CollectObjects"));
	VisitInOrder(objects, [](UObject* object)
		{ IQPSaveInterface::Execute_PreSaveGame(object, FSaveCustomVersion::LatestVersion, GetGameVersion()); });
	logPhase(TEXT("PreSaveGame"));

	const int32 chunkSize = FMath::Max(ParallelSerializeChunkSize.GetValueOnGameThread(), 1);
	const int32 numChunks = FMath::DivideAndRoundUp(objects.Num(), chunkSize);
	out_toc.SetNum(numChunks + 1);
	out_data.SetNum(numChunks + 1);
	int32 count = objects.Num();
	out_toc[0] = WritePiece<PieceType>([&](FArchive& archive) { archive << count; });
	out_data[0] = out_toc[0];
	ParallelFor(
		TEXT("ParallelFor Task"), numChunks, 1,
		[&](int32 chunk)
		{
			const TArrayView<UObject*> part(
				objects.GetData() + chunk * chunkSize, FMath::Min(chunkSize, objects.Num() - chunk * chunkSize));
			out_toc[chunk + 1] = WritePiece<PieceType>(
				[&](FArchive& archive)
				{
					FArchiveObjectTOCProxy toc(archive, nullptr);
					for (UObject*& object : part)
					{
						toc << object;
					}
				});
			out_data[chunk + 1] = WritePiece<PieceType>(
				[&](FArchive& archive)
				{
					FArchiveObjectDataProxy data(archive, nullptr);
					for (UObject*& object : part)
					{
						data << object;
					}
				});
		},
		GetPassFlags(EnableParallelSerialize.GetValueOnGameThread(), numChunks));
	logPhase(TEXT("ObjectSerialize"));

	VisitInOrder(objects, [](UObject* object)
		{ IQPSaveInterface::Execute_PostSaveGame(object, FSaveCustomVersion::LatestVersion, GetGameVersion()); });
	logPhase(TEXT("PostSaveGame"));
}

void UQPSaveSession::SaveLevelState(ULevel* level, bool isSavedOnRemoval)
{
	const double startTime = FPlatformTime::Seconds();
	UE_LOG(LogSave, Log, TEXT("Saving Level to Blob: %s"), *level->GetFullName());
	TArray<UObject*> rootSet;
	GenerateRootSet(level, rootSet);
	using FPiece = TArray64<uint8>;
	TArray<FPiece> toc;
	TArray<FPiece> data;
	WriteObjects({level}, rootSet, toc, data);

	FPerStreamingLevelSaveData& record = GetLevelSaveData(level);
	toc.Add(WritePiece<FPiece>([&](FArchive& archive) { archive << record.DestroyedActors; }));
	const auto join = [](const TArray<FPiece>& pieces, TArray64<uint8>& out_blob)
	{
		out_blob.Empty();
		for (const FPiece& piece : pieces)
		{
			out_blob.Append(piece);
		}
	};
	const double joinTime = FPlatformTime::Seconds();
	join(toc, record.TOCBlob64);
	join(data, record.DataBlob64);
	UE_LOG(LogSave, Log, TEXT("ConcatChunkData Complete: Took %.2f seconds (Chunks: %d)"), FPlatformTime::Seconds() - joinTime,
		data.Num() - 1);
	record.SaveVersion = FSaveCustomVersion::LatestVersion;
	record.HasUnappliedState |= isSavedOnRemoval;
	UE_LOG(LogSave, Log, TEXT("Saving level '%s' took %.2f seconds total"), *level->GetPathName(),
		FPlatformTime::Seconds() - startTime);
}
