#include "Blueprint/WidgetTree.h"
#include "Buildables/QPBuildable.h"
#include "BuildGun/QPBuildGun.h"
#include "Components/Button.h"
#include "Components/EditableText.h"
#include "Components/StaticMeshComponent.h"
#include "Components/TextBlock.h"
#include "ContentBench.h"
#include "Core/TestHooks.h"
#include "Engine/Engine.h"
#include "Engine/StaticMesh.h"
#include "EngineUtils.h"
#include "Equipment/QPEquipment.h"
#include "Framework/Application/SlateApplication.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPInteractWidget.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Interface/QPPopupWidget.h"
#include "Interface/QPPopupWidgetContent.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPItemDescriptor.h"
#include "JoinedPlayers.h"
#include "Machines/QPBuildableManufacturer.h"
#include "Materials/MaterialInterface.h"
#include "Misc/OutputDeviceRedirector.h"
#include "Online/QPChatManager.h"
#include "Player/QPInputLibrary.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStatisticsSubsystem.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPWorkBench.h"
#include "SampleChoice.h"
#include "SampleContent.h"
#include "SampleRequests.h"
#include "ScreenKeys.h"
#include "Settings/QPUISettings.h"
#include "Storage/QPBuildableStorage.h"
#include "Storage/QPCrate.h"
#include "TemporaryFolder.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "Widgets/SWidget.h"

// Players open windows with their own keys, each on their own screen

namespace
{
	class Windows : public FJoinedPlayersTest
	{
	protected:
		Windows() : FJoinedPlayersTest(TEXT("Camp")), Ann(Join(TEXT("Ann"))), Ben(Join(TEXT("Ben")))
		{
			for (AQPBuildableStorage* const storage : TActorRange<AQPBuildableStorage>(Bench.Server))
			{
				Container = storage->GetName() == TEXT("Container") ? storage : Container;
			}
			AQPUnlockSubsystem::Get(Bench.Server)->UnlockMap();
		}

		UQPGameUI* GetScreen(const FNetMachine& client) const { return GetController(client)->GetGameUI(); }
		UQPInteractWidget* GetWindow(const FNetMachine& client) const
		{
			return GetScreen(client)->GetInteractWidgetOfClass(UQPInteractWidget::StaticClass());
		}
		bool HasOpen(const FNetMachine& client) const
		{
			const USampleRequests* const requests = USampleRequests::Get(GetBody(client));
			return requests && requests->GetOpened();
		}
		void Open(const FNetMachine& client) { Open(client, Container); }
		/** Places a player in front of a thing and presses the use key. */
		void Open(const FNetMachine& client, const AActor* thing)
		{
			AQPCharacterPlayer* const body =
				FindOnServer(&client == &Ann ? TEXT("Ann") : TEXT("Ben"))->GetPawn<AQPCharacterPlayer>();
			body->SetActorLocation(thing->GetActorLocation() + FVector(300, &client == &Ann ? -100 : 100, 100));
			Bench.Step(8);
			EXPECT_TRUE(Bench.StepUntil(
				[&] { return FVector::Dist(GetBody(client)->GetActorLocation(), body->GetActorLocation()) < 10; }));
			const FVector eyes = GetBody(client)->GetPawnViewLocation();
			const FVector goal = thing->GetComponentsBoundingBox().GetCenter();
			GetController(client)->SetControlRotation((goal - eyes).Rotation());
			Bench.Step(8);
			client.GetScreen().Press(EKeys::E);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetWindow(client) && HasOpen(client); }));
			client.GetScreen().Release(EKeys::E);
		}
		double Walk(const FNetMachine& client)
		{
			client.GetScreen().Press(EKeys::S);
			const FVector before = GetBody(client)->GetActorLocation();
			Bench.Step(12);
			client.GetScreen().Release(EKeys::S);
			Bench.Step(12);
			return FVector::Dist2D(GetBody(client)->GetActorLocation(), before);
		}

		bool CanLook(const FNetMachine& client)
		{
			const FRotator before = GetController(client)->GetControlRotation();
			client.GetScreen().MoveMouse(FVector2D(20, 0));
			Bench.Step(2);
			return !GetController(client)->GetControlRotation().Equals(before, 0.1);
		}

		FNetMachine& Ann;
		FNetMachine& Ben;
		AQPBuildableStorage* Container = nullptr;
	};
}

TEST_F(Windows, BlockMovementAndCameraWhileOpen)
{
	Open(Ann);
	EXPECT_EQ(GetWindow(Ann)->mInteractObject, Bench.FindCopy(Ann, Container));
	EXPECT_FALSE(GetWindow(Ben)) << "each has a screen";
	EXPECT_TRUE(GetController(Ann)->ShouldShowMouseCursor());
	EXPECT_LT(Walk(Ann), 1.);
	EXPECT_GT(Walk(Ben), 50.);
	EXPECT_FALSE(CanLook(Ann));

	// The key that closes the window does not open the pause menu, even if it is pressed twice.
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	Ann.GetScreen().Tap(EKeys::Escape);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetWindow(Ann) && !HasOpen(Ann); }));
	EXPECT_FALSE(GetController(Ann)->ShouldShowMouseCursor() || GetController(Ann)->IsPauseMenuOpen());
	EXPECT_TRUE(CanLook(Ann));

	// On a slow line, Ann opens the container again before she sees the server's answers to opening or closing it.
	for (const int32 numFramesOpen : {4, 32})
	{
		Bench.Network.SetConditions({});
		Open(Ann);
		Bench.Network.SetConditions({.Delay = 0.1f});
		for (const int32 numFrames : {32, numFramesOpen})
		{
			Bench.Step(numFrames);
			Ann.GetScreen().Tap(EKeys::Escape);
			Bench.Step(4);
			Ann.GetScreen().Tap(EKeys::E);
		}
		Bench.Step(96);
		EXPECT_TRUE(GetWindow(Ann) && HasOpen(Ann)) << "after it was open for " << numFramesOpen << " frames";
		Ann.GetScreen().Tap(EKeys::Escape);
		EXPECT_TRUE(Bench.StepUntil([&] { return !GetWindow(Ann) && !HasOpen(Ann); }));
	}
	Bench.Network.SetConditions({});

	EXPECT_GT(Walk(Ann), 50.);
	Bench.Step(16);

	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	EXPECT_TRUE(GetController(Ann)->IsPauseMenuOpen());
	EXPECT_LT(Walk(Ann), 1.);
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	EXPECT_FALSE(GetController(Ann)->IsPauseMenuOpen() || GetWindow(Ann));
	EXPECT_GT(Walk(Ann), 50.);
}

