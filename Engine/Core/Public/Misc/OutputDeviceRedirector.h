#pragma once

#include "Misc/OutputDevice.h"

/**
 * The log: hands each line to all devices that were added. Reached as GLog from any thread, at any time of the process.
 *
 * Devices that any thread may use get each line inside the writing statement, one line at a time; they must not wait for other
 * threads. The others get the lines of the game thread there too, and those of other threads at its next line or pump.
 */
class ENGINE_API FOutputDeviceRedirector final : public FOutputDevice
{
public:
	static FOutputDeviceRedirector* Get();

	/** The device must stay alive until it is removed. Adding it again changes nothing. */
	void AddOutputDevice(FOutputDevice* device);
	/** The device gets no more lines. One that only the game thread may use is removed there. */
	void RemoveOutputDevice(FOutputDevice* device);
	bool IsRedirectingTo(FOutputDevice* device) const;

	/** Hands the lines that other threads wrote to the devices of the game thread. Does nothing elsewhere. */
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
