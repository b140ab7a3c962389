#include "Settings/QPGameRulesRemoteCallObject.h"

#include "Net/Replication.h"
#include "Player/QPServerCall.h"
#include "Settings/QPGameRulesSubsystem.h"

void UQPGameRulesRemoteCallObject::GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const
{
	Super::GetLifetimeReplicatedProps(OutLifetimeProps);
	DOREPLIFETIME_CONDITION(UQPGameRulesRemoteCallObject, mForceNetField_UQPGameRulesRemoteCallObject, COND_InitialOnly);
}

template <typename... ValueTypes>
static void Change(const UObject* worldContext, void (AQPGameRulesSubsystem::*change)(ValueTypes...), ValueTypes... values)
{
	if (AQPGameRulesSubsystem* const rules = AQPGameRulesSubsystem::Get(worldContext))
	{
		(rules->*change)(values...);
	}
}

// EvenDead, because dead players can use the options menu, too.

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetArachnidCreaturesDisabled).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetArachnidCreaturesDisabled_Implementation(bool disabled)
{
	Change(this, &AQPGameRulesSubsystem::SetArachnidCreaturesDisabled, disabled);
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetGamePhase).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetGamePhase_Implementation(int32 phase)
{
	Change(this, &AQPGameRulesSubsystem::SetGamePhase, phase);
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetNoPower).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetNoPower_Implementation(bool noPower)
{
	Change(this, &AQPGameRulesSubsystem::SetNoPower, noPower);
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_SetNoUnlockCost).EvenDead();
void UQPGameRulesRemoteCallObject::Server_SetNoUnlockCost_Implementation(bool noUnlockCost)
{
	Change(this, &AQPGameRulesSubsystem::SetNoUnlockCost, noUnlockCost);
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockAllMileStoneSchematics).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockAllMileStoneSchematics_Implementation()
{
	Change(this, &AQPGameRulesSubsystem::UnlockAllMileStoneSchematics);
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockAllResearchSchematics).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockAllResearchSchematics_Implementation()
{
	Change(this, &AQPGameRulesSubsystem::UnlockAllResearchSchematics);
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockAllResourceSinkSchematics).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockAllResourceSinkSchematics_Implementation()
{
	Change(this, &AQPGameRulesSubsystem::UnlockAllResourceSinkSchematics);
}

QP_SERVER_CALL(UQPGameRulesRemoteCallObject, Server_UnlockInstantAltRecipes).EvenDead().PerSecond(2);
void UQPGameRulesRemoteCallObject::Server_UnlockInstantAltRecipes_Implementation(bool unlock)
{
	Change(this, &AQPGameRulesSubsystem::UnlockInstantAltRecipes, unlock);
}
