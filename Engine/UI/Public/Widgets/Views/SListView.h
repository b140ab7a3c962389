#pragma once

#include "Containers/Map.h"
#include "Widgets/Views/STableRow.h"

/**
 * A list of items. The items are shared pointers or UObjects. The array of items belongs to the caller, who has to call RequestListRefresh
 * after changing it.
 *
 * At most one item is selected. Listeners are notified of each selection, even if the item was already selected. Hidden rows take up no
 * space and cannot be selected with the keyboard. For example, rows are hidden by a search.
 */
template <typename ItemType>
class SListView : public STableViewBase
{
public:
	using FOnGenerateRow = TDelegate<TSharedRef<ITableRow>(ItemType, const TSharedRef<STableViewBase>&)>;
	using FOnSelectionChanged = TDelegate<void(ItemType, ESelectInfo::Type)>;
	using FOnMouseButtonClick = TDelegate<void(ItemType)>;
	using FOnRowReleased = TDelegate<void(const TSharedRef<ITableRow>&)>;

	SLATE_BEGIN_ARGS(SListView) : _SelectionMode(ESelectionMode::Single) {}
	SLATE_ARGUMENT(const TArray<ItemType>*, ListItemsSource)
	SLATE_EVENT(FOnGenerateRow, OnGenerateRow)
	/** The item is empty if the selection was cleared. */
	SLATE_EVENT(FOnSelectionChanged, OnSelectionChanged)
	SLATE_EVENT(FOnMouseButtonClick, OnMouseButtonClick)
	/** Called when the list no longer needs the row. */
	SLATE_EVENT(FOnRowReleased, OnRowReleased)
	SLATE_ARGUMENT(ESelectionMode::Type, SelectionMode)
	SLATE_ARGUMENT(TSharedPtr<SScrollBar>, ExternalScrollbar)
	SLATE_ARGUMENT(const FScrollBarStyle*, ScrollBarStyle)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments)
	{
		ItemsSource = arguments._ListItemsSource;
		OnGenerateRow = arguments._OnGenerateRow;
		OnSelectionChanged = arguments._OnSelectionChanged;
		OnMouseButtonClick = arguments._OnMouseButtonClick;
		OnRowReleased = arguments._OnRowReleased;
		CanSelect = arguments._SelectionMode != ESelectionMode::None;
		ScrollBar = arguments._ExternalScrollbar;
		if (!ScrollBar)
		{
			ScrollBar = SNew(SScrollBar).Style(arguments._ScrollBarStyle);
		}
	}

	/** Returns the row of an item. Null if the list does not show the item. */
	TSharedPtr<ITableRow> WidgetFromItem(const ItemType& item) const
	{
		const TSharedRef<ITableRow>* const row = RowByItem.Find(item);
		return row ? TSharedPtr<ITableRow>(*row) : nullptr;
	}
	void RebuildList()
	{
		ReleaseRows(Exchange(RowByItem, {}));
		RequestListRefresh();
	}

	void SetSelection(const ItemType& item, ESelectInfo::Type how = ESelectInfo::Direct)
	{
		if (CanSelect)
		{
			Selected = {item};
			OnSelectionChanged.ExecuteIfBound(item, how);
		}
	}
	void ClearSelection()
	{
		if (!Selected.IsEmpty())
		{
			Selected.Empty();
			OnSelectionChanged.ExecuteIfBound(ItemType(), ESelectInfo::Direct);
		}
	}
	TArray<ItemType> GetSelectedItems() const
	{
		return Selected.FilterByPredicate([this](const ItemType& item) { return GetAllItems().Contains(item); });
	}
	int32 GetNumItemsSelected() const { return GetSelectedItems().Num(); }
	bool IsItemSelected(const ItemType& item) const { return Selected.Contains(item); }
	/** Does nothing, because all rows are always shown. */
	void RequestScrollIntoView(const ItemType&) {}

	/** Handles the keys of the list. The up and down keys move the selection. An accept key confirms the selected item. */
	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override
	{
		const TArray<ItemType> items = GetItemsToShow();
		int32 at = Selected.IsEmpty() ? INDEX_NONE : items.IndexOfByKey(Selected[0]);
		if (at != INDEX_NONE && !FindOrMakeRow(items[at])->AsWidget()->IsShownByParent())
		{
			// The selected item is hidden, for example by a search, so it cannot be confirmed.
			at = INDEX_NONE;
		}
		if (at != INDEX_NONE && IsAcceptKey(event))
		{
			SetSelection(items[at], ESelectInfo::OnKeyPress);
			return FReply::Handled();
		}
		int32 next = INDEX_NONE;
		const int32 steps = GetStepsFor(event);
		const int32 way = FMath::Sign(steps);
		int32 left = FMath::Abs(steps);
		for (int32 index = at == INDEX_NONE && way < 0 ? items.Num() - 1 : at + way; left > 0 && items.IsValidIndex(index);
			 index += way)
		{
			if (FindOrMakeRow(items[index])->AsWidget()->IsShownByParent())
			{
				next = index;
				--left;
			}
		}
		if (next == INDEX_NONE)
		{
			// At the end of the list, arrow keys move the focus out of it. Keys that move by several rows do nothing.
			return FMath::Abs(steps) > 1 ? FReply::Handled() : FReply::Unhandled();
		}
		SetSelection(items[next], ESelectInfo::OnNavigation);
		return FReply::Handled();
	}

