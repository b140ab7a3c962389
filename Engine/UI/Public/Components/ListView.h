#pragma once

#include "Blueprint/UserWidget.h"
#include "Widgets/Views/SListView.h"
#include "ListView.generated.h"

DECLARE_DYNAMIC_MULTICAST_DELEGATE_OneParam(FOnListItemSelectionChanged, UObject*, Item);

/** A list of objects, each shown by a user widget. */
UCLASS()
class ENGINE_API UListView : public UWidget
{
	GENERATED_BODY()

public:
	const TArray<UObject*>& GetListItems() const { return ListItems; }
	void SetListItems(const TArray<UObject*>& items);
	UFUNCTION(BlueprintCallable)
	void AddItem(UObject* Item);
	UFUNCTION(BlueprintCallable)
	void RemoveItem(UObject* Item);
	UFUNCTION(BlueprintCallable)
	void ClearListItems();
	UFUNCTION(BlueprintCallable)
	void RequestRefresh();

	UFUNCTION(BlueprintCallable)
	void SetSelectedItem(UObject* Item);
	UFUNCTION(BlueprintPure)
	UObject* GetSelectedItem() const;
	UFUNCTION(BlueprintCallable)
	void ScrollItemIntoView(UObject* Item);

	/** Returns null if the list does not contain the item, or if the item's row was not created yet. */
	UUserWidget* GetEntryWidgetFromItem(UObject* item) const;
	void ReleaseSlateResources(bool releaseChildren) override;

	UPROPERTY(BlueprintAssignable)
	FOnListItemSelectionChanged OnItemSelectionChanged;

protected:
	virtual TSubclassOf<UUserWidget> GetDesiredEntryClassForItem(UObject* item) const { return EntryWidgetClass; }
	/** Builds the Slate widget of the list, usually with ConstructListView. */
	virtual TSharedRef<STableViewBase> RebuildListWidget();
	template <template <typename> class ListViewT = SListView>
	TSharedRef<ListViewT<UObject*>> ConstructListView()
	{
		const TSharedRef<ListViewT<UObject*>> list = SNew(ListViewT<UObject*>)
														 .ListItemsSource(&GetListItems())
														 .OnGenerateRow_UObject(this, &UListView::MakeRow)
														 .OnRowReleased_UObject(this, &UListView::ReleaseRow)
														 .OnSelectionChanged_UObject(this, &UListView::HandleSelectionChanged);
		MyListView = list;
		return list;
	}
	TSharedRef<SWidget> RebuildWidget() override { return RebuildListWidget(); }

	TSharedPtr<SListView<UObject*>> MyListView;

private:
	TSharedRef<ITableRow> MakeRow(UObject* item, const TSharedRef<STableViewBase>& table);
	void ReleaseRow(const TSharedRef<ITableRow>& row);
	void HandleSelectionChanged(UObject* item, ESelectInfo::Type how);

	UPROPERTY(EditAnywhere)
	TSubclassOf<UUserWidget> EntryWidgetClass;
	UPROPERTY(Transient)
	TArray<UObject*> ListItems;
	/** User widgets of all rows. Referenced here, because rows that are not on screen would otherwise be garbage collected. */
	UPROPERTY(Transient)
	TSet<TObjectPtr<UUserWidget>> EntryWidgets;
};
