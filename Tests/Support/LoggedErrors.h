#pragma once

#include "Containers/String.h"
#include "Misc/CoreGlobals.h"
#include "Misc/OutputDeviceRedirector.h"

/** Collects the errors that are logged during its lifetime. */
class FLoggedErrors final : public FOutputDevice
{
public:
	FLoggedErrors() { GLog->AddOutputDevice(this); }
	~FLoggedErrors() override { GLog->RemoveOutputDevice(this); }
	void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override
	{
		if (verbosity <= ELogVerbosity::Error)
		{
			Text += text;
		}
	}

	FString Text;
};
