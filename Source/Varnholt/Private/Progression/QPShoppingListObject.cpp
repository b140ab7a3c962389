#include "Progression/QPShoppingListObject.h"

#include "Blueprints/QPBlueprintDescriptor.h"
#include "Inventory/QPInventoryTypes.h"
#include "Progression/QPSchematic.h"
#include "Progression/QPShoppingListComponent.h"
#include "Recipes/QPRecipe.h"

void UQPShoppingListObject::SetAmount(int32 newAmount)
{
	newAmount = FMath::Max(newAmount, 0);
	if (newAmount != mAmount)
	{
		mAmount = newAmount;
		Native_OnAmountUpdated();
	}
}

void UQPShoppingListObject::IncreaseAmount(int32 amount)
{
	if (amount >= 1)
	{
		mAmount += FMath::Min(amount, INT32_MAX - mAmount);
		Native_OnAmountUpdated();
	}
}

void UQPShoppingListObject::DecreaseAmount(int32 amount)
{
	if (amount >= 1)
	{
		mAmount = FMath::Max(mAmount - amount, 0);
		Native_OnAmountUpdated();
	}
}

void UQPShoppingListObject::ClearAmount()
{
	mAmount = 0;
	Native_OnAmountUpdated();
}

void UQPShoppingListObject::AddCostOfEach(
	const TArray<FItemAmount>& each, TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const
{
	for (const FItemAmount& item : each)
	{
		int32& total = cost.FindOrAdd(item.ItemClass);
		// Prevents an overflow, because players can enter very large amounts.
		total = int32(FMath::Min<int64>(total + int64(item.Amount) * mAmount, INT32_MAX));
	}
}

// Recipes and schematics

void UQPShoppingListObject_Class::Init(TSubclassOf<UObject> inClass, int32 amount)
{
	mSubclass = inClass;
	mAmount = FMath::Max(amount, 0);
	Native_OnAmountUpdated();
}

void UQPShoppingListObject_Class::Native_OnAmountUpdated()
{
	if (UQPShoppingListComponent* const list = Cast<UQPShoppingListComponent>(GetOuter()))
	{
		list->UpdateShoppingListObjectClass(this);
	}
}

void UQPShoppingListObject_Class::AddCost(TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const
{
	TArray<FItemAmount> each;
	if (mSubclass && mSubclass->IsChildOf(UQPRecipe::StaticClass()))
	{
		each = UQPRecipe::GetIngredients(mSubclass.Get());
	}
	else if (mSubclass && mSubclass->IsChildOf(UQPSchematic::StaticClass()))
	{
		each = UQPSchematic::GetCost(mSubclass.Get());
	}
	AddCostOfEach(each, cost);
}

FText UQPShoppingListObject_Class::Internal_GetShoppingListName() const
{
	const bool isRecipe = mSubclass && mSubclass->IsChildOf(UQPRecipe::StaticClass());
	const bool isSchematic = mSubclass && mSubclass->IsChildOf(UQPSchematic::StaticClass());
	return isRecipe      ? UQPRecipe::GetRecipeName(mSubclass.Get())
		   : isSchematic ? UQPSchematic::GetSchematicDisplayName(mSubclass.Get())
						 : FText();
}

// Shopping list entries for blueprints, given by their descriptors

void UQPShoppingListObject_Object::Init(UObject* inObject, int32 amount)
{
	mObject = inObject;
	mAmount = FMath::Max(amount, 0);
	Native_OnAmountUpdated();
}

void UQPShoppingListObject_Object::Native_OnAmountUpdated()
{
	if (UQPShoppingListComponent* const list = Cast<UQPShoppingListComponent>(GetOuter()))
	{
		list->UpdateShoppingListObjectBlueprint(this);
	}
}

void UQPShoppingListObject_Object::AddCost(TMap<TSubclassOf<UQPItemDescriptor>, int32>& cost) const
{
	if (const UQPBlueprintDescriptor* const blueprint = Cast<UQPBlueprintDescriptor>(mObject))
	{
		AddCostOfEach(blueprint->GetCost(), cost);
	}
}

FText UQPShoppingListObject_Object::Internal_GetShoppingListName() const
{
	const UQPBlueprintDescriptor* const blueprint = Cast<UQPBlueprintDescriptor>(mObject);
	return blueprint ? blueprint->GetItemNameFromInstance() : FText::FromString(TEXT("No support for object type"));
}
