#include "BuildGun/QPBuildGunStateDismantle.h"
#include "BuildingPlayers.h"
#include "Common/QPBuildGunModeDescriptor.h"
#include "Components/StaticMeshComponent.h"
#include "Core/TestHooks.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Framework/QPGameState.h"
#include "HAL/IConsoleManager.h"
#include "InputAction.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPInteractWidget.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPPlayerInput.h"
#include "Power/QPCircuitConnectionComponent.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "Storage/QPCrate.h"
#include "TemporaryFolder.h"
#include "UObject/Property.h"

#include <gtest/gtest.h>

namespace
{
	class BuildingKeys : public FBuildingPlayersTest
	{
	};

	/** The server has its own player, whose keys are tested here. Ann joins. */
	class BuildingKeysOfTheHost : public FBuildingPlayersTest
	{
	protected:
		BuildingKeysOfTheHost() : FBuildingPlayersTest(TEXT("FlatGround"), EHost::Playing)
		{
			EXPECT_TRUE(Bench.StepUntil([this] { return GetBody(Host) && GetBody(Host)->GetBuildGun(); }));
			Feet = GetBody(Host)->GetActorLocation() * FVector(1, 1, 0);
			HostName = GetState(Host)->GetPlayerName();
		}

		const FNetMachine& Host = Bench.Server;
		const FNetMachine& Ann = Join(TEXT("Ann"));
		FVector Feet;
		FString HostName;
	};
}

TEST_F(BuildingKeys, LetTwoPlayersBuildCopyPaintAndDismantleTogether)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
	GivePrice(TEXT("Ann"), recipe);
	GivePrice(TEXT("Ben"), recipe);
	const FVector place = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(900, 0, 0);
	LookAt(ann, place);
	LookAt(ben, place);

	// New players have this recipe as their first shortcut.
	Tap(ann, EKeys::One);
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann); }));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindAll<AQPHologram>(ben).Num() == 1; }));
	EXPECT_EQ(FindAll<AQPHologram>(ann).Num(), 1);
	EXPECT_TRUE(FindAll<AQPHologram>(ben)[0]->GetActorLocation().Equals(GetPreview(ann)->GetActorLocation(), 1.));

	// The mouse wheel turns the preview for everybody.
	for (const auto& [wheel, yaw] :
		{TPair<FKey, double>(EKeys::MouseScrollDown, -10), {EKeys::MouseScrollUp, 0}, {EKeys::MouseScrollUp, 10}})
	{
		Tap(ann, wheel);
		EXPECT_NEAR(GetPreview(ann)->GetActorRotation().Yaw, yaw, 1);
		EXPECT_TRUE(Bench.StepUntil(
			[&] { return FindAll<AQPHologram>(ben)[0]->GetActorRotation().Equals(GetPreview(ann)->GetActorRotation(), 1); }));
	}

	const auto getColor = [](const AActor* actor)
	{
		const TArray<float>& values = actor->FindComponentByClass<UStaticMeshComponent>()->GetCustomPrimitiveData().Data;
		return values.Num() > 2 ? FVector(values[0], values[1], values[2]) : FVector::ZeroVector;
	};
	Bench.Step(4);
	const FVector shownColor = getColor(GetPreview(ann));

	// Until the building arrives, Ann sees a copy of the preview in its place, as well as the preview itself.
	const FTransform shownPlace = GetPreview(ann)->GetActorTransform();
	ann.GetScreen().Press(EKeys::LeftMouseButton);
	Bench.Step(2);
	EXPECT_EQ(
		FindAll<AQPHologram>(ann)
			.FilterByPredicate([&shownPlace](const AActor* shown) { return shown->GetActorTransform().Equals(shownPlace, 0.1); })
			.Num(),
		2);
	ann.GetScreen().Release(EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(ann, recipe).Num() == 1 && FindBuildings(ben, recipe).Num() == 1; }));
	EXPECT_EQ(shownColor, getColor(FindBuildings(ann, recipe)[0])) << "as it will be";
	EXPECT_NE(shownColor, FVector::ZeroVector);
	EXPECT_FALSE(HasPrice(TEXT("Ann"), recipe));
	Tap(ann, EKeys::One);
	EXPECT_TRUE(Bench.StepUntil(
		[&] {
			return !GetBody(ann)->IsBuildGunEquipped() && FindAll<AQPHologram>(ben).IsEmpty() &&
				   !TActorIterator<AQPHologram>(ann);
		}));

	// Ben looks at the building and selects the same recipe.
	Tap(ben, EKeys::G);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(ben) && GetPreview(ben)->GetRecipe() == recipe; }));
	Tap(ben, EKeys::RightMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(ben)->GetBuildGun()->IsInState(EBuildGunState::BGS_MENU); }));

	const TSubclassOf<UQPCustomizationRecipe> red = LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red"));
	GetBody(ben)->HotKeyPaint(red);
	Bench.Step(30);
	Tap(ben, EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil(
		[&]
		{
			return FindBuildings(ann, recipe)[0]->GetCustomizationData_Native().SwatchDesc ==
				   UQPCustomizationRecipe::GetCustomizationDescriptor(red).Get();
		}));

	// Dismantling takes a moment. Ben gets the items that Ann has paid.
	GetPockets(TEXT("Ben"))->Empty();
	Tap(ben, EKeys::F);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ben)->GetBuildGun()->IsInState(EBuildGunState::BGS_DISMANTLE); }));
	Bench.Step(30);
	Tap(ben, EKeys::LeftMouseButton);
	Bench.Step(30);
	EXPECT_EQ(FindBuildings(Bench.Server, recipe).Num(), 1);
	// Meanwhile, Ben may look away.
	ben.GetScreen().Press(EKeys::LeftMouseButton);
	Bench.Step(4);
	LookAt(ben, place + FVector(0, 900, 0));
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(ann, recipe).IsEmpty() && FindBuildings(ben, recipe).IsEmpty(); }));
	EXPECT_TRUE(HasPrice(TEXT("Ben"), recipe));
}

