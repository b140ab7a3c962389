#pragma once

#include "Input/Events.h"
#include "Types/SlateEnums.h"

/** Which keys move the focus, and which mean "yes" and "no". The switches say only whether keys do move it. */
class ENGINE_API FNavigationConfig : public TSharedFromThis<FNavigationConfig>
{
public:
	virtual ~FNavigationConfig() = default;

	/** Answers whatever the switches say: popups ask so that arrow keys get through. */
	virtual EUINavigation GetNavigationDirectionFromKey(const FKeyEvent& event) const;
	virtual EUINavigationAction GetNavigationActionFromKey(const FKeyEvent& event) const;

	bool bTabNavigation = true;
	bool bKeyNavigation = true;
	bool bAnalogNavigation = true;
};
