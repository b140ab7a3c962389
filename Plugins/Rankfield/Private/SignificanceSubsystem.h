#pragma once

#include "Subsystems/WorldSubsystem.h"
#include "SignificanceSubsystem.generated.h"

class USignificanceManager;

/** Gives each game world its significance manager, if the configuration names one. */
UCLASS()
class USignificanceSubsystem : public UWorldSubsystem
{
	GENERATED_BODY()

public:
	void Initialize(FSubsystemCollectionBase& collection) override;

	UPROPERTY()
	TObjectPtr<USignificanceManager> Manager;
};