TEST_F(BuildingKeys, HoldAndNudgePreviewsChosenInAWindow)
{
	const FContentFolder content(TEXT("/Windows/"));
	content.Write(TEXT("Windows.json"), R"({ "Window_Menu": { "parent": "QPInteractWidget" } })");
	FNetMachine& ann = Join(TEXT("Ann"));
	Bench.Network.SetConditions({.Delay = 0.075f, .Jitter = 0.02f, .Loss = 0.05f});
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
	GivePrice(TEXT("Ann"), recipe);
	const FVector place = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(900, 0, 0);
	LookAt(ann, place);
	GetBody(ann)->ToggleBuildGun();
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->IsBuildGunEquipped(); }));
	UQPGameUI* const ui = GetController(ann)->GetGameUI();
	const auto openWindow = [&]
	{
		UQPInteractWidget* const window = CreateWidget<UQPInteractWidget>(
			GetController(ann), LoadClass<UQPInteractWidget>(nullptr, TEXT("/Windows/Window_Menu.Window_Menu_C")));
		ui->AddInteractWidget(window);
		return window;
	};
	ann.Do(
		[&]
		{
			UQPInteractWidget* const window = openWindow();
			GetBody(ann)->GetBuildGun()->GotoBuildState(recipe);
			ui->RemoveInteractWidget(window);
		});
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann); }));

	// While a window is open, H does not lock the preview.
	UQPInteractWidget* const window = ann.Do(openWindow);
	Tap(ann, EKeys::H);
	EXPECT_FALSE(GetPreview(ann)->IsHologramLocked());
	ann.Do([&] { ui->RemoveInteractWidget(window); });
	Tap(ann, EKeys::H);
	ASSERT_TRUE(GetPreview(ann)->IsHologramLocked());
	ann.GetScreen().Press(EKeys::Up);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(ann)->GetNudgeOffset().X == 300; }, 1)) << "step by step";
	ann.GetScreen().Release(EKeys::Up);
	for (const auto& [key, offset] : {TPair<FKey, FVector>(EKeys::Left, {300, -100, 0}), {EKeys::Down, {200, -100, 0}},
			 {EKeys::Right, {200, 0, 0}}, {EKeys::Up, {300, 0, 0}}})
	{
		Tap(ann, key);
		EXPECT_EQ(GetPreview(ann)->GetNudgeOffset(), offset) << key.GetFName();
	}
	ann.GetScreen().Press(EKeys::Z);
	Bench.Step();
	Tap(ann, EKeys::Up);
	ann.GetScreen().Release(EKeys::Z);
	EXPECT_EQ(GetPreview(ann)->GetNudgeOffset().X, 350) << "half a step";
	const AQPHologram* const seenByOthers = *TActorIterator<AQPHologram>(Bench.Server);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return seenByOthers->GetActorLocation().Equals(GetPreview(ann)->GetActorLocation(), 1.); }));
	LookAt(ann, place + FVector(0, 700, 0));
	Bench.Step(30);
	Tap(ann, EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(ann, recipe).Num() == 1; }));
	EXPECT_TRUE(FindBuildings(ann, recipe)[0]->GetActorLocation().Equals(place + FVector(350, 0, 0), 1.));

	// A beam whose first end was locked still gets its second end where Ann aims.
	const TSubclassOf<UQPRecipe> beam = LoadSample<UQPRecipe>(TEXT("Building/Recipe_Beam"));
	GivePrice(TEXT("Ann"), beam, 9);
	GetBody(ann)->GetBuildGun()->GotoBuildState(beam);
	LookAt(ann, place - FVector(0, 700, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann); }));
	Tap(ann, EKeys::H);
	ASSERT_TRUE(GetPreview(ann)->IsHologramLocked());
	Tap(ann, EKeys::LeftMouseButton);
	EXPECT_FALSE(GetPreview(ann)->IsHologramLocked());

	Tap(ann, EKeys::H);
	GetBody(ann)->ToggleBuildGun();
	ASSERT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsBuildGunEquipped(); }));
	TArray<FEnhancedActionKeyMapping> keys;
	UQPPlayerInput::GetActionMappings(GetController(ann), keys);
	EXPECT_FALSE(keys.ContainsByPredicate(
		[](const FEnhancedActionKeyMapping& each) { return each.Action->GetName().StartsWith(TEXT("Act_Equipment_BuildGun")); }))
		<< "its keys do something else again";
}

