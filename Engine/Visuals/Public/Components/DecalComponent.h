#pragma once

#include "Components/SceneComponent.h"
#include "Engine/TimerHandle.h"
#include "DecalComponent.generated.h"

class UMaterialInstanceDynamic;
class UMaterialInterface;

/** Projects a material onto all surfaces within a box. */
UCLASS()
class ENGINE_API UDecalComponent : public USceneComponent
{
	GENERATED_BODY()

public:
	void SetDecalMaterial(UMaterialInterface* material);
	UMaterialInterface* GetDecalMaterial() const { return DecalMaterial; }
	/** Replaces the material with a dynamic instance of it. Returns null without a material. */
	UMaterialInstanceDynamic* CreateDynamicMaterialInstance();
	/** Destroys the component after this many seconds. Replaces an earlier value. 0 means never. */
	void SetLifeSpan(float seconds);
	FBoxSphereBounds CalcBounds(const FTransform& localToWorld) const override;
	void OnComponentDestroyed(bool destroyingHierarchy) override;

	/** Half the size of the box. Negative values mirror the decal. */
	UPROPERTY()
	FVector DecalSize = FVector(128, 256, 256);

private:
	void OnLifeSpanEnd() { DestroyComponent(); }

	UPROPERTY()
	TObjectPtr<UMaterialInterface> DecalMaterial;
	FTimerHandle LifeSpanTimer;
};
