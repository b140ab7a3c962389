#pragma once

#include <pthread.h>

/** A lock that the thread holding it may take again. Usable from global constructors on. */
class FCriticalSection
{
public:
	FCriticalSection() = default;
	FCriticalSection(const FCriticalSection&) = delete;
	FCriticalSection& operator=(const FCriticalSection&) = delete;
	~FCriticalSection() { pthread_mutex_destroy(&Mutex); }

	void Lock() { pthread_mutex_lock(&Mutex); }
	void Unlock() { pthread_mutex_unlock(&Mutex); }

private:
	pthread_mutex_t Mutex = PTHREAD_RECURSIVE_MUTEX_INITIALIZER_NP;
};

/** A lock for data that is read often and written seldom: many readers or one writer. Neither may take it twice. */
class FRWLock
{
public:
	FRWLock() = default;
	FRWLock(const FRWLock&) = delete;
	FRWLock& operator=(const FRWLock&) = delete;
	~FRWLock() { pthread_rwlock_destroy(&Lock); }

	void ReadLock() { pthread_rwlock_rdlock(&Lock); }
	void ReadUnlock() { pthread_rwlock_unlock(&Lock); }
	void WriteLock() { pthread_rwlock_wrlock(&Lock); }
	void WriteUnlock() { pthread_rwlock_unlock(&Lock); }

private:
	pthread_rwlock_t Lock = PTHREAD_RWLOCK_INITIALIZER;
};
