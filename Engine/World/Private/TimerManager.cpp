#include "TimerManager.h"

#include "Misc/CoreGlobals.h"
#include "UObject/Object.h"
#include "UObject/WeakObjectPtr.h"

#include <cmath>

namespace
{
	/** The lowest bits of a handle are the timer's slot. The bits above are a serial number that is unique in the process. */
	constexpr int32 SlotBits = 24;
	constexpr uint64 SlotMask = (uint64(1) << SlotBits) - 1;

	uint64 MakeHandle(int32 slot)
	{
		static uint64 lastNumber = 0;
		check(uint64(slot) <= SlotMask);
		return (++lastNumber << SlotBits) | uint64(slot);
	}
}

FTimerManager::FTimer* FTimerManager::Find(FTimerHandle handle) const
{
	const int32 slot = int32(handle.Handle & SlotMask);
	if (!handle.IsValid() || !Timers.IsValidIndex(slot) || Timers[slot].Handle != handle.Handle)
	{
		return nullptr;
	}
	return const_cast<FTimer*>(&Timers[slot]);
}

FTimerManager::FTimer& FTimerManager::Add(FTimerHandle& handle, FTimerDelegate&& callback)
{
	const int32 slot = FreeSlots.IsEmpty() ? Timers.AddDefaulted() : FreeSlots.Pop(false);
	FTimer& timer = Timers[slot];
	timer.Callback = MoveTemp(callback);
	timer.Handle = MakeHandle(slot);
	handle.Handle = timer.Handle;
	return timer;
}

void FTimerManager::Free(FTimer& timer)
{
	timer.Callback.Unbind();
	FreeSlots.Add(int32(timer.Handle & SlotMask));
	timer.Handle = 0;
}

void FTimerManager::Wait(FTimer& timer, double time)
{
	// A timer set by another timer's callback runs in the next frame at the earliest.
	timer.Time = bTicking && time <= Now ? std::nextafter(Now, Now + 1) : time;
	timer.State = EState::Waiting;
	if (Heap.Num() > 64 + 2 * (Timers.Num() - FreeSlots.Num()))
	{
		Heap.RemoveAll([this](const FWaiting& entry) { return !IsCurrent(entry); });
		Heap.Heapify();
	}
	Heap.HeapPush({timer.Time, timer.Handle});
}

bool FTimerManager::IsCurrent(const FWaiting& entry) const
{
	const FTimer& timer = Timers[int32(entry.Handle & SlotMask)];
	return timer.Handle == entry.Handle && timer.State == EState::Waiting && timer.Time == entry.Time;
}

void FTimerManager::SetTimer(FTimerHandle& handle, FTimerDelegate callback, float rate, bool loop, float firstDelay)
{
	ClearTimer(handle);
	if (rate > 0.f)
	{
		FTimer& timer = Add(handle, MoveTemp(callback));
		timer.Rate = rate;
		timer.bLoop = loop;
		Wait(timer, Now + (firstDelay >= 0.f ? firstDelay : rate));
	}
}

void FTimerManager::SetTimer(FTimerHandle& handle, FTimerDynamicDelegate callback, float rate, bool loop, float firstDelay)
{
	SetTimer(handle, FTimerDelegate::CreateWeakLambda(callback.GetUObject(), [callback] { callback.ExecuteIfBound(); }), rate,
		loop, firstDelay);
}

void FTimerManager::SetTimer(FTimerHandle& handle, TFunction<void()> callback, float rate, bool loop, float firstDelay)
{
	SetTimer(handle, FTimerDelegate::CreateLambda(MoveTemp(callback)), rate, loop, firstDelay);
}

FTimerHandle FTimerManager::SetTimerForNextTick(FTimerDelegate callback)
{
	FTimerHandle handle;
	FTimer& timer = Add(handle, MoveTemp(callback));
	timer.Rate = 0.f;
	timer.bLoop = false;
	timer.Time = Now;
	timer.State = EState::NextTick;
	NextTick.Add({timer.Handle, GFrameCounter});
	return handle;
}

FTimerHandle FTimerManager::SetTimerForNextTick(FTimerDynamicDelegate callback)
{
	return SetTimerForNextTick(
		FTimerDelegate::CreateWeakLambda(callback.GetUObject(), [callback] { callback.ExecuteIfBound(); }));
}

FTimerHandle FTimerManager::SetTimerForNextTick(TFunction<void()> callback)
{
	return SetTimerForNextTick(FTimerDelegate::CreateLambda(MoveTemp(callback)));
}

