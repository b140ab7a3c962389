#include "Blueprints/QPBlueprintCategory.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Buildables/QPBuildable.h"
#include "Containers/StringConv.h"
#include "Core/TestHooks.h"
#include "DrawnFactory.h"
#include "Framework/QPGameState.h"
#include "HAL/FileManager.h"
#include "MenuListener.h"
#include "Misc/App.h"
#include "Misc/CommandLine.h"
#include "Misc/FileHelper.h"
#include "Misc/Paths.h"
#include "Rooted.h"
#include "Saving/QPSaveSystem.h"
#include "Serialization/MemoryReader.h"
#include "Serialization/MemoryWriter.h"
#include "TestWorld.h"

#include <gtest/gtest.h>
#include <unistd.h>

/** Files of all versions stay readable. */
TEST(BlueprintFiles, OfAllVersionsCanBeRead)
{
	for (uint32 version = 0; version <= FBlueprintHeader::LatestVersion + 1; ++version)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		int32 saveVersion = 46, buildVersion = 7, x = 12, y = 3, z = 8, amount = 5, one = 1;
		FString empty, path = TEXT("/Game/Items/Desc_IronScrew.Desc_IronScrew_C"), gone = TEXT("/Game/Gone.Gone_C");
		writer << version << saveVersion << buildVersion << x << y << z;
		if (version >= FBlueprintHeader::Cost_Added)
		{
			writer << one << empty << path << amount;
		}
		if (version >= FBlueprintHeader::Recipes_Added)
		{
			writer << one << empty << gone;
		}
		FMemoryReader reader(bytes);
		FBlueprintHeader header;
		EXPECT_EQ(AQPBlueprintSubsystem::SerializeBlueprintHeader(reader, header), version <= FBlueprintHeader::LatestVersion);
		if (version > FBlueprintHeader::LatestVersion)
		{
			continue;
		}
		EXPECT_EQ(header.Dimensions, FIntVector(4, 4, 4)) << "no room is that flat";
		EXPECT_EQ(header.Cost.Num(), int32(version >= 1));
		EXPECT_TRUE(header.Cost.IsEmpty() || (header.Cost[0].ItemClass && header.Cost[0].Amount == 5));
		EXPECT_EQ(header.Recipes.Num(), int32(version >= 2)) << "one that is no more still counts";
	}

	for (uint32 version = 0; version <= FBlueprintConfigVersion::LatestVersion; ++version)
	{
		TArray<uint8> bytes;
		FMemoryWriter writer(bytes);
		FString description = TEXT("Fine"), retired = TEXT("Old"), package = TEXT("/Game/Icons"), asset = TEXT("Icons");
		int32 icon = 9;
		FLinearColor color(1, 0.5f, 0.25f, 1);
		writer << version << description << icon << color.R << color.G << color.B << color.A;
		if (version == 1)
		{
			writer << retired;
		}
		if (version >= 3)
		{
			writer << package << asset;
		}
		FMemoryReader reader(bytes);
		FBlueprintRecord record;
		EXPECT_TRUE(AQPBlueprintSubsystem::SerializeBlueprintConfig(reader, record));
		EXPECT_TRUE(reader.AtEnd());
		EXPECT_EQ(record.BlueprintDescription, description);
		EXPECT_EQ(record.Color, color);
		EXPECT_EQ(record.IconID.IconLibrary.IsNull(), version < 3);
	}
}

