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
	const TArray<TSharedRef<SWidget>> old = Exchange(Rows, MakeRows());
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

int32 STableViewBase::GetStepsFor(const FKeyEvent& event) const
{
	constexpr int32 all = TNumericLimits<int32>::Max();
	const FKey& key = event.GetKey();
	if (key == EKeys::Home || key == EKeys::PageUp)
	{
		return -all;
	}
	if (key == EKeys::End || key == EKeys::PageDown)
	{
		return all;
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
