#pragma once

#include "GameFramework/Actor.h"
#include "Pipes/QPPipeBuilderTrail.h"
#include "QPBuildEffectSpline.generated.h"

/** Base class for a Blueprint class that shows an effect. The effect moves along the pipes that a pipe builder (a vehicle) has laid. */
UCLASS()
class VARNHOLT_API AQPBuildEffectSpline : public AActor
{
	GENERATED_BODY()
public:
	AQPBuildEffectSpline() { PrimaryActorTick.bCanEverTick = true; }

	UFUNCTION(BlueprintCallable)
	void SetupAttachment(AQPPipeBuilderTrail* attachment) { mAttachment = attachment; }
	UFUNCTION(BlueprintCallable)
	AQPPipeBuilderTrail* GetAttachment() const { return mAttachment; }

private:
	UPROPERTY(BlueprintReadOnly)
	TObjectPtr<AQPPipeBuilderTrail> mAttachment;
};
