#pragma once

#include "GameFramework/Actor.h"
#include "Pipes/QPPipeBuilderTrail.h"
#include "QPBuildEffectSpline.generated.h"

/** Effect actor of the content that follows the trail of a pipe builder. */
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
