#pragma once

#include "Containers/Array.h"
#include "Misc/Guid.h"
#include "Saving/SaveHeader.h"

/**
 * All saves of one game, as they lie in the folders of its player or server.
 *
 * Whoever begins a world, travels or saves asks here which of them counts. The constructor lists them, on any thread; what is saved
 * later is not among them.
 */
class FGameSaves
{
public:
	FGameSaves(const TArray<FString>& folders, const FString& sessionName);

	/** What the game goes on with, and after that what it goes on with where the one before is damaged. Empty for a new game. */
	TArray<FSaveHeader> GetNewest() const;
	/** Later than all, even if the clock was set back: the newest save is known by its time. */
	FDateTime GetNextTime(const FDateTime& now) const;
	/** Those of the given ones that are still there. */
	TArray<FGuid> FindPresent(const TArray<FGuid>& saves) const;

	/** Where a world is saved. */
	struct FTarget
	{
		FString FileName;
		/** Somebody has played what lies there, and this world does not come from it. */
		bool IsOldSaveKept = false;
	};
	/**
	 * The first file that is free, or that of the oldest save that is not write-protected.
	 * @param past   the saves that the world comes from, and those that were made of it
	 */
	FTarget ChooseTarget(const TArray<FString>& fileNames, const TArray<FGuid>& past) const;

	/** The same wherever the file is copied to, and invalid for very old ones. */
	static FGuid GetIdentity(const FSaveHeader& save);

private:
	FString mSessionName;
	/** The newest first. */
	TArray<FSaveHeader> mSaves;
};
