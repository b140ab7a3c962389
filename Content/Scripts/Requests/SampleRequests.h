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
 * What all windows of the sample game ask of the server: to open something, and to move items. Each player has an object of it. What is
 * asked at one kind of thing only stands in a class of its own (SampleThingRequests.h).
 *
 * A player has one thing open at a time. The server takes nobody's word: it moves only what the player carries, and what lies in the
 * thing that this player has open and can still reach. Whatever else is asked for does nothing.
 */
UCLASS()
class SAMPLESCRIPTS_API USampleRequests : public UQPRemoteCallObject
{
	GENERATED_BODY()
public:
	/** These, or those of another subject. Null until they have arrived, and for players at other machines. */
	template <typename T = USampleRequests>
	static T* Get(const AQPCharacterPlayer* player)
	{
		return static_cast<T*>(Find(player, T::StaticClass()));
	}
	void GetLifetimeReplicatedProps(TArray<FLifetimeProperty>& OutLifetimeProps) const override;

	/** What the player has open, as the server knows it. */
	AActor* GetOpened() const { return mOpened; }
	/** And can still reach it. */
	bool HasOpen(const AActor* thing) const;

	/** Who works at that bench, if it is somebody else. Null for all that several can use at once. */
	static AQPCharacterPlayer* FindUser(const AActor& thing, const AQPCharacterPlayer* player);

	/** The slots with exactly that kind, the smallest stack first. */
	static TArray<int32> FindStacks(const UQPInventoryComponent& inventory, TSubclassOf<UQPItemDescriptor> item);
	/** Where on the body it is worn or held; null for what is neither. */
	static UQPInventoryComponentEquipment* FindPlaceToWear(const AQPCharacterPlayer& player, TSubclassOf<UQPItemDescriptor> item);

	/** Its case, and what it has mined. */
	static TArray<FInventoryStack> PackDrill(const AQPPortableMiner& drill);

	/** The player sees what is in it from now on. At a workbench, the place is taken. */
	UFUNCTION(Server, Reliable)
	void Server_Open(AActor* thing);
	UFUNCTION(Server, Reliable)
	void Server_Close();

	/** Moves that many of a stack to an empty slot. */
	UFUNCTION(Server, Reliable)
	void Server_SplitStack(UQPInventoryComponent* inventory, int32 slot, int32 numToMove);
	UFUNCTION(Server, Reliable)
	void Server_Sort(UQPInventoryComponent* inventory);
	/** As far as there is room, and of one item or of all. */
	UFUNCTION(Server, Reliable)
	void Server_TakeAll(
		UQPInventoryComponent* source, UQPInventoryComponent* target, TSubclassOf<UQPItemDescriptor> item = nullptr);
	/** As far as there is room. The odd one stays. */
	UFUNCTION(Server, Reliable)
	void Server_TakeHalf(UQPInventoryComponent* source, UQPInventoryComponent* target, TSubclassOf<UQPItemDescriptor> item);

	// By its kind, since the pockets may be in another order by the time that the server hears of it.

	/** One out of the pockets is worn or taken into the hands: into a free slot there, or in place of what is in use. */
	UFUNCTION(Server, Reliable)
	void Server_PutOn(TSubclassOf<UQPItemDescriptor> item);
	/** What lies in that hand slot. */
	UFUNCTION(Server, Reliable)
	void Server_TakeInHand(int32 slot);
	/** One stack out of the pockets, the smallest, to the ground before the player. Whoever comes along can take it. */
	UFUNCTION(Server, Reliable)
	void Server_Drop(TSubclassOf<UQPItemDescriptor> item);
	/** Such a stack for good: nobody can take it up again. */
	UFUNCTION(Server, Reliable)
	void Server_ThrowAway(TSubclassOf<UQPItemDescriptor> item);
	/** Out of the central storage into the pockets: a stack of it, or what there is. */
	UFUNCTION(Server, Reliable)
	void Server_Fetch(TSubclassOf<UQPItemDescriptor> item);
	/** The central storage, for everybody. */
	UFUNCTION(Server, Reliable)
	void Server_SortShared();
	/** The opened drill goes back into its case, with what it has mined, if there is room for all of it. */
	UFUNCTION(Server, Reliable)
	void Server_PickUpDrill();
	/** The player has finished a craft there. */
	UFUNCTION(Server, Reliable)
	void Server_PayCraft(UQPWorkBench* bench, TSubclassOf<UQPRecipe> recipe);

private:
	static UQPRemoteCallObject* Find(const AQPCharacterPlayer* player, TSubclassOf<UQPRemoteCallObject> type);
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