protected:
	virtual TArray<ItemType> GetItemsToShow() const { return GetAllItems(); }
	/** Returns all items. A tree view also returns the children of collapsed items. */
	virtual TArray<ItemType> GetAllItems() const { return ItemsSource ? *ItemsSource : TArray<ItemType>(); }
	TArray<TSharedRef<SWidget>> MakeRows() override
	{
		if (!Selected.IsEmpty() && GetNumItemsSelected() == 0)
		{
			ClearSelection();
		}
		TArray<TSharedRef<SWidget>> rows;
		TMap<ItemType, TSharedRef<ITableRow>> shown;
		for (const ItemType& item : GetItemsToShow())
		{
			// Shows each item only once, even if it is in the list several times.
			if (!shown.Contains(item))
			{
				const TSharedRef<ITableRow> row = FindOrMakeRow(item);
				rows.Add(row->AsWidget());
				shown.Add(item, row);
			}
		}
		TMap<ItemType, TSharedRef<ITableRow>> old = Exchange(RowByItem, shown);
		for (const TPair<ItemType, TSharedRef<ITableRow>>& entry : shown)
		{
			old.Remove(entry.Key);
		}
		ReleaseRows(old);
		return rows;
	}

	void OnRowClicked(const ITableRow& row) override
	{
		for (const TPair<ItemType, TSharedRef<ITableRow>>& entry : RowByItem)
		{
			if (&entry.Value.Get() == &row)
			{
				const ItemType item = entry.Key;
				SetSelection(item, ESelectInfo::OnMouseClick);
				OnMouseButtonClick.ExecuteIfBound(item);
				return;
			}
		}
	}

	const TArray<ItemType>* ItemsSource = nullptr;

private:
	TSharedRef<ITableRow> FindOrMakeRow(const ItemType& item)
	{
		if (const TSharedRef<ITableRow>* const known = RowByItem.Find(item))
		{
			return *known;
		}
		const TSharedRef<STableViewBase> self = StaticCastSharedRef<STableViewBase>(AsShared());
		const TSharedRef<ITableRow> row =
			OnGenerateRow.IsBound() ? OnGenerateRow.Execute(item, self) : TSharedRef<ITableRow>(SNew(STableRow<ItemType>, self));
		RowByItem.Add(item, row);
		return row;
	}
	void ReleaseRows(const TMap<ItemType, TSharedRef<ITableRow>>& rows)
	{
		for (const TPair<ItemType, TSharedRef<ITableRow>>& entry : rows)
		{
			OnRowReleased.ExecuteIfBound(entry.Value);
		}
	}

	FOnGenerateRow OnGenerateRow;
	FOnSelectionChanged OnSelectionChanged;
	FOnMouseButtonClick OnMouseButtonClick;
	FOnRowReleased OnRowReleased;
	TMap<ItemType, TSharedRef<ITableRow>> RowByItem;
	/** Contains at most one item. */
	TArray<ItemType> Selected;
	bool CanSelect = true;
};
