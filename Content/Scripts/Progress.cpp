// Landing pod, research desk, voucher shop and delivery tower.

#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Engine/World.h"
#include "EngineUtils.h"
#include "Framework/QPGameplayTags.h"
#include "GameFramework/PlayerStart.h"
#include "LevelSequenceActor.h"
#include "Progression/QPBuildableMAM.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPResearchMachine.h"
#include "Progression/QPSchematicManager.h"
#include "Progression/QPStartingPod.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlocks.h"
#include "Resources/QPResourceNodeBase.h"
#include "SampleTreeNode.h"

static const FScriptBodyRegistration GetNodeSchematic(
	TEXT("Tree.GetSchematic"), MakeScriptBody([](const USampleTreeNode* node) { return node->Schematic; }));
static const FScriptBodyRegistration GiveParts(TEXT("Pod.GiveParts"), MakeScriptBody(
																		  [](AQPStartingPod* self, ALevelSequenceActor* sequence)
																		  {
																			  sequence->SetBindingByTag(TEXT("Pod"), {self});
																			  self->AllowSkippingOnboarding(true);
																		  }));
/** Returns true if the map has a landing place. Maps without one are for testing, and everything is unlocked there. */
static bool HasPlaceToLand(const UWorld* world)
{
	for (const APlayerStart* const start : TActorRange<APlayerStart>(world))
	{
		if (start->PlayerStartTag == TEXT("Landing"))
		{
			return true;
		}
	}
	return false;
}

static void SkipLanding(AQPTutorialIntroManager* intro)
{
	const FQPGameplayTags::FOnboardingStepTags& steps = FQPGameplayTags::OnboardingStep;
	if (intro->HasAuthority() && !HasPlaceToLand(intro->GetWorld()) &&
		intro->GetCurrentOnboardingStep() == AQPTutorialIntroManager::GetOnboardingStepFromTag(steps.PlanetFall))
	{
		intro->IntroDone();
		intro->OnDismantleDropPod();
		// Without ore on the map, players begin with the next step.
		const bool hasOre = bool(TActorIterator<AQPResourceNodeBase>(intro->GetWorld()));
		intro->SetCurrentOnboardingStep(hasOre ? steps.PickupIronOre : steps.BuildHub);
	}
}
static const FScriptBodyRegistration SkipLandingBody(TEXT("Intro.SkipLanding"), MakeScriptBody(&SkipLanding));

/** Returns true for unlocks that only enlarge inventories or improve the shared storage. Test maps skip these unlocks. */
static bool OnlyBringsRoom(const UQPUnlock& unlock)
{
	return unlock.IsA<UQPUnlockInventorySlot>() || unlock.IsA<UQPUnlockCentralStorageItemLimit>() ||
		   unlock.IsA<UQPUnlockCentralStorageUploadSlots>() || unlock.IsA<UQPUnlockCentralStorageUploadSpeed>();
}

/** Unlocks all milestones on test maps. Has to run before AQPUnlockSubsystem::RestoreLoadedAmounts, which only adds missing slots. */
static void ShowEverything(AQPSchematicManager* schematics)
{
	AQPUnlockSubsystem* const unlocks = AQPUnlockSubsystem::Get(schematics->GetWorld());
	if (!schematics->HasAuthority() || !unlocks || HasPlaceToLand(schematics->GetWorld()))
	{
		return;
	}
	TArray<TSubclassOf<UQPSchematic>> all;
	schematics->GetAllSchematicsOfType(ESchematicType::EST_Tutorial, all);
	schematics->GetAllSchematicsOfType(ESchematicType::EST_Milestone, all);
	for (const TSubclassOf<UQPSchematic>& schematic : all)
	{
		for (UQPUnlock* const unlock :
			schematics->IsSchematicPurchased(schematic) ? TArray<UQPUnlock*>() : UQPSchematic::GetUnlocks(schematic))
		{
			if (unlock && !OnlyBringsRoom(*unlock))
			{
				unlock->Apply(unlocks);
			}
		}
	}
}
static const FScriptBodyRegistration ShowEverythingBody(TEXT("Progress.ShowEverything"), MakeScriptBody(&ShowEverything));

static const FScriptBodyRegistration TellOfTower(TEXT("Tower.Built"),
	MakeScriptBody([](AQPBuildableSpaceElevator* self) { AQPStorySubsystem::Get(self)->OnSpaceElevatorFullyBuilt(); }));
static const FScriptBodyRegistration ShowResearch(
	TEXT("Research.ShowItem"), MakeScriptBody(
								   [](AQPBuildableMAM* self)
								   {
									   UQPResearchMachine* const machine = self->FindComponentByClass<UQPResearchMachine>();
									   self->ForEachComponent<UStaticMeshComponent>(false,
										   [machine](UStaticMeshComponent* mesh)
										   {
											   if (mesh->GetFName() == TEXT("Item"))
											   {
												   machine->SetResearchMeshComponent(mesh);
											   }
										   });
								   }));
static const FScriptBodyRegistration SellAgain(TEXT("Shop.SellAgain"), MakeScriptBody([](const UQPUnlock*) { return true; }));
