#include "Settings/QPGameRulesRemoteCallObject.h"

#include "Engine/World.h"
#include "Net/Replication.h"
#include "Player/QPPlayerController.h"
#include "Settings/QPGameRulesSubsystem.h"

UQPGameRulesRemoteCallObject* UQPGameRulesRemoteCallObject::Get(const UWorld* world)
{
	const AQPPlayerController* const controller = world ? Cast<AQPPlayerController>(world->GetFirstPlayerController()) : nullptr;
	return controller ? controller->GetRemoteCallObjectOfClass<UQPGameRulesRemoteCallObject>() : nullptr;
}

void UQPGameRulesRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME(UQPGameRulesRemoteCallObject, mForceNetField_UQPGameRulesRemoteCallObject);
}

void UQPGameRulesRemoteCallObject::Server_SetArachnidCreaturesDisabled_Implementation(bool disabled)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetArachnidCreaturesDisabled(disabled);
	}
}

void UQPGameRulesRemoteCallObject::Server_SetGamePhase_Implementation(int32 phase)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetGamePhase(phase);
	}
}

void UQPGameRulesRemoteCallObject::Server_SetNoPower_Implementation(bool noPower)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetNoPower(noPower);
	}
}

void UQPGameRulesRemoteCallObject::Server_SetNoUnlockCost_Implementation(bool noUnlockCost)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetNoUnlockCost(noUnlockCost);
	}
}

void UQPGameRulesRemoteCallObject::Server_UnlockAllMileStoneSchematics_Implementation()
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockAllMileStoneSchematics();
	}
}

void UQPGameRulesRemoteCallObject::Server_UnlockAllResearchSchematics_Implementation()
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockAllResearchSchematics();
	}
}

void UQPGameRulesRemoteCallObject::Server_UnlockAllResourceSinkSchematics_Implementation()
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockAllResourceSinkSchematics();
	}
}

void UQPGameRulesRemoteCallObject::Server_UnlockInstantAltRecipes_Implementation(bool unlock)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockInstantAltRecipes(unlock);
	}
}
