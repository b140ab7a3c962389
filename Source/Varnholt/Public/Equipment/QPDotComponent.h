#pragma once

#include "Components/SceneComponent.h"
#include "Templates/SubclassOf.h"
#include "QPDotComponent.generated.h"

class UPrimitiveComponent;
class UQPDamageOverTime;
struct FHitResult;

/**
 * Repeatedly damages all actors that overlap the shape to which this component is attached. The UQPDotReceiverComponent of each actor
 * applies the damage. The damage ends when the actor leaves the shape, or when this component is deactivated.
 */
UCLASS()
class VARNHOLT_API UQPDotComponent : public USceneComponent
{
	GENERATED_BODY()
public:
	UQPDotComponent();
	void BeginPlay() override;
	void EndPlay(const EEndPlayReason::Type reason) override;
	void Deactivate() override;

	TSubclassOf<UQPDamageOverTime> GetDotClass() const { return mDotClass; }

private:
	UFUNCTION()
	void OnBeginOverlap(UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent,
		int32 otherBodyIndex, bool fromSweep, const FHitResult& sweepResult);
	UFUNCTION()
	void OnEndOverlap(
		UPrimitiveComponent* overlappedComponent, AActor* otherActor, UPrimitiveComponent* otherComponent, int32 otherBodyIndex);
	void ReleaseAll();

	UPROPERTY(EditDefaultsOnly)
	TSubclassOf<UQPDamageOverTime> mDotClass;
};
