#include "Blueprints/BlueprintRecord.h"
#include "Blueprints/QPBlueprintDescriptor.h"
#include "Blueprints/QPBlueprintShortcut.h"
#include "BuildGun/QPBuildGun.h"
#include "Content/ContentClassBuilder.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Input/Events.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "JoinedPlayers.h"
#include "ListListener.h"
#include "Player/QPEmote.h"
#include "Player/QPFactoryCustomizationShortcut.h"
#include "Recipes/QPRecipeManager.h"
#include "Rooted.h"
#include "SampleBuildList.h"
#include "SampleContent.h"
#include "SaveArchives.h"
#include "ScreenKeys.h"
#include "Settings/QPFactorySettings.h"

namespace
{
	class Hotbars : public FJoinedPlayersTest
	{
	protected:
		explicit Hotbars(EHost host = EHost::Dedicated) : FJoinedPlayersTest(TEXT("FlatGround"), host)
		{
			Folder.Write(TEXT("Hotbars.json"), R"({
				"Recipe_Wall": { "parent": "QPRecipe" },
				"Recipe_Floor": { "parent": "QPRecipe", "mProducedIn": ["Build_Press"] },
				"Build_Press": { "parent": "QPBuildable" },
				"Recipe_Paint": { "parent": "QPCustomizationRecipe", "mCustomizationDesc": "Swatch_Paint" },
				"Swatch_Paint": { "parent": "QPFactoryCustomizationDescriptor_Swatch", "ID": 3 },
				"Emote_Wave": { "parent": "QPEmote" }
			})");
		}

		static UClass* Load(const TCHAR* name)
		{
			return LoadClass<UObject>(nullptr, *FString::Printf(TEXT("/Hotbars/%s.%s_C"), name, name));
		}
		static FString Describe(const UQPPlayerHotbar* hotbar)
		{
			return FString::JoinBy(hotbar->GetAllShortcuts(), TEXT(" "),
				[](const UQPHotbarShortcut* shortcut)
				{ return shortcut ? shortcut->DescribeShortcut().Replace(TEXT("/Hotbars/"), TEXT("")) : TEXT("-"); });
		}

		const FContentFolder Folder{TEXT("/Hotbars/")};
	};

	class HotbarsOfBothHosts : public Hotbars, public testing::WithParamInterface<EHost>
	{
	protected:
		HotbarsOfBothHosts() : Hotbars(GetParam()) {}
	};
}