/** A blueprint that players have saved with an older program. */
TEST(BlueprintFiles, OfOlderProgramsCanBeBuilt)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPGameState::Find(world)->SetSessionName(TEXT("Older"));
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	for (const TCHAR* const name : {TEXT("Melting line.qbp"), TEXT("Melting line.qbpcfg")})
	{
		TArray<uint8> bytes;
		ASSERT_TRUE(FFileHelper::LoadFileToArray(bytes, *(FString(TEXT("Tests/Host/OlderCamp/")) + name)));
		ASSERT_TRUE(FFileHelper::SaveArrayToFile(bytes, *(blueprints.GetSessionBlueprintPath() / name)));
	}
	blueprints.RefreshBlueprintsAndDescriptors();
	UQPBlueprintDescriptor* const drawing = blueprints.GetBlueprintDescriptorByName(TEXT("Melting line"));
	ASSERT_TRUE(drawing);
	TArray<AQPBuildable*> copies;
	EXPECT_TRUE(blueprints.LoadStoredBlueprint(drawing, FTransform::Identity, copies));
	TArray<FString> names;
	for (const AQPBuildable* const copy : copies)
	{
		names.Add(copy->GetClass()->GetName());
	}
	names.Sort();
	EXPECT_EQ(FString::Join(names, TEXT(" ")),
		TEXT("Build_LowPole_C Build_PowerLine_C Build_SignPost_C Build_SlowBelt_C Build_SlowBelt_C Build_SmallContainer_C "
			 "Build_SmallContainer_C Build_SmallSign_C Build_SmallSmelter_C"));
}

/** A small archive from another player can unpack to gigabytes. All blueprints are read when the game starts. */
TEST(BlueprintFiles, AreNotReadIfTheyAreTooLarge)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	ASSERT_TRUE(StoreFloors(world, TEXT("Huge")));
	const FString file = blueprints.GetSessionBlueprintPath() / TEXT("Huge.qbp");
	ASSERT_EQ(truncate(TCHAR_TO_UTF8(*file), 300 << 20), 0);
	blueprints.RefreshBlueprintsAndDescriptors();
	EXPECT_FALSE(blueprints.GetBlueprintDescriptorByName(TEXT("Huge")));
	IFileManager::Get().Delete(*file);
}

TEST(BlueprintFiles, AreKeptWhenTheWorldIsClosed)
{
	{
		FTestWorld world({.Map = TEXT("FlatGround")});
		AQPGameState::Find(world)->SetSessionName(TEXT("Outlive"));
		AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
		UQPBlueprintDescriptor* const kept = StoreFloors(world, TEXT("Kept"), 3);
		ASSERT_TRUE(kept && StoreFloors(world, TEXT("Deleted")) && StoreFloors(world, TEXT("Damaged")));
		FBlueprintRecord record = kept->GetDescriptorAsRecord();
		record.BlueprintDescription = TEXT("Three floors");
		kept->UpdateData(record);
		EXPECT_TRUE(blueprints.DeleteBlueprintDescriptor(blueprints.GetBlueprintDescriptorByName(TEXT("deleted"))));
		EXPECT_FALSE(blueprints.GetBlueprintDescriptorByName(TEXT("Deleted")));
		ASSERT_TRUE(StoreFloors(world, TEXT("Damaged"), 2));
		TArray<FString> aside;
		IFileManager::Get().FindFiles(aside, *(UQPSaveSystem::GetSetAsideDirectoryPath() / TEXT("Outlive")));
		aside.Sort();
		ASSERT_EQ(aside.Num(), 3) << "what anybody may delete or draw over, the host can take back";
		EXPECT_TRUE(aside[0].StartsWith(TEXT("Damaged-")) && aside[1].StartsWith(TEXT("Deleted-")) &&
					aside[2].StartsWith(TEXT("Deleted-")));

		// A file that cannot be read must not change the existing buildings.
		const FString damaged = blueprints.GetSessionBlueprintPath() / TEXT("Damaged.qbp");
		TArray<uint8> bytes;
		ASSERT_TRUE(FFileHelper::LoadFileToArray(bytes, *damaged));
		bytes.SetNum(bytes.Num() - 10);
		ASSERT_TRUE(FFileHelper::SaveArrayToFile(bytes, *damaged));
		TArray<AQPBuildable*> floors;
		EXPECT_FALSE(blueprints.LoadStoredBlueprint(
			blueprints.GetBlueprintDescriptorByName(TEXT("Damaged")), FTransform::Identity, floors));
		EXPECT_TRUE(floors.IsEmpty());
	}
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	EXPECT_FALSE(blueprints.GetBlueprintDescriptorByName(TEXT("Kept"))) << "of another session";

	// Renaming the session copies its blueprints, and older saves keep theirs.
	ASSERT_TRUE(StoreFloors(world, TEXT("Own")));
	AQPGameState::Find(world)->SetSessionName(TEXT("Outlive"));
	EXPECT_TRUE(blueprints.GetBlueprintDescriptorByName(TEXT("Own")));
	UQPBlueprintDescriptor* const kept = blueprints.GetBlueprintDescriptorByName(TEXT("KEPT"));
	ASSERT_TRUE(kept);
	EXPECT_EQ(kept->GetDescriptorAsRecord().BlueprintDescription, TEXT("Three floors"));
	EXPECT_FALSE(kept->GetCost().IsEmpty());

	// Somebody else has deleted a file in the folder.
	IFileManager::Get().Delete(*(blueprints.GetSessionBlueprintPath() / TEXT("Kept.qbp")));
	blueprints.RefreshBlueprintsAndDescriptors();
	EXPECT_FALSE(blueprints.GetBlueprintDescriptorByName(TEXT("Kept")));
	EXPECT_TRUE(blueprints.GetBlueprintDescriptorByName(TEXT("Own")));

	for (const TCHAR* const name : {TEXT(""), TEXT(".."), TEXT("../.."), TEXT("/")})
	{
		AQPGameState::Find(world)->SetSessionName(name);
		const FString path = FPaths::ConvertRelativePathToFull(blueprints.GetSessionBlueprintPath());
		EXPECT_TRUE(path.Contains(TEXT("/blueprints/"))) << TCHAR_TO_UTF8(*path);
	}
}

