#pragma once

#include "Settings/QPSettings.h"
#include "QPFactoryClipboardSettings.generated.h"

/** Settings that a player can copy from one building to another. Each kind of building has its own subclass. */
UCLASS(Abstract)
class VARNHOLT_API UQPFactoryClipboardSettings : public UQPSettings
{
	GENERATED_BODY()
};
