#pragma once

#include "SampleThingRequests.h"
#include "Templates/SubclassOf.h"
#include "SampleProgressRequests.generated.h"

class AQPSchematicManager;
class UQPItemDescriptor;
class UQPSchematic;

/** Requests for the buildings of progression: terminal, exchange sink, shop and delivery tower. */
UCLASS()
class SAMPLESCRIPTS_API USampleProgressRequests : public USampleThingRequests
{
	GENERATED_BODY()
public:
	// Requests at the opened terminal. A refused request costs nothing, and players never pay more than what is missing.

	/** Chooses the milestone that all players pay for. */
	UFUNCTION(Server, Reliable)
	void Server_ChooseMilestone(TSubclassOf<UQPSchematic> milestone);
	/** Pays as much as the player has, including the central storage. A fully paid upgrade is unlocked immediately. */
	UFUNCTION(Server, Reliable)
	void Server_PaySchematic(TSubclassOf<UQPSchematic> schematic);
	/** Sends the ship once the milestone is paid, which unlocks the milestone. */
	UFUNCTION(Server, Reliable)
	void Server_LaunchShip();

	// Exchange sink, shop and delivery tower

	/** Makes the opened sink print vouchers, up to the number that is earned and fits into its output. */
	UFUNCTION(Server, Reliable)
	void Server_ClaimCoupons(int32 count);
	/** Buys at the opened shop with the vouchers in the player's pockets. */
	UFUNCTION(Server, Reliable)
	void Server_BuyInShop(const TArray<TSubclassOf<UQPSchematic>>& schematics);
	/** Pays for the next phase at the opened tower with the player's items of this kind. Takes at most `most`, and only what is needed. */
	UFUNCTION(Server, Reliable)
	void Server_Deliver(TSubclassOf<UQPItemDescriptor> item, int32 most);
	/** Sends the content of the opened tower if all parts for the next phase are there. */
	UFUNCTION(Server, Reliable)
	void Server_SendDelivery();

private:
	/** Returns null if the player has no terminal open. */
	AQPSchematicManager* GetManagerAtTerminal() const;
};
