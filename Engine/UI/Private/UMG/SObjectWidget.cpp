#include "Slate/SObjectWidget.h"

#include "Blueprint/UserWidget.h"
#include "Slate/SObjectTableRow.h"

void SObjectWidget::Construct(const FArguments& arguments, UUserWidget* widget)
{
	Widget = widget;
	ChildSlot[arguments._Content.Widget];
}

SObjectWidget::~SObjectWidget()
{
	if (UUserWidget* const widget = Widget.Get())
	{
		widget->ReleaseSlateResources(true);
	}
}

void SObjectWidget::AddReferencedObjects(FReferenceCollector& collector)
{
	// Keeps the user widget alive only while it is on screen, because it also keeps this widget alive.
	if (UUserWidget* widget = IsOnScreen() ? Widget.Get() : nullptr)
	{
		collector.AddReferencedObject(widget);
	}
}

FString SObjectWidget::GetReferencerName() const
{
	return TEXT("SObjectWidget");
}

void SObjectWidget::Tick(const FGeometry& geometry, const double, const float deltaTime)
{
	if (UUserWidget* const widget = Widget.Get())
	{
		widget->NativeTick(geometry, deltaTime);
	}
}

void SObjectWidget::OnScreenEntered()
{
	UUserWidget* const widget = Widget.Get();
	if (widget && !Exchange(widget->bIsConstructed, true))
	{
		widget->NativePreConstruct();
		widget->NativeConstruct();
	}
}

void SObjectWidget::OnScreenLeft()
{
	UUserWidget* const widget = Widget.Get();
	if (widget && Exchange(widget->bIsConstructed, false))
	{
		widget->NativeDestruct();
	}
}

FReply SObjectWidget::OnPreviewKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	UUserWidget* const widget = Widget.Get();
	return widget ? widget->NativeOnPreviewKeyDown(geometry, event) : FReply::Unhandled();
}

FReply SObjectWidget::OnKeyDown(const FGeometry& geometry, const FKeyEvent& event)
{
	UUserWidget* const widget = Widget.Get();
	return widget ? widget->NativeOnKeyDown(geometry, event) : FReply::Unhandled();
}

FReply SObjectWidget::OnKeyUp(const FGeometry& geometry, const FKeyEvent& event)
{
	UUserWidget* const widget = Widget.Get();
	return widget ? widget->NativeOnKeyUp(geometry, event) : FReply::Unhandled();
}

FReply SObjectWidget::OnPreviewMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	UUserWidget* const widget = Widget.Get();
	return widget ? widget->NativeOnPreviewMouseButtonDown(geometry, event) : FReply::Unhandled();
}

FReply SObjectWidget::OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	UUserWidget* const widget = Widget.Get();
	return widget ? widget->NativeOnMouseButtonDown(geometry, event) : FReply::Unhandled();
}

FReply SObjectWidget::OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event)
{
	UUserWidget* const widget = Widget.Get();
	return widget ? widget->NativeOnMouseButtonUp(geometry, event) : FReply::Unhandled();
}

void SObjectWidget::OnMouseEnter(const FGeometry& geometry, const FPointerEvent& event)
{
	if (UUserWidget* const widget = Widget.Get())
	{
		widget->NativeOnMouseEnter(geometry, event);
	}
}

void SObjectWidget::OnMouseLeave(const FPointerEvent& event)
{
	if (UUserWidget* const widget = Widget.Get())
	{
		widget->NativeOnMouseLeave(event);
	}
}

FReply SObjectWidget::OnFocusReceived(const FGeometry& geometry, const FFocusEvent& event)
{
	UUserWidget* const widget = Widget.Get();
	return widget ? widget->NativeOnFocusReceived(geometry, event) : FReply::Unhandled();
}

void SObjectWidget::OnFocusLost(const FFocusEvent& event)
{
	if (UUserWidget* const widget = Widget.Get())
	{
		widget->NativeOnFocusLost(event);
	}
}

void SObjectWidget::OnFocusChanging(const FWeakWidgetPath& previous, const FWidgetPath& next, const FFocusEvent& event)
{
	if (UUserWidget* const widget = Widget.Get())
	{
		widget->NativeOnFocusChanging(previous, next, event);
	}
}

bool SObjectWidget::SupportsKeyboardFocus() const
{
	const UUserWidget* const widget = Widget.Get();
	return widget && widget->IsFocusable();
}

void SObjectTableRow::Construct(const FArguments& arguments, UUserWidget* widget, const TSharedRef<STableViewBase>& table)
{
	Table = table;
	SObjectWidget::Construct(SObjectWidget::FArguments()[arguments._Content.Widget], widget);
}

FReply SObjectTableRow::OnMouseButtonDown(const FGeometry& geometry, const FPointerEvent& event)
{
	const FReply reply = SObjectWidget::OnMouseButtonDown(geometry, event);
	const TSharedPtr<STableViewBase> table = Table.Pin();
	return reply.IsEventHandled() ? reply : table ? table->OnRowPressed(*this, event) : FReply::Unhandled();
}

FReply SObjectTableRow::OnMouseButtonUp(const FGeometry& geometry, const FPointerEvent& event)
{
	const FReply reply = SObjectWidget::OnMouseButtonUp(geometry, event);
	const TSharedPtr<STableViewBase> table = Table.Pin();
	return reply.IsEventHandled() ? reply : table ? table->OnRowReleased(*this, event) : FReply::Unhandled();
}
