#include "Algo/StableSort.h"
#include "AlteredClient.h"
#include "Buildables/QPBuildableSubsystem.h"
#include "Character/QPCharacterMovementComponent.h"
#include "Cheats/QPCheatManager.h"
#include "Cheats/QPTestBlueprintFunctionLibrary.h"
#include "CheatWorld.h"
#include "Components/HierarchicalInstancedStaticMeshComponent.h"
#include "Components/NamedSlot.h"
#include "Containers/StringConv.h"
#include "Content/ContentClassBuilder.h"
#include "ContentBench.h"
#include "Conveyors/QPBuildableConveyorBelt.h"
#include "Conveyors/QPFactoryConnectionComponent.h"
#include "Core/TestHooks.h"
#include "Creatures/QPCreatureSpawner.h"
#include "Creatures/QPCreatureSubsystem.h"
#include "DisplayDebugHelpers.h"
#include "Engine/Canvas.h"
#include "Engine/Engine.h"
#include "EngineUtils.h"
#include "Environment/QPDropPod.h"
#include "Environment/QPPlanet.h"
#include "Environment/QPSkySphere.h"
#include "Environment/QPTimeOfDaySubsystem.h"
#include "Environment/QPWorldEventActor.h"
#include "Equipment/QPHealthComponent.h"
#include "Equipment/QPTapeData.h"
#include "FactoryCamp.h"
#include "Framework/QPGameState.h"
#include "GameFramework/GameModeBase.h"
#include "GameFramework/GameSession.h"
#include "GameFramework/WorldSettings.h"
#include "InstancedFoliageActor.h"
#include "Interface/QPCineCameraComponent.h"
#include "Interface/QPGameUI.h"
#include "Interface/QPHUD.h"
#include "Interface/QPPhotoModeWidget.h"
#include "Inventory/QPInventoryComponentEquipment.h"
#include "Items/QPItemPickup_Spawnable.h"
#include "JoinedPlayers.h"
#include "Map/QPMapManager.h"
#include "Misc/CommandLine.h"
#include "Misc/Parse.h"
#include "Pipes/QPBuildablePipeReservoir.h"
#include "Pipes/QPPipeNetwork.h"
#include "Pipes/QPPipeSubsystem.h"
#include "Player/QPEmote.h"
#include "Player/QPServerCall.h"
#include "Power/QPCircuitSubsystem.h"
#include "Power/QPPowerCircuit.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPMessage.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResearchTree.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "RailwayBench.h"
#include "Railways/QPFreightWagon.h"
#include "Railways/QPTrainStationIdentifier.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"
#include "Recipes/QPWorkBench.h"
#include "Rooted.h"
#include "SampleContent.h"
#include "Settings/QPGameRulesSubsystem.h"
#include "Storage/QPCrate.h"
#include "ThreadClock.h"
#include "UObject/Class.h"
#include "UObject/GarbageCollection.h"
#include "UObject/Property.h"
#include "UObject/StructOnScope.h"
#include "UObject/WeakObjectPtrTemplates.h"
#include "Vehicles/QPDroneVehicle.h"
#include "Vehicles/QPWheeledVehicle.h"
#include "VisualRecords.h"

// Who may cheat, and what each cheat changes

#define ITEM(Name) "/Game/Items/Desc_" Name ".Desc_" Name "_C"

namespace
{
	/** The world of the server or of a client. */
	struct FSide
	{
		UWorld* World;
		AQPPlayerController* Player;

		UQPCheatManager& Cheats() const { return *Player->GetCheatManager(); }
		AQPCharacterPlayer* Body() const { return Player->GetPawn<AQPCharacterPlayer>(); }
		const UQPHealthComponent& Health() const { return *Body()->GetHealthComponent(); }
		AQPPlayerState& State() const { return *Player->GetPlayerState<AQPPlayerState>(); }
		AQPGameState& Game() const { return *AQPGameState::Find(World); }
		const AQPUnlockSubsystem& Unlocks() const { return *Game().GetUnlockSubsystem(); }
		const AQPSchematicManager& Schematics() const { return *Game().GetSchematicManager(); }

		template <typename T>
		int32 Count() const
		{
			int32 count = 0;
			for (TActorIterator<T> actor(World); actor; ++actor)
			{
				++count;
			}
			return count;
		}
		template <typename T>
		T* First() const
		{
			return *TActorIterator<T>(World);
		}
		int32 CountItems(const TCHAR* folder, const TCHAR* item) const
		{
			return Body() ? Body()->GetInventory()->GetNumItems(LoadSample<UQPItemDescriptor>(folder, item)) : 0;
		}
		int32 CountItems(const TCHAR* item) const { return CountItems(TEXT("Items"), item); }
		const UQPCineCameraComponent& Lens() const { return *Body()->GetCinematicCameraComponent(); }
		bool HasLivingCreatures() const
		{
			for (const AQPCreature* const creature : TActorRange<AQPCreature>(World))
			{
				if (creature->IsAliveAndWell())
				{
					return true;
				}
			}
			return false;
		}
		int32 CountBlownFuses() const
		{
			int32 count = 0;
			for (int32 id = 0; id < 100; ++id)
			{
				const UQPPowerCircuit* const circuit = Cast<UQPPowerCircuit>(Game().GetCircuitSubsystem()->FindCircuit(id));
				count += circuit && circuit->IsFuseTriggered();
			}
			return count;
		}
		bool HasAll(ESchematicType type) const
		{
			TArray<TSubclassOf<UQPSchematic>> all;
			Schematics().GetAllSchematicsOfType(type, all);
			all.RemoveAll([this](const auto& schematic) { return Schematics().IsSchematicPurchased(schematic, Player); });
			return all.IsEmpty();
		}
		bool IsPurchased(const TCHAR* schematic) const
		{
			return Schematics().IsSchematicPurchased(LoadSample<UQPSchematic>(TEXT("Progression"), schematic));
		}
		FString Phase() const { return GetNameSafe(Game().GetGamePhaseManager()->GetCurrentGamePhase()); }
		float CountFluid() const
		{
			float volume = 0;
			for (const AQPPipeNetwork* const network : TActorRange<AQPPipeNetwork>(World))
			{
				for (IQPFluidIntegrantInterface* const integrant : network->GetFluidIntegrants())
				{
					volume += integrant->GetFluidBox()->Content;
				}
			}
			return volume;
		}
		int32 CountPlants() const
		{
			int32 count = 0;
			for (AInstancedFoliageActor* const actor : TActorRange<AInstancedFoliageActor>(World))
			{
				actor->ForEachFoliageInfo(
					[&count](UFoliageType*, FFoliageInfo& info)
					{
						count += info.GetComponent() ? info.GetComponent()->GetInstanceCount() : 0;
						return true;
					});
			}
			return count;
		}
		int32 CountMarkers() const
		{
			TArray<FMapMarker> markers;
			Game().GetMapManager()->GetMapMarkers(markers);
			return markers.Num();
		}
		bool HasSequencer() const
		{
			const UQPPhotoModeWidget* const photos = Player->GetPhotoModeWidget();
			const UNamedSlot* const place = photos ? Cast<UNamedSlot>(photos->GetWidgetFromName(TEXT("Sequencer"))) : nullptr;
			return place && place->GetChildrenCount() > 0;
		}
		bool ShowsProbes() const
		{
			UCanvas* const canvas = NewObject<UCanvas>(World);
			canvas->DisplayDebugManager.Initialize(canvas, UEngine::GetSmallFont(), FVector2D(4, 50));
			float lineHeight = 0;
			float place = 0;
			Game().GetPipeSubsystem()->DisplayDebug(canvas, FDebugDisplayInfo({TEXT("PipeProbing")}, {}), lineHeight, place);
			return canvas->GetTexts().ContainsByPredicate(
				[](const FCanvasText& line) { return line.Text.Contains(TEXT("Pressure Delta")); });
		}
		bool HasListedPipes() const
		{
			const FArrayProperty* const list =
				FindFProperty<FArrayProperty>(AQPPipeSubsystem::StaticClass(), TEXT("mDisplayDebugNetworkList"));
			return FScriptArrayHelper(list, list->ContainerPtrToValuePtr<void>(Game().GetPipeSubsystem())).Num() > 0;
		}
		UQPGameUI& Screen() const { return *Player->GetHUD<AQPHUD>()->GetGameUI(); }
		bool Says(const TCHAR* text) const
		{
			return GEngine->GetOnScreenDebugMessages().ContainsByPredicate(
				[text](const FString& line) { return line.Contains(text); });
		}
	};

	enum class EPlace
	{
		/** The cheat has no effect here: it exists only for scripts of hosts, or has no target in this test. */
		Nowhere,
		/** The computer on which the cheat was entered. */
		Here,
		Server,
		Everywhere,
		/** The cheat only writes to the log. */
		Log
	};

	struct FCheat
	{
		const TCHAR* Line;
		EPlace Place;
		/** Has to return false before the cheat and true afterwards. */
		bool (*IsSo)(const FSide& side) = nullptr;
		const TCHAR* Text = nullptr;
		/** Prepares the server for the cheat. */
		void (*Prepare)(const FSide& server) = nullptr;
	};

	const UQPOnboardingStep* FormerStep = nullptr;

