#pragma once

#include "CoreTypes.h"

/**
 * Work that runs on its own thread. See FRunnableThread::Create.
 *
 * Init, Run and Exit are called on the new thread, in this order. Stop may be called on any thread at any time. Run then has to return
 * soon.
 */
class ENGINE_API FRunnable
{
public:
	virtual ~FRunnable();

	/** If this function returns false, the thread ends immediately. In this case, neither Run nor Exit is called. */
	virtual bool Init() { return true; }
	virtual uint32 Run() = 0;
	virtual void Stop() {}
	virtual void Exit() {}
};
