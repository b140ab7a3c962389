#include "SignificanceManager.h"

#include "Algo/StableSort.h"
#include "Async/ParallelFor.h"
#include "UObject/WeakObjectPtr.h"

struct USignificanceManager::FManagedObject : FManagedObjectInfo
{
	FManagedObject(UObject* object, FName tag) : FManagedObjectInfo(object, tag), Weak(object) {}

	void Evaluate(TArrayView<const FTransform> viewpoints)
	{
		OldSignificance = Significance;
		Significance = 0.f;
		for (const FTransform& viewpoint : viewpoints)
		{
			Significance = FMath::Max(Significance, SignificanceFunction(this, viewpoint));
		}
		if (PostSignificanceType == EPostSignificanceType::Concurrent)
		{
			Tell(false);
		}
	}
	void Tell(bool isFinal)
	{
		if (PostSignificanceFunction)
		{
			PostSignificanceFunction(this, OldSignificance, Significance, isFinal);
		}
	}
	bool IsGone() const { return bUnregistered || !Weak.IsValid(); }

	FWeakObjectPtr Weak;
	FManagedObjectSignificanceFunction SignificanceFunction;
	FManagedObjectPostSignificanceFunction PostSignificanceFunction;
	EPostSignificanceType PostSignificanceType = EPostSignificanceType::None;
	float OldSignificance = -1.f;
	bool bUnregistered = false;
};

USignificanceManager::USignificanceManager() = default;

USignificanceManager::~USignificanceManager() = default;

UWorld* USignificanceManager::GetWorld() const
{
	return Super::GetWorld();
}

void USignificanceManager::RegisterObject(UObject* object, FName tag, FManagedObjectSignificanceFunction significanceFunction,
	EPostSignificanceType postSignificanceType, FManagedObjectPostSignificanceFunction postSignificanceFunction)
{
	const FManagedObject* const known = object ? ByObject.FindRef(object) : nullptr;
	if (!object || !significanceFunction || (known && !known->IsGone()))
	{
		return;
	}
	FManagedObject* const managed = new FManagedObject(object, tag);
	managed->SignificanceFunction = MoveTemp(significanceFunction);
	managed->PostSignificanceType = postSignificanceType;
	managed->PostSignificanceFunction = MoveTemp(postSignificanceFunction);
	Objects.Emplace(managed);
	ByObject.Add(object, managed);
	ByTag.FindOrAdd(tag).Add(managed);
}

void USignificanceManager::UnregisterObject(UObject* object)
{
	FManagedObject* const managed = ByObject.FindRef(object);
	if (!managed)
	{
		return;
	}
	ByObject.Remove(object);
	ByTag[managed->GetTag()].Remove(managed);
	managed->bUnregistered = true;
	managed->OldSignificance = managed->GetSignificance();
	managed->Tell(true);
	if (!bIsUpdating)
	{
		Objects.RemoveAllSwap([managed](const TUniquePtr<FManagedObject>& candidate) { return candidate.Get() == managed; });
	}
}

void USignificanceManager::DropTheGone()
{
	Objects.RemoveAll(
		[this](const TUniquePtr<FManagedObject>& managed)
		{
			if (!managed->IsGone())
			{
				return false;
			}
			if (!managed->bUnregistered)
			{
				ByTag[managed->GetTag()].Remove(managed.Get());
				if (ByObject.FindRef(managed->GetObject()) == managed.Get())
				{
					ByObject.Remove(managed->GetObject());
				}
			}
			return true;
		});
}

void USignificanceManager::Update(TArrayView<const FTransform> viewpoints)
{
	DropTheGone();
	const int32 count = Objects.Num();
	constexpr int32 batchSize = 64;
	ParallelFor(
		TEXT("Significance"), count, batchSize, [this, viewpoints](int32 index) { Objects[index]->Evaluate(viewpoints); });

	// Objects that are registered from now on are evaluated in the next update. Unregistered objects are not notified any more.
	bIsUpdating = true;
	for (int32 index = 0; index < count; ++index)
	{
		FManagedObject& managed = *Objects[index];
		if (managed.PostSignificanceType == EPostSignificanceType::Sequential && !managed.IsGone())
		{
			managed.Tell(false);
		}
	}
	bIsUpdating = false;

	DropTheGone();
	for (auto& [tag, objects] : ByTag)
	{
		Algo::StableSort(objects,
			[](const FManagedObjectInfo* a, const FManagedObjectInfo* b) { return a->GetSignificance() > b->GetSignificance(); });
	}
}

const TArray<USignificanceManager::FManagedObjectInfo*>& USignificanceManager::GetManagedObjects(FName tag) const
{
	static const TArray<FManagedObjectInfo*> none;
	const TArray<FManagedObjectInfo*>* const objects = ByTag.Find(tag);
	return objects ? *objects : none;
}

void USignificanceManager::GetManagedObjects(TArray<FManagedObjectInfo*>& outObjects) const
{
	for (const auto& [tag, objects] : ByTag)
	{
		outObjects.Append(objects);
	}
}

float USignificanceManager::GetSignificance(const UObject* object) const
{
	const FManagedObject* const managed = ByObject.FindRef(object);
	return managed ? managed->GetSignificance() : -1.f;
}
