#pragma once

#include "CoreMinimal.h"
#include "Engine/EngineTypes.h"

DECLARE_DELEGATE(FTimerDelegate);

/**
 * Calls functions later: after a while, again and again, or in the next frame.
 *
 * One per world and one per game instance. Timers of equal time run in the order in which they were set. An object whose timer is due
 * but which is gone is passed over. Game thread.
 */
class ENGINE_API FTimerManager
{
public:
	FTimerManager();
	~FTimerManager();
	FTimerManager(const FTimerManager&) = delete;
	FTimerManager& operator=(const FTimerManager&) = delete;

	/**
	 * Replaces what the handle stood for. A rate of 0 or less sets nothing and invalidates the handle.
	 * The first call comes after `firstDelay`, or after one period when that is negative.
	 */
	void SetTimer(FTimerHandle& handle, FTimerDelegate delegate, float rate, bool loop = false, float firstDelay = -1.f);
	void SetTimer(FTimerHandle& handle, FTimerDynamicDelegate delegate, float rate, bool loop, float firstDelay = -1.f);
	void SetTimer(FTimerHandle& handle, TFunction<void()>&& callback, float rate, bool loop, float firstDelay = -1.f);
	template <typename Object>
	void SetTimer(FTimerHandle& handle, Object* object, void (std::type_identity_t<Object>::*method)(), float rate,
		bool loop = false, float firstDelay = -1.f)
	{
		SetTimer(handle, Bind(object, method), rate, loop, firstDelay);
	}
	template <typename Object>
	void SetTimer(FTimerHandle& handle, Object* object, void (std::type_identity_t<Object>::*method)() const, float rate,
		bool loop = false, float firstDelay = -1.f)
	{
		SetTimer(handle, Bind(object, method), rate, loop, firstDelay);
	}
	/** Without a handle nobody can stop it: for calls that come once. */
	void SetTimer(FTimerDelegate delegate, float rate, bool loop, float firstDelay = -1.f);

	/** Once, in the next frame; never in this one, whoever asks. */
	FTimerHandle SetTimerForNextTick(FTimerDelegate delegate);
	FTimerHandle SetTimerForNextTick(FTimerDynamicDelegate delegate);
	FTimerHandle SetTimerForNextTick(TFunction<void()>&& callback);
	template <typename Object>
	FTimerHandle SetTimerForNextTick(Object* object, void (std::type_identity_t<Object>::*method)())
	{
		return SetTimerForNextTick(Bind(object, method));
	}
	template <typename Object>
	FTimerHandle SetTimerForNextTick(Object* object, void (std::type_identity_t<Object>::*method)() const)
	{
		return SetTimerForNextTick(Bind(object, method));
	}

	/** Stops the timer and invalidates the handle. A handle of another manager, or of a timer long gone, hits nothing. */
	void ClearTimer(FTimerHandle& handle);
	void ClearAllTimersForObject(const void* object);
	void PauseTimer(FTimerHandle handle);
	void UnPauseTimer(FTimerHandle handle);

	/** A one-shot timer still exists, and is active, inside its own callback. */
	bool TimerExists(FTimerHandle handle) const;
	bool IsTimerActive(FTimerHandle handle) const;
	bool IsTimerPaused(FTimerHandle handle) const;
	/** Waits for its first call, or its next. */
	bool IsTimerPending(FTimerHandle handle) const;
	/** The three below answer -1 without a timer. */
	float GetTimerRate(FTimerHandle handle) const;
	float GetTimerElapsed(FTimerHandle handle) const;
	float GetTimerRemaining(FTimerHandle handle) const;

	void Tick(float deltaTime);

private:
	template <typename Object, typename Method>
	static FTimerDelegate Bind(Object* object, Method method)
	{
		if constexpr (std::is_base_of_v<class UObject, Object>)
		{
			return FTimerDelegate::CreateUObject(object, method);
		}
		else
		{
			return FTimerDelegate::CreateRaw(object, method);
		}
	}
};