	void StartResearch(const FSide& server)
	{
		server.Body()->GetInventory()->AddStack(FInventoryStack(10, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre"))));
		server.Game().GetResearchManager()->InitiateResearch(server.Player,
			LoadSample<UQPSchematic>(TEXT("Progression/Research_Iron")),
			LoadSample<UQPResearchTree>(TEXT("Progression/Tree_Iron")));
	}

	void AddSpawner(UWorld* world)
	{
		auto* const spawner =
			world->SpawnActorDeferred<AQPCreatureSpawner>(AQPCreatureSpawner::StaticClass(), FTransform(FVector(0, 1500, 100)));
		FindFProperty<FClassProperty>(spawner->GetClass(), TEXT("mCreatureClass"))
			->SetObjectPropertyValue_InContainer(spawner, AOtherCreature::StaticClass());
		spawner->FinishSpawning(FTransform(FVector(0, 1500, 100)));
	}

	/** Blows all fuses, as an overload does. */
	void BlowFuses(UWorld* world)
	{
		for (int32 id = 0; id < 100; ++id)
		{
			if (UQPCircuit* const circuit = AQPCircuitSubsystem::Get(world)->FindCircuit(id))
			{
				FindFProperty<FBoolProperty>(UQPPowerCircuit::StaticClass(), TEXT("mIsFuseTriggered"))
					->SetPropertyValue_InContainer(circuit, true);
			}
		}
	}

#define SHOWS(...) [](const FSide& side) -> bool { return __VA_ARGS__; }
#define SAYS(Text) EPlace::Log, nullptr, TEXT(Text)
#define AFTER(...) nullptr, [](const FSide& server) { __VA_ARGS__; }

	/** Cheats that run one after the other in the same game. */
	const FCheat Cheats[] = {
		// Body of the player
		{TEXT("ToggleCameraMode"), EPlace::Here, SHOWS(!side.Body()->IsFirstPerson())},
		{TEXT("ToggleCameraMode"), EPlace::Here, SHOWS(side.Body()->IsFirstPerson())},
		{TEXT("GodMode true"), EPlace::Everywhere, SHOWS(!side.Body()->CanBeDamaged())},
		{TEXT("GodMode false"), EPlace::Everywhere, SHOWS(side.Body()->CanBeDamaged())},
		{TEXT("DamageSelf 30"), EPlace::Everywhere, SHOWS(side.Health().GetCurrentHealth() <= 70)},
		{TEXT("Heal"), EPlace::Everywhere, SHOWS(side.Health().GetCurrentHealth() == 100)},
		{TEXT("SetMaxHealth 250"), EPlace::Everywhere, SHOWS(side.Health().GetCurrentHealth() == 250)},
		{TEXT("PlayerFly true"), EPlace::Everywhere, SHOWS(side.Body()->GetCharacterMovement()->IsFlying())},
		{TEXT("PlayerFly false"), EPlace::Everywhere, SHOWS(!side.Body()->GetCharacterMovement()->IsFlying())},
		{TEXT("PlayerAllFly true"), EPlace::Everywhere, SHOWS(side.Body()->GetCharacterMovement()->IsFlying())},
		{TEXT("PlayerAllFly false"), EPlace::Everywhere, SHOWS(!side.Body()->GetCharacterMovement()->IsFlying())},
		{TEXT("PlayerNoClipModeOnFly true"), EPlace::Nowhere},
		{TEXT("BringAllUnpossessedPawnsHere"), EPlace::Server,
			[](const FSide& side)
			{
				for (const AQPCharacterPlayer* const body : TActorRange<AQPCharacterPlayer>(side.World))
				{
					if (!body->IsPossessed() && body->GetDistanceTo(side.Body()) < 1000)
					{
						return true;
					}
				}
				return false;
			}},
		{TEXT("StopPossessingCharacter"), EPlace::Everywhere, SHOWS(!side.Player->GetPawn())},
		{TEXT("DestroyPawn"), SAYS("Failed to destroy pawn as you have no character controlled")},
		{TEXT("PossessCharacterAtIndex 0"), EPlace::Everywhere, SHOWS(side.Body() != nullptr)},
		{TEXT("PromoteToServerAdmin"), SAYS("Not available in Shipping builds")},
		{TEXT("DemoteToServerPlayer"), SAYS("Not available in Shipping builds")},
		{TEXT("Die"), EPlace::Everywhere, SHOWS(!side.Body()->IsAliveAndWell())},
		{TEXT("ReviveSelf"), EPlace::Everywhere, SHOWS(side.Body()->IsAliveAndWell())},
		{TEXT("RagdollSelf"), EPlace::Everywhere, SHOWS(side.Body()->IsRagdolled())},

		// Display of the player
		{TEXT("HiddenHUDMode true"), EPlace::Here, SHOWS(side.Player->GetHUD<AQPHUD>()->GetHiddenHUDMode())},
		{TEXT("HiddenHUDMode false"), EPlace::Here, SHOWS(!side.Player->GetHUD<AQPHUD>()->GetHiddenHUDMode())},
		{TEXT("SelvoMode true"), EPlace::Here, SHOWS(side.Player->GetHUD<AQPHUD>()->GetSelvoMode())},
		{TEXT("SelvoMode false"), EPlace::Here, SHOWS(!side.Player->GetHUD<AQPHUD>()->GetSelvoMode())},
		{TEXT("Cheats"), EPlace::Here, SHOWS(side.Player->GetHUD<AQPHUD>()->IsCheatBoardOpen())},
		{TEXT("Cheats"), EPlace::Here, SHOWS(!side.Player->GetHUD<AQPHUD>()->IsCheatBoardOpen())},
		{TEXT("UpdatePlayerNametags"), EPlace::Nowhere},
		{TEXT("FastForwardIntroSequence 5"), EPlace::Nowhere},
		{TEXT("Photo_SetAperture 4"), EPlace::Here, SHOWS(side.Says(TEXT("Enter advanced photo mode first")))},
		{TEXT("Photo_ToggleAdvancedPhotoMode"), EPlace::Here, SHOWS(side.Body()->GetCinematicCameraComponent() != nullptr)},
		{TEXT("Photo_SetAperture 4"), EPlace::Here, SHOWS(side.Lens().CurrentAperture == 4)},
		{TEXT("Photo_FocusTrackLookedAtObject"), EPlace::Here,
			SHOWS(side.Lens().FocusSettings.FocusMethod == ECameraFocusMethod::Tracking),
			AFTER(server.Player->ClientSetRotation(FRotator(-60, 0, 0)))},
		{TEXT("Photo_SetManualFocusDistance 300"), EPlace::Here, SHOWS(side.Lens().FocusSettings.ManualFocusDistance == 300)},
		{TEXT("Photo_ResetToDefault"), EPlace::Here, SHOWS(side.Lens().FocusSettings.ManualFocusDistance != 300)},
		{TEXT("Photo_ToggleDebug"), EPlace::Here, SHOWS(side.Says(TEXT("Current aperture")))},
		{TEXT("Photo_ToggleDebug"), EPlace::Nowhere},
		{TEXT("Photo_PlaySequence"), EPlace::Nowhere},
		{TEXT("Photo_AddCurrentPlayerPosAndRot"), EPlace::Nowhere},
		{TEXT("Photo_ToggleSequencer"), EPlace::Nowhere},
		{TEXT("ShowSequenceList"), EPlace::Nowhere},
		{TEXT("HighlightPickupable /Script/Varnholt.QPItemPickup"), EPlace::Here,
			SHOWS(!VisualRecords::Get(EVisualRecord::DebugShape).IsEmpty()), AFTER(VisualRecords::Clear())},
		{TEXT("Internal_HighlightPickupables"), EPlace::Nowhere},
		{TEXT("ClearHighlightedActors"), EPlace::Here,
			[](const FSide&)
			{
				const bool isClear = VisualRecords::Get(EVisualRecord::DebugShape).IsEmpty();
				VisualRecords::Clear();
				return isClear;
			}},
		{TEXT("HighlightCrashSites"), EPlace::Here, SHOWS(!VisualRecords::Get(EVisualRecord::DebugShape).IsEmpty()),
			AFTER(VisualRecords::Clear(); server.World->SpawnActor<AQPDropPod>())},
		{TEXT("Map_Reveal"), EPlace::Nowhere},
		{TEXT("Map_Hide"), EPlace::Nowhere},
		{TEXT("Map_RemoveMarker 0"), EPlace::Everywhere, SHOWS(side.CountMarkers() == 0),
			AFTER(FMapMarker marker; server.Game().GetMapManager()->AddNewMapMarker(marker, marker))},

		// World
		{TEXT("SetTimeOfDay 13 45"), EPlace::Everywhere, SHOWS(side.Cheats().SetTimeOfDay_hour_Get() == 13)},
		{TEXT("SetTimeSpeedMultiplier 50"), EPlace::Everywhere, SHOWS(side.Cheats().SetTimeOfDay_hour_Get() == 14)},
		{TEXT("SetTimeSpeedMultiplier 1"), EPlace::Nowhere},
		{TEXT("SetTimeSpeedMultiplierResetTime 6"), EPlace::Nowhere},
		{TEXT("SetNumberOfDaysSinceLastDeath 12"), EPlace::Everywhere,
			SHOWS(AQPTimeOfDaySubsystem::Get(side.World)->GetNumberOfDaysSinceLastDeath() == 12)},
		{TEXT("SetSlomo 2"), EPlace::Everywhere, SHOWS(side.World->GetWorldSettings()->GetEffectiveTimeDilation() == 2)},
		{TEXT("SetSlomo 1"), EPlace::Everywhere, SHOWS(side.World->GetWorldSettings()->GetEffectiveTimeDilation() == 1)},
		{TEXT("ForceSetWeatherType None"), EPlace::Nowhere},
		{TEXT("LockWeather true"), EPlace::Nowhere},
		{TEXT("SetPlanetMovementEnabled false"), EPlace::Nowhere},
		{TEXT("SetPlanetPosition 0.5"), EPlace::Nowhere},
		{TEXT("SetPlanetPositionDeg 450"), EPlace::Nowhere},
		{TEXT("SetPlanetSpeedMultiplier 2"), EPlace::Nowhere},
		{TEXT("TriggerRandomWorldEvent"), SAYS("TriggerRandomWorldEvent: ")},
		{TEXT("TriggerRandomWorldEvent"), EPlace::Everywhere,
			SHOWS(
				side.First<AQPWorldEventActor>() && side.First<AQPWorldEventActor>()->GetState() == EWorldEventState::WES_Active),
			AFTER(server.World->SpawnActor<AQPWorldEventActor>())},
		{TEXT("ListDebugStartingPoint"), SAYS("======== ListDebugStartingPoint ========\n")},
		{TEXT("SetDebugStartingPoint Camp"), SAYS("SetDebugStartingPoint: Camp")},
		{TEXT("SetRandomDebugStartingPoint"), SAYS("SetDebugStartingPoint: ")},
		{TEXT("RunHardwareBenchmark 1 1 1"), EPlace::Nowhere},
		{TEXT("Online_DumpConnectionString"), SAYS("Userid: , SessionId: \nConenctionString: EOS.")},
		{TEXT("Online_TriggerPresenceUpdate"), SAYS("Player Presence String: ")},
		{TEXT("Online_UpdateGameSession"), EPlace::Nowhere},
		{TEXT("Audio_ToggleLandingDebug"), EPlace::Nowhere},
		{TEXT("RunGameplayTest"),
			SAYS("QPTestManager is not initialized. Run a game with -QPEnableTestManager or load a World with "
				 "?QPEnableTestManager option.")},

		// Unlocks
		{TEXT("GiveCheatSchematics"), EPlace::Everywhere, SHOWS(side.HasAll(ESchematicType::EST_Cheat))},
		{TEXT("GiveStorySchematics"), EPlace::Everywhere, SHOWS(side.IsPurchased(TEXT("Schematic_OldNotes")))},
		{TEXT("GivePrototypeSchematics"), EPlace::Nowhere},
		{TEXT("GiveAllSchematics"), EPlace::Nowhere},
		{TEXT("GiveActiveMilestoneSchematic"), EPlace::Everywhere, SHOWS(side.IsPurchased(TEXT("Milestone_Satchels"))),
			AFTER(server.Game().GetSchematicManager()->SetActiveSchematic(
				LoadSample<UQPSchematic>(TEXT("Progression/Milestone_Satchels"))))},
		{TEXT("UnlockSpecificSchematic /Game/Progression/Milestone_Workshop.Milestone_Workshop_C"), EPlace::Everywhere,
			SHOWS(side.IsPurchased(TEXT("Milestone_Workshop")))},
		{TEXT("ResetSchematics"), EPlace::Everywhere, SHOWS(!side.IsPurchased(TEXT("Milestone_Workshop")))},
		{TEXT("GiveSchematicsOfTier 1"), EPlace::Everywhere, SHOWS(side.IsPurchased(TEXT("Milestone_Workshop")))},
		{TEXT("GiveAvailableSchematics"), EPlace::Everywhere, SHOWS(side.IsPurchased(TEXT("Milestone_Satchels")))},
		{TEXT("CompleteResearch"), EPlace::Server,
			SHOWS(side.Game().GetResearchManager()->IsResearchComplete(
				LoadSample<UQPSchematic>(TEXT("Progression/Research_Iron")))),
			AFTER(StartResearch(server))},
		{TEXT("GiveAllResearchTrees"), EPlace::Everywhere,
			SHOWS(side.Game().GetResearchManager()->IsResesearchTreeUnlocked(
				LoadSample<UQPResearchTree>(TEXT("Progression/Tree_Relics"))))},
		{TEXT("SetNextGamePhase"), EPlace::Everywhere, SHOWS(side.Phase() == TEXT("Phase_Building"))},
		{TEXT("SetGamePhase /Game/Progression/Phase_Growing.Phase_Growing"), EPlace::Everywhere,
			SHOWS(side.Phase() == TEXT("Phase_Growing"))},
		{TEXT("ResetGamePhases"), EPlace::Everywhere, SHOWS(side.Phase() == TEXT("Phase_Settling"))},
		{TEXT("GiveAllSchematicsAndPhases"), EPlace::Everywhere, SHOWS(side.Phase() == TEXT("Phase_Thriving"))},
		{TEXT("UnlockSpecificRecipe /Game/Recipes/Recipe_BoltFrame.Recipe_BoltFrame_C"), EPlace::Everywhere,
			SHOWS(side.Game().GetRecipeManager()->IsRecipeAvailable(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BoltFrame"))))},
		{TEXT("ResetRecipes"), EPlace::Server,
			SHOWS(!side.Game().GetRecipeManager()->IsRecipeAvailable(LoadSample<UQPRecipe>(TEXT("Recipes/Recipe_BoltFrame"))))},
		{TEXT("UnlockSpecificEmote /Script/Varnholt.QPEmote"), EPlace::Everywhere,
			[](const FSide& side)
			{
				TArray<TSubclassOf<UQPEmote>> emotes;
				side.Unlocks().GetUnlockedEmotes(emotes);
				return emotes.ContainsByPredicate([](const auto& emote) { return GetNameSafe(emote.Get()) == TEXT("QPEmote"); });
			}},
		{TEXT("UnlockSpecificTape /Script/Varnholt.QPTapeData"), EPlace::Everywhere,
			[](const FSide& side)
			{
				TArray<TSubclassOf<UQPTapeData>> tapes;
				side.Unlocks().GetUnlockedTapes(tapes);
				return tapes.ContainsByPredicate([](const auto& tape) { return GetNameSafe(tape.Get()) == TEXT("QPTapeData"); });
			}},
		{TEXT("UnlockScannableResource " ITEM("Water")), EPlace::Everywhere,
			SHOWS(side.Unlocks().GetScannableResources().Contains(LoadSample(TEXT("Items/Desc_Water"))))},
		{TEXT("UnlockArmSlots 20"), EPlace::Everywhere,
			SHOWS(side.Body()->GetEquipmentSlot(EEquipmentSlot::ES_ARMS)->GetSizeLinear() > 20)},
		{TEXT("UnlockInventorySlots 20"), EPlace::Everywhere, SHOWS(side.Body()->GetInventory()->GetSizeLinear() > 30)},
		{TEXT("GiveResourceSinkCoupons 7"), EPlace::Everywhere,
			SHOWS(side.Game().GetResourceSinkSubsystem()->GetNumCoupons() == 7)},
		{TEXT("SetSAMIntensity 9"), EPlace::Everywhere, SHOWS(side.Unlocks().GetSAMIntensity() == 9)},
		{TEXT("SetTradingPostLevel 3"), EPlace::Everywhere,
			SHOWS(side.Game().GetTutorialIntroManager()->GetTradingPostLevel() == 3)},
		{TEXT("SkipOnboarding"), EPlace::Everywhere, SHOWS(side.Game().GetTutorialIntroManager()->GetIsTutorialCompleted())},
		{TEXT("ResetHubTutorial"), EPlace::Everywhere, SHOWS(!side.Game().GetTutorialIntroManager()->GetIsTutorialCompleted())},
		{TEXT("GoToNextOnboardingStep"), EPlace::Server,
			SHOWS(side.Game().GetTutorialIntroManager()->GetCurrentOnboardingStep() != FormerStep),
			AFTER(FormerStep = server.Game().GetTutorialIntroManager()->GetCurrentOnboardingStep())},

		// Items and appearance
		{TEXT("ClearInventory"), EPlace::Everywhere, SHOWS(side.Body()->GetInventory()->IsEmpty())},
		{TEXT("GiveItemsSingle " ITEM("IronPlate") " 3"), EPlace::Everywhere,
			SHOWS(side.CountItems(TEXT("Desc_IronPlate")) == 3)},
		{TEXT("GiveItemStacks " ITEM("IronScrew") " 2"), EPlace::Everywhere, SHOWS(side.CountItems(TEXT("Desc_IronScrew")) > 3)},
		{TEXT("CollectAllCrates"), EPlace::Everywhere, SHOWS(side.CountItems(TEXT("Desc_IronOre")) == 80)},
		{TEXT("GiveUploadItemStack " ITEM("IronPlate")), EPlace::Server, SHOWS(!side.Body()->GetUploadInventory()->IsEmpty())},
		{TEXT("SetPlayerPrimaryCustomizationColor FF0000FF"), EPlace::Everywhere,
			SHOWS(side.State().GetPlayerCustomizationData().PrimaryColor == FLinearColor(1, 0, 0, 1))},
		{TEXT("SetPlayerSecondaryCustomizationColor 00FF00FF"), EPlace::Everywhere,
			SHOWS(side.State().GetPlayerCustomizationData().SecondaryColor == FLinearColor(0, 1, 0, 1))},
		{TEXT("SetPlayerDetailCustomizationColor 0000FFFF"), EPlace::Everywhere,
			SHOWS(side.State().GetPlayerCustomizationData().DetailColor == FLinearColor(0, 0, 1, 1))},
		{TEXT("SetPlayerCustomizationHelmetDesc /Game/Progression/Look_MinersHelmet.Look_MinersHelmet_C"), EPlace::Everywhere,
			SHOWS(GetNameSafe(side.State().GetPlayerCustomizationData().HelmetCustomizationDesc) == TEXT("Look_MinersHelmet_C"))},
		{TEXT("DumpPlayerCustomizationData"), EPlace::Here, SHOWS(side.Says(TEXT("- Secondary Color: #00ff00")))},
		{TEXT("NoMessages true"), EPlace::Here, SHOWS(side.Cheats().NoMessages_Get())},
		{TEXT("NoMessages false"), EPlace::Here, SHOWS(!side.Cheats().NoMessages_Get())},
		{TEXT("ClearMessageCooldown"), EPlace::Nowhere},

		// Creatures
		{TEXT("Creature_SpawnNew /Script/CheatsTests.TamedCreature 3"), EPlace::Everywhere,
			SHOWS(side.Count<ATamedCreature>() == 3)},
		{TEXT("Creature_KillAllCreaturesInRadius 100000"), EPlace::Everywhere,
			SHOWS(!side.First<ATamedCreature>()->IsAliveAndWell())},
		{TEXT("Creature_SpawnNew /Script/CheatsTests.OtherCreature 1"), EPlace::Everywhere,
			SHOWS(side.Count<AOtherCreature>() == 1)},
		{TEXT("Creature_KillAllCreatures"), EPlace::Everywhere, SHOWS(!side.First<AOtherCreature>()->IsAliveAndWell())},
		{TEXT("Creature_AddCreatureOverride /Script/CheatsTests.TamedCreature /Script/CheatsTests.OtherCreature"),
			EPlace::Everywhere, SHOWS(side.Count<ATamedCreature>() == 0)},
		{TEXT("Creature_SetArachnidCreaturesDisabled true"), EPlace::Server,
			SHOWS(side.Game().GetCreatureSubsystem()->AreArachnidCreaturesDisabled())},
		{TEXT("Creature_CanAttackEachother true"), EPlace::Server,
			SHOWS(side.Game().GetCreatureSubsystem()->mCreaturesCanAttackEachother)},
		{TEXT("Creature_KillAllCreatures"), EPlace::Everywhere, SHOWS(!side.HasLivingCreatures()),
			AFTER(AddSpawner(server.World))},
		{TEXT("Creature_ForceSpawnCreatures"), EPlace::Everywhere, SHOWS(side.HasLivingCreatures())},
		{TEXT("Creature_SetStressEnabled false"), EPlace::Nowhere},
		{TEXT("SetCreatureHostility PHM_Passive"), EPlace::Everywhere,
			SHOWS(side.State().GetCreatureHostility() == EPlayerHostilityMode::PHM_Passive)},

		// Plants. Foliage_RemoveOneByOne keeps the oldest ones, Foliage_RemoveInBulk the newest.
		{TEXT("Foliage_RemoveOneByOne 1"), EPlace::Everywhere, SHOWS(side.CountPlants() == 104)},
		{TEXT("Foliage_RemoveInBulk 0"), EPlace::Everywhere, SHOWS(side.CountPlants() == 0)},
		{TEXT("Foliage_RemoveByTarget 100"), EPlace::Nowhere},

		// Factory
		{TEXT("HideAllBuildings true"), EPlace::Everywhere, SHOWS(side.Cheats().HideAllBuildings_Get())},
		{TEXT("HideAllBuildings false"), EPlace::Everywhere, SHOWS(!side.Cheats().HideAllBuildings_Get())},
		{TEXT("HideFactoryOnly true"), EPlace::Everywhere, SHOWS(side.Cheats().HideFactoryOnly_Get())},
		{TEXT("HideFactoryOnly false"), EPlace::Everywhere, SHOWS(!side.Cheats().HideFactoryOnly_Get())},
		{TEXT("ShowFactoryOnly true"), EPlace::Everywhere, SHOWS(side.Cheats().ShowFactoryOnly_Get())},
		{TEXT("ShowFactoryOnly false"), EPlace::Everywhere, SHOWS(!side.Cheats().ShowFactoryOnly_Get())},
		{TEXT("EnableBuildableTick false"), EPlace::Server, SHOWS(!side.Cheats().EnableBuildableTick_Get())},
		{TEXT("EnableBuildableTick true"), EPlace::Server, SHOWS(side.Cheats().EnableBuildableTick_Get())},
		{TEXT("MergeAllConveyors"), EPlace::Nowhere},
		{TEXT("SplitAllConveyors"), EPlace::Nowhere},
		{TEXT("RandomizeBuildingsColorSlot 200"), EPlace::Nowhere},
		{TEXT("ReplayBuildingEffects 1 true"), EPlace::Nowhere},
		{TEXT("SetBuildingBucketHidden 1 true"), EPlace::Nowhere},
		{TEXT("TurboBuildMode true"), EPlace::Here, SHOWS(side.Cheats().TurboBuildMode_Get())},
		{TEXT("TurboBuildMode false"), EPlace::Here, SHOWS(!side.Cheats().TurboBuildMode_Get())},
		{TEXT("TurboProductionMode true"), EPlace::Here, SHOWS(side.Cheats().TurboProductionMode_Get())},
		{TEXT("TurboProductionMode false"), EPlace::Here, SHOWS(!side.Cheats().TurboProductionMode_Get())},
		{TEXT("SetFactoryDetailReplication true"), EPlace::Here, SHOWS(side.Cheats().SetFactoryDetailReplication_Get())},
		{TEXT("SetFactoryDetailReplication false"), EPlace::Here, SHOWS(!side.Cheats().SetFactoryDetailReplication_Get())},
		{TEXT("Circuit_ResetFuses"), EPlace::Server, SHOWS(side.CountBlownFuses() == 0), AFTER(BlowFuses(server.World))},
		{TEXT("NoCost true"), EPlace::Everywhere, SHOWS(side.Cheats().NoCost_Get())},
		{TEXT("NoPower true"), EPlace::Everywhere, SHOWS(side.Cheats().NoPower_Get())},
		{TEXT("NoFuel true"), EPlace::Everywhere, SHOWS(side.Cheats().NoFuel_Get())},
		{TEXT("NoUnlockCost true"), EPlace::Everywhere, SHOWS(side.Cheats().NoUnlockCost_Get())},
		{TEXT("SetCentralStorageUploadSpeed 3.5"), EPlace::Everywhere,
			SHOWS(side.Unlocks().GetCentralStorageTimeToUpload() == 3.5f)},

		// Fluids, which flow only on the server
		{TEXT("Pipe_EmptyAll"), EPlace::Server, SHOWS(side.CountFluid() < 5)},
		{TEXT("Pipe_FillFirstInEachNetwork"), EPlace::Server, SHOWS(side.CountFluid() > 5)},
		{TEXT("Pipe_ResetAll"), EPlace::Server, SHOWS(side.CountFluid() < 5)},
		{TEXT("Pipe_AddSelectedNetworkToDisplayDebugList"), EPlace::Nowhere},
		{TEXT("Pipe_ClearDisplayDebugList"), EPlace::Nowhere},
		{TEXT("Pipe_EnableProbingOnAimedIntegrant"), EPlace::Nowhere},
		{TEXT("Pipe_DisableProbingOnAimedIntegrant"), EPlace::Nowhere},
		{TEXT("Pipe_ClearProbingOnAllPipe"), SAYS("Clearing all probes.")},
		{TEXT("Pipe_SetVerboseLoggingOnAimedFluidBox true"), EPlace::Nowhere},
		{TEXT("Pipe_TweakGravity 5"), EPlace::Here, SHOWS(side.First<AQPPipeNetwork>()->Debug_GetGravity() == 5)},
		{TEXT("Pipe_TweakFluidFriction 0.2"), EPlace::Here,
			SHOWS(side.First<AQPPipeNetwork>()->Debug_GetFluidFriction() == 0.2f)},
		{TEXT("Pipe_TweakFluidDensity 0.6"), EPlace::Here, SHOWS(side.First<AQPPipeNetwork>()->Debug_GetFluidDensity() == 0.6f)},
		{TEXT("Pipe_TweakFluidViscosity 2"), EPlace::Here, SHOWS(side.First<AQPPipeNetwork>()->Debug_GetFluidViscosity() == 2)},
		{TEXT("Pipe_PrintTweakables"), SAYS("': Gravity: 5.00, Friction: 0.20, Density: 0.60, Viscosity: 2.00")},
		{TEXT("Pipe_TweakPressureLoss 0.5"), EPlace::Here, SHOWS(FFluidBox::PRESSURE_LOSS == 0.5f)},
		{TEXT("Pipe_PrintTweakables"), SAYS("Global: Pressure loss: 0.50")},
		{TEXT("Pipe_TweakPressureLoss 0.98"), EPlace::Here, SHOWS(FFluidBox::PRESSURE_LOSS == 0.98f)},
		{TEXT("Pipe_TweakOverfill 0.5 0.6"), EPlace::Here, SHOWS(FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT == 0.6f)},
		{TEXT("Pipe_TweakOverfill 0.4 0.75"), EPlace::Here, SHOWS(FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT == 0.75f)},
		{TEXT("Pipe_TweakMaximumFlow 3"), EPlace::Nowhere},
		{TEXT("Pipe_TweakMinimumMaxContent 6 true"), EPlace::Nowhere},
		{TEXT("Pipe_PrintMinSizes"), EPlace::Nowhere},

		// Trains and trucks
		{TEXT("Trains_FillAllFreightCars 0.5"), EPlace::Server,
			SHOWS(!side.First<AQPFreightWagon>()->GetFreightInventory()->IsEmpty())},
		{TEXT("Trains_EmptyAllFreightCars"), EPlace::Server,
			SHOWS(side.First<AQPFreightWagon>()->GetFreightInventory()->IsEmpty())},
		{TEXT("Trains_EnableSelfDriving false"), EPlace::Nowhere},
		{TEXT("Trains_DisableSelfDriving"), EPlace::Nowhere},
		{TEXT("Trains_EnableSelfDrivingForTestCase"), SAYS("Trains_EnableSelfDrivingForTestCase: Tag cannot be empty.")},
		{TEXT("Trains_RerailAll"), EPlace::Server, SHOWS(!side.First<AQPTrain>()->IsDerailed()),
			AFTER(server.First<AQPTrain>()->NetMulticast_OnDerail(0))},
		{TEXT("Trains_MarkTrackGraphsAsChanged"), SAYS("Debug: All track graphs marked as changed.")},
		{TEXT("Trains_MarkTrackGraphsForRebuild"), SAYS("Debug: All track graphs marked for full rebuild.")},
		{TEXT("PurgeAllTrainState"), EPlace::Everywhere, SHOWS(side.Count<AQPTrain>() == 0)},
		{TEXT("Trains_RerailAll"), EPlace::Nowhere, nullptr, AFTER(CollectGarbage())},
		{TEXT("Vehicle_DumpInfoAboutLookedAtVehicle"), SAYS("No vehicle within trace distance")},
		{TEXT("Vehicle_SpawnNew /Game/Vehicles/Build_Truck.Build_Truck_C 2"), EPlace::Everywhere,
			SHOWS(side.Count<AQPWheeledVehicle>() == 3)},
		{TEXT("Vehicle_SpawnNew /Game/Vehicles/Build_Drone.Build_Drone_C 1"), EPlace::Everywhere,
			SHOWS(side.Count<AQPDroneVehicle>() == 1)},
		{TEXT("Vehicle_SpawnNew /Game/Railways/BP_EngineCar.BP_EngineCar_C 1"), SAYS("BP_EngineCar_C needs a track")},
		{TEXT("Vehicle_BringIdleDrones"), EPlace::Server, SHOWS(!side.First<AQPDroneVehicle>()->IsDroneIdle())},
		{TEXT("Vehicle_FlipDrivenVehicle"), EPlace::Server, SHOWS(side.First<AQPWheeledVehicle>()->GetActorUpVector().Z < 0),
			AFTER(server.First<AQPWheeledVehicle>()->DriverEnter(server.Body()))},
		{TEXT("Vehicle_ResetDeadlocks"), EPlace::Nowhere, nullptr, AFTER(server.First<AQPWheeledVehicle>()->DriverLeave())},
		{TEXT("Vehicle_ResetTheChosenVehicle"), EPlace::Nowhere},

		// Cheats that only write to the log
		{TEXT("DumpActiveGPUParticles"), SAYS("ActiveParticles with GPU:emitters")},
		{TEXT("DumpActorRepresentations"), SAYS("Num Replicated Representations: ")},
		{TEXT("DumpAllAvailableRecipes"), SAYS("[Recipe_")},
		{TEXT("DumpComponentCounts"), SAYS("Buildable, Built, Components Min, Components Max, Total Components\n")},
		{TEXT("DumpGamePhases"), SAYS("= Game Phase Manager Dump =")},
		{TEXT("DumpHotbarShortcuts"), SAYS("Hotbar Dump for PlayerState '")},
		{TEXT("DumpItemPickups"), EPlace::Nowhere},
		{TEXT("DumpNonDormantActors"), SAYS("Build_")},
		{TEXT("DumpPlayerStates"), SAYS("] (Inactive: 0)")},
		{TEXT("DumpSchematics"), SAYS("= End Recipe Manager Dump =")},
		{TEXT("DumpSignificanceManagedObjects"), SAYS("Static entries")},
		{TEXT("DumpUnlockedRecipesAndSchematics"), SAYS("========================================== Schematics (")},
		{TEXT("Circuit_DumpCircuitsToLog"), SAYS("UQPCircuit::Debug_LogState, Circuit '")},
		{TEXT("Circuit_RebuildAll"), SAYS("marked for full rebuild.")},
		{TEXT("Circuit_Bug_InsertDupeComponentIntoCircuit 77777"), SAYS("Failed to add dupe.")},
		{TEXT("Circuit_Bug_InsertDupeComponentIntoAnotherCircuit 1 77777"), SAYS("Failed to add dupe.")},

		// Old saves
		{TEXT("PurgeAllBeaconsFromSave"), SAYS("0 beacons purged.")},
		{TEXT("PurgeDeathMarkersFromSave"), SAYS("1 markers purged.")},
		{TEXT("PurgeInactiveClientsFromSave true"), EPlace::Everywhere,
			SHOWS(side.CountItems(TEXT("Equipment"), TEXT("Desc_Parachute")) == 1), TEXT("1 inactive client characters purged.")},
		{TEXT("EnableCreativeMode"), EPlace::Everywhere, SHOWS(side.Game().IsCreativeModeEnabled())},
	};

	/** These cheats do not call the server, so they work only for the host. The belts form a line of three. */
	const FCheat HostCheats[] = {
		{TEXT("MergeAllConveyors"), EPlace::Here, SHOWS(side.Count<AQPBuildableConveyorBelt>() == 1)},
		{TEXT("SplitAllConveyors"), EPlace::Here, SHOWS(side.Count<AQPBuildableConveyorBelt>() == 2)},
		{TEXT("RandomizeBuildingsColorSlot 200"), EPlace::Here,
			SHOWS(side.Game().GetBuildingColorPrimary_Linear(17) != FLinearColor::Black),
			AFTER(server.Game().Server_SetBuildingColorDataForSlot(17, {FLinearColor::Black, FLinearColor::Black}))},
		{TEXT("Trains_EnableSelfDriving true"), EPlace::Nowhere},
		{TEXT("Trains_EnableSelfDriving false"), EPlace::Here, SHOWS(side.First<AQPTrain>()->IsSelfDrivingEnabled())},
		{TEXT("Trains_DisableSelfDriving"), EPlace::Here, SHOWS(!side.First<AQPTrain>()->IsSelfDrivingEnabled())},
		{TEXT("Trains_EnableSelfDrivingForTestCase ore"), EPlace::Here, SHOWS(side.First<AQPTrain>()->IsSelfDrivingEnabled()),
			AFTER(server.First<AQPTrain>()->SetTrainName(FText::FromString(TEXT("Iron Ore Express"))))},
		{TEXT("Trains_EnableSelfDrivingForTestCase coal"), EPlace::Nowhere},
		{TEXT("Trains_EnableSelfDrivingForTestCase ORE"), EPlace::Here, SHOWS(!side.First<AQPTrain>()->IsSelfDrivingEnabled())},

		// The player looks at a tank.
		{TEXT("Pipe_SetVerboseLoggingOnAimedFluidBox true"), EPlace::Here,
			SHOWS(side.First<AQPBuildablePipeReservoir>()->GetFluidBox()->DebugLogFlow)},
		{TEXT("Pipe_SetVerboseLoggingOnAimedFluidBox false"), EPlace::Here,
			SHOWS(!side.First<AQPBuildablePipeReservoir>()->GetFluidBox()->DebugLogFlow)},
		{TEXT("Pipe_AddSelectedNetworkToDisplayDebugList"), SAYS("' added to display debug list.")},
		{TEXT("Pipe_ClearDisplayDebugList"), EPlace::Here, SHOWS(!side.HasListedPipes())},
		{TEXT("Pipe_EnableProbingOnAimedIntegrant"), EPlace::Here, SHOWS(side.ShowsProbes())},
		{TEXT("Pipe_DisableProbingOnAimedIntegrant"), EPlace::Here, SHOWS(!side.ShowsProbes())},
		{TEXT("Pipe_TweakMaximumFlow 0.5"), EPlace::Here,
			SHOWS(side.First<AQPBuildablePipeReservoir>()->GetFluidBox()->FlowLimit == 0.5f)},
		{TEXT("Pipe_FillFirstInEachNetwork"), EPlace::Here, SHOWS(side.CountFluid() > 500)},
		{TEXT("Pipe_TweakMinimumMaxContent 1000 true"), SAYS("' updated from 500.00 to 1000.00 m3.")},
		{TEXT("Pipe_PrintMinSizes"),
			SAYS("', Content: 1000.00 m3, Overfill: 10.00 m3, Overfill (Non Pressurized): 2.50 m3, Flow: 0.50 m3/s, ")},

		// Screen
		{TEXT("ClearMessageCooldown"), EPlace::Here, SHOWS(side.Screen().GetMessageCooldown() == 0),
			AFTER(server.Screen().PlayAudioMessage(NewObject<UQPMessage>(), nullptr))},
		{TEXT("ShowSequenceList"), EPlace::Here, SHOWS(side.HasSequencer()),
			AFTER(server.Player->ProcessEvent(server.Player->FindFunction(TEXT("TogglePhotoMode")), nullptr))},
		{TEXT("ShowSequenceList"), EPlace::Nowhere},
		{TEXT("Photo_ToggleSequencer"), EPlace::Here, SHOWS(!side.HasSequencer())},

		{TEXT("Creature_SetStressEnabled false"), EPlace::Here,
			SHOWS(!side.Game().GetCreatureSubsystem()->IsCreatureStressEnabled())},
	};

	/** Cheats for a map with a sky. */
	const FCheat SkyCheats[] = {
		{TEXT("DumpItemPickups"), SAYS("x Desc_")},
		{TEXT("Foliage_RemoveByTarget 50000"), EPlace::Here, SHOWS(side.CountPlants() == 0)},
		{TEXT("LockWeather true"), EPlace::Here, SHOWS(side.First<AQPSkySphere>()->IsWeatherLocked())},
		{TEXT("ForceSetWeatherType /Game/World/Weather_Rain.Weather_Rain_C"), EPlace::Here,
			SHOWS(side.First<AQPSkySphere>()->GetCurrentWeatherState().EntryName == TEXT("Rain")),
			AFTER(server.First<AQPSkySphere>()->SetWeatherState(1))},
		{TEXT("ForceSetWeatherType None"), EPlace::Here,
			SHOWS(side.First<AQPSkySphere>()->GetCurrentWeatherState().EntryName == TEXT("Clear"))},
		{TEXT("LockWeather false"), EPlace::Here, SHOWS(!side.First<AQPSkySphere>()->IsWeatherLocked())},
	};

	class CheatingPlayers : public FJoinedPlayersTest
	{
	protected:
		explicit CheatingPlayers(const TCHAR* map = TEXT("Camp")) : FJoinedPlayersTest(map)
		{
			FCommandLine::Set(TEXT("-QPAllowCheats"));
		}
		~CheatingPlayers() override { FCommandLine::Set(*CommandLine); }

		AQPPlayerController* OnServer(const TCHAR* name) const
		{
			return Cast<AQPPlayerController>(FindOnServer(name)->GetOwner());
		}
		FNetMachine& JoinAdmin(const TCHAR* name)
		{
			FNetMachine& machine = Join(name);
			Bench.Server->GetAuthGameMode()->GameSession->AddAdmin(OnServer(name));
			EXPECT_TRUE(Bench.StepUntil([&] { return GetController(machine)->GetCheatManager() != nullptr; }));
			return machine;
		}
		void Type(const FNetMachine& machine, const FString& line) const
		{
			machine.Do([&] { GetController(machine)->ConsoleCommand(line); });
		}

		static void AddTrain(UWorld* world)
		{
			const FRailwayBench railway(world);
			railway.AddTrain(railway.LayOne({-20000, -20000, 0}, {-14000, -20000, 0}), 4000, 1);
		}
		/** Adds a body without a player but with a parachute, a crate, a marker of an old save, and a train. */
		void Furnish()
		{
			UWorld* const world = Bench.Server;
			const AActor* const left = world->SpawnActor<AActor>(
				OnServer(TEXT("Ann"))->GetPawn()->GetClass(), FVector(-3000, 3000, 200), FRotator::ZeroRotator);
			const FInventoryStack parachute(1, LoadSample<UQPItemDescriptor>(TEXT("Equipment/Desc_Parachute")));
			left->ForEachComponent<UQPInventoryComponentEquipment>(false,
				[&parachute](UQPInventoryComponentEquipment* place)
				{
					if (place->HasEnoughSpaceForStack(parachute))
					{
						place->AddStack(parachute);
					}
				});
			AQPCrate* crate;
			AQPItemPickup_Spawnable::SpawnInventoryCrate(world,
				{FInventoryStack(80, LoadSample<UQPItemDescriptor>(TEXT("Items/Desc_IronOre")))}, FVector(-2000, 0, 100), {},
				crate, EQPCrateType::CT_DismantleCrate);
			FActorSpawnParameters named;
			named.Name = TEXT("BP_DeathMarker_1");
			world->SpawnActor<AActor>(AActor::StaticClass(), FVector::ZeroVector, FRotator::ZeroRotator, named);
			AddTrain(world);
		}

		const FString CommandLine = FCommandLine::Get();
		// Restores the variables that cheats change for all worlds of the process.
		const TGuardValue<bool> Silence{GSuppressAllQPAudioMessages, false};
		const TGuardValue<bool> Stillness{GBuildableTickDisabled, false};
		const TGuardValue<bool> Haste{GCheatTurboProductionMode, false};
		const TGuardValue<float> PressureLoss{FFluidBox::PRESSURE_LOSS, FFluidBox::PRESSURE_LOSS};
		const TGuardValue<float> Overfill{FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT, FFluidBox::OVERFILL_USED_FOR_PRESSURE_PCT};
	};
}

namespace
{
	/** Enters each cheat on a machine of the bench and checks what it has changed. */
	template <int32 Count>
	void TypeAll(const FCheat (&cheats)[Count], FNetBench& bench, const FNetMachine& machine, const FSide& server)
	{
		const FSide here{machine, Cast<AQPPlayerController>(machine.GetController())};
		for (const FCheat& cheat : cheats)
		{
			if (cheat.Prepare)
			{
				cheat.Prepare(server);
				bench.Settle(8);
			}
			const auto isSo = [&](const FSide& side, EPlace place)
			{ return (cheat.Place != place && cheat.Place != EPlace::Everywhere) || cheat.IsSo(side); };
			const auto isSoWhereItShould = [&] { return isSo(server, EPlace::Server) && isSo(here, EPlace::Here); };
			EXPECT_FALSE(cheat.IsSo && isSoWhereItShould()) << "already before " << FString(cheat.Line);
			const FLogCapture log(FLogCapture::ELines::All);
			machine.Do([&] { here.Player->ConsoleCommand(cheat.Line); });
			if (cheat.IsSo)
			{
				EXPECT_TRUE(bench.StepUntil(isSoWhereItShould))
					<< FString(cheat.Line) << ": at the server " << isSo(server, EPlace::Server) << ", here "
					<< isSo(here, EPlace::Here);
			}
			else
			{
				bench.Settle(4);
			}
			EXPECT_TRUE(!cheat.Text || log.Contains(cheat.Text))
				<< FString(cheat.Line) << " does not say " << FString(cheat.Text);
			for (const FLogLine& line : log.GetLines())
			{
				EXPECT_FALSE(line.Text.Contains(TEXT("Refused Server_")) || line.Text.Contains(TEXT("is no value for")))
					<< FString(cheat.Line) << ": " << line.Text;
			}
		}
	}
}

TEST_F(CheatingPlayers, EachCheatHasItsEffect)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	Furnish();
	Bench.Step(32);
	TypeAll(Cheats, Bench, ann, {Bench.Server, OnServer(TEXT("Ann"))});

	TSet<FName> typed;
	for (const FCheat& cheat : Cheats)
	{
		const TCHAR* line = cheat.Line;
		typed.Add(FName(FParse::Token(line, false)));
	}
	const TMap<FString, FString> categories = GetController(ann)->GetCheatManager()->GetFunctionCategories();
	for (TFieldIterator<UFunction> cheat(UQPCheatManager::StaticClass(), EFieldIteratorFlags::ExcludeSuper); cheat; ++cheat)
	{
		EXPECT_TRUE(!cheat->HasAllFunctionFlags(FUNC_Exec | FUNC_CheatBoard) || categories.Contains(cheat->GetName()))
			<< "has no place on the cheat board: " << cheat->GetName();
		EXPECT_TRUE(
			!cheat->HasAnyFunctionFlags(FUNC_Exec) || typed.Contains(cheat->GetFName()) || cheat->GetFName() == TEXT("HitchNow"))
			<< "the table lacks " << cheat->GetName();
	}
}

namespace
{
	/** Returns extreme values for a parameter of this type. */
	TArray<FString> FindExtremes(const FProperty& parameter)
	{
		if (parameter.IsA<FBoolProperty>())
		{
			return {TEXT("true"), TEXT("false")};
		}
		if (parameter.IsA<FFloatProperty>())
		{
			return {TEXT("nan"), TEXT("inf"), TEXT("-inf"), TEXT("3e38"), TEXT("-3e38"), TEXT("0")};
		}
		if (parameter.IsA<FIntProperty>())
		{
			return {TEXT("2147483647"), TEXT("-2147483648"), TEXT("0")};
		}
		if (const FClassProperty* const type = CastField<FClassProperty>(&parameter))
		{
			TArray<FString> names = {TEXT("None")};
			for (const UClass* const found : FAlteredClient::FindTypes(type->MetaClass))
			{
				names.Add(found->GetPathName());
			}
			// Two names from the start of the list, one from the middle and one from the end
			return names.Num() > 16 ? TArray<FString>{names[0], names[1], names[names.Num() / 2], names.Last()} : names;
		}
		return {TEXT(""), TEXT("255"), TEXT("0")};
	}

	/** Limit in seconds. Players should wait no longer than one second, but a program with sanitizers is slower. */
	constexpr double SlowestFrames = 4;

	/** Returns all values that are not finite and would be saved. */
	FString FindDamage(UWorld* world)
	{
		FString damage;
		ForEachObjectWithOuter(world,
			[&damage](UObject* object)
			{
				for (const FFloatProperty* const value : TFieldIterator<FFloatProperty>(object->GetClass()))
				{
					if (value->HasAnyPropertyFlags(CPF_SaveGame) && !FMath::IsFinite(value->GetPropertyValue_InContainer(object)))
					{
						damage += object->GetName() + TEXT(".") + value->GetName() + TEXT(" ");
					}
				}
				IQPFluidIntegrantInterface* const pipe = Cast<IQPFluidIntegrantInterface>(object);
				const AActor* const actor = Cast<AActor>(object);
				if ((pipe && !FMath::IsFinite(pipe->GetFluidBox()->Content)) ||
					(actor && actor->GetActorLocation().ContainsNaN()))
				{
					damage += object->GetName() + TEXT(" ");
				}
			});
		return damage;
	}

	/** Enters each cheat with extreme values. Returns the duration of the slowest one with the frames after it, in seconds. */
	double TypeExtremes(const FNetMachine& machine, FNetBench& bench)
	{
		AQPPlayerController* const player = Cast<AQPPlayerController>(machine.GetController());
		double slowest = 0;
		TArray<UFunction*> cheats;
		for (TFieldIterator<UFunction> cheat(UQPCheatManager::StaticClass(), EFieldIteratorFlags::ExcludeSuper); cheat; ++cheat)
		{
			if (cheat->HasAnyFunctionFlags(FUNC_Exec) && cheat->GetFName() != TEXT("HitchNow"))
			{
				cheats.Add(*cheat);
			}
		}
		// Cheats that leave the player without a body come last.
		Algo::StableSortBy(cheats,
			[](const UFunction* cheat)
			{
				const FString name = cheat->GetName();
				return name == TEXT("Die") || name == TEXT("DestroyPawn") || name.Contains(TEXT("Possess"));
			});
		for (const UFunction* const cheat : cheats)
		{
			TArray<TArray<FString>> arguments;
			for (TFieldIterator<FProperty> parameter(cheat); parameter; ++parameter)
			{
				arguments.Add(FindExtremes(**parameter));
			}
			int32 numLines = 1;
			for (const TArray<FString>& choices : arguments)
			{
				numLines *= choices.Num();
			}
			for (int32 index = 0; index < numLines; ++index)
			{
				FString line = cheat->GetName();
				int32 rest = index;
				for (const TArray<FString>& choices : arguments)
				{
					line += TEXT(" ") + choices[rest % choices.Num()];
					rest /= choices.Num();
				}
				SCOPED_TRACE(TCHAR_TO_UTF8(*line));
				const double begin = GetThreadMilliseconds();
				machine.Do([&] { player->ConsoleCommand(line); });
				bench.Step(2);
				const double seconds = (GetThreadMilliseconds() - begin) / 1000;
				slowest = FMath::Max(slowest, seconds);
			}
		}
		return slowest;
	}
}

TEST_F(CheatingPlayers, CannotBreakACampWithExtremeParameters)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	Furnish();
	EXPECT_LT(TypeExtremes(ann, Bench), SlowestFrames);
	Bench.Step(64);
	EXPECT_TRUE(GetController(ann));
	EXPECT_EQ(FindDamage(Bench.Server), TEXT(""));
}

namespace
{
	class CheatingPlayersOnEmptyGround : public CheatingPlayers
	{
	protected:
		CheatingPlayersOnEmptyGround() : CheatingPlayers(TEXT("FlatGround")) {}
	};
}

TEST_F(CheatingPlayersOnEmptyGround, CannotBreakTheWorldWithExtremeParameters)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	EXPECT_LT(TypeExtremes(ann, Bench), SlowestFrames);
	Bench.Step(64);
	EXPECT_TRUE(GetController(ann));
	EXPECT_EQ(FindDamage(Bench.Server), TEXT(""));
}

TEST_F(CheatingPlayersOnEmptyGround, LetEverybodyFly)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	Type(ann, TEXT("PlayerAllFly true"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetBody(ben)->GetCharacterMovement()->IsFlying(); }));
	const FVector start = GetBody(ben)->GetActorLocation();
	ben.GetScreen().Press(EKeys::SpaceBar);
	Bench.Step(64);
	ben.GetScreen().Release(EKeys::SpaceBar);
	Bench.Settle(32);
	const FVector place = GetBody(ben)->GetActorLocation();
	EXPECT_GT(place.Z - start.Z, 300) << "the server believes it, although he may not cheat";
	EXPECT_LT(FVector::Dist(place, OnServer(TEXT("Ben"))->GetPawn()->GetActorLocation()), 10);
	Type(ann, TEXT("PlayerAllFly false"));
	EXPECT_TRUE(Bench.StepUntil([&] { return GetBody(ben)->GetActorLocation().Z < start.Z + 10; }));
}

