#pragma once

#include "CoreMinimal.h"
#include "Items/QPDynamicStruct.h"
#include "Items/QPItemDescriptor.h"
#include "QPInventoryTypes.generated.h"

class AActor;

// The values in which items move around: plain, copied freely, saved and sent inside whoever holds them.
//
// Everywhere an item class is one that derives from UQPItemDescriptor. Any other class, and null, mean no item.

/** Where a piece of equipment is worn. */
UENUM(BlueprintType)
enum class EEquipmentSlot : uint8
{
	ES_NONE UMETA(DisplayName = "None"),
	ES_ARMS UMETA(DisplayName = "Arms"),
	ES_BACK UMETA(DisplayName = "Back"),
	ES_LEGS UMETA(DisplayName = "Legs"),
	ES_HEAD UMETA(DisplayName = "Head"),
	ES_BODY UMETA(DisplayName = "Body"),
	ES_MAX UMETA(Hidden),
};

/** One item: its kind, and the state of this very one if the kind has any. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FInventoryItem
{
	GENERATED_BODY()
public:
	/** What empties a slot. */
	static const FInventoryItem NullInventoryItem;

	FInventoryItem() = default;
	explicit FInventoryItem(TSubclassOf<UQPItemDescriptor> itemClass) : ItemClass(itemClass) {}

	bool IsValid() const { return ItemClass != nullptr; }
	TSubclassOf<UQPItemDescriptor> GetItemClass() const { return ItemClass; }
	/** Leaves the cached stack size alone. */
	void SetItemClass(TSubclassOf<UQPItemDescriptor> itemClass) { ItemClass = itemClass; }

	bool HasState() const { return ItemState.IsValid(); }
	const FQPDynamicStruct& GetItemState() const { return ItemState; }
	void SetItemState(const FQPDynamicStruct& state) { ItemState = state; }

	/** As cached: -1 while unknown. */
	int32 GetItemStackSize() const { return CachedStackSize; }

	bool Serialize(FArchive& archive);
	/** After older data were read: takes over the state that an actor held, and destroys the actor. */
	void Internal_ConvertLegacyItemState();

	/** For inventories, which keep here how many such items their slots take. Neither saved nor sent. */
	int32 CachedStackSize = INDEX_NONE;

	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere)
	FQPDynamicStruct ItemState;
	/** Set by data of older versions only, until they are converted. */
	UPROPERTY(Transient)
	TObjectPtr<AActor> LegacyItemStateActor;
};

template <>
struct TStructOpsTypeTraits<FInventoryItem> : TStructOpsTypeTraitsBase2<FInventoryItem>
{
	enum
	{
		WithSerializer = true
	};
};

/** The content of one slot. Empty without a valid item or below a count of 1. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FInventoryStack
{
	GENERATED_BODY()
public:
	FInventoryStack() = default;
	explicit FInventoryStack(const FInventoryItem& item) : Item(item), NumItems(1) {}
	FInventoryStack(int32 numItems, TSubclassOf<UQPItemDescriptor> itemClass) : Item(itemClass), NumItems(numItems) {}

	bool HasItems() const { return NumItems > 0 && Item.IsValid(); }
	/** The same number of the same items, in the same state. All empty slots are alike. */
	bool IsLike(const FInventoryStack& other) const;

	UPROPERTY(EditAnywhere, SaveGame)
	FInventoryItem Item;
	UPROPERTY(EditAnywhere, SaveGame)
	int32 NumItems = 0;
	/** Whatever those who hand stacks around want to note. Copied along, never looked at by inventories, neither saved nor sent. */
	int32 UserData = INDEX_NONE;
};

/** So many items of one kind: what something costs, makes or gives back. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FItemAmount
{
	GENERATED_BODY()
public:
	FItemAmount() = default;
	FItemAmount(TSubclassOf<UQPItemDescriptor> itemClass, int32 amount) : ItemClass(itemClass), Amount(amount) {}

	/** Of the first entry with that class, or 0. */
	static int32 GetAmountFromItemAmounts(const TArray<FItemAmount>& amounts, TSubclassOf<UQPItemDescriptor> itemClass);

	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	int32 Amount = 0;
};

/** Lets a map hold arrays. */
USTRUCT()
struct VARNHOLT_API FArrayOfInventoryStacksHolder
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mArrayOfInventoryStacks;
};

/** What a player still has after a respawn. */
USTRUCT()
struct VARNHOLT_API FInventoryToRespawnWith
{
	GENERATED_BODY()
public:
	/** Appends the indices of radioactive stacks: of the inventory, then of those on their way, each counted from 0. */
	bool IsAnyInventoryStackRadioactive(TArray<int32>& out_indices) const;

	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mInventoryStacks;
	/** On their way to the central storage. */
	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mCentralStoragePendingInventoryStacks;
	UPROPERTY(SaveGame)
	TMap<EEquipmentSlot, FArrayOfInventoryStacksHolder> mEquipmentPairs;
	UPROPERTY(SaveGame)
	TMap<FString, TObjectPtr<UObject>> mMetadata;
};
