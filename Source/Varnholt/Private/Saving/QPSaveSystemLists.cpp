#include "Algo/Reverse.h"
#include "Engine/Engine.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Misc/EngineVersion.h"
#include "Misc/Paths.h"
#include "Misc/Suggestion.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/MemoryReader.h"

// Lists of saves, and information about them for menus

// Creating lists

TArray<FSaveHeader> UQPSaveSystem::NativeEnumerateSaveGamesSync() const
{
	TArray<FString> directories;
	GetSourceSaveDirectoriesPaths(GetWorld(), directories);
	return FQPSavePlatform::FindSaveGamesSync(directories);
}

void UQPSaveSystem::NativeEnumerateSaveGamesAsync()
{
	NativeEnumerateSaveGamesAsync([](const TArray<FSaveHeader>&) {});
}

void UQPSaveSystem::NativeEnumerateSaveGamesAsync(TFunction<void(const TArray<FSaveHeader>& saves)> onComplete)
{
	// Each search has its own delegate. With a shared one, `onComplete` could receive the result of a search that started earlier.
	const TSharedRef<FOnEnumerateSaveGamesComplete> listing = MakeShared<FOnEnumerateSaveGamesComplete>();
	mListings.Add(listing);
	listing->AddWeakLambda(this,
		[this, listing = &listing.Get(), onComplete = MoveTemp(onComplete)](bool success, const TArray<FSaveHeader>& saves)
		{
			mListings.RemoveAll(
				[listing](const TSharedPtr<FOnEnumerateSaveGamesComplete>& other) { return other.Get() == listing; });
			onComplete(saves);
			mOnEnumerateSaveGamesComplete->Broadcast(success, saves);
		});
	TArray<FString> directories;
	GetSourceSaveDirectoriesPaths(GetWorld(), directories);
	FQPSavePlatform::FindSaveGames(directories, listing);
}

void UQPSaveSystem::GatherUsedSaveIdsAsync()
{
	mUsedSessionNames.Reset();
	NativeEnumerateSaveGamesAsync(
		[this](const TArray<FSaveHeader>& saves)
		{
			mLatestSaveVersion = 0;
			for (const FSaveHeader& save : saves)
			{
				mUsedSessionNames.Add(save.SessionName);
				mLatestSaveVersion = FMath::Max(mLatestSaveVersion, save.SaveVersion);
			}
		});
}

void UQPSaveSystem::NativeEnumerateSessionsAsync(const FOnEnumerateSessionsComplete& onComplete)
{
	NativeEnumerateSaveGamesAsync(
		[this, onComplete](const TArray<FSaveHeader>& saves)
		{
			TArray<FSessionSaveStruct> sessions;
			GroupSavesPerSession(saves, sessions);
			SortSessions(sessions, ESaveSortMode::SSM_Time, ESaveSortDirection::SSD_Descending);
			const UWorld* const world = GetWorld();
			const AQPGameState* const gameState = world ? world->GetGameState<AQPGameState>() : nullptr;
			const int32 currentSession = gameState ? sessions.IndexOfByPredicate([gameState](const FSessionSaveStruct& session)
														 { return session.SessionName == gameState->GetSessionName(); })
												   : INDEX_NONE;
			onComplete.ExecuteIfBound(true, sessions, currentSession);
		});
}

void UQPSaveSystem::EnumerateSessions(const FOnSaveManagerEnumerateSessionsComplete& CompleteDelegate)
{
	NativeEnumerateSessionsAsync(FOnEnumerateSessionsComplete::CreateLambda(
		[CompleteDelegate](bool success, const TArray<FSessionSaveStruct>& sessions, int32 currentSession)
		{ CompleteDelegate.ExecuteIfBound(success, sessions, currentSession); }));
}

// Sorting saves

void UQPSaveSystem::GroupSavesPerSession(const TArray<FSaveHeader>& saves, TArray<FSessionSaveStruct>& out_sessions)
{
	for (const FSaveHeader& save : saves)
	{
		FSessionSaveStruct* session = out_sessions.FindByPredicate(
			[&save](const FSessionSaveStruct& candidate) { return candidate.SessionName == save.SessionName; });
		if (!session)
		{
			session = &out_sessions.Add_GetRef(FSessionSaveStruct(save.SessionName));
		}
		session->SaveHeaders.Add(save);
	}
}

static bool IsBefore(const FSaveHeader& save, const FSaveHeader& other, ESaveSortMode mode)
{
	checkf(mode == ESaveSortMode::SSM_Name || mode == ESaveSortMode::SSM_Time, TEXT("Unknow sort mode provided"));
	return mode == ESaveSortMode::SSM_Name ? other.SaveName < save.SaveName : save.SaveDateTime > other.SaveDateTime;
}

void UQPSaveSystem::SortSaves(TArray<FSaveHeader>& saves, ESaveSortMode mode, ESaveSortDirection direction)
{
	saves.Sort([mode](const FSaveHeader& save, const FSaveHeader& other) { return IsBefore(save, other, mode); });
	if (direction == ESaveSortDirection::SSD_Ascending)
	{
		Algo::Reverse(saves);
	}
}

void UQPSaveSystem::SortSessions(TArray<FSessionSaveStruct>& sessions, ESaveSortMode mode, ESaveSortDirection direction)
{
	for (FSessionSaveStruct& session : sessions)
	{
		SortSaves(session.SaveHeaders, mode, direction);
	}
	// Scripts may pass sessions without saves. They are sorted to the end.
	sessions.Sort(
		[mode](const FSessionSaveStruct& session, const FSessionSaveStruct& other)
		{
			return !session.SaveHeaders.IsEmpty() &&
				   (other.SaveHeaders.IsEmpty() || IsBefore(session.SaveHeaders[0], other.SaveHeaders[0], mode));
		});
	if (direction == ESaveSortDirection::SSD_Ascending)
	{
		Algo::Reverse(sessions);
	}
}

