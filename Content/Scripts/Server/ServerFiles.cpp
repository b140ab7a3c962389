#include "ServerFiles.h"

#include "HAL/FileManager.h"
#include "HAL/PlatformProcess.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"

FString GetServerFilePath(const TCHAR* fileName)
{
	return FPlatformProcess::UserSettingsDir() / GInternalProjectName / TEXT("Saved") / fileName;
}

bool WriteServerFile(const TArray<uint8>& bytes, const FString& path)
{
	const FString unfinished = path + TEXT(".new");
	return FFileHelper::SaveArrayToFile(bytes, *unfinished, FILEWRITE_OwnerOnly) &&
		   IFileManager::Get().Move(*path, *unfinished, true);
}
