#pragma once

#include "Engine/EngineTypes.h"
#include "Player/QPRemoteCallObject.h"
#include "Templates/SubclassOf.h"
#include "SampleRequests.generated.h"

class AActor;
class AQPPortableMiner;
class UQPInventoryComponent;
class UQPInventoryComponentEquipment;
class UQPItemDescriptor;
class UQPRecipe;
class UQPWorkBench;
struct FInventoryStack;

/**
 * Requests that all windows of the sample game send to the server: opening an object and moving items. Each player has one object of this
 * class. Requests for one kind of object are in classes of their own (SampleThingRequests.h).
 *
 * A player can have one object open at a time. The server does not trust clients: it only moves items of the player, and of the object that
 * the player has open and in reach. All other requests are ignored.
 */
UCLASS()
class SAMPLESCRIPTS_API USampleRequests : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	/** Returns the object that sends this player's requests of class T. Null until it is replicated, and for players on other computers. */
	template <typename T = USampleRequests>
	static T* Get(const AQPCharacterPlayer* player)
	{
		return static_cast<T*>(Find(player, T::StaticClass()));
	}
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** Returns the object that the player has open. Replicated from the server. */
	AActor* GetOpened() const { return mOpened; }
	/** Returns true if the player has the object open and in reach. */
	bool HasOpen(const AActor* thing) const;

	/**
	 * Returns another player who uses this workbench. Null if nobody else uses it, or if several players can use the object at the same
	 * time.
	 */
	static AQPCharacterPlayer* FindUser(const AActor& thing, const AQPCharacterPlayer* player);

	/** Returns the slots that hold exactly this item, the smallest stack first. */
	static TArray<int32> FindStacks(const UQPInventoryComponent& inventory, TSubclassOf<UQPItemDescriptor> item);
	/** Returns the equipment slot for the item. Null if it cannot be worn or held. */
	static UQPInventoryComponentEquipment* FindPlaceToWear(const AQPCharacterPlayer& player, TSubclassOf<UQPItemDescriptor> item);

	/** Returns what the player gets for a hand drill: its case and the ore that it has mined. */
	static TArray<FInventoryStack> PackDrill(const AQPPortableMiner& drill);

	/** Opens the object, so that its items are replicated to the player. Reserves workbenches for the player. */
	UFUNCTION(Server, Reliable)
	void Server_Open(AActor* thing);
	UFUNCTION(Server, Reliable)
	void Server_Close();

	/** Moves `numToMove` items of the stack to an empty slot. */
	UFUNCTION(Server, Reliable)
	void Server_SplitStack(UQPInventoryComponent* inventory, int32 slot, int32 numToMove);
	UFUNCTION(Server, Reliable)
	void Server_Sort(UQPInventoryComponent* inventory);
	/** Moves all items, or all of one kind, as far as there is room. */
	UFUNCTION(Server, Reliable)
	void Server_TakeAll(
		UQPInventoryComponent* source, UQPInventoryComponent* target, TSubclassOf<UQPItemDescriptor> item = nullptr);
	/** Moves half of the items, rounded down, as far as there is room. */
	UFUNCTION(Server, Reliable)
	void Server_TakeHalf(UQPInventoryComponent* source, UQPInventoryComponent* target, TSubclassOf<UQPItemDescriptor> item);

	// These calls name the item and not its slot, because the inventory may have been sorted before the call arrives.

	/** Equips an item from the pockets. Uses a free slot, or replaces the item in use. */
	UFUNCTION(Server, Reliable)
	void Server_PutOn(TSubclassOf<UQPItemDescriptor> item);
	/** Selects the slot of the hands whose item is equipped. */
	UFUNCTION(Server, Reliable)
	void Server_TakeInHand(int32 slot);
	/** Drops the smallest stack of the item in front of the player. Anybody can pick it up. */
	UFUNCTION(Server, Reliable)
	void Server_Drop(TSubclassOf<UQPItemDescriptor> item);
	/** Destroys the smallest stack of the item. */
	UFUNCTION(Server, Reliable)
	void Server_ThrowAway(TSubclassOf<UQPItemDescriptor> item);
	/** Moves up to one stack of the item from the central storage to the pockets. */
	UFUNCTION(Server, Reliable)
	void Server_Fetch(TSubclassOf<UQPItemDescriptor> item);
	/** Sorts the central storage for all players. */
	UFUNCTION(Server, Reliable)
	void Server_SortShared();
	/** Packs the opened hand drill with its ore, if the player has room for all of it. */
	UFUNCTION(Server, Reliable)
	void Server_PickUpDrill();
	/** Called when the player has finished crafting at the bench. Takes the ingredients and gives the products. */
	UFUNCTION(Server, Reliable)
	void Server_PayCraft(UQPWorkBench* bench, TSubclassOf<UQPRecipe> recipe);

private:
	static UQPRemoteCallObject* Find(const AQPCharacterPlayer* player, TSubclassOf<UQPRemoteCallObject> type);
	void Close();
	/** Closes the object when the player leaves the game, or when the body that uses it vanishes. */
	UFUNCTION()
	void OnPlayerLeft(AActor* actor, EEndPlayReason::Type reason);
	bool IsAtHand(const UQPInventoryComponent* inventory) const;
	/** Returns false if the player cannot have had the time for a craft, in seconds. The client measures that time, and may be manipulated. */
	bool SpendCraftTime(float duration);

	UPROPERTY(Replicated)
	TObjectPtr<AActor> mOpened;
	/** Character that opened the object. A new character after a death has to open it again. */
	UPROPERTY()
	TObjectPtr<AQPCharacterPlayer> mOpenedBy;
	/** World time on the server until which the player's crafts have used up the time. */
	double mCraftedUntil = 0.;
};
