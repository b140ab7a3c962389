#pragma once

#include "HAL/CriticalSection.h"

/** Locks a critical section until the end of the block. */
class FScopeLock
{
public:
	[[nodiscard]] explicit FScopeLock(FCriticalSection* section) : Section(section) { Section->Lock(); }
	~FScopeLock() { Unlock(); }
	FScopeLock(const FScopeLock&) = delete;
	FScopeLock& operator=(const FScopeLock&) = delete;

	void Unlock()
	{
		if (Section)
		{
			Section->Unlock();
			Section = nullptr;
		}
	}

private:
	FCriticalSection* Section;
};
