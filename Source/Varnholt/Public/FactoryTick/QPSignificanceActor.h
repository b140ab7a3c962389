#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPSignificanceActor.generated.h"

/** For content that has something to do only while a player is near. */
UCLASS(Blueprintable)
class VARNHOLT_API AQPSignificanceActor : public AActor, public IQPSignificanceInterface
{
	GENERATED_BODY()
public:
	AQPSignificanceActor() { PrimaryActorTick.bCanEverTick = true; }
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	float GetSignificanceRange() override { return mSignificanceRange; }

private:
	UPROPERTY(EditDefaultsOnly)
	float mSignificanceRange = 8000.f;
	/** It never moves. Off: whoever moves it registers it, too. */
	UPROPERTY(EditDefaultsOnly)
	bool bIsStatic = true;
};