TEST_F(Hotbars, HoldEachShortcutOnlyOnce)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	UQPPlayerHotbar* const hotbar = FindOnServer(TEXT("Ann"))->GetHotbarAtIndex(0);
	UQPPlayerHotbar* const copy = GetState(ann)->GetHotbarAtIndex(0);
	const TRooted<UListListener> listener;
	listener->Listen(*copy);

	hotbar->SetRecipeShortcutAtIndex(0, Load(TEXT("Recipe_Floor")));
	hotbar->SetRecipeShortcutAtIndex(3, Load(TEXT("Recipe_Wall")));
	hotbar->SetRecipeShortcutAtIndex(5, Load(TEXT("Recipe_Wall")));
	hotbar->SetBlueprintAtIndex(1, TEXT("Tower"));
	hotbar->SetBlueprintAtIndex(2, TEXT("TOWER"));
	hotbar->SetFactoryCustomizationShortcutAtIndex(6, Load(TEXT("Recipe_Paint")));
	hotbar->SetEmoteAtIndex(0, Load(TEXT("Emote_Wave")));
	hotbar->SetRecipeShortcutAtIndex(100, Load(TEXT("Recipe_Wall")));
	Bench.Settle(8);
	const FString all(TEXT("Emote 'Emote_Wave.Emote_Wave_C' - Blueprint 'TOWER' - - Recipe 'Recipe_Wall.Recipe_Wall_C' "
						   "CustomizationRecipe 'Recipe_Paint.Recipe_Paint_C' - - -"));
	EXPECT_EQ(all, Describe(hotbar));
	EXPECT_EQ(all, Describe(copy));
	EXPECT_EQ(TEXT("- - - - - - - - - -"), Describe(Bench.FindCopy(ben, hotbar)));
	EXPECT_EQ(TEXT(""), listener->Take());

	// Old saves contain the shortcuts in this form.
	UQPPlayerHotbar* const other = FindOnServer(TEXT("Ann"))->GetHotbarAtIndex(1);
	other->Internal_LoadFromLegacyData({hotbar->GetAllShortcuts()});
	EXPECT_EQ(all, Describe(other));
	for (UQPPlayerHotbar* const row : {hotbar, other})
	{
		listener->Listen(*row->GetShortcutAtIndex(5));
		row->UpdateActiveHotbar(nullptr);
		EXPECT_EQ(row == hotbar ? TEXT("bound5") : TEXT(""), listener->Take());
	}

	for (UQPHotbarShortcut* const shortcut : hotbar->GetAllShortcuts())
	{
		if (shortcut)
		{
			const TArray<uint8> saved = SaveObject(shortcut);
			FSaveReader reader(saved);
			UQPHotbarShortcut* const loaded = NewObject<UQPHotbarShortcut>(hotbar, shortcut->GetClass());
			loaded->Serialize(reader);
			EXPECT_TRUE(loaded->IsSame(shortcut)) << loaded->DescribeShortcut();
			EXPECT_EQ(shortcut->GetShortcutIndex(), loaded->GetShortcutIndex());
		}
	}

	// Assigning the same recipe again removes the shortcut. The call that tells the client may get lost on a bad connection.
	Bench.Network.SetConditions({});
	hotbar->SetRecipeShortcutAtIndex(5, Load(TEXT("Recipe_Wall")));
	Bench.Settle(8);
	EXPECT_EQ(TEXT("unbound5"), listener->Take());
	EXPECT_FALSE(copy->GetShortcutAtIndex(5));

	// The color of this paint has changed, so its slot has to be redrawn.
	copy->mOnHotbarSlotUpdated.AddDynamic(listener, &UListListener::OnSlotUpdated);
	Bench.Server->GetGameState<AQPGameState>()->Server_SetBuildingColorDataForSlot(3, {FLinearColor::Red, FLinearColor::Blue});
	Bench.Settle(8);
	EXPECT_EQ(TEXT("slot6"), listener->Take());
	// A shortcut that cannot be used yet looks different.
	hotbar->SetRecipeShortcutAtIndex(4, Load(TEXT("Recipe_Floor")));
	Bench.Settle(8);
	listener->Take();
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(Load(TEXT("Recipe_Floor")));
	EXPECT_TRUE(Bench.StepUntil([&] { return listener->Take().Contains(TEXT("slot4")); }));
}

TEST_F(Hotbars, LoadingASaveAdaptsTheirNumber)
{
	AQPPlayerState* const player = Bench.Server->SpawnActor<AQPPlayerState>();
	player->GetHotbarAtIndex(0)->SetRecipeShortcutAtIndex(0, Load(TEXT("Recipe_Wall")));
	const TWeakObjectPtr<UQPPlayerHotbar> last = player->GetHotbarAtIndex(player->GetNumHotbars() - 1);
	for (const int32 count : {1, 3})
	{
		const TGuardValue guard(const_cast<UQPFactorySettings*>(UQPFactorySettings::Get())->mNumHotbars, count);
		IQPSaveInterface::Execute_PostLoadGame(player, 46, 0);
		EXPECT_EQ(count, player->GetNumHotbars());
		EXPECT_TRUE(player->GetHotbarAtIndex(0)->GetShortcutAtIndex(0));
		EXPECT_TRUE(player->GetHotbarAtIndex(count - 1));
	}
	EXPECT_FALSE(last.IsValid());
	EXPECT_TRUE(player->IsReplicatedSubObjectRegistered(player->GetHotbarAtIndex(2)));
}

