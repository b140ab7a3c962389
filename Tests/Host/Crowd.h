#pragma once

#include "Stranger.h"

#include <atomic>
#include <thread>

/** Strangers from many addresses of this machine, who do to a server whatever they can without playing, as long as this lives. */
class FCrowd
{
public:
	explicit FCrowd(int port);
	~FCrowd();

	int64 GetNumSent() const { return NumSent; }

private:
	void Run();
	/** One more comes in place of another, and says something that costs the server as much as possible. */
	void Renew(TUniquePtr<FStranger>& stranger);
	TUniquePtr<INetTransport> OpenLine();

	const FNetAddress Server;
	int32 Turn = 0;
	std::atomic<int64> NumSent = 0;
	std::atomic<bool> IsOver = false;
	std::thread Thread;
};
