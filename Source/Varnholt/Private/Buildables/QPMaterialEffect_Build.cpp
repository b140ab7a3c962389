#include "Buildables/QPMaterialEffect_Build.h"

#include "GameFramework/Actor.h"
#include "Recipes/QPRecipe.h"

UQPMaterialEffect_Build* UQPMaterialEffect_Build::Create(AActor* owner, const TSoftClassPtr<UQPMaterialEffect_Build>& type,
	AActor* instigator, TSubclassOf<UQPRecipe> recipe, float speed)
{
	UClass* const loaded = type.LoadSynchronous();
	UQPMaterialEffect_Build* const effect = loaded ? NewObject<UQPMaterialEffect_Build>(owner, loaded) : nullptr;
	if (effect)
	{
		effect->SetInstigator(instigator);
		effect->SetCost(recipe ? UQPRecipe::GetIngredients(recipe) : TArray<FItemAmount>());
		effect->SetTransform(owner->GetActorTransform());
		effect->SetSpeed(speed);
	}
	return effect;
}

void UQPMaterialEffect_Build::SetCost(TArray<FItemAmount> cost)
{
	if (!IsRegistered())
	{
		mCost = MoveTemp(cost);
	}
}

void UQPMaterialEffect_Build::SetInstigator(AActor* instigator)
{
	if (!IsRegistered())
	{
		mInstigator = instigator;
	}
}

void UQPMaterialEffect_Build::SetSpeed(float speed)
{
	if (!IsRegistered())
	{
		mSpeed = speed;
	}
}
