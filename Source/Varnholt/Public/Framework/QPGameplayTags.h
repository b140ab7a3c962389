#pragma once

#include "GameplayTagContainer.h"

class UGameplayTagsManager;

/**
 * Gameplay tags of input actions and onboarding steps. Settings refer to the assets of these actions and steps by their tags.
 *
 * All tags are empty until InitializeNativeTags() was called. Settings that use the tags call it in their constructors.
 */
class VARNHOLT_API FQPGameplayTags
{
public:
	struct FPlayerActionTags
	{
		FGameplayTag Use;
		FGameplayTag Respawn;
		FGameplayTag Chat;
		FGameplayTag PrimaryFire;
		FGameplayTag SecondaryFire;
		FGameplayTag Hotbar_Shortcut1;
		FGameplayTag Hotbar_Shortcut2;
		FGameplayTag Hotbar_Shortcut3;
		FGameplayTag Hotbar_Shortcut4;
		FGameplayTag Hotbar_Shortcut5;
		FGameplayTag Hotbar_Shortcut6;
		FGameplayTag Hotbar_Shortcut7;
		FGameplayTag Hotbar_Shortcut8;
		FGameplayTag Hotbar_Shortcut9;
		FGameplayTag Hotbar_Shortcut10;
		FGameplayTag Hotbar_RadialMenu;
		FGameplayTag Hotbar_RadialMenuPageDown;
		FGameplayTag Hotbar_RadialMenuPageUp;
		FGameplayTag HandheldSelectionRadialMenu;
		FGameplayTag EmoteWheel;
		FGameplayTag SampleBuilding;
		FGameplayTag CycleHotbarAxis;
		FGameplayTag AttentionPing;
		FGameplayTag MapMarkerMode;
		FGameplayTag MapMarkerPlace;
		FGameplayTag ToggleInventory;
		FGameplayTag ToggleCodex;
		FGameplayTag ToggleQuickSearch;
		FGameplayTag ToggleMap;
		FGameplayTag TogglePhotoMode;
		FGameplayTag ToggleAutoPickup;
		FGameplayTag ToggleFlashlight;
		FGameplayTag Clipboard_Copy;
		FGameplayTag Clipboard_Paste;
		FGameplayTag BuildGun_Build;
		FGameplayTag BuildGun_Dismantle;
		FGameplayTag BuildGun_Paint;
	};

