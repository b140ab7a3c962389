#include "Camera/CameraComponent.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Components/BoxComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "ContentBench.h"
#include "Engine/GameViewportClient.h"
#include "Framework/Application/SlateApplication.h"
#include "GameFramework/InputMode.h"
#include "GameplayTagsManager.h"
#include "HAL/IConsoleManager.h"
#include "Interface/QPCineCameraComponent.h"
#include "JoinedPlayers.h"
#include "Math/RandomStream.h"
#include "Misc/CoreDelegates.h"
#include "Player/QPInputLibrary.h"
#include "Player/QPInputMappingContext.h"
#include "Player/QPPlayerInput.h"
#include "Settings/QPGameUserSettings.h"
#include "Settings/QPInputSettings.h"
#include "TemporaryFolder.h"
#include "TestPlayer.h"
#include "TestWorld.h"
#include "Widgets/Input/SEditableTextBox.h"

// What players can do with their keys, each on their own client

namespace
{
	/** Ignores key presses, and handles releases of keys and mouse buttons. */
	class SGreedyWindow : public SWidget
	{
		SLATE_BEGIN_ARGS(SGreedyWindow) {}
		SLATE_END_ARGS()

		void Construct(const FArguments&) {}
		bool SupportsKeyboardFocus() const override { return true; }
		FReply OnKeyUp(const FGeometry&, const FKeyEvent&) override { return FReply::Handled(); }
		FReply OnMouseButtonUp(const FGeometry&, const FPointerEvent&) override { return FReply::Handled(); }
	};

	const FScriptBodyRegistration TakeKey(
		TEXT("Keys.Take"), MakeScriptBody([](UObject*, const FKeyEvent& event) { return event.GetKey() == EKeys::W; }));

	class Keys : public FJoinedPlayersTest
	{
	protected:
		/** Returns how far a player goes in half a second, as the server sees it. */
		double Walk(const TCHAR* name)
		{
			const AQPCharacterPlayer* const body = FindOnServer(name)->GetPawn<AQPCharacterPlayer>();
			const FVector before = body->GetActorLocation();
			Bench.Step(16);
			return FVector::Dist2D(body->GetActorLocation(), before);
		}
	};
}

