#include "SampleContent.h"
#include "AssetRegistry/IAssetRegistry.h"
#include "Buildables/QPBuildable.h"
#include "Core/TestHooks.h"
#include "Engine/Blueprint.h"
#include "Engine/StaticMesh.h"
#include "Items/QPItemDescriptor.h"
#include "Resources/QPResourceDescriptor.h"
#include "Resources/QPResourceSettings.h"
#include "TestWorld.h"
#include "UObject/ObjectGlobals.h"

#include <gtest/gtest.h>

TEST(SampleContent, LoadsWithoutMistakes)
{
	GetTestEngine(); // sets the class of world settings
	const FLogCapture log;
	IAssetRegistry::GetChecked().ReadFoldersAgain(); // only this reports syntax errors such as a missing comma
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsByPath(TEXT("/Game"), assets);
	EXPECT_FALSE(assets.IsEmpty());
	for (const FAssetData& asset : assets)
	{
		EXPECT_TRUE(asset.GetAsset()) << asset.GetFullName();
	}
	for (const FLogLine& line : log.GetLines())
	{
		EXPECT_GT(line.Verbosity, ELogVerbosity::Warning) << line.Text;
	}
}

TEST(SampleContent, ItemsFindWhatTheSettingsSay)
{
	for (const FResourceDepositPackage& row : UQPResourceSettings::Get()->mResourceDepositTable)
	{
		const TSubclassOf<UQPItemDescriptor> resource = row.ResourceClass.LoadSynchronous();
		EXPECT_TRUE(resource) << row.ResourceClass.ToString();
		EXPECT_GT(UQPItemDescriptor::GetStackSize(resource), 0) << row.ResourceClass.ToString();
	}
	const TSubclassOf<UQPItemDescriptor> concrete = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_Concrete"));
	EXPECT_EQ(GetNameSafe(UQPItemDescriptor::GetItemMesh(concrete)), TEXT("Mesh_Sack"));
}

TEST(SampleContent, BuildingsAreMadeWell)
{
	FTestWorld world({.Start = false});
	TArray<FAssetData> assets;
	IAssetRegistry::GetChecked().GetAssetsBelow(AQPBuildable::StaticClass()->GetClassPathName(), assets);
	EXPECT_FALSE(assets.IsEmpty());
	for (const FAssetData& asset : assets)
	{
		FString mistake;
		const AQPBuildable* const building = world->SpawnActor<AQPBuildable>(
			CastChecked<UBlueprint>(asset.GetAsset())->GeneratedClass, FVector::ZeroVector, FRotator::ZeroRotator);
		ASSERT_TRUE(building) << asset.GetFullName();
		EXPECT_TRUE(building->VerifyDefaults(mistake)) << asset.GetFullName() << ": " << mistake;
	}
}
