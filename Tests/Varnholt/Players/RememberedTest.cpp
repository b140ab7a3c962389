#include "Blueprint/UserWidget.h"
#include "Equipment/QPEquipment.h"
#include "FatalError.h"
#include "Framework/QPGameInstance.h"
#include "Framework/QPGameState.h"
#include "Items/QPItemCategory.h"
#include "Items/QPRecipe.h"
#include "Map/QPMapArea.h"
#include "Modules/ModuleManager.h"
#include "NetBench.h"
#include "Player/QPPlayerController.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPMessage.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPShoppingListObject.h"
#include "SaveArchives.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameUserSettings.h"

#include <gtest/gtest.h>

// What the game remembers for a player: changed on the player's own machine, kept by the server, back when the player comes back.

namespace
{
	constexpr const char* Content = R"({
		"Cat_Folded": { "parent": "QPItemCategory" },
		"Cat_Walls": { "parent": "QPCategory" },
		"Desc_Plate": { "parent": "QPItemDescriptor" },
		"Desc_Screw": { "parent": "QPItemDescriptor" },
		"Recipe_Wall": { "parent": "QPRecipe", "mProduct": [{ "ItemClass": "Desc_Wall", "Amount": 1 }],
			"mIngredients": [{ "ItemClass": "Desc_Plate", "Amount": 3 }, { "ItemClass": "Desc_Screw", "Amount": 2 }] },
		"Recipe_SteelWall": { "parent": "QPRecipe", "mProduct": [{ "ItemClass": "Desc_Wall", "Amount": 1 }] },
		"Build_Wall": { "parent": "QPBuildable" },
		"Desc_Wall": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Wall", "mSubCategories": ["Cat_Walls"] },
		"Material_Steel": { "parent": "QPFactoryCustomizationDescriptor_Material", "mBuildableMap": { "Build_Wall": "Recipe_SteelWall" } },
		"Schematic_Cup": { "parent": "QPSchematic", "mCost": [{ "ItemClass": "Desc_Plate", "Amount": 10 }] },
		"Message_Hello": { "type": "QPMessage" },
		"Message_Joke": { "type": "QPMessage", "mCanBeRepeated": true },
		"Widget_Help": { "parent": "UserWidget" },
		"Equip_Torch": { "parent": "QPEquipment" },
		"Skin_Red": { "parent": "QPPlayerEquipmentSkinCustomizationDesc", "EquipmentClass": "Equip_Torch", "mMaterialData": [null] },
		"Skin_Blue": { "parent": "QPPlayerEquipmentSkinCustomizationDesc", "EquipmentClass": "Equip_Torch", "mMaterialData": [null] },
		"Area_Beach": { "parent": "QPMapArea" }
	})";

	template <typename T>
	T* Load(const TCHAR* name)
	{
		T* const object = LoadObject<T>(nullptr, *FString::Printf(TEXT("/Remembered/%s.%s"), name, name));
		EXPECT_TRUE(object) << FString(name);
		return object;
	}
	UClass* LoadType(const TCHAR* name)
	{
		UClass* const type = LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/Remembered/%s.%s_C"), name, name));
		EXPECT_TRUE(type) << FString(name);
		return type;
	}

	class Remembered : public testing::Test
	{
	protected:
		static void SetUpTestSuite() { FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt")); }
		Remembered() { Folder.Write(TEXT("Remembered.json"), Content); }

		FNetMachine& Join(const TCHAR* name)
		{
			FNetMachine& client = Bench.AddClient(FString(TEXT("?Name=")) + name);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetOwn(client) && GetOwn(client)->GetNumHotbars() > 0; }));
			return client;
		}
		/** The client's copy of its own player. */
		AQPPlayerState* GetOwn(const FNetMachine& client) const
		{
			return client.GetController() ? client.GetController()->GetPlayerState<AQPPlayerState>() : nullptr;
		}
		AQPPlayerState* FindOnServer(const TCHAR* name) const
		{
			for (APlayerState* const player : Bench.Server->GetGameState()->PlayerArray)
			{
				if (player->GetPlayerName() == name)
				{
					return Cast<AQPPlayerState>(player);
				}
			}
			return nullptr;
		}

		const FContentFolder Folder{TEXT("/Remembered/")};
		FNetBench Bench{{.Map = TEXT("FlatGround"), .GameInstance = UQPGameInstance::StaticClass()}};
	};

	FString Names(const auto& objects)
	{
		return FString::JoinBy(
			objects, TEXT(" "), [](const auto& object) { return GetNameSafe(object).Replace(TEXT("_C"), TEXT("")); });
	}
	FString Numbers(const TArray<ERepresentationType>& types)
	{
		return FString::JoinBy(types, TEXT(" "), [](ERepresentationType type) { return FString::FromInt(int32(type)); });
	}

	/** What everybody knows of a player. */
	FString DescribeLooks(AQPPlayerState& player)
	{
		const FPlayerRules& rules = player.GetPlayerRules();
		return FString::Printf(TEXT("rules %d%d%d, areas %s, paint %s, helmet %s, skins %s"), rules.NoBuildCost, rules.FlightMode,
			rules.GodMode, *Names(player.GetPlayerVisitedAreas()), *player.GetCustomColorData().PrimaryColor.ToString(),
			*player.GetPlayerCustomizationData().PrimaryColor.ToString(),
			*Names(player.GetPlayerCustomizationData().EquipmentCustomizationDesc));
	}
	/** What only the player's own machine hears of. */
	FString DescribeProgress(const AQPPlayerState& player)
	{
		TArray<TSubclassOf<UQPRecipe>> recipes;
		player.GetNewRecipes(recipes);
		return FString::Printf(TEXT("new %s, heard %s, arms %d, bought %d"), *Names(recipes), *Names(player.GetPlayedMessages()),
			player.GetNumArmSlots(), player.IsPlayerSpecificSchematicPurchased(LoadType(TEXT("Schematic_Cup"))));
	}
	/** What a machine hears of when it meets the player. */
	FString DescribeScreens(const AQPPlayerState& player)
	{
		const FShoppingListSettings list = player.GetShoppingListSettings();
		bool isOpenedNow;
		return FString::Printf(
			TEXT("folded %s / %s / %s, hidden %s / %s, pinned %d, expanded %d, affordable %d, inventory first %d, list %d %.1f, "
				 "notes %s, opened %d, walls of %s / %s"),
			*Names(player.GetCollapsedItemCategories()), *Numbers(player.GetCollapsedMapCategories()),
			*FString::Join(player.GetCollapsedCustomMapCategories(), TEXT(" ")), *Numbers(player.GetFilteredOutMapTypes()),
			*Numbers(player.GetFilteredOutCompassTypes()), player.IsCentralStorageItemPinned(LoadType(TEXT("Desc_Plate"))),
			player.IsCentralStorageInventoryWidgetExpanded(), player.GetOnlyShowAffordableRecipes(),
			player.GetTakeFromInventoryBeforeCentralStorage(), list.RecipeListVisibilty, list.Size, *player.GetPrivateTodoList(),
			player.GetWidgetHasBeenOpened(LoadType(TEXT("Widget_Help")), isOpenedNow),
			*GetNameSafe(player.GetSavedMatDescForMaterialCategory(LoadType(TEXT("Cat_Folded")))),
			*GetNameSafe(
				const_cast<AQPPlayerState&>(player).GetSavedMatDescForBuildableCategory(nullptr, LoadType(TEXT("Cat_Walls")))));
	}
	FString Describe(AQPPlayerState& player)
	{
		return DescribeLooks(player) + TEXT("\n") + DescribeProgress(player) + TEXT("\n") + DescribeScreens(player);
	}

	/** Everything that a player can leave behind. */
	void ChangeAll(AQPPlayerState& player)
	{
		player.SetItemCategoryCollapsed(LoadType(TEXT("Cat_Folded")), true);
		player.SetMapCategoryCollapsed(ERepresentationType::RT_Train, true);
		player.SetCustomMapCategoryCollapsed(TEXT("Mines"), true);
		player.SetCustomMapCategoryCollapsed(TEXT("MINES"), true);
		player.SetMapFilter(ERepresentationType::RT_Crate, false);
		player.SetMapFilter(ERepresentationType::RT_Player, false);
		player.SetMapFilter(ERepresentationType::RT_Crate, true);
		player.SetCompassFilter(ERepresentationType::RT_Portal, false);
		player.SetCentralStorageItemPinned(LoadType(TEXT("Desc_Plate")), true);
		player.SetCentralStorageInventoryWidgetExpanded(false);
		player.SetOnlyShowAffordableRecipes(true);
		player.SetTakeFromInventoryBeforeCentralStorage(true);
		player.SetShoppingListSettings({.RecipeListVisibilty = true, .Size = 1.5f});
		player.SetPrivateTodoList(TEXT("Sleep"));
		player.SetWidgetHasBeenOpened(LoadType(TEXT("Widget_Help")), true);
		player.SetSavedMatDescForMaterialCategory(LoadType(TEXT("Cat_Folded")), LoadType(TEXT("Material_Steel")), true);
		player.MarkMessageAsPlayed(Load<UQPMessage>(TEXT("Message_Hello")));
		player.MarkMessageAsPlayed(Load<UQPMessage>(TEXT("Message_Joke")));
		player.RemoveRecipe(LoadType(TEXT("Recipe_Wall")));
		player.SetGodMode(true);
		player.SetPlayerCustomizationSlotData({FLinearColor::Green, FLinearColor::Blue});
		player.SetPlayerCustomizationData({.PrimaryColor = FLinearColor::Red});
		player.SetPlayerEquipmentCustomizationData(LoadType(TEXT("Equip_Torch")), LoadType(TEXT("Skin_Red")));
		player.SetPlayerEquipmentCustomizationData(LoadType(TEXT("Equip_Torch")), LoadType(TEXT("Skin_Blue")));
	}
}