/** Otherwise, a client could replace existing blueprints by huge ones until the game cannot be saved. */
TEST(BlueprintFiles, GrowOnlyIfSavesStillFitOnTheDisk)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	ASSERT_TRUE(StoreFloors(world, TEXT("Hut")));
	const TGuardValue<TOptional<uint64>> fullDisk(FProcessFacts::Get().FreeDiskSpace, 1 << 20);
	EXPECT_TRUE(StorePieces(world, TEXT("Hut"), 100));
	EXPECT_FALSE(StorePieces(world, TEXT("Hut"), 4000));
}

TEST(BlueprintFiles, AreInTheFolderThatTheHostNames)
{
	const FString before = FCommandLine::Get();
	const FString folder = FPaths::ConvertRelativePathToFull(UQPSaveSystem::GetSaveDirectoryPath() / TEXT("New/Shared"));
	FCommandLine::Set(*(TEXT("-QPBlueprintDir=") + folder));
	{
		const FTestWorld world({.Map = TEXT("FlatGround")});
		EXPECT_TRUE(FPaths::DirectoryExists(folder)) << "the host can put files into it";
	}
	ASSERT_TRUE(FFileHelper::SaveStringToFile(TEXT("A file"), *(folder / TEXT("File"))));
	FCommandLine::Set(*(TEXT("-QPBlueprintDir=") + folder / TEXT("File")));
	{
		const FLogCapture log;
		const FTestWorld world({.Map = TEXT("FlatGround")});
		EXPECT_TRUE(log.Contains(*(TEXT("Failed to create Blueprint Directory: ") + folder / TEXT("File"))));
	}
	FCommandLine::Set(*before);
}

namespace
{
	FString DescribeMenu(const AQPBlueprintSubsystem& blueprints)
	{
		FString text;
		TArray<UQPBlueprintCategory*> categories;
		blueprints.GetAllBlueprintCategories(categories);
		for (const UQPBlueprintCategory* const category : categories)
		{
			text += category->IsUndefined() ? TEXT("*") : category->GetCategoryNameFromInstanceAsString();
			for (const UQPBlueprintSubCategory* const subCategory : category->GetSubCategories())
			{
				text += subCategory->IsUndefined() ? TEXT("/*:")
												   : TEXT("/") + subCategory->GetCategoryNameFromInstanceAsString() + TEXT(":");
				for (const UQPBlueprintDescriptor* const descriptor : subCategory->GetDescriptors())
				{
					text += TEXT(" ") + descriptor->GetBlueprintNameAsString();
				}
			}
			text += TEXT("; ");
		}
		return text;
	}
}

