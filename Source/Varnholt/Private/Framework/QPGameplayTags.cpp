#include "Framework/QPGameplayTags.h"

#include "GameplayTagsManager.h"

FQPGameplayTags::FInputTags FQPGameplayTags::Input;
FQPGameplayTags::FOnboardingStepTags FQPGameplayTags::OnboardingStep;

namespace
{
	void Add(UGameplayTagsManager& manager, FGameplayTag& tag, const TCHAR* name, const TCHAR* description)
	{
		tag = manager.AddNativeGameplayTag(name, FString(TEXT("(Native) ")) + description);
	}
}

void FQPGameplayTags::InitializeNativeTags()
{
	static bool areAdded = false;
	if (!areAdded)
	{
		areAdded = true;
		UGameplayTagsManager& manager = UGameplayTagsManager::Get();
		AddAllTags(manager);
		manager.DoneAddingNativeTags();
	}
}

void FQPGameplayTags::AddAllTags(UGameplayTagsManager& manager)
{
	AddInputTags(manager);
}

void FQPGameplayTags::AddInputTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.Pause, TEXT("Input.Pause"), TEXT("Pause input."));
	Add(manager, Input.CheatMenu, TEXT("Input.CheatMenu"), TEXT("Cheat Menu input."));
	Add(manager, Input.DebugMenu, TEXT("Input.DebugMenu"), TEXT("Debug Menu."));
	AddInputPhotoModeTags(manager);
	AddCheatTags(manager);
	AddInputPlayerMovementTags(manager);
	AddInputPlayerActionTags(manager);
	Add(manager, Input.GamepadMenu_CancelMenu, TEXT("Input.GamepadMenu.CancelMenu"), TEXT("Cancel Menu."));
	Add(manager, Input.Equipment_Cycle, TEXT("Input.Equipment.Cycle"), TEXT("Equipment Cycle input."));
	Add(manager, Input.Equipment_CycleNext, TEXT("Input.Equipment.CycleNext"), TEXT("Equipment Cycle input."));
	Add(manager, Input.Equipment_Holster, TEXT("Input.Equipment.Holster"), TEXT("Holster input."));
	Add(manager, Input.Equipment_Reload, TEXT("Input.Equipment.Reload"), TEXT("Reload input."));
	AddInputBuildGunTags(manager);
	AddInputObjectScannerTags(manager);
	AddInputResourceScannerTags(manager);
	AddInputBoomBoxTags(manager);
	AddInputVehicleTags(manager);
	AddInputUITags(manager);
	AddOnboardingStepTags(manager);
}

void FQPGameplayTags::AddInputPhotoModeTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.PhotoMode_FOVScrollAxis, TEXT("Input.PhotoMode.FOVScrollAxis"), TEXT("Photo Mode FOV Scroll Axis input."));
	Add(manager, Input.PhotoMode_ToggleInstructionWidgetVisibility, TEXT("Input.PhotoMode.ToggleInstructionWidgetVisibility"),
		TEXT("Photo Mode toggle instruction widget visibility input."));
	Add(manager, Input.PhotoMode_ToggleHiRes, TEXT("Input.PhotoMode.ToggleHiRes"), TEXT("Photo Mode toggle hi res input."));
	Add(manager, Input.PhotoMode_ToggleAdvancedPhotoMode, TEXT("Input.PhotoMode.ToggleAdvancedPhotoMode"),
		TEXT("Photo Mode toggle advanced photo mode input."));
	Add(manager, Input.PhotoMode_TogglePhotoModeDebug, TEXT("Input.PhotoMode.TogglePhotoModeDebug"),
		TEXT("Photo Mode toggle photo mode debug input."));
	Add(manager, Input.PhotoMode_ToggleSequencer, TEXT("Input.PhotoMode.ToggleSequencer"),
		TEXT("Photo Mode toggle sequencer input."));
	Add(manager, Input.PhotoMode_ToggleMouseControl, TEXT("Input.PhotoMode.ToggleMouseControl"),
		TEXT("Photo Mode toggle mouse control input."));
	Add(manager, Input.PhotoMode_TakePhoto, TEXT("Input.PhotoMode.TakePhoto"), TEXT("Photo Mode take photo input."));
}