TEST_F(Remembered, ComesBackWithThePlayer)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPPlayerState* const onServer = FindOnServer(TEXT("Ann"));
	onServer->AddNewRecipe(LoadType(TEXT("Recipe_Wall")));
	onServer->AddNewRecipe(LoadType(TEXT("Recipe_SteelWall")));
	onServer->AddArmSlots(2);
	onServer->GetPlayerVisitedAreas().Add(LoadType(TEXT("Area_Beach")));
	onServer->GiveAccessToPlayerSpecificSchematic(LoadType(TEXT("Schematic_Cup")));
	ChangeAll(*GetOwn(ann));
	Bench.Step(32);

	const FString everything = Describe(*onServer);
	EXPECT_EQ(everything,
		TEXT("rules 001, areas Area_Beach, paint (R=0.000000,G=1.000000,B=0.000000,A=1.000000), helmet "
			 "(R=1.000000,G=0.000000,B=0.000000,A=1.000000), skins Skin_Blue\n"
			 "new Recipe_SteelWall, heard Message_Hello, arms 3, bought 1\n"
			 "folded Cat_Folded / 10 / Mines, hidden 5 / 18, pinned 1, expanded 0, affordable 1, inventory first 1, list 1 1.5, "
			 "notes Sleep, opened 1, walls of Material_Steel_C / Material_Steel_C"));
	EXPECT_EQ(everything, Describe(*GetOwn(ann)));
	// Ben sees how Ann looks, and nothing else.
	AQPPlayerState* const bensCopy = Bench.FindCopy(ben, onServer);
	EXPECT_EQ(DescribeLooks(*onServer), DescribeLooks(*bensCopy));
	EXPECT_EQ(TEXT("new , heard , arms 1, bought 0"), DescribeProgress(*bensCopy));
	EXPECT_EQ(TEXT(""), bensCopy->GetPrivateTodoList());

	// A saved game gives it to another object, and that one to its successor.
	const TArray<uint8> saved = SaveObject(onServer);
	AQPPlayerState* const loaded = Bench.Server->SpawnActor<AQPPlayerState>();
	AQPPlayerState* const successor = Bench.Server->SpawnActor<AQPPlayerState>();
	FSaveReader reader(saved);
	loaded->Serialize(reader);
	EXPECT_EQ(everything, Describe(*loaded));
	loaded->CopyProperties(successor);
	EXPECT_EQ(everything, Describe(*successor));
	loaded->Destroy();
	successor->Destroy();

	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	EXPECT_EQ(everything, Describe(*GetOwn(Join(TEXT("Ann")))));
}
