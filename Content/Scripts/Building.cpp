// How buildings come and go.

#include "Buildables/QPBuildEffectActor.h"
#include "Buildables/QPMaterialEffectComponent.h"
#include "Content/ContentLoaders.h"
#include "Content/ScriptBody.h"

namespace
{
	/** Nobody sees items fly here, so they arrive at once. */
	const FScriptBodyRegistration Throw(TEXT("BuildEffect.Throw"),
		MakeScriptBody([](AQPBuildEffectActor* self, const FTransform&, FVector, float, TSubclassOf<UQPItemDescriptor>)
			{ self->OnCostActorReachedTarget(); }));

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