void FQPGameplayTags::AddCheatTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.Cheats_ToggleFly, TEXT("Input.Cheats.ToggleFly"), TEXT("Toggle Fly input."));
	Add(manager, Input.Cheats_ToggleGhostFly, TEXT("Input.Cheats.ToggleGhostFly"), TEXT("Toggle Fly input."));
	Add(manager, Input.Cheats_Teleport, TEXT("Input.Cheats.Teleport"), TEXT("Teleport input."));
}

void FQPGameplayTags::AddInputPlayerMovementTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.PlayerMovement_MoveAxis, TEXT("Input.PlayerMovement.MoveAxis"), TEXT("Move input."));
	Add(manager, Input.PlayerMovement_LookAxis, TEXT("Input.PlayerMovement.LookAxis"), TEXT("Look input."));
	Add(manager, Input.PlayerMovement_TurnAxis, TEXT("Input.PlayerMovement.TurnAxis"), TEXT("Turn input."));
	Add(manager, Input.PlayerMovement_Jump, TEXT("Input.PlayerMovement.Jump"), TEXT("Jump input."));
	Add(manager, Input.PlayerMovement_Sprint, TEXT("Input.PlayerMovement.Sprint"), TEXT("Sprint input."));
	Add(manager, Input.PlayerMovement_Crouch, TEXT("Input.PlayerMovement.Crouch"), TEXT("Crouch input."));
	Add(manager, Input.PlayerMovement_RadialMenuDirectionAxis, TEXT("Input.PlayerMovement.RadialMenuDirectionAxis"),
		TEXT("Radial Menu Direction Axis input."));
	Add(manager, Input.PlayerMovement_RadialMenuDirectionCursor, TEXT("Input.PlayerMovement.RadialMenuDirectionCursor"),
		TEXT("Radial Menu Direction Cursor input."));
}