TEST_F(Hotbars, FastScrollingIsNotUndoneByLag)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Bench.Network.SetConditions({.Delay = 0.15f, .Loss = 0.05f});
	for (int32 turn = 1; turn <= 5; ++turn)
	{
		GetController(ann)->CycleToNextHotbar();
		for (int32 frame = 0; frame < (turn < 5 ? 3 : 48); ++frame)
		{
			Bench.Step();
			ASSERT_EQ(turn, GetController(ann)->GetCurrentHotbarIndex()) << "no answer to an earlier turn counts";
		}
	}
	AQPPlayerState* const onServer = FindOnServer(TEXT("Ann"));
	EXPECT_EQ(5, onServer->GetActiveHotbarIndex());
	onServer->SetHotbarIndex(1);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetCurrentHotbarIndex() == 1; }));
	GetController(ann)->CycleToPreviousHotbar();
	EXPECT_EQ(0, GetController(ann)->GetCurrentHotbarIndex());
}

TEST_F(Hotbars, EmotesAreSeenByAllPlayers)
{
	TArray<TPair<const UWorld*, int32>> local, remote;
	const auto note = [](TArray<TPair<const UWorld*, int32>>& seen)
	{
		return [&seen](UQPEmote* emote)
		{ seen.Emplace(emote->GetPlayerCharacter()->GetWorld(), emote->GetRandomIntegerForEmote()); };
	};
	UClass* const dance = FContentClassBuilder(TEXT("/Game/Test/Emote_Dance"), UQPEmote::StaticClass())
							  .Override(TEXT("OnPlayEmoteLocally"), note(local))
							  .Override(TEXT("OnPlayEmoteRemote"), note(remote))
							  .Load();
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	GetController(ann)->CycleToNextHotbar();
	GetController(ann)->SetEmoteShortcutOnIndex(dance, 6);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetState(ann)->GetHotbarAtIndex(1)->GetShortcutAtIndex(6) != nullptr; }));
	Bench.Settle(8);
	ann.GetScreen().Tap(EKeys::Seven);
	Bench.Settle(8);
	ASSERT_EQ(1, local.Num());
	ASSERT_EQ(2, remote.Num());
	EXPECT_EQ(ann.GetWorld(), local[0].Key);
	EXPECT_EQ(Bench.Server.GetWorld(), remote[0].Key);
	EXPECT_EQ(ben.GetWorld(), remote[1].Key);
	EXPECT_EQ(local[0].Value, remote[0].Value);
	EXPECT_EQ(local[0].Value, remote[1].Value);
}

TEST_F(Hotbars, TakeNoShortcutsOfAKindWithoutClass)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TGuardValue noClass(const_cast<UQPFactorySettings*>(UQPFactorySettings::Get())->mEmoteShortcutClass, nullptr);
	GetController(ann)->SetEmoteShortcutOnIndex(Load(TEXT("Emote_Wave")), 6);
	Bench.Step(8);
	EXPECT_FALSE(FindOnServer(TEXT("Ann"))->GetHotbarAtIndex(0)->GetShortcutAtIndex(6));
}

INSTANTIATE_TEST_SUITE_P(Hosts, HotbarsOfBothHosts, testing::ValuesIn(BothHosts), testing::PrintToStringParamName());

