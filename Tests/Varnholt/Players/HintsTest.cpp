#include "Framework/QPGameInstance.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "JoinedPlayers.h"
#include "Player/QPInputLibrary.h"
#include "SampleContent.h"
#include "ScreenKeys.h"
#include "TemporaryFolder.h"

// Key hints on the screen
using KeyHints = FJoinedPlayersTest;

TEST_F(KeyHints, NameTheKeysForTheCurrentActivity)
{
	const FTemporarySavedDir saved;
	FNetMachine& ann = Join(TEXT("Ann"));
	const auto reads = [&](const TCHAR* text) { return Bench.StepUntil([&] { return ReadScreen(ann).Contains(text); }, 2.f); };
	EXPECT_TRUE(reads(TEXT("E: Use")) && reads(TEXT("Tab: Inventory")) && reads(TEXT("Escape: Menu"))) << ReadScreen(ann);

	// Worn equipment does not use the hands, so the hints stay.
	const AQPCharacterPlayer* const body = FindBodyOnServer(Bench, ann);
	for (const auto& [place, item] :
		{TPair<EEquipmentSlot, const TCHAR*>(EEquipmentSlot::ES_LEGS, TEXT("Equipment/Desc_SpringBoots")),
			{EEquipmentSlot::ES_BACK, TEXT("Equipment/Desc_RocketPack")},
			{EEquipmentSlot::ES_HEAD, TEXT("Equipment/Desc_GasMask")}})
	{
		body->GetEquipmentSlot(place)->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(item)));
	}
	EXPECT_TRUE(reads(TEXT("Rocket Pack: ")));
	Bench.Step(16);
	EXPECT_TRUE(ReadScreen(ann).Contains(TEXT("Tab: Inventory"))) << ReadScreen(ann);

	// The hints show the player's own key bindings.
	UQPInputLibrary::RebindEnhancedKeyMapping(GetController(ann), TEXT("PlayerActions_Use"), EKeys::J, {EKeys::LeftShift});
	EXPECT_TRUE(reads(TEXT("Left Shift + J: Use"))) << ReadScreen(ann);
	UQPInputLibrary::ResetAllEnhancedKeyBindings(GetController(ann));
	EXPECT_TRUE(reads(TEXT("\"E: Use"))) << ReadScreen(ann);

	// Tools share their keys, but not all of them use each key.
	UQPInventoryComponent* const hands = body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS);
	for (const auto& [item, keys] : {std::pair(TEXT("Desc_StunRod"), TEXT("\"Left Mouse Button: Use the tool; Escape")),
			 std::pair(TEXT("Desc_Grapple"), TEXT("Right Mouse Button: Second function of the tool; Escape")),
			 std::pair(TEXT("Desc_Rifle"), TEXT("Use the tool; R: Reload"))})
	{
		hands->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment"), item)));
		EXPECT_TRUE(reads(keys)) << ReadScreen(ann);
		hands->Empty();
	}

	// In a window, the hints of the window are shown.
	ann.GetScreen().Tap(EKeys::Tab);
	EXPECT_TRUE(reads(TEXT("Escape: Close"))) << ReadScreen(ann);

	// Ann switches to the gamepad.
	UQPGameInstance* const game = CastChecked<UQPGameInstance>(&ann.GetGameInstance());
	ann.Do([&] { game->SetInputDeviceMode(EInputDeviceMode::InputDeviceMode_MouseAndKeyboardAndGamepad); });
	ann.GetScreen().Tap(EKeys::Gamepad_DPad_Down);
	Bench.Step();
	EXPECT_TRUE(reads(TEXT("Gamepad Face Button Right: Close"))) << ReadScreen(ann);
	ann.GetScreen().Tap(EKeys::Gamepad_FaceButton_Right);
	EXPECT_TRUE(reads(TEXT("Gamepad Face Button Left: Use"))) << ReadScreen(ann);
	EXPECT_FALSE(ReadScreen(ann).Contains(TEXT("Close"))) << ReadScreen(ann);
	const FText keysOfWheel = ann.Do(
		[&]
		{
			return UQPInputLibrary::FormatStringWithInputActionNames(
				GetController(ann), INVTEXT("{BuildGun_ScrollUp}, {BuildGun_ScrollDown}"), false);
		});
	EXPECT_EQ(keysOfWheel.ToString(), TEXT("Gamepad Right Shoulder, Gamepad Left Shoulder"));

	// While the hotbar menu is open, the buttons of her tool have other functions.
	body->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)
		->AddStack(FInventoryStack(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_StunRod"))));
	EXPECT_TRUE(reads(TEXT("Gamepad Right Trigger: Use the tool")) && reads(TEXT("Gamepad Right Shoulder: Hotbar menu")))
		<< ReadScreen(ann);
	ann.GetScreen().Press(EKeys::Gamepad_RightShoulder);
	EXPECT_TRUE(reads(TEXT("Gamepad Right Trigger: Paste settings"))) << ReadScreen(ann);
	EXPECT_FALSE(ReadScreen(ann).Contains(TEXT("Use the tool"))) << ReadScreen(ann);
	ann.GetScreen().Release(EKeys::Gamepad_RightShoulder);
	EXPECT_TRUE(reads(TEXT("Gamepad Right Trigger: Use the tool"))) << ReadScreen(ann);
	ann.GetScreen().Tap(EKeys::W);
	EXPECT_TRUE(reads(TEXT("Left Mouse Button: Use the tool"))) << "back at the keyboard: " << ReadScreen(ann);
	ann.Do([&] { game->SetInputDeviceMode(EInputDeviceMode::InputDeviceMode_MouseAndKeyboard); });
}
