// What the things of progression do: the pod, the desk, the shop and the tower.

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
#include "Progression/QPStartingPod.h"
#include "Progression/QPStorySubsystem.h"
#include "Progression/QPTutorialIntroManager.h"
#include "Progression/QPUnlock.h"
#include "SampleTreeNode.h"

static const FScriptBodyRegistration GetNodeSchematic(
	TEXT("Tree.GetSchematic"), MakeScriptBody([](const USampleTreeNode* node) { return node->Schematic; }));
static const FScriptBodyRegistration GiveParts(TEXT("Pod.GiveParts"), MakeScriptBody(
																		  [](AQPStartingPod* self, ALevelSequenceActor* sequence)
																		  {
																			  sequence->SetBindingByTag(TEXT("Pod"), {self});
																			  self->AllowSkippingOnboarding(true);
																		  }));
/** Where there is no place to land, nobody does. */
static const FScriptBodyRegistration SkipLanding(
	TEXT("Intro.SkipLanding"), MakeScriptBody(
								   [](AQPTutorialIntroManager* self)
								   {
									   for (const APlayerStart* const start : TActorRange<APlayerStart>(self->GetWorld()))
									   {
										   if (start->PlayerStartTag == TEXT("Landing"))
										   {
											   return;
										   }
									   }
									   if (self->HasAuthority())
									   {
										   self->IntroDone();
										   self->CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.PlanetFall);
										   self->CompleteOnboardingStepByTag(FQPGameplayTags::OnboardingStep.Landed);
										   self->OnDismantleDropPod();
									   }
								   }));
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
