#include "Blueprint/UserWidget.h"
#include "Containers/StringConv.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Equipment/QPEquipment.h"
#include "Framework/QPGameState.h"
#include "Inventory/QPInventoryComponent.h"
#include "Items/QPItemCategory.h"
#include "JoinedPlayers.h"
#include "ListListener.h"
#include "Map/QPMapArea.h"
#include "Misc/HexNumber.h"
#include "PlayersGame.h"
#include "Progression/QPMessage.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPShoppingListObject.h"
#include "Progression/QPUnlockSettings.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Recipes/QPWorkBench.h"
#include "Rooted.h"
#include "SaveArchives.h"
#include "Settings/QPAdvancedGameSettings.h"
#include "Settings/QPGameUserSettings.h"
#include "TestPlayer.h"
#include "TestWorld.h"

// Data that the game remembers for a player. It changes on the player's client, the server keeps it, and returning players get it back.

namespace
{
	constexpr const char* Content = R"({
		"Cat_Folded": { "parent": "QPItemCategory" },
		"Cat_Walls": { "parent": "QPCategory" },
		"Desc_Plate": { "parent": "QPItemDescriptor" },
		"OldList": { "parent": "QPShoppingListComponent", "mShoppingListRecipes": [
			{ "RecipeClass": "Recipe_Frame", "Amount": 2 }, { "RecipeClass": "Recipe_SteelWall", "Amount": 0 }] },
		"Desc_Screw": { "parent": "QPItemDescriptor" },
		"Desc_Frame": { "parent": "QPItemDescriptor" },
		"Recipe_Frame": { "parent": "QPRecipe", "mDisplayNameOverride": true, "mDisplayName": "Frame",
			"mProduct": [{ "ItemClass": "Desc_Frame", "Amount": 1 }],
			"mIngredients": [{ "ItemClass": "Desc_Plate", "Amount": 3 }, { "ItemClass": "Desc_Screw", "Amount": 2 }] },
		"Recipe_StoneWall": { "parent": "QPRecipe", "mProduct": [{ "ItemClass": "Desc_Wall", "Amount": 1 }] },
		"Recipe_Steel": { "parent": "QPCustomizationRecipe", "mProducedIn": ["Build_Wall"], "mCustomizationDesc": "Material_Steel" },
		"Recipe_SteelWall": { "parent": "QPRecipe", "mProducedIn": ["Build_Wall"], "mProduct": [{ "ItemClass": "Desc_Wall", "Amount": 1 }] },
		"Build_Wall": { "parent": "QPBuildable" },
		"Desc_Wall": { "parent": "QPBuildingDescriptor", "mBuildableClass": "Build_Wall", "mSubCategories": ["Cat_Walls"] },
		"Material_Steel": { "parent": "QPFactoryCustomizationDescriptor_Material", "IsCategoryDefault": true, "mBuildableMap": { "Build_Wall": "Recipe_SteelWall" } },
		"Material_Stone": { "parent": "QPFactoryCustomizationDescriptor_Material" },
		"Schematic_Cup": { "parent": "QPSchematic", "mCost": [{ "ItemClass": "Desc_Plate", "Amount": 10 }] },
		"Message_Hello": { "type": "QPMessage" },
		"Message_Joke": { "type": "QPMessage", "mCanBeRepeated": true },
		"Widget_Help": { "parent": "UserWidget" },
		"Equip_Torch": { "parent": "QPEquipment" },
		"Skin_Red": { "parent": "QPPlayerEquipmentSkinCustomizationDesc", "EquipmentClass": "Equip_Torch", "mMaterialData": [null] },
		"Skin_Blue": { "parent": "QPPlayerEquipmentSkinCustomizationDesc", "EquipmentClass": "Equip_Torch", "mMaterialData": [null] },
		"Equip_Drum": { "parent": "QPEquipment" },
		"Skin_Drum": { "parent": "QPPlayerEquipmentSkinCustomizationDesc", "EquipmentClass": "Equip_Drum", "mMaterialData": [null] },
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

