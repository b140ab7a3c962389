#pragma once

#include "SampleThingRequests.h"
#include "Templates/SubclassOf.h"
#include "SampleProgressRequests.generated.h"

class AQPSchematicManager;
class UQPSchematic;

/** How players get on: what they ask at the buildings of progression. */
UCLASS()
class SAMPLESCRIPTS_API USampleProgressRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	// At an opened terminal: what is refused costs nothing, and nobody pays more than is missing.

	/** What all players pay for from now on. */
	UFUNCTION(Server, Reliable)
	void Server_ChooseMilestone(TSubclassOf<UQPSchematic> milestone);
	/** As far as the player has it, also in the central storage. A paid upgrade is there at once. */
	UFUNCTION(Server, Reliable)
	void Server_PaySchematic(TSubclassOf<UQPSchematic> schematic);
	/** With the milestone, once it is paid. */
	UFUNCTION(Server, Reliable)
	void Server_LaunchShip();

	// The exchange sink and its shop.

	/** The opened sink prints them, as far as they are earned and fit. */
	UFUNCTION(Server, Reliable)
	void Server_ClaimCoupons(int32 count);
	/** From the opened shop, with vouchers out of the pockets. */
	UFUNCTION(Server, Reliable)
	void Server_BuyInShop(const TArray<TSubclassOf<UQPSchematic>>& schematics);
	/** Seals what the opened tower has, and sends it, once all parts of the next phase are there. */
	UFUNCTION(Server, Reliable)
	void Server_SendDelivery();

private:
	/** Null when the player is not at a terminal. */
	AQPSchematicManager* GetManagerAtTerminal() const;
};
