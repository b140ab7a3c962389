#include "FactoryTick/QPSignificanceManager.h"

#include "Components/SceneComponent.h"
#include "FactoryTick/QPSignificanceInterface.h"
#include "Framework/QPBlueprintFunctionLibrary.h"
#include "GameFramework/Actor.h"
#include "GameFramework/Volume.h"
#include "HAL/IConsoleManager.h"
#include "Particles/ParticleSystemComponent.h"
#include "Splines/QPSplineBuildableInterface.h"
#include "VarnholtLog.h"

static TAutoConsoleVariable<int32> DisableSignificance(
	TEXT("t.DisableSignificance"), 0, TEXT("ZRT: 0 enable, 1 disabled"), ECVF_Cheat);
static TAutoConsoleVariable<int32> ForceInfiniteRange(
	TEXT("ZRT.Significance.ForceInfiniteRange"), 0, TEXT("ZRT:0 Disabled, 1 Enabled"), ECVF_Cheat);

void UQPSignificanceManager::Update(TArrayView<const FTransform> viewpoints)
{
	if (mIsEnabled && !DisableSignificance.GetValueOnGameThread())
	{
		Super::Update(viewpoints);
		UpdateNetSignificance();
	}
}

// Objects that can move

void UQPSignificanceManager::RegisterSignificanceObject(UObject* object, EQPSignificanceType type)
{
	if (!mIsEnabled)
	{
		return;
	}
	check(type != EQPSignificanceType::MAX);
	const FName tag = GetTagFromTagEnum(type);
	const FSignificanceTypeInfo* const info =
		SignificanceTypes.FindByPredicate([tag](const FSignificanceTypeInfo& known) { return known.Tag == tag; });
	if (!info)
	{
		UE_LOG(LogGame, Warning, TEXT("%s stays without significance: nothing ranks objects of the type %s"),
			*GetNameSafe(object), *tag.ToString());
		return;
	}
	RegisterObject(object, tag, info->SignificanceFunction, info->PostSignificanceType, info->PostSignificanceFunction);
}

void UQPSignificanceManager::OnComponentActivationChange(UParticleSystemComponent* component, bool activated)
{
	UQPSignificanceManager* const manager = UQPBlueprintFunctionLibrary::GetSignificanceManager(component->GetWorld());
	if (!manager || !component->ShouldManageSignificance() || activated == bool(component->bIsManagingSignificance))
	{
		return;
	}
	component->bIsManagingSignificance = activated;
	component->bWasManagingSignificance = !activated;
	if (activated)
	{
		manager->RegisterSignificanceObject(component, EQPSignificanceType::ParticleTickSignificance);
	}
	else
	{
		manager->UnregisterObject(component);
	}
}

void UQPSignificanceManager::DumpSignificanceManagedObjects() const
{
	TArray<FManagedObjectInfo*> objects;
	GetManagedObjects(objects);
	UE_LOG(LogGame, Log, TEXT("Num Managed Objects: %i"), objects.Num());
	for (const FManagedObjectInfo* const object : objects)
	{
		UE_LOG(LogGame, Log, TEXT("Object: %s, Tag: %s, Significance: %f"), *GetNameSafe(object->GetObject()),
			*object->GetTag().ToString(), object->GetSignificance());
	}
}

// Functions that the base class calls for objects that never move

float UQPSignificanceManager::GetSignificanceRange(UObject* object) const
{
	constexpr float BeyondAnyMap = 1e8f;
	if (ForceInfiniteRange.GetValueOnAnyThread())
	{
		return BeyondAnyMap;
	}
	IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(object);
	return significant ? significant->GetSignificanceRange() : 0.f;
}

FVector UQPSignificanceManager::GetObjectLocation(UObject* object) const
{
	if (const USceneComponent* const component = Cast<USceneComponent>(object))
	{
		return component->GetComponentLocation();
	}
	const AActor* const actor = Cast<AActor>(object);
	if (const AVolume* const volume = Cast<AVolume>(actor))
	{
		return volume->GetComponentsBoundingBox(true).GetCenter();
	}
	if (const IQPSplineBuildableInterface* const line = Cast<IQPSplineBuildableInterface>(object))
	{
		return line->GetSplineBoundingBox().GetCenter();
	}
	return actor ? actor->GetActorLocation() : FVector::ZeroVector;
}

bool UQPSignificanceManager::GetIsTickManaged(UObject* object) const
{
	const IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(object);
	return significant && significant->DoesReduceTick();
}

int32 UQPSignificanceManager::GetNumTickLevels(UObject* object) const
{
	const IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(object);
	return significant ? significant->NumTickLevels() : -1;
}

float UQPSignificanceManager::GetTickExponent(UObject* object) const
{
	const IQPSignificanceInterface* const significant = Cast<IQPSignificanceInterface>(object);
	return significant ? significant->GetTickExponent() : -1.f;
}

void UQPSignificanceManager::SetIsSignificance(UObject* object, bool significant)
{
	if (IQPSignificanceInterface* const listener = Cast<IQPSignificanceInterface>(object))
	{
		listener->SetInitialState(significant);
	}
}

void UQPSignificanceManager::OnSignificanceLoss(UObject* object, EPostSignificanceType)
{
	IQPSignificanceInterface::Execute_LostSignificance(object);
}

void UQPSignificanceManager::OnSignificanceGain(UObject* object, EPostSignificanceType)
{
	IQPSignificanceInterface::Execute_GainedSignificance(object);
}

void UQPSignificanceManager::OnSignificanceTickRateUpdate(UObject* object, int32 level, int32 numLevels)
{
	constexpr float SlowestRate = 0.5f;
	const float rate = (1.f - float(level) / float(numLevels - 1)) * SlowestRate;
	IQPSignificanceInterface::Execute_UpdateSignificanceTickRate(object, rate, level != INDEX_NONE);
}
