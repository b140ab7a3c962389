#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPShoppingListObject.generated.h"

struct FItemAmount;

/**
 * Something that a player plans to build or buy, and how many of it.
 *
 * Exists only for the local player, with the shopping list as its outer. Setting an amount adds the object to the list, and setting 0
 * removes it.
 */
UCLASS(Abstract, BlueprintType)
class VARNHOLT_API UQPShoppingListObject : public UObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintPure)
	int32 GetAmount() const { return mAmount; }
	UFUNCTION(BlueprintCallable)
	void SetAmount(int32 newAmount);
	UFUNCTION(BlueprintCallable)
	void IncreaseAmount(int32 amount);
	/** The amount never falls below 0. */
	UFUNCTION(BlueprintCallable)
	void DecreaseAmount(int32 amount);
	UFUNCTION(BlueprintCallable)
	void ClearAmount();

	UFUNCTION(BlueprintPure)
	FText GetShoppingListName() const { return Internal_GetShoppingListName(); }
	UFUNCTION(BlueprintPure)
	FString GetShoppingListNameAsString() const { return Internal_GetShoppingListName().ToString(); }

	/** Called when the amount has changed. Subclasses update the shopping list. */
	virtual void Native_OnAmountUpdated() {}
	/** Object that identifies this entry of the shopping list. */
	virtual UObject* GetIdentifierObject() const { checkNoEntry(); }
	/** Adds the items that are needed to build or buy the whole amount. */
	virtual void AddCost(TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const { checkNoEntry(); }

protected:
	virtual FText Internal_GetShoppingListName() const { return FText(); }
	/** Adds the items in `each` to `cost`, multiplied by mAmount. */
	void AddCostOfEach(const TArray<FItemAmount>& each, TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const;

	/** Never below 0. */
	int32 mAmount = 0;
};

/** Entry of the shopping list: a recipe to build or a schematic to buy. */
UCLASS()
class VARNHOLT_API UQPShoppingListObject_Class : public UQPShoppingListObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void Init(TSubclassOf<UObject> inClass, int32 amount);
	/** Has to be called before an amount is set, because the shopping list ignores objects without a class. */
	UFUNCTION(BlueprintCallable)
	void SetSubClass(TSubclassOf<UObject> inClass) { mSubclass = inClass; }
	UFUNCTION(BlueprintPure)
	TSubclassOf<UObject> GetSubclass() const { return mSubclass; }

	void Native_OnAmountUpdated() override;
	UObject* GetIdentifierObject() const override { return mSubclass.Get(); }
	void AddCost(TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const override;

protected:
	FText Internal_GetShoppingListName() const override;

	UPROPERTY(Transient, BlueprintReadOnly)
	TSubclassOf<UObject> mSubclass;
};

/** A blueprint to build, given by its descriptor. */
UCLASS()
class VARNHOLT_API UQPShoppingListObject_Object : public UQPShoppingListObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void Init(UObject* inObject, int32 amount);
	/** Has to be called before an amount is set. */
	UFUNCTION(BlueprintCallable)
	void SetObject(UObject* inObject) { mObject = inObject; }
	UFUNCTION(BlueprintPure)
	UObject* GetObject() const { return mObject; }

	void Native_OnAmountUpdated() override;
	UObject* GetIdentifierObject() const override { return mObject; }
	void AddCost(TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const override;

protected:
	FText Internal_GetShoppingListName() const override;

	UPROPERTY(Transient, BlueprintReadOnly)
	TObjectPtr<UObject> mObject;
};
