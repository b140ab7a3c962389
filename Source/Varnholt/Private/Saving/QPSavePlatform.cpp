#include "Saving/QPSavePlatform.h"

#include "Engine/GameInstance.h"
#include "Engine/World.h"
#include "HAL/FileManager.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Saving/QPSaveSession.h"
#include "Saving/QPSaveSystem.h"
#include "VarnholtLog.h"

FString FQPSavePlatform::GetCommonSaveDirectoryPath(UWorld* world)
{
	const UGameInstance* const game = world ? world->GetGameInstance() : nullptr;
	const bool isServer = game && game->IsDedicatedServerInstance();
	return UQPSaveSystem::GetSaveDirectoryPath() / (isServer ? TEXT("server/") : TEXT("common/"));
}

bool FQPSavePlatform::GetUserSaveDirectoryPath(UWorld* world, FString& out_path)
{
	out_path = GetCommonSaveDirectoryPath(world);
	return false;
}

FString FQPSavePlatform::SaveNameToFileName(const FString& directory, const FString& saveName)
{
	return directory / saveName + TEXT(".sav");
}

bool FQPSavePlatform::SaveExists(const FString& fileName)
{
	return IFileManager::Get().FileExists(*fileName);
}

bool FQPSavePlatform::IsSaveReadOnly(const FString& fileName)
{
	return IFileManager::Get().IsReadOnly(*fileName);
}

bool FQPSavePlatform::ReadSaveGame(const FString& fileName, TArray64<uint8>& out_bytes)
{
	return FFileHelper::LoadFileToArray(out_bytes, *fileName);
}

bool FQPSavePlatform::WriteSaveGame(const TArray64<uint8>& bytes, const FString& fileName, bool, bool)
{
	return FFileHelper::SaveArrayToFile(bytes, *fileName);
}

bool FQPSavePlatform::IsDeprecatedSave(const FString& fileName)
{
	FSaveHeader header;
	return UQPSaveSession::PeekAtFileHeader(fileName, header) && header.SaveVersion < FSaveHeader::FirstCompressedSave;
}

bool FQPSavePlatform::CheckSaveInCommon(UWorld* world, const FString& saveName)
{
	return SaveExists(SaveNameToFileName(GetCommonSaveDirectoryPath(world), saveName));
}
