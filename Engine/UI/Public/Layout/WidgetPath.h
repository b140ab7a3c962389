#pragma once

#include "Containers/Array.h"
#include "Layout/Geometry.h"
#include "Templates/SharedPointer.h"

class SWidget;

struct FArrangedWidget
{
	TSharedRef<SWidget> Widget;
	FGeometry Geometry;
};

/** The widgets from the window to a certain widget. All of them are visible. */
class ENGINE_API FWidgetPath
{
public:
	/** Returns the path from the window to `widget`. Empty if the widget or a parent is hidden, or if there is no window. */
	static FWidgetPath To(const TSharedPtr<SWidget>& widget);

	bool IsValid() const { return !Widgets.IsEmpty(); }
	bool ContainsWidget(const SWidget* widget) const;
	TSharedPtr<SWidget> GetLastWidget() const { return IsValid() ? TSharedPtr<SWidget>(Widgets.Last().Widget) : nullptr; }

	TArray<FArrangedWidget> Widgets;
};

/** Like FWidgetPath, but does not keep the widgets alive. */
class ENGINE_API FWeakWidgetPath
{
public:
	FWeakWidgetPath() = default;
	explicit FWeakWidgetPath(const FWidgetPath& path);

	/** Returns the widgets from the window to the last one that still exists and is visible. */
	FWidgetPath ToWidgetPath() const;
	TSharedPtr<SWidget> GetLastWidget() const { return Widgets.IsEmpty() ? nullptr : Widgets.Last().Pin(); }
	bool ContainsWidget(const SWidget* widget) const;

	TArray<TWeakPtr<SWidget>> Widgets;
};
