#include "Framework/Application/SlateApplication.h"
#include "Layout/WidgetPath.h"
#include "Widgets/SCompoundWidget.h"

namespace
{
	class SNothing : public SWidget
	{
	};
}

const TSharedRef<SWidget> SNullWidget::NullWidget = MakeShared<SNothing>();

SWidget::~SWidget() = default;

void SWidget::SetGeometry(const FGeometry& tickSpace, const FGeometry& paintSpace)
{
	TickSpaceGeometry = tickSpace;
	PaintSpaceGeometry = paintSpace;
}

bool SWidget::HasKeyboardFocus() const
{
	return FSlateApplication::IsInitialized() && FSlateApplication::Get().GetKeyboardFocusedWidget().Get() == this;
}

void SCompoundWidget::ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const
{
	if (Child)
	{
		visit(Child.ToSharedRef());
	}
}

void SCompoundWidget::SetChild(const TSharedPtr<SWidget>& child)
{
	if (Child)
	{
		Child->AssignParentWidget(nullptr);
	}
	Child = child;
	if (Child)
	{
		Child->AssignParentWidget(AsShared());
	}
}

FWidgetPath FWidgetPath::To(const TSharedPtr<SWidget>& widget)
{
	FWidgetPath path;
	for (TSharedPtr<SWidget> each = widget; each; each = each->GetParentWidget())
	{
		if (!IsVisible(each->GetVisibility()))
		{
			return FWidgetPath();
		}
		path.Widgets.Insert(each.ToSharedRef(), 0);
	}
	return path;
}

bool FWidgetPath::ContainsWidget(const SWidget* widget) const
{
	return Widgets.ContainsByPredicate([widget](const TSharedRef<SWidget>& each) { return &each.Get() == widget; });
}

FWeakWidgetPath::FWeakWidgetPath(const FWidgetPath& path)
{
	for (const TSharedRef<SWidget>& widget : path.Widgets)
	{
		Widgets.Add(widget);
	}
}

FWidgetPath FWeakWidgetPath::ToWidgetPath() const
{
	FWidgetPath path;
	for (const TWeakPtr<SWidget>& weak : Widgets)
	{
		const TSharedPtr<SWidget> widget = weak.Pin();
		if (!widget)
		{
			break;
		}
		path.Widgets.Add(widget.ToSharedRef());
	}
	return path;
}