	class Remembered : public FJoinedPlayersTest
	{
	protected:
		explicit Remembered(EHost host = EHost::Dedicated) : FJoinedPlayersTest(TEXT("FlatGround"), host)
		{
			Folder.Write(TEXT("Remembered.json"), Content);
		}

		const FContentFolder Folder{TEXT("/Remembered/")};
	};

	class RememberedByBothHosts : public Remembered, public testing::WithParamInterface<EHost>
	{
	protected:
		RememberedByBothHosts() : Remembered(GetParam())
		{
			EXPECT_TRUE(Bench.StepUntil([this] { return GetState(Machine) && GetBody(Machine); }));
			Player = GetState(Machine);
			OnServer = FindOnServer(*Player->GetPlayerName());
		}

		/** Computer of the player: the host's, or that of a guest */
		FNetMachine& Machine = GetParam() == EHost::Playing ? Bench.Server : Join(TEXT("Ann"));
		AQPPlayerState* Player = nullptr;
		AQPPlayerState* OnServer = nullptr;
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

	/** Describes the data that all clients have about a player. */
	FString DescribeLooks(AQPPlayerState& player)
	{
		const FPlayerRules& rules = player.GetPlayerRules();
		return FString::Printf(TEXT("rules %d%d%d, areas %s, paint %s, helmet %s, skins %s"), rules.NoBuildCost, rules.FlightMode,
			rules.GodMode, *Names(player.GetPlayerVisitedAreas()), *player.GetCustomColorData().PrimaryColor.ToString(),
			*player.GetPlayerCustomizationData().PrimaryColor.ToString(),
			*Names(player.GetPlayerCustomizationData().EquipmentCustomizationDesc));
	}
	/** Describes the data that only the player's own client receives. */
	FString DescribeProgress(const AQPPlayerState& player)
	{
		TArray<TSubclassOf<UQPRecipe>> recipes;
		player.GetNewRecipes(recipes);
		return FString::Printf(TEXT("new %s, heard %s, arms %d, bought %d"), *Names(recipes), *Names(player.GetPlayedMessages()),
			player.GetNumArmSlots(), player.IsPlayerSpecificSchematicPurchased(LoadType(TEXT("Schematic_Cup"))));
	}
	/** Describes the data that a client receives only once, together with the new player state. */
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

	/** Gives the player what only the server can give. */
	void GiveAll(AQPPlayerState& onServer)
	{
		onServer.AddNewRecipe(LoadType(TEXT("Recipe_Frame")));
		onServer.AddNewRecipe(LoadType(TEXT("Recipe_SteelWall")));
		onServer.AddArmSlots(2);
		onServer.GetPlayerVisitedAreas().Add(LoadType(TEXT("Area_Beach")));
		onServer.GiveAccessToPlayerSpecificSchematic(LoadType(TEXT("Schematic_Cup")));
	}
	/** Changes all data that the server keeps for a player. */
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
		player.RemoveRecipe(LoadType(TEXT("Recipe_Frame")));
		player.SetNoBuildCost(true);
		player.SetFlightMode(true);
		player.SetGodMode(true);
		player.SetPlayerCustomizationSlotData({FLinearColor::Green, FLinearColor::Blue});
		player.SetPlayerCustomizationData({.PrimaryColor = FLinearColor::Red});
		player.SetPlayerEquipmentCustomizationData(LoadType(TEXT("Equip_Torch")), LoadType(TEXT("Skin_Red")));
		player.SetPlayerEquipmentCustomizationData(LoadType(TEXT("Equip_Drum")), LoadType(TEXT("Skin_Drum")));
		player.SetPlayerEquipmentCustomizationData(LoadType(TEXT("Equip_Torch")), LoadType(TEXT("Skin_Blue")));
	}
	/** Description after GiveAll and ChangeAll. */
	const TCHAR* const Everything =
		TEXT("rules 111, areas Area_Meadows Area_Beach, paint (R=0.000000,G=1.000000,B=0.000000,A=1.000000), helmet "
			 "(R=1.000000,G=0.000000,B=0.000000,A=1.000000), skins Skin_Blue Skin_Drum\n"
			 "new Recipe_SteelWall, heard Message_Hello, arms 3, bought 1\n"
			 "folded Cat_Folded / 10 / Mines, hidden 5 / 18, pinned 1, expanded 0, affordable 1, inventory first 1, list 1 1.5, "
			 "notes Sleep, opened 1, walls of Material_Steel_C / Material_Steel_C");

