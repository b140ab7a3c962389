#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "SignificanceSubsystem.generated.h"

class USignificanceManager;

/** Creates the significance manager of each game world, if the configuration names a class. */
UCLASS()
class USignificanceSubsystem : public UWorldSubsystem
{
	GENERATED_BODY()

public:
	void Initialize(FSubsystemCollectionBase& collection) override;

	UPROPERTY()
	TObjectPtr<USignificanceManager> Manager;
};
