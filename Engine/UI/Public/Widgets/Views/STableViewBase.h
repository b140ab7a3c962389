#pragma once

#include "Widgets/Layout/SScrollBar.h"
#include "Widgets/SCompoundWidget.h"

/** Shows an item of a list. */
class ITableRow
{
public:
	virtual ~ITableRow() = default;
	virtual TSharedRef<SWidget> AsWidget() = 0;
};

/** Shows one row for each item. Rows are created in the frame after a refresh was requested. Subclasses store the items. */
class ENGINE_API STableViewBase : public SWidget
{
public:
	STableViewBase();

	void RequestListRefresh() { bIsRefreshPending = true; }
	bool IsPendingRefresh() const { return bIsRefreshPending; }
	/** Creates the rows at once instead of in the next frame. */
	void RefreshNow();
	/** Sets the number of rows that are created. There is no layout to compute it, so all rows are created by default. */
	void SetRoomForRows(int32 count);

	FReply OnRowPressed(ITableRow& row, const FPointerEvent& event);
	FReply OnRowReleased(ITableRow& row, const FPointerEvent& event);

	bool SupportsKeyboardFocus() const override { return true; }
	/** Scrolls by one row per notch. */
	FReply OnMouseWheel(const FGeometry& geometry, const FPointerEvent& event) override;
	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override;

protected:
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;
	/** Creates missing rows and returns `count` rows, starting with the item at `first`. If too few items follow, reduces `first`. */
	virtual TArray<TSharedRef<SWidget>> MakeRows(int32& first, int32 count) = 0;
	virtual void OnRowClicked(const ITableRow& row) = 0;
	void ScrollTo(int32 item);
	/** Returns by how many items a key moves down the list. Negative for up. */
	int32 GetStepsFor(const FKeyEvent& event) const;
	static bool IsAcceptKey(const FKeyEvent& event);

	TSharedPtr<SScrollBar> ScrollBar;

private:
	TArray<TSharedRef<SWidget>> Rows;
	int32 ScrollOffset = 0;
	int32 RoomForRows = TNumericLimits<int32>::Max();
	bool bIsRefreshPending = true;
};
