// Cheats for unlocks and for the progress of the game

#include "Character/QPCharacterPlayer.h"
#include "Cheats/QPCheatManager.h"
#include "Engine/World.h"
#include "Framework/QPGameState.h"
#include "Player/QPEmote.h"
#include "Progression/QPGamePhaseManager.h"
#include "Progression/QPMessage.h"
#include "Progression/QPResearchManager.h"
#include "Progression/QPResourceSinkSubsystem.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlockSubsystem.h"
#include "Recipes/QPRecipe.h"
#include "Recipes/QPRecipeManager.h"

// Schematics

namespace
{
	/** Unlocks those of the given schematics that are still locked. */
	void GiveSchematics(AQPSchematicManager& manager, const TArray<TSubclassOf<UQPSchematic>>& schematics)
	{
		for (const TSubclassOf<UQPSchematic>& schematic : schematics)
		{
			if (!manager.IsSchematicPurchased(schematic))
			{
				manager.GiveAccessToSchematic(schematic, nullptr, true, false);
			}
		}
	}

	void GiveSchematicsOfType(const UWorld* world, ESchematicType type)
	{
		if (AQPSchematicManager* const manager = AQPSchematicManager::Get(world))
		{
			TArray<TSubclassOf<UQPSchematic>> schematics;
			manager->GetAllSchematicsOfType(type, schematics);
			GiveSchematics(*manager, schematics);
		}
	}
}

void UQPCheatManager::Server_GiveAllSchematics_Implementation()
{
	// This cheat has no effect. All schematics are unlocked with the game rules instead (AQPGameRulesSubsystem).
}

void UQPCheatManager::Server_GiveAllSchematicsAndPhases_Implementation()
{
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->UnlockAllGamePhases();
	}
}

void UQPCheatManager::Server_GiveActiveMilestoneSchematic_Implementation()
{
	AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld());
	if (manager && manager->GetActiveSchematic())
	{
		manager->GiveAccessToSchematic(manager->GetActiveSchematic(), nullptr, true, false);
	}
}

void UQPCheatManager::Server_GiveAvailableSchematics_Implementation()
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	if (AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld()))
	{
		TArray<TSubclassOf<UQPSchematic>> schematics;
		manager->GetAvailableSchematicsOfTypes({ESchematicType::EST_Milestone, ESchematicType::EST_Tutorial}, schematics);
		GiveSchematics(*manager, schematics);
	}
}

void UQPCheatManager::Server_GiveCheatSchematics_Implementation()
{
	GiveSchematicsOfType(GetWorld(), ESchematicType::EST_Cheat);
}

void UQPCheatManager::Server_GivePrototypeSchematics_Implementation()
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	GiveSchematicsOfType(GetWorld(), ESchematicType::EST_Prototype);
}

void UQPCheatManager::Server_GiveStorySchematics_Implementation()
{
	GiveSchematicsOfType(GetWorld(), ESchematicType::EST_Story);
}

void UQPCheatManager::Server_GiveSchematicsOfTier_Implementation(int32 tier)
{
	const TGuardValue<bool> silence(GSuppressAllQPAudioMessages, true);
	if (AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld()))
	{
		TArray<TSubclassOf<UQPSchematic>> schematics;
		manager->GetAllSchematicsOfType(ESchematicType::EST_Milestone, schematics);
		schematics.RemoveAll(
			[tier](const TSubclassOf<UQPSchematic>& schematic) { return UQPSchematic::GetTechTier(schematic) != tier; });
		GiveSchematics(*manager, schematics);
	}
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->SetGamePhaseForTier(tier);
	}
}

void UQPCheatManager::Server_ResetSchematics_Implementation()
{
	if (AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld()))
	{
		manager->ResetSchematicsOfType(ESchematicType::EST_Milestone);
	}
}

void UQPCheatManager::Server_UnlockSpecificSchematic_Implementation(TSubclassOf<UQPSchematic> Schematic)
{
	AQPSchematicManager* const manager = AQPSchematicManager::Get(GetWorld());
	if (manager && Schematic)
	{
		manager->GiveAccessToSchematic(Schematic, GetBody(), true, true);
	}
}

// Research and game phases

void UQPCheatManager::Server_CompleteResearch_Implementation()
{
	AQPResearchManager* const research = AQPResearchManager::Get(GetWorld());
	const TSubclassOf<UQPSchematic> schematic = research ? research->GetResearchBeingConducted() : nullptr;
	if (schematic)
	{
		research->OnResearchTimerComplete(schematic);
	}
}

