#include "FactoryTick/PoolItem.h"

#include "FactoryTick/PoolInstance.h"
#include "FactoryTick/QPPoolSettings.h"
#include "GameFramework/Actor.h"
#include "VarnholtLog.h"

void FPoolHandle::SetHandle(int32 id, const TWeakObjectPtr<AActor>& actor)
{
	UE_LOG(LogPoolSystem, VeryVerbose, TEXT("[%p] Seting id from %d to %d"), this, HandleId, id);
	HandleId = id;
	if (actor.IsValid())
	{
		Owner = actor;
	}
}

void FPoolHandle::Release()
{
	HandleId = INDEX_NONE;
	Owner.Reset();
}

void FPoolItem::ComputeRelevance(const FVector& view)
{
	if (!IsActive())
	{
		return;
	}
	const FVector place = RelevanceLocation.IsNearlyZero(0.0001) ? Transform.GetTranslation() : RelevanceLocation;
	const float range = VisualType->RelevanceDistance * VisualType->mCachedRelevancyScaleScalabilityValue;
	// Squared distance, divided by the squared range. Items above 1 are not shown.
	Relevance = range > 0.f
					? FMath::Max(0.f, float(FVector::DistSquared(view, place) - FMath::Square(double(Radius))) / (range * range))
					: TNumericLimits<float>::Max();
}

void FPoolItem::TryReleaseInstance()
{
	if (Instance)
	{
		Instance->Release(Handle->GetHandleId());
		Instance = nullptr;
	}
}
