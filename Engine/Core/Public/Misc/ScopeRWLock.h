#pragma once

#include "HAL/CriticalSection.h"

/** Holds a read lock until the end of the block. */
class FReadScopeLock
{
public:
	[[nodiscard]] explicit FReadScopeLock(FRWLock& lock) : Lock(lock) { Lock.ReadLock(); }
	~FReadScopeLock() { Lock.ReadUnlock(); }
	FReadScopeLock(const FReadScopeLock&) = delete;
	FReadScopeLock& operator=(const FReadScopeLock&) = delete;

private:
	FRWLock& Lock;
};

/** Holds a write lock until the end of the block. */
class FWriteScopeLock
{
public:
	[[nodiscard]] explicit FWriteScopeLock(FRWLock& lock) : Lock(lock) { Lock.WriteLock(); }
	~FWriteScopeLock() { Lock.WriteUnlock(); }
	FWriteScopeLock(const FWriteScopeLock&) = delete;
	FWriteScopeLock& operator=(const FWriteScopeLock&) = delete;

private:
	FRWLock& Lock;
};
