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
	/** Sets how many rows are visible and therefore created. By default, there is a row for each item. */
	void SetRoomForRows(int32 count);

	FReply OnRowPressed(ITableRow& row, const FPointerEvent& event);
	FReply OnRowReleased(ITableRow& row, const FPointerEvent& event);

	bool SupportsKeyboardFocus() const override { return true; }
	/** Scrolls by one row for each notch of the mouse wheel. */
	FReply OnMouseWheel(const FGeometry& geometry, const FPointerEvent& event) override;
	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override;

protected:
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;
	/** Returns `count` rows from the item at index `first`, and creates missing ones. Reduces `first` if too few items follow. */
	virtual TArray<TSharedRef<SWidget>> MakeRows(int32& first, int32 count) = 0;
	virtual void OnRowClicked(const ITableRow& row) = 0;
	void ScrollTo(int32 item);
	/** Returns the number of rows by which a key moves the selection down. Negative if it moves the selection up. */
	int32 GetStepsFor(const FKeyEvent& event) const;
	static bool IsAcceptKey(const FKeyEvent& event);

	TSharedPtr<SScrollBar> ScrollBar;

private:
	TArray<TSharedRef<SWidget>> Rows;
	int32 ScrollOffset = 0;
	int32 RoomForRows = TNumericLimits<int32>::Max();
	bool bIsRefreshPending = true;
};
