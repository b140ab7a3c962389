#pragma once

#include "Misc/OutputDevice.h"

/**
 * The log: passes each line to all devices that were added. Available as GLog, on any thread and at any time.
 *
 * A device that any thread may use is called by the thread that writes the line, one line at a time. It must not wait for
 * other threads. All other devices are called only on the game thread. They receive lines of other threads a little later,
 * when the game thread writes its next line or calls FlushThreadedLogs.
 */
class ENGINE_API FOutputDeviceRedirector final : public FOutputDevice
{
public:
	static FOutputDeviceRedirector* Get();

	/** The device must exist until it is removed. Adding it again has no effect. */
	void AddOutputDevice(FOutputDevice* device);
	/** The device receives no more lines. A device that only the game thread may use has to be removed on the game thread. */
	void RemoveOutputDevice(FOutputDevice* device);
	bool IsRedirectingTo(FOutputDevice* device) const;

	/** Passes pending lines of other threads to the devices that need the game thread. Does nothing if called on another thread. */
	void FlushThreadedLogs();

	void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override;
	void Flush() override;
	bool CanBeUsedOnAnyThread() const override { return true; }

private:
	struct FState;

	FOutputDeviceRedirector();
	void WriteOnGameThread(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category);

	FState& State;
};

#define GLog FOutputDeviceRedirector::Get()