	struct FInputTags
	{
		FPlayerActionTags PlayerActions;
		FGameplayTag Pause;
		FGameplayTag CheatMenu;
		FGameplayTag DebugMenu;
		FGameplayTag PhotoMode_FOVScrollAxis;
		FGameplayTag PhotoMode_ToggleInstructionWidgetVisibility;
		FGameplayTag PhotoMode_ToggleHiRes;
		FGameplayTag PhotoMode_ToggleAdvancedPhotoMode;
		FGameplayTag PhotoMode_TogglePhotoModeDebug;
		FGameplayTag PhotoMode_ToggleSequencer;
		FGameplayTag PhotoMode_ToggleMouseControl;
		FGameplayTag PhotoMode_TakePhoto;
		FGameplayTag Cheats_ToggleFly;
		FGameplayTag Cheats_ToggleGhostFly;
		FGameplayTag Cheats_Teleport;
		FGameplayTag PlayerMovement_MoveAxis;
		FGameplayTag PlayerMovement_LookAxis;
		FGameplayTag PlayerMovement_TurnAxis;
		FGameplayTag PlayerMovement_Jump;
		FGameplayTag PlayerMovement_Sprint;
		FGameplayTag PlayerMovement_Crouch;
		FGameplayTag PlayerMovement_RadialMenuDirectionAxis;
		FGameplayTag PlayerMovement_RadialMenuDirectionCursor;
		FGameplayTag GamepadMenu_CancelMenu;
		FGameplayTag Equipment_Cycle;
		FGameplayTag Equipment_CycleNext;
		FGameplayTag Equipment_Holster;
		FGameplayTag Equipment_Reload;
		FGameplayTag Equipment_BuildGun_PrimaryFire;
		FGameplayTag Equipment_BuildGun_SecondaryFire;
		FGameplayTag Equipment_BuildGun_ModeSelect;
		FGameplayTag Equipment_BuildGun_Scroll;
		FGameplayTag Equipment_BuildGun_BuildState_HologramLock;
		FGameplayTag Equipment_BuildGun_BuildState_HologramNudgeAxis;
		FGameplayTag Equipment_BuildGun_BuildState_SnapToGuidelines;
		FGameplayTag Equipment_BuildGun_BuildState_HotbarSample;
		FGameplayTag Equipment_BuildGun_DismantleState_ToggleMultiSelect;
		FGameplayTag Equipment_BuildGun_DismantleState_SetDismantleFilter;
		FGameplayTag Equipment_BuildGun_PaintState_SetCustomizeFilter;
		FGameplayTag Equipment_ObjectScanner_OpenMenu;
		FGameplayTag Equipment_ObjectScanner_Cycle;
		FGameplayTag Equipment_ResourceScanner_Scan;
		FGameplayTag Equipment_BoomBox_PlayPause;
		FGameplayTag Equipment_BoomBox_Turbobass;
		FGameplayTag Equipment_BoomBox_ToggleMenu;
		FGameplayTag Equipment_BoomBox_PutDown;
		FGameplayTag Vehicle_LeaveVehicle;
		FGameplayTag Vehicle_Handbrake;
		FGameplayTag Vehicle_Honk;
		FGameplayTag Vehicle_ToggleCamera;
		FGameplayTag Vehicle_ToggleLights;
		FGameplayTag Vehicle_WheeledVehicle_OpenRecorder;
		FGameplayTag Vehicle_WheeledVehicle_ThrottleSteerAxis;
		FGameplayTag Vehicle_WheeledVehicle_GamepadThrottle;
		FGameplayTag Vehicle_WheeledVehicle_GamepadBrake;
		FGameplayTag Vehicle_WheeledVehicle_GamepadSteer;
		FGameplayTag Vehicle_Train_OpenLocomotiveMenu;
		FGameplayTag Vehicle_Train_ThrottleAxis;
		FGameplayTag Vehicle_Train_SteerAxis;
		FGameplayTag UI_AudioMessage_SkipAudioMessage;
	};

	struct FOnboardingStepTags
	{
		FGameplayTag PlanetFall;
		FGameplayTag Landed;
		FGameplayTag EquipStunSpear;
		FGameplayTag DismantleDropPod;
		FGameplayTag PickupIronOre;
		FGameplayTag BuildHub;
		FGameplayTag HubUpgrade1;
		FGameplayTag HubUpgrade2;
		FGameplayTag HubUpgrade3;
		FGameplayTag HubUpgrade4;
		FGameplayTag HubUpgrade5;
		FGameplayTag HubUpgrade6;
		FGameplayTag OnboardingComplete;
	};

	static FInputTags Input;
	static FOnboardingStepTags OnboardingStep;

	/** Adds all tags to the tag manager. Only the first call has an effect. */
	static void InitializeNativeTags();

protected:
	static void AddAllTags(UGameplayTagsManager& manager);
	static void AddInputTags(UGameplayTagsManager& manager);
	static void AddInputPhotoModeTags(UGameplayTagsManager& manager);
	static void AddCheatTags(UGameplayTagsManager& manager);
	static void AddInputPlayerMovementTags(UGameplayTagsManager& manager);
	static void AddInputPlayerActionTags(UGameplayTagsManager& manager);
	static void AddInputBuildGunTags(UGameplayTagsManager& manager);
	static void AddInputObjectScannerTags(UGameplayTagsManager& manager);
	static void AddInputResourceScannerTags(UGameplayTagsManager& manager);
	static void AddInputBoomBoxTags(UGameplayTagsManager& manager);
	static void AddInputVehicleTags(UGameplayTagsManager& manager);
	static void AddInputUITags(UGameplayTagsManager& manager);
	static void AddOnboardingStepTags(UGameplayTagsManager& manager);
};
