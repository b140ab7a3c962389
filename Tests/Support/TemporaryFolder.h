#pragma once

#include "Containers/String.h"
#include "HAL/FileManager.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/Paths.h"

#include <stdlib.h>

/** An empty folder that goes with everything in it at the end of the test. */
class FTemporaryFolder
{
public:
	FTemporaryFolder()
	{
		char pattern[] = "/tmp/enginetest-XXXXXX";
		Path = FString(mkdtemp(pattern)) + TEXT("/");
	}
	~FTemporaryFolder() { IFileManager::Get().DeleteDirectory(*Path, false, true); }
	FTemporaryFolder(const FTemporaryFolder&) = delete;
	FTemporaryFolder& operator=(const FTemporaryFolder&) = delete;

	/** Ends in "/". */
	const FString& GetPath() const { return Path; }
	FString operator/(const TCHAR* name) const { return Path + name; }

private:
	FString Path;
};

/** Sends everything that the program writes to a folder of its own, and lets it forget the configuration that it knew. */
class FTemporarySavedDir : public FTemporaryFolder
{
public:
	FTemporarySavedDir() : Former(FPaths::ProjectSavedDir()) { Use(GetPath()); }
	~FTemporarySavedDir() { Use(Former); }

private:
	static void Use(const FString& folder)
	{
		FPaths::SetProjectSavedDir(folder);
		GConfig->Reset();
	}

	FString Former;
};
