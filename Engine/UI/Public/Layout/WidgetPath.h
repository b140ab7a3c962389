#pragma once

#include "Containers/Array.h"
#include "Layout/Geometry.h"
#include "Templates/SharedPointer.h"

class SWidget;

/** A widget and where it lies. */
struct FArrangedWidget
{
	TSharedRef<SWidget> Widget;
	FGeometry Geometry;
};

/** The widgets from the window down to one of them, all of which can be seen. */
class ENGINE_API FWidgetPath
{
public:
	/** Empty when the widget is in no window, or something on the way cannot be seen. */
	static FWidgetPath To(const TSharedPtr<SWidget>& widget);

	bool IsValid() const { return !Widgets.IsEmpty(); }
	bool ContainsWidget(const SWidget* widget) const;
	TSharedPtr<SWidget> GetLastWidget() const { return IsValid() ? TSharedPtr<SWidget>(Widgets.Last().Widget) : nullptr; }

	TArray<FArrangedWidget> Widgets;
};

/** The same without keeping them alive. */
class ENGINE_API FWeakWidgetPath
{
public:
	FWeakWidgetPath() = default;
	explicit FWeakWidgetPath(const FWidgetPath& path);

	/** As much of it as can still be seen where it was, from the window down. */
	FWidgetPath ToWidgetPath() const;
	TSharedPtr<SWidget> GetLastWidget() const { return Widgets.IsEmpty() ? nullptr : Widgets.Last().Pin(); }
	bool ContainsWidget(const SWidget* widget) const;

	TArray<TWeakPtr<SWidget>> Widgets;
};