TEST_F(Keys, MoveTheirPlayerAndNeverStick)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	Join(TEXT("Ben"));
	FTestScreen& keys = ann.GetScreen();
	keys.Press(EKeys::W);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);
	EXPECT_LT(Walk(TEXT("Ben")), 1.);
	keys.Release(EKeys::W);
	Bench.Settle(16);
	EXPECT_LT(Walk(TEXT("Ann")), 1.);

	// Ann writes a message while she walks, and releases the key over the window.
	keys.Press(EKeys::W);
	Bench.Step(4);
	const TSharedRef<SEditableTextBox> text = SNew(SEditableTextBox);
	ann.Do(
		[&]
		{
			ann->GetGameViewport()->AddViewportWidgetContent(text);
			GetController(ann)->SetInputMode(FInputModeGameAndUI().SetWidgetToFocus(text));
		});
	Bench.Settle(16);
	EXPECT_LT(Walk(TEXT("Ann")), 1.) << "the keys belong to the window";
	keys.Release(EKeys::W);
	for (const FKey& key : {EKeys::LeftShift, EKeys::W, EKeys::SpaceBar, EKeys::C})
	{
		keys.Press(key);
	}
	EXPECT_LT(Walk(TEXT("Ann")), 1.) << "typing moves nobody";
	for (const FKey& key : {EKeys::LeftShift, EKeys::W, EKeys::SpaceBar, EKeys::C})
	{
		keys.Release(key);
	}
	ann.Do(
		[&]
		{
			ann->GetGameViewport()->RemoveViewportWidgetContent(text);
			GetController(ann)->SetInputMode(FInputModeGameOnly());
		});
	EXPECT_LT(Walk(TEXT("Ann")), 1.) << "nothing sticks";
	EXPECT_FALSE(GetBody(ann)->bIsCrouched || GetBody(ann)->GetQPMovementComponent()->GetWantsToSprint());

	const TSharedRef<SGreedyWindow> window = SNew(SGreedyWindow);
	keys.Press(EKeys::LeftMouseButton);
	ann.Do(
		[&]
		{
			ann->GetGameViewport()->AddViewportWidgetContent(window);
			GetController(ann)->SetInputMode(FInputModeGameAndUI().SetWidgetToFocus(window));
		});
	keys.Press(EKeys::W);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);
	EXPECT_TRUE(GetController(ann)->IsInputKeyDown(EKeys::LeftMouseButton));
	keys.PointAt(window);
	keys.Release(EKeys::LeftMouseButton);
	keys.Release(EKeys::W);
	Bench.Settle(16);
	EXPECT_LT(Walk(TEXT("Ann")), 1.);
	EXPECT_FALSE(GetController(ann)->IsInputKeyDown(EKeys::LeftMouseButton));
	ann.Do([&] { ann->GetGameViewport()->RemoveViewportWidgetContent(window); });

	// Keys do not stay pressed after a death either: she dies while she crouches and walks, and releases the keys before the respawn.
	keys.Press(EKeys::W);
	keys.Press(EKeys::C);
	Bench.Step(4);
	GetController(ann)->Suicide();
	EXPECT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsAliveAndWell(); }));
	keys.Release(EKeys::W);
	keys.Release(EKeys::C);
	keys.Tap(EKeys::E);
	EXPECT_TRUE(
		Bench.StepUntil([&] { return GetBody(ann) && GetBody(ann)->IsAliveAndWell() && !GetController(ann)->IsRespawning(); }));
	EXPECT_LT(Walk(TEXT("Ann")), 1.);
	EXPECT_FALSE(GetBody(ann)->bIsCrouched);
	keys.Press(EKeys::S);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);
}

TEST_F(Keys, AreReleasedWhenTheWindowLosesFocus)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FTestScreen& keys = ann.GetScreen();
	const auto turnAway = [&] { ann.Do([] { FSlateApplication::Get().ClearUserFocus(0); }); };

	// Without the focus, the game does not receive key events, so all keys count as released.
	keys.Press(EKeys::W);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);
	turnAway();
	Bench.Settle(16);
	EXPECT_LT(Walk(TEXT("Ann")), 1.);
	keys.Tap(EKeys::LeftMouseButton);
	keys.Press(EKeys::W);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);

	// The overlay of the online service takes the keys without taking the focus.
	ann.Do([] { FCoreDelegates::OnlineOverlayStateChanged.Broadcast(true); });
	Bench.Settle(16);
	EXPECT_LT(Walk(TEXT("Ann")), 1.);

	// A widget over the game has the focus and ignores the key press.
	const TSharedRef<SGreedyWindow> window = SNew(SGreedyWindow);
	ann.Do(
		[&]
		{
			ann->GetGameViewport()->AddViewportWidgetContent(window);
			FSlateApplication::Get().SetKeyboardFocus(window);
		});
	keys.Press(EKeys::W);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);
	turnAway();
	Bench.Settle(16);
	EXPECT_LT(Walk(TEXT("Ann")), 1.);
	EXPECT_FALSE(ann.Do([] { return FSlateApplication::Get().IsKeyHeld(EKeys::W); }));
	keys.Tap(EKeys::LeftMouseButton);

	// Sticks count as released, too, and so does everything when gamepads are turned off.
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	for (const bool isSwitchedOff : {true, false})
	{
		ignoresGamepad->Set(false);
		keys.MoveStick(EKeys::Gamepad_LeftY, 1.f);
		EXPECT_GT(Walk(TEXT("Ann")), 100.);
		ignoresGamepad->Set(isSwitchedOff);
		isSwitchedOff ? void(keys.MoveStick(EKeys::Gamepad_LeftY, 0.f)) : turnAway();
		Bench.Settle(16);
		EXPECT_LT(Walk(TEXT("Ann")), 1.);
	}
	ignoresGamepad->Set(true);
}

