#include "Misc/OutputDeviceRedirector.h"

#include "Containers/Array.h"
#include "Containers/String.h"
#include "Misc/CoreGlobals.h"
#include "Misc/ScopeLock.h"
#include "UObject/NameTypes.h"

struct FOutputDeviceRedirector::FState
{
	struct FLine
	{
		FString Text;
		ELogVerbosity::Type Verbosity;
		FName Category;
	};

	mutable FCriticalSection Section;
	TArray<FOutputDevice*> AnyThreadDevices;
	TArray<FOutputDevice*> GameThreadDevices;
	/** Lines of other threads that were not yet passed to GameThreadDevices. */
	TArray<FLine> Waiting;
};

FOutputDeviceRedirector::FOutputDeviceRedirector() : State(*new FState) {}

FOutputDeviceRedirector* FOutputDeviceRedirector::Get()
{
	// Never destroyed, because global objects write log lines in their destructors.
	static FOutputDeviceRedirector* log = new FOutputDeviceRedirector;
	return log;
}

void FOutputDeviceRedirector::AddOutputDevice(FOutputDevice* device)
{
	FScopeLock lock(&State.Section);
	(device->CanBeUsedOnAnyThread() ? State.AnyThreadDevices : State.GameThreadDevices).AddUnique(device);
}

void FOutputDeviceRedirector::RemoveOutputDevice(FOutputDevice* device)
{
	FScopeLock lock(&State.Section);
	State.AnyThreadDevices.Remove(device);
	State.GameThreadDevices.Remove(device);
}

bool FOutputDeviceRedirector::IsRedirectingTo(FOutputDevice* device) const
{
	FScopeLock lock(&State.Section);
	return State.AnyThreadDevices.Contains(device) || State.GameThreadDevices.Contains(device);
}

void FOutputDeviceRedirector::Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category)
{
	const bool isGameThread = IsInGameThread();
	{
		FScopeLock lock(&State.Section);
		for (FOutputDevice* device : State.AnyThreadDevices)
		{
			device->Serialize(text, verbosity, category);
		}
		if (State.GameThreadDevices.IsEmpty())
		{
			return;
		}
		if (!isGameThread)
		{
			State.Waiting.Add({text, verbosity, category});
			return;
		}
	}
	FlushThreadedLogs();
	WriteOnGameThread(text, verbosity, category);
}

void FOutputDeviceRedirector::FlushThreadedLogs()
{
	if (!IsInGameThread())
	{
		return;
	}
	TArray<FState::FLine> lines;
	{
		FScopeLock lock(&State.Section);
		lines = MoveTemp(State.Waiting);
	}
	for (const FState::FLine& line : lines)
	{
		WriteOnGameThread(*line.Text, line.Verbosity, line.Category);
	}
}

void FOutputDeviceRedirector::WriteOnGameThread(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category)
{
	// Releases the lock first, because a device may remove itself or wait for threads that write to the log.
	TArray<FOutputDevice*, TInlineAllocator<8>> devices;
	{
		FScopeLock lock(&State.Section);
		devices = State.GameThreadDevices;
	}
	for (FOutputDevice* device : devices)
	{
		if (IsRedirectingTo(device))
		{
			device->Serialize(text, verbosity, category);
		}
	}
}

void FOutputDeviceRedirector::Flush()
{
	FlushThreadedLogs();
	FScopeLock lock(&State.Section);
	for (FOutputDevice* device : State.AnyThreadDevices)
	{
		device->Flush();
	}
}