void FQPGameplayTags::AddInputPlayerActionTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.PlayerActions.Use, TEXT("Input.PlayerActions.Use"), TEXT("Use input."));
	Add(manager, Input.PlayerActions.Respawn, TEXT("Input.PlayerActions.Respawn"), TEXT("Respawn input."));
	Add(manager, Input.PlayerActions.Chat, TEXT("Input.PlayerActions.Chat"), TEXT("Chat input."));
	Add(manager, Input.PlayerActions.PrimaryFire, TEXT("Input.PlayerActions.PrimaryFire"), TEXT("Primary Fire input."));
	Add(manager, Input.PlayerActions.SecondaryFire, TEXT("Input.PlayerActions.SecondaryFire"), TEXT("Secondary Fire input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut1, TEXT("Input.PlayerActions.Hotbar.Shortcut1"),
		TEXT("Hotbar Shortcut 1 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut2, TEXT("Input.PlayerActions.Hotbar.Shortcut2"),
		TEXT("Hotbar Shortcut 2 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut3, TEXT("Input.PlayerActions.Hotbar.Shortcut3"),
		TEXT("Hotbar Shortcut 3 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut4, TEXT("Input.PlayerActions.Hotbar.Shortcut4"),
		TEXT("Hotbar Shortcut 4 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut5, TEXT("Input.PlayerActions.Hotbar.Shortcut5"),
		TEXT("Hotbar Shortcut 5 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut6, TEXT("Input.PlayerActions.Hotbar.Shortcut6"),
		TEXT("Hotbar Shortcut 6 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut7, TEXT("Input.PlayerActions.Hotbar.Shortcut7"),
		TEXT("Hotbar Shortcut 7 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut8, TEXT("Input.PlayerActions.Hotbar.Shortcut8"),
		TEXT("Hotbar Shortcut 8 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut9, TEXT("Input.PlayerActions.Hotbar.Shortcut9"),
		TEXT("Hotbar Shortcut 9 input."));
	Add(manager, Input.PlayerActions.Hotbar_Shortcut10, TEXT("Input.PlayerActions.Hotbar.Shortcut10"),
		TEXT("Hotbar Shortcut 10 input."));
	Add(manager, Input.PlayerActions.Hotbar_RadialMenu, TEXT("Input.PlayerActions.Hotbar.RadialMenu"),
		TEXT("Hotbar Radial Menu input."));
	Add(manager, Input.PlayerActions.Hotbar_RadialMenuPageDown, TEXT("Input.PlayerActions.Hotbar.RadialMenuPageDown"),
		TEXT("Hotbar Radial Menu Page Down input."));
	Add(manager, Input.PlayerActions.Hotbar_RadialMenuPageUp, TEXT("Input.PlayerActions.Hotbar.RadialMenuPageUp"),
		TEXT("Hotbar Radial Menu Page Up input."));
	Add(manager, Input.PlayerActions.HandheldSelectionRadialMenu, TEXT("Input.PlayerActions.HandheldSelectionRadialMenu"),
		TEXT("Handheld Selection Radial Menu input."));
	Add(manager, Input.PlayerActions.EmoteWheel, TEXT("Input.PlayerActions.EmoteWheel"), TEXT("Emote Wheel input."));
	Add(manager, Input.PlayerActions.SampleBuilding, TEXT("Input.PlayerActions.SampleBuilding"), TEXT("Sample Building input."));
	Add(manager, Input.PlayerActions.CycleHotbarAxis, TEXT("Input.PlayerActions.CycleHotbarAxis"),
		TEXT("Cycle Hotbar Axis input."));
	Add(manager, Input.PlayerActions.AttentionPing, TEXT("Input.PlayerActions.AttentionPing"), TEXT("Attention Ping input."));
	Add(manager, Input.PlayerActions.MapMarkerMode, TEXT("Input.PlayerActions.MapMarkerMode"), TEXT("Map Marker Mode input."));
	Add(manager, Input.PlayerActions.MapMarkerPlace, TEXT("Input.PlayerActions.MapMarkerPlace"), TEXT("Map Marker Place input."));
	Add(manager, Input.PlayerActions.ToggleInventory, TEXT("Input.PlayerActions.ToggleInventory"),
		TEXT("Toggle Inventory input."));
	Add(manager, Input.PlayerActions.ToggleCodex, TEXT("Input.PlayerActions.ToggleCodex"), TEXT("Toggle Codex input."));
	Add(manager, Input.PlayerActions.ToggleQuickSearch, TEXT("Input.PlayerActions.ToggleQuickSearch"),
		TEXT("Toggle Quick Search input."));
	Add(manager, Input.PlayerActions.ToggleMap, TEXT("Input.PlayerActions.ToggleMap"), TEXT("Toggle Map input."));
	Add(manager, Input.PlayerActions.TogglePhotoMode, TEXT("Input.PlayerActions.TogglePhotoMode"),
		TEXT("Toggle Photo Mode input."));
	Add(manager, Input.PlayerActions.ToggleAutoPickup, TEXT("Input.PlayerActions.ToggleAutoPickup"),
		TEXT("Toggle Auto Pickup input."));
	Add(manager, Input.PlayerActions.ToggleFlashlight, TEXT("Input.PlayerActions.ToggleFlashlight"),
		TEXT("Toggle Flashlight input."));
	Add(manager, Input.PlayerActions.Clipboard_Copy, TEXT("Input.PlayerActions.Clipboard.Copy"), TEXT("Copy input."));
	Add(manager, Input.PlayerActions.Clipboard_Paste, TEXT("Input.PlayerActions.Clipboard.Paste"), TEXT("Paste input."));
	Add(manager, Input.PlayerActions.BuildGun_Build, TEXT("Input.PlayerActions.BuildGun.Build"), TEXT("Build input."));
	Add(manager, Input.PlayerActions.BuildGun_Dismantle, TEXT("Input.PlayerActions.BuildGun.Dismantle"),
		TEXT("Dismantle input."));
	Add(manager, Input.PlayerActions.BuildGun_Paint, TEXT("Input.PlayerActions.BuildGun.Paint"), TEXT("Paint input."));
}

void FQPGameplayTags::AddInputBuildGunTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.Equipment_BuildGun_PrimaryFire, TEXT("Input.Equipment.BuildGun.PrimaryFire"),
		TEXT("BuildGun PrimaryFire input."));
	Add(manager, Input.Equipment_BuildGun_SecondaryFire, TEXT("Input.Equipment.BuildGun.SecondaryFire"),
		TEXT("BuildGun SecondaryFire input."));
	Add(manager, Input.Equipment_BuildGun_ModeSelect, TEXT("Input.Equipment.BuildGun.ModeSelect"),
		TEXT("BuildGun ModeSelect input."));
	Add(manager, Input.Equipment_BuildGun_Scroll, TEXT("Input.Equipment.BuildGun.Scroll"), TEXT("BuildGun Scroll input."));
	Add(manager, Input.Equipment_BuildGun_BuildState_HologramLock, TEXT("Input.Equipment.BuildGun.BuildState.HologramLock"),
		TEXT("BuildGunBuild HologramLock input."));
	Add(manager, Input.Equipment_BuildGun_BuildState_HologramNudgeAxis,
		TEXT("Input.Equipment.BuildGun.BuildState.HologramNudgeAxis"), TEXT("BuildGunBuild HologramNudgeAxis input."));
	Add(manager, Input.Equipment_BuildGun_BuildState_SnapToGuidelines,
		TEXT("Input.Equipment.BuildGun.BuildState.SnapToGuidelines"), TEXT("BuildGunBuild SnapToGuidelines input."));
	Add(manager, Input.Equipment_BuildGun_BuildState_HotbarSample, TEXT("Input.Equipment.BuildGun.BuildState.HotbarSample"),
		TEXT("BuildGunBuild HotbarSample input."));
	Add(manager, Input.Equipment_BuildGun_DismantleState_ToggleMultiSelect,
		TEXT("Input.Equipment.BuildGun.DismantleState.ToggleMultiSelect"), TEXT("Toggle Multi Select input."));
	Add(manager, Input.Equipment_BuildGun_DismantleState_SetDismantleFilter,
		TEXT("Input.Equipment.BuildGun.DismantleState.SetDismantleFilter"), TEXT("Set Dismantle Filter input."));
	Add(manager, Input.Equipment_BuildGun_PaintState_SetCustomizeFilter,
		TEXT("Input.Equipment.BuildGun.PaintState.SetCustomizeFilter"), TEXT("Set Customize Filter input."));
}

void FQPGameplayTags::AddInputObjectScannerTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.Equipment_ObjectScanner_OpenMenu, TEXT("Input.Equipment.ObjectScanner.OpenMenu"),
		TEXT("Open Menu input."));
	Add(manager, Input.Equipment_ObjectScanner_Cycle, TEXT("Input.Equipment.ObjectScanner.Cycle"), TEXT("Cycle input."));
}

void FQPGameplayTags::AddInputResourceScannerTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.Equipment_ResourceScanner_Scan, TEXT("Input.Equipment.ResourceScanner.Scan"), TEXT("Scan input."));
}

void FQPGameplayTags::AddInputBoomBoxTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.Equipment_BoomBox_PlayPause, TEXT("Input.Equipment.BoomBox.PlayPause"), TEXT("Play Pause input."));
	Add(manager, Input.Equipment_BoomBox_Turbobass, TEXT("Input.Equipment.BoomBox.Turbobass"), TEXT("Turbobass input."));
	Add(manager, Input.Equipment_BoomBox_ToggleMenu, TEXT("Input.Equipment.BoomBox.ToggleMenu"), TEXT("Toggle Menu input."));
	Add(manager, Input.Equipment_BoomBox_PutDown, TEXT("Input.Equipment.BoomBox.PutDown"), TEXT("Put Down input."));
}