TEST_F(Windows, CloseOnDeathOrDismantling)
{
	// Ann dies in front of the container while she holds a key.
	Open(Ann);
	Open(Ben);
	Ann.GetScreen().Press(EKeys::W);
	GetController(Ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetWindow(Ann); }));
	Ann.GetScreen().Release(EKeys::W);
	Ann.GetScreen().Tap(EKeys::E);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return GetBody(Ann) && GetBody(Ann)->IsAliveAndWell() && !GetController(Ann)->IsRespawning(); }));
	Bench.Step(16);
	const FVector place = GetBody(Ann)->GetActorLocation();
	Bench.Step(16);
	EXPECT_LT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place), 1.) << "nothing sticks";
	EXPECT_GT(Walk(Ann), 50.);

	// Windows that do not belong to a thing close as well, and so does the pause menu.
	for (const FKey& key : {EKeys::Tab, EKeys::Escape})
	{
		Ann.GetScreen().Tap(key);
		EXPECT_TRUE(Bench.StepUntil([&] { return GetWindow(Ann) != nullptr; }));
		GetController(Ann)->Suicide();
		EXPECT_TRUE(Bench.StepUntil([&] { return !GetWindow(Ann); }));
		EXPECT_FALSE(GetController(Ann)->IsPauseMenuOpen());
		Ann.GetScreen().Tap(EKeys::E);
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return GetBody(Ann) && GetBody(Ann)->IsAliveAndWell() && !GetController(Ann)->IsRespawning(); }));
		Bench.Step(16);
		EXPECT_GT(Walk(Ann), 50.);
	}

	// Dead players cannot open windows. A key that they still hold after the respawn opens none either.
	for (const FKey& key : {EKeys::Tab, EKeys::T})
	{
		GetController(Ann)->Suicide();
		EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsAliveAndWell(); }));
		Ann.GetScreen().Press(key);
		Bench.Step(8);
		EXPECT_FALSE(GetWindow(Ann)) << key.GetFName();
		Ann.GetScreen().Tap(EKeys::E);
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return GetBody(Ann) && GetBody(Ann)->IsAliveAndWell() && !GetController(Ann)->IsRespawning(); }));
		Ann.GetScreen().Release(key);
		Bench.Step(4);
		EXPECT_FALSE(GetWindow(Ann)) << key.GetFName();
	}

	// The pause menu can be opened, because it also offers the respawn.
	GetController(Ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsAliveAndWell(); }));
	Ann.GetScreen().Tap(EKeys::Escape);
	for (const FKey& key : {EKeys::M, EKeys::P})
	{
		Ann.GetScreen().Tap(key);
		Bench.Step(4);
		EXPECT_TRUE(GetController(Ann)->IsPauseMenuOpen() && !GetController(Ann)->GetIsPhotoMode()) << key.GetFName();
		EXPECT_EQ(GetScreen(Ann)->GetInteractWidgetStack().Num(), 1) << key.GetFName();
	}
	PressOnScreen(Bench, Ann, TEXT("Respawn"));
	EXPECT_TRUE(
		Bench.StepUntil([&] { return GetBody(Ann) && GetBody(Ann)->IsAliveAndWell() && !GetController(Ann)->IsRespawning(); }));
	EXPECT_GT(Walk(Ann), 50.);

	// Somebody dismantles the container.
	EXPECT_TRUE(GetWindow(Ben));
	IQPDismantleInterface::Execute_Dismantle(Container);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetWindow(Ben); }));
	EXPECT_GT(Walk(Ben), 50.);
}

TEST_F(Windows, AreClosedAfterLeavingAndRejoining)
{
	// Ann leaves the game while the container is open, and returns.
	Open(Ann);
	Ann.GetScreen().Press(EKeys::W);
	Ann.Browse(FString::Printf(TEXT("memory://127.0.0.1:%d?Name=Ann"), FURL::DefaultPort));
	// A weak pointer, because the new controller may have the same address.
	const TWeakObjectPtr<AQPPlayerController> before(GetController(Ann));
	EXPECT_TRUE(Bench.StepUntil(
		[&] { return GetController(Ann) != before.Get() && GetBody(Ann) && !GetController(Ann)->IsRespawning(); }, 30.f));
	Ann.GetScreen().Release(EKeys::W);
	Bench.Step(32);
	EXPECT_FALSE(GetWindow(Ann) || GetController(Ann)->ShouldShowMouseCursor());
	EXPECT_GT(Walk(Ann), 50.);
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	EXPECT_TRUE(GetController(Ann)->IsPauseMenuOpen());
}

TEST_F(Windows, OpenWithTheirKeys)
{
	FTestScreen& keys = Ann.GetScreen();
	const auto getWindow = [this]
	{
		const UQPInteractWidget* const window = GetWindow(Ann);
		return window ? window->GetClass()->GetName() : FString();
	};
	// Some windows stay open, others are open only while the key is held.
	const struct
	{
		FKey Key;
		const TCHAR* Window;
		bool bStays;
	} cases[] = {
		{EKeys::Tab, TEXT("Window_Inventory_C"), true},
		{EKeys::M, TEXT("Window_Map_C"), true},
		{EKeys::Tab, TEXT("Window_Inventory_C"), true},
		{EKeys::B, TEXT("Wheel_Hotbar_C"), false},
		{EKeys::J, TEXT("Wheel_Tools_C"), false},
		{EKeys::T, TEXT("Wheel_Emotes_C"), false},
	};
	for (const auto& test : cases)
	{
		keys.Press(test.Key);
		Bench.Step(12);
		EXPECT_EQ(getWindow(), test.Window);
		keys.Release(test.Key);
		Bench.Step(4);
		EXPECT_EQ(getWindow(), test.bStays ? test.Window : TEXT(""));
		if (test.bStays)
		{
			keys.Tap(test.Key);
			Bench.Step(4);
			EXPECT_EQ(getWindow(), TEXT("")) << FString(test.Window);
		}
	}

	// While the hotbar menu is open, the mouse wheel turns its pages.
	FindOnServer(TEXT("Ann"))
		->GetHotbarAtIndex(1)
		->SetRecipeShortcutAtIndex(0, LoadSample<UQPRecipe>(TEXT("Pipes/Recipe_BuildTube")));
	keys.Press(EKeys::B);
	Bench.Step(12);
	for (const float turn : {1.f, -1.f})
	{
		keys.TurnWheel(turn);
		Bench.Step(2);
		EXPECT_EQ(GetState(Ann)->GetActiveHotbarIndex(), turn > 0 ? 1 : 0);
		EXPECT_EQ(ReadScreen(Ann).Contains(TEXT("Tube")), turn > 0) << ReadScreen(Ann);
	}
	keys.Release(EKeys::B);
}

