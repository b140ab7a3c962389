#pragma once

#include "Components/Widget.h"

/** Whoever would leave one of the widgets with an arrow key or a stick goes where the helper's `DoNavigation` leads. */
inline void SetNavigationRules(UObject* helper, const TArray<UWidget*>& widgets)
{
	FCustomWidgetNavigationDelegate rule;
	rule.BindUFunction(helper, TEXT("DoNavigation"));
	for (UWidget* const widget : widgets)
	{
		for (const EUINavigation direction : {EUINavigation::Down, EUINavigation::Up, EUINavigation::Left, EUINavigation::Right})
		{
			if (widget)
			{
				widget->SetNavigationRuleCustomBoundary(direction, rule);
			}
		}
	}
}
