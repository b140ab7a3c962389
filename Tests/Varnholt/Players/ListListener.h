#pragma once

#include "Player/QPPlayerHotbar.h"
#include "Player/QPPlayerState.h"
#include "Progression/QPShoppingListComponent.h"
#include "Progression/QPShoppingListObject.h"
#include "ListListener.generated.h"

/**
 * Records the events of a shopping list, each as "+Name", "~Name", "-Name", "cleared" or "list", and the changes of a player's hotbar and of
 * the shared notes.
 */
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
	void Listen(UQPHotbarShortcut& shortcut) { shortcut.mOnShortcutBound.AddDynamic(this, &UListListener::OnBound); }
	void Listen(UQPPlayerHotbar& hotbar) { hotbar.mOnHotbarSlotUnbound.AddDynamic(this, &UListListener::OnUnbound); }
	void Listen(AQPPlayerState& player) { player.mOnPublicTodoListUpdated.AddDynamic(this, &UListListener::OnNotesUpdated); }
	UFUNCTION()
	void OnSlotUpdated(UQPPlayerHotbar* hotbar, int32 slot) { Heard += FString::Printf(TEXT("slot%d "), slot); }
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
	void OnNotesUpdated() { Heard += TEXT("notes "); }
	UFUNCTION()
	void OnListUpdated() { Heard += TEXT("list "); }

	UFUNCTION()
	void OnBound(UQPHotbarShortcut* shortcut) { Heard += FString::Printf(TEXT("bound%d "), shortcut->GetShortcutIndex()); }
	UFUNCTION()
	void OnUnbound(int32 slot) { Heard += FString::Printf(TEXT("unbound%d "), slot); }

	FString Heard;
};
