#pragma once

#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "QPResearchManagerRemoteCallObject.generated.h"

class APlayerController;
class UQPResearchTree;
class UQPSchematic;

/**
 * Sends a player's requests to the research manager on the server. The calling player always pays, whichever player controller is passed.
 */
UCLASS()
class VARNHOLT_API UQPResearchManagerRemoteCallObject : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	/** Null until the object has been replicated. */
	static UQPResearchManagerRemoteCallObject* Get(const APlayerController* playerController);
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	UFUNCTION(Server, Reliable)
	void Server_InitiateResearch(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic,
		TSubclassOf<UQPResearchTree> initiatingResearchTree);
	UFUNCTION(Server, Reliable)
	void Server_ClaimResearchResults(APlayerController* playerController, TSubclassOf<UQPSchematic> schematic);
	UFUNCTION(Server, Reliable)
	void Server_ClaimHardDrive(APlayerController* playerController, int32 hardDriveID,
		const TArray<TSubclassOf<UQPSchematic>>& schematics, TSubclassOf<UQPSchematic> chosenSchematic);
	UFUNCTION(Server, Reliable)
	void Server_RerollHardDriveRewards(APlayerController* playerController, int32 hardDriveID);

private:
	UPROPERTY(Replicated)
	bool mForceNetField_UQPResearchManagerRemoteCallObject = false;
};