TEST_F(Windows, OpenForDriversAndTheDead)
{
	FTestScreen& keys = Ann.GetScreen();
	AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
		LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(3000, 12000, 100), FRotator::ZeroRotator);
	ASSERT_TRUE(truck->DriverEnter(FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()));
	ASSERT_TRUE(Bench.StepUntil(
		[this] { return GetController(Ann)->GetPawn<AQPWheeledVehicle>() && GetController(Ann)->GetControlledCharacter(); }));
	for (const TCHAR* const state : {TEXT("driving"), TEXT("dead")})
	{
		SCOPED_TRACE(FString(state));
		for (const auto& [key, type] : {std::pair(EKeys::Escape, TEXT("Window_Pause_C")), {EKeys::M, TEXT("Window_Map_C")},
				 {EKeys::Enter, TEXT("Window_Chat_C")}})
		{
			keys.Tap(key);
			EXPECT_TRUE(Bench.StepUntil([&] { return GetWindow(Ann) != nullptr; })) << FString(type);
			EXPECT_EQ(GetNameSafe(GetWindow(Ann) ? GetWindow(Ann)->GetClass() : nullptr), type);
			keys.Tap(EKeys::Escape);
			// Right after a window has closed, the pause key opens nothing.
			Bench.Step(32);
		}
		keys.Tap(EKeys::P);
		Bench.Step(2);
		EXPECT_TRUE(GetController(Ann)->GetIsPhotoMode());
		keys.Tap(EKeys::P);
		Bench.Step(2);
		for (const FKey& key : {EKeys::B, EKeys::J})
		{
			keys.Press(key);
			Bench.Step(8);
			EXPECT_EQ(GetWindow(Ann), nullptr) << key.GetFName() << ": only who walks can choose a building or a tool";
			keys.Release(key);
		}
		GetController(Ann)->Suicide();
		EXPECT_TRUE(Bench.StepUntil([&] { return GetController(Ann)->NeedRespawn(); }));
	}
}

TEST_F(Windows, AreUsedWithAGamepad)
{
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	ignoresGamepad->Set(false);
	FTestScreen& screen = Ann.GetScreen();
	const auto moveStick = [&]
	{
		screen.MoveStick(EKeys::Gamepad_LeftY, 1.f);
		const FVector before = GetBody(Ann)->GetActorLocation();
		const FVector2D cursor = Ann.Do([] { return FSlateApplication::Get().GetCursorUser()->GetCursorPosition(); });
		Bench.Step(16);
		screen.MoveStick(EKeys::Gamepad_LeftY, 0.f);
		Bench.Step(8);
		const FVector2D moved = Ann.Do([] { return FSlateApplication::Get().GetCursorUser()->GetCursorPosition(); }) - cursor;
		return std::pair(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), before) > 50., moved.Size() > 50.);
	};
	EXPECT_EQ(moveStick(), std::pair(true, false));
	for (const FKey& key : {EKeys::M, EKeys::Escape})
	{
		screen.MoveStick(EKeys::Gamepad_LeftY, 1.f);
		Bench.Step(4);
		screen.Tap(EKeys::M);
		Bench.Step(4);
		EXPECT_EQ(moveStick(), std::pair(false, true)) << "the stick moves a cursor over the map";
		screen.Tap(key);
		Bench.Step(4);
		const FVector place = GetBody(Ann)->GetActorLocation();
		Bench.Step(8);
		EXPECT_LT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place), 1.) << "she had let go of it there";
		EXPECT_EQ(moveStick(), std::pair(true, false)) << "and the player again";
	}

	// Ann leaves her body while the map is open, and closes the map before she returns to the body.
	APlayerController* const onServer = FindOnServer(TEXT("Ann"))->GetOwningController();
	APawn* const body = onServer->GetPawn();
	screen.Tap(EKeys::M);
	Bench.Step(4);
	onServer->Possess(Bench.Server->SpawnActor<APawn>());
	Bench.Settle(8);
	screen.Tap(EKeys::M);
	Bench.Step(4);
	onServer->Possess(body);
	Bench.Settle(8);
	EXPECT_EQ(moveStick(), std::pair(true, false));

	// The key hints are still on the screen for a moment after Ann was removed from the game.
	const FLogCapture log;
	Bench.Server.Do([&] { GEngine->Exec(Bench.Server, TEXT("Kick Ann"), *GLog); });
	Bench.Step(2 * Second);
	EXPECT_FALSE(log.Contains(TEXT("Needs valid player controller")));
	ignoresGamepad->Set(true);
}

