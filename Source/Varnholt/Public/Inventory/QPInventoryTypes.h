#pragma once

#include "CoreMinimal.h"
#include "Items/QPDynamicStruct.h"
#include "Items/QPItemDescriptor.h"
#include "QPInventoryTypes.generated.h"

class AActor;

// Types for items and stacks. They are plain values, which are copied, saved and replicated as part of other objects.
//
// All item classes have to derive from UQPItemDescriptor. Any other class, and null, stand for no item.

/** Part of the body at which equipment is worn or held. */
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

/** One item: its class, and its own state if the type has one. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FInventoryItem
{
	GENERATED_BODY()
public:
	/** Stands for an empty slot. */
	static const FInventoryItem NullInventoryItem;

	FInventoryItem() = default;
	explicit FInventoryItem(TSubclassOf<UQPItemDescriptor> itemClass) : ItemClass(itemClass) {}

	bool IsValid() const { return ItemClass != nullptr; }
	TSubclassOf<UQPItemDescriptor> GetItemClass() const { return ItemClass; }
	/** Does not update CachedStackSize, the number of such items that fit into a slot. Inventories only calculate it if it is -1. */
	void SetItemClass(TSubclassOf<UQPItemDescriptor> itemClass) { ItemClass = itemClass; }

	bool HasState() const { return ItemState.IsValid(); }
	const FQPDynamicStruct& GetItemState() const { return ItemState; }
	void SetItemState(const FQPDynamicStruct& state) { ItemState = state; }

	/** Cached value. -1 while it is unknown. */
	int32 GetItemStackSize() const { return CachedStackSize; }

	bool Serialize(FArchive& archive);
	/** Called after loading old data. Takes over the state from the actor that stored it, and destroys the actor. */
	void Internal_ConvertLegacyItemState();

	/** Cached by inventories: the number of these items that fit into a slot. Neither saved nor replicated. */
	int32 CachedStackSize = INDEX_NONE;

	UPROPERTY(EditAnywhere)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere)
	FQPDynamicStruct ItemState;
	/** Actor that contains the item's state in old saves. Null after the state was moved to ItemState. */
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

/** Content of one slot. Empty if the item is invalid or the number is below 1. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FInventoryStack
{
	GENERATED_BODY()
public:
	FInventoryStack() = default;
	explicit FInventoryStack(const FInventoryItem& item) : Item(item), NumItems(1) {}
	FInventoryStack(int32 numItems, TSubclassOf<UQPItemDescriptor> itemClass) : Item(itemClass), NumItems(numItems) {}

	bool HasItems() const { return NumItems > 0 && Item.IsValid(); }
	/** Returns true for the same number of the same items in the same state. All empty slots are equal. */
	bool IsLike(const FInventoryStack& other) const;

	UPROPERTY(EditAnywhere, SaveGame)
	FInventoryItem Item;
	UPROPERTY(EditAnywhere, SaveGame)
	int32 NumItems = 0;
	/** Can be used for any purpose by the code that handles the stack. Inventories ignore this number. Neither saved nor replicated. */
	int32 UserData = INDEX_NONE;
};

/** A number of items of one type, for example a cost or a product. */
USTRUCT(BlueprintType)
struct VARNHOLT_API FItemAmount
{
	GENERATED_BODY()
public:
	FItemAmount() = default;
	FItemAmount(TSubclassOf<UQPItemDescriptor> itemClass, int32 amount) : ItemClass(itemClass), Amount(amount) {}

	/** Returns the amount of the first entry with this class, or 0. */
	static int32 GetAmountFromItemAmounts(const TArray<FItemAmount>& amounts, TSubclassOf<UQPItemDescriptor> itemClass);

	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(EditAnywhere, BlueprintReadWrite, SaveGame)
	int32 Amount = 0;
};

/** Contains an array of stacks. Needed as the value type of TMap members, because reflected TMaps cannot have arrays as values. */
USTRUCT()
struct VARNHOLT_API FArrayOfInventoryStacksHolder
{
	GENERATED_BODY()

	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mArrayOfInventoryStacks;
};

/** Items that a player keeps after a death. */
USTRUCT()
struct VARNHOLT_API FInventoryToRespawnWith
{
	GENERATED_BODY()
public:
	/** Returns true if a stack in one of the two arrays is radioactive. Appends the indices of all such stacks. */
	bool IsAnyInventoryStackRadioactive(TArray<int32>& out_indices) const;

	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mInventoryStacks;
	/** Stacks that wait for the upload to the central storage. */
	UPROPERTY(SaveGame)
	TArray<FInventoryStack> mCentralStoragePendingInventoryStacks;
	UPROPERTY(SaveGame)
	TMap<EEquipmentSlot, FArrayOfInventoryStacksHolder> mEquipmentPairs;
	UPROPERTY(SaveGame)
	TMap<FString, TObjectPtr<UObject>> mMetadata;
};