TEST_F(BuildingKeys, BuildModeIsRememberedForEachBuildingType)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<UQPRecipe> otherKind = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
	LookAt(ann, GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(900, 0, 0));
	GetBody(ann)->HotKeyRecipe(otherKind);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(ann) != nullptr; }));
	AQPBuildGun* const gun = GetBody(ann)->GetBuildGun();
	// Floors share their mode with walls, and pipes with tubes. Belts have a mode of their own.
	for (const TCHAR* const name :
		{TEXT("Building/Recipe_HallFloor"), TEXT("Pipes/Recipe_BuildPipe"), TEXT("Conveyors/Recipe_BuildSlowBelt")})
	{
		SCOPED_TRACE(FString(name));
		const TSubclassOf<UQPRecipe> kind = LoadSample<UQPRecipe>(name);
		gun->GotoBuildState(kind);
		const TSubclassOf<UQPBuildGunModeDescriptor> before = gun->GetCurrentBuildGunMode();
		Tap(ann, EKeys::R);
		EXPECT_EQ(gun->GetCurrentBuildGunMode(), before) << "the key has to be held";
		ann.GetScreen().Press(EKeys::R);
		EXPECT_TRUE(Bench.StepUntil([&] { return gun->GetCurrentBuildGunMode() != before; }, 1));
		ann.GetScreen().Release(EKeys::R);
		const TSubclassOf<UQPBuildGunModeDescriptor> chosen = gun->GetCurrentBuildGunMode();
		EXPECT_TRUE(GetPreview(ann)->IsCurrentBuildMode(chosen.Get()));
		for (const TSubclassOf<UQPRecipe>& next : {otherKind, kind})
		{
			gun->GotoBuildState(next);
			Bench.Step(8);
		}
		EXPECT_EQ(gun->GetCurrentBuildGunMode(), chosen);
	}
}

TEST_F(BuildingKeys, HoldAndNudgeWithAGamepad)
{
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	FNetMachine& ann = Join(TEXT("Ann"));
	ignoresGamepad->Set(false);
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
	GivePrice(TEXT("Ann"), recipe);
	const FVector place = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(900, 0, 0);
	LookAt(ann, place);
	GetBody(ann)->HotKeyRecipe(recipe);
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann); }));
	// The D-pad moves the preview only while the preview is locked.
	Tap(ann, EKeys::Gamepad_FaceButton_Top);
	Tap(ann, EKeys::Gamepad_DPad_Up);
	Tap(ann, EKeys::Gamepad_DPad_Right);
	EXPECT_EQ(GetPreview(ann)->GetNudgeOffset(), FVector(100, 100, 0));
	ExpectOnScreen(Bench, ann, TEXT("Gamepad Right Shoulder rotates it"));
	Tap(ann, EKeys::Gamepad_FaceButton_Top);
	EXPECT_FALSE(GetPreview(ann)->IsHologramLocked());
	// Holding the trigger locks the preview, too, and builds nothing.
	ann.GetScreen().Press(EKeys::Gamepad_RightTrigger);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(ann)->IsHologramLocked(); }, 1));
	ann.GetScreen().Release(EKeys::Gamepad_RightTrigger);
	Bench.Settle();
	EXPECT_TRUE(FindBuildings(Bench.Server, recipe).IsEmpty());

	// The buttons that turn the preview do nothing else meanwhile.
	TArray<FEnhancedActionKeyMapping> mappings;
	UQPPlayerInput::GetActionMappings(GetController(ann), mappings);
	for (const FKey& key : {EKeys::Gamepad_LeftShoulder, EKeys::Gamepad_RightShoulder})
	{
		mappings.RemoveAll([&key](const FEnhancedActionKeyMapping& each)
			{ return each.Key == key && each.Action->GetName() == TEXT("Act_Equipment_BuildGun_Scroll"); });
		EXPECT_FALSE(mappings.ContainsByPredicate([&key](const FEnhancedActionKeyMapping& each) { return each.Key == key; }))
			<< key.GetFName();
	}
	Tap(ann, EKeys::Gamepad_RightTrigger);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(ann, recipe).Num() == 1; }));
	Tap(ann, EKeys::Gamepad_DPad_Up);
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsBuildGunEquipped(); }))
		<< "the D-pad has its usual functions again";

	GetBody(ann)->HotKeyPaint(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red")));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun()->IsInState(EBuildGunState::BGS_PAINT); }));
	Tap(ann, EKeys::Gamepad_LeftTrigger);
	EXPECT_TRUE(GetBody(ann)->GetBuildGun()->IsInState(EBuildGunState::BGS_MENU)) << "back to the list of paints";
	ignoresGamepad->Set(true);
}

TEST_F(BuildingKeys, HintsShowReboundKeys)
{
	const FTemporarySavedDir saved;
	FNetMachine& ann = Join(TEXT("Ann"));
	UQPInputLibrary::RebindEnhancedKeyMapping(GetController(ann), TEXT("BuildGun_PrimaryFire"), EKeys::F8, {});
	Tap(ann, EKeys::X);
	ExpectOnScreen(Bench, ann, TEXT("Mouse Wheel Up: next paint, F8: use this"));
	EXPECT_FALSE(ReadScreen(ann).Contains(TEXT("Selected: Small Container")));

	// The list of buildings replaces the list of paints.
	Tap(ann, EKeys::Q);
	ExpectOnScreen(Bench, ann, TEXT("Selected: Small Container"));
	Tap(ann, EKeys::MouseScrollDown);
	ExpectOnScreen(Bench, ann, TEXT("Selected: "));
	EXPECT_FALSE(ReadScreen(ann).Contains(TEXT("Selected: Small Container"))) << "another building is selected";
	Tap(ann, EKeys::MouseScrollUp);
	ExpectOnScreen(Bench, ann, TEXT("Selected: Small Container"));
	Tap(ann, EKeys::F8);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(ann) != nullptr; }));
	UQPInputLibrary::ResetAllEnhancedKeyBindings(GetController(ann));
}

