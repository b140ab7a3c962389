#pragma once

#include "Widgets/Layout/SScrollBar.h"
#include "Widgets/SCompoundWidget.h"

/** What a list shows for one item. */
class ITableRow
{
public:
	virtual ~ITableRow() = default;
	virtual TSharedRef<SWidget> AsWidget() = 0;
};

/** Shows one widget for each item, made in the frame after it was asked for. The kinds of lists know the items. */
class ENGINE_API STableViewBase : public SWidget
{
public:
	STableViewBase();

	void RequestListRefresh() { bIsRefreshPending = true; }
	bool IsPendingRefresh() const { return bIsRefreshPending; }
	/** Makes the rows at once, for those who cannot wait for the next frame. */
	void RefreshNow();
	/** There is no layout that would know: as many rows are made as somebody says, or all. */
	void SetRoomForRows(int32 count);

	// Rows hand over what the mouse does to them.

	FReply OnRowPressed(ITableRow& row, const FPointerEvent& event);
	FReply OnRowReleased(ITableRow& row, const FPointerEvent& event);

	bool SupportsKeyboardFocus() const override { return true; }
	/** A notch is a row. */
	FReply OnMouseWheel(const FGeometry& geometry, const FPointerEvent& event) override;
	void ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const override;

protected:
	void Tick(const FGeometry& geometry, const double currentTime, const float deltaTime) override;
	/** Makes what is missing of that many rows, and returns them in order. Where fewer follow, the first lies further up. */
	virtual TArray<TSharedRef<SWidget>> MakeRows(int32& first, int32 count) = 0;
	virtual void OnRowClicked(const ITableRow& row) = 0;
	void ScrollTo(int32 item);
	/** How many items a key leads down the list, or up if negative. */
	int32 GetStepsFor(const FKeyEvent& event) const;
	static bool IsAcceptKey(const FKeyEvent& event);

	TSharedPtr<SScrollBar> ScrollBar;

private:
	TArray<TSharedRef<SWidget>> Rows;
	int32 ScrollOffset = 0;
	int32 RoomForRows = TNumericLimits<int32>::Max();
	bool bIsRefreshPending = true;
};
