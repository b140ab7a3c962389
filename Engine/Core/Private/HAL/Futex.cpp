#include "HAL/Futex.h"

#include <linux/futex.h>
#include <sys/syscall.h>
#include <time.h>
#include <unistd.h>

void UE::Futex::Wait(const TAtomic<int32>& word, int32 value, double seconds)
{
	timespec limit;
	if (seconds >= 0.0)
	{
		limit.tv_sec = time_t(seconds);
		limit.tv_nsec = long((seconds - double(limit.tv_sec)) * 1e9);
	}
	syscall(SYS_futex, &word, FUTEX_WAIT_PRIVATE, value, seconds >= 0.0 ? &limit : nullptr, nullptr, 0);
}

void UE::Futex::Wake(const TAtomic<int32>& word, int32 threads)
{
	syscall(SYS_futex, &word, FUTEX_WAKE_PRIVATE, threads, nullptr, nullptr, 0);
}
