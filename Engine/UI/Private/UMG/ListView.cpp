#include "Components/ListView.h"

#include "Blueprint/IUserObjectListEntry.h"
#include "Slate/SObjectTableRow.h"

TSharedRef<STableViewBase> UListView::RebuildListWidget()
{
	return ConstructListView<SListView>();
}

void UListView::ReleaseSlateResources(bool releaseChildren)
{
	Super::ReleaseSlateResources(releaseChildren);
	MyListView.Reset();
	EntryWidgets.Empty();
}

void UListView::SetListItems(const TArray<UObject*>& items)
{
	ListItems = items;
	RequestRefresh();
}

void UListView::AddItem(UObject* Item)
{
	if (Item)
	{
		ListItems.AddUnique(Item);
		RequestRefresh();
	}
}

void UListView::RemoveItem(UObject* Item)
{
	ListItems.Remove(Item);
	RequestRefresh();
}

void UListView::ClearListItems()
{
	ListItems.Empty();
	RequestRefresh();
}

void UListView::RequestRefresh()
{
	if (MyListView)
	{
		MyListView->RequestListRefresh();
	}
}

void UListView::SetSelectedItem(UObject* Item)
{
	if (MyListView)
	{
		MyListView->SetSelection(Item);
	}
}

UObject* UListView::GetSelectedItem() const
{
	return MyListView && MyListView->GetNumItemsSelected() > 0 ? MyListView->GetSelectedItems()[0] : nullptr;
}

void UListView::ScrollItemIntoView(UObject* Item)
{
	if (MyListView)
	{
		MyListView->RequestScrollIntoView(Item);
	}
}

void UListView::HandleSelectionChanged(UObject* item, ESelectInfo::Type)
{
	OnItemSelectionChanged.Broadcast(item);
}

TSharedRef<ITableRow> UListView::MakeRow(UObject* item, const TSharedRef<STableViewBase>& table)
{
	UUserWidget* const widget = CreateWidget(this, GetDesiredEntryClassForItem(item));
	if (!widget)
	{
		return SNew(STableRow<UObject*>, table);
	}
	EntryWidgets.Add(widget);
	const TSharedRef<SWidget> row =
		widget->TakeWidget([&](const TSharedRef<SWidget>& rebuilt) { return SNew(ObjectTableRowT, widget, table)[rebuilt]; });
	if (IUserObjectListEntry* const entry = Cast<IUserObjectListEntry>(widget))
	{
		entry->NativeOnListItemObjectSet(item);
	}
	return StaticCastSharedRef<ObjectTableRowT>(row);
}

static UUserWidget* GetEntryWidget(const TSharedRef<ITableRow>& row)
{
	const TSharedRef<SWidget> widget = row->AsWidget();
	return widget->GetType() == TEXT("ObjectTableRowT") ? static_cast<SObjectWidget&>(widget.Get()).GetWidgetObject() : nullptr;
}

void UListView::ReleaseRow(const TSharedRef<ITableRow>& row)
{
	EntryWidgets.Remove(GetEntryWidget(row));
}

UUserWidget* UListView::GetEntryWidgetFromItem(UObject* item) const
{
	const TSharedPtr<ITableRow> row = MyListView && item ? MyListView->WidgetFromItem(item) : nullptr;
	return row ? GetEntryWidget(row.ToSharedRef()) : nullptr;
}

void IUserObjectListEntry::NativeOnListItemObjectSet(UObject* item)
{
	Execute_OnListItemObjectSet(_getUObject(), item);
}
