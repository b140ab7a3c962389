#pragma once

#include "Stranger.h"

#include <atomic>
#include <thread>

/** Strangers from many addresses of this computer. They attack a server without playing, until this object is destroyed. */
class FCrowd
{
public:
	explicit FCrowd(int port);
	~FCrowd();

	int64 GetNumSent() const { return NumSent; }

private:
	void Run();
	/** Replaces a stranger by another one, who sends something that is as expensive as possible for the server. */
	void Renew(TUniquePtr<FStranger>& stranger);
	TUniquePtr<INetTransport> OpenLine();

	const FNetAddress Server;
	int32 Turn = 0;
	std::atomic<int64> NumSent = 0;
	std::atomic<bool> IsOver = false;
	std::thread Thread;
};