	/** Reverses all changes of ChangeAll that players can reverse. */
	void ChangeBack(AQPPlayerState& player)
	{
		player.SetItemCategoryCollapsed(LoadType(TEXT("Cat_Folded")), false);
		player.SetMapCategoryCollapsed(ERepresentationType::RT_Train, false);
		player.SetCustomMapCategoryCollapsed(TEXT("Mines"), false);
		player.SetMapFilter(ERepresentationType::RT_Player, true);
		player.SetCompassFilter(ERepresentationType::RT_Portal, true);
		player.SetCentralStorageItemPinned(LoadType(TEXT("Desc_Plate")), false);
		player.SetCentralStorageInventoryWidgetExpanded(true);
		player.SetOnlyShowAffordableRecipes(false);
		player.SetTakeFromInventoryBeforeCentralStorage(false);
		player.SetShoppingListSettings({});
		player.SetPrivateTodoList(FString());
		player.SetNoBuildCost(false);
		player.SetFlightMode(false);
		player.SetGodMode(false);
		player.SetPlayerEquipmentCustomizationData(LoadType(TEXT("Equip_Torch")), nullptr);
	}
}

TEST_F(Remembered, PlayerDataIsRestoredAfterRejoining)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	AQPPlayerState* const onServer = FindOnServer(TEXT("Ann"));
	EXPECT_EQ(
		onServer->GetPawn<AQPCharacterPlayer>()->GetInventory()->GetSizeLinear(), GetState(ann)->GetNumObservedInventorySlots());
	ASSERT_TRUE(Bench.StepUntil([&] { return onServer->GetPlayerVisitedAreas().Num() == 1; }));
	GiveAll(*onServer);
	const AQPEquipment* const torch = CastChecked<AQPEquipment>(LoadType(TEXT("Equip_Torch"))->GetDefaultObject());
	EXPECT_TRUE(onServer->GetAndSetFirstTimeEquipped(torch));
	ChangeAll(*GetState(ann));
	Bench.Settle(32);

	const FString everything = Describe(*onServer);
	EXPECT_EQ(everything, Everything);
	EXPECT_EQ(everything, Describe(*GetState(ann)));
	// Ben's client receives only how Ann looks.
	AQPPlayerState* const bensCopy = Bench.FindCopy(ben, onServer);
	EXPECT_EQ(DescribeLooks(*onServer), DescribeLooks(*bensCopy));
	EXPECT_EQ(TEXT("new , heard , arms 1, bought 0"), DescribeProgress(*bensCopy));
	EXPECT_EQ(TEXT(""), Bench.FindCopy(Join(TEXT("Cat")), onServer)->GetPrivateTodoList()) << "nor do those who come later";

	// The data survives a saved game, and the copy from one player state to the next.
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
	FNetMachine& again = Join(TEXT("Ann"));
	EXPECT_EQ(everything, Describe(*GetState(again)));
	EXPECT_FALSE(GetState(again)->GetAndSetFirstTimeEquipped(torch));
}

INSTANTIATE_TEST_SUITE_P(Hosts, RememberedByBothHosts, testing::ValuesIn(BothHosts), testing::PrintToStringParamName());

