#include "Saving/QPSaveSystem.h"
#include "VarnholtLog.h"

// Lists of saves, and what menus do with them. Nobody shows any yet: each call says in the log that it does nothing.

static void Refuse(const TCHAR* what)
{
	UE_LOG(LogSave, Error, TEXT("%s cannot be done yet"), what);
}

TDelegate<ESaveModCheckResult(const FSaveHeader& save, FText& out_message)> UQPSaveSystem::CheckModdedSaveCompatibilityDelegate;

void UQPSaveSystem::GroupSavesPerSession(const TArray<FSaveHeader>&, TArray<FSessionSaveStruct>&)
{
	Refuse(TEXT("Grouping saves"));
}

void UQPSaveSystem::SortSaves(TArray<FSaveHeader>&, ESaveSortMode, ESaveSortDirection)
{
	Refuse(TEXT("Sorting saves"));
}

void UQPSaveSystem::SortSessions(TArray<FSessionSaveStruct>&, ESaveSortMode, ESaveSortDirection)
{
	Refuse(TEXT("Sorting sessions"));
}

ESaveExists UQPSaveSystem::GetCachedSaveExists(const TArray<FSaveHeader>&, const FString&, const FString&, FString&)
{
	Refuse(TEXT("Looking for a save in a list"));
	return ESaveExists::SE_DoesntExist;
}

ESaveExists UQPSaveSystem::GetCachedSaveExistsInSessions(const TArray<FSessionSaveStruct>&, const FString&, int32)
{
	Refuse(TEXT("Looking for a save in sessions"));
	return ESaveExists::SE_DoesntExist;
}

ESaveState UQPSaveSystem::GetSaveState(const FSaveHeader&)
{
	Refuse(TEXT("Judging a save"));
	return ESaveState::SS_Unsupported;
}

ESaveModCheckResult UQPSaveSystem::CheckModdedSaveCompatibility(const FSaveHeader&, FText&)
{
	Refuse(TEXT("Judging the mods of a save"));
	return ESaveModCheckResult::MCR_Unknown;
}

void UQPSaveSystem::EnumerateSessions(const FOnSaveManagerEnumerateSessionsComplete& CompleteDelegate)
{
	Refuse(TEXT("Listing sessions"));
	CompleteDelegate.ExecuteIfBound(false, {}, INDEX_NONE);
}

void UQPSaveSystem::DeleteSaveSession(
	const FSessionSaveStruct&, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate)
{
	Refuse(TEXT("Deleting a session"));
	CompleteDelegate.ExecuteIfBound(false);
}

void UQPSaveSystem::DeleteSaveFile(const FSaveHeader&, const FOnSaveMgrInterfaceDeleteSaveGameComplete& CompleteDelegate)
{
	Refuse(TEXT("Deleting a save"));
	CompleteDelegate.ExecuteIfBound(false);
}

USessionMigrationSequence* UQPSaveSystem::CreateNewGame(
	const FString&, const FSoftObjectPath&, const FCreateNewGameParameters&, APlayerController*)
{
	Refuse(TEXT("Creating a game from a menu"));
	return nullptr;
}

USessionMigrationSequence* UQPSaveSystem::LoadSaveFile(const FSaveHeader&, const FLoadSaveFileParameters&, APlayerController*)
{
	Refuse(TEXT("Loading a save from a menu"));
	return nullptr;
}

bool UQPSaveSystem::SupportsOnlineSettings() const
{
	Refuse(TEXT("Asking for online settings"));
	return false;
}
