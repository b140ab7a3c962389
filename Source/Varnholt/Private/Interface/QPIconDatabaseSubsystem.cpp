#include "Interface/QPIconDatabaseSubsystem.h"

#include "AssetRegistry/IAssetRegistry.h"
#include "Framework/QPGameState.h"
#include "Net/Replication.h"

namespace
{
	constexpr int32 IconsPerLibrary = 65536;

	int32 MakeIconID(int32 library, int32 localID)
	{
		return int32(uint32(library) * IconsPerLibrary + uint32(localID) % IconsPerLibrary);
	}
}

AQPIconDatabaseSubsystem::AQPIconDatabaseSubsystem()
{
	PrimaryActorTick.bCanEverTick = false;
}

AQPIconDatabaseSubsystem* AQPIconDatabaseSubsystem::Get(const UWorld* world)
{
	const AQPGameState* const state = AQPGameState::Find(world);
	return state ? state->GetIconDatabaseSubsystem() : nullptr;
}

AQPIconDatabaseSubsystem* AQPIconDatabaseSubsystem::Get(const UObject* worldContext)
{
	const AQPGameState* const state = AQPGameState::Find(worldContext);
	return state ? state->GetIconDatabaseSubsystem() : nullptr;
}

void AQPIconDatabaseSubsystem::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(AQPIconDatabaseSubsystem, mGlobalIconLibraries);
}

// Icon libraries

void AQPIconDatabaseSubsystem::Init()
{
	if (HasAuthority())
	{
		ScanForIconLibraries();
		TryInitializeDatabase();
	}
}

void AQPIconDatabaseSubsystem::PostLoadGame_Implementation(int32 saveVersion, int32 gameVersion)
{
	// The list comes from the save, because saved icon IDs depend on its order. Adds libraries that the save lacks.
	ScanForIconLibraries();
	BuildGlobalIconData();
}

void AQPIconDatabaseSubsystem::ScanForIconLibraries()
{
	TArray<FSoftObjectPath> found = {mDefaultIconLibrary.ToSoftObjectPath()};
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByClass(UQPIconLibrary::StaticClass()->GetClassPathName(), assets, true);
	for (const FAssetData& asset : assets)
	{
		found.Add(asset.GetSoftObjectPath());
	}
	for (const FSoftObjectPath& path : found)
	{
		const TSoftObjectPtr<UQPIconLibrary> library(path);
		const auto isSame = [&path](const TSoftObjectPtr<UQPIconLibrary>& known) { return known.ToSoftObjectPath() == path; };
		if (!mGlobalIconLibraries.ContainsByPredicate(isSame) && library.LoadSynchronous())
		{
			mGlobalIconLibraries.Add(library);
		}
	}
}

void AQPIconDatabaseSubsystem::TryInitializeDatabase()
{
	if (!mIsInitialized && !mGlobalIconLibraries.IsEmpty())
	{
		BuildGlobalIconData();
		mIsInitialized = true;
		mOnDatabaseAvailable.Broadcast();
	}
}

void AQPIconDatabaseSubsystem::BuildGlobalIconData()
{
	mAllIconData.Reset();
	mIconIdToIconDataMap.Reset();
	mTextureToIconIdMap.Reset();
	mIconTypeToIconIdsMap.Reset();
	for (int32 index = 0; index < mGlobalIconLibraries.Num(); ++index)
	{
		const UQPIconLibrary* const library = mGlobalIconLibraries[index].LoadSynchronous();
		for (FIconData icon : library ? library->GetIconData() : TArray<FIconData>())
		{
			icon.ID = MakeIconID(index, icon.ID);
			mIconIdToIconDataMap.Add(icon.ID, mAllIconData.Num());
			if (!icon.Texture.IsNull())
			{
				mTextureToIconIdMap.Add(icon.Texture.ToSoftObjectPath(), icon.ID);
			}
			if (icon.IconType != EIconType::ESIT_None)
			{
				mIconTypeToIconIdsMap.FindOrAdd(icon.IconType).Add(icon.ID);
			}
			mAllIconData.Add(MoveTemp(icon));
		}
	}
}

// Searching for icons

bool AQPIconDatabaseSubsystem::GetIconDataForIconID(int32 iconID, FIconData& out_iconData) const
{
	const int32* const index = mIconIdToIconDataMap.Find(iconID);
	if (index)
	{
		out_iconData = mAllIconData[*index];
	}
	return index != nullptr;
}

UObject* AQPIconDatabaseSubsystem::GetIconTextureFromIconID(int32 iconID) const
{
	const int32* const index = mIconIdToIconDataMap.Find(iconID);
	return index ? UQPIconLibrary::GetTextureFromIconData(mAllIconData[*index]) : nullptr;
}

int32 AQPIconDatabaseSubsystem::GetIconIDForTexture(UObject* texture) const
{
	return texture ? mTextureToIconIdMap.FindRef(FSoftObjectPath(texture)) : 0;
}

void AQPIconDatabaseSubsystem::GetAllIconDataForType(
	EIconType iconType, bool includeHidden, TArray<FIconData>& out_iconData) const
{
	const TArray<int32>* const ids = mIconTypeToIconIdsMap.Find(iconType);
	for (const int32 id : ids ? *ids : TArray<int32>())
	{
		const FIconData& icon = mAllIconData[mIconIdToIconDataMap[id]];
		if (includeHidden || !icon.Hidden)
		{
			out_iconData.Add(icon);
		}
	}
}

FPersistentGlobalIconId AQPIconDatabaseSubsystem::ResolveLocalIconId(int32 iconID) const
{
	const int32 index = int32(uint32(iconID) / IconsPerLibrary);
	FPersistentGlobalIconId id;
	if (mGlobalIconLibraries.IsValidIndex(index))
	{
		id.IconLibrary = mGlobalIconLibraries[index].ToSoftObjectPath();
		id.IconID = int32(uint32(iconID) % IconsPerLibrary);
	}
	return id;
}

int32 AQPIconDatabaseSubsystem::ResolvePersistentGlobalIconId(const FPersistentGlobalIconId& iconID) const
{
	const FSoftObjectPath& path = iconID.IconLibrary.IsNull() ? mDefaultIconLibrary.ToSoftObjectPath() : iconID.IconLibrary;
	const int32 index = mGlobalIconLibraries.IndexOfByPredicate(
		[&path](const TSoftObjectPtr<UQPIconLibrary>& library) { return library.ToSoftObjectPath() == path; });
	return index == INDEX_NONE ? 0 : MakeIconID(index, iconID.IconID);
}
