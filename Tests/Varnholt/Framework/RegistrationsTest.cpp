#include "Core/TestHooks.h"
#include "Framework/QPGameplayTags.h"
#include "GameplayTagsManager.h"
#include "HAL/IConsoleManager.h"
#include "Logging/LogLevels.h"
#include "Serialization/CustomVersion.h"
#include "VarnholtLog.h"

#include <gtest/gtest.h>

// Names and values that configuration, content, saves and console users rely on. They must not change.

TEST(Registrations, LogCategories)
{
#define CATEGORY(Name, Default, Maximum)                                                                                         \
	{                                                                                                                            \
		Name, TEXT(#Name), ELogVerbosity::Default, ELogVerbosity::Maximum                                                        \
	}
	const struct
	{
		const FLogCategoryBase& Category;
		const TCHAR* Name;
		ELogVerbosity::Type Default;
		ELogVerbosity::Type Maximum;
	} categories[] = {
		CATEGORY(LogAction, Log, VeryVerbose),
		CATEGORY(LogAnimInstanceFactory, Log, VeryVerbose),
		CATEGORY(LogBlackBox, Log, VeryVerbose),
		CATEGORY(LogBuildGun, Warning, VeryVerbose),
		CATEGORY(LogBuilding, Warning, VeryVerbose),
		CATEGORY(LogCentralStorage, Log, VeryVerbose),
		CATEGORY(LogCheatManager, Log, VeryVerbose),
		CATEGORY(LogCircuit, Warning, VeryVerbose),
		CATEGORY(LogColoredInstanceMeshProxy, Log, Log),
		CATEGORY(LogConveyorChain, Log, VeryVerbose),
		CATEGORY(LogConveyorFrequencyNodes, Display, VeryVerbose),
		CATEGORY(LogCreature, Log, VeryVerbose),
		CATEGORY(LogDebugMenu, Log, VeryVerbose),
		CATEGORY(LogDebugSettings, Log, VeryVerbose),
		CATEGORY(LogDrones, Log, VeryVerbose),
		CATEGORY(LogDroneStation, Log, VeryVerbose),
		CATEGORY(LogEquipment, Warning, VeryVerbose),
		CATEGORY(LogFactory, Warning, VeryVerbose),
		CATEGORY(LogFactoryBlueprint, Warning, VeryVerbose),
		CATEGORY(LogFactoryReplicationGraph, Display, VeryVerbose),
		CATEGORY(LogQPCharacterMovement, Warning, VeryVerbose),
		CATEGORY(LogQPTestManager, VeryVerbose, VeryVerbose),
		CATEGORY(LogFoliageReplication, Verbose, Verbose),
		CATEGORY(LogGame, Log, VeryVerbose),
		CATEGORY(LogHologram, Warning, VeryVerbose),
		CATEGORY(LogHoverPack, Log, VeryVerbose),
		CATEGORY(LogHUD, Log, VeryVerbose),
		CATEGORY(LogInventory, Log, VeryVerbose),
		CATEGORY(LogJumpPad, Log, VeryVerbose),
		CATEGORY(LogLatentCommands, Log, VeryVerbose),
		CATEGORY(LogLocaTools, Log, Log),
		CATEGORY(LogMapManager, Log, VeryVerbose),
		CATEGORY(LogNarrative, Log, VeryVerbose),
		CATEGORY(LogNetConveyorBelt, Warning, VeryVerbose),
		CATEGORY(LogNetFoliageRemoval, Warning, VeryVerbose),
		CATEGORY(LogPipes, Warning, VeryVerbose),
		CATEGORY(LogPoolSystem, Error, VeryVerbose),
		CATEGORY(LogPower, Warning, VeryVerbose),
		CATEGORY(LogRadarTower, Log, VeryVerbose),
		CATEGORY(LogRailroad, Warning, VeryVerbose),
		CATEGORY(LogResourceSink, Log, VeryVerbose),
		CATEGORY(LogSave, Display, VeryVerbose),
		CATEGORY(LogScannableSubsystem, Log, VeryVerbose),
		CATEGORY(LogSchematics, Log, VeryVerbose),
		CATEGORY(LogSeasonalEvents, Log, VeryVerbose),
		CATEGORY(LogSigns, Log, VeryVerbose),
		CATEGORY(LogUI, Log, VeryVerbose),
		CATEGORY(LogUserSetting, Log, VeryVerbose),
		CATEGORY(LogWidget, Warning, VeryVerbose),
		CATEGORY(LogWorldEvent, Log, VeryVerbose),
		CATEGORY(LogWorldGrid, Log, VeryVerbose),
	};
#undef CATEGORY
	UE::Logging::ResetLevels();
	for (const auto& [category, name, byDefault, maximum] : categories)
	{
		EXPECT_EQ(category.GetVerbosity(), byDefault) << FString(name);
		EXPECT_TRUE(UE::Logging::SetVerbosity(name, ELogVerbosity::VeryVerbose)) << FString(name);
		EXPECT_EQ(category.GetVerbosity(), maximum) << FString(name);
	}
	TestHooks::ResetAll();
}

TEST(Registrations, ConsoleVariables)
{
	const struct
	{
		const TCHAR* Name;
		bool (IConsoleVariable::*IsOfKind)() const;
		const TCHAR* Default;
		uint32 Flags;
		const TCHAR* Help;
	} variables[] = {
		{TEXT("QPGameMode.MinimumDedicatedServerUptimeBeforeRestart"), &IConsoleVariable::IsVariableFloat, TEXT("30"), 0,
			TEXT("Minimum uptime the current save game should have before it can be automatically restarted, in minutes. This "
				 "value is for Dedicated Servers.")},
		{TEXT("QPGameMode.MinimumGameUptimeBeforeRestart"), &IConsoleVariable::IsVariableFloat, TEXT("720"), 0,
			TEXT("Minimum uptime the current save game should have before it can be automatically restarted, in minutes. This "
				 "value is for Single Player/Listen Server.")},
		{TEXT("QPGameMode.PlayerStartOverride"), &IConsoleVariable::IsVariableString, TEXT(""), ECVF_Cheat,
			TEXT("Name of the player start to use when spawning the player. This completely trumps the spawn location selection, "
				 "but still respects PIE camera spawn. Useful for testing spawn location specific bugs.")},
		{TEXT("net.DS.QueryMagicHeader"), &IConsoleVariable::IsVariableString, TEXT(""), 0,
			TEXT("Prefix for the dedicated server")},
		{TEXT("net.QPRepDetailCleanupFrequency"), &IConsoleVariable::IsVariableInt, TEXT("500"),
			ECVF_RenderThreadSafe | ECVF_Scalability, TEXT("ZRT: Time in MS between attempted replicaiton detail removal.")},
		{TEXT("ZRT.EnableSSR"), &IConsoleVariable::IsVariableInt, TEXT("2"), ECVF_Scalability,
			TEXT("ZRT: Control SSR on render pass level and shader level.\n0 : Material SSR and render pass SSR disabled\n1 : "
				 "Material SSR disabled and render pass SSR enabled\n2 : Material SSR enabled and Render pass SSR enabled")},
		{TEXT("ZRT.Debug.MarkAllItemsAsRadioActive"), &IConsoleVariable::IsVariableInt, TEXT("0"), ECVF_Cheat,
			TEXT("ZRT: Debug command to stress test radioacivity")},
		{TEXT("BDH.Offset"), &IConsoleVariable::IsVariableFloat, TEXT("0.01"), 0,
			TEXT("Maximum number of task running in parallel to fetch AssetData information.")},
		{TEXT("qp.ForceMouseAndKeyboardDeviceType"), &IConsoleVariable::IsVariableBool, TEXT("1"), 0, nullptr},
		{TEXT("qp.ForceGamepadDeviceType"), &IConsoleVariable::IsVariableBool, TEXT("0"), 0, nullptr},
	};
	for (const auto& [name, isOfKind, byDefault, flags, help] : variables)
	{
		SCOPED_TRACE(FString(name));
		const IConsoleVariable* const variable = IConsoleManager::Get().FindConsoleVariable(name);
		ASSERT_TRUE(variable);
		EXPECT_TRUE((variable->*isOfKind)());
		EXPECT_EQ(variable->GetDefaultValue(), byDefault);
		EXPECT_EQ(uint32(variable->GetFlags()) & ~uint32(ECVF_SetByMask), flags);
		EXPECT_EQ(FString(variable->GetHelp()), FString(help ? help : variable->GetHelp()));
	}
}

TEST(Registrations, GameplayTags)
{
	// Tags for input and onboarding, in the order in which the tag manager returns them.
	const TCHAR* const kept[] = {
		TEXT("Input.Pause"),
		TEXT("Input.CheatMenu"),
		TEXT("Input.DebugMenu"),
		TEXT("Input.PhotoMode.FOVScrollAxis"),
		TEXT("Input.PhotoMode.ToggleInstructionWidgetVisibility"),
		TEXT("Input.PhotoMode.ToggleHiRes"),
		TEXT("Input.PhotoMode.ToggleAdvancedPhotoMode"),
		TEXT("Input.PhotoMode.TogglePhotoModeDebug"),
		TEXT("Input.PhotoMode.ToggleSequencer"),
		TEXT("Input.PhotoMode.ToggleMouseControl"),
		TEXT("Input.PhotoMode.TakePhoto"),
		TEXT("Input.Cheats.ToggleFly"),
		TEXT("Input.Cheats.ToggleGhostFly"),
		TEXT("Input.Cheats.Teleport"),
		TEXT("Input.PlayerMovement.MoveAxis"),
		TEXT("Input.PlayerMovement.LookAxis"),
		TEXT("Input.PlayerMovement.TurnAxis"),
		TEXT("Input.PlayerMovement.Jump"),
		TEXT("Input.PlayerMovement.Sprint"),
		TEXT("Input.PlayerMovement.Crouch"),
		TEXT("Input.PlayerMovement.RadialMenuDirectionAxis"),
		TEXT("Input.PlayerMovement.RadialMenuDirectionCursor"),
		TEXT("Input.PlayerActions.Use"),
		TEXT("Input.PlayerActions.Respawn"),
		TEXT("Input.PlayerActions.Chat"),
		TEXT("Input.PlayerActions.PrimaryFire"),
		TEXT("Input.PlayerActions.SecondaryFire"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut1"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut2"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut3"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut4"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut5"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut6"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut7"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut8"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut9"),
		TEXT("Input.PlayerActions.Hotbar.Shortcut10"),
		TEXT("Input.PlayerActions.Hotbar.RadialMenu"),
		TEXT("Input.PlayerActions.Hotbar.RadialMenuPageDown"),
		TEXT("Input.PlayerActions.Hotbar.RadialMenuPageUp"),
		TEXT("Input.PlayerActions.HandheldSelectionRadialMenu"),
		TEXT("Input.PlayerActions.EmoteWheel"),
		TEXT("Input.PlayerActions.SampleBuilding"),
		TEXT("Input.PlayerActions.CycleHotbarAxis"),
		TEXT("Input.PlayerActions.AttentionPing"),
		TEXT("Input.PlayerActions.MapMarkerMode"),
		TEXT("Input.PlayerActions.MapMarkerPlace"),
		TEXT("Input.PlayerActions.ToggleInventory"),
		TEXT("Input.PlayerActions.ToggleCodex"),
		TEXT("Input.PlayerActions.ToggleQuickSearch"),
		TEXT("Input.PlayerActions.ToggleMap"),
		TEXT("Input.PlayerActions.TogglePhotoMode"),
		TEXT("Input.PlayerActions.ToggleAutoPickup"),
		TEXT("Input.PlayerActions.ToggleFlashlight"),
		TEXT("Input.PlayerActions.Clipboard.Copy"),
		TEXT("Input.PlayerActions.Clipboard.Paste"),
		TEXT("Input.PlayerActions.BuildGun.Build"),
		TEXT("Input.PlayerActions.BuildGun.Dismantle"),
		TEXT("Input.PlayerActions.BuildGun.Paint"),
		TEXT("Input.GamepadMenu.CancelMenu"),
		TEXT("Input.Equipment.Cycle"),
		TEXT("Input.Equipment.CycleNext"),
		TEXT("Input.Equipment.Holster"),
		TEXT("Input.Equipment.Reload"),
		TEXT("Input.Equipment.BuildGun.PrimaryFire"),
		TEXT("Input.Equipment.BuildGun.SecondaryFire"),
		TEXT("Input.Equipment.BuildGun.ModeSelect"),
		TEXT("Input.Equipment.BuildGun.Scroll"),
		TEXT("Input.Equipment.BuildGun.BuildState.HologramLock"),
		TEXT("Input.Equipment.BuildGun.BuildState.HologramNudgeAxis"),
		TEXT("Input.Equipment.BuildGun.BuildState.SnapToGuidelines"),
		TEXT("Input.Equipment.BuildGun.BuildState.HotbarSample"),
		TEXT("Input.Equipment.BuildGun.DismantleState.ToggleMultiSelect"),
		TEXT("Input.Equipment.BuildGun.DismantleState.SetDismantleFilter"),
		TEXT("Input.Equipment.BuildGun.PaintState.SetCustomizeFilter"),
		TEXT("Input.Equipment.ObjectScanner.OpenMenu"),
		TEXT("Input.Equipment.ObjectScanner.Cycle"),
		TEXT("Input.Equipment.ResourceScanner.Scan"),
		TEXT("Input.Equipment.BoomBox.PlayPause"),
		TEXT("Input.Equipment.BoomBox.Turbobass"),
		TEXT("Input.Equipment.BoomBox.ToggleMenu"),
		TEXT("Input.Equipment.BoomBox.PutDown"),
		TEXT("Input.Vehicle.LeaveVehicle"),
		TEXT("Input.Vehicle.Handbrake"),
		TEXT("Input.Vehicle.Honk"),
		TEXT("Input.Vehicle.ToggleCamera"),
		TEXT("Input.Vehicle.ToggleLights"),
		TEXT("Input.Vehicle.WheeledVehicle.OpenRecorder"),
		TEXT("Input.Vehicle.WheeledVehicle.ThrottleSteerAxis"),
		TEXT("Input.Vehicle.WheeledVehicle.GamepadThrottle"),
		TEXT("Input.Vehicle.WheeledVehicle.GamepadBrake"),
		TEXT("Input.Vehicle.WheeledVehicle.GamepadSteer"),
		TEXT("Input.Vehicle.Train.OpenLocomotiveMenu"),
		TEXT("Input.Vehicle.Train.ThrottleAxis"),
		TEXT("Input.Vehicle.Train.SteerAxis"),
		TEXT("Input.UI.AudioMessage.SkipAudioMessage"),
		TEXT("OnboardingStep.PlanetFall"),
		TEXT("OnboardingStep.Landed"),
		TEXT("OnboardingStep.EquipStunSpear"),
		TEXT("OnboardingStep.DismantleDropPod"),
		TEXT("OnboardingStep.PickupIronOre"),
		TEXT("OnboardingStep.BuildHub"),
		TEXT("OnboardingStep.HubUpgrade1"),
		TEXT("OnboardingStep.HubUpgrade2"),
		TEXT("OnboardingStep.HubUpgrade3"),
		TEXT("OnboardingStep.HubUpgrade4"),
		TEXT("OnboardingStep.HubUpgrade5"),
		TEXT("OnboardingStep.HubUpgrade6"),
		TEXT("OnboardingStep.OnboardingComplete"),
	};
	const TCHAR* const events[] = {
		TEXT("Stats.Gameplay.ConveyorBeltPlaced"),
		TEXT("Stats.Gameplay.FoundationPlaced"),
		TEXT("Stats.Gameplay.PipelinePlaced"),
		TEXT("Stats.Gameplay.RailroadPlaced"),
		TEXT("Stats.Gameplay.PlacedPortableMiner"),
		TEXT("Stats.Gameplay.SurvivedOn1HPAfterFall"),
		TEXT("Stats.Gameplay.FloorIsLava"),
		TEXT("Stats.Gameplay.FuseSuccessfullyReset"),
		TEXT("Stats.Gameplay.HardDriveCollected"),
		TEXT("Stats.Gameplay.TopOfTheWorldEntered"),
		TEXT("Stats.Gameplay.FoliageInstancesRemoved"),
		TEXT("Stats.Gameplay.AlternativeRecipeUnlocked"),
		TEXT("Stats.Gameplay.SpeedTargetReachedForAchievement"),
		TEXT("Stats.Gameplay.FinishedResearchTree"),
		TEXT("Stats.Gameplay.FinishedAllResearchTrees"),
		TEXT("Stats.Gameplay.PickedUpBoomboxTape"),
		TEXT("Stats.Gameplay.OnBoardingCompleted"),
		TEXT("Stats.Gameplay.CreatureKnockedOverByVehicle"),
		TEXT("Stats.Gameplay.PlayerKnockedOverByVehicle"),
		TEXT("Session.CustomAttribute.SaveSessionName"),
		TEXT("Session.CustomAttribute.BuildVersion"),
		TEXT("Session.CustomAttribute.IsCreativeModeEnabled"),
		TEXT("Session.CustomAttribute.PlayDuration"),
		TEXT("Session.CustomAttribute.LastDurationUpdateTimestamp"),
		TEXT("Session.CustomAttribute.SessionState"),
		TEXT("Session.CustomAttribute.NumSessionMembers"),
		TEXT("Session.CustomAttribute.CurrentGamePhase"),
		TEXT("Session.CustomAttribute.ActiveSchematic"),
		TEXT("Online.User.LoggedInToSecondaryBackend"),
	};
	FQPGameplayTags::InitializeNativeTags();
	UGameplayTagsManager& manager = UGameplayTagsManager::Get();
	const auto find = [&manager](const TCHAR* name) { return manager.RequestGameplayTag(name, false); };
	for (const TCHAR* const name : kept)
	{
		EXPECT_TRUE(manager.GetComment(find(name)).StartsWith(TEXT("(Native) "))) << FString(name);
	}
	for (const TCHAR* const name : events)
	{
		EXPECT_TRUE(find(name).IsValid()) << FString(name);
	}
	for (const auto& [name, comment] : {TPair<const TCHAR*, const TCHAR*>{TEXT("Input.DebugMenu"), TEXT("(Native) Debug Menu.")},
			 {TEXT("Input.PlayerActions.Hotbar.Shortcut1"), TEXT("(Native) Hotbar Shortcut 1 input.")},
			 {TEXT("Input.Equipment.BuildGun.BuildState.HologramLock"), TEXT("(Native) BuildGunBuild HologramLock input.")},
			 {TEXT("Input.Cheats.ToggleGhostFly"), TEXT("(Native) Toggle Fly input.")},
			 {TEXT("Input.UI.AudioMessage.SkipAudioMessage"), TEXT("(Native) Skip Audio Message Input")},
			 {TEXT("OnboardingStep.Landed"), TEXT("(Native) ")}})
	{
		EXPECT_EQ(manager.GetComment(find(name)), comment) << FString(name);
	}

	// The code has a member for each of these tags.
	TSet<FGameplayTag> inCode;
	const auto add = [&inCode](const auto& group)
	{ inCode.Append(MakeArrayView(reinterpret_cast<const FGameplayTag*>(&group), int32(sizeof(group) / sizeof(FGameplayTag)))); };
	add(FQPGameplayTags::Input);
	add(FQPGameplayTags::OnboardingStep);
	EXPECT_EQ(inCode.Num(), int32(UE_ARRAY_COUNT(kept)));
	for (const TCHAR* const name : kept)
	{
		EXPECT_TRUE(inCode.Contains(find(name))) << FString(name);
	}
}

TEST(Registrations, DataVersions)
{
	const TPair<FGuid, const TCHAR*> versions[] = {{FGuid(0x21043E2F, 0x13E61FD6, 0x513B9D51, 0x3636A230), TEXT("SaveVersion")},
		{FGuid(0xF4E61DC1, 0x7C029ACE, 0x85D7D561, 0xE42F6A3D), TEXT("Dev-Framework")}};
	for (const auto& [key, name] : versions)
	{
		const FCustomVersionRegistration* const registration = FCustomVersionRegistration::Find(key);
		ASSERT_TRUE(registration) << FString(name);
		EXPECT_EQ(registration->GetFriendlyName(), name);
	}
}
