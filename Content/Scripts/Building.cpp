// Build gun and build effects.

#include "Buildables/QPBuildable.h"
#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPMaterialEffect_Build.h"
#include "BuildGun/QPBuildGun.h"
#include "BuildGun/QPBuildGunStatePaint.h"
#include "Components/MeshComponent.h"
#include "Components/StaticMeshComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"
#include "Customization/QPColorInterface.h"
#include "Customization/QPCustomizationRecipe.h"
#include "Customization/QPFactoryCustomizationDescriptor.h"
#include "Decor/QPBuildableDecor.h"

namespace
{
	/** Selects the next build mode, because this game has no menu of build modes. */
	const FScriptBodyRegistration NextMode(
		TEXT("BuildGun.NextMode"), MakeScriptBody([](AQPBuildGun* self) { self->CycleBuildMode(1); }));

	/** Selects the color, pattern, material or skin of the building that the player aims at. */
	void TakePaint(UQPBuildGunStatePaint* self)
	{
		AQPBuildGun* const gun = self->GetBuildGun();
		gun->ConvertInstanceAtAim();
		AActor* const thing = gun->GetHitResult().GetActor();
		if (!thing || !thing->Implements<UQPColorInterface>())
		{
			return;
		}
		const FFactoryCustomizationData paint = IQPColorInterface::Execute_GetCustomizationData(thing);
		TSubclassOf<UQPFactoryCustomizationDescriptor> kind = paint.SwatchDesc.Get();
		kind = self->GetActivePatternDesc() && paint.PatternDesc ? paint.PatternDesc.Get() : kind.Get();
		kind = self->GetActiveMaterialDesc() && paint.MaterialDesc ? paint.MaterialDesc.Get() : kind.Get();
		kind = self->GetActiveSkinDesc() && paint.SkinDesc ? paint.SkinDesc.Get() : kind.Get();
		// Searches for the recipe of this paint, because the build gun needs its cost.
		TArray<TSubclassOf<UQPRecipe>> recipes;
		TArray<TSubclassOf<UQPCustomizationRecipe>> paints;
		gun->GetAvailableRecipes(recipes, paints);
		const TSubclassOf<UQPCustomizationRecipe>* const found =
			paints.FindByPredicate([kind](TSubclassOf<UQPCustomizationRecipe> each)
				{ return kind && UQPCustomizationRecipe::GetCustomizationDescriptor(each) == kind; });
		if (found)
		{
			self->SetActiveRecipe(*found);
			self->OnCustomizationsSampled();
			gun->mOnCustomizationsSampled.Broadcast();
		}
	}
	const FScriptBodyRegistration SamplePaint(TEXT("BuildGun.TakePaint"), MakeScriptBody(&TakePaint));

	/** Reports immediately that a cost item has reached the new building, because no flight is shown. */
	const FScriptBodyRegistration Throw(TEXT("BuildEffect.Throw"),
		MakeScriptBody([](AQPBuildEffectActor* self, const FTransform&, FVector, float, TSubclassOf<UQPItemDescriptor>)
			{ self->OnCostActorReachedTarget(); }));

	const FScriptBodyRegistration ShowShape(TEXT("Decoration.ShowShape"),
		MakeScriptBody([](AQPBuildableDecor* self)
			{ self->FindComponentByClass<UStaticMeshComponent>()->SetStaticMesh(self->GetDecorMesh()); }));

	/** Replaces a building's mesh instances by mesh components during the effect, because instances cannot have materials of their own. */
	const FScriptBodyRegistration Collect(TEXT("BuildEffect.Collect"), MakeScriptBody(
																		   [](UQPMaterialEffect_Build* self)
																		   {
																			   AQPBuildable* const building =
																				   self->GetOwner<AQPBuildable>();
																			   if (!building || self->IsUsingInstanceData())
																			   {
																				   return;
																			   }
																			   building->CreateBuildEffectProxyComponents();
																			   TArray<UMeshComponent*> meshes;
																			   building->GetComponents(meshes);
																			   self->SetMeshes(meshes);
																		   }));

	const FScriptBodyRegistration Fade(TEXT("BuildEffect.Fade"), MakeScriptBody(
																	 [](UQPMaterialEffectComponent* self, float dt)
																	 {
																		 self->SetDuration(self->GetDuration() - dt);
																		 self->SetMaterialScalarParameterValue(TEXT("Opacity"),
																			 FMath::Max(self->GetDuration(), 0.f));
																		 if (self->GetDuration() <= 0)
																		 {
																			 self->Stop();
																		 }
																	 }));
}
