// What the things of progression do: the pod, the desk, the shop and the tower.

#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "LevelSequenceActor.h"
#include "Progression/QPBuildableMAM.h"
#include "Progression/QPBuildableSpaceElevator.h"
#include "Progression/QPResearchMachine.h"
#include "Progression/QPStartingPod.h"
#include "Progression/QPStorySubsystem.h"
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
