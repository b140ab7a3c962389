#pragma once

#include "Containers/Array.h"
#include "Templates/SharedPointer.h"

class SWidget;

/** The widgets from the window down to one of them. */
class ENGINE_API FWidgetPath
{
public:
	/** Empty when something on the way cannot be seen. */
	static FWidgetPath To(const TSharedPtr<SWidget>& widget);

	bool IsValid() const { return !Widgets.IsEmpty(); }
	bool ContainsWidget(const SWidget* widget) const;
	TSharedPtr<SWidget> GetLastWidget() const { return IsValid() ? TSharedPtr<SWidget>(Widgets.Last()) : nullptr; }

	TArray<TSharedRef<SWidget>> Widgets;
};

/** The same without keeping them alive. */
class ENGINE_API FWeakWidgetPath
{
public:
	FWeakWidgetPath() = default;
	explicit FWeakWidgetPath(const FWidgetPath& path);

	/** As much of it as is still there, from the window down. */
	FWidgetPath ToWidgetPath() const;
	TSharedPtr<SWidget> GetLastWidget() const { return Widgets.IsEmpty() ? nullptr : Widgets.Last().Pin(); }

	TArray<TWeakPtr<SWidget>> Widgets;
};