TEST_F(BuildingKeys, SelectingVehiclesLogsNoWarning)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Tap(ann, EKeys::Q);
	const FLogCapture log;
	for (int32 notches = 0; notches < 200 && !ReadScreen(ann).Contains(TEXT("Selected: Engine Car")); ++notches)
	{
		Tap(ann, EKeys::MouseScrollUp);
	}
	ExpectOnScreen(Bench, ann, TEXT("Selected: Engine Car"));
	EXPECT_FALSE(log.Contains(TEXT("class was nullpeter")));
}

/** A filter for one type of building does not prevent selections in other modes. */
TEST_F(BuildingKeys, FilterDismantlingByBuildingType)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<UQPRecipe> smelter = FindRecipe(TEXT("Recipe_BuildSmallSmelter"));
	const TSubclassOf<UQPRecipe> container = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	const FVector place = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(900, 0, 0);
	const TSubclassOf<UQPRecipe> otherKind = FindRecipe(TEXT("Recipe_BuildLowPole"));
	const FVector pole = place + FVector(0, 900, 0);
	Place(smelter, place);
	Place(container, place + FVector(0, 5000, 0));
	Place(otherKind, pole);
	ASSERT_TRUE(Bench.StepUntil(
		[&]
		{
			return !FindBuildings(ann, smelter).IsEmpty() && !FindBuildings(ann, container).IsEmpty() &&
				   !FindBuildings(ann, otherKind).IsEmpty();
		}));
	AQPBuildable* const whole = FindBuildings(ann, container)[0];
	FindBuildings(ann, smelter)[0]->SetParentBuildableActor(whole);
	LookAt(ann, place + FVector(0, 0, 100));
	Tap(ann, EKeys::F);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun()->IsInState(EBuildGunState::BGS_DISMANTLE); }));
	const UQPBuildGunStateDismantle* const state =
		CastChecked<UQPBuildGunStateDismantle>(GetBody(ann)->GetBuildGun()->GetCurrentState());
	ASSERT_TRUE(Bench.StepUntil([&] { return state->GetSelectedActor() == whole; }));
	Tap(ann, EKeys::Y);
	EXPECT_EQ(state->GetCurrentDismantleClassFilter(), whole->GetClass());
	Bench.Step(4);
	EXPECT_EQ(state->GetSelectedActor(), whole);
	LookAt(ann, pole + FVector(0, 0, 100));
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return GetBody(ann)->GetBuildGun()->GetHitResult().GetActor() == FindBuildings(ann, otherKind)[0]; }));
	Bench.Step(4);
	EXPECT_FALSE(state->GetSelectedActor()) << "a pole is not of the filtered class";
	LookAt(ann, place + FVector(0, 0, 100));
	ASSERT_TRUE(Bench.StepUntil([&] { return state->GetSelectedActor() == whole; }));
	Tap(ann, EKeys::Y);
	EXPECT_FALSE(state->GetCurrentDismantleClassFilter());
	Tap(ann, EKeys::Y);
	GetBody(ann)->GetBuildGun()->GotoMenuState();
	GetBody(ann)->GetBuildGun()->GotoDismantleState();
	EXPECT_FALSE(state->GetCurrentDismantleClassFilter()) << "the filter ends with the dismantle mode";
	ASSERT_TRUE(Bench.StepUntil([&] { return state->GetSelectedActor() == whole; }));
	Tap(ann, EKeys::Y);
	EXPECT_TRUE(state->GetCurrentDismantleClassFilter());
	ann.Do(
		[&]
		{
			GetBody(ann)->GetBuildGun()->SetCurrentBuildGunMode(
				LoadSample<UQPBuildGunModeDescriptor>(TEXT("Building/Mode_DismantleBlueprints")));
		});
	EXPECT_FALSE(state->GetCurrentDismantleClassFilter());
	// The gun remembers the mode.
	const TSubclassOf<UQPBuildGunModeDescriptor> mode = GetBody(ann)->GetBuildGun()->GetCurrentBuildGunMode();
	GetBody(ann)->GetBuildGun()->GotoMenuState();
	GetBody(ann)->GetBuildGun()->GotoDismantleState();
	EXPECT_EQ(GetBody(ann)->GetBuildGun()->GetCurrentBuildGunMode(), mode);
	Bench.Step(4);
	Tap(ann, EKeys::G);
	EXPECT_TRUE(Bench.StepUntil([&] { return GetPreview(ann) && GetPreview(ann)->GetRecipe() == container; }))
		<< "G copies the container, because the smelter is a part of it";
}

