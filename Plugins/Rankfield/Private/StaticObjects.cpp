#include "StaticObjects.h"

#include "SignificanceManagerAccelerated.h"

FStaticObjects::FListener::FListener(UObject* object, FName tag, FPostFunction function)
	: FManagedObjectInfo(object, tag), Function(MoveTemp(function))
{
}

void FStaticObjects::FListener::Tell(bool isSignificant)
{
	const float old = Significance;
	Significance = isSignificant ? 1.f : 0.f;
	Function(this, old, Significance, false);
}

void FStaticObjects::Add(UObject* object, FName tag, EPostSignificanceType type, FPostFunction postFunction)
{
	const int32* const known = ByObject.Find(object);
	if (known && Objects[*known].Object.IsValid())
	{
		return;
	}
	if (known)
	{
		// Another object had this address before, and was destroyed without being removed.
		Free(*known);
	}
	Manager.SetIsSignificance(object, false);

	FStaticObject added;
	added.Object = object;
	added.Address = object;
	added.Location = Manager.GetObjectLocation(object);
	added.Range = Manager.GetSignificanceRange(object);
	added.Type = type;
	const int32 levels = Manager.GetIsTickManaged(object) ? Manager.GetNumTickLevels(object) : 0;
	added.TickExponent = levels >= 2 ? Manager.GetTickExponent(object) : 0.f;
	added.NumTickLevels = added.TickExponent > 0.f ? int8(FMath::Min(levels, 127)) : 0;

	// Objects that are added during an update are checked in the next one. They must not reuse an index that the current update still has
	// to check.
	const int32 index = bIsUpdating || FreePlaces.IsEmpty() ? Objects.AddDefaulted() : FreePlaces.Pop();
	Objects[index] = added;
	ByObject.Add(object, index);
	if (postFunction)
	{
		Listeners.Add(index, MakeUnique<FListener>(object, tag, MoveTemp(postFunction)));
	}
	Wait(index, 0);
	bHasNews = true;
}

void FStaticObjects::Remove(const UObject* object)
{
	if (const int32* const index = ByObject.Find(object))
	{
		Free(*index);
	}
}

void FStaticObjects::Free(int32 index)
{
	StopWaiting(Objects[index]);
	ByObject.Remove(Objects[index].Address);
	Objects[index] = FStaticObject();
	Listeners.Remove(index);
	FreePlaces.Add(index);
}

bool FStaticObjects::IsSignificant(const UObject* object) const
{
	const int32* const index = ByObject.Find(object);
	return index && Objects[*index].bIsSignificant;
}

void FStaticObjects::Update(TArray<FVector> viewpoints)
{
	double moved = 0;
	if (viewpoints.Num() == Viewpoints.Num())
	{
		for (int32 index = 0; index < viewpoints.Num(); ++index)
		{
			moved = FMath::Max(moved, FVector::Dist(viewpoints[index], Viewpoints[index]));
		}
	}
	else
	{
		// A viewpoint was added or removed, so every object has to be checked.
		moved = NumLists * Stretch;
	}
	Viewpoints = MoveTemp(viewpoints);
	if (moved == 0 && !bHasNews)
	{
		return;
	}
	bHasNews = false;

	const int64 first = int64(Travelled / Stretch);
	Travelled += moved;
	const int64 last = FMath::Min(int64(Travelled / Stretch), first + NumLists - 1);
	TArray<int32> due;
	for (int64 list = first; list <= last; ++list)
	{
		TArray<int32>& waiting = Lists[list % NumLists];
		for (const int32 index : waiting)
		{
			Objects[index].List = INDEX_NONE;
		}
		due.Append(waiting);
		waiting.Reset();
	}
	bIsUpdating = true;
	for (const int32 index : due)
	{
		Examine(index);
	}
	bIsUpdating = false;
}

void FStaticObjects::Examine(int32 index)
{
	FStaticObject& object = Objects[index];
	UObject* const target = object.Object.Get();
	if (!target)
	{
		// Removed by a listener just now, or destroyed without being removed
		if (object.Address)
		{
			Free(index);
		}
		return;
	}

	const double distance = GetDistance(object.Location);
	const bool isSignificant = object.Range > 0.f && distance <= object.Range;
	double way = FMath::Abs(distance - object.Range);
	const int32 numLevels = object.NumTickLevels;
	const int32 level = isSignificant && numLevels > 0 ? GetTickLevel(object, distance, way) : INDEX_NONE;
	StopWaiting(object);
	Wait(index, way);

	const bool hasChanged = object.bIsSignificant != isSignificant;
	const bool hasOtherTicks = numLevels > 0 && object.TickLevel != level;
	const EPostSignificanceType type = object.Type;
	object.bIsSignificant = isSignificant;
	object.TickLevel = int8(level);

	// Listeners may add and remove objects, so `object` must not be used from here on.
	if (hasChanged)
	{
		if (const TUniquePtr<FListener>* const listener = Listeners.Find(index))
		{
			(*listener)->Tell(isSignificant);
		}
		if (isSignificant)
		{
			Manager.OnSignificanceGain(target, type);
		}
		else
		{
			Manager.OnSignificanceLoss(target, type);
		}
	}
	if (hasOtherTicks)
	{
		Manager.OnSignificanceTickRateUpdate(target, level, numLevels);
	}
}

double FStaticObjects::GetDistance(const FVector& location) const
{
	double nearest = DBL_MAX;
	for (const FVector& viewpoint : Viewpoints)
	{
		nearest = FMath::Min(nearest, FVector::DistSquared(location, viewpoint));
	}
	return FMath::Sqrt(nearest);
}

int32 FStaticObjects::GetTickLevel(const FStaticObject& object, double distance, double& way)
{
	const int32 levels = object.NumTickLevels;
	const double nearness = 1 - FMath::Pow(distance / object.Range, double(object.TickExponent));
	const int32 level = FMath::Min(int32(nearness * levels), levels - 1);
	const auto wayToBorder = [&object, distance](int32 border)
	{
		const double share = FMath::Pow(1 - double(border) / object.NumTickLevels, 1. / object.TickExponent);
		return FMath::Abs(object.Range * share - distance);
	};
	way = FMath::Min(way, wayToBorder(level));
	if (level < levels - 1)
	{
		way = FMath::Min(way, wayToBorder(level + 1));
	}
	return level;
}

void FStaticObjects::Wait(int32 index, double way)
{
	// Checks a little early rather than late.
	const double end = Travelled + FMath::Clamp(way - 1, 0., (NumLists - 2) * Stretch);
	FStaticObject& object = Objects[index];
	object.List = int16(int64(end / Stretch) % NumLists);
	object.Place = Lists[object.List].Add(index);
}

void FStaticObjects::StopWaiting(const FStaticObject& object)
{
	if (object.List != INDEX_NONE)
	{
		TArray<int32>& list = Lists[object.List];
		Objects[list.Last()].Place = object.Place;
		list.RemoveAtSwap(object.Place);
	}
}
