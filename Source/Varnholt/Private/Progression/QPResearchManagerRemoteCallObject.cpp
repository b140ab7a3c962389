#include "Progression/QPResearchManagerRemoteCallObject.h"

#include "Engine/World.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Progression/QPResearchManager.h"

UQPResearchManagerRemoteCallObject* UQPResearchManagerRemoteCallObject::Get(const APlayerController* playerController)
{
	const AQPPlayerController* const player = Cast<AQPPlayerController>(playerController);
	return player ? player->GetRemoteCallObjectOfClass<UQPResearchManagerRemoteCallObject>() : nullptr;
}

void UQPResearchManagerRemoteCallObject::Server_InitiateResearch_Implementation(
	APlayerController*, TSubclassOf<UQPSchematic> schematic, TSubclassOf<UQPResearchTree> initiatingResearchTree)
{
	if (AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld()))
	{
		manager->InitiateResearch(GetOwnerPlayerController(), schematic, initiatingResearchTree);
	}
}

void UQPResearchManagerRemoteCallObject::Server_ClaimResearchResults_Implementation(
	APlayerController*, TSubclassOf<UQPSchematic> schematic)
{
	if (AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld()))
	{
		manager->ClaimResearchResults(GetOwnerPlayerController(), schematic);
	}
}

void UQPResearchManagerRemoteCallObject::Server_ClaimHardDrive_Implementation(
	APlayerController*, int32 hardDriveID, const TArray<TSubclassOf<UQPSchematic>>&, TSubclassOf<UQPSchematic> chosenSchematic)
{
	if (AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld()))
	{
		manager->Internal_ClaimHardDrive(GetOwnerPlayerController(), hardDriveID, chosenSchematic);
	}
}

void UQPResearchManagerRemoteCallObject::Server_RerollHardDriveRewards_Implementation(APlayerController*, int32 hardDriveID)
{
	if (AQPResearchManager* const manager = AQPResearchManager::Get(GetWorld()))
	{
		manager->RerollHardDriveRewards(GetOwnerPlayerController(), hardDriveID);
	}
}

void UQPResearchManagerRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(
		UQPResearchManagerRemoteCallObject, mForceNetField_UQPResearchManagerRemoteCallObject, COND_InitialOnly);
}
