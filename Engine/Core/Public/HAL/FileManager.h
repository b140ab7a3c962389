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
	/** Goes on behind the present content, in place. */
	FILEWRITE_Append = 0x08,
	/** Others may read while the file is written: it grows in place. */
	FILEWRITE_AllowRead = 0x10,
	/** Only the user that runs the program may read the file: for keys and accounts. */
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
	/** -1 for a folder. */
	int64 FileSize = -1;
	bool bIsDirectory = false;
	bool bIsReadOnly = false;
	/** Whether there is anything at the path. */
	bool bIsValid = false;
};

/**
 * Files and folders, from any thread.
 *
 * Letter case does not tell names apart: whatever exists is found under any spelling, here and in everything that builds on
 * this class. Failures are answers and, unless a caller asks for quiet, log lines.
 */
class ENGINE_API IFileManager
{
public:
	static IFileManager& Get();

	/** Null when there is no such file. The caller deletes it. */
	FArchive* CreateFileReader(const TCHAR* path);
	/**
	 * Makes missing folders and replaces the old content, which stays until `Close` or the destructor has written the new one
	 * whole. Null when the place cannot be written to. The caller deletes it.
	 */
	FArchive* CreateFileWriter(const TCHAR* path, uint32 writeFlags = 0);

	bool FileExists(const TCHAR* path);
	bool DirectoryExists(const TCHAR* path);
	bool IsReadOnly(const TCHAR* path);
	/** -1 when there is no such file. */
	int64 FileSize(const TCHAR* path);
	FFileStatData GetStatData(const TCHAR* path);
	/** When the file was last changed, in UTC; the smallest date when there is none. */
	FDateTime GetTimeStamp(const TCHAR* path);
	bool SetTimeStamp(const TCHAR* path, FDateTime time);

	/** True also when there was nothing to delete, unless the file is required to exist. */
	bool Delete(const TCHAR* path, bool requireExists = false, bool evenReadOnly = false, bool quiet = false);
	/** Fails when the target exists, unless it may be replaced. */
	bool Move(const TCHAR* dest, const TCHAR* source, bool replace = true, bool evenIfReadOnly = false);
	uint32 Copy(const TCHAR* dest, const TCHAR* source, bool replace = true, bool evenIfReadOnly = false);

	/** @param tree   makes the folders above as well */
	bool MakeDirectory(const TCHAR* path, bool tree = false);
	/** @param tree   deletes what the folder holds as well */
	bool DeleteDirectory(const TCHAR* path, bool requireExists = false, bool tree = false);

	/** The names of a folder's files that end in the extension, without the folder, in the file system's order. */
	void FindFiles(TArray<FString>& outNames, const TCHAR* folder, const TCHAR* extension = nullptr);
	/** The full paths of what lies anywhere below a folder and fits a name, in which * and ? stand for any characters. */
	void FindFilesRecursive(TArray<FString>& outPaths, const TCHAR* folder, const TCHAR* name, bool files, bool folders);

	/** Receives a full path and whether it is a folder; answers whether to go on. */
	using FVisitor = TFunctionRef<bool(const TCHAR*, bool)>;
	/** False if the visitor stopped or the folder cannot be read. */
	bool IterateDirectory(const TCHAR* folder, FVisitor visitor);
	bool IterateDirectoryRecursively(const TCHAR* folder, FVisitor visitor);
};
