#pragma once

#include "Containers/Set.h"
#include "Framework/Application/SlateApplication.h"
#include "Widgets/Views/SListView.h"

/**
 * A list whose items can have children. If an item is expanded, its children are shown below it. The right key expands the selected item,
 * and the left key collapses it.
 */
template <typename ItemType>
class STreeView : public SListView<ItemType>
{
	using Super = SListView<ItemType>;

public:
	using FOnGetChildren = TDelegate<void(ItemType, TArray<ItemType>&)>;
	using typename Super::FOnGenerateRow;
	using typename Super::FOnMouseButtonClick;
	using typename Super::FOnSelectionChanged;

	SLATE_BEGIN_ARGS(STreeView) : _SelectionMode(ESelectionMode::Single) {}
	SLATE_ARGUMENT(const TArray<ItemType>*, TreeItemsSource)
	SLATE_EVENT(FOnGenerateRow, OnGenerateRow)
	SLATE_EVENT(FOnGetChildren, OnGetChildren)
	SLATE_EVENT(FOnSelectionChanged, OnSelectionChanged)
	SLATE_EVENT(FOnMouseButtonClick, OnMouseButtonClick)
	SLATE_ARGUMENT(ESelectionMode::Type, SelectionMode)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments)
	{
		OnGetChildren = arguments._OnGetChildren;
		Super::Construct(typename Super::FArguments()
							 .ListItemsSource(arguments._TreeItemsSource)
							 .OnGenerateRow(arguments._OnGenerateRow)
							 .OnSelectionChanged(arguments._OnSelectionChanged)
							 .OnMouseButtonClick(arguments._OnMouseButtonClick)
							 .SelectionMode(arguments._SelectionMode));
	}

	void RequestTreeRefresh() { Super::RequestListRefresh(); }

	void SetItemExpansion(const ItemType& item, bool isExpanded)
	{
		if (isExpanded)
		{
			Expanded.Add(item);
		}
		else
		{
			Expanded.Remove(item);
		}
		RequestTreeRefresh();
	}
	bool IsItemExpanded(const ItemType& item) const { return Expanded.Contains(item); }
	void ClearExpandedItems()
	{
		Expanded.Empty();
		RequestTreeRefresh();
	}

	FReply OnKeyDown(const FGeometry& geometry, const FKeyEvent& event) override
	{
		const EUINavigation direction = FSlateApplication::Get().GetNavigationDirectionFromKey(event);
		const TArray<ItemType> selected = Super::GetSelectedItems();
		const bool expand = direction == EUINavigation::Right;
		if (selected.IsEmpty() || (!expand && direction != EUINavigation::Left) || IsItemExpanded(selected[0]) == expand ||
			GetChildren(selected[0]).IsEmpty())
		{
			return Super::OnKeyDown(geometry, event);
		}
		SetItemExpansion(selected[0], expand);
		return FReply::Handled();
	}

protected:
	TArray<ItemType> GetItemsToShow() const override { return Unfold(false); }
	TArray<ItemType> GetAllItems() const override { return Unfold(true); }

private:
	TArray<ItemType> GetChildren(const ItemType& item) const
	{
		TArray<ItemType> children;
		OnGetChildren.ExecuteIfBound(item, children);
		return children;
	}
	/** Returns the items in the order of their rows: each item before its children. `all` includes children of collapsed items. */
	TArray<ItemType> Unfold(bool all) const
	{
		TArray<ItemType> items;
		for (const ItemType& item : Super::GetAllItems())
		{
			Unfold(item, all, items);
		}
		return items;
	}
	void Unfold(const ItemType& item, bool all, TArray<ItemType>& items) const
	{
		items.Add(item);
		if (all || Expanded.Contains(item))
		{
			for (const ItemType& child : GetChildren(item))
			{
				Unfold(child, all, items);
			}
		}
	}

	FOnGetChildren OnGetChildren;
	TSet<ItemType> Expanded;
};
