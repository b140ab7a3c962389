#pragma once

#include "CoreTypes.h"

/**
 * The work of a thread of its own: see FRunnableThread::Create.
 *
 * Init, Run and Exit are called on the new thread, one after the other. Stop may come from any thread at any time and asks
 * Run to return soon.
 */
class ENGINE_API FRunnable
{
public:
	virtual ~FRunnable();

	/** False ends the thread at once: neither Run nor Exit is called. */
	virtual bool Init() { return true; }
	virtual uint32 Run() = 0;
	virtual void Stop() {}
	virtual void Exit() {}
};