TEST(BlueprintMenu, KeepsThePlayersOrder)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPGameState::Find(world)->SetSessionName(TEXT("Menu"));
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	for (const TCHAR* const name : {TEXT("A"), TEXT("B"), TEXT("C"), TEXT("D")})
	{
		ASSERT_TRUE(StoreFloors(world, name));
	}
	UQPBlueprintCategory* const halls = blueprints.CreateBlueprintCategory(FText::FromString(TEXT("Halls")), 1, 0);
	UQPBlueprintSubCategory* const small = blueprints.CreateBlueprintSubCategory(FText::FromString(TEXT("Small")), 0);
	halls->AddSubCategory(small);
	UQPBlueprintSubCategory* const rest = blueprints.GetSubCategoryForUndefined();
	const auto find = [&](const TCHAR* name) { return blueprints.GetBlueprintDescriptorByName(name); };
	small->SetBlueprintDescriptors({find(TEXT("C")), nullptr, find(TEXT("A"))});
	rest->SetBlueprintDescriptors({find(TEXT("D")), find(TEXT("B"))});
	blueprints.SetBlueprintCategories({halls, rest->GetParentCategory()});
	const FString order = TEXT("Halls/Small: C A; */*: D B; ");
	EXPECT_EQ(DescribeMenu(blueprints), order);
	world.Step();
	blueprints.RefreshBlueprintsAndDescriptors();
	EXPECT_EQ(DescribeMenu(blueprints), order);
	EXPECT_EQ(
		blueprints.FindCategoryWithNameAndPriority(TEXT("halls"), 0)->GetSubCategoryByNameAndPriority(TEXT("SMALL"), 1), nullptr);

	// A client sends its own order. It lacks a blueprint, contains an unknown one, and contains another one twice.
	FBlueprintCategoryRecord halls2;
	halls2.CategoryName = TEXT("Halls");
	halls2.SubCategoryRecords = {{TEXT("Small"), 0, 0, {TEXT("A"), TEXT("Z")}}, {TEXT("Tall"), 1, 0, {TEXT("B"), TEXT("A")}}};
	blueprints.SetCategoryRecords({halls2});
	EXPECT_EQ(DescribeMenu(blueprints), TEXT("Halls/Small: A C/Tall: B; */*: D; "));
	TArray<FBlueprintCategoryRecord> endless;
	endless.SetNum(5000);
	blueprints.SetCategoryRecords(endless);
	world.Step();
	blueprints.RefreshBlueprintsAndDescriptors();
	EXPECT_EQ(DescribeMenu(blueprints), TEXT("Halls/Small: A C/Tall: B; */*: D; "));
}

TEST(BlueprintMenu, ContainsNewBlueprintsWhenTheyAreAnnounced)
{
	FTestWorld world({.Map = TEXT("FlatGround")});
	AQPGameState::Find(world)->SetSessionName(TEXT("Announced"));
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	const TRooted<UMenuListener> listener;
	blueprints.OnBlueprintDescriptorUpdated.AddDynamic(listener, &UMenuListener::OnUpdated);
	ASSERT_TRUE(StoreFloors(world, TEXT("A")));
	EXPECT_EQ(listener->Menu, TEXT("A "));

	// Another program adds a file.
	const FString folder = blueprints.GetSessionBlueprintPath();
	IFileManager::Get().Copy(*(folder / TEXT("B.qbp")), *(folder / TEXT("A.qbp")));
	blueprints.RefreshBlueprintsAndDescriptors();
	EXPECT_EQ(listener->Menu, TEXT("A B "));
}