TEST_F(Keys, NeverStickAfterRandomInput)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FTestScreen& keys = ann.GetScreen();
	const FKey all[] = {EKeys::W, EKeys::A, EKeys::C, EKeys::SpaceBar, EKeys::LeftShift, EKeys::LeftControl, EKeys::E,
		EKeys::LeftMouseButton, EKeys::RightMouseButton, EKeys::Q, EKeys::F, EKeys::G, EKeys::H, EKeys::V, EKeys::One, EKeys::B,
		EKeys::J, EKeys::K, EKeys::T, EKeys::P, EKeys::M, EKeys::Tab, EKeys::Enter, EKeys::Escape};
	FRandomStream random(1);
	FString story;
	TSet<FKey> held;
	const auto releaseAll = [&]
	{
		for (const FKey& key : Exchange(held, {}))
		{
			keys.Release(key);
		}
	};
	for (int32 step = 0; step < 300; ++step)
	{
		const FKey& key = all[random.RandRange(0, int32(std::size(all)) - 1)];
		const bool isHeld = held.Contains(key);
		switch (random.RandRange(0, 40))
		{
		case 0:
			story += TEXT("dies ");
			GetController(ann)->Suicide();
			break;
		case 1:
			story += TEXT("turns away ");
			ann.Do([] { FSlateApplication::Get().ClearUserFocus(0); });
			releaseAll();
			break;
		default:
			story += (isHeld ? TEXT("-") : TEXT("+")) + key.ToString() + TEXT(" ");
			isHeld ? keys.Release(key) : keys.Press(key);
			isHeld ? void(held.Remove(key)) : void(held.Add(key));
		}
		Bench.Step(random.RandRange(1, 6));
	}
	releaseAll();
	keys.Tap(EKeys::LeftMouseButton);

	const auto isPlaying = [&]
	{
		const AQPPlayerController* const player = GetController(ann);
		const bool isElsewhere = player->ShouldShowMouseCursor() || player->GetIsPhotoMode();
		const bool isDead = !GetBody(ann) || !GetBody(ann)->IsAliveAndWell() || player->IsRespawning();
		if (isElsewhere || isDead)
		{
			keys.Tap(isElsewhere ? EKeys::Escape : EKeys::E);
			Bench.Step(32);
		}
		return !isElsewhere && !isDead;
	};
	EXPECT_TRUE(Bench.StepUntil(isPlaying, 30.f)) << story;
	Bench.Step(32);
	EXPECT_LT(Walk(TEXT("Ann")), 1.) << story;
	const UQPCharacterMovementComponent* const movement = GetBody(ann)->GetQPMovementComponent();
	EXPECT_FALSE(GetBody(ann)->bIsCrouched || movement->GetWantsToSprint() || movement->IsPressingJump()) << story;
	keys.Press(EKeys::W);
	EXPECT_GT(Walk(TEXT("Ann")), 100.) << story;
}

TEST_F(Keys, AreIgnoredWhileThePlayerIsRagdolled)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FTestScreen& keys = ann.GetScreen();
	AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	const auto tryGunAndLamp = [&]
	{
		keys.Tap(EKeys::Q);
		keys.Tap(EKeys::L);
		Bench.Settle(16);
		return onServer->IsBuildGunEquipped() || onServer->IsFlashlightOn();
	};
	keys.Press(EKeys::C);
	Bench.Settle(8);
	onServer->RagdollCharacter(true);
	Bench.Settle(8);
	keys.Release(EKeys::C);
	EXPECT_FALSE(tryGunAndLamp());
	const float yaw = GetController(ann)->GetControlRotation().Yaw;
	keys.MoveMouse(FVector2D(10., 0.));
	Bench.Step();
	EXPECT_NEAR(GetController(ann)->GetControlRotation().Yaw - yaw, 10., 0.01);

	ASSERT_TRUE(Bench.StepUntil([&] { return !GetBody(ann)->IsRagdolled(); }));
	Bench.Settle(16);
	EXPECT_FALSE(GetBody(ann)->bIsCrouched || onServer->bIsCrouched);
	EXPECT_TRUE(tryGunAndLamp());
}