TEST_P(RememberedByBothHosts, LastChoicesOfHostAndClientReachTheServer)
{
	ASSERT_TRUE(Bench.StepUntil([&] { return OnServer->GetPlayerVisitedAreas().Num() == 1; }));
	GiveAll(*OnServer);
	// ChangeAll makes steel the material of new walls. This also changes the walls in the hotbars, even in this one, which is not active.
	OnServer->GetHotbarAtIndex(1)->SetRecipeShortcutAtIndex(4, LoadType(TEXT("Recipe_StoneWall")));
	Bench.Settle(32);
	ChangeAll(*Player);
	Player->SetPublicTodoList(TEXT("Build"));
	GetController(Machine)->AddPlayerColorPreset(INVTEXT("Brick"), FLinearColor::Red);
	Bench.Settle(32);
	EXPECT_EQ(Describe(*OnServer), Everything);
	EXPECT_EQ(OnServer->GetPublicTodoList(), TEXT("Build"));
	const AQPGameState* const game = AQPGameState::Find(Bench.Server);
	ASSERT_EQ(game->GetPlayerColorPresets().Num(), 1);
	EXPECT_EQ(CastChecked<UQPRecipeShortcut>(OnServer->GetHotbarAtIndex(1)->GetShortcutAtIndex(4))->GetRecipe(),
		LoadType(TEXT("Recipe_SteelWall")));

	// The player builds some of what is on the shopping list.
	UQPShoppingListObject_Class* const wish = NewObject<UQPShoppingListObject_Class>(Player->GetShoppingListComponent());
	wish->Init(LoadType(TEXT("Recipe_Frame")), 5);
	OnServer->Client_OnRecipeConstructed(LoadType(TEXT("Recipe_Frame")), 2);
	EXPECT_TRUE(Bench.StepUntil([wish] { return wish->GetAmount() == 3; }));

	ChangeBack(*Player);
	GetController(Machine)->RemovePlayerColorPresetAtIndex(0);
	Bench.Settle(32);
	EXPECT_TRUE(game->GetPlayerColorPresets().IsEmpty());
	EXPECT_TRUE(DescribeLooks(*OnServer).StartsWith(TEXT("rules 000, "))) << DescribeLooks(*OnServer);
	EXPECT_TRUE(DescribeLooks(*OnServer).EndsWith(TEXT("skins Skin_Drum"))) << DescribeLooks(*OnServer);
	EXPECT_EQ(DescribeScreens(*OnServer),
		TEXT("folded  /  / , hidden  / , pinned 0, expanded 1, affordable 0, inventory first 0, list 0 0.0, notes , opened 1, "
			 "walls of Material_Steel_C / Material_Steel_C"));
}

TEST_P(RememberedByBothHosts, PlayerRulesFromTheOptionsAreApplied)
{
	UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	for (const int32 choice : {2, 1, 0})
	{
		options->ForceSetOptionValue(TEXT("QP.PlayerRules.CreatureHostilityMode"), FVariant(choice), nullptr);
		options->ForceSetOptionValue(TEXT("QP.PlayerRules.KeepInventory"), FVariant(choice), nullptr);
		Bench.Settle();
		EXPECT_EQ(int32(OnServer->GetCreatureHostility()), choice);
		EXPECT_EQ(int32(OnServer->GetKeepInventoryMode()), choice);
	}
}

TEST_F(Remembered, FastChangesAreNotUndoneByLag)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	FString notes;
	for (int32 change = 1; change <= 40; ++change)
	{
		// Ann changes her notes and color in the first rounds. Late answers of the server must not undo that afterwards.
		const float shade = float(FMath::Min(change, 8));
		if (change <= 8)
		{
			notes += TEXT("x");
			GetState(ann)->SetPrivateTodoList(notes);
			GetState(ann)->SetPlayerCustomizationSlotData({FLinearColor(shade, 0, 0), FLinearColor::Blue});
		}
		Bench.Step(3);
		ASSERT_EQ(notes, GetState(ann)->GetPrivateTodoList());
		ASSERT_EQ(shade, GetState(ann)->GetCustomColorData().PrimaryColor.R);
	}
	EXPECT_EQ(notes, FindOnServer(TEXT("Ann"))->GetPrivateTodoList());
}