// Searching in lists of saves

ESaveExists UQPSaveSystem::GetCachedSaveExists(
	const TArray<FSaveHeader>& saves, const FString& saveName, const FString& sessionName, FString& out_sessionName)
{
	const FSaveHeader* const found =
		saves.FindByPredicate([&saveName](const FSaveHeader& save) { return save.SaveName == saveName; });
	if (!found)
	{
		return ESaveExists::SE_DoesntExist;
	}
	out_sessionName = found->SessionName;
	return found->SessionName == sessionName ? ESaveExists::SE_ExistsInSameSession : ESaveExists::SE_ExistsInOtherSession;
}

ESaveExists UQPSaveSystem::GetCachedSaveExistsInSessions(
	const TArray<FSessionSaveStruct>& sessions, const FString& saveName, int32 sessionIndex)
{
	const int32 found = sessions.IndexOfByPredicate(
		[&saveName](const FSessionSaveStruct& session) {
			return session.SaveHeaders.ContainsByPredicate(
				[&saveName](const FSaveHeader& save) { return save.SaveName == saveName; });
		});
	return found == INDEX_NONE     ? ESaveExists::SE_DoesntExist
		   : found == sessionIndex ? ESaveExists::SE_ExistsInSameSession
								   : ESaveExists::SE_ExistsInOtherSession;
}

ESaveState UQPSaveSystem::GetSaveState(const FSaveHeader& save)
{
	/** First build with a stable save format. Saves from earlier builds are reported as SS_Volatile. */
	constexpr int32 firstStableBuild = 111022;
	const int32 build = int32(FEngineVersion::Current().GetChangelist());
	if (save.SaveVersion < FSaveHeader::OldestUsableSave)
	{
		return ESaveState::SS_Unsupported;
	}
	if (save.BuildVersion < firstStableBuild && build >= firstStableBuild)
	{
		return ESaveState::SS_Volatile;
	}
	return save.BuildVersion <= build || build == 0 ? ESaveState::SS_Supported : ESaveState::SS_Newer;
}

// Information about a single save

bool UQPSaveSystem::LoadSaveGameHeaderSync(const FString& saveName, FSaveHeader& out_header, bool isInCommon) const
{
	FString path;
	return GetAbsolutePathForSaveGame(GetWorld(), saveName, path, isInCommon) &&
		   FQPSavePlatform::ReadSaveGameHeader(FPaths::GetPath(path) + TEXT("/"), FPaths::GetBaseFilename(path), out_header);
}

bool UQPSaveSystem::ParseSaveGameHeader(const FString& saveName, const TArray<uint8>& bytes, FSaveHeader& out_header)
{
	FMemoryReader reader(bytes, true);
	FSaveHeader header;
	if (!UQPSaveSession::SerializeHeader(reader, header))
	{
		return false;
	}
	header.SaveName = saveName;
	header.SaveLocationInfo = ESaveLocationInfo::SLI_Default;
	out_header = MoveTemp(header);
	return true;
}

// Reasons why a save cannot be loaded

FString UQPSaveSystem::ExplainMissingSave(const FString& saveName) const
{
	TArray<FString> directories;
	GetSourceSaveDirectoriesPaths(GetWorld(), directories);
	TArray<FString> names;
	for (const FSaveHeader& save : NativeEnumerateSaveGamesSync())
	{
		names.Add(save.SaveName);
	}
	return FString::Printf(TEXT("There is no save '%s' in %s%s"), *saveName, *FString::Join(directories, TEXT(" or ")),
		*SuggestName(saveName, names));
}

FString UQPSaveSystem::ExplainOtherMap(const FSaveHeader& save, const FString& mapName, bool isNewest)
{
	FString savedMap = save.MapName;
	FindNewMapName(save.MapName, savedMap);
	FString package = savedMap;
	// If the saved map no longer exists, it was probably renamed to `mapName`. The save is then accepted.
	const bool isOther = !mapName.IsEmpty() && SanitizeMapName(savedMap) != SanitizeMapName(mapName) && !savedMap.IsEmpty() &&
						 GEngine->MakeSureMapNameIsValid(package);
	return isOther ? FString::Printf(TEXT("The save '%s' belongs to the map %s, not to %s. Start with \"%s?%s=%s\""),
						 *save.SaveName, *savedMap, *SanitizeMapName(mapName), *savedMap,
						 isNewest ? TEXT("continue") : TEXT("loadgame"), isNewest ? *save.SessionName : *save.SaveName)
				   : FString();
}

FString UQPSaveSystem::ExplainWhyNotToLoad(const FString& saveName, const FString& mapName, bool isInCommon, bool isNewest) const
{
	UQPSaveSession::WaitForFiles();
	FString path;
	FSaveHeader save;
	if (!GetAbsolutePathForSaveGame(GetWorld(), saveName, path, isInCommon))
	{
		return ExplainMissingSave(saveName);
	}
	if (!UQPSaveSession::IsFileSound(path) || !LoadSaveGameHeaderSync(saveName, save, isInCommon))
	{
		return FQPSavePlatform::ExplainFailedLoad(path);
	}
	if (!UQPSaveSession::IsGameFree(save.SessionName))
	{
		return FString::Printf(TEXT("The game '%s' is already played by another program"), *save.SessionName);
	}
	return ExplainOtherMap(save, mapName, isNewest);
}