TEST_F(Windows, LetAGamepadAloneDoEverything)
{
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	ignoresGamepad->Set(false);
	FTestScreen& screen = Ann.GetScreen();
	const auto tap = [&](const FKey& key)
	{
		screen.Tap(key);
		Bench.Step(8);
	};
	const auto count = [&](const TCHAR* item)
	{ return GetBody(Ann)->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items"), item)); };
	/** Moves down the list until the button with this text has the focus. */
	const auto find = [&](const TCHAR* words)
	{
		for (int32 step = 0; step < 20; ++step)
		{
			const UWidget* found = nullptr;
			GetWindow(Ann)->WidgetTree->ForEachWidget(
				[&](const UWidget* part)
				{
					const UButton* const button = Cast<UButton>(part);
					const UTextBlock* const text = button ? Cast<UTextBlock>(button->GetContent()) : nullptr;
					found = text && text->GetText().ToString() == words && Ann.Do([&] { return part->HasKeyboardFocus(); })
								? part
								: found;
				});
			if (found)
			{
				return true;
			}
			tap(EKeys::Gamepad_LeftStick_Down);
		}
		return false;
	};

	// Write a chat message.
	tap(EKeys::Gamepad_DPad_Right);
	ASSERT_TRUE(GetWindow(Ann));
	screen.AnswerVirtualKeyboard(TEXT("No keys here"));
	TArray<FChatMessageStruct> messages;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			AQPGameState::Find(Ben)->GetChatManager()->GetReceivedChatMessages(messages);
			return !messages.IsEmpty() && messages.Last().MessageString == TEXT("No keys here");
		}));
	EXPECT_FALSE(GetWindow(Ann));

	// Use a window, and close it.
	Open(Ann);
	Bench.Step(16);
	const int32 numPlates = count(TEXT("Desc_IronPlate"));
	ASSERT_GT(numPlates, 0);
	ASSERT_TRUE(find(TEXT("Put Iron Plate")));
	tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_TRUE(Bench.StepUntil([&] { return count(TEXT("Desc_IronPlate")) == 0; }));
	Bench.Step(16);
	ASSERT_TRUE(find(TEXT("Take Iron Plate")));
	tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_TRUE(Bench.StepUntil([&] { return count(TEXT("Desc_IronPlate")) == numPlates; }));
	tap(EKeys::Gamepad_FaceButton_Right);
	EXPECT_FALSE(GetWindow(Ann));

	// Name a save.
	Bench.Step(64);
	tap(EKeys::Gamepad_Special_Right);
	ASSERT_TRUE(GetWindow(Ann));
	const UEditableText* const line = Cast<UEditableText>(GetWindow(Ann)->GetWidgetFromName(TEXT("Line")));
	for (int32 step = 0; step < 5 && !Ann.Do([&] { return line->HasKeyboardFocus(); }); ++step)
	{
		tap(EKeys::Gamepad_LeftStick_Up);
	}
	tap(EKeys::Gamepad_FaceButton_Bottom);
	screen.AnswerVirtualKeyboard(TEXT("Evening"));
	EXPECT_EQ(line->GetText().ToString(), TEXT("Evening"));
	tap(EKeys::Gamepad_Special_Right);
	EXPECT_FALSE(GetWindow(Ann));

	// Open the search. While the build gun is in use, the same button belongs to the gun.
	tap(EKeys::Gamepad_RightThumbstick);
	EXPECT_TRUE(GetWindow(Ann));
	screen.AnswerVirtualKeyboard(TEXT(""), true);
	EXPECT_FALSE(GetWindow(Ann));

	// Build something from the build list.
	FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(FVector(-4000, -4000, 100));
	Bench.Step(16);
	GetController(Ann)->SetControlRotation(FRotator::ZeroRotator);
	screen.MoveStick(EKeys::Gamepad_RightY, -1.f);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetController(Ann)->GetControlRotation().GetNormalized().Pitch < -15.; }, 1.f));
	screen.MoveStick(EKeys::Gamepad_RightY, 0.f);
	tap(EKeys::Gamepad_DPad_Up);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->IsBuildGunEquipped(); }));
	tap(EKeys::Gamepad_RightThumbstick);
	EXPECT_FALSE(GetWindow(Ann));
	const auto hasBuilt = [&] { return count(TEXT("Desc_IronPlate")) < numPlates; };
	for (int32 attempt = 0; attempt < 40 && !hasBuilt(); ++attempt)
	{
		tap(EKeys::Gamepad_RightTrigger);
		tap(EKeys::Gamepad_RightTrigger);
		Bench.Settle(0);
		if (!hasBuilt())
		{
			// Returns to the list and selects the next recipe.
			tap(EKeys::Gamepad_DPad_Up);
			Bench.Settle(0);
			tap(EKeys::Gamepad_DPad_Up);
			Bench.Settle(0);
			tap(EKeys::Gamepad_RightShoulder);
		}
	}
	EXPECT_TRUE(hasBuilt());
	tap(EKeys::Gamepad_DPad_Up);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsBuildGunEquipped(); }));

	// An empty slot of the tool menu stays empty. It does not trigger the hotbar slot with the same number.
	screen.Press(EKeys::Gamepad_RightTrigger);
	Bench.Step(8);
	screen.MoveStick(EKeys::Gamepad_RightY, 1.f);
	Bench.Step(4);
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("1: nothing (release the stick to choose it)"))) << ReadScreen(Ann);
	screen.Release(EKeys::Gamepad_RightTrigger);
	Bench.Step(32);
	screen.MoveStick(EKeys::Gamepad_RightY, 0.f);
	EXPECT_FALSE(GetBody(Ann)->IsBuildGunEquipped());

	// Craft something: select a recipe and hold the button.
	const auto open = [&](const TCHAR* type)
	{
		AActor* const thing =
			Bench.Server->SpawnActor<AActor>(LoadSample<AActor>(type), FVector(-4000, -6000, 0), FRotator::ZeroRotator);
		const FVector goal = thing->GetComponentsBoundingBox().GetCenter();
		FindOnServer(TEXT("Ann"))->GetPawn()->SetActorLocation(FVector(-3800, -6000, 100));
		Bench.Step(16);
		GetController(Ann)->SetControlRotation((goal - GetBody(Ann)->GetPawnViewLocation()).Rotation());
		Bench.Step(16);
		tap(EKeys::Gamepad_FaceButton_Left);
		EXPECT_TRUE(Bench.StepUntil([&] { return GetWindow(Ann) && HasOpen(Ann); })) << FString(type);
		Bench.Step(16);
		return thing;
	};
	const auto goTo = [&](TFunctionRef<bool(const UWidget*)> isWanted)
	{
		bool hasFocus = false;
		for (int32 step = 0; step < 20 && !hasFocus; ++step)
		{
			GetWindow(Ann)->WidgetTree->ForEachWidget(
				[&](const UWidget* part) {
					hasFocus |=
						isWanted(part) && Ann.Do([&] { return part->HasKeyboardFocus() || part->HasFocusedDescendants(); });
				});
			if (!hasFocus)
			{
				tap(EKeys::Gamepad_LeftStick_Down);
			}
		}
		return hasFocus;
	};
	const auto isClose = [](const UWidget* part) { return part->GetFName() == TEXT("Close"); };
	for (const TCHAR* const time : {TEXT("first"), TEXT("second")})
	{
		tap(EKeys::Gamepad_DPad_Left);
		ASSERT_TRUE(GetWindow(Ann));
		EXPECT_TRUE(goTo(isClose)) << "the pockets lead on, the " << FString(time) << " time";
		tap(EKeys::Gamepad_FaceButton_Bottom);
		EXPECT_FALSE(GetWindow(Ann));
		Bench.Step(32);
	}
	AActor* const bench = open(TEXT("Machines/Build_CraftingBench"));
	ASSERT_TRUE(goTo([](const UWidget* part) { return part->IsA<USampleChoice>(); }));
	tap(EKeys::Gamepad_FaceButton_Bottom);
	tap(EKeys::Gamepad_DPad_Down);
	tap(EKeys::Gamepad_FaceButton_Bottom);
	const UQPWorkBench* const work = Bench.FindCopy(Ann, bench)->FindComponentByClass<UQPWorkBench>();
	ASSERT_TRUE(Bench.StepUntil([&] { return work->GetCurrentRecipe() != nullptr; }));
	UQPInventoryComponent* const pockets = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>()->GetInventory();
	for (const FItemAmount& ingredient : UQPRecipe::GetIngredients(work->GetCurrentRecipe()))
	{
		pockets->AddStack(FInventoryStack(ingredient.Amount, ingredient.ItemClass));
	}
	const TSubclassOf<UQPItemDescriptor> product = UQPRecipe::GetProducts(work->GetCurrentRecipe())[0].ItemClass;
	const int32 numBefore = pockets->GetNumItems(product);
	Bench.Step(16);
	ASSERT_TRUE(goTo([](const UWidget* part) { return part->GetFName() == TEXT("Craft"); }));
	screen.Press(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(product) > numBefore; }, 30.f));
	screen.Release(EKeys::Gamepad_FaceButton_Bottom);
	tap(EKeys::Gamepad_FaceButton_Right);
	bench->Destroy();

	// One press too many, when nothing is left to put in, does not switch the machine off.
	const TSubclassOf<UQPItemDescriptor> wood = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_DryWood"));
	pockets->AddStack(FInventoryStack(5, wood));
	AActor* const burner = open(TEXT("Power/Build_WoodBurner"));
	ASSERT_TRUE(find(TEXT("Put Dry Wood")));
	tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_TRUE(Bench.StepUntil([&] { return pockets->GetNumItems(wood) == 0; }));
	Bench.Step(16);
	tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_FALSE(CastChecked<AQPBuildableFactory>(burner)->IsProductionPaused());
	tap(EKeys::Gamepad_FaceButton_Right);
	burner->Destroy();

	// One press too many, when all ore is taken out of a machine, does not take out the products, too.
	AQPBuildableManufacturer* const smelter = CastChecked<AQPBuildableManufacturer>(open(TEXT("Machines/Build_SmallSmelter")));
	const TSubclassOf<UQPItemDescriptor> ore = LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"));
	smelter->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_SmeltIron")));
	smelter->GetInputInventory()->AddStack(FInventoryStack(1, ore));
	smelter->GetOutputInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"))));
	Bench.Step(32);
	ASSERT_TRUE(find(TEXT("Take Iron Ore")));
	tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_TRUE(Bench.StepUntil([&] { return smelter->GetInputInventory()->IsEmpty(); }));
	Bench.Step(16);
	tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_FALSE(smelter->GetOutputInventory()->IsEmpty());
	if (GetWindow(Ann))
	{
		tap(EKeys::Gamepad_FaceButton_Right);
	}
	smelter->Destroy();

	// Buy an upgrade.
	pockets->AddStack(FInventoryStack(10, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))));
	open(TEXT("Building/Build_Terminal"));
	ASSERT_TRUE(find(TEXT("Buy Swept Floor")));
	tap(EKeys::Gamepad_FaceButton_Bottom);
	EXPECT_TRUE(Bench.StepUntil(
		[&] {
			return AQPSchematicManager::Get(Ann)->IsSchematicPurchased(LoadSample<UQPSchematic>(TEXT("Progression/Upgrade_1")));
		}));
	tap(EKeys::Gamepad_FaceButton_Right);

	// While the hotbar menu is open, other buttons trigger the actions that have no button of their own. The screen shows which.
	const bool isLampOn = GetBody(Ann)->IsFlashlightOn();
	screen.Press(EKeys::Gamepad_RightShoulder);
	Bench.Step(16);
	EXPECT_TRUE(ReadScreen(Ann).Contains(TEXT("Gamepad DPad Left: Notes"))) << ReadScreen(Ann);
	tap(EKeys::Gamepad_FaceButton_Top);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->IsFlashlightOn() != isLampOn; }));
	tap(EKeys::Gamepad_DPad_Left);
	screen.Release(EKeys::Gamepad_RightShoulder);
	ASSERT_TRUE(GetWindow(Ann));
	EXPECT_EQ(GetWindow(Ann)->GetClass()->GetName(), TEXT("Window_Codex_C"));
	tap(EKeys::Gamepad_FaceButton_Right);

	// The help of photo mode gets the focus when she walks, but the D-pad still hides it.
	screen.Press(EKeys::Gamepad_RightShoulder);
	Bench.Step(8);
	tap(EKeys::Gamepad_Special_Left);
	screen.Release(EKeys::Gamepad_RightShoulder);
	Bench.Step(8);
	ASSERT_TRUE(GetController(Ann)->GetPhotoModeWidget());
	const UWidget* const help = GetController(Ann)->GetPhotoModeWidget()->GetWidgetFromName(TEXT("Instructions"));
	screen.MoveStick(EKeys::Gamepad_LeftY, 1.f);
	Bench.Step(4);
	screen.MoveStick(EKeys::Gamepad_LeftY, 0.f);
	EXPECT_TRUE(help->IsVisible());
	tap(EKeys::Gamepad_DPad_Down);
	EXPECT_FALSE(help->IsVisible());
	tap(EKeys::Gamepad_Special_Left);

	// Mark a place on the map and name it. On the map, the gamepad moves a pointer.
	tap(EKeys::Gamepad_Special_Left);
	screen.PointAt(FindOnScreen(*GetBaseUI(Ann), TEXT("Mark this place"))->GetCachedWidget());
	tap(EKeys::Gamepad_FaceButton_Bottom);
	screen.AnswerVirtualKeyboard(TEXT("Home"));
	ExpectOnScreen(Bench, Ann, TEXT(": Home, 0 m"));
	screen.PointAt(nullptr);
	// The D-pad moves from button to button, whatever lies under the pointer.
	tap(EKeys::Gamepad_DPad_Down);
	tap(EKeys::Gamepad_DPad_Up);
	tap(EKeys::Gamepad_FaceButton_Bottom);
	screen.AnswerVirtualKeyboard(TEXT("Den"));
	ExpectOnScreen(Bench, Ann, TEXT(": Den, 0 m"));
	tap(EKeys::Gamepad_FaceButton_Right);
	EXPECT_FALSE(GetWindow(Ann));

	// Write on a sign and change its color. Moving past the end of the option list does not press anything below it.
	AActor* const sign = Bench.Server->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Signs/Build_Label")), FVector(3000, 9000, 0), FRotator::ZeroRotator);
	LookAtThing(Bench, Ann, sign);
	ExpectOnScreen(Bench, Ann, TEXT("Press Gamepad Face Button Left to use Label"));
	tap(EKeys::Gamepad_FaceButton_Left);
	tap(EKeys::Gamepad_FaceButton_Bottom);
	screen.AnswerVirtualKeyboard(TEXT("Iron"));
	tap(EKeys::Gamepad_LeftStick_Down);
	tap(EKeys::Gamepad_FaceButton_Bottom);
	ExpectOnScreen(Bench, Ann, TEXT("Title \"Iron\""));
	ASSERT_TRUE(goTo([](const UWidget* part) { return part->GetFName() == TEXT("Color"); }));
	tap(EKeys::Gamepad_FaceButton_Bottom);
	for (int32 step = 0; step < 6; ++step)
	{
		tap(EKeys::Gamepad_LeftStick_Down);
	}
	tap(EKeys::Gamepad_LeftStick_Up);
	tap(EKeys::Gamepad_FaceButton_Bottom);
	ExpectOnScreen(Bench, Ann, TEXT("color blue,"));
	tap(EKeys::Gamepad_FaceButton_Right);

	// The D-pad has other functions for drivers, but not while a window is open.
	AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
		LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(3000, 12000, 100), FRotator::ZeroRotator);
	LookAtThing(Bench, Ann, truck);
	tap(EKeys::Gamepad_FaceButton_Left);
	ExpectOnScreen(Bench, Ann, TEXT("Gamepad Right Trigger Axis: Drive forward"));
	tap(EKeys::Gamepad_FaceButton_Top);
	ExpectOnScreen(Bench, Ann, TEXT("Put Iron Plate"));
	ASSERT_TRUE(find(TEXT("Put Iron Plate")));
	tap(EKeys::Gamepad_DPad_Right);
	EXPECT_TRUE(find(TEXT("Put half of Iron Plate")));
	screen.Press(EKeys::Gamepad_FaceButton_Right);
	Bench.Step(8);
	EXPECT_FALSE(GetWindow(Ann));
	EXPECT_FALSE(truck->IsHonking()) << "the button has closed the window, and that is all";
	screen.Release(EKeys::Gamepad_FaceButton_Right);
	ignoresGamepad->Set(true);
}

