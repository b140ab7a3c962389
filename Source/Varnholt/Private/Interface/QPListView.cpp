#include "Interface/QPListView.h"

#include "Interface/QPGenericListModel.h"
#include "Styling/AppStyle.h"
#include "Templates/Casts.h"

namespace
{
	/** List view that stores the style of its scroll bar, because the scroll bar only keeps a pointer to the style. */
	template <typename ItemType>
	class SQPListView : public SListView<ItemType>
	{
	public:
		void SetBarStyle(const FScrollBarStyle& style)
		{
			BarStyle = style;
			if (this->ScrollBar)
			{
				this->ScrollBar->SetStyle(&BarStyle);
			}
		}

	private:
		FScrollBarStyle BarStyle;
	};
}

UQPListView::UQPListView() : mWidgetBarStyle(FAppStyle::Get().GetWidgetStyle<FScrollBarStyle>("ScrollBar")) {}

TSharedRef<STableViewBase> UQPListView::RebuildListWidget()
{
	const TSharedRef<SQPListView<UObject*>> list = ConstructListView<SQPListView>();
	list->SetBarStyle(mWidgetBarStyle);
	return list;
}

TSubclassOf<UUserWidget> UQPGenericListView::GetDesiredEntryClassForItem(UObject* item) const
{
	const UQPGenericListItemDescriptor* const entry = Cast<UQPGenericListItemDescriptor>(item);
	const bool knowsItsWidget =
		IsValid(entry) && entry->mWidgetClass && entry->mWidgetClass->IsChildOf(UUserWidget::StaticClass());
	return knowsItsWidget ? TSubclassOf<UUserWidget>(entry->mWidgetClass.Get()) : Super::GetDesiredEntryClassForItem(item);
}