TEST_F(CheatingPlayersOnEmptyGround, PurgeOnlyCharactersOfOfflinePlayers)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	Join(TEXT("Ben"));
	const TWeakObjectPtr<APawn> own = OnServer(TEXT("Ann"))->GetPawn();
	const TWeakObjectPtr<AActor> left =
		Bench.Server->SpawnActor<AActor>(own->GetClass(), FVector(-3000, 3000, 200), FRotator::ZeroRotator);
	OnServer(TEXT("Ann"))->Possess(OnServer(TEXT("Ben"))->GetPawn());
	Type(ann, TEXT("PurgeInactiveClientsFromSave false"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !left.IsValid(); }));
	EXPECT_TRUE(own.IsValid()) << "she is only out of it for a while";
}

TEST_F(CheatingPlayersOnEmptyGround, CanPossessOtherCharactersWhileDriving)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	AQPCharacterPlayer* const own = OnServer(TEXT("Ann"))->GetPawn<AQPCharacterPlayer>();
	AActor* const other = Bench.Server->SpawnActor<AActor>(own->GetClass(), FVector(-3000, 3000, 200), FRotator::ZeroRotator);
	AQPWheeledVehicle* const truck = Bench.Server->SpawnActor<AQPWheeledVehicle>(
		LoadSample<AQPWheeledVehicle>(TEXT("Vehicles/Build_Truck")), FVector(2000, 0, 50), FRotator::ZeroRotator);
	ASSERT_TRUE(truck->DriverEnter(own));
	Type(ann, TEXT("PossessCharacterAtIndex 1"));
	ASSERT_TRUE(Bench.StepUntil([&] { return OnServer(TEXT("Ann"))->GetPawn() == other; }));

	// The abandoned body leaves the truck and comes alone.
	Type(ann, TEXT("BringAllUnpossessedPawnsHere"));
	EXPECT_TRUE(Bench.StepUntil([&] { return !own->IsDrivingVehicle() && own->GetDistanceTo(other) < 1000; }));
	EXPECT_TRUE(truck->DriverEnter(own));
	Type(ann, TEXT("PossessCharacterAtIndex 0"));
	ASSERT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetPawn<AQPWheeledVehicle>() != nullptr; }));
	ann.Do([&] { GetController(ann)->GetPawn<AQPWheeledVehicle>()->Server_DriverLeave(); });
	EXPECT_TRUE(Bench.StepUntil([&] { return OnServer(TEXT("Ann"))->GetPawn() == own && !own->IsDrivingVehicle(); }));
}

