#include "ContentBench.h"
#include "Interface/QPIconLibrary.h"
#include "Templates/UniquePtr.h"
#include "UObject/ObjectGlobals.h"

#include <gtest/gtest.h>

TEST(IconLibrary, HasAllIconsOfTheSampleGame)
{
	UQPIconLibrary* const library = LoadObject<UQPIconLibrary>(nullptr, TEXT("/Game/Signs/Icons_Game.Icons_Game"));
	const TArray<FIconData> before = library->GetIconData();
	const FString report = library->CompileIconDatabase();
	EXPECT_EQ(library->GetIconData().Num(), before.Num()) << "add these to Icons.json: " << testing::PrintToString(report);
	EXPECT_TRUE(report.Contains(TEXT("-Removed 0 Stale Icons"))) << testing::PrintToString(report);
}

TEST(IconLibrary, AddsEachNewIconOnce)
{
	const TUniquePtr<FContentFolder> content = MakeUnique<FContentFolder>(TEXT("/Toys/"));
	content->Write(TEXT("Toys.json"), R"({
		"Tex_Ball": { "type": "Texture2D" },
		"Tex_Kite": { "type": "Texture2D" },
		"Desc_Ball": { "parent": "QPItemDescriptor", "mDisplayName": "Ball", "mPersistentBigIcon": "Tex_Ball" },
		"Recipe_Ball": {
			"parent": "QPRecipe",
			"mIngredients": [{ "ItemClass": "Desc_Ball", "Amount": 1 }],
			"mProduct": [{ "ItemClass": "Desc_Ball", "Amount": 1 }]
		},
		"Toys": { "parent": "QPSchematic", "mUnlocks": [{ "class": "Unlock_Recipes", "mRecipes": ["Recipe_Ball"] }] },
		"Icons": { "type": "QPIconLibrary", "mCustomIconData": [{ "Texture": "Tex_Kite", "IconName": "Kite" }] }
	})");
	UQPIconLibrary* const library = LoadObject<UQPIconLibrary>(nullptr, TEXT("/Toys/Icons.Icons"));
	// Also loads the texture, because the database is compiled in an editor, where the textures are loaded.
	ASSERT_TRUE(library && LoadObject<UObject>(nullptr, TEXT("/Toys/Tex_Kite.Tex_Kite")));
	FString report = library->CompileIconDatabase();
	EXPECT_TRUE(report.Contains(TEXT("Found 2 Parts Icons")) && report.Contains(TEXT("+Added 1 New Parts Icons")))
		<< testing::PrintToString(report);
	const TArray<FIconData> icons = library->GetIconData();
	ASSERT_EQ(icons.Num(), 2);
	EXPECT_EQ(icons[0].ID, 1);
	EXPECT_EQ(UQPIconLibrary::GetIconNameFromIconData(icons[0]).ToString(), TEXT("Ball"));
	EXPECT_EQ(icons[1].ID, 2);
	EXPECT_EQ(UQPIconLibrary::GetIconNameFromIconData(icons[1]).ToString(), TEXT("Kite"));
	report = library->CompileIconDatabase();
	EXPECT_TRUE(report.Contains(TEXT("+Added 0 New Parts Icons")) && report.Contains(TEXT("+Added 0 New Custom Icons")));

	EXPECT_EQ(library->ClearIconDatabase(TEXT("please")), TEXT("Incorrect Password!"));
	EXPECT_EQ(library->GetIconData().Num(), 2);
	EXPECT_EQ(library->ClearIconDatabase(TEXT("wipeIconsNow")), TEXT("Icon Data Cleared!"));
	EXPECT_TRUE(library->GetIconData().IsEmpty());
}
