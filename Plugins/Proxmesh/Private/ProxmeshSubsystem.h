#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "ProxmeshSubsystem.generated.h"

class AProxmeshManager;

/** Finds a world's manager at once, from any thread. */
UCLASS()
class UProxmeshSubsystem : public UWorldSubsystem
{
	GENERATED_BODY()

public:
	UPROPERTY()
	TObjectPtr<AProxmeshManager> Manager;
};
