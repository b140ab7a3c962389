#pragma once

#include "Math/Vector.h"
#include "Templates/Atomic.h"

/**
 * Locations from which the first local player has viewed the world in the last minute.
 *
 * The game thread adds a location in each frame. Any thread may read without a lock. If a location is added during a read, the read starts
 * again.
 */
class FViewHistory
{
public:
	/** Number of views that were added so far. */
	uint32 GetNumViews() const { return NumViews.Load(EMemoryOrder::Acquire); }
	/** World time at the end of the last frame, in seconds. */
	float GetTime() const { return Time.Load(EMemoryOrder::Acquire); }

	void SetTime(float time) { Time.Store(time, EMemoryOrder::Release); }
	/** Records that the player views the world from this location at the time GetTime(). */
	void Add(const FVector& location)
	{
		const uint32 version = Version.Load(EMemoryOrder::Relaxed);
		Version.Store(version + 1, EMemoryOrder::Relaxed);
		if (FVector::DistSquared(FirstNearView, location) > Step * Step || GetNumViews() == 0)
		{
			FirstNearView = location;
			Latest.Store(Latest.Load(EMemoryOrder::Relaxed) + 1, EMemoryOrder::Release);
		}
		FView& view = Views[Latest.Load(EMemoryOrder::Relaxed) % MaxViews];
		for (int32 axis = 0; axis < 3; ++axis)
		{
			view.Location[axis].Store(location[axis], EMemoryOrder::Release);
		}
		NumViews.Store(GetNumViews() + 1, EMemoryOrder::Release);
		view.Number.Store(GetNumViews(), EMemoryOrder::Release);
		view.Time.Store(GetTime(), EMemoryOrder::Release);
		Version.Store(version + 2, EMemoryOrder::Release);
	}

	/**
	 * Returns when the camera was last within `distance` of `place`, or `otherwise` if never. Distance 0 means no limit. Ignores entries
	 * whose Number is not above `afterNumber`.
	 */
	float FindLast(uint32 afterNumber, const FVector& place, double distance, float otherwise) const
	{
		while (true)
		{
			const uint32 version = Version.Load(EMemoryOrder::Acquire);
			const float found = Search(afterNumber, place, distance, otherwise);
			if (version % 2 == 0 && Version.Load(EMemoryOrder::Relaxed) == version)
			{
				return found;
			}
		}
	}

private:
	/** Distance in cm that the player moves before Views gets a new entry. Until then, the latest one is updated. */
	static constexpr double Step = 1000;
	/** Maximum number of entries in Views. Enough for one minute at 150 km/h. */
	static constexpr uint32 MaxViews = 256;

	/** One recorded camera location. Its members are atomic, because another thread may read them during a change. */
	struct FView
	{
		TAtomic<double> Location[3];
		TAtomic<uint32> Number = 0;
		TAtomic<float> Time = 0.f;
	};

	float Search(uint32 afterNumber, const FVector& place, double distance, float otherwise) const
	{
		const uint32 latest = Latest.Load(EMemoryOrder::Acquire);
		for (uint32 back = 0; back < MaxViews; ++back)
		{
			const FView& view = Views[(latest - back) % MaxViews];
			if (view.Number.Load(EMemoryOrder::Acquire) <= afterNumber)
			{
				break;
			}
			const FVector location(view.Location[0].Load(EMemoryOrder::Acquire), view.Location[1].Load(EMemoryOrder::Acquire),
				view.Location[2].Load(EMemoryOrder::Acquire));
			if (distance <= 0 || FVector::DistSquared(location, place) <= distance * distance)
			{
				return view.Time.Load(EMemoryOrder::Acquire);
			}
		}
		return otherwise;
	}

	/** Incremented before and after a view is added, so the number is odd while this happens. */
	TAtomic<uint32> Version = 0;
	/** Ring buffer. The index of the latest entry is Latest % MaxViews. */
	FView Views[MaxViews];
	TAtomic<uint32> Latest = 0;
	TAtomic<uint32> NumViews = 0;
	TAtomic<float> Time = 0.f;
	FVector FirstNearView;
};