TEST_P(HotbarsOfBothHosts, LetWindowsFindSetAndRemoveShortcuts)
{
	// Ann hosts the game herself, or joins a dedicated server.
	const FNetMachine& ann = GetParam() == EHost::Playing ? Bench.Server : Join(TEXT("Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetState(ann) && GetState(ann)->GetHotbarAtIndex(0); }));
	AQPPlayerController* const player = GetController(ann);
	const AQPPlayerState* const onServer = FindOnServer(*GetState(ann)->GetPlayerName());
	const UQPPlayerHotbar* const hotbar = onServer->GetHotbarAtIndex(0);
	const TSubclassOf<UQPRecipe> wall = Load(TEXT("Recipe_Wall"));
	player->SetRecipeShortcutOnIndex(Load(TEXT("Recipe_Floor")), 7);
	player->SetRecipeShortcutOnIndex(wall, 9);
	// Windows count only the slots that are not empty.
	EXPECT_TRUE(Bench.StepUntil([&] { return player->GetRecipeShortcutIndex(wall) >= 0; }));
	TArray<UQPHotbarShortcut*> shortcuts;
	player->GetCurrentShortcuts(shortcuts);
	EXPECT_EQ(player->GetRecipeShortcutIndex(wall), shortcuts.Num() - 1);
	EXPECT_LT(shortcuts.Num(), 9);

	EXPECT_EQ(player->GetShortcutIndexFromKey(FKeyEvent(EKeys::Zero)), 9);
	EXPECT_EQ(player->GetShortcutIndexFromKey(FKeyEvent(EKeys::Zero, FModifierKeysState{.bIsLeftShiftDown = true})), -1)
		<< "with shift";
	EXPECT_EQ(player->GetShortcutIndexFromKey(FKeyEvent(EKeys::F)), -1);

	// The hotbars form a cycle. A call that names a hotbar affects that one, whichever is active.
	player->CycleToPreviousHotbar();
	EXPECT_EQ(player->GetCurrentHotbarIndex(), player->GetNumHotbars() - 1);
	EXPECT_TRUE(Bench.StepUntil([&] { return onServer->GetActiveHotbarIndex() == player->GetNumHotbars() - 1; }));
	player->SetRecipeShortcutOnIndex(wall, 2);
	EXPECT_TRUE(Bench.StepUntil([&] { return onServer->GetActiveHotbar()->GetShortcutAtIndex(2) != nullptr; }));
	player->RemoveShortcutAtIndex(9, 0);
	EXPECT_TRUE(Bench.StepUntil([&] { return !hotbar->GetShortcutAtIndex(9); }));
	EXPECT_TRUE(hotbar->GetShortcutAtIndex(7));
	player->CycleToNextHotbar();
	EXPECT_EQ(player->GetCurrentHotbarIndex(), 0);

	player->SetShortcut(5, Load(TEXT("Recipe_Paint")));
	EXPECT_TRUE(Bench.StepUntil([&] { return Cast<UQPFactoryCustomizationShortcut>(hotbar->GetShortcutAtIndex(5)) != nullptr; }));
	UQPBlueprintDescriptor* const tower = NewObject<UQPBlueprintDescriptor>();
	tower->InitializeData({.BlueprintName = TEXT("Tower")});
	player->SetShortcut(5, nullptr, tower);
	EXPECT_TRUE(Bench.StepUntil([&] { return Cast<UQPBlueprintShortcut>(hotbar->GetShortcutAtIndex(5)) != nullptr; }));
}

TEST_F(Hotbars, SayWhenAShortcutCannotBeUsed)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	GetController(ann)->SetShortcut(8, Load(TEXT("Recipe_Wall")));
	GetController(ann)->SetShortcut(9, Load(TEXT("Recipe_Paint")));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetState(ann)->GetHotbarAtIndex(0)->GetShortcutAtIndex(9) != nullptr; }));
	Bench.Step(32);
	for (const FKey& key : {EKeys::Nine, EKeys::Zero})
	{
		const TCHAR* const answer = TEXT("This shortcut cannot be used");
		ann.GetScreen().Tap(key);
		ExpectOnScreen(Bench, ann, answer);
		EXPECT_TRUE(Bench.StepUntil([&] { return !ReadScreen(ann).Contains(answer); }, 20.f));
	}
	ann.GetScreen().Press(EKeys::LeftAlt);
	Bench.Step(2);
	ann.GetScreen().Tap(EKeys::MouseScrollUp);
	Bench.Step(2);
	ann.GetScreen().Release(EKeys::LeftAlt);
	ExpectOnScreen(Bench, ann, TEXT("The number keys now use hotbar "));
}

TEST_F(Hotbars, ReportAddedAndRemovedShortcuts)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun() != nullptr; }));
	const TSubclassOf<UQPRecipe> container = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallContainer"));
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(container);
	Bench.Step(32);
	EXPECT_FALSE(ReadScreen(ann).Contains(TEXT("on the hotbar"))) << "it was there before her: " << ReadScreen(ann);
	GetController(ann)->SetRecipeShortcutOnIndex(container, 0);
	ExpectOnScreen(Bench, ann, TEXT("Small Container is now on the hotbar at number 1"));
	ann.GetScreen().Tap(EKeys::One);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun()->CompareActiveRecipeTo(container); }));
	Bench.Step(32);
	for (const TCHAR* const words :
		{TEXT("Small Container is now on the hotbar at number 10"), TEXT("Small Container is no longer on the hotbar")})
	{
		ann.GetScreen().Press(EKeys::Y);
		Bench.Step(2);
		ann.GetScreen().Tap(EKeys::Zero);
		Bench.Step(2);
		ann.GetScreen().Release(EKeys::Y);
		ExpectOnScreen(Bench, ann, words);
	}
}

