#pragma once

#include "Components/SceneComponent.h"
#include "Engine/TimerHandle.h"
#include "DecalComponent.generated.h"

class UMaterialInstanceDynamic;
class UMaterialInterface;

/** Projects a material onto all surfaces inside a box, for example a stain. */
UCLASS()
class ENGINE_API UDecalComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetDecalMaterial(UMaterialInterface* material);
	UMaterialInterface* GetDecalMaterial() const { return DecalMaterial; }
	/** Returns the decal's material as a dynamic instance. Creates the instance if necessary. Null if the decal has no material. */
	UMaterialInstanceDynamic* CreateDynamicMaterialInstance();
	/** Sets the time after which the component is destroyed, in seconds from now. 0 means that it is not destroyed. */
	void SetLifeSpan(float seconds);
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** Half the size of the box, in cm. Negative values mirror the decal. */
	UPROPERTY()
	FVector DecalSize = FVector(128, 256, 256);

private:
	void OnLifeSpanEnd() { DestroyComponent(); }

	UPROPERTY()
	TObjectPtr<UMaterialInterface> DecalMaterial;
	FTimerHandle LifeSpanTimer;
};
