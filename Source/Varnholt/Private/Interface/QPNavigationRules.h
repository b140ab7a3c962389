#pragma once

#include "Components/Widget.h"

/** Calls the helper's DoNavigation whenever an arrow key or a stick would move the focus out of one of the widgets. */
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