TEST_F(Hotbars, KeysReachTheGameOnlyIfTheOpenWindowLetsThem)
{
	Folder.Write(TEXT("Windows.json"), R"({
		"Window_Form": { "parent": "QPInteractWidget", "mUseKeyboard": true },
		"Window_Hint": { "parent": "Window_Form", "mListenForShortcutPressed": true }
	})");
	FNetMachine& ann = Join(TEXT("Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun() != nullptr; }));
	const TSubclassOf<UQPRecipe> container = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallContainer"));
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(container);
	AQPPlayerController* const player = GetController(ann);
	player->SetRecipeShortcutOnIndex(container, 0);
	ASSERT_TRUE(Bench.StepUntil([&] { return player->GetRecipeShortcutIndex(container) >= 0; }));
	for (const TCHAR* const name : {TEXT("Window_Form"), TEXT("Window_Hint")})
	{
		UQPInteractWidget* const window = CreateWidget<UQPInteractWidget>(player, Load(name));
		player->GetGameUI()->PushWidget(window);
		Bench.Step(8);
		ann.GetScreen().Tap(EKeys::One);
		Bench.Step(32);
		EXPECT_EQ(GetBody(ann)->GetBuildGun()->IsEquipped(), window->IsA(Load(TEXT("Window_Hint"))));
		player->GetGameUI()->PopWidget(window);
	}
}

TEST_F(Hotbars, ShortcutsWorkWhileTheBuildGunIsBeingPutAway)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun() != nullptr; }));
	const TSubclassOf<UQPRecipe> container = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildSmallContainer"));
	const TSubclassOf<UQPRecipe> pole = LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BuildLowPole"));
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(container);
	AQPRecipeManager::Get(Bench.Server)->AddAvailableRecipe(pole);
	GetController(ann)->SetRecipeShortcutOnIndex(container, 0);
	GetController(ann)->SetRecipeShortcutOnIndex(pole, 1);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetRecipeShortcutIndex(pole) >= 0; }));
	Bench.Network.SetConditions({.Delay = 0.1f});
	const auto press = [&](const FKey& key, int32 frames)
	{
		ann.GetScreen().Tap(key);
		Bench.Step(frames);
	};
	const AQPBuildGun* const gun = GetBody(ann)->GetBuildGun();
	const auto isLit = [&](int32 slot)
	{ return GetState(ann)->GetHotbarAtIndex(0)->GetShortcutAtIndex(slot)->IsActiveShortcutCached(); };
	Bench.Settle(8);
	press(EKeys::Two, 48);
	EXPECT_TRUE(gun->IsEquipped() && gun->CompareActiveRecipeTo(pole));
	EXPECT_TRUE(isLit(1) && !isLit(0));
	press(EKeys::One, 48);
	ASSERT_TRUE(gun->IsEquipped() && gun->CompareActiveRecipeTo(container)) << "the next key changes what she builds";
	EXPECT_TRUE(isLit(0) && !isLit(1));
	press(EKeys::Q, 3);
	press(EKeys::Two, 48);
	EXPECT_TRUE(gun->IsEquipped() && gun->CompareActiveRecipeTo(pole));
	press(EKeys::Q, 3);
	press(EKeys::Q, 48);
	EXPECT_TRUE(gun->IsInState(EBuildGunState::BGS_MENU));
	press(EKeys::Q, 48);
	EXPECT_FALSE(gun->IsEquipped());

	const TSubclassOf<UQPCustomizationRecipe> blue = LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Blue"));
	GetController(ann)->SetShortcut(2, blue.Get());
	ASSERT_TRUE(Bench.StepUntil([&] { return GetState(ann)->GetHotbarAtIndex(0)->GetShortcutAtIndex(2) != nullptr; }));
	press(EKeys::Three, 48);
	EXPECT_TRUE(gun->IsInState(EBuildGunState::BGS_PAINT) && gun->CompareActiveCustomizationRecipeTo(blue));
	EXPECT_TRUE(isLit(2));
	press(EKeys::Three, 48);
	EXPECT_FALSE(gun->IsEquipped() || isLit(2));
}