TEST_F(Keys, ControlFlashlightCrouchJumpAndHotbar)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	FTestScreen& keys = ann.GetScreen();
	AQPCharacterPlayer* const onServer = FindOnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	keys.Tap(EKeys::L);
	EXPECT_TRUE(Bench.StepUntil([&] { return Bench.FindCopy(ben, onServer)->IsFlashlightOn(); }));
	keys.Press(EKeys::C);
	EXPECT_TRUE(Bench.StepUntil([&] { return onServer->bIsCrouched; }));
	keys.Release(EKeys::C);
	EXPECT_TRUE(Bench.StepUntil([&] { return !onServer->bIsCrouched; }));
	keys.Press(EKeys::SpaceBar);
	EXPECT_TRUE(Bench.StepUntil([&] { return onServer->GetVelocity().Z > 100.; }));
	keys.Release(EKeys::SpaceBar);
	ASSERT_TRUE(Bench.StepUntil([&] { return onServer->GetVelocity().IsZero(); }));
	GetController(ann)->SetIgnoreMoveInput(true);
	keys.Press(EKeys::SpaceBar);
	EXPECT_FALSE(Bench.StepUntil([&] { return onServer->GetVelocity().Z > 100.; }, 0.5f)) << "nobody jumps who may not move";
	keys.Release(EKeys::SpaceBar);
	GetController(ann)->SetIgnoreMoveInput(false);
	const float yaw = GetController(ann)->GetControlRotation().Yaw;
	keys.MoveMouse(FVector2D(10., -5.));
	Bench.Step();
	EXPECT_NEAR(GetController(ann)->GetControlRotation().Yaw - yaw, 10., 0.01);
	EXPECT_GT(GetController(ann)->GetControlRotation().Pitch, 0.) << "up is up";

	// The mouse wheel alone belongs to the tools. With a held key, each notch switches to the next hotbar.
	keys.Press(EKeys::LeftAlt);
	keys.TurnWheel(-1.f);
	keys.TurnWheel(-1.f);
	keys.Release(EKeys::LeftAlt);
	EXPECT_TRUE(Bench.StepUntil([&] { return FindOnServer(TEXT("Ann"))->GetActiveHotbarIndex() == 2; }));
	EXPECT_EQ(GetState(ann)->GetActiveHotbarIndex(), 2);
}

