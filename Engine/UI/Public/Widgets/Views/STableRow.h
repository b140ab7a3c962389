#pragma once

#include "Widgets/Views/STableViewBase.h"

/** A row that can be clicked. */
class ENGINE_API STableRowBase : public SCompoundWidget, public ITableRow
{
public:
	TSharedRef<SWidget> AsWidget() override { return AsShared(); }
	void SetContent(const TSharedRef<SWidget>& content) { ChildSlot.AttachWidget(content); }
	const TSharedRef<SWidget>& GetContent() const { return ChildSlot.GetWidget(); }

	FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) override;

protected:
	TWeakPtr<STableViewBase> OwnerTable;
};

/** Default row for lists whose items have the type ItemType. Example: SNew(STableRow<FItem>, table)[content] */
template <typename ItemType>
class STableRow : public STableRowBase
{
	SLATE_BEGIN_ARGS(STableRow) {}
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_ARGUMENT(const FTableRowStyle*, Style)
	SLATE_ARGUMENT(FMargin, Padding)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments, const TSharedRef<STableViewBase>& table)
	{
		OwnerTable = table;
		ChildSlot.Padding(arguments._Padding)[arguments._Content.Widget];
	}
};

/** A row in the menu of a combo box. */
template <typename ItemType>
class SComboRow : public STableRow<ItemType>
{
};
