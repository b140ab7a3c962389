#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintSubsystem.h"
#include "Blueprints/QPBuildableBlueprintDesigner.h"
#include "ContentBench.h"
#include "Decor/Signs/QPBuildableWidgetSign.h"
#include "DrawnFactory.h"
#include "Engine/Texture2D.h"
#include "SampleContent.h"
#include "Templates/UniquePtr.h"
#include "TestWorld.h"

#include <gtest/gtest.h>

/** Adds content with its own icon, so that the icons after it get other numbers. */
static TUniquePtr<FContentFolder> AddIcon(const TCHAR* root, const char* json)
{
	TUniquePtr<FContentFolder> folder = MakeUnique<FContentFolder>(root);
	folder->Write(TEXT("Icons.json"), json);
	return folder;
}

TEST(BlueprintSigns, KeepTheirIconsWhenIconIdsChange)
{
	const TUniquePtr<FContentFolder> stars = AddIcon(TEXT("/Stars/"),
		R"({ "StarIcons": { "type": "QPIconLibrary", "mIconData": [{ "ID": 1, "Texture": "Tex_Star", "IconType": "ESIT_Custom" }] },
			"Tex_Star": { "type": "Texture2D" } })");
	const auto findStar = [](const FTestWorld& world)
	{
		return AQPIconDatabaseSubsystem::Get(static_cast<UWorld*>(world))
			->GetIconIDForTexture(LoadObject<UObject>(nullptr, TEXT("/Stars/Tex_Star.Tex_Star")));
	};
	FBlueprintRecord record;
	record.BlueprintName = TEXT("Sign");
	FBlueprintHeader header;
	int32 oldNumber = 0;
	{
		FTestWorld world({.Map = TEXT("FlatGround")});
		AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
		AQPBuildableBlueprintDesigner* const designer =
			world->SpawnActor<AQPBuildableBlueprintDesigner>(FDrawnFactory::Origin.GetLocation(), FRotator::ZeroRotator);
		AQPBuildableWidgetSign* const sign = world->SpawnActorDeferred<AQPBuildableWidgetSign>(
			LoadSample<AQPBuildable>(TEXT("Signs/Build_SmallSign")), FDrawnFactory::Origin);
		sign->SetInsideBlueprintDesigner(designer);
		sign->FinishSpawning(FDrawnFactory::Origin);
		FPrefabSignData data;
		sign->GetSignPrefabData(data);
		oldNumber = findStar(world);
		data.TextElementData.Add(TEXT("Title"), TEXT("To the Stars"));
		data.IconElementData.Add(TEXT("Icon"), oldNumber);
		sign->SetPrefabSignData(data);
		record.IconID = AQPIconDatabaseSubsystem::Get(static_cast<UWorld*>(world))->ResolveLocalIconId(oldNumber);
		header = blueprints.WriteBlueprintToArchive(record, FDrawnFactory::Origin, {sign}, FIntVector(4, 4, 4));
		ASSERT_TRUE(header.IsValid());
	}
	const TUniquePtr<FContentFolder> apples = AddIcon(TEXT("/Apples/"),
		R"({ "AppleIcons": { "type": "QPIconLibrary", "mIconData": [{ "ID": 1, "Texture": "Tex_Apple", "IconType": "ESIT_Custom" }] },
			"Tex_Apple": { "type": "Texture2D" } })");
	FTestWorld world({.Map = TEXT("FlatGround")});
	ASSERT_NE(findStar(world), oldNumber);
	AQPBlueprintSubsystem& blueprints = *AQPBlueprintSubsystem::Get(world);
	UQPBlueprintDescriptor* const descriptor = blueprints.StoreBlueprintDescriptor(record, header);
	EXPECT_EQ(descriptor->GetIconID(), findStar(world));
	EXPECT_EQ(GetNameSafe(descriptor->GetSmallIconFromInstance()), TEXT("Tex_Star")) << "in the menu, too";
	TArray<AQPBuildable*> copies;
	ASSERT_TRUE(blueprints.LoadStoredBlueprint(descriptor, FTransform(FVector(0, 0, 200)), copies, false, nullptr));
	ASSERT_EQ(copies.Num(), 1);
	world.Step();
	FPrefabSignData data;
	CastChecked<AQPBuildableWidgetSign>(copies[0])->GetSignPrefabData(data);
	EXPECT_EQ(data.TextElementData.FindRef(TEXT("Title")), TEXT("To the Stars"));
	EXPECT_EQ(data.IconElementData.FindRef(TEXT("Icon")), findStar(world));
}
