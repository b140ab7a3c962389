#pragma once

#include "Input/Events.h"
#include "Types/SlateEnums.h"

/** Keys for moving the focus, and for accept and back. The switches only determine whether keys move the focus. */
class ENGINE_API FNavigationConfig : public TSharedFromThis<FNavigationConfig>
{
public:
	virtual ~FNavigationConfig() = default;

	/** Ignores the switches below, because popups use this function to let arrow keys through. */
	virtual EUINavigation GetNavigationDirectionFromKey(const FKeyEvent& event) const;
	virtual EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const;

	bool bTabNavigation = true;
	bool bKeyNavigation = true;
	bool bAnalogNavigation = true;
};
