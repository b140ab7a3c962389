#pragma once

#include "Containers/Array.h"
#include "Delegates/Delegate.h"
#include "Saving/SaveHeader.h"

class UWorld;

using FOnEnumerateSaveGamesComplete = TMulticastDelegate<void(bool success, const TArray<FSaveHeader>& saves)>;

/**
 * Writes, lists and sets aside the files of saves, and knows whose folder they go to. UQPSaveSystem says where these folders lie.
 *
 * Folders end in "/". Files are read and written on whichever thread asks; one save is written at a time.
 */
struct VARNHOLT_API FQPSavePlatform
{
	// Folders.

	/** The folder of the account that was used last. False when none is known: then it is the one that all players share. */
	static bool GetUserSaveDirectoryPath(UWorld* world, FString& out_path);
	/** Shared by players without an account; dedicated servers have their own. */
	static FString GetCommonSaveDirectoryPath(UWorld* world);
	static ESaveLocationInfo ResolveSaveLocationForSaveDirectory(const FString& directory);
	static FString SaveNameToFileName(const FString& directory, const FString& saveName);
	/** Copies that are made while a save is written have such names. They are in no list, and removed when they are old. */
	static bool IsNameOfCopy(const FString& saveName);

	// Files, by their full paths.

	static bool SaveExists(const FString& fileName);
	static bool IsSaveReadOnly(const FString& fileName);
	static bool ReadSaveGame(const FString& fileName, TArray64<uint8>& out_bytes);
	/**
	 * The old file stays until the new one is whole.
	 * @param isOldSaveKept   the old file is set aside, not deleted
	 */
	static bool WriteSaveGame(
		const TArray64<uint8>& bytes, const FString& fileName, bool isAutosave, bool isBackupEnabled, bool isOldSaveKept = false);
	/**
	 * Moves the save to the folder for what was set aside, where it stays for a month at least, or until the disk is full.
	 * False for a file that is write-protected, or not there.
	 */
	static bool DeleteSaveGame(const FString& fileName);
	/**
	 * The same for any file that players may miss.
	 * @param name       under which players look for it there
	 * @param staysToo   a copy is set aside: the file is about to be written over
	 */
	static bool SetAside(const FString& fileName, const FString& name, bool staysToo = false, FString* out_path = nullptr);
	/** Deletes what was set aside long ago, but for the last few files of each name. */
	static void CleanUpSetAside();
	static bool CanWriteTo(const FString& directory);
	/** Removes what killed programs left in a folder. Files of the last hour stay: another program may be saving there. */
	static void RemoveLeftovers(const FString& directory);
	/** Whether the save was written before saves were compressed. */
	static bool IsDeprecatedSave(const FString& fileName);

	// Lists.

	/** Whether a save of that name is written to the common folder. One that lies there moves to the account's folder first. */
	static bool CheckSaveInCommon(UWorld* world, const FString& saveName);
	/** What cannot be read is left out. */
	static TArray<FSaveHeader> FindSaveGamesSync(const TArray<FString>& directories);
	/**
	 * The full path of one that may be of that game, is not older than this, and cannot be opened, as those of another account. Empty if
	 * there is none.
	 */
	static FString FindClosedSave(const TArray<FString>& directories, const FString& sessionName, FDateTime oldest);
	/** Why one that is there cannot be loaded. */
	static FString ExplainFailedLoad(const FString& fileName);
	/** False when there is no such save, or none that this build knows. */
	static bool ReadSaveGameHeader(const FString& directory, const FString& saveName, FSaveHeader& out_header);
	/** The same on a thread of its own; the answer comes on the game thread. */
	static void FindSaveGames(const TArray<FString>& directories, TWeakPtr<FOnEnumerateSaveGamesComplete> onComplete);
};
