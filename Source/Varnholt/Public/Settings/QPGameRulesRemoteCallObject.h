#pragma once

#include "Player/QPRemoteCallObject.h"
#include "QPGameRulesRemoteCallObject.generated.h"

/** Server calls with which players change the rules of the world. All players may change them. */
UCLASS()
class VARNHOLT_API UQPGameRulesRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Server, Reliable)
	void Server_SetArachnidCreaturesDisabled(bool disabled);
	UFUNCTION(Server, Reliable)
	void Server_SetGamePhase(int32 phase);
	UFUNCTION(Server, Reliable)
	void Server_SetNoPower(bool noPower);
	UFUNCTION(Server, Reliable)
	void Server_SetNoUnlockCost(bool noUnlockCost);
	UFUNCTION(Server, Reliable)
	void Server_UnlockAllMileStoneSchematics();
	UFUNCTION(Server, Reliable)
	void Server_UnlockAllResearchSchematics();
	UFUNCTION(Server, Reliable)
	void Server_UnlockAllResourceSinkSchematics();
	UFUNCTION(Server, Reliable)
	void Server_UnlockInstantAltRecipes(bool unlock);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPGameRulesRemoteCallObject = false;
};
