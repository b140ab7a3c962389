#pragma once

#include "Items/QPItemDescriptor.h"
#include "QPShoppingListObject.generated.h"

struct FItemAmount;

/**
 * One thing that a player means to have, and how many of it.
 *
 * Lives on the player's own machine, inside the shopping list. Whoever makes a new one with the list as its outer puts it on the list by
 * giving it an amount, and takes it off again with an amount of 0.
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
	/** Not below 0. */
	UFUNCTION(BlueprintCallable)
	void DecreaseAmount(int32 amount);
	UFUNCTION(BlueprintCallable)
	void ClearAmount();

	UFUNCTION(BlueprintPure)
	FText GetShoppingListName() const { return Internal_GetShoppingListName(); }
	UFUNCTION(BlueprintPure)
	FString GetShoppingListNameAsString() const { return Internal_GetShoppingListName().ToString(); }

	/** Tells the list. */
	virtual void Native_OnAmountUpdated() {}
	/** By this the list knows it. */
	virtual UObject* GetIdentifierObject() const { checkNoEntry(); }
	/** Adds what all of it costs. */
	virtual void AddCost(TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const { checkNoEntry(); }

protected:
	virtual FText Internal_GetShoppingListName() const { return FText(); }
	/** So many times. */
	void AddCostOfEach(const TArray<FItemAmount>& each, TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const;

	/** Never below 0. */
	int32 mAmount = 0;
};

/** A recipe to build or a schematic to buy. */
UCLASS()
class VARNHOLT_API UQPShoppingListObject_Class : public UQPShoppingListObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void Init(TSubclassOf<UObject> inClass, int32 amount);
	/** Before it has an amount. */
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

/** A blueprint to build, by its descriptor. */
UCLASS()
class VARNHOLT_API UQPShoppingListObject_Object : public UQPShoppingListObject
{
	GENERATED_BODY()
public:
	UFUNCTION(BlueprintCallable)
	void Init(UObject* inObject, int32 amount);
	/** Before it has an amount. */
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