TEST_F(Remembered, SharedNotesAreInSyncAfterSimultaneousEdits)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	FString notes;
	for (int32 change = 0; change < 8; ++change)
	{
		notes += TEXT("x");
		GetState(ann)->SetPublicTodoList(notes);
		GetState(ben)->SetPublicTodoList(TEXT("Ben's ") + notes);
		Bench.Step(3);
		ASSERT_EQ(notes, GetState(ann)->GetPublicTodoList()) << "she still writes";
	}
	Bench.Settle(48);
	const FString agreed = FindOnServer(TEXT("Ann"))->GetPublicTodoList();
	EXPECT_TRUE(agreed.EndsWith(notes)) << agreed;
	for (const FNetMachine* const reader : {&ann, &ben, &Join(TEXT("Cat"))})
	{
		EXPECT_TRUE(Bench.StepUntil([&] { return agreed == GetState(*reader)->GetPublicTodoList(); }));
	}

	const TRooted<UListListener> listener;
	listener->Listen(*GetState(ann));
	GetState(ann)->SetPublicTodoList(TEXT("Rest"));
	Bench.Step(3 * Second);
	EXPECT_EQ(TEXT("notes"), listener->Take());
}

static FString Describe(const UQPShoppingListComponent& list)
{
	TArray<UQPShoppingListObject*> objects;
	list.GetShoppingListObjects(objects);
	return FString::JoinBy(objects, TEXT(" "),
			   [](const UQPShoppingListObject* object)
			   { return FString::Printf(TEXT("%s %d"), *GetNameSafe(object->GetIdentifierObject()), object->GetAmount()); }) +
		   TEXT(", cost ") +
		   FString::JoinBy(list.GetShoppingListCost(), TEXT(" "),
			   [](const FItemAmount& item) { return FString::Printf(TEXT("%s %d"), *GetNameSafe(item.ItemClass), item.Amount); });
}

TEST_F(Remembered, ShoppingListShrinksAsThePlayerBuilds)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	UQPShoppingListComponent* const list = GetState(ann)->GetShoppingListComponent();
	const TRooted<UListListener> listener;
	listener->Listen(*list);

	UQPShoppingListObject_Class* const frame = NewObject<UQPShoppingListObject_Class>(list);
	frame->SetSubClass(LoadType(TEXT("Recipe_Frame")));
	frame->SetAmount(7);
	frame->SetAmount(7);
	frame->DecreaseAmount(3);
	NewObject<UQPShoppingListObject_Class>(list)->Init(LoadType(TEXT("Schematic_Cup")), 1);
	EXPECT_EQ(TEXT("+Frame list ~Frame list + list"), listener->Take());
	const FString everything(TEXT("Recipe_Frame_C 4 Schematic_Cup_C 1, cost Desc_Plate_C 22 Desc_Screw_C 8"));
	EXPECT_EQ(everything, Describe(*list));

	Bench.Settle();
	const TArray<uint8> saved = SaveObject(FindOnServer(TEXT("Ann"))->GetShoppingListComponent());
	FSaveReader reader(saved);
	UQPShoppingListComponent* const loaded = NewObject<UQPShoppingListComponent>(Bench.Server->SpawnActor<AQPPlayerState>());
	loaded->Serialize(reader);
	loaded->SetupInitialShoppingListObjectForClassEntries();
	EXPECT_EQ(everything, Describe(*loaded));

	Bench.RemoveClient(ann);
	EXPECT_TRUE(Bench.StepUntil([&] { return !FindOnServer(TEXT("Ann")); }, 200));
	UQPShoppingListComponent* const again = GetState(Join(TEXT("Ann")))->GetShoppingListComponent();
	EXPECT_EQ(everything, Describe(*again));

	const TRooted<UListListener> second;
	second->Listen(*again);
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	body->GetInventory()->AddStack(FInventoryStack(3, LoadType(TEXT("Desc_Plate"))));
	body->GetInventory()->AddStack(FInventoryStack(2, LoadType(TEXT("Desc_Screw"))));
	Bench.Settle();
	EXPECT_EQ(TEXT("list"), second->Take()) << "the player has more now";
	UQPWorkBench* const bench = NewObject<UQPWorkBench>(body);
	bench->SetWorkBenchUser(body);
	bench->SetRecipe(LoadType(TEXT("Recipe_Frame")));
	bench->Produce(1000.f);
	Bench.Settle();
	EXPECT_EQ(TEXT("~Frame list"), second->Take());
	FindOnServer(TEXT("Ann"))->Client_OnRecipeConstructed(LoadType(TEXT("Recipe_Frame")), 5);
	Bench.Settle();
	EXPECT_EQ(TEXT("-Frame list"), second->Take());
	again->UpdateShoppingList();
	again->UpdateShoppingList();
	Bench.Settle();
	EXPECT_EQ(TEXT("list"), second->Take());
	NewObject<UQPShoppingListObject_Class>(again)->Init(LoadType(TEXT("Recipe_Frame")), 2);
	second->Take();
	again->ClearShoppingList();
	EXPECT_EQ(TEXT("- list -Frame list cleared list"), second->Take());
	EXPECT_EQ(TEXT(", cost "), Describe(*again));

	UQPShoppingListObject_Class* const cup = NewObject<UQPShoppingListObject_Class>(again);
	cup->Init(LoadType(TEXT("Schematic_Cup")), 2);
	cup->SetAmount(-3);
	EXPECT_EQ(TEXT(", cost "), Describe(*again));
	cup->IncreaseAmount(1);
	EXPECT_EQ(TEXT("Schematic_Cup_C 1, cost Desc_Plate_C 10"), Describe(*again));
}

