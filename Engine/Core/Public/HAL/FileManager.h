#pragma once

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Misc/DateTime.h"
#include "Templates/Function.h"

class FArchive;

enum EFileWrite : uint32
{
	FILEWRITE_None = 0x00,
	FILEWRITE_EvenIfReadOnly = 0x04,
	/** Appends to the existing file instead of replacing it. */
	FILEWRITE_Append = 0x08,
	/** Writes directly to the file, without a temporary file. Other programs can read the file while it grows. */
	FILEWRITE_AllowRead = 0x10,
	/** Allows only the user who runs the program to read the file. Used for keys and account data. */
	FILEWRITE_OwnerOnly = 0x1000,
};

enum ECopyResult : uint32
{
	COPY_OK = 0,
	COPY_Fail = 1,
};

struct FFileStatData
{
	/** In UTC. */
	FDateTime ModificationTime;
	/** In bytes. -1 for a folder. */
	int64 FileSize = -1;
	bool bIsDirectory = false;
	bool bIsReadOnly = false;
	/** True if there is a file or folder at the path. */
	bool bIsValid = false;
};

/**
 * Functions for files and folders. Any thread may use them.
 *
 * Names are not case-sensitive. Failures are logged unless `quiet` is set.
 */
class ENGINE_API IFileManager
{
public:
	static IFileManager& Get();

	/** Returns null if the file does not exist. The caller deletes the reader. */
	FArchive* CreateFileReader(const TCHAR* path);
	/**
	 * Creates missing folders. An existing file is replaced only when the writer is closed. Returns null on failure. The caller deletes the
	 * writer.
	 */
	FArchive* CreateFileWriter(const TCHAR* path, uint32 writeFlags = 0);

	bool FileExists(const TCHAR* path);
	bool DirectoryExists(const TCHAR* path);
	bool IsReadOnly(const TCHAR* path);
	/** Returns -1 if the file does not exist. */
	int64 FileSize(const TCHAR* path);
	FFileStatData GetStatData(const TCHAR* path);
	/** Returns the modification time in UTC, or the smallest date if the file does not exist. */
	FDateTime GetTimeStamp(const TCHAR* path);
	bool SetTimeStamp(const TCHAR* path, FDateTime time);

	/** If the file does not exist, returns true, unless `requireExists` is set. */
	bool Delete(const TCHAR* path, bool requireExists = false, bool evenReadOnly = false, bool quiet = false);
	/** Move and Copy fail if the target exists and `replace` is false. */
	bool Move(const TCHAR* dest, const TCHAR* source, bool replace = true, bool evenIfReadOnly = false);
	uint32 Copy(const TCHAR* dest, const TCHAR* source, bool replace = true, bool evenIfReadOnly = false);

	/** With `tree`, also creates missing parent folders. */
	bool MakeDirectory(const TCHAR* path, bool tree = false);
	/** With `tree`, also deletes the contents of the folder. */
	bool DeleteDirectory(const TCHAR* path, bool requireExists = false, bool tree = false);

	/** Returns the names of files that end in `extension`, without the folder and not sorted. */
	void FindFiles(TArray<FString>& outNames, const TCHAR* folder, const TCHAR* extension = nullptr);
	/**
	 * Returns the full paths of all entries below a folder whose names match `name`, which may contain the wildcards * and ?. Callers that
	 * delete what they find have to set `entersLinks` to false, because a link can lead to any folder of the user.
	 */
	void FindFilesRecursive(
		TArray<FString>& outPaths, const TCHAR* folder, const TCHAR* name, bool files, bool folders, bool entersLinks = true);

	/** Receives the full path of an entry, and true for a folder. Returns false to stop the iteration. */
	using FVisitor = TFunctionRef<bool(const TCHAR*, bool)>;
	/** Returns false if the visitor stopped the iteration or the folder cannot be read. */
	bool IterateDirectory(const TCHAR* folder, FVisitor visitor);
	bool IterateDirectoryRecursively(const TCHAR* folder, FVisitor visitor);
};
