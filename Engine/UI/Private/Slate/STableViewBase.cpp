#include "Framework/Application/SlateApplication.h"
#include "Widgets/Views/STableRow.h"

STableViewBase::STableViewBase()
{
	SetCanTick(true);
}

void STableViewBase::ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const
{
	for (const TSharedRef<SWidget>& row : Rows)
	{
		visit(row);
	}
}

void STableViewBase::Tick(const FGeometry&, const double, const float)
{
	if (bIsRefreshPending)
	{
		RefreshNow();
	}
}

void STableViewBase::RefreshNow()
{
	bIsRefreshPending = false;
	const TArray<TSharedRef<SWidget>> old = Exchange(Rows, MakeRows(ScrollOffset, RoomForRows));
	for (const TSharedRef<SWidget>& row : old)
	{
		if (!Rows.Contains(row))
		{
			row->AssignParentWidget(nullptr);
		}
	}
	for (const TSharedRef<SWidget>& row : TArray<TSharedRef<SWidget>>(Rows))
	{
		if (row->GetParentWidget().Get() != this)
		{
			row->AssignParentWidget(AsShared());
		}
	}
}

void STableViewBase::SetRoomForRows(int32 count)
{
	RoomForRows = count;
	RequestListRefresh();
}

void STableViewBase::ScrollTo(int32 item)
{
	const int32 first = FMath::Clamp(ScrollOffset, item - RoomForRows + 1, item);
	if (item != INDEX_NONE && Exchange(ScrollOffset, first) != first)
	{
		RequestListRefresh();
	}
}

FReply STableViewBase::OnMouseWheel(const FGeometry&, const FPointerEvent& event)
{
	ScrollOffset = FMath::Max(0, ScrollOffset - FMath::RoundToInt(event.GetWheelDelta()));
	RequestListRefresh();
	return FReply::Handled();
}

int32 STableViewBase::GetStepsFor(const FKeyEvent& event) const
{
	constexpr int32 all = TNumericLimits<int32>::Max();
	const FKey& key = event.GetKey();
	const int32 page = FMath::Max(1, FMath::Min(RoomForRows, Rows.Num()) - 1);
	if (key == EKeys::Home || key == EKeys::End)
	{
		return key == EKeys::Home ? -all : all;
	}
	if (key == EKeys::PageUp || key == EKeys::PageDown)
	{
		return key == EKeys::PageUp ? -page : page;
	}
	const EUINavigation direction = FSlateApplication::Get().GetNavigationDirectionFromKey(event);
	return direction == EUINavigation::Up ? -1 : direction == EUINavigation::Down ? 1 : 0;
}

bool STableViewBase::IsAcceptKey(const FKeyEvent& event)
{
	return event.GetKey() == EKeys::Enter || event.GetKey() == EKeys::SpaceBar ||
		   FSlateApplication::Get().GetNavigationActionFromKey(event) == EUINavigationAction::Accept;
}

FReply STableViewBase::OnRowPressed(ITableRow& row, const FPointerEvent& event)
{
	return event.GetEffectingButton() == EKeys::LeftMouseButton ? FReply::Handled().CaptureMouse(row.AsWidget())
																: FReply::Unhandled();
}

FReply STableViewBase::OnRowReleased(ITableRow& row, const FPointerEvent& event)
{
	if (event.GetEffectingButton() != EKeys::LeftMouseButton)
	{
		return FReply::Unhandled();
	}
	if (FSlateApplication::Get().GetCursorUser()->IsWidgetUnderCursor(row.AsWidget()))
	{
		OnRowClicked(row);
	}
	return FReply::Handled().ReleaseMouseCapture();
}

FReply STableRowBase::OnMouseButtonDown(const FGeometry&, const FPointerEvent& event)
{
	const TSharedPtr<STableViewBase> table = OwnerTable.Pin();
	return table ? table->OnRowPressed(*this, event) : FReply::Unhandled();
}

FReply STableRowBase::OnMouseButtonUp(const FGeometry&, const FPointerEvent& event)
{
	const TSharedPtr<STableViewBase> table = OwnerTable.Pin();
	return table ? table->OnRowReleased(*this, event) : FReply::Unhandled();
}
