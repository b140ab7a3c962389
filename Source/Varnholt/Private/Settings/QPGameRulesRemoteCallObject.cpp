#include "Settings/QPGameRulesRemoteCallObject.h"

#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "Settings/QPGameRulesSubsystem.h"

void UQPGameRulesRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPGameRulesRemoteCallObject, mForceNetField_UQPGameRulesRemoteCallObject, COND_InitialOnly);
}

// Even dead: the options of who is refused would go on showing what was chosen.

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetArachnidCreaturesDisabled).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetArachnidCreaturesDisabled_Implementation(bool disabled)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetArachnidCreaturesDisabled(disabled);
	}
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetGamePhase).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetGamePhase_Implementation(int32 phase)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetGamePhase(phase);
	}
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetNoPower).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetNoPower_Implementation(bool noPower)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetNoPower(noPower);
	}
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetNoUnlockCost).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetNoUnlockCost_Implementation(bool noUnlockCost)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->SetNoUnlockCost(noUnlockCost);
	}
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockAllMileStoneSchematics).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockAllMileStoneSchematics_Implementation()
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockAllMileStoneSchematics();
	}
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockAllResearchSchematics).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockAllResearchSchematics_Implementation()
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockAllResearchSchematics();
	}
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockAllResourceSinkSchematics).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockAllResourceSinkSchematics_Implementation()
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockAllResourceSinkSchematics();
	}
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockInstantAltRecipes).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockInstantAltRecipes_Implementation(bool unlock)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(this))
	{
		rules->UnlockInstantAltRecipes(unlock);
	}
}
