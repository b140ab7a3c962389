#pragma once

#include "ProxmeshManager.h"
#include "Subsystems/WorldSubsystem.h"
#include "ProxmeshSubsystem.generated.h"

/** Stores the manager of a world, so that it can be found quickly from any thread. */
UCLASS()
class UProxmeshSubsystem : public UWorldSubsystem
{
	GENERATED_BODY()

public:
	bool ShouldCreateSubsystem(UObject* outer) const override
	{
		return !AProxmeshManager::bIsAbsent && Super::ShouldCreateSubsystem(outer);
	}

	UPROPERTY()
	TObjectPtr<AProxmeshManager> Manager;
};