TEST_F(Keys, ObeyInversionAndScrollDirectionOptions)
{
	const FTemporarySavedDir saved;
	FNetMachine& ann = Join(TEXT("Ann"));
	UQPGameUserSettings* const options = UQPGameUserSettings::GetQPGameUserSettings();
	IConsoleVariable* const ignoresGamepad =
		IConsoleManager::Get().FindConsoleVariable(TEXT("qp.ForceMouseAndKeyboardDeviceType"));
	for (const bool isTheOtherWay : {false, true})
	{
		options->SetBoolOptionValue(TEXT("QP.InvertLook"), isTheOtherWay);
		options->SetIntOptionValue(TEXT("QP.HotbarSwapDirection"), isTheOtherWay);
		options->SetBoolOptionValue(TEXT("QP.HoldToSprint"), isTheOtherWay);
		options->ApplyChanges();
		GetController(ann)->SetControlRotation(FRotator(20., 0., 0.));
		ann.GetScreen().MoveMouse(FVector2D(0., -5.));
		ann.GetScreen().Press(EKeys::LeftAlt);
		ann.GetScreen().TurnWheel(-1.f);
		ann.GetScreen().Release(EKeys::LeftAlt);
		Bench.Step();
		EXPECT_EQ(GetController(ann)->GetControlRotation().Pitch < 20., isTheOtherWay);
		EXPECT_EQ(GetState(ann)->GetActiveHotbarIndex(), isTheOtherWay ? 0 : 1);
		GetController(ann)->SetControlRotation(FRotator(20., 0., 0.));
		ignoresGamepad->Set(false);
		ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, 1.f);
		Bench.Step(2);
		ann.GetScreen().MoveStick(EKeys::Gamepad_RightY, 0.f);
		ignoresGamepad->Set(true);
		EXPECT_EQ(GetController(ann)->GetControlRotation().Pitch < 20., isTheOtherWay) << "with a stick, too";
		ann.GetScreen().Press(EKeys::W);
		ann.GetScreen().Press(EKeys::LeftShift);
		Bench.Step(8);
		EXPECT_TRUE(GetBody(ann)->GetQPMovementComponent()->GetIsSprinting());
		ann.GetScreen().Release(EKeys::LeftShift);
		Bench.Step(2);
		EXPECT_EQ(GetBody(ann)->GetQPMovementComponent()->GetIsSprinting(), !isTheOtherWay);
		ann.GetScreen().Tap(EKeys::LeftShift);
		Bench.Step(2);
		EXPECT_FALSE(GetBody(ann)->GetQPMovementComponent()->GetIsSprinting()) << "a second press ends sprinting";
		ann.GetScreen().Release(EKeys::W);
	}
	options->ResetAllSettingsToDefault();
	options->ApplyChanges();
}

TEST_F(Keys, SupportChordsAndInputPreprocessorsFromContent)
{
	const FContentFolder folder(TEXT("/Keys/"));
	folder.Write(TEXT("Keys.json"), R"({
		"Thief": {
			"parent": "Object",
			"interfaces": ["QPBlueprintInputPreprocessor"],
			"events": { "HandleKeyDownEvent": "Keys.Take" }
		},
		"Act_One": { "type": "InputAction" },
		"Act_Other": { "type": "InputAction" },
		"Keys_Circle": {
			"type": "QPInputMappingContext",
			"Mappings": [
				{ "Action": "Act_One", "Key": "LeftShift", "Triggers": [{ "class": "QPInputTriggerChordBinding", "ChordAction": "Act_Other" }], "PlayerMappableKeySettings": { "Name": "Circle" } },
				{ "Action": "Act_Other", "Key": "LeftAlt", "Triggers": [{ "class": "QPInputTriggerChordBinding", "ChordAction": "Act_One" }] }
			]
		}
	})");
	FNetMachine& ann = Join(TEXT("Ann"));
	EXPECT_EQ(UQPInputLibrary::GetInputActionNameAsText(GetController(ann), TEXT("Circle"), true).ToString(),
		TEXT("Left Alt + Left Shift"));

	// Input preprocessors of content receive keys first, for as long as they exist.
	UObject* const thief = NewObject<UObject>(GetController(ann), LoadClass<UObject>(nullptr, TEXT("/Keys/Thief.Thief_C")));
	UQPPlayerInput::AddBlueprintInputPreprocessor(GetController(ann), thief);
	ann.GetScreen().Press(EKeys::W);
	EXPECT_LT(Walk(TEXT("Ann")), 1.);
	ann.GetScreen().Release(EKeys::W);
	thief->MarkAsGarbage();
	ann.GetScreen().Press(EKeys::W);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);

	// Windows can release the mouse buttons without the other keys.
	for (const FKey& button : {EKeys::LeftMouseButton, EKeys::RightMouseButton})
	{
		ann.GetScreen().Press(button);
		Bench.Step();
		EXPECT_TRUE(GetController(ann)->IsInputKeyDown(button));
		GetController(ann)->FlushMouseKeys();
		EXPECT_TRUE(GetController(ann)->IsInputKeyDown(EKeys::W));
		EXPECT_FALSE(GetController(ann)->IsInputKeyDown(button)) << button.GetFName();
	}
}

