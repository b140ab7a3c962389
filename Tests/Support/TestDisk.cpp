#include "TestDisk.h"

#include "Async/TaskGraphInterfaces.h"
#include "Core/TestHooks.h"

static FTestDisk* Current = nullptr;

FTestDisk::~FTestDisk()
{
	Use(Current == this ? nullptr : Current);
	Config.Reset();
}

FTestDisk* FTestDisk::Use(FTestDisk* disk)
{
	if (disk != Current)
	{
		// Background tasks look up these folders when they write. They have to finish before the folders change.
		WaitForBackgroundTasks();
		for (FTestDisk* const changing : {Current, disk})
		{
			if (changing)
			{
				changing->Swap();
			}
		}
	}
	return Exchange(Current, disk);
}

void FTestDisk::Swap()
{
	UserFolder = TestHooks::SetUserFolder(UserFolder);
	const FString savedDir = Exchange(SavedDir, FPaths::ProjectSavedDir());
	FPaths::SetProjectSavedDir(savedDir);
	::Swap(*GConfig, Config);
}
