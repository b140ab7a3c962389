#pragma once

#include "Widgets/Layout/SScrollBar.h"
#include "Widgets/SCompoundWidget.h"

/** A row that shows an item of a list. */
class ITableRow
{
public:
	virtual ~ITableRow() = default;
	virtual TSharedRef<SWidget> AsWidget() = 0;
};

/** Base class of lists with one row for each item. Refreshes happen in the next frame. Subclasses store the items. */
class ENGINE_API STableViewBase : public SWidget
{
public:
	STableViewBase();

	void RequestListRefresh() { bIsRefreshPending = true; }
	bool IsPendingRefresh() const { return bIsRefreshPending; }
	/** Immediately creates the rows, instead of in the next frame. */
	void RefreshNow();

	FReply OnRowPressed(ITableRow& row, const FPointerEvent& event);
	FReply OnRowReleased(ITableRow& row, const FPointerEvent& event);

	bool SupportsKeyboardFocus() const override { return true; }
	/** Handles the mouse wheel, so that it does not reach the game behind the list. */
	FReply OnMouseWheel(const FGeometry&, const FPointerEvent&) override { return FReply::Handled(); }
	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override;

protected:
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;
	/** Returns the rows of all items, and creates missing ones. */
	virtual TArray<TSharedRef<SWidget>> MakeRows() = 0;
	virtual void OnRowClicked(const ITableRow& row) = 0;
	/** Returns the number of rows by which a key moves the selection down. Negative if it moves the selection up. */
	int32 GetStepsFor(const FKeyEvent& event) const;
	static bool IsAcceptKey(const FKeyEvent& event);

	TSharedPtr<SScrollBar> ScrollBar;

private:
	TArray<TSharedRef<SWidget>> Rows;
	bool bIsRefreshPending = true;
};
