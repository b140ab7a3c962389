#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineTypes.h"

class UObject;

DECLARE_DELEGATE(FTimerDelegate);

/**
 * Calls functions later: after a delay, repeatedly, or in the next frame.
 *
 * Each world and each game instance has its own timer manager. Timers run in the order of their due times. Timers with the same due time
 * run in the order in which they were set. A timer whose object was destroyed does nothing. Must be used on the game thread.
 */
class ENGINE_API FTimerManager
{
public:
	FTimerManager() = default;
	FTimerManager(const FTimerManager&) = delete;
	FTimerManager& operator=(const FTimerManager&) = delete;

	/**
	 * Sets a timer and clears the handle's previous timer. If `rate` is 0 or less, no new timer is set.
	 *
	 * The first call comes after `firstDelay` seconds, or after `rate` seconds if `firstDelay` is negative. A looping timer may run several
	 * times in a long frame.
	 */
	void SetTimer(FTimerHandle& handle, FTimerDelegate callback, float rate, bool loop = false, float firstDelay = -1.f);
	void SetTimer(FTimerHandle& handle, FTimerDynamicDelegate callback, float rate, bool loop = false, float firstDelay = -1.f);
	void SetTimer(FTimerHandle& handle, TFunction<void()> callback, float rate, bool loop = false, float firstDelay = -1.f);
	template <typename T>
	void SetTimer(FTimerHandle& handle, T* object, void (std::type_identity_t<T>::*method)(), float rate, bool loop = false,
		float firstDelay = -1.f)
	{
		SetTimer(handle, Bind(object, method), rate, loop, firstDelay);
	}
	template <typename T>
	void SetTimer(FTimerHandle& handle, T* object, void (std::type_identity_t<T>::*method)() const, float rate, bool loop = false,
		float firstDelay = -1.f)
	{
		SetTimer(handle, Bind(object, method), rate, loop, firstDelay);
	}

	/** Calls the function once in the next frame, never in the current one. */
	FTimerHandle SetTimerForNextTick(FTimerDelegate callback);
	FTimerHandle SetTimerForNextTick(FTimerDynamicDelegate callback);
	FTimerHandle SetTimerForNextTick(TFunction<void()> callback);
	template <typename T>
	FTimerHandle SetTimerForNextTick(T* object, void (std::type_identity_t<T>::*method)())
	{
		return SetTimerForNextTick(Bind(object, method));
	}
	template <typename T>
	FTimerHandle SetTimerForNextTick(T* object, void (std::type_identity_t<T>::*method)() const)
	{
		return SetTimerForNextTick(Bind(object, method));
	}

	/** Stops the timer and invalidates the handle. Does nothing for handles of other managers or of timers that have ended. */
	void ClearTimer(FTimerHandle& handle);
	void ClearAllTimersForObject(const void* object);
	/** Clears the timers of all objects for which `isMeant` returns true. Slow, because it checks every timer. */
	void ClearTimersWhere(TFunctionRef<bool(const UObject*)> isMeant);
	void PauseTimer(FTimerHandle handle);
	void UnPauseTimer(FTimerHandle handle);

	/** During the callback of a timer without a loop, TimerExists and IsTimerActive still return true, and GetTimerRemaining returns 0. */
	bool TimerExists(FTimerHandle handle) const { return Find(handle) != nullptr; }
	bool IsTimerActive(FTimerHandle handle) const;
	bool IsTimerPaused(FTimerHandle handle) const;
	/** Returns true while the timer waits for its next call. False while it is paused or its callback is running. */
	bool IsTimerPending(FTimerHandle handle) const;

	/** GetTimerRate, GetTimerElapsed and GetTimerRemaining return -1 if the handle refers to no timer. */
	float GetTimerRate(FTimerHandle handle) const;
	float GetTimerElapsed(FTimerHandle handle) const;
	float GetTimerRemaining(FTimerHandle handle) const;

	/** Advances the clock. Has to be called before any timer is set in a frame, otherwise new timers run too early. */
	void Advance(float deltaTime) { Now += deltaTime; }
	/** Runs all timers that are due. Called once per frame. */
	void Tick();

private:
	enum class EState : uint8
	{
		Waiting,
		/** The timer has no delay, and runs in the next frame. */
		NextTick,
		Paused,
		Running
	};

	/** A slot for a timer. After the timer has ended, the slot is used for another timer with another handle. */
	struct FTimer
	{
		FTimerDelegate Callback;
		/** Time at which the timer is due, on this manager's clock. While paused: remaining seconds. */
		double Time = 0;
		float Rate = 0.f;
		EState State = EState::Waiting;
		bool bLoop = false;
		uint64 Handle = 0;
	};

	/** Entry of the heap. Entries of timers that were cleared, paused or set again are ignored when they are due. */
	struct FWaiting
	{
		double Time;
		uint64 Handle;

		bool operator<(const FWaiting& other) const { return Time != other.Time ? Time < other.Time : Handle < other.Handle; }
	};

	template <typename T, typename Method>
	static FTimerDelegate Bind(T* object, Method method)
	{
		if constexpr (std::is_base_of_v<UObject, T>)
		{
			return FTimerDelegate::CreateUObject(object, method);
		}
		else
		{
			return FTimerDelegate::CreateRaw(object, method);
		}
	}

	FTimer* Find(FTimerHandle handle) const;
	FTimer& Add(FTimerHandle& handle, FTimerDelegate&& callback);
	void Free(FTimer& timer);
	void Wait(FTimer& timer, double time);
	bool IsCurrent(const FWaiting& entry) const;
	void Run(FTimer& timer);

	TArray<FTimer> Timers;
	TArray<int32> FreeSlots;
	TArray<FWaiting> Heap;
	/** A timer that runs in the next frame. `Frame` is the frame in which it was set. */
	struct FNextTick
	{
		uint64 Handle;
		uint64 Frame;
	};
	TArray<FNextTick> NextTick;
	double Now = 0;
	bool bTicking = false;
};