TEST_F(Hotbars, BuildingsCanBeAssignedFromTheBuildGun)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const AQPPlayerController* const player = GetController(ann);
	const UQPPlayerHotbar* const hotbar = FindOnServer(TEXT("Ann"))->GetHotbarAtIndex(0);
	const auto press = [&](const FKey& key)
	{
		ann.GetScreen().Tap(key);
		Bench.Step(8);
	};
	const auto isWheelOpen = [player] { return player->GetGameUI()->HasActiveInteractWidget(); };
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun() != nullptr; }));
	press(EKeys::Q);
	Bench.Settle(0);
	ann.GetScreen().TurnWheel(1.f);
	Bench.Step(8);
	const USampleBuildList* const list = Cast<USampleBuildList>(GetBody(ann)->GetBuildGun()->GetCurrentState());
	ASSERT_TRUE(list && list->GetRecipe());

	// The pause key cancels the selection. However the menu closes, the player can move again.
	for (const FKey& key : {EKeys::Escape, EKeys::Five})
	{
		press(EKeys::RightMouseButton);
		EXPECT_TRUE(isWheelOpen() && player->IsMoveInputIgnored() && player->IsLookInputIgnored());
		press(key);
		EXPECT_FALSE(isWheelOpen() || player->IsMoveInputIgnored() || player->IsLookInputIgnored()) << key.GetFName();
	}
	Bench.Settle(0);
	const UQPRecipeShortcut* const shortcut = Cast<UQPRecipeShortcut>(hotbar->GetShortcutAtIndex(4));
	ASSERT_TRUE(shortcut);
	EXPECT_EQ(shortcut->GetRecipe(), list->GetRecipe());
	EXPECT_EQ(GetBody(ann)->GetBuildGun()->GetCurrentState(), list) << "and on with the list";

	// With a gamepad, the right stick selects the slot. Up is the first one.
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	ignoresGamepad->Set(false);
	const auto flick = [&](float forward)
	{
		ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, forward);
		Bench.Step(4);
		ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, 0.f);
		Bench.Step(8);
	};
	press(EKeys::Gamepad_LeftTrigger);
	EXPECT_TRUE(isWheelOpen());
	flick(1.f);
	EXPECT_FALSE(isWheelOpen());
	Bench.Settle(0);
	const UQPRecipeShortcut* const first = Cast<UQPRecipeShortcut>(hotbar->GetShortcutAtIndex(0));
	EXPECT_TRUE(first && first->GetRecipe() == list->GetRecipe());
	press(EKeys::Gamepad_LeftTrigger);
	ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, -1.f);
	Bench.Step(4);
	press(EKeys::Gamepad_Special_Right);
	ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, 0.f);
	Bench.Settle(8);
	EXPECT_FALSE(isWheelOpen() || hotbar->GetShortcutAtIndex(5)) << "she gave it up";
	press(EKeys::Gamepad_DPad_Up);
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsBuildGunEquipped(); }));
	const FRotator view = player->GetControlRotation();
	ann.GetScreen().Press(EKeys::Gamepad_RightShoulder);
	Bench.Step(8);
	EXPECT_TRUE(isWheelOpen());
	ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, 1.f);
	Bench.Step(4);
	EXPECT_TRUE(player->GetControlRotation().Equals(view)) << "she still looks where she did";
	ann.GetScreen().Release(EKeys::Gamepad_RightShoulder);
	Bench.Step(2);
	ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, 0.f);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->IsBuildGunEquipped(); })) << "she builds what lies there";
	Bench.Step(8);
	EXPECT_FALSE(isWheelOpen());
	ignoresGamepad->Set(true);
}