TEST_F(Remembered, CheckmarkIsLostWhenThePlayerIsRenamed)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPPlayerState* const onServer = FindOnServer(TEXT("Ann"));
	AQPSchematicManager* const schematics = AQPSchematicManager::Get(Bench.Server.GetWorld());
	UClass* const camper = UQPUnlockSettings::GetCheckmarkSchematicClass();
	const auto buy = [&]
	{
		const TRooted<UQPShoppingListObject_Class> wish(
			NewObject<UQPShoppingListObject_Class>(GetState(ann)->GetShoppingListComponent()));
		wish->Init(camper, 1);
		schematics->GiveAccessToSchematic(camper, onServer->GetPawn<AQPCharacterPlayer>());
		Bench.Settle();
		EXPECT_TRUE(GetState(ann)->IsPlayerSpecificSchematicPurchased(camper));
		EXPECT_EQ(0, wish->GetAmount()) << "the player's own machine has heard of it";
	};
	buy();
	onServer->SetPlayerName(TEXT("Anna"));
	EXPECT_FALSE(onServer->IsPlayerSpecificSchematicPurchased(camper));
	onServer->OnReactivated();
	Bench.Settle();
	buy();
}

TEST_F(Remembered, HotbarsBuildWithTheChosenMaterial)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPPlayerState* const onServer = FindOnServer(TEXT("Ann"));
	UClass* const walls = LoadType(TEXT("Cat_Walls"));
	UClass* const steel = LoadType(TEXT("Material_Steel"));
	EXPECT_FALSE(onServer->GetSavedMatDescForBuildableCategory(nullptr, walls)) << "nothing can be built of it";
	AQPRecipeManager* const recipes = AQPRecipeManager::Get(Bench.Server.GetWorld());
	recipes->AddAvailableRecipe(LoadType(TEXT("Recipe_SteelWall")));
	recipes->AddAvailableRecipe(LoadType(TEXT("Recipe_Steel")));
	EXPECT_EQ(steel, onServer->GetSavedMatDescForBuildableCategory(nullptr, walls));

	UQPPlayerHotbar* const hotbar = onServer->GetHotbarAtIndex(0);
	hotbar->SetRecipeShortcutAtIndex(4, LoadType(TEXT("Recipe_StoneWall")));
	hotbar->SetRecipeShortcutAtIndex(5, LoadType(TEXT("Recipe_Frame")));
	Bench.Settle();
	GetState(ann)->SetSavedMatDescForMaterialCategory(walls, steel, true);
	Bench.Settle();
	EXPECT_EQ(LoadType(TEXT("Recipe_SteelWall")), CastChecked<UQPRecipeShortcut>(hotbar->GetShortcutAtIndex(4))->GetRecipe());
	EXPECT_EQ(LoadType(TEXT("Recipe_Frame")), CastChecked<UQPRecipeShortcut>(hotbar->GetShortcutAtIndex(5))->GetRecipe());

	// Players can change only their own hotbars. Ben's altered client tries to change Ann's.
	FNetMachine& ben = Join(TEXT("Ben"));
	struct
	{
		UQPPlayerHotbar* Hotbar;
		int32 Index = 4;
		UClass* Recipe = LoadType(TEXT("Recipe_Frame"));
	} call{Bench.FindCopy(ben, onServer)->GetHotbarAtIndex(0)};
	ASSERT_TRUE(call.Hotbar);
	GetState(ben)->ProcessEvent(GetState(ben)->FindFunctionChecked(TEXT("Server_UpdateRecipeShortcut")), &call);
	Bench.Settle();
	EXPECT_EQ(LoadType(TEXT("Recipe_SteelWall")), CastChecked<UQPRecipeShortcut>(hotbar->GetShortcutAtIndex(4))->GetRecipe());

	UClass* const stone = LoadType(TEXT("Material_Stone"));
	GetState(ann)->SetSavedMatDescForMaterialCategory(walls, stone, true);
	EXPECT_EQ(stone, GetState(ann)->GetSavedMatDescForMaterialCategory(walls)) << "she may change her mind";
}