TEST_F(Windows, HintsNameTheReboundUseKey)
{
	const FTemporarySavedDir saved;
	UQPInputLibrary::RebindEnhancedKeyMapping(GetController(Ann), TEXT("PlayerActions_Use"), EKeys::C, {EKeys::LeftShift});
	Bench.Server->SpawnActor<AQPCrate>(LoadSample<AQPCrate>(TEXT("World/Crate_Items")),
		GetBody(Ann)->GetActorLocation() + FVector(500, 0, 0), FRotator::ZeroRotator);
	Bench.Step(8);
	int32 numTold = 0;
	for (AActor* const thing : TActorRange<AActor>(Ann))
	{
		FUseState state;
		if (thing->Implements<UQPUseableInterface>() && IQPUseableInterface::Execute_IsUseable(thing))
		{
			IQPUseableInterface::Execute_UpdateUseState(thing, GetBody(Ann), thing->GetActorLocation(), nullptr, state);
			const FString text = IQPUseableInterface::Execute_GetLookAtDecription(thing, GetBody(Ann), state).ToString();
			const bool isAllowed = UQPUseState::CanUseInState(state.State);
			EXPECT_EQ(text.Contains(TEXT("Left Shift + C")), isAllowed) << thing->GetName() << ": " << text;
			EXPECT_FALSE(text.Contains(TEXT("{"))) << thing->GetName() << ": " << text;
			numTold += isAllowed;
		}
	}
	EXPECT_GT(numTold, 10);
	UQPInputLibrary::ResetAllEnhancedKeyBindings(GetController(Ann));
}