/** Buildings stay selected while the player looks elsewhere. Others may dismantle some of them meanwhile. */
TEST_F(BuildingKeys, DismantleEverythingThatWasSelected)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<UQPRecipe> floor = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	const TSubclassOf<UQPRecipe> container = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	const FVector feet = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0);
	const TSubclassOf<UQPRecipe> recipes[] = {floor, container, floor, container};
	const auto getPlace = [&feet](int32 index) { return feet + FRotator(0, 60 * index, 0).Vector() * 1000; };
	for (int32 index = 0; index < 4; ++index)
	{
		Place(recipes[index], getPlace(index));
		// An iron plate lies on the first floor and on the first container.
		if (index < 2)
		{
			FHitResult top;
			ASSERT_TRUE(Bench.Server->LineTraceSingleByChannel(
				top, getPlace(index) + FVector(0, 0, 1000), getPlace(index), ECC_Visibility));
			AQPItemPickup_Spawnable::CreateItemDrop(GetPockets(TEXT("Ann")),
				FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronPlate"))), top.Location,
				FRotator::ZeroRotator);
		}
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return FindPlaces(ann, floor).Num() == 2 && FindPlaces(ann, container).Num() == 2; }));
	Tap(ann, EKeys::F);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun()->IsInState(EBuildGunState::BGS_DISMANTLE); }));
	ann.GetScreen().Press(EKeys::Z);
	for (int32 index = 0; index < 4; ++index)
	{
		LookAt(ann, getPlace(index) + FVector(0, 0, 30));
		Bench.Step(6);
	}
	ann.GetScreen().Release(EKeys::Z);
	LookAt(ann, feet + FVector(0, -5000, 0));
	Bench.Step(2 * Second);
	ExpectOnScreen(Bench, ann, TEXT("Dismantles the 4 that are selected"));

	AQPLightweightBuildableSubsystem::Get(Bench.Server)
		->RemoveByInstanceIndex(AQPBuildable::GetBuildableClassFromRecipe(floor), 1);
	IQPDismantleInterface::Execute_Dismantle(FindBuildings(Bench.Server, container)[1]);
	ExpectOnScreen(Bench, ann, TEXT("Dismantles the 2 that are selected"));
	ann.GetScreen().Press(EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(ann, floor).IsEmpty() && FindPlaces(ann, container).IsEmpty(); }));
	const auto countFallen = [this]
	{
		return FindAll<AQPItemPickup_Spawnable>(Bench.Server)
			.FilterByPredicate([](const AActor* item) { return item->GetActorLocation().Z < 1; })
			.Num();
	};
	EXPECT_TRUE(Bench.StepUntil([&] { return countFallen() == 2; })) << "the two iron plates fall to the ground";
}

TEST_F(BuildingKeysOfTheHost, BuildPaintAndDismantle)
{
	UQPInventoryComponent* const pockets = GetPockets(*HostName);
	const TSubclassOf<UQPFactoryCustomizationDescriptor> red =
		LoadSample<UQPFactoryCustomizationDescriptor>(TEXT("Building/Swatch_Red"));
	// Floors have no actors of their own, containers do.
	for (const TCHAR* const name : {TEXT("Building/Recipe_HallFloor"), TEXT("Recipes/Recipe_BuildSmallContainer")})
	{
		SCOPED_TRACE(FString(name));
		const TSubclassOf<UQPRecipe> recipe = LoadSample<UQPRecipe>(name);
		GivePrice(*HostName, recipe);
		LookAt(Host, Feet + FVector(900, 0, 0));
		GetBody(Host)->HotKeyRecipe(recipe);
		ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(Host); }));
		EXPECT_TRUE(Bench.StepUntil([&] { return FindAll<AQPHologram>(Ann).Num() == 1; })) << "Ann sees the host's preview";
		Tap(Host, EKeys::LeftMouseButton);
		ASSERT_TRUE(Bench.StepUntil([&] { return FindPlaces(Ann, recipe).Num() == 1; }));
		EXPECT_TRUE(pockets->IsEmpty());

		LookAt(Host, Feet + FVector(900, 0, 30));
		GetBody(Host)->HotKeyPaint(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes/Recipe_Paint_Red")));
		Bench.Step(30);
		Tap(Host, EKeys::LeftMouseButton);
		const auto isRed = [&]
		{
			const auto records =
				AQPLightweightBuildableSubsystem::Get(Ann)->GetRecords(AQPBuildable::GetBuildableClassFromRecipe(recipe));
			const FFactoryCustomizationData& look =
				records.IsEmpty() ? FindBuildings(Ann, recipe)[0]->GetCustomizationData_Native() : records[0].CustomizationData;
			return look.SwatchDesc == red.Get();
		};
		EXPECT_TRUE(Bench.StepUntil(isRed));

		// The host has room for only one of the returned items. The others are put into a crate.
		const FItemAmount price = UQPRecipe::GetIngredients(recipe)[0];
		const int32 stackSize = UQPItemDescriptor::GetStackSize(price.ItemClass);
		pockets->AddStack(FInventoryStack(stackSize - 1, price.ItemClass));
		pockets->AddStack(FInventoryStack(1000000, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"))), true);
		Tap(Host, EKeys::F);
		Bench.Step(30);
		Host.GetScreen().Press(EKeys::LeftMouseButton);
		EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(Ann, recipe).IsEmpty(); }));
		Host.GetScreen().Release(EKeys::LeftMouseButton);
		Bench.Step(4);
		const TArray<AQPCrate*> crates = FindAll<AQPCrate>(Bench.Server);
		ASSERT_EQ(crates.Num(), 1);
		EXPECT_EQ(crates[0]->GetInventory()->GetNumItems(price.ItemClass), price.Amount - 1);
		EXPECT_EQ(pockets->GetNumItems(price.ItemClass), stackSize);
		crates[0]->Destroy();
	}
}

