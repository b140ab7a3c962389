#pragma once

#include "Input/Events.h"
#include "Types/SlateEnums.h"

/** Keys that move the focus, and keys for accept and back. The bool members determine which groups of keys may move the focus. */
class ENGINE_API FNavigationConfig : public TSharedFromThis<FNavigationConfig>
{
public:
	virtual ~FNavigationConfig() = default;

	/**
	 * Returns the direction for a key, whatever the values of the members below are. Popups use this function to recognize arrow keys,
	 * which they do not handle themselves.
	 */
	virtual EUINavigation GetNavigationDirectionFromKey(const FKeyEvent& event) const;
	virtual EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const;

	bool bTabNavigation = true;
	bool bKeyNavigation = true;
	/** For the D-pad and the stick of a gamepad. */
	bool bAnalogNavigation = true;
};
