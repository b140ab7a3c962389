#include "SignificanceManager.h"

USignificanceManager::USignificanceManager() = default;

USignificanceManager::~USignificanceManager() = default;

UWorld* USignificanceManager::GetWorld() const
{
	return Super::GetWorld();
}

void USignificanceManager::Update(TArrayView<const FTransform> viewpoints) {}

void USignificanceManager::RegisterObject(UObject* object, FName tag, FManagedObjectSignificanceFunction significanceFunction,
	EPostSignificanceType postSignificanceType, FManagedObjectPostSignificanceFunction postSignificanceFunction)
{
}

void USignificanceManager::UnregisterObject(UObject* object) {}
