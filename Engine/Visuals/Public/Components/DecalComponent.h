#pragma once

#include "Components/SceneComponent.h"
#include "Engine/TimerHandle.h"
#include "DecalComponent.generated.h"

class UMaterialInstanceDynamic;
class UMaterialInterface;

/** A material thrown onto whatever lies in a box. */
UCLASS()
class ENGINE_API UDecalComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetDecalMaterial(UMaterialInterface* material);
	UMaterialInterface* GetDecalMaterial() const { return DecalMaterial; }
	/** A dynamic instance of the material, put in its place. Null without a material. */
	UMaterialInstanceDynamic* CreateDynamicMaterialInstance();
	/** Seconds from now until the component destroys itself, in place of what was set before; 0 = never. */
	void SetLifeSpan(float seconds);
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** Half the box. Negative values mirror it. */
	UPROPERTY()
	FVector DecalSize = FVector(128, 256, 256);

private:
	void OnLifeSpanEnd() { DestroyComponent(); }

	UPROPERTY()
	TObjectPtr<UMaterialInterface> DecalMaterial;
	FTimerHandle LifeSpanTimer;
};
