#pragma once

#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "ListListener.generated.h"

/** Notes what a shopping list tells, each as "+Name", "~Name", "-Name", "cleared" or "list". */
UCLASS()
class UListListener : public UObject
{
	GENERATED_BODY()
public:
	void Listen(UQPShoppingListComponent& list)
	{
		list.mOnShoppingListObjectAdded.AddDynamic(this, &UListListener::OnAdded);
		list.mOnShoppingListObjectUpdated.AddDynamic(this, &UListListener::OnUpdated);
		list.mOnShoppingListObjectRemoved.AddDynamic(this, &UListListener::OnRemoved);
		list.mOnShoppingListCleared.AddDynamic(this, &UListListener::OnCleared);
		list.mOnShoppingListUpdated.AddDynamic(this, &UListListener::OnListUpdated);
	}
	FString Take() { return Exchange(Heard, FString()).TrimEnd(); }

private:
	void Note(const TCHAR* sign, const UQPShoppingListObject* listObject)
	{
		Heard += sign + listObject->GetShoppingListNameAsString() + TEXT(" ");
	}
	UFUNCTION()
	void OnAdded(UQPShoppingListObject* listObject) { Note(TEXT("+"), listObject); }
	UFUNCTION()
	void OnUpdated(UQPShoppingListObject* listObject) { Note(TEXT("~"), listObject); }
	UFUNCTION()
	void OnRemoved(UQPShoppingListObject* listObject) { Note(TEXT("-"), listObject); }
	UFUNCTION()
	void OnCleared() { Heard += TEXT("cleared "); }
	UFUNCTION()
	void OnListUpdated() { Heard += TEXT("list "); }

	FString Heard;
};
