#pragma once

#include "Containers/String.h"
#include "HAL/FileManager.h"
#include "Misc/ConfigCacheIni.h"
#include "Misc/Paths.h"

#include <stdlib.h>

/** An empty folder. It is deleted with all its contents at the end of the test. */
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

/** Redirects all files that the program writes to a temporary folder, and resets the loaded configuration. */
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
