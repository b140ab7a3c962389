#pragma once

#include "Math/Vector.h"
#include "Templates/Atomic.h"

/**
 * View locations of the first local player in the last minute.
 *
 * The game thread adds one per frame. Any thread may read without a lock. If a frame is added during a read, the read starts again.
 */
class FViewHistory
{
public:
	/** Increased with each view. */
	uint32 GetNumViews() const { return NumViews.Load(EMemoryOrder::Acquire); }
	/** World time at the end of the last frame. */
	float GetTime() const { return Time.Load(EMemoryOrder::Acquire); }

	void SetTime(float time) { Time.Store(time, EMemoryOrder::Release); }
	/** Adds a view at the current time. */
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
	 * Returns the time of the last view after `afterNumber` that was within the distance of the location. A distance of 0 means no limit.
	 * Returns `otherwise` if there is none.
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
	/** In cm. Of several views within this distance, only the latest is kept. */
	static constexpr double Step = 1000;
	/** Enough for a minute at 150 km/h. At higher speeds the history is shorter. */
	static constexpr uint32 MaxViews = 256;

	/** All members are written with release and read with acquire order, so that they cannot be reordered across Version. */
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

	/** Odd while a view is being added. */
	TAtomic<uint32> Version = 0;
	/** Ring buffer. The latest view is exact, older ones represent all views near them. */
	FView Views[MaxViews];
	TAtomic<uint32> Latest = 0;
	TAtomic<uint32> NumViews = 0;
	TAtomic<float> Time = 0.f;
	FVector FirstNearView;
};