TEST_F(CheatingPlayersOnEmptyGround, LoseTheirCheatsWithTheirAdminRights)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	AGameSession& session = *Bench.Server->GetAuthGameMode()->GameSession;
	const auto getBody = [this](const TCHAR* name) { return OnServer(name)->GetPawn<AQPCharacterPlayer>(); };
	AQPCharacterPlayer* const own = getBody(TEXT("Ann"));
	const TRooted<UQPHealthComponent> health(own->GetHealthComponent());
	AQPCharacterPlayer* const bens = getBody(TEXT("Ben"));
	const auto isGrounded = [](const AQPCharacterPlayer* body) { return !body->GetCharacterMovement()->bCheatFlying; };

	for (const TCHAR* const line : {TEXT("PlayerAllFly true"), TEXT("GodMode true"), TEXT("SetMaxHealth 5000")})
	{
		Type(ann, line);
	}
	ASSERT_TRUE(Bench.StepUntil([&] { return !isGrounded(GetBody(ben)) && health->GetMaxHealth() > 100; }));
	session.RemoveAdmin(OnServer(TEXT("Ann")));
	EXPECT_TRUE(isGrounded(own) && isGrounded(bens) && own->CanBeDamaged());
	EXPECT_EQ(health->GetMaxHealth(), 100);
	EXPECT_TRUE(Bench.StepUntil([&] { return isGrounded(GetBody(ann)) && isGrounded(GetBody(ben)); }));

	// The former owner gets the body back, whether the admin has lost the rights or left the game.
	for (const bool leaves : {false, true})
	{
		session.AddAdmin(OnServer(TEXT("Ann")));
		ASSERT_TRUE(Bench.StepUntil([&] { return GetController(ann)->GetCheatManager() != nullptr; }));
		health->SetMaxHealth(5000); // as after loading a save
		for (int32 index = 0; index < 2 && getBody(TEXT("Ann")) != bens; ++index)
		{
			Type(ann, FString::Printf(TEXT("PossessCharacterAtIndex %d"), index));
			Bench.Settle(16);
		}
		ASSERT_EQ(getBody(TEXT("Ann")), bens);
		EXPECT_FALSE(OnServer(TEXT("Ben"))->GetPawn());
		if (leaves)
		{
			OnServer(TEXT("Ann"))->Destroy();
			Bench.Step(16); // Ann's widgets remain on the screen without a controller.
		}
		else
		{
			session.RemoveAdmin(OnServer(TEXT("Ann")));
			EXPECT_TRUE(Bench.StepUntil([&] { return getBody(TEXT("Ann")) == own && GetBody(ann); }));
		}
		EXPECT_EQ(health->GetMaxHealth(), 100);
		EXPECT_TRUE(Bench.StepUntil([&] { return getBody(TEXT("Ben")) == bens && GetBody(ben); }));
		EXPECT_TRUE(Bench.StepUntil([&] { return !GetController(ben)->IsRespawning(); }));
	}
}

