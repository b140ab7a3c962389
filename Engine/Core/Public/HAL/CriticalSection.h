#pragma once

#include <pthread.h>

/** Recursive lock. May be used in global constructors. */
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

/** Lock for data that is often read and rarely written. Allows either many readers or one writer. Not recursive. */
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