TEST_F(Windows, TypedTextIsSentWithoutMovingThePlayer)
{
	const FVector place = GetBody(Ann)->GetActorLocation();
	Ann.GetScreen().Tap(EKeys::Enter);
	Bench.Step(2);
	for (const TCHAR* const key : {TEXT("W"), TEXT("A"), TEXT("S")})
	{
		Ann.GetScreen().Press(FKey(key));
		Ann.GetScreen().Type(key);
		Bench.Step(4);
		Ann.GetScreen().Release(FKey(key));
	}
	Ann.GetScreen().Tap(EKeys::Tab);
	Bench.Step(4);
	EXPECT_LT(FVector::Dist2D(GetBody(Ann)->GetActorLocation(), place), 1.);
	Ann.GetScreen().Tap(EKeys::Enter);
	TArray<FChatMessageStruct> messages;
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			AQPGameState::Find(Ben)->GetChatManager()->GetReceivedChatMessages(messages);
			return !messages.IsEmpty() && messages.Last().MessageString == TEXT("WAS");
		}));
	for (int32 count = 0; count < 100; ++count)
	{
		messages.Last().MessageString = FString::FromInt(count);
		AQPGameState::Find(Ben)->GetChatManager()->AddChatMessageToReceived(messages.Last());
	}
	messages.Empty();
	AQPGameState::Find(Ben)->GetChatManager()->GetReceivedChatMessages(messages);
	EXPECT_EQ(messages.Num(), 50);
	EXPECT_EQ(messages[0].MessageString, TEXT("50")) << "the oldest make room";
	EXPECT_FALSE(GetWindow(Ann));
	EXPECT_GT(Walk(Ann), 50.);
}

TEST_F(Windows, SearchFindsBuildingsByPartOfTheirName)
{
	Ann.GetScreen().Tap(EKeys::N);
	Bench.Step(2);
	ExpectOnScreen(Bench, Ann, TEXT("Write a part of the name"));
	Ann.GetScreen().Type(TEXT("pole"));
	ExpectOnScreen(Bench, Ann, TEXT("Found \"Low Pole"));
	Ann.GetScreen().Type(TEXT("x"));
	ExpectOnScreen(Bench, Ann, TEXT("Nothing found"));
}