void FQPGameplayTags::AddInputVehicleTags(UGameplayTagsManager& manager)
{
	Add(manager, Input.Vehicle_LeaveVehicle, TEXT("Input.Vehicle.LeaveVehicle"), TEXT("Leave Vehicle input."));
	Add(manager, Input.Vehicle_Handbrake, TEXT("Input.Vehicle.Handbrake"), TEXT("Handbrake input."));
	Add(manager, Input.Vehicle_Honk, TEXT("Input.Vehicle.Honk"), TEXT("Honk input."));
	Add(manager, Input.Vehicle_ToggleCamera, TEXT("Input.Vehicle.ToggleCamera"), TEXT("Toggle Camera input."));
	Add(manager, Input.Vehicle_ToggleLights, TEXT("Input.Vehicle.ToggleLights"), TEXT("Toggle Lights input."));
	Add(manager, Input.Vehicle_WheeledVehicle_OpenRecorder, TEXT("Input.Vehicle.WheeledVehicle.OpenRecorder"),
		TEXT("Open Recorder input."));
	Add(manager, Input.Vehicle_WheeledVehicle_ThrottleSteerAxis, TEXT("Input.Vehicle.WheeledVehicle.ThrottleSteerAxis"),
		TEXT("Throttle Steer Axis input."));
	Add(manager, Input.Vehicle_WheeledVehicle_GamepadThrottle, TEXT("Input.Vehicle.WheeledVehicle.GamepadThrottle"),
		TEXT("Gamepad Throttle input."));
	Add(manager, Input.Vehicle_WheeledVehicle_GamepadBrake, TEXT("Input.Vehicle.WheeledVehicle.GamepadBrake"),
		TEXT("Gamepad Brake input."));
	Add(manager, Input.Vehicle_WheeledVehicle_GamepadSteer, TEXT("Input.Vehicle.WheeledVehicle.GamepadSteer"),
		TEXT("Gamepad Steer input."));
	Add(manager, Input.Vehicle_Train_OpenLocomotiveMenu, TEXT("Input.Vehicle.Train.OpenLocomotiveMenu"),
		TEXT("Open Locomotive Menu input."));
	Add(manager, Input.Vehicle_Train_ThrottleAxis, TEXT("Input.Vehicle.Train.ThrottleAxis"), TEXT("Throttle Axis input."));
	Add(manager, Input.Vehicle_Train_SteerAxis, TEXT("Input.Vehicle.Train.SteerAxis"), TEXT("Steer Axis input."));
}

