#pragma once

#include "Framework/Application/NavigationConfig.h"

/**
 * Disables focus navigation with the tab and arrow keys, because the widgets move the focus themselves. Only the virtual accept and back
 * keys keep their meaning.
 */
class VARNHOLT_API FQPNavigationConfig : public FNavigationConfig
{
public:
	FQPNavigationConfig();
	EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const override;
};