void UQPCheatManager::Server_GiveAllResearchTrees_Implementation()
{
	if (AQPResearchManager* const research = AQPResearchManager::Get(GetWorld()))
	{
		research->UnlockAllResearchTrees();
	}
}

void UQPCheatManager::Server_SetGamePhase_Implementation(UQPGamePhase* gamePhase)
{
	AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	if (phases && gamePhase)
	{
		phases->UpdateCurrentGamePhase(gamePhase);
	}
}

void UQPCheatManager::Server_SetNextGamePhase_Implementation()
{
	AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld());
	if (phases && phases->GetTargetGamePhase())
	{
		phases->UpdateCurrentGamePhase(phases->GetTargetGamePhase());
	}
}

void UQPCheatManager::Server_ResetGamePhases_Implementation()
{
	if (AQPGamePhaseManager* const phases = AQPGamePhaseManager::Get(GetWorld()))
	{
		phases->ResetGamePhase();
	}
}

// Recipes, emotes, inventory slots and other rewards

void UQPCheatManager::Server_ResetRecipes_Implementation()
{
	if (AQPRecipeManager* const recipes = AQPRecipeManager::Get(GetWorld()))
	{
		recipes->ResetAllRecipes();
	}
}

void UQPCheatManager::Server_UnlockSpecificRecipe_Implementation(TSubclassOf<UQPRecipe> recipe)
{
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	if (unlocks && recipe)
	{
		unlocks->UnlockRecipe(recipe);
	}
}

void UQPCheatManager::Server_UnlockSpecificEmote_Implementation(TSubclassOf<UQPEmote> emote)
{
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->UnlockEmote(emote);
	}
}

void UQPCheatManager::Server_UnlockSpecificTape_Implementation(TSubclassOf<UQPTapeData> tapeData)
{
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->UnlockTape(tapeData);
	}
}

void UQPCheatManager::Server_UnlockScannableResource_Implementation(TSubclassOf<UQPResourceDescriptor> resourceDescriptor)
{
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld());
	if (unlocks && resourceDescriptor)
	{
		unlocks->UnlockScannableResource({resourceDescriptor, EResourceNodeType::Node});
	}
}

void UQPCheatManager::Server_UnlockArmSlots_Implementation(int32 numSlots)
{
	constexpr int32 Most = 100;
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->UnlockArmEquipmentSlots(FMath::Clamp(numSlots, -Most, Most - unlocks->GetNumTotalArmEquipmentSlots()));
	}
}

void UQPCheatManager::Server_UnlockInventorySlots_Implementation(int32 numSlots)
{
	constexpr int32 Most = 1000;
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->UnlockInventorySlots(FMath::Clamp(numSlots, -Most, Most - unlocks->GetNumTotalInventorySlots()));
	}
}

void UQPCheatManager::Server_GiveResourceSinkCoupons_Implementation(int32 numCoupons)
{
	if (AQPResourceSinkSubsystem* const sink = AQPResourceSinkSubsystem::Get(GetWorld()))
	{
		sink->AddResourceSinkCoupons(numCoupons, false, ECouponSource::CS_None);
	}
}

void UQPCheatManager::Server_SetSAMIntensity_Implementation(int32 newSAMIntensity)
{
	if (AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(GetWorld()))
	{
		unlocks->UnlockSAMIntensity(newSAMIntensity, true);
	}
}

// Onboarding

void UQPCheatManager::Server_SetTradingPostLevel_Implementation(int32 inLevel)
{
	if (AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this))
	{
		intro->SetTradingPostLevel(inLevel);
	}
}

void UQPCheatManager::Server_GoToNextOnboardingStep_Implementation()
{
	AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this);
	if (intro && intro->GetCurrentOnboardingStep())
	{
		intro->CompleteOnboardingStep(intro->GetCurrentOnboardingStep());
	}
}

void UQPCheatManager::Server_SkipOnboarding_Implementation()
{
	if (AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this))
	{
		intro->SkipOnboarding();
	}
}

void UQPCheatManager::Server_ResetHubTutorial_Implementation()
{
	if (AQPTutorialIntroManager* const intro = AQPTutorialIntroManager::Get(this))
	{
		intro->ResetHubTutorial();
	}
}

void UQPCheatManager::EnableCreativeMode()
{
	if (AQPGameState* const gameState = AQPGameState::Find(GetWorld()))
	{
		gameState->SetCreativeModeEnabled();
	}
}