void FTimerManager::ClearTimer(FTimerHandle& handle)
{
	if (FTimer* timer = Find(handle))
	{
		Free(*timer);
	}
	handle.Invalidate();
}

void FTimerManager::ClearAllTimersForObject(const void* object)
{
	for (FTimer& timer : Timers)
	{
		if (timer.Handle && timer.Callback.IsBoundToObject(object))
		{
			Free(timer);
		}
	}
}

void FTimerManager::ClearTimersWhere(TFunctionRef<bool(const UObject*)> isMeant)
{
	for (FTimer& timer : Timers)
	{
		const UObject* const object = timer.Handle ? timer.Callback.GetUObject() : nullptr;
		if (object && isMeant(object))
		{
			Free(timer);
		}
	}
}

void FTimerManager::PauseTimer(FTimerHandle handle)
{
	FTimer* const timer = Find(handle);
	if (timer && (timer->State == EState::Waiting || timer->State == EState::Running))
	{
		timer->Time = timer->State == EState::Waiting ? FMath::Max(timer->Time - Now, 0.) : timer->Rate;
		timer->State = EState::Paused;
	}
}

void FTimerManager::UnPauseTimer(FTimerHandle handle)
{
	FTimer* const timer = Find(handle);
	if (timer && timer->State == EState::Paused)
	{
		Wait(*timer, Now + timer->Time);
	}
}

bool FTimerManager::IsTimerActive(FTimerHandle handle) const
{
	const FTimer* const timer = Find(handle);
	return timer && timer->State != EState::Paused;
}

bool FTimerManager::IsTimerPaused(FTimerHandle handle) const
{
	const FTimer* const timer = Find(handle);
	return timer && timer->State == EState::Paused;
}

bool FTimerManager::IsTimerPending(FTimerHandle handle) const
{
	const FTimer* const timer = Find(handle);
	return timer && (timer->State == EState::Waiting || timer->State == EState::NextTick);
}

float FTimerManager::GetTimerRate(FTimerHandle handle) const
{
	const FTimer* const timer = Find(handle);
	return timer ? timer->Rate : -1.f;
}

float FTimerManager::GetTimerElapsed(FTimerHandle handle) const
{
	const FTimer* const timer = Find(handle);
	return timer ? timer->Rate - GetTimerRemaining(handle) : -1.f;
}

float FTimerManager::GetTimerRemaining(FTimerHandle handle) const
{
	const FTimer* const timer = Find(handle);
	if (!timer)
	{
		return -1.f;
	}
	switch (timer->State)
	{
	case EState::Waiting:
		return FMath::Max(float(timer->Time - Now), 0.f);
	case EState::Paused:
		return float(timer->Time);
	default:
		return 0.f;
	}
}

void FTimerManager::Run(FTimer& timer)
{
	// Copies handle and callback, because the callback may clear its own timer, or add timers and so move `timer` in memory.
	const uint64 ran = timer.Handle;
	const FTimerDelegate callback = timer.Callback;
	timer.State = EState::Running;
	const bool called = callback.ExecuteIfBound();

	FTimer& after = Timers[int32(ran & SlotMask)];
	if (after.Handle != ran || after.State != EState::Running)
	{
		return;
	}
	if (after.bLoop && called)
	{
		// A looping timer that is still due runs again in this frame. Wait() would delay it until the next frame.
		after.Time += after.Rate;
		after.State = EState::Waiting;
		Heap.HeapPush({after.Time, after.Handle});
	}
	else
	{
		Free(after);
	}
}

void FTimerManager::Tick()
{
	TGuardValue<bool> ticking(bTicking, true);

	// Timers that were set in this frame are at the end, and wait for the next frame.
	int32 numDue = 0;
	while (numDue < NextTick.Num() && NextTick[numDue].Frame != GFrameCounter)
	{
		const uint64 handle = NextTick[numDue++].Handle;
		FTimer& timer = Timers[int32(handle & SlotMask)];
		if (timer.Handle == handle)
		{
			Run(timer);
		}
	}
	NextTick.RemoveAt(0, numDue, false);

	while (!Heap.IsEmpty() && Heap.HeapTop().Time <= Now)
	{
		const FWaiting due = Heap.HeapTop();
		Heap.HeapPopDiscard(false);
		if (IsCurrent(due))
		{
			Run(Timers[int32(due.Handle & SlotMask)]);
		}
	}
}
