#pragma once

#include "Settings/QPSettings.h"
#include "QPFactoryClipboardSettings.generated.h"

/** What one building can pass on to another through a player's clipboard. Each kind of building has a class of its own. */
UCLASS(Abstract)
class VARNHOLT_API UQPFactoryClipboardSettings : public UQPSettings
{
	GENERATED_BODY()
};