TEST(ShoppingList, OfAnOldSaveIsGivenToTheHost)
{
	const FContentFolder folder(TEXT("/Remembered/"));
	folder.Write(TEXT("Remembered.json"), Content);
	FTestWorld world({.Map = TEXT("FlatGround"), .GameMode = APlayersGameMode::StaticClass()});
	const FTestPlayer host(world);
	AQPPlayerState* const loaded = world.Spawn<AQPPlayerState>();
	UQPShoppingListComponent* const old = NewObject<UQPShoppingListComponent>(loaded, LoadType(TEXT("OldList")));
	IQPSaveInterface::Execute_PostLoadGame(old, 30, 0);
	loaded->GetShoppingListComponent()->CopyShoppingListComponent(old);
	EXPECT_EQ(TEXT(", cost "), Describe(*loaded->GetShoppingListComponent())) << "it is nobody's yet";

	loaded->SetOwner(host.Get());
	loaded->OnReactivated();
	EXPECT_EQ(TEXT("Recipe_Frame_C 2, cost Desc_Plate_C 6 Desc_Screw_C 4"), Describe(*loaded->GetShoppingListComponent()));
}

TEST(OnlineAccounts, OfOldSavesAreRecognized)
{
	const FTestWorld world;
	AQPPlayerState* const player = world->SpawnActor<AQPPlayerState>();
	const FString half(TEXT("000102030405060708090a0b0c0d0e0f"));
	const struct
	{
		const TCHAR* Type;
		FString Text;
		/** Empty if the text is no account of that service. The id then stays as it is. */
		const TCHAR* Bytes;
	} cases[] = {{TEXT("STEAM"), TEXT("76561197960265729"), TEXT("0100000001001001")},
		{TEXT("EOS"), half, TEXT("01000102030405060708090a0b0c0d0e0f")},
		{TEXT("MCP"), half + TEXT("|") + half, TEXT("03000102030405060708090a0b0c0d0e0f000102030405060708090a0b0c0d0e0f")},
		{TEXT("STEAM"), TEXT("7656abc"), TEXT("")}, {TEXT("EOS"), TEXT("0001"), TEXT("")}, {TEXT("OTHER"), TEXT("7"), TEXT("")}};
	for (const auto& [type, text, bytes] : cases)
	{
		const FTCHARToUTF8 utf8(*text);
		const FUniqueNetIdRepl old(FName(type), TArray<uint8>(reinterpret_cast<const uint8*>(utf8.Get()), utf8.Length()));
		player->SetUniqueId(old);
		player->SetClientIdentity(FClientIdentityInfo());
		IQPSaveInterface::Execute_PostLoadGame(player, 46, 0);
		const bool isAccount = *bytes != 0;
		EXPECT_EQ(isAccount, player->GetUniqueId().IsV2()) << text;
		EXPECT_EQ(isAccount, !player->GetClientIdentity().IsEmpty()) << text;
		EXPECT_EQ(isAccount ? FString(bytes) : BytesToHexLower(old.ReplicationData.GetData(), old.ReplicationData.Num()),
			BytesToHexLower(player->GetUniqueId().ReplicationData.GetData(), player->GetUniqueId().ReplicationData.Num()));
	}
}

