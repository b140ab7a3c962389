#include "Widgets/SWidget.h"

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
	return bIsOnScreen && FSlateApplication::IsInitialized() && FSlateApplication::Get().GetKeyboardFocusedWidget().Get() == this;
}

void SWidget::SetNavigationRule(EUINavigation direction, FNavigationRule rule)
{
	NavigationRules.RemoveAll([direction](const auto& entry) { return entry.Key == direction; });
	NavigationRules.Emplace(direction, MoveTemp(rule));
}

const SWidget::FNavigationRule* SWidget::FindNavigationRule(EUINavigation direction) const
{
	const auto* const entry = NavigationRules.FindByPredicate([direction](const auto& each) { return each.Key == direction; });
	return entry ? &entry->Value : nullptr;
}

void SWidget::AssignParentWidget(const TSharedPtr<SWidget>& parent)
{
	ParentWidget = parent;
	SetOnScreen(parent && parent->IsOnScreen());
}

void SWidget::SetOnScreen(bool isOnScreen)
{
	if (Exchange(bIsOnScreen, isOnScreen) == isOnScreen)
	{
		return;
	}
	// Keeps this widget alive, because the functions that are called below may remove it from the tree.
	const TSharedRef<SWidget> held = AsShared();
	if (!isOnScreen)
	{
		if (FSlateApplication::IsInitialized())
		{
			FSlateApplication::Get().NoteWidgetLeft(*this);
		}
		OnScreenLeft();
	}
	TArray<TSharedRef<SWidget>> children;
	ForEachChild([&children](const TSharedRef<SWidget>& child) { children.Add(child); });
	for (const TSharedRef<SWidget>& child : children)
	{
		if (child->GetParentWidget().Get() == this)
		{
			child->SetOnScreen(bIsOnScreen);
		}
	}
	if (isOnScreen && bIsOnScreen)
	{
		if (bCanTick && FSlateApplication::IsInitialized())
		{
			FSlateApplication::Get().StartTicking(*this);
		}
		OnScreenEntered();
	}
}

bool SWidget::IsShownByParent() const
{
	const TSharedPtr<SWidget> parent = GetParentWidget();
	return GetVisibility().IsVisible() && (!parent || parent->ValidatePathToChild(this));
}

bool SWidget::IsShown() const
{
	const TSharedPtr<SWidget> parent = GetParentWidget();
	return IsShownByParent() && (!parent || parent->IsShown());
}

FSlotBase::FSlotBase(FSlotBase&& other) noexcept : Widget(Exchange(other.Widget, SNullWidget::NullWidget))
{
	check(!other.Owner);
}

FSlotBase::~FSlotBase()
{
	LetGo(Widget);
}

void FSlotBase::SetOwner(SWidget* owner)
{
	Owner = owner;
	TakeIn();
}

void FSlotBase::TakeIn()
{
	if (Owner && Widget != SNullWidget::NullWidget)
	{
		Widget->AssignParentWidget(Owner->AsShared());
	}
}

void FSlotBase::LetGo(const TSharedRef<SWidget>& widget) const
{
	// Sets the parent of the widget to null, unless the widget already has another parent.
	const TSharedPtr<SWidget> parent = widget->GetParentWidget();
	if (widget != SNullWidget::NullWidget && (!parent || parent.Get() == Owner))
	{
		widget->AssignParentWidget(nullptr);
	}
}

void FSlotBase::AttachWidget(const TSharedRef<SWidget>& widget)
{
	if (widget != Widget)
	{
		DetachWidget();
		Widget = widget;
		TakeIn();
	}
}

TSharedRef<SWidget> FSlotBase::DetachWidget()
{
	const TSharedRef<SWidget> widget = Exchange(Widget, SNullWidget::NullWidget);
	LetGo(widget);
	return widget;
}

void SCompoundWidget::ForEachChild(TFunctionRef<void(const TSharedRef<SWidget>&)> visit) const
{
	visit(ChildSlot.GetWidget());
}

FWidgetPath FWidgetPath::To(const TSharedPtr<SWidget>& widget)
{
	FWidgetPath path;
	if (!widget || !widget->IsOnScreen())
	{
		return path;
	}
	for (TSharedPtr<SWidget> each = widget; each; each = each->GetParentWidget())
	{
		if (!each->IsShownByParent())
		{
			return FWidgetPath();
		}
		path.Widgets.Insert({each.ToSharedRef(), each->GetTickSpaceGeometry()}, 0);
	}
	return path;
}

bool FWidgetPath::ContainsWidget(const SWidget* widget) const
{
	return Widgets.ContainsByPredicate([widget](const FArrangedWidget& each) { return &each.Widget.Get() == widget; });
}

FWeakWidgetPath::FWeakWidgetPath(const FWidgetPath& path)
{
	for (const FArrangedWidget& arranged : path.Widgets)
	{
		Widgets.Add(arranged.Widget);
	}
}

FWidgetPath FWeakWidgetPath::ToWidgetPath() const
{
	FWidgetPath path;
	TSharedPtr<SWidget> parent;
	for (const TWeakPtr<SWidget>& weak : Widgets)
	{
		const TSharedPtr<SWidget> widget = weak.Pin();
		if (!widget || widget->GetParentWidget() != parent || !widget->IsShownByParent())
		{
			break;
		}
		path.Widgets.Add({widget.ToSharedRef(), widget->GetTickSpaceGeometry()});
		parent = widget;
	}
	return path;
}

bool FWeakWidgetPath::ContainsWidget(const SWidget* widget) const
{
	return Widgets.ContainsByPredicate([widget](const TWeakPtr<SWidget>& each) { return each.HasSameObject(widget); });
}
