#pragma once

#include "Containers/Map.h"
#include "Widgets/Views/STableRow.h"

/**
 * A list of items, which are shared pointers or objects. The caller keeps the array and tells of changes by RequestListRefresh.
 *
 * One item may be selected. Every selection is told, by whomever it was made, even that of the one that was selected before.
 */
template <typename ItemType>
class SListView : public STableViewBase
{
public:
	using FOnGenerateRow = TDelegate<TSharedRef<ITableRow>(ItemType, const TSharedRef<STableViewBase>&)>;
	using FOnSelectionChanged = TDelegate<void(ItemType, ESelectInfo::Type)>;
	using FOnMouseButtonClick = TDelegate<void(ItemType)>;

	SLATE_BEGIN_ARGS(SListView) : _SelectionMode(ESelectionMode::Single) {}
	SLATE_ARGUMENT(const TArray<ItemType>*, ListItemsSource)
	SLATE_EVENT(FOnGenerateRow, OnGenerateRow)
	/** Without an item when nothing is selected any more. */
	SLATE_EVENT(FOnSelectionChanged, OnSelectionChanged)
	SLATE_EVENT(FOnMouseButtonClick, OnMouseButtonClick)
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
		CanSelect = arguments._SelectionMode != ESelectionMode::None;
		ScrollBar = arguments._ExternalScrollbar;
		if (!ScrollBar)
		{
			ScrollBar = SNew(SScrollBar).Style(arguments._ScrollBarStyle);
		}
	}

	void SetItemsSource(const TArray<ItemType>* source)
	{
		ItemsSource = source;
		RequestListRefresh();
	}
	/** The row of an item; none when it is scrolled away or was not made yet. */
	TSharedPtr<ITableRow> WidgetFromItem(const ItemType& item) const
	{
		const TSharedRef<ITableRow>* const row = RowByItem.Find(item);
		return row ? TSharedPtr<ITableRow>(*row) : nullptr;
	}
	/** Makes all rows anew. */
	void RebuildList()
	{
		RowByItem.Empty();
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
	TArray<ItemType> GetSelectedItems() const { return Selected; }
	int32 GetNumItemsSelected() const { return Selected.Num(); }
	bool IsItemSelected(const ItemType& item) const { return Selected.Contains(item); }
	void RequestScrollIntoView(const ItemType& item) { ScrollTo(GetItemsToShow().IndexOfByKey(item)); }

	/** Arrows walk through the items; a key that means "yes" decides for the one that was reached. */
	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override
	{
		const TArray<ItemType> items = GetItemsToShow();
		const int32 at = Selected.IsEmpty() ? INDEX_NONE : items.IndexOfByKey(Selected[0]);
		if (at != INDEX_NONE && IsAcceptKey(event))
		{
			SetSelection(items[at], ESelectInfo::OnKeyPress);
			return FReply::Handled();
		}
		const int32 next = at + (event.GetKey() == EKeys::Down ? 1 : event.GetKey() == EKeys::Up ? -1 : 0);
		if (next == at || !items.IsValidIndex(next))
		{
			return FReply::Unhandled();
		}
		SetSelection(items[next], ESelectInfo::OnNavigation);
		ScrollTo(next);
		return FReply::Handled();
	}

protected:
	virtual TArray<ItemType> GetItemsToShow() const { return ItemsSource ? *ItemsSource : TArray<ItemType>(); }
	TArray<TSharedRef<SWidget>> MakeRows(int32 first, int32 count) override
	{
		const TArray<ItemType> items = GetItemsToShow();
		const TMap<ItemType, TSharedRef<ITableRow>> old = MoveTemp(RowByItem);
		RowByItem.Empty();
		TArray<TSharedRef<SWidget>> rows;
		first = FMath::Clamp(first, 0, FMath::Max(0, items.Num() - count));
		for (int32 index = first; index < items.Num() && rows.Num() < count; ++index)
		{
			const ItemType& item = items[index];
			if (!RowByItem.Contains(item))
			{
				const TSharedRef<ITableRow>* const known = old.Find(item);
				const TSharedRef<ITableRow> row = known ? *known : MakeRow(item);
				RowByItem.Add(item, row);
				rows.Add(row->AsWidget());
			}
		}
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
	TSharedRef<ITableRow> MakeRow(const ItemType& item)
	{
		const TSharedRef<STableViewBase> self = StaticCastSharedRef<STableViewBase>(AsShared());
		if (OnGenerateRow.IsBound())
		{
			return OnGenerateRow.Execute(item, self);
		}
		return SNew(STableRow<ItemType>, self);
	}

	FOnGenerateRow OnGenerateRow;
	FOnSelectionChanged OnSelectionChanged;
	FOnMouseButtonClick OnMouseButtonClick;
	TMap<ItemType, TSharedRef<ITableRow>> RowByItem;
	/** One at most. */
	TArray<ItemType> Selected;
	bool CanSelect = true;
};