TEST_F(Keys, ChangeTheLensInPhotoMode)
{
	FNetMachine& ann = Join(TEXT("Ann"));
	FTestScreen& keys = ann.GetScreen();
	const AQPCharacterPlayer* const body = GetBody(ann);
	keys.Tap(EKeys::F);
	Bench.Step(2);
	EXPECT_FALSE(body->GetCinematicCameraComponent()) << "only while she takes pictures";
	keys.Tap(EKeys::P);
	Bench.Step(2);
	keys.Tap(EKeys::F);
	Bench.Step(2);
	const TWeakObjectPtr<UQPCineCameraComponent> camera = body->GetCinematicCameraComponent();
	ASSERT_TRUE(camera.IsValid() && camera->IsActive());
	EXPECT_FALSE(body->GetCameraComponent()->IsActive());

	// The camera focuses on what she looks at, until she sets the focus by hand.
	AActor* const thing = ann->SpawnActor<AActor>();
	UBoxComponent* const box = NewObject<UBoxComponent>(thing);
	box->InitBoxExtent(FVector(50));
	box->SetCollisionProfileName(TEXT("BlockAll"));
	box->SetWorldLocation(camera->GetComponentLocation() + 500 * camera->GetForwardVector());
	thing->SetRootComponent(box);
	box->RegisterComponent();
	camera->Photo_FocusTrackLookedAtObject();
	EXPECT_EQ(camera->FocusSettings.TrackingFocusSettings.ActorToTrack.Get(), thing);
	Bench.Step(2);
	EXPECT_NEAR(camera->CurrentFocusDistance, 500, 1);
	camera->Photo_SetManualFocusDistance(70);
	Bench.Step(2);
	EXPECT_EQ(camera->CurrentFocusDistance, 70);

	keys.Tap(EKeys::P);
	Bench.Step(2);
	EXPECT_TRUE(body->GetCameraComponent()->IsActive() && !camera->IsActive());
	Bench.Step(11, 1.f);
	EXPECT_FALSE(body->GetCinematicCameraComponent());
}

