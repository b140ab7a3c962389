#pragma once

#include "SignificanceManager.h"
#include "UObject/WeakObjectPtr.h"

class USignificanceManagerAccelerated;

/**
 * Objects that never move, each with the distance within which it matters.
 *
 * Nothing can change for an object until somebody has moved as far as it is from its next border. So each waits in the list of that way,
 * and an update looks only at those whose way is over: next to nobody while people stand still, whatever the number of objects.
 */
class FStaticObjects
{
public:
	using FPostFunction = USignificanceManager::FManagedObjectPostSignificanceFunction;

	explicit FStaticObjects(USignificanceManagerAccelerated& manager) : Manager(manager) {}

	/** Reads place and kind from the manager's hooks. */
	void Add(UObject* object, FName tag, EPostSignificanceType type, FPostFunction postFunction);
	void Remove(const UObject* object);
	/** Tells the objects through the manager's hooks, which may add and remove others. */
	void Update(TArray<FVector> viewpoints);

	bool IsSignificant(const UObject* object) const;
	int32 Num() const { return ByObject.Num(); }

private:
	/** One line of the processor's cache. */
	struct FStaticObject
	{
		FWeakObjectPtr Object;
		/** By which it is found; somebody else may stand there when it left without a word. */
		const UObject* Address = nullptr;
		FVector Location;
		float Range = 0.f;
		float TickExponent = 0.f;
		/** Its place in the list in which it waits. */
		int32 Place = INDEX_NONE;
		int16 List = INDEX_NONE;
		/** Unlike any real level until the first is told. */
		int8 TickLevel = INDEX_NONE - 1;
		/** 0: its ticks are not managed. */
		int8 NumTickLevels = 0;
		EPostSignificanceType Type = EPostSignificanceType::None;
		bool bIsSignificant = false;
	};
	/** Hears itself of an object, beside the manager's hooks. */
	struct FListener : USignificanceManager::FManagedObjectInfo
	{
		FListener(UObject* object, FName tag, FPostFunction function);
		void Tell(bool isSignificant);

		FPostFunction Function;
	};

	void Examine(int32 index);
	/** Of the nearest viewpoint. */
	double GetDistance(const FVector& location) const;
	/** Makes the way shorter where another level is nearer. */
	static int32 GetTickLevel(const FStaticObject& object, double distance, double& way);
	/** Looks at it again when somebody has moved that far. */
	void Wait(int32 index, double way);
	void StopWaiting(const FStaticObject& object);
	void Free(int32 index);

	/** The lists are a ring: each holds those whose way ends within the same stretch. */
	static constexpr int32 NumLists = 256;
	static constexpr double Stretch = 256;

	USignificanceManagerAccelerated& Manager;
	TArray<FStaticObject> Objects;
	TArray<int32> FreePlaces;
	TMap<const UObject*, int32> ByObject;
	TMap<int32, TUniquePtr<FListener>> Listeners;
	TArray<int32> Lists[NumLists];
	TArray<FVector> Viewpoints;
	/** The sum of the longest ways that anybody moved in each update. */
	double Travelled = 0;
	bool bHasNews = false;
	bool bIsUpdating = false;
};
