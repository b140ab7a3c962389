#pragma once

#include "Buildables/QPMaterialEffectComponent.h"
#include "Inventory/QPInventoryTypes.h"
#include "UObject/SoftObjectPtr.h"
#include "QPMaterialEffect_Build.generated.h"

class UQPRecipe;

/** An item that flies in or out, for content that shows what a building costs. */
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

/** How a building looks while it is put up or taken down by itself. What is said about it counts only before it is registered. */
UCLASS()
class VARNHOLT_API UQPMaterialEffect_Build : public UQPMaterialEffectComponent
{
	GENERATED_BODY()
public:
	/** One for an actor that somebody builds for that price, or takes down. Null without a class. */
	static UQPMaterialEffect_Build* Create(AActor* owner, const TSoftClassPtr<UQPMaterialEffect_Build>& type, AActor* instigator,
		TSubclassOf<UQPRecipe> recipe, float speed);

	void SetCost(TArray<FItemAmount> cost);
	/** Who builds, or takes down. */
	void SetInstigator(AActor* instigator);
	void SetSpeed(float speed);
	/** Where the building stands. */
	void SetTransform(const FTransform& transform) { mTransform = transform; }
	/** It plays for a building without an actor. */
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
