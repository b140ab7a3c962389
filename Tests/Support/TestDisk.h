#pragma once

#include "TemporaryFolder.h"

/** Saves, settings and other files of one of several machines in this program. Deleted at the end of the test. */
class FTestDisk
{
public:
	FTestDisk() = default;
	~FTestDisk();

	/** Reads and writes all files on this disk from now on. Null for the program's own disk. Returns the former disk. */
	static FTestDisk* Use(FTestDisk* disk);

private:
	/** Exchanges this disk's folders and configuration with the program's. While the disk is in use, it holds those of the program. */
	void Swap();

	const FTemporaryFolder Folder;
	FString UserFolder = Folder.GetPath();
	FString SavedDir = Folder.GetPath();
	FConfigCacheIni Config;
};