TEST_F(CheatingPlayersOnEmptyGround, MoveThePlanet)
{
	FCallRecorder calls;
	FContentClassBuilder planet(TEXT("/Test/Planet"), AQPPlanet::StaticClass());
	for (const TCHAR* const event : {TEXT("EnableMovement"), TEXT("SetPosition"), TEXT("SetMovementMultiplier")})
	{
		planet.AddFunction(event, calls.Record(), nullptr);
	}
	Bench.Server->SpawnActor<AActor>(planet.Load(), FVector::ZeroVector, FRotator::ZeroRotator);
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	for (const TCHAR* const line : {TEXT("SetPlanetMovementEnabled true"), TEXT("SetPlanetPosition 7"),
			 TEXT("SetPlanetPositionDeg 90"), TEXT("SetPlanetPositionDeg 450"), TEXT("SetPlanetSpeedMultiplier 3")})
	{
		Type(ann, line);
	}
	Bench.Settle(8);
	EXPECT_EQ(FString::Join(calls.Calls, TEXT(" ")),
		TEXT("EnableMovement(True) SetPosition(1.0) SetPosition(0.25) SetPosition(1.0) SetMovementMultiplier(3.0)"));
}

TEST_F(CheatingPlayersOnEmptyGround, NeedAdminRightsAndAServerThatAllowsCheats)
{
	FNetMachine& ann = JoinAdmin(TEXT("Ann"));
	FNetMachine& ben = Join(TEXT("Ben"));
	EXPECT_FALSE(OnServer(TEXT("Ben"))->GetCheatManager()) << "he is no admin";

	// Ben has a cheat manager without the right to cheat, as a former admin may have for a moment.
	OnServer(TEXT("Ben"))->AddCheats(true);
	ASSERT_TRUE(Bench.StepUntil([&] { return GetController(ben)->GetCheatManager() != nullptr; }));
	UQPCheatManager* const stale = GetController(ben)->GetCheatManager();
	int32 numCalls = 0;
	for (TFieldIterator<UFunction> call(UQPCheatManager::StaticClass(), EFieldIteratorFlags::ExcludeSuper); call; ++call)
	{
		if (call->HasAnyFunctionFlags(FUNC_NetServer))
		{
			FStructOnScope parameters(*call);
			stale->ProcessEvent(*call, parameters.GetStructMemory());
			++numCalls;
		}
	}
	EXPECT_GE(numCalls, 80);
	EXPECT_TRUE(Bench.StepUntil([&] { return OnServer(TEXT("Ben"))->GetServerCallLedger().NumRefused == numCalls; }));

	// A player who loses the rights can no longer cheat.
	Type(ann, TEXT("NoCost true"));
	const AQPGameState& game = *AQPGameState::Find(static_cast<UWorld*>(Bench.Server));
	ASSERT_TRUE(Bench.StepUntil([&] { return game.GetCheatNoCost(); }));
	Bench.Server->GetAuthGameMode()->GameSession->RemoveAdmin(OnServer(TEXT("Ann")));
	Type(ann, TEXT("NoCost false"));
	Bench.Settle(8);
	EXPECT_TRUE(game.GetCheatNoCost());
	EXPECT_FALSE(GetController(ann)->GetCheatManager());

	FCommandLine::Set(TEXT(""));
	Bench.Server->GetAuthGameMode()->GameSession->AddAdmin(OnServer(TEXT("Ann")));
	EXPECT_FALSE(OnServer(TEXT("Ann"))->GetCheatManager()) << "no other host lets anybody cheat";
}

