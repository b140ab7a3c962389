#pragma once

#include "Engine/EngineTypes.h"
#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "SampleRequests.generated.h"

class AActor;
class UQPInventoryComponent;
class UQPRecipe;
class UQPWorkBench;

/**
 * What the windows of the sample game ask of the server: each player has an object of it.
 *
 * A player has one thing open at a time. The server takes nobody's word: it moves only what the player carries, and what lies in the
 * thing that this player has open and can still reach. Whatever else is asked for does nothing.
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
	/** The player has finished a craft there. */
	UFUNCTION(Server, Reliable)
	void Server_PayCraft(UQPWorkBench* bench, TSubclassOf<UQPRecipe> recipe);

private:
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
