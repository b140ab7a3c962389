#pragma once

#include "Containers/Set.h"
#include "Widgets/Views/SListView.h"

/** A list whose items have children, shown below them while they are expanded. */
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

	void SetTreeItemsSource(const TArray<ItemType>* source) { Super::SetItemsSource(source); }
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
	void GetExpandedItems(TSet<ItemType>& outItems) const { outItems = Expanded; }
	void ClearExpandedItems()
	{
		Expanded.Empty();
		RequestTreeRefresh();
	}

protected:
	/** Each with its children behind it. */
	TArray<ItemType> GetItemsToShow() const override
	{
		TArray<ItemType> shown;
		for (const ItemType& item : Super::GetItemsToShow())
		{
			Show(item, shown);
		}
		return shown;
	}

private:
	void Show(const ItemType& item, TArray<ItemType>& shown) const
	{
		shown.Add(item);
		if (Expanded.Contains(item))
		{
			TArray<ItemType> children;
			OnGetChildren.ExecuteIfBound(item, children);
			for (const ItemType& child : children)
			{
				Show(child, shown);
			}
		}
	}

	FOnGetChildren OnGetChildren;
	TSet<ItemType> Expanded;
};
