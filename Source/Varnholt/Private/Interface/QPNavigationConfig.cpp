#include "Interface/QPNavigationConfig.h"

#include "InputCoreTypes.h"

FQPNavigationConfig::FQPNavigationConfig()
{
	bTabNavigation = false;
	bKeyNavigation = false;
}

EUINavigationAction FQPNavigationConfig::GetNavigationActionFromKey(const FKeyEvent& event) const
{
	if (event.GetKey() == EKeys::Virtual_Accept)
	{
		return EUINavigationAction::Accept;
	}
	return event.GetKey() == EKeys::Virtual_Back ? EUINavigationAction::Back : EUINavigationAction::Invalid;
}
