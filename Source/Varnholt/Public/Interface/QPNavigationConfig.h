#pragma once

#include "Framework/Application/NavigationConfig.h"

/** Widgets move the focus themselves; only the two keys that stand for "yes" and "no" on every platform mean anything. */
class VARNHOLT_API FQPNavigationConfig : public FNavigationConfig
{
public:
	FQPNavigationConfig();
	EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const override;
};