namespace
{
	/** The host also plays. */
	class CheatingHosts : public CheatingPlayersOnEmptyGround
	{
	protected:
		explicit CheatingHosts(const TCHAR* map = TEXT("FlatGround"))
			: Home({.Map = map, .GameInstance = UQPGameInstance::StaticClass(), .IsDedicated = false})
		{
			EXPECT_TRUE(Home.StepUntil([&] { return GetPlayer() && GetPlayer()->GetPawn() && !GetPlayer()->IsRespawning(); }));
			EXPECT_TRUE(GetPlayer()->GetCheatManager());
		}

		AQPPlayerController* GetPlayer() const { return Cast<AQPPlayerController>(Home.Server.GetController()); }

		FNetBench Home;
	};

	class CheatingHostsInACamp : public CheatingHosts
	{
	protected:
		CheatingHostsInACamp() : CheatingHosts(TEXT("Camp")) {}
	};
}

TEST_F(CheatingHosts, EachCheatHasItsEffect)
{
	UWorld* const world = Home.Server;
	AddTrain(world);
	const auto build = [world](const TCHAR* path, const FVector& place) {
		return UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(LoadSample<AQPBuildable>(path), FTransform(place), world);
	};
	AQPBuildableConveyorBelt* last = nullptr;
	for (int32 index = 0; index < 3; ++index)
	{
		USampleStraightLine* const line = NewObject<USampleStraightLine>();
		line->mLocalStartTransform = FTransform::Identity;
		line->mLocalEndTransform = FTransform(FVector(800, 0, 0));
		auto* const belt = Cast<AQPBuildableConveyorBelt>(
			UQPTestBlueprintFunctionLibrary::SpawnBuildableFromClass(LoadSample<AQPBuildable>(TEXT("Conveyors/Build_SlowBelt")),
				FTransform(FVector(5000 + 800 * index, 5000, 100)), world, line));
		if (last)
		{
			last->GetConnection1()->SetConnection(belt->GetConnection0());
		}
		last = belt;
	}
	const AActor* const tank = build(TEXT("Pipes/Build_Tank"), {1000, 0, 0});
	GetPlayer()->GetPawn()->TeleportTo({700, 0, 100}, FRotator::ZeroRotator);
	GetPlayer()->SetControlRotation(
		(tank->GetActorLocation() + FVector(0, 0, 150) - GetPlayer()->GetPawn()->GetPawnViewLocation()).Rotation());
	Home.Step(32);
	TypeAll(HostCheats, Home, Home.Server, {Home.Server, GetPlayer()});
}