TEST_F(BuildingKeysOfTheHost, PaintAgainInTheirOwnNewColor)
{
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	Place(recipe, Feet + FVector(900, 0, 0));
	AQPBuildable* const container = FindBuildings(Bench.Server, recipe)[0];
	FFactoryCustomizationColorSlot own;
	const auto hasOwnColor = [&]
	{ return container->GetCustomizationData_Native().OverrideColorData.PrimaryColor == own.PrimaryColor; };
	for (const FNetMachine* const player : {&Host, &Ann})
	{
		for (const TCHAR* const paint : {TEXT("Recipe_Paint_Own"), TEXT("Recipe_Paint_MattFinish")})
		{
			SCOPED_TRACE(testing::PrintToString(FString(paint)));
			LookAt(*player, Feet + FVector(900, 0, 30));
			GetBody(*player)->HotKeyPaint(LoadSample<UQPCustomizationRecipe>(TEXT("Recipes"), paint));
			// The player mixes the second color without choosing the paint again.
			for (int32 round = 0; round < 2; ++round)
			{
				own.PrimaryColor.B += 0.125f;
				GetState(*player)->SetPlayerCustomizationSlotData(own);
				Bench.Step(30);
				Tap(*player, EKeys::LeftMouseButton);
				EXPECT_TRUE(Bench.StepUntil(hasOwnColor, 2)) << round;
			}
			GetBody(*player)->UnequipBuildGun();
			Bench.Step(30);
		}
	}
}

TEST_F(BuildingKeysOfTheHost, ReplaceALowPoleByAHighOne)
{
	const TSubclassOf<UQPRecipe> lowPole = FindRecipe(TEXT("Recipe_BuildLowPole"));
	const TSubclassOf<UQPRecipe> highPole = FindRecipe(TEXT("Recipe_BuildHighPole"));
	Place(lowPole, Feet + FVector(900, 0, 0));
	GivePrice(*HostName, highPole);
	LookAt(Host, Feet + FVector(900, 0, 100));
	GetBody(Host)->HotKeyRecipe(highPole);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(Host) && GetPreview(Host)->IsUpgrade() && CanBuild(Host); }));
	Tap(Host, EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(Ann, lowPole).IsEmpty() && FindPlaces(Ann, highPole).Num() == 1; }));
	EXPECT_TRUE(HasPrice(*HostName, lowPole)) << "the host gets back what the low pole cost";
}

TEST_F(BuildingKeysOfTheHost, OpenAWindowThatClosesWhenItsBuildingIsDismantled)
{
	const TSubclassOf<UQPRecipe> container = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	Place(container, Feet + FVector(350, 0, 0));
	LookAt(Host, Feet + FVector(350, 0, 100));
	AQPBuildable* const used = FindBuildings(Bench.Server, container)[0];
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(Host)->GetBestUsableActor() == used; }));
	ExpectOnScreen(Bench, Host, TEXT("Small Container"));
	Tap(Host, EKeys::E);
	const auto isWindowOpen = [this] { return GetController(Host)->GetGameUI()->HasActiveInteractWidget(); };
	EXPECT_TRUE(Bench.StepUntil(isWindowOpen));
	IQPDismantleInterface::Execute_Dismantle(used);
	EXPECT_TRUE(Bench.StepUntil([&] { return !isWindowOpen(); }));
}

TEST_F(BuildingKeysOfTheHost, SelectASignTogetherWithItsPost)
{
	const TSubclassOf<UQPRecipe> parts[] = {
		LoadSample<UQPRecipe>(TEXT("Signs/Recipe_BuildSmallSign")), LoadSample<UQPRecipe>(TEXT("Signs/Recipe_BuildSignPost"))};
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
	const FVector place = Feet + FVector(0, 900, 0);
	LookAt(Host, place);
	GetBody(Host)->HotKeyRecipe(parts[0]);
	ASSERT_TRUE(
		Bench.StepUntil([&] { return CanBuild(Host) && FVector::Dist2D(GetPreview(Host)->GetActorLocation(), place) < 100; }));
	Tap(Host, EKeys::LeftMouseButton);
	Tap(Host, EKeys::LeftMouseButton);
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(Bench.Server, parts[0]).Num() == 1; }));
	// Looks at the sign beside its post.
	LookAt(Host, FindBuildings(Bench.Server, parts[0])[0]->GetActorLocation() + FVector(100, 0, 0));
	Tap(Host, EKeys::F);
	const UQPOutlineComponent& outlines = *GetBody(Host)->GetOutline();
	for (const TSubclassOf<UQPRecipe>& part : parts)
	{
		const AQPBuildable* const built = FindBuildings(Bench.Server, part)[0];
		EXPECT_TRUE(Bench.StepUntil([&] { return outlines.GetOutlineStateForActor(built) != nullptr; })) << built->GetName();
	}
}