TEST_F(Remembered, EachPlayerHasTheirOwnRules)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	const auto getRules = [](UWorld* world) { return world->GetSubsystem<UQPAdvancedGameSettings>(); };
	const FString god(TEXT("QP.PlayerRules.GodMode"));

	// Ann turns god mode on in the menu. Before the server has answered, she turns it off and on again.
	getRules(ann)->SetBoolOptionValue(god, true);
	getRules(ann)->ApplyChanges();
	for (const bool isGod : {false, true, false, true})
	{
		Bench.Step();
		GetState(ann)->SetGodMode(isGod);
	}
	Bench.Settle(64);
	EXPECT_TRUE(FindOnServer(TEXT("Ann"))->GetPlayerRules().GodMode);
	EXPECT_TRUE(GetState(ann)->GetPlayerRules().GodMode);
	EXPECT_TRUE(getRules(ann)->GetBoolOptionValue(god));
	EXPECT_FALSE(FindOnServer(TEXT("Ben"))->GetPlayerRules().GodMode);
	EXPECT_FALSE(getRules(ben)->GetBoolOptionValue(god));
	EXPECT_FALSE(getRules(Bench.Server)->GetBoolOptionValue(god));

	// New players start with the rules of the world.
	const FString all[] = {TEXT("QP.PlayerRules.NoBuildCost"), TEXT("QP.PlayerRules.FlightMode"), god};
	for (const FString& rule : all)
	{
		getRules(Bench.Server)->ForceSetOptionValue(rule, FVariant(true), nullptr);
	}
	FNetMachine& cat = Join(TEXT("Cat"));
	const FPlayerRules& hers = GetState(cat)->GetPlayerRules();
	EXPECT_TRUE(hers.NoBuildCost && hers.FlightMode && hers.GodMode);
	for (const FString& rule : all)
	{
		EXPECT_TRUE(getRules(cat)->GetBoolOptionValue(rule));
	}
	EXPECT_FALSE(FindOnServer(TEXT("Ann"))->GetPlayerRules().NoBuildCost);

	// What players keep after a death is their own option. The client sends it to the server.
	EXPECT_EQ(EPlayerKeepInventoryMode::Keep_Equipment, FindOnServer(TEXT("Ann"))->GetKeepInventoryMode());
	UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	ASSERT_TRUE(options);
	const FString keep(TEXT("QP.PlayerRules.KeepInventory"));
	const int32 before = options->GetIntOptionValue(keep);
	options->ForceSetOptionValue(keep, FVariant(2), nullptr);
	Bench.Settle();
	EXPECT_EQ(EPlayerKeepInventoryMode::Keep_Everything, FindOnServer(TEXT("Ann"))->GetKeepInventoryMode());
	Join(TEXT("Dan"));
	EXPECT_EQ(EPlayerKeepInventoryMode::Keep_Everything, FindOnServer(TEXT("Dan"))->GetKeepInventoryMode());
	options->ForceSetOptionValue(keep, FVariant(before), nullptr);
}
