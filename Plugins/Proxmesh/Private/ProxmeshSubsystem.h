#pragma once

#include "ProxmeshManager.h"
#include "Subsystems/WorldSubsystem.h"
#include "ProxmeshSubsystem.generated.h"

/** Finds a world's manager at once, from any thread. */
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
