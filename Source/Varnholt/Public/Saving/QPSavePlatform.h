#pragma once

#include "Containers/Array.h"
#include "Delegates/Delegate.h"
#include "Saving/SaveHeader.h"

class UWorld;

using FOnEnumerateSaveGamesComplete = TMulticastDelegate<void(bool success, const TArray<FSaveHeader>& saves)>;

/**
 * Writes and lists save files, and finds the folder for the saves of the current account. UQPSaveSystem defines where these folders are.
 *
 * Files are not deleted immediately, but set aside (see SetAside).
 *
 * Folder paths end with "/". Files are read and written on the calling thread. Only one save can be written at a time.
 */
struct VARNHOLT_API FQPSavePlatform
{
	// Save folders

	/** Returns the folder of the last used account. If there is none, returns false and the folder that all players share. */
	static bool GetUserSaveDirectoryPath(UWorld* world, FString& out_path);
	/** Returns the folder for players without an account. On a dedicated server, returns the server's own folder. */
	static FString GetCommonSaveDirectoryPath(UWorld* world);
	static ESaveLocationInfo ResolveSaveLocationForSaveDirectory(const FString& directory);
	static FString SaveNameToFileName(const FString& directory, const FString& saveName);
	/** Returns true for temporary copies, which exist while a save is written. They are not listed, and removed when old. */
	static bool IsNameOfCopy(const FString& saveName);

	// Functions for single save files. `fileName` is the full path.

	static bool SaveExists(const FString& fileName);
	static bool IsSaveReadOnly(const FString& fileName);
	static bool ReadSaveGame(const FString& fileName, TArray64<uint8>& out_bytes);
	/**
	 * Writes a save. Replaces an old file only when the new one is complete.
	 * @param isBackupEnabled   true to write the new save to the backup folder, too
	 */
	static bool WriteSaveGame(const TArray64<uint8>& bytes, const FString& fileName, bool isAutosave, bool isBackupEnabled);
	/** Sets the save aside. Returns false if it is write-protected or does not exist. */
	static bool DeleteSaveGame(const FString& fileName);
	/**
	 * Moves a save or blueprint to the set-aside folder, from which players can get it back. This folder keeps only the latest files. The
	 * name of the moved file also contains the time at which the file was written.
	 * @param isCopied   true to keep the original, too
	 */
	static bool SetAside(const FString& fileName, bool isCopied = false);
	/** Returns the path of a file with its time of change behind the name. Kept saves and blueprints are named like this. */
	static FString AddTimeToName(const FString& fileName);
	/** Deletes the oldest files with this extension, so that at most `count` remain. */
	static void KeepNewest(const FString& directory, const FString& extension, int32 count);
	static bool CanWriteTo(const FString& directory);
	/** Removes temporary files of killed programs. Keeps files of the last hour, because another program may still be writing them. */
	static void RemoveLeftovers(const FString& directory);
	/** Returns true if the save is from a version that did not compress saves. */
	static bool IsDeprecatedSave(const FString& fileName);

	// Lists of saves

	/**
	 * Tries to move a save from the common folder to the account's folder. Returns true if this fails, and the new save has to overwrite
	 * the old one in the common folder.
	 */
	static bool CheckSaveInCommon(UWorld* world, const FString& saveName);
	/** Returns the headers of all saves in the folders. Leaves out saves that cannot be read. */
	static TArray<FSaveHeader> FindSaveGamesSync(const TArray<FString>& directories);
	/** Returns all saves with this session name, the newest first. */
	static TArray<FSaveHeader> FindSavesOfGame(const TArray<FString>& directories, const FString& sessionName);
	/** Returns the full paths of all autosaves with this session name, even if they cannot be opened. */
	static TArray<FString> FindAutosaves(const TArray<FString>& directories, const FString& sessionName);
	/** Returns the reason why an existing save cannot be loaded. */
	static FString ExplainFailedLoad(const FString& fileName);
	/** Returns false if the save does not exist, or if this build does not support it. */
	static bool ReadSaveGameHeader(const FString& directory, const FString& saveName, FSaveHeader& out_header);
	/** Searches for saves on a worker thread, and then calls onComplete on the game thread. */
	static void FindSaveGames(const TArray<FString>& directories, TWeakPtr<FOnEnumerateSaveGamesComplete> onComplete);
};
