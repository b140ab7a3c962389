#pragma once

#include "SignificanceManager.h"
#include "UObject/WeakObjectPtr.h"

class USignificanceManagerAccelerated;

/**
 * Objects that never move, each with the distance within which it is significant.
 *
 * The state of an object only changes when a viewpoint crosses a border: the object's range, or the limit between two of its tick levels.
 * An object that is 50 m away from its nearest border need not be checked before a viewpoint has moved 50 m. Until then, the object waits
 * in a list, and updates skip it. While players stand still, an update checks almost no objects, whatever their number.
 */
class FStaticObjects
{
public:
	using FPostFunction = USignificanceManager::FManagedObjectPostSignificanceFunction;

	explicit FStaticObjects(USignificanceManagerAccelerated& manager) : Manager(manager) {}

	/** Reads location and properties from the manager's virtual functions. */
	void Add(UObject* object, FName tag, EPostSignificanceType type, FPostFunction postFunction);
	void Remove(const UObject* object);
	/** Notifies the objects through the manager's virtual functions, which may add and remove objects. */
	void Update(TArray<FVector> viewpoints);

	bool IsSignificant(const UObject* object) const;
	int32 Num() const { return ByObject.Num(); }

private:
	/** Fits into one cache line. */
	struct FStaticObject
	{
		FWeakObjectPtr Object;
		/** Key in ByObject. Another object may have this address now, if the original one was destroyed without being removed. */
		const UObject* Address = nullptr;
		FVector Location;
		float Range = 0.f;
		float TickExponent = 0.f;
		/** Index in the list in which the object waits. */
		int32 Place = INDEX_NONE;
		int16 List = INDEX_NONE;
		/** The initial value differs from every real level, so that the first level is always reported. */
		int8 TickLevel = INDEX_NONE - 1;
		/** 0 if the ticks of the object are not managed. */
		int8 NumTickLevels = 0;
		EPostSignificanceType Type = EPostSignificanceType::None;
		bool bIsSignificant = false;
	};
	/** Callback for one object, in addition to the manager's virtual functions. */
	struct FListener : USignificanceManager::FManagedObjectInfo
	{
		FListener(UObject* object, FName tag, FPostFunction function);
		void Tell(bool isSignificant);

		FPostFunction Function;
	};

	void Examine(int32 index);
	/** Returns the distance to the nearest viewpoint. */
	double GetDistance(const FVector& location) const;
	/** Returns the tick level at this distance. Reduces `way`, the movement until the next check, if the border of the level is nearer. */
	static int32 GetTickLevel(const FStaticObject& object, double distance, double& way);
	/** Schedules the next check for when a viewpoint has moved this far. */
	void Wait(int32 index, double way);
	void StopWaiting(const FStaticObject& object);
	void Free(int32 index);

	/**
	 * Number of lists of waiting objects. Each list contains the objects that have to be checked when the viewpoints have moved a certain
	 * distance. After the last list, the first one is used again.
	 */
	static constexpr int32 NumLists = 256;
	/** Movement of the viewpoints that each list covers, in cm. */
	static constexpr double Stretch = 256;

	USignificanceManagerAccelerated& Manager;
	TArray<FStaticObject> Objects;
	TArray<int32> FreePlaces;
	TMap<const UObject*, int32> ByObject;
	TMap<int32, TUniquePtr<FListener>> Listeners;
	TArray<int32> Lists[NumLists];
	TArray<FVector> Viewpoints;
	/** Sum of the longest distance that a viewpoint has moved in each update. */
	double Travelled = 0;
	bool bHasNews = false;
	bool bIsUpdating = false;
};
