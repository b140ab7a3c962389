#pragma once

#include "TemporaryFolder.h"

/** What one of several machines in this program keeps: saves, settings, and whatever else it writes. Gone at the end. */
class FTestDisk
{
public:
	FTestDisk() = default;
	~FTestDisk();

	/** What is read and written from now on lies there; on the program's own disk for null. Returns the one before. */
	static FTestDisk* Use(FTestDisk* disk);

private:
	/** Changes places: what the program had lies here while this disk is in use. */
	void Swap();

	const FTemporaryFolder Folder;
	FString UserFolder = Folder.GetPath();
	FString SavedDir = Folder.GetPath();
	FConfigCacheIni Config;
};