TEST_F(BuildingKeys, DismantleSelectionIsLimitedAndCanBeCleared)
{
	constexpr int32 Most = 5;
	FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<UQPRecipe> recipe = FindRecipe(TEXT("Recipe_BuildSmallContainer"));
	const FVector feet = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0);
	const auto getPlace = [&feet](int32 index) { return feet + FRotator(0, 60 * index, 0).Vector() * 1000; };
	for (int32 index = 0; index <= Most; ++index)
	{
		Place(recipe, getPlace(index));
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return FindBuildings(ann, recipe).Num() == Most + 1; }));
	Tap(ann, EKeys::F);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun()->IsInState(EBuildGunState::BGS_DISMANTLE); }));
	ann.GetScreen().Press(EKeys::Z);
	for (int32 index = 0; index <= Most; ++index)
	{
		LookAt(ann, getPlace(index) + FVector(0, 0, 100));
		Bench.Step(6);
	}
	ann.GetScreen().Release(EKeys::Z);
	const auto countOutlined = [&]
	{
		return FindBuildings(Bench.Server, recipe)
			.FilterByPredicate([&](AQPBuildable* building) { return IsOutlined(ann, building); })
			.Num();
	};
	GetPockets(TEXT("Ann"))->Empty();
	ExpectOnScreen(Bench, ann, TEXT("Dismantles the 5 that are selected. No more can be selected; you get back "));
	const TArray<FItemAmount> price = UQPRecipe::GetIngredients(recipe);
	ExpectOnScreen(Bench, ann, *FString::Printf(TEXT("you get back %d "), price[0].Amount * Most));
	// Selecting a building again takes it out.
	for (const int32 numSelected : {4, 5})
	{
		LookAt(ann, getPlace(0) + FVector(0, 0, 100));
		Bench.Step(6);
		ann.GetScreen().Press(EKeys::Z);
		Bench.Step(6);
		ann.GetScreen().Release(EKeys::Z);
		LookAt(ann, feet + FVector(0, 0, 5000));
		ExpectOnScreen(Bench, ann, *FString::Printf(TEXT("Dismantles the %d that are selected"), numSelected));
		EXPECT_EQ(countOutlined(), numSelected);
	}
	ann.GetScreen().Press(EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindBuildings(ann, recipe).Num() == 1; }));
	EXPECT_EQ(GetPockets(TEXT("Ann"))->GetNumItems(price[0].ItemClass), price[0].Amount * Most);
	ann.GetScreen().Release(EKeys::LeftMouseButton);

	// Two keys clear the selection: the right mouse button, and F, which also puts the build gun away.
	for (const FKey& key : {EKeys::RightMouseButton, EKeys::F})
	{
		LookAt(ann, getPlace(Most) + FVector(0, 0, 100));
		ann.GetScreen().Press(EKeys::Z);
		Bench.Step(6);
		ann.GetScreen().Release(EKeys::Z);
		LookAt(ann, feet + FVector(0, 0, 5000));
		Bench.Step(6);
		EXPECT_EQ(countOutlined(), 1);
		Tap(ann, key);
		EXPECT_TRUE(Bench.StepUntil([&] { return countOutlined() == 0; }, 2)) << key.GetFName();
	}
}

/** The server tells the client what a building gives back. Until then, the client must not show the items of another building. */
TEST_F(BuildingKeys, NeverShowTheRefundOfAnotherBuilding)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TSubclassOf<UQPRecipe> recipes[] = {
		FindRecipe(TEXT("Recipe_BuildSmallSmelter")), FindRecipe(TEXT("Recipe_BuildSmallContainer"))};
	const FVector feet = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0);
	Place(recipes[0], feet + FVector(900, -600, 0));
	Place(recipes[1], feet + FVector(900, 600, 0));
	ASSERT_TRUE(
		Bench.StepUntil([&] { return !FindBuildings(ann, recipes[0]).IsEmpty() && !FindBuildings(ann, recipes[1]).IsEmpty(); }));
	// One wire of this building has not arrived on Ann's client yet.
	auto* const plug = FindBuildings(ann, recipes[0])[0]->FindComponentByClass<UQPCircuitConnectionComponent>();
	plug->GetClass()
		->FindPropertyByName(TEXT("mWires"))
		->ContainerPtrToValuePtr<TArray<TObjectPtr<AQPBuildableWire>>>(plug)
		->Add(nullptr);
	Bench.Network.SetConditions({.Delay = 0.1f});
	Tap(ann, EKeys::F);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ann)->GetBuildGun()->IsInState(EBuildGunState::BGS_DISMANTLE); }));
	const UQPBuildGunStateDismantle* const state =
		CastChecked<UQPBuildGunStateDismantle>(GetBody(ann)->GetBuildGun()->GetCurrentState());
	// Ann looks at the first building for a shorter time than the server needs to answer.
	for (const auto& [index, numFrames] : {TPair<int32, int32>(0, 30), {1, 30}, {0, 4}, {1, 30}})
	{
		const AActor* const thing = FindBuildings(ann, recipes[index])[0];
		LookAt(ann, thing->GetComponentsBoundingBox().GetCenter());
		ASSERT_TRUE(Bench.StepUntil([&] { return state->GetSelectedActor() == thing; }));
		for (int32 frame = 0; frame < numFrames; ++frame)
		{
			for (const FItemAmount& cost : UQPRecipe::GetIngredients(recipes[index]))
			{
				EXPECT_TRUE(state->GetPeekDismantleRefund().ContainsByPredicate([&cost](const FInventoryStack& stack)
					{ return stack.Item.GetItemClass() == cost.ItemClass && stack.NumItems == cost.Amount; }))
					<< index << " after " << frame;
			}
			Bench.Step();
		}
	}
}