void FQPGameplayTags::AddInputUITags(UGameplayTagsManager& manager)
{
	Add(manager, Input.UI_AudioMessage_SkipAudioMessage, TEXT("Input.UI.AudioMessage.SkipAudioMessage"),
		TEXT("Skip Audio Message Input"));
}

void FQPGameplayTags::AddOnboardingStepTags(UGameplayTagsManager& manager)
{
	Add(manager, OnboardingStep.PlanetFall, TEXT("OnboardingStep.PlanetFall"), TEXT(""));
	Add(manager, OnboardingStep.Landed, TEXT("OnboardingStep.Landed"), TEXT(""));
	Add(manager, OnboardingStep.EquipStunSpear, TEXT("OnboardingStep.EquipStunSpear"), TEXT(""));
	Add(manager, OnboardingStep.DismantleDropPod, TEXT("OnboardingStep.DismantleDropPod"), TEXT(""));
	Add(manager, OnboardingStep.PickupIronOre, TEXT("OnboardingStep.PickupIronOre"), TEXT(""));
	Add(manager, OnboardingStep.BuildHub, TEXT("OnboardingStep.BuildHub"), TEXT(""));
	Add(manager, OnboardingStep.HubUpgrade1, TEXT("OnboardingStep.HubUpgrade1"), TEXT(""));
	Add(manager, OnboardingStep.HubUpgrade2, TEXT("OnboardingStep.HubUpgrade2"), TEXT(""));
	Add(manager, OnboardingStep.HubUpgrade3, TEXT("OnboardingStep.HubUpgrade3"), TEXT(""));
	Add(manager, OnboardingStep.HubUpgrade4, TEXT("OnboardingStep.HubUpgrade4"), TEXT(""));
	Add(manager, OnboardingStep.HubUpgrade5, TEXT("OnboardingStep.HubUpgrade5"), TEXT(""));
	Add(manager, OnboardingStep.HubUpgrade6, TEXT("OnboardingStep.HubUpgrade6"), TEXT(""));
	Add(manager, OnboardingStep.OnboardingComplete, TEXT("OnboardingStep.OnboardingComplete"), TEXT(""));
}
