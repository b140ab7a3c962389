#pragma once

#include "Misc/OutputDevice.h"

/**
 * The log. Passes each line to all devices that were added. Available as GLog, on any thread and at any time.
 *
 * A device that can be used on any thread is called by the thread that writes the line. Such a device must not wait for other threads. All
 * other devices are called only on the game thread. They receive the lines of other threads later: when the game thread writes its next
 * line or calls FlushThreadedLogs.
 */
class ENGINE_API FOutputDeviceRedirector final : public FOutputDevice
{
public:
	static FOutputDeviceRedirector* Get();

	/** Adds a device. It must exist until it is removed. Adding a device a second time has no effect. */
	void AddOutputDevice(FOutputDevice* device);
	/** Removes a device. A device that can only be used on the game thread has to be removed there. */
	void RemoveOutputDevice(FOutputDevice* device);
	bool IsRedirectingTo(FOutputDevice* device) const;

	/** Passes pending lines of other threads to the game thread's devices. Does nothing on other threads. */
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
