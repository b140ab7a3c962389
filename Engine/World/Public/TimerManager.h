#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineTypes.h"

class UObject;

DECLARE_DELEGATE(FTimerDelegate);

/**
 * Calls functions later: after a while, again and again, or in the next frame.
 *
 * One per world and one per game instance. Timers run in order of their times, equal ones in the order in which they were set. One
 * whose object has gone does nothing. Game thread.
 */
class ENGINE_API FTimerManager
{
public:
	FTimerManager() = default;
	FTimerManager(const FTimerManager&) = delete;
	FTimerManager& operator=(const FTimerManager&) = delete;

	/**
	 * Replaces what the handle stood for. A rate of 0 or less sets nothing and invalidates the handle.
	 * The first call comes after `firstDelay`, or after one period when that is negative. Loops catch up in long frames.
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

	/** Once, in the next frame; never in this one, whoever asks. */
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

	/** Stops the timer and invalidates the handle. One of another manager, or of a timer long gone, hits nothing. */
	void ClearTimer(FTimerHandle& handle);
	void ClearAllTimersForObject(const void* object);
	/** Of all objects that a question is true of. Asks every timer. */
	void ClearTimersWhere(TFunctionRef<bool(const UObject*)> isMeant);
	void PauseTimer(FTimerHandle handle);
	void UnPauseTimer(FTimerHandle handle);

	/** A one-shot timer still exists inside its own callback, is active there and has 0 remaining. */
	bool TimerExists(FTimerHandle handle) const { return Find(handle) != nullptr; }
	bool IsTimerActive(FTimerHandle handle) const;
	bool IsTimerPaused(FTimerHandle handle) const;
	/** Waits for a call. */
	bool IsTimerPending(FTimerHandle handle) const;

	/** All three are -1 without a timer. */
	float GetTimerRate(FTimerHandle handle) const;
	float GetTimerElapsed(FTimerHandle handle) const;
	float GetTimerRemaining(FTimerHandle handle) const;

	/** Part of a frame: runs what is due. */
	void Tick(float deltaTime);

private:
	enum class EState : uint8
	{
		Waiting,
		/** In the list for the next frame. */
		NextTick,
		Paused,
		Running
	};

	/** Lives in a slot that its handle names; the slot is used again afterwards, under another handle. */
	struct FTimer
	{
		FTimerDelegate Callback;
		/** When it is due, on this manager's clock. While paused: how long it still has to wait. */
		double Time = 0;
		float Rate = 0.f;
		EState State = EState::Waiting;
		bool bLoop = false;
		uint64 Handle = 0;
	};

	/** Entries of timers that were cleared, paused or set anew since are passed over. */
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
	/** Handles in the order in which they were armed, each with the frame in which that was. */
	struct FNextTick
	{
		uint64 Handle;
		uint64 Frame;
	};
	TArray<FNextTick> NextTick;
	double Now = 0;
	bool bTicking = false;
};