TEST_F(Windows, ItemsCanBeCraftedAtABench)
{
	UQPWorkBench* bench = nullptr;
	for (const AQPBuildable* const building : TActorRange<AQPBuildable>(Bench.Server))
	{
		UQPWorkBench* const found = building->FindComponentByClass<UQPWorkBench>();
		bench = found ? found : bench;
	}
	const auto count = [this](const TCHAR* item)
	{ return GetBody(Ann)->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(TEXT("Items"), item)); };
	FindOnServer(TEXT("Ann"))
		->GetPawn<AQPCharacterPlayer>()
		->GetInventory()
		->AddStack(FInventoryStack(10, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronIngot"))));
	const int32 numPlates = count(TEXT("Desc_IronPlate"));
	Open(Ann, bench->GetOwner());

	UQPWorkBench* const hers = Bench.FindCopy(Ann, bench);
	const UUserWidget* const button = Cast<UUserWidget>(GetWindow(Ann)->GetWidgetFromName(TEXT("Craft")));
	ASSERT_TRUE(hers && button);
	hers->SetRecipe(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_PressPlate")));
	Bench.Step(32);
	EXPECT_EQ(hers->GetManufacturingProgress(), 0.f);
	Ann.GetScreen().PointAt(button->GetRootWidget()->GetCachedWidget());
	Ann.GetScreen().Press(EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return count(TEXT("Desc_IronPlate")) > numPlates; }, 30.f));
	Bench.Step(53, 0.4f);
	Ann.GetScreen().Release(EKeys::LeftMouseButton);
	Bench.Settle(0);
	EXPECT_EQ(count(TEXT("Desc_IronPlate")), numPlates + 9) << "long frames do not slow the player down";
	EXPECT_EQ(AQPStatisticsSubsystem::Get(Bench.Server)
				  ->Stat_GetNumItemsManuallyCrafted(LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))),
		9);
	const float progress = hers->GetManufacturingProgress();
	Bench.Step(32);
	EXPECT_EQ(hers->GetManufacturingProgress(), progress);
}

TEST_F(Windows, LockersChangeTheLooksOfPlayers)
{
	UWorld* const world = Bench.Server;
	const AActor* const locker = world->SpawnActor<AActor>(
		LoadSample<AActor>(TEXT("Building/Build_BaseLocker")), FVector(0, -3000, 0), FRotator::ZeroRotator);
	Bench.Step(16);
	Open(Ann, locker);
	AQPUnlockSubsystem::Get(world)->UnlockPlayerCustomization(
		LoadSample<UQPPlayerCustomizationDesc>(TEXT("Progression/Look_MinersHelmet")));
	Bench.Step(8);
	AQPCharacterPlayer* const body = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const auto getLook = [&] { return Bench.FindCopy(Ben, body)->GetCachedPlayerCustomizationData(); };
	const auto getHelmet = [&]
	{
		FString mesh;
		Bench.FindCopy(Ben, body)->ForEachComponent<UStaticMeshComponent>(false, [&](const UStaticMeshComponent* part)
			{ mesh = part->GetFName() == TEXT("mHelmetMesh") ? GetNameSafe(part->GetStaticMesh()) : mesh; });
		return mesh;
	};
	for (const auto& [helmet, mesh] :
		{std::pair(TEXT("Miner's Helmet"), TEXT("Mesh_MinersHelmet")), std::pair(TEXT("Plain helmet"), TEXT("Mesh_Helmet"))})
	{
		ChooseOnScreen(Bench, Ann, TEXT("Helmet"), helmet);
		EXPECT_TRUE(Bench.StepUntil(
			[&, name = helmet] { return UQPItemDescriptor::GetItemName(getLook().HelmetCustomizationDesc).ToString() == name; }))
			<< FString(helmet);
		EXPECT_EQ(getHelmet(), mesh);
	}
	WriteOnScreen(Bench, Ann, TEXT("FF0000"), TEXT("Dye suit"));
	WriteOnScreen(Bench, Ann, TEXT("0000FF"), TEXT("Dye sleeves"));
	WriteOnScreen(Bench, Ann, TEXT("00FF00"), TEXT("Dye seams"));
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			return getLook().PrimaryColor == FLinearColor::Red && getLook().SecondaryColor == FLinearColor::Blue &&
				   getLook().DetailColor == FLinearColor::Green;
		}));

	// Her weapon changes, too: it gets the skin and the trinket, and loses them again.
	body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Rifle"))));
	body->GetInventory()->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Pistol"))));
	AQPEquipment* const rifle = body->GetEquipmentInSlot(EEquipmentSlot::ES_ARMS);
	ASSERT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(Ben, rifle) != nullptr; }));
	const auto findPart = [&](const TCHAR* name)
	{
		UMeshComponent* found = nullptr;
		Bench.FindCopy(Ben, rifle)
			->ForEachComponent<UMeshComponent>(
				false, [&](UMeshComponent* part) { found = part->GetFName() == name ? part : found; });
		return found;
	};
	const UMaterialInterface* const plain = findPart(TEXT("mWeaponMesh"))->GetMaterial(0);
	const auto getSkin = [&] { return findPart(TEXT("mWeaponMesh"))->GetMaterial(0); };
	const auto getTrinket = [&] { return Cast<UStaticMeshComponent>(findPart(TEXT("Trinket")))->GetStaticMesh(); };
	ChooseOnScreen(Bench, Ann, TEXT("Trinket"), TEXT("Feather"));
	ChooseOnScreen(Bench, Ann, TEXT("Skin of Rifle"), TEXT("Brass"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetNameSafe(getSkin()) == TEXT("Mat_Brass"); }));
	EXPECT_EQ(GetNameSafe(getTrinket()), TEXT("Mesh_TrinketFeather"));
	Ann.GetScreen().Tap(EKeys::Escape);
	Open(Ann, locker);
	EXPECT_EQ(Cast<USampleChoice>(WaitForControl(Bench, Ann, TEXT("Skin of Rifle")))->GetSelectedOption(), TEXT("Brass"));
	EXPECT_EQ(Cast<USampleChoice>(WaitForControl(Bench, Ann, TEXT("Skin of Pistol")))->GetSelectedOption(), TEXT("Standard"));
	ChooseOnScreen(Bench, Ann, TEXT("Trinket"), TEXT("Nothing"));
	ChooseOnScreen(Bench, Ann, TEXT("Skin of Rifle"), TEXT("Standard"));
	EXPECT_TRUE(Bench.StepUntil([&] { return getSkin() == plain && !getTrinket(); }));
}

