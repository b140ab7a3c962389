#pragma once

#include "Engine/EngineTypes.h"
#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "SampleRequests.generated.h"

class AActor;
class AQPBuildableCircuitSwitch;
class AQPBuildableFactory;
class AQPBuildableManufacturer;
class AQPBuildablePipelinePump;
class AQPBuildablePriorityPowerSwitch;
class AQPBuildableSplitterSmart;
class AQPSchematicManager;
class UQPInventoryComponent;
class UQPRecipe;
class UQPSchematic;
class UQPWorkBench;
struct FSplitterSortRule;

/**
 * What the windows of the sample game ask of the server: each player has an object of it.
 *
 * A player has one thing open at a time. The server takes nobody's word: it moves only what the player carries, and what lies in the
 * thing that this player has open and can still reach; and only that thing can be set. Whatever else is asked for does nothing.
 */
UCLASS()
class SAMPLESCRIPTS_API USampleRequests : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	/** Null until it has arrived, and for players at other machines. */
	static USampleRequests* Get(const AQPCharacterPlayer* player);
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** What the player has open, as the server knows it. */
	AActor* GetOpened() const { return mOpened; }

	/** The player sees what is in it from now on. At a workbench, the place is taken. */
	UFUNCTION(Server, Reliable)
	void Server_Open(AActor* thing);
	UFUNCTION(Server, Reliable)
	void Server_Close();

	UFUNCTION(Server, Reliable)
	void Server_MoveStack(UQPInventoryComponent* source, int32 sourceSlot, UQPInventoryComponent* target, int32 targetSlot);
	/** That many go to an empty slot. */
	UFUNCTION(Server, Reliable)
	void Server_SplitStack(UQPInventoryComponent* inventory, int32 slot, int32 numToMove);
	UFUNCTION(Server, Reliable)
	void Server_Sort(UQPInventoryComponent* inventory);
	UFUNCTION(Server, Reliable)
	void Server_TakeAll(UQPInventoryComponent* source, UQPInventoryComponent* target);
	/** The opened drill goes back into its case, with what it has mined, if there is room for all of it. */
	UFUNCTION(Server, Reliable)
	void Server_PickUpDrill();
	/** The player has finished a craft there. */
	UFUNCTION(Server, Reliable)
	void Server_PayCraft(UQPWorkBench* bench, TSubclassOf<UQPRecipe> recipe);

	// What is set at machines and switches.

	/** Among those that are available for the machine, or none. The player gets what is in it. */
	UFUNCTION(Server, Reliable)
	void Server_SetRecipe(AQPBuildableManufacturer* machine, TSubclassOf<UQPRecipe> recipe);
	/** As far as its chips allow. 1 is the speed, and the yield, of a machine without any. */
	UFUNCTION(Server, Reliable)
	void Server_SetClock(AQPBuildableFactory* machine, float clock);
	UFUNCTION(Server, Reliable)
	void Server_SetBoost(AQPBuildableFactory* machine, float boost);
	UFUNCTION(Server, Reliable)
	void Server_SetPaused(AQPBuildableFactory* machine, bool isPaused);
	UFUNCTION(Server, Reliable)
	void Server_SetSwitchOn(AQPBuildableCircuitSwitch* powerSwitch, bool isOn);
	/** 0, for what is never turned off, to 8. */
	UFUNCTION(Server, Reliable)
	void Server_SetPriority(AQPBuildablePriorityPowerSwitch* powerSwitch, int32 priority);
	/** Which items go to which belt. */
	UFUNCTION(Server, Reliable)
	void Server_SetSortRules(AQPBuildableSplitterSmart* sorter, const TArray<FSplitterSortRule>& rules);
	/** At a pump or valve, in cubic metres a second. Below 0 it lets through what it can. */
	UFUNCTION(Server, Reliable)
	void Server_SetFlowLimit(AQPBuildablePipelinePump* pump, float limit);
	/** Throws away the fluid in the opened tank or pump, or in all that hangs together with it. */
	UFUNCTION(Server, Reliable)
	void Server_Flush(bool isWholeNetwork);
	/** Of the grids that the opened building hangs on. */
	UFUNCTION(Server, Reliable)
	void Server_ResetFuse();

	// Progression (SampleRequestsProgress.cpp). At an opened terminal: what is refused costs nothing, and nobody pays more than is missing.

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
	/** And can still reach it. */
	bool HasOpen(const AActor* thing) const;
	/** Null when the player is not at a terminal. */
	AQPSchematicManager* GetManagerAtTerminal() const;
	void Close();
	/** Whoever leaves has nothing open any more. */
	UFUNCTION()
	void OnPlayerLeft(AActor* controller, EEndPlayReason::Type reason);
	bool IsAtHand(const UQPInventoryComponent* inventory) const;

	UPROPERTY(Replicated)
	TObjectPtr<AActor> mOpened;
	/** The body that opened it. */
	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mOpenedBy;
};