TEST_F(CheatingHostsInACamp, SavingRepairsCircuitsWithDuplicateComponents)
{
	const AQPCircuitSubsystem& circuits = *AQPCircuitSubsystem::Get(static_cast<UWorld*>(Home.Server));
	UQPCircuit* circuit = nullptr;
	for (int32 id = 0; id < 100 && !circuit; ++id)
	{
		circuit = circuits.FindCircuit(id);
	}
	ASSERT_TRUE(circuit);
	Home.Step(8);
	const int32 count = circuit->GetNumComponents();
	GetPlayer()->ConsoleCommand(FString::Printf(TEXT("Circuit_Bug_InsertDupeComponentIntoCircuit %d"), circuit->GetCircuitID()));
	EXPECT_EQ(circuit->GetNumComponents(), count + 1);
	Home.Step(8);
	IQPSaveInterface::Execute_PreSaveGame(circuit, 0, 0);
	EXPECT_EQ(circuit->GetNumComponents(), count);
	Home.Step(8);
}

TEST_F(CheatingHostsInACamp, SetTheWeatherAndCannotBreakTheWorld)
{
	TypeAll(SkyCheats, Home, Home.Server, {Home.Server, GetPlayer()});
	// Calls of the host are not checked by FServerCall, so the cheats have to check their values themselves.
	EXPECT_LT(TypeExtremes(Home.Server, Home), SlowestFrames);
	Home.Step(64);
	EXPECT_EQ(FindDamage(Home.Server), TEXT(""));
}