/** If the mouse wheel turned the preview during this step, the next building would be turned, too. */
TEST_F(BuildingKeys, WheelDoesNotRotateWhileAddingAPole)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
	GetBody(ann)->HotKeyRecipe(LoadSample<UQPRecipe>(TEXT("Signs/Recipe_BuildSmallSign")));
	LookAt(ann, GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(900, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(ann) && GetPreview(ann)->CanTakeNextBuildStep(); }));
	ExpectOnScreen(Bench, ann, TEXT("Builds Small Sign, ")); // without a price
	Tap(ann, EKeys::MouseScrollUp);
	EXPECT_EQ(GetPreview(ann)->GetScrollRotateValue(), 10);
	Tap(ann, EKeys::LeftMouseButton);
	Tap(ann, EKeys::MouseScrollUp);
	EXPECT_EQ(GetPreview(ann)->GetScrollRotateValue(), 10);

	// The wheel does not turn anything either while a wire adds a pole at its end.
	const TSubclassOf<UQPRecipe> wire = FindRecipe(TEXT("Recipe_BuildPowerLine"));
	const FVector pole = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0) + FVector(600, 600, 0);
	Place(FindRecipe(TEXT("Recipe_BuildLowPole")), pole);
	GetBody(ann)->HotKeyRecipe(wire);
	LookAt(ann, pole + FVector(0, 0, 390));
	ASSERT_TRUE(Bench.StepUntil(
		[&] { return GetPreview(ann) && GetPreview(ann)->GetRecipe() == wire && GetPreview(ann)->CanTakeNextBuildStep(); }));
	Tap(ann, EKeys::LeftMouseButton);
	Tap(ann, EKeys::MouseScrollUp);
	EXPECT_EQ(GetPreview(ann)->GetScrollRotateValue(), 10);
}

/** Tests the option that releasing the button counts as the second click. */
TEST_F(BuildingKeys, ReleasingTheButtonEndsARowIfEnabled)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	AQPGameState::Find(Bench.Server.GetWorld())->SetCheatNoCost(true);
	const TSubclassOf<UQPRecipe> floor = LoadSample<UQPRecipe>(TEXT("Building/Recipe_HallFloor"));
	GetBody(ann)->HotKeyRecipe(floor);
	const FVector feet = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0);
	UQPShoppingListComponent* const wishes = GetState(ann)->GetShoppingListComponent();
	NewObject<UQPShoppingListObject_Class>(wishes)->Init(floor.Get(), 3);
	for (const bool isWanted : {true, false})
	{
		SetOption(ann, TEXT("QP.UsingOnReleaseBuilding"), isWanted);
		const FVector first = feet + FVector(0, isWanted ? 1000 : -1000, 0);
		LookAt(ann, first);
		ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann); }));
		GetBody(ann)->GetBuildGun()->SetCurrentBuildGunMode(LoadSample<UQPBuildGunModeDescriptor>(TEXT("Building/Mode_Row")));
		Bench.Step(16);
		ann.GetScreen().Press(EKeys::LeftMouseButton);
		Bench.Step(16);
		LookAt(ann, first + FVector(900, 0, 0));
		Bench.Step(16);
		ann.GetScreen().Release(EKeys::LeftMouseButton);
		Bench.Settle(16);
		EXPECT_EQ(FindPlaces(Bench.Server, floor).Num(), 2);
		bool isWish = false;
		const UQPShoppingListObject* const wish = wishes->GetShoppingListObjectFromClass(floor.Get(), isWish);
		EXPECT_TRUE(isWish && wish->GetAmount() == 1) << "both floors of the row are taken off the shopping list";
	}
	Tap(ann, EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindPlaces(Bench.Server, floor).Num() == 4; }));

	// Ann cancels a row. The server's preview, which the other players see, loses the row, too.
	const auto isRowSeen = [this] { return (*TActorIterator<AQPHologram>(Bench.Server))->IsChanged(); };
	LookAt(ann, feet + FVector(-1000, 0, 0));
	ASSERT_TRUE(Bench.StepUntil([&] { return CanBuild(ann) && !isRowSeen(); }));
	Tap(ann, EKeys::LeftMouseButton);
	EXPECT_TRUE(Bench.StepUntil(isRowSeen));
	Tap(ann, EKeys::RightMouseButton);
	EXPECT_TRUE(Bench.StepUntil([&] { return !isRowSeen(); }));
	EXPECT_TRUE(GetPreview(ann)) << "Ann can begin another row";
}

/** Tests the option that new previews turn with the player. */
TEST_F(BuildingKeys, PreviewsRotateWithThePlayerIfEnabled)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	const TCHAR* const mode = TEXT("QP.HologramRotationMode");
	SetOption(ann, mode, 2);
	const FVector feet = GetBody(ann)->GetActorLocation() * FVector(1, 1, 0);
	for (const double yaw : {40., 40., 70.})
	{
		for (const TCHAR* const name : {TEXT("Recipe_BuildSmallSmelter"), TEXT("Recipe_BuildSmallContainer")})
		{
			LookAt(ann, feet + FRotator(0, yaw, 0).Vector() * 900);
			const TSubclassOf<UQPRecipe> recipe = FindRecipe(name);
			GetBody(ann)->HotKeyRecipe(recipe);
			ASSERT_TRUE(Bench.StepUntil([&] { return GetPreview(ann) && GetPreview(ann)->GetRecipe() == recipe; }));
			EXPECT_TRUE(
				Bench.StepUntil([&] { return FMath::IsNearlyEqual(GetPreview(ann)->GetActorRotation().Yaw, yaw, 2); }, 1));
		}
	}
	// In the other mode, a preview turns only when it appears. A second option adds an angle.
	SetOption(ann, mode, 1);
	SetOption(ann, TEXT("QP.HologramRotationMode.PlayerOffset"), 90);
	GetBody(ann)->GetBuildGun()->GotoMenuState();
	GetBody(ann)->HotKeyRecipe(FindRecipe(TEXT("Recipe_BuildSmallSmelter")));
	for (const double yaw : {70., 40.})
	{
		LookAt(ann, feet + FRotator(0, yaw, 0).Vector() * 900);
		Bench.Step(30);
		EXPECT_NEAR(GetPreview(ann)->GetActorRotation().Yaw, 70 + 90, 2);
	}
}
