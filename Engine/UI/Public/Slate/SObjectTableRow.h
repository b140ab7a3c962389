#pragma once

#include "Slate/SObjectWidget.h"
#include "Widgets/Views/STableViewBase.h"

/**
 * A list row that shows a user widget. Has to be created with the type name ObjectTableRowT, because other code recognizes the row by this
 * name.
 */
class ENGINE_API SObjectTableRow : public SObjectWidget, public ITableRow
{
	SLATE_BEGIN_ARGS(SObjectTableRow) {}
	SLATE_DEFAULT_SLOT(FArguments, Content)
	SLATE_END_ARGS()

	void Construct(const FArguments& arguments, UUserWidget* widget, const TSharedRef<STableViewBase>& table);

	TSharedRef<SWidget> AsWidget() override { return AsShared(); }
	FReply OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event) override;
	FReply OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event) override;

private:
	TWeakPtr<STableViewBase> Table;
};
using ObjectTableRowT = SObjectTableRow;
