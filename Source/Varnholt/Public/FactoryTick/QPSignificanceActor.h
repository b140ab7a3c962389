#pragma once

#include "FactoryTick/QPSignificanceInterface.h"
#include "GameFramework/Actor.h"
#include "QPSignificanceActor.generated.h"

/** Base class of Blueprint classes that only have to do something while a player is near. */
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
	/** True if the actor never moves. Otherwise, the code that moves it has to register it with the significance manager. */
	UPROPERTY(EditDefaultsOnly)
	bool bIsStatic = true;
};
