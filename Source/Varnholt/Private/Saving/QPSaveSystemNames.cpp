#include "Containers/StringConv.h"
#include "Engine/World.h"
#include "Misc/PackageName.h"
#include "Misc/Paths.h"
#include "Saving/QPSavePlatform.h"
#include "Saving/QPSaveSystem.h"
#include "UObject/CoreRedirects.h"

TArray<FMapRedirector> UQPSaveSystem::mBlueprintMapRedirectors;

bool UQPSaveSystem::IsValidSaveName(const FString& saveName)
{
	// The file system also has to accept temporary copies, whose names are longer. Autosaves contain the name of their game, which may have
	// 200 bytes.
	constexpr int32 mostBytes = 220;
	return CanBeNameOfSave(saveName) && FTCHARToUTF8(*saveName).Length() <= mostBytes;
}

bool UQPSaveSystem::CanBeNameOfSave(const FString& saveName)
{
	const FString name = saveName.TrimStart();
	return !name.Replace(TEXT("."), TEXT("")).IsEmpty() && FPaths::ValidatePath(name) && !name.Contains(TEXT(":")) &&
		   !name.Contains(TEXT("/")) && !name.Contains(TEXT("\\")) && !FQPSavePlatform::IsNameOfCopy(name);
}

FString UQPSaveSystem::SanitizeMapName(const FString& mapName)
{
	return FPackageName::GetShortName(RemoveStandalonePrefix(UWorld::RemovePIEPrefix(mapName)));
}

FString UQPSaveSystem::RemoveStandalonePrefix(const FString& mapName)
{
	static const FString prefix(TEXT("UEDPIEPC"));
	int32 slash = INDEX_NONE;
	mapName.FindLastChar(TEXT('/'), slash);
	FString name = mapName.Mid(slash + 1);
	return name.RemoveFromStart(prefix) ? mapName.Left(slash + 1) + name : mapName;
}

static bool FindNewName(const TArray<FMapRedirector>& redirectors, const FString& oldName, FString& out_newName)
{
	const FMapRedirector* const found =
		redirectors.FindByPredicate([&](const FMapRedirector& redirector) { return redirector.OldMapName == oldName; });
	if (found)
	{
		out_newName = found->NewMapName;
	}
	return found != nullptr;
}

bool UQPSaveSystem::FindNewMapName(const FString& oldName, FString& out_newName)
{
	return FindNewName(GetDefault<UQPSaveSystem>()->mMapRedirectors, oldName, out_newName);
}

bool UQPSaveSystem::FindNewBlueprintWorldMapName(const FString& oldName, FString& out_newName)
{
	return FindNewName(mBlueprintMapRedirectors, oldName, out_newName);
}

bool UQPSaveSystem::AddBlueprintMapRedirector(const FString& oldName, const FString& newName)
{
	mBlueprintMapRedirectors.Add({oldName, newName});
	return true;
}

void UQPSaveSystem::RemoveBlueprintMapRedirector(const FString& oldName)
{
	mBlueprintMapRedirectors.RemoveAll([&](const FMapRedirector& redirector) { return redirector.OldMapName.Equals(oldName); });
}

static bool FindNewPath(ECoreRedirectFlags type, const FString& oldPath, FString& out_newPath)
{
	const FCoreRedirectObjectName oldName(oldPath);
	const FCoreRedirectObjectName newName = FCoreRedirects::GetRedirectedName(type, oldName);
	const bool isRenamed = !(newName == oldName);
	if (isRenamed)
	{
		out_newPath = newName.ToString();
	}
	return isRenamed;
}

bool UQPSaveSystem::FindNewClassName(const FString& oldPath, FString& out_newPath)
{
	return FindNewPath(ECoreRedirectFlags::Type_Class, oldPath, out_newPath);
}

bool UQPSaveSystem::FindNewObjectName(const FString& oldPath, FString& out_newPath)
{
	return FindNewPath(ECoreRedirectFlags::Type_Object, oldPath, out_newPath);
}