TEST_F(Keys, CanBeReboundByThePlayer)
{
	const FTemporarySavedDir saved;
	FNetMachine& ann = Join(TEXT("Ann"));
	const FName use(TEXT("PlayerActions_Use"));
	EXPECT_EQ(GetController(ann)->GetKeyNameForUseAction().ToString(), TEXT("E"));
	EXPECT_EQ(UQPInputLibrary::FormatStringWithInputActionNames(
				  GetController(ann), FText::FromString(TEXT("{Jump}, {PlayerActions_Clipboard_Copy}, {Nonsense}{")), true)
				  .ToString(),
		TEXT("Space Bar, Left Control + C, UNKNOWN KEY(Nonsense){"));

	// The flashlight had this key in the same mapping context, and loses it. Actions in other contexts keep their keys.
	UQPInputLibrary::RebindEnhancedKeyMapping(
		GetController(ann), TEXT("PlayerActions_ToggleFlashlight"), EKeys::P, {EKeys::LeftShift});
	UQPInputLibrary::RebindEnhancedKeyMapping(GetController(ann), use, EKeys::P, {EKeys::LeftShift});
	UQPInputLibrary::RebindEnhancedKeyMapping(GetController(ann), TEXT("Jump"), EKeys::J, {EKeys::F5});
	const auto describe = [&](const FNetMachine& client) { return GetBody(client)->GetUseKeyName().ToString(); };
	EXPECT_EQ(describe(ann), TEXT("Left Shift + P"));
	EXPECT_EQ(UQPInputLibrary::FormatStringWithInputActionNames(
				  GetController(ann), FText::FromString(TEXT("Press {PlayerActions_ToggleFlashlight}")), false)
				  .ToString(),
		TEXT("Press Flashlight (no key)"));

	// After a restart, a key that cannot work (J with F5) does not prevent the others from loading.
	UQPGameUserSettings* const reloaded = NewObject<UQPGameUserSettings>();
	reloaded->LoadSettings();
	FQPCustomInputActionMapping mapping;
	EXPECT_TRUE(reloaded->GetPlayerMappedKey(use, mapping));
	EXPECT_EQ(mapping.ModifierKeys, TArray<FKey>({EKeys::LeftShift}));
	EXPECT_TRUE(reloaded->GetPlayerMappedKey(TEXT("PlayerActions_ToggleFlashlight"), mapping));
	EXPECT_FALSE(mapping.PrimaryKey.IsValid());
	Bench.RemoveClient(ann);
	FNetMachine& again = Join(TEXT("Ann"));
	EXPECT_EQ(describe(again), TEXT("Left Shift + P"));
	int32 uses = 0;
	Bench.CountCalls(again, TEXT("Server_OnUse"), uses);
	again.GetScreen().Tap(EKeys::E);
	Bench.Step(2);
	EXPECT_EQ(uses, 0);
	again.GetScreen().Press(EKeys::LeftShift);
	again.GetScreen().Tap(EKeys::P);
	Bench.Step(2);
	EXPECT_EQ(uses, 1);
	EXPECT_FALSE(GetController(again)->GetIsPhotoMode()) << "the key alone is another matter";
	again.GetScreen().Release(EKeys::LeftShift);

	// "MoveForward" and "MoveBackward" are one action, but one key cannot do both.
	UQPInputLibrary::RebindEnhancedKeyMapping(GetController(again), TEXT("MoveForward"), EKeys::S, {});
	again.GetScreen().Press(EKeys::S);
	EXPECT_GT(Walk(TEXT("Ann")), 100.);
	again.GetScreen().Release(EKeys::S);

	UQPInputLibrary::ResetAllEnhancedKeyBindings(GetController(again));
	EXPECT_EQ(describe(again), TEXT("E"));
	again.GetScreen().Tap(EKeys::E);
	Bench.Step(2);
	EXPECT_EQ(uses, 2);
	UQPGameUserSettings* const afterReset = NewObject<UQPGameUserSettings>();
	afterReset->LoadSettings();
	EXPECT_TRUE(afterReset->GetPlayerMappedKeys().IsEmpty()) << "the old keys come back after a restart";
}

TEST(KeySettings, EveryInputTagHasAnAction)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	FGameplayTagContainer tags;
	UGameplayTagsManager::Get().RequestAllGameplayTags(tags);
	int32 numActions = 0;
	for (const FGameplayTag& tag : tags)
	{
		if (tag.ToString().StartsWith(TEXT("Input.")))
		{
			EXPECT_TRUE(UQPInputSettings::Get()->GetInputActionForTag(tag)) << tag.ToString();
			++numActions;
		}
	}
	EXPECT_GT(numActions, 90);
}

TEST(KeySettings, HaveADifferentNameForEachAction)
{
	FModuleManager::Get().LoadModuleChecked(TEXT("Varnholt"));
	TArray<UQPInputMappingContext*> contexts;
	UQPInputLibrary::GetPlayerRebindableMappingContexts(contexts);
	EXPECT_FALSE(contexts.IsEmpty());
	TMap<FString, FName> actions;
	for (const UQPInputMappingContext* const context : contexts)
	{
		for (const FEnhancedActionKeyMapping& mapping : context->GetMappings())
		{
			if (mapping.IsPlayerMappable())
			{
				const FString name = mapping.PlayerMappableKeySettings->DisplayName.ToString();
				const FName* const other = actions.Find(name);
				EXPECT_TRUE(!other || *other == mapping.GetMappingName()) << name << ": players could only change the key of one";
				actions.Add(name, mapping.GetMappingName());
			}
		}
	}
}
