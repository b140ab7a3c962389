#pragma once

#include "Input/Events.h"
#include "Types/SlateEnums.h"

/** Keys for moving the focus, and for accept and back. The bool members determine which keys may move the focus. */
class ENGINE_API FNavigationConfig : public TSharedFromThis<FNavigationConfig>
{
public:
	virtual ~FNavigationConfig() = default;

	/** Does not depend on the members below, because popups use this function to recognize the arrow keys that they let through. */
	virtual EUINavigation GetNavigationDirectionFromKey(const FKeyEvent& event) const;
	virtual EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const;

	bool bTabNavigation = true;
	bool bKeyNavigation = true;
	bool bAnalogNavigation = true;
};