TEST_F(Windows, CanBeStackedAboveOthers)
{
	const FContentFolder content(TEXT("/Test/"));
	content.Write(TEXT("Windows.json"), R"({ "Window_Stacked": {
		"parent": "QPInteractWidget",
		"mUseMouse": true,
		"mUseKeyboard": true,
		"mSupportsStacking": true,
		"WidgetTree": { "class": "WidgetTree", "RootWidget": { "class": "VerticalBox", "Slots": [
			{ "class": "VerticalBoxSlot", "Content": { "class": "Button" } },
			{ "class": "VerticalBoxSlot", "Content": { "class": "Button", "objectName": "Second" } }
		] } }
	} })");
	const AQPEquipment* const tool = GetBody(Ann)->GetActiveEquipments()[0];
	const auto push = [&]
	{
		GetScreen(Ann)->PushWidget(CreateWidget<UQPInteractWidget>(
			GetController(Ann), LoadClass<UQPInteractWidget>(nullptr, TEXT("/Test/Window_Stacked.Window_Stacked_C"))));
	};
	const auto close = [&](int32 index) { GetScreen(Ann)->PopWidget(GetScreen(Ann)->GetInteractWidgetStack()[index]); };
	for (const int32 first : {0, 1})
	{
		EXPECT_TRUE(tool->IsMappingContextApplied());
		Ann.Do(push);
		Ann.Do(push);
		Ann.Do([&] { close(first); });
		EXPECT_FALSE(tool->IsMappingContextApplied()) << "the other one is still open";
		EXPECT_LT(Walk(Ann), 1.);

		// After a popup, the widget that had the focus gets it back.
		const UWidget* const second = GetWindow(Ann)->GetWidgetFromName(TEXT("Second"));
		Ann.Do(
			[&]
			{
				FSlateApplication::Get().SetKeyboardFocus(second->GetCachedWidget());
				UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(
					GetController(Ann), FText(), FText(), FPopupClosed(), EPopupId::PID_OK, nullptr, nullptr, true);
			});
		Bench.Step(2);
		EXPECT_FALSE(Ann.Do([&] { return second->HasKeyboardFocus(); }));
		Ann.GetScreen().Tap(EKeys::Escape);
		EXPECT_TRUE(Ann.Do([&] { return second->HasKeyboardFocus(); }));
		Ann.Do([&] { close(0); });
		EXPECT_GT(Walk(Ann), 50.);
	}
}

TEST_F(Windows, SeveralPopupsAreShownOneAfterTheOther)
{
	Open(Ann);
	Ann.Do(
		[&]
		{
			for (const TCHAR* const title : {TEXT("First"), TEXT("Second"), TEXT("Third")})
			{
				UQPBlueprintFunctionLibrary::AddPopupWithCloseDelegate(GetController(Ann), FText::FromString(title), FText(),
					FPopupClosed(), EPopupId::PID_OK, nullptr, nullptr, true);
			}
		});
	Bench.Step(2);
	UQPPopupWidget* const first = GetScreen(Ann)->GetPopup();
	ASSERT_TRUE(first);
	Bench.Step(2);
	EXPECT_EQ(GetScreen(Ann)->GetPopup(), first) << "one after the other";
	EXPECT_TRUE(Ann.Do([&] { return first->HasFocusedDescendants(); }));

	// A popup that was removed from the queue does not appear.
	GetScreen(Ann)->PopPopupQueue();
	Ann.GetScreen().Click(first->GetWidgetFromName(TEXT("Okay"))->GetCachedWidget());
	Bench.Step(2);
	UQPPopupWidget* const third = GetScreen(Ann)->GetPopup();
	ASSERT_TRUE(third && third != first);
	EXPECT_EQ(Cast<UTextBlock>(third->GetWidgetFromName(TEXT("Title")))->GetText().ToString(), TEXT("Third"));

	// This question has its own answers. The pause key cancels it.
	TArray<EOfflineSessionPromptResult> answers;
	const auto ask = [&]
	{
		GetController(Ann)->GetHUD<AQPHUD>()->ShowSessionCreationFailurePopup(
			TDelegate<void(EOfflineSessionPromptResult)>::CreateLambda(
				[&](EOfflineSessionPromptResult answer) { answers.Add(answer); }));
	};
	Ann.Do(ask);
	Ann.Do(ask);
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(2);
	ASSERT_TRUE(GetScreen(Ann)->GetPopup()->GetContent());
	Ann.GetScreen().Click(GetScreen(Ann)->GetPopup()->GetContent()->GetWidgetFromName(TEXT("Okay"))->GetCachedWidget());
	Bench.Step(2);
	Ann.GetScreen().Tap(EKeys::Escape);
	Bench.Step(4);
	EXPECT_EQ(answers, (TArray{EOfflineSessionPromptResult::CreateOfflineSession, EOfflineSessionPromptResult::Cancel}));
	EXPECT_FALSE(GetScreen(Ann)->GetPopup());
	EXPECT_TRUE(GetWindow(Ann));
	EXPECT_LT(Walk(Ann), 1.) << "the window has the keys again";

	// A game without this question tells her what happens.
	Ann.Do(
		[&]
		{
			const TGuardValue question(GetMutableDefault<UQPUISettings>()->mCreateOfflineSessionPrompt, {});
			ask();
		});
	EXPECT_EQ(answers.Last(), EOfflineSessionPromptResult::CreateOfflineSession);
	ExpectOnScreen(Bench, Ann, TEXT("Offline game"));
}

TEST_F(Windows, InputDoesNotReachTheGameBehindPopups)
{
	GetBody(Ann)->ToggleBuildGun();
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->IsBuildGunEquipped(); }));
	const AQPBuildGun* gun = GetBody(Ann)->GetBuildGun();
	AQPHUD* const hud = GetController(Ann)->GetHUD<AQPHUD>();
	EXPECT_TRUE(gun->IsMappingContextApplied());
	Ann.Do([&] { hud->ShowSessionCreationFailurePopup({}); });
	Bench.Step(2);
	EXPECT_TRUE(GetScreen(Ann)->GetPopup());
	EXPECT_FALSE(gun->IsMappingContextApplied()) << "a click beside the buttons would build";
	EXPECT_FALSE(CanLook(Ann));
	Ann.GetScreen().Tap(EKeys::Tab);
	Bench.Step(4);
	EXPECT_FALSE(GetWindow(Ann));

	// The popup stays open even if she gets another body.
	GetController(Ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(Ann)->IsAliveAndWell(); }));
	Ann.Do([&] { GetController(Ann)->StartRespawn(); });
	EXPECT_TRUE(
		Bench.StepUntil([&] { return GetBody(Ann) && GetBody(Ann)->IsAliveAndWell() && !GetController(Ann)->IsRespawning(); }));
	EXPECT_TRUE(GetScreen(Ann)->GetPopup());
	EXPECT_FALSE(CanLook(Ann));
	GetBody(Ann)->ToggleBuildGun();
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Ann)->IsBuildGunEquipped(); }));
	gun = GetBody(Ann)->GetBuildGun();
	EXPECT_FALSE(gun->IsMappingContextApplied());

	// The question is withdrawn.
	Ann.Do([&] { hud->HideSessionCreationFailurePopup(); });
	EXPECT_FALSE(GetScreen(Ann)->GetPopup());
	EXPECT_TRUE(gun->IsMappingContextApplied());
	EXPECT_TRUE(CanLook(Ann));
}
