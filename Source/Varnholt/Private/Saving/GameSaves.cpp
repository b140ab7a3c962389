#include "Saving/GameSaves.h"

#include "Saving/QPSavePlatform.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"

#include <string.h>

static bool IsAmong(const TArray<FGuid>& saves, const FSaveHeader& save)
{
	const FGuid identity = FGameSaves::GetIdentity(save);
	return identity.IsValid() && saves.Contains(identity);
}

FGameSaves::FGameSaves(const TArray<FString>& folders, const FString& sessionName)
	: mSessionName(sessionName), mSaves(FQPSavePlatform::FindSaveGamesSync(folders))
{
	mSaves.RemoveAll([&](const FSaveHeader& save) { return save.SessionName != sessionName; });
	UQPSaveSystem::SortSaves(mSaves, ESaveSortMode::SSM_Time, ESaveSortDirection::SSD_Descending);
}

TArray<FSaveHeader> FGameSaves::GetNewest() const
{
	// Tries only the newest saves. If all are damaged, a person should decide whether to continue from a much older one.
	constexpr int32 numTries = 3;
	TArray<FSaveHeader> newest;
	for (const FSaveHeader& save : mSaves)
	{
		// Leaves out saves of other maps, because the caller loads the map of the newest save.
		if (newest.Num() < numTries && save.MapName == mSaves[0].MapName)
		{
			newest.Add(save);
		}
	}
	return newest;
}

FDateTime FGameSaves::GetNextTime(const FDateTime& now) const
{
	return mSaves.IsEmpty() ? now : FMath::Max(now, mSaves[0].SaveDateTime + FTimespan::FromSeconds(1.0));
}

TArray<FGuid> FGameSaves::FindPresent(const TArray<FGuid>& saves) const
{
	TArray<FGuid> present;
	for (const FSaveHeader& save : mSaves)
	{
		if (IsAmong(saves, save))
		{
			present.AddUnique(GetIdentity(save));
		}
	}
	return present;
}

FGameSaves::FTarget FGameSaves::ChooseTarget(const TArray<FString>& fileNames, const TArray<FGuid>& past) const
{
	FTarget oldest = {fileNames[0], false};
	FDateTime oldestTime = FDateTime::MaxValue();
	for (const FString& fileName : fileNames)
	{
		if (!FQPSavePlatform::SaveExists(fileName))
		{
			return {fileName, false};
		}
		// Unreadable files are replaced first, because their SaveDateTime keeps its default value, the earliest time.
		FSaveHeader save;
		const bool isReadable = UQPSaveSession::ReadFileHeader(fileName, save);
		if (!FQPSavePlatform::IsSaveReadOnly(fileName) && save.SaveDateTime < oldestTime)
		{
			const bool isPast = isReadable && save.SessionName == mSessionName && IsAmong(past, save);
			oldest = {fileName, !isPast};
			oldestTime = save.SaveDateTime;
		}
	}
	return oldest;
}

FGuid FGameSaves::GetIdentity(const FSaveHeader& save)
{
	static_assert(sizeof(FGuid) == sizeof(save.SaveDataHash));
	FGuid identity;
	if (save.HasHash)
	{
		memcpy(&identity, save.SaveDataHash, sizeof(identity));
	}
	return identity;
}
