#pragma once

#include "Containers/Array.h"
#include "Misc/Guid.h"
#include "Saving/SaveHeader.h"

/**
 * All saves with the same session name, in the save folders of a player or server.
 *
 * Created when a world begins, travels or saves, to find the newest save and the file for the next one. The constructor lists the saves, on
 * any thread. Saves that are made later are not included.
 */
class FGameSaves
{
public:
	FGameSaves(const TArray<FString>& folders, const FString& sessionName);

	/** Saves from which the game can continue, newest first. Empty for a new game. */
	TArray<FSaveHeader> GetNewest() const;
	/** Timestamp for a new save. Later than those of all existing saves, even if the clock was set back. */
	FDateTime GetNextTime(const FDateTime& now) const;
	/** Returns those of the given saves that still exist. */
	TArray<FGuid> FindPresent(const TArray<FGuid>& saves) const;

	/** File to which a world is saved. */
	struct FTarget
	{
		FString FileName;
		/** True if the file contains a save that may still be needed. It is then renamed, not deleted. */
		bool IsOldSaveKept = false;
	};
	/**
	 * Returns the first file that does not exist. If all exist, returns the oldest one that is not write-protected.
	 * @param past   IDs of this world's earlier saves. Other saves are renamed, not deleted (see IsOldSaveKept)
	 */
	FTarget ChooseTarget(const TArray<FString>& fileNames, const TArray<FGuid>& past) const;

	/** Returns the hash of a save. Copies of the file have the same hash. Invalid for very old saves. */
	static FGuid GetIdentity(const FSaveHeader& save);

private:
	FString mSessionName;
	/** Sorted by time, newest first. */
	TArray<FSaveHeader> mSaves;
};
