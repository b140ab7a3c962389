#pragma once

#include "Buildables/QPMaterialEffectComponent.h"
#include "Inventory/QPInventoryTypes.h"
#include "UObject/SoftObjectPtr.h"
#include "QPMaterialEffect_Build.generated.h"

class UQPRecipe;

/** Item that flies into or out of the building, for Blueprint classes that show the cost of a building */
USTRUCT(BlueprintType)
struct FCostIngredientEffectActorInfo
{
	GENERATED_BODY()

	UPROPERTY(BlueprintReadWrite)
	TSubclassOf<UQPItemDescriptor> ItemClass;
	UPROPERTY(BlueprintReadWrite)
	float SpawnDelay = 0;
	UPROPERTY(BlueprintReadWrite)
	FVector TargetLocation = FVector::ZeroVector;
};

/** Effect for a single building that is built or dismantled. The setters have to be called before the component is registered. */
UCLASS()
class VARNHOLT_API UQPMaterialEffect_Build : public UQPMaterialEffectComponent
{
	GENERATED_BODY()
public:
	/** Creates an effect for an actor that is built or dismantled. Returns null if `type` is not set. */
	static UQPMaterialEffect_Build* Create(AActor* owner, const TSoftClassPtr<UQPMaterialEffect_Build>& type, AActor* instigator,
		TSubclassOf<UQPRecipe> recipe, float speed);

	void SetCost(TArray<FItemAmount> cost);
	/** Sets the actor that builds or dismantles, usually a player. */
	void SetInstigator(AActor* instigator);
	void SetSpeed(float speed);
	/** Transform of the building */
	void SetTransform(const FTransform& transform) { mTransform = transform; }
	/** Has to be called if the effect is for a lightweight building, which has no actor. */
	void SetUsingInstanceData() { mIsUsingInstanceData = true; }

	UFUNCTION(BlueprintCallable)
	TArray<FItemAmount> GetCost() const { return mCost; }
	UFUNCTION(BlueprintPure)
	AActor* GetInstigator() const { return mInstigator; }
	UFUNCTION(BlueprintPure)
	float GetSpeed() const { return mSpeed; }
	UFUNCTION(BlueprintPure)
	FTransform GetTransform() const { return mTransform; }
	UFUNCTION(BlueprintPure)
	bool IsUsingInstanceData() const { return mIsUsingInstanceData; }

private:
	UPROPERTY()
	TObjectPtr<AActor> mInstigator;
	UPROPERTY()
	TArray<FItemAmount> mCost;
	FTransform mTransform;
	float mSpeed = 0;
	bool mIsUsingInstanceData = false;
};
