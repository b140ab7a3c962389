#pragma once

#include "Misc/OutputDevice.h"

/**
 * The log: hands each line to all devices that were added. Reached as GLog from any thread, at any time of the process.
 *
 * Devices that take lines on any thread get them inside the writing statement. The others get them there too when the game
 * thread writes, and with the next turn of the game thread's tasks, in order, when another thread does.
 */
class ENGINE_API FOutputDeviceRedirector final : public FOutputDevice
{
public:
	static FOutputDeviceRedirector* Get();

	/** The device must stay alive until it is removed. Adding it again changes nothing. */
	void AddOutputDevice(FOutputDevice* device);
	/** After this returns, no thread is inside the device. */
	void RemoveOutputDevice(FOutputDevice* device);
	bool IsRedirectingTo(FOutputDevice* device);

	/** Hands the lines that other threads wrote to the devices of the game thread. Only the game thread calls this. */
	void FlushThreadedLogs();

	void Serialize(const TCHAR* text, ELogVerbosity::Type verbosity, const FName& category) override;
	void Flush() override;
	bool CanBeUsedOnAnyThread() const override { return true; }
	bool CanBeUsedOnMultipleThreads() const override { return true; }

private:
	FOutputDeviceRedirector();

	struct FState;
	FState* State;
};

#define GLog FOutputDeviceRedirector::Get()
