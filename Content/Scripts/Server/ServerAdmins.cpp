#include "ServerAdmins.h"

#include "HAL/FileManager.h"
#include "HAL/PlatformProcess.h"
#include "Logging/LogMacros.h"
#include "Misc/CoreGlobals.h"
#include "Misc/FileHelper.h"
#include "Player/QPPlayerState.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"

DEFINE_LOG_CATEGORY_STATIC(LogServer, Log, All);

static FString GetAdminsPath()
{
	return FPlatformProcess::UserSettingsDir() / GInternalProjectName / TEXT("Saved/Administrators.bin");
}

void FServerAdmins::Load()
{
	TArray<uint8> bytes;
	if (!FFileHelper::LoadFileToArray(bytes, *GetAdminsPath()))
	{
		return;
	}
	Admins.Empty();
	FMemoryReader reader(bytes);
	while (!reader.AtEnd() && !reader.IsError())
	{
		FAdmin admin;
		reader << admin.Name << admin.Identity;
		if (!reader.IsError())
		{
			Admins.Add(admin);
		}
	}
	UE_CLOG(reader.IsError(), LogServer, Warning,
		TEXT("The list of admins, %s, is damaged. Use AddAdmin to add missing admins again"), *GetAdminsPath());
}

void FServerAdmins::Save()
{
	TArray<uint8> bytes;
	FMemoryWriter writer(bytes);
	for (FAdmin& admin : Admins)
	{
		writer << admin.Name << admin.Identity;
	}
	// Replaces the file only after everything was written, so that a crash or a full disk cannot damage it.
	const FString path = GetAdminsPath();
	const FString unfinished = path + TEXT(".new");
	const bool isSaved = FFileHelper::SaveArrayToFile(bytes, *unfinished, FILEWRITE_OwnerOnly) &&
						 IFileManager::Get().Move(*path, *unfinished, true);
	UE_CLOG(!isSaved, LogServer, Warning, TEXT("Cannot write the list of admins, %s. This change is lost when the server stops"),
		*path);
}

void FServerAdmins::Remember(const AQPPlayerState& player)
{
	Load();
	const auto isSame = [&player](const FAdmin& admin)
	{ return FQPClientIdentityHelpers::IsSamePlayer(player.GetClientIdentity(), admin.Identity); };
	Admins.RemoveAll(isSame);
	Admins.Add({player.GetPlayerName(), player.GetClientIdentity()});
	Save();
}

bool FServerAdmins::Forget(const FString& playerName)
{
	Load();
	const bool wasAdmin = Admins.RemoveAll([&playerName](const FAdmin& admin) { return admin.Name == playerName; }) > 0;
	if (wasAdmin)
	{
		Save();
	}
	return wasAdmin;
}

bool FServerAdmins::Include(const FClientIdentityInfo& identity, const FString& formerLogin)
{
	Load();
	bool isRenewed = false;
	for (FAdmin& admin : Admins)
	{
		isRenewed |= FQPClientIdentityHelpers::Renew(admin.Identity, identity, formerLogin);
	}
	if (isRenewed)
	{
		Save();
	}
	return Admins.ContainsByPredicate(
		[&identity](const FAdmin& admin) { return FQPClientIdentityHelpers::IsSamePlayer(identity, admin.Identity); });
}
